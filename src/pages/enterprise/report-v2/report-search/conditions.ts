/*
 * Converts between the rules that the user edits and the conditions that a report stores. The two
 * directions mirror each other: the encoding `toCondition` picks from column type and operator is
 * the one `readValue` undoes, so change them together.
 */
import type { ReportOperator, ReportWhereCondition } from '@/http/groups/report'
import type { ConditionRule, PickedEntry, RuleValue, ValueEntry } from '@/pages/enterprise/report-v2/rule-edit/open'
import { isChoice, isOrganisation, parseSelection, whereCondition } from '@/utils/report-conditions'

export function toCondition({ type, operatorLeft, operator, operatorRight, logicalOperator: joint }: ConditionRule): ReportWhereCondition {
  const build = (value: string, label: string | null = null) =>
    whereCondition({ columnName: operatorLeft, columnType: type }, operator as ReportOperator, value, { label, joint })
  if (typeof operatorRight === 'string') return build(operatorRight)
  const labels = operatorRight.flatMap(({ value }) => value ?? []).join()
  // All picked persons or organisations sit in the first entry, and their objects are stored whole
  // because `readValue` needs `sourceId` and `name` again. "IS" holds a plain key instead.
  if (isOrganisation(type) && operator !== 'IS') return build(JSON.stringify((operatorRight[0] as PickedEntry).objs), labels)
  return build(operatorRight.flatMap(({ key }) => key).join(), labels)
}

function readValue({ compareType, compareOperator, postColumn }: ReportWhereCondition): RuleValue {
  const text = String(postColumn.columnValue)
  if (compareOperator !== 'IS' && isOrganisation(compareType)) {
    const objs = parseSelection<{ sourceId: string; name: string }>(text)
    // An unreadable selection stays plain text.
    if (!objs) return text
    return [{ key: objs.map(({ sourceId }) => sourceId), value: objs.map(({ name }) => name), objs }]
  }
  if (compareOperator !== 'IS' && !isChoice(compareType)) return text
  const labels = postColumn.columnAliasName?.split(',') ?? []
  // "a,b" with the alias "A,B" gives the entries a/A and b/B; a key without a label gets null.
  return text.split(',').map((key, i): ValueEntry => ({ key, value: labels[i] || null }))
}

export const toRule = (condition: ReportWhereCondition): ConditionRule => ({
  type: condition.compareType,
  logicalOperator: condition.conditionConnOperator,
  operatorLeft: condition.preColumn.columnUniqueName,
  operator: condition.compareOperator,
  operatorRight: readValue(condition),
})
