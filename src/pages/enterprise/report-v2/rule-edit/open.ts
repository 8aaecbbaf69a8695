import { definePageApi } from '@/shell/page-api'

export interface ValueEntry {
  key: string
  /** What the user reads. */
  value: string | null
}
/** All chosen persons or units are one entry. */
export interface PickedEntry {
  key: string[]
  value: string[]
  objs: { sourceId: string; name: string }[]
}
/** A typed text, a date, or chosen entries. */
export type RuleValue = string | ValueEntry[] | PickedEntry[]

/** One condition as the user composes it; every part is empty until it is chosen. */
export interface ConditionRule {
  type: string
  /** Joins this rule to the next one. */
  logicalOperator: 'AND' | 'OR'
  operatorLeft: string
  operator: string
  operatorRight: RuleValue
}

export interface RuleColumn {
  /** What the user reads. */
  value: string
  type: string
  enums?: Record<string, string> | null
}

/** What can be compared, and how. Tables of operators (key → label) stand under the names that `conditionTypeMap` gives them. */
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
  /** How the value of a column type is entered, where it is not the usual way. */
  inputType?: Record<string, InputKind>
}

export const blankRule = (): ConditionRule => ({ type: '', logicalOperator: 'AND', operatorLeft: '', operator: '', operatorRight: '' })

export const ruleEditPage = definePageApi<RulesParams, { acceptDataFromOpenedPage: ConditionRule[] }>(
  '/pages/enterprise/report-v2/rule-edit/index',
  'acceptDataFromOpenerPage',
)

/** Lets the user compose conditions; whoever goes back has changed nothing. */
export const editRules = (params: RulesParams, onFinish: (rules: ConditionRule[]) => void) =>
  ruleEditPage.open(params, { acceptDataFromOpenedPage: onFinish })
