import type { FieldRule } from '@/components/kolt-form/form-types'
import type { RuleSource } from '@/components/kolt-form/textRules'
import type { ElementConfig } from '@/components/kolt-form/types'
import { isEmpty } from '@/components/kolt-form/collected-values'
import { valueKindOf } from '@/components/kolt-form/elementTypes'

const roundHalfUp = '四舍五入（1.54≈1.5，1.55≈1.6）'
const roundDown = '四舍五入向前（1.54≈1.5，1.55≈1.5）'
const roundUp = '四舍五入向后（1.54≈1.6，1.55≈1.6）'

/** Whether the dropped digits round the last remaining digit up. */
function roundsUp(kept: string, dropped: string, mode: string): boolean {
  if (mode === roundDown) return false
  if (mode === roundUp) return /[1-9]/.test(dropped)
  if (mode === roundHalfUp) return dropped[0]! >= '5'
  // Half to even, after the dropped digits were rounded to eight.
  const digits = BigInt((dropped + '0'.repeat(9)).slice(0, 9))
  const value = (digits + 5n) / 10n
  const middle = 50_000_000n
  if (value !== middle) return value > middle
  return Number(kept.at(-1)) % 2 === 1
}

/** Formats an entered number with fixed decimals, digit by digit, so that long numbers stay exact. */
export function formatNumber(typed: string, decimalPlaces: number, mode = '', dropsZeros = false): string {
  let text = typed.trim()
  if (text === '' || text === '-') return ''
  text = text.replace(/^(-?)\./, '$10.')
  if (decimalPlaces <= 0) return text.split('.')[0]!
  const sign = text.startsWith('-') ? '-' : ''
  const [whole = '0', fraction = ''] = text.slice(sign.length).split('.')
  const integer = whole.replace(/^0+(?=\d)/, '')
  const decimals = fraction.padEnd(decimalPlaces + 1, '0')
  const kept = integer + decimals.slice(0, decimalPlaces)
  const rounded = BigInt(kept) + (roundsUp(kept, decimals.slice(decimalPlaces), mode) ? 1n : 0n)
  const digits = String(rounded).padStart(decimalPlaces + 1, '0')
  const end = dropsZeros ? digits.slice(-decimalPlaces).replace(/0+$/, '') : digits.slice(-decimalPlaces)
  return `${sign}${digits.slice(0, -decimalPlaces)}${end && '.'}${end}`
}

/** Formats an entered number as its field requires. */
export function formatInput(typed: string, { data_rule: places, range_rounding: mode, trailing_zeros: zeros }: ElementConfig): string {
  const decimals = parseInt(places, 10)
  return Number.isNaN(decimals) ? typed : formatNumber(typed, decimals, mode, zeros === '移除')
}

const changeAndBlur: FieldRule['trigger'] = ['change', 'blur']

export function numberRules({ elementConfig, funcInfo }: RuleSource): FieldRule[] {
  const range: string = elementConfig.range ?? ''
  // Only the required rule checks empty values.
  const rule = (message: string, isValid: (value: number) => boolean): FieldRule => ({
    message,
    trigger: changeAndBlur,
    isFormat: true,
    validator: (_, value) => isEmpty(value) || isValid(Number(value)),
  })
  const rules: FieldRule[] = []
  if (range === '大于0') rules.push(rule(`数据必须${range}`, (value) => value > 0))
  if (range === '小于0') rules.push(rule(`数据必须${range}`, (value) => value < 0))
  if (range === '自定义') {
    const [min, max] = String(elementConfig.range_general_scope ?? '').split('至')
    if (min) rules.push(rule(`数据必须大于等于${min}`, (value) => value >= Number(min)))
    if (max) rules.push(rule(`数据必须小于等于${max}`, (value) => value <= Number(max)))
  }
  if (funcInfo.notNull) rules.push({ required: true, message: '请输入内容', trigger: changeAndBlur })
  return rules
}

/** The unit of a number, and its position in tables and on cards: before the value, except "%". */
export function unitSettings(elementName: string, { number_units: units }: ElementConfig): { units?: string; unitsPosition?: 'right' } {
  if (valueKindOf(elementName) !== 'number' || !units || units === '无') return {}
  return units === '%' ? { units, unitsPosition: 'right' } : { units }
}

/** One star for each point up to the upper limit. */
export const starCount = (range = ''): number => Math.max(0, Math.ceil(Number(range.split('至')[1]) || 0))

/** The number of filled stars, in halves: a fraction from .2 counts as half a star, from .8 as a whole one. */
export function roundToHalves(value: unknown): number {
  const tenths = Math.round((Number(value) || 0) * 10)
  const tenth = tenths % 10
  return Math.floor(tenths / 10) + (tenth >= 8 ? 1 : tenth >= 2 ? 0.5 : 0)
}
