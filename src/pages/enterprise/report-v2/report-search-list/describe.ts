/*
 * Turns the JSON text of a saved query into one line: each condition gives column, operator label
 * and value, and the pieces are concatenated in order. A condition's joint links it to the next
 * one, so the last condition's joint is dropped.
 */
import { parseJson } from '@/components/kolt-form/formUtils'
import type { ReportWhereCondition } from '@/http/groups/report'
import { isChoice, isOrganisation, parseSelection } from '@/utils/report-conditions'

const operators: Record<string, string> = {
  EQUALS: '等于',
  NOT_EQUALS: '不等于',
  GATHER_THAN: '大于',
  GATHER_THAN_EQUALS: '大于等于',
  LESS_THAN: '小于',
  LESS_THAN_EQUALS: '小于等于',
  CONTAINS: '包含',
  NOT_CONTAINS: '不包含',
  IS: 'IS',
}
const joints = { AND: '并且', OR: '或者' }

function valueText({ compareOperator, compareType, postColumn: { columnValue, columnAliasName } }: ReportWhereCondition): string {
  // Anything but the exact text "NULL", such as "NOT NULL", reads as not empty.
  if (compareOperator === 'IS') return columnValue === 'NULL' ? '空' : '非空'
  const picked = isOrganisation(compareType) ? parseSelection(columnValue) : undefined
  if (picked) return picked.map(({ name }) => name).join()
  const isNamed = isChoice(compareType) || isOrganisation(compareType)
  // The alias counts only for choices and organisations without a readable selection; `??` keeps a
  // value of 0, which `||` would turn into empty text.
  return String((isNamed && columnAliasName) || (columnValue ?? ''))
}

/** A saved query as readable text. */
export function describeQuery(whereItem: string): string {
  const conditions = parseJson<ReportWhereCondition[]>(whereItem, [])
  return conditions
    .map((condition, i) => {
      const { preColumn, compareOperator, conditionConnOperator } = condition
      const joint = i < conditions.length - 1 ? `${joints[conditionConnOperator]} ` : ''
      return `${preColumn.columnAliasName} ${operators[compareOperator] ?? ''} ${valueText(condition)} ${joint}`
    })
    .join('')
}
