import { definePageApi } from '@/shell/page-api'

export interface ValueEntry {
  key: string
  /** The displayed text. */
  value: string | null
}
/** All selected persons or organisations are one entry. */
export interface PickedEntry {
  key: string[]
  value: string[]
  objs: { sourceId: string; name: string }[]
}
/** A typed text, a date, or selected entries. */
export type RuleValue = string | ValueEntry[] | PickedEntry[]

/** One condition as the user edits it; its parts are empty until they are set. */
export interface ConditionRule {
  type: string
  /** Joins this rule to the next one. */
  logicalOperator: 'AND' | 'OR'
  operatorLeft: string
  operator: string
  operatorRight: RuleValue
}

export interface RuleColumn {
  /** The displayed text. */
  value: string
  type: string
  enums?: Record<string, string> | null
}

/** What can be compared, and how. `conditionTypeMap` names the table of operators (key → label) of each column type. */
export interface RulesConfig {
  onlyOneRule: boolean
  operatorLeft: Record<string, RuleColumn>
  conditionTypeMap: Record<string, string>
  [operators: `conditionCompareoperatorEnum${number}`]: Record<string, string>
}

export type InputKind = 'text' | 'number' | 'date' | 'staff' | 'struct' | 'department' | 'post' | 'multi-select' | 'cascade-select'

export interface RulesParams {
  rulesConfigs: RulesConfig
  defaultData: ConditionRule[]
  /** How the values of each column type are entered, if not as in `inputKinds`. */
  inputType?: Record<string, InputKind>
}

export const blankRule = (): ConditionRule => ({ type: '', logicalOperator: 'AND', operatorLeft: '', operator: '', operatorRight: '' })

export const ruleEditPage = definePageApi<RulesParams, { acceptDataFromOpenedPage: ConditionRule[] }>(
  '/pages/enterprise/report-v2/rule-edit/index',
  'acceptDataFromOpenerPage',
)

/** Lets the user edit conditions. `onFinish` isn't called if the user goes back. */
export const editRules = (params: RulesParams, onFinish: (rules: ConditionRule[]) => void) =>
  ruleEditPage.open(params, { acceptDataFromOpenedPage: onFinish })
