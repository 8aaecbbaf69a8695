import { isNothing } from '@/utils/checks'

export type Trigger = 'change' | 'blur'

export interface Rule {
  required?: boolean
  type?: 'string' | 'number' | 'integer' | 'array'
  /** Minimum number, length or count. */
  min?: number
  max?: number
  pattern?: RegExp
  /** Default: a message with the label. */
  message?: string
  /** When the row itself checks the rule. Validating the whole form checks all rules. */
  trigger?: Trigger | Trigger[]
  /** Returns `true` if the value is valid. */
  validator?(rule: Rule, value: any, model: Record<string, unknown>): boolean
}

export type Rules = Record<string, Rule | Rule[]>

const isNumber = (value: unknown) => typeof value !== 'object' && String(value).trim() !== '' && Number.isFinite(Number(value))

const typeChecks: Record<NonNullable<Rule['type']>, (value: unknown) => boolean> = {
  string: (value) => typeof value === 'string',
  number: isNumber,
  integer: (value) => isNumber(value) && Number.isInteger(Number(value)),
  array: Array.isArray,
}

function passes(rule: Rule, value: unknown, model: Record<string, unknown>): boolean {
  if (isNothing(value)) {
    if (rule.required) return false
  } else {
    if (rule.type && !typeChecks[rule.type](value)) return false
    const isCounted = typeof value === 'number' || rule.type === 'number' || rule.type === 'integer'
    const size = isCounted ? Number(value) : ((value as string | unknown[]).length ?? 0)
    if (size < (rule.min ?? -Infinity) || size > (rule.max ?? Infinity)) return false
    if (rule.pattern && !new RegExp(rule.pattern.source, rule.pattern.flags.replace(/[gy]/g, '')).test(String(value))) return false
  }
  return !rule.validator || rule.validator(rule, value, model) === true
}

/** The message of the first violated rule, or an empty text. */
export function findFailure(rules: Rule[], value: unknown, model: Record<string, unknown> = {}, label = ''): string {
  const brokenRule = rules.find((rule) => !passes(rule, value, model))
  if (!brokenRule) return ''
  return brokenRule.message || (brokenRule.required && isNothing(value) ? `请填写${label}` : `${label || '内容'}不符合要求`)
}

/** Rules without a trigger are checked at every change and when the field loses the focus. */
export const withDefaultTriggers = (rules: Rule | readonly Rule[]): Rule[] =>
  [rules].flat().map((rule) => ({ trigger: ['change', 'blur'], ...rule }))

export const rulesFor = (rules: Rule[], trigger: Trigger | ''): Rule[] =>
  trigger ? rules.filter((rule) => [rule.trigger].flat().includes(trigger)) : rules

/** The model's value for `prop`, which may be a path: "unit.value". */
export function valueOf(model: Record<string, unknown>, prop: string): unknown {
  if (prop in model) return model[prop]
  return prop.split('.').reduce<any>((value, key) => value?.[key], model)
}
