import type { ConditionRule, InputKind, RuleColumn, RulesConfig, RuleValue, ValueEntry } from './open'

export const inputKinds: Record<string, InputKind> = {
  TEXT: 'text',
  MAP: 'text',
  NUMBER: 'number',
  DATE: 'date',
  TIME: 'date',
  DATETIME: 'date',
  STAFF: 'staff',
  ORG: 'struct',
  DEP: 'department',
  POST: 'post',
  PULL_DOWN: 'multi-select',
  CHECKBOX: 'multi-select',
  CASCADE_SELECT: 'cascade-select',
}

/** "IS" checks whether there is a value at all. */
export const presenceValues: ValueEntry[] = [
  { key: 'NULL', value: '空' },
  { key: 'NOT NULL', value: '非空' },
]

export const entriesOf = (table: Record<string, string> | null | undefined): ValueEntry[] =>
  Object.entries(table ?? {}).map(([key, value]) => ({ key, value }))

export function operatorsOf(config: RulesConfig, { type }: ConditionRule): Record<string, string> {
  const name = config.conditionTypeMap[type] as `conditionCompareoperatorEnum${number}` | undefined
  return (name && config[name]) ?? {}
}

/** Clears the operator and the value, which belong to the previous column. */
export const setColumn = (rule: ConditionRule, name: string, { type }: RuleColumn): ConditionRule =>
  Object.assign(rule, { operatorLeft: name, type, operator: '', operatorRight: '' })

/** Clears the value on a change from or to "IS", which has its own values. */
export function setOperator(rule: ConditionRule, operator: string): void {
  if (rule.operator && rule.operator !== operator && [rule.operator, operator].includes('IS')) rule.operatorRight = ''
  rule.operator = operator
}

export const isComplete = (rule: ConditionRule): boolean => Object.values(rule).every((part) => part?.length)

export const chosenKeys = (value: RuleValue): string[] => (typeof value === 'string' ? [] : value.flatMap(({ key }) => key))

export const valueText = (value: RuleValue): string =>
  typeof value === 'string' ? value : value.flatMap((entry) => entry.value ?? []).join()
