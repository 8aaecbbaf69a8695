import { evaluate } from '@/utils/arithmetic'
import { isEmpty } from './collected-values'
import { valueKindOf } from './elementTypes'
import { parseJson } from './formUtils'
import type { AnyElement } from './form-types'
import { fieldKey } from './rights'
import type { CalculateConfig, FormElementRecord, SubformColumn } from './types'

/** Replaces each "$name$" in a formula with the displayed value, in brackets, and evaluates it. An empty value is missing, not 0. */
export function evaluateFormula(formula: string, values: { name: string; value: unknown }[]): number | undefined {
  let text = formula
  for (const { name, value } of values) {
    const escaped = `$${name}$`.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`)
    const number = isEmpty(value) ? '0/0' : String(value)
    text = text.replace(new RegExp(escaped, 'gi'), () => `(${number})`)
  }
  const result = evaluate(text)
  return Number.isFinite(result) ? result : undefined
}

/** Formats a number with fixed decimals, from its exact binary value; ties are rounded away from zero. Zero has no minus. */
export function toDecimals(value: number, decimals: number): string {
  const places = Math.min(100, Math.max(0, decimals || 0))
  // Larger numbers have no fraction, and `toFixed` would return an exponent.
  return Math.abs(value) < 1e21
    ? value.toFixed(places).replace(/^-(?=[0.]+$)/, '')
    : `${BigInt(value)}${places ? `.${'0'.repeat(places)}` : ''}`
}

export const formulaText = (formula: string): string => parseJson<{ text?: string }>(formula, {}).text ?? ''

/** The formula with plain field names: "$主表.单价$ * 2" → "单价 * 2". */
export const readableFormula = (formula: string): string => formulaText(formula).replace(/\$(?:主表\.)?([^$]+)\$/g, '$1')

/** Formulas that fill this field: each is shown as an icon at its label. */
export function formulasOf(item: AnyElement): CalculateConfig[] {
  const key = fieldKey(item as SubformColumn)
  const fills = item.calculate?.some((config) => config.main_variable === key || config.minor_variable === key)
  return fills ? item.calculate! : []
}

/** Sets `calculate` on the number fields that formulas use, and returns these fields. `owner`: the name of their form in formulas. */
export function linkNumbers(items: AnyElement[], owner: string, plugins: FormElementRecord[]): AnyElement[] {
  const linked = new Set<AnyElement>()
  for (const { elementConfig } of plugins) {
    const config = elementConfig as CalculateConfig
    if (!config.main_formula) continue
    const formulas = formulaText(config.main_formula) + formulaText(config.minor_formula)
    for (const item of items) {
      const name = `${owner}.${item.showName}`
      if (valueKindOf(item.elementName) !== 'number' || !formulas.includes(`$${name}$`)) continue
      item.calculate = [...new Set([...(item.calculate ?? []), config])]
      item.calculateName = name
      linked.add(item)
    }
  }
  return [...linked]
}

type Numbers = (field: AnyElement) => unknown

/** A formula, and the field that it fills. */
interface Link {
  formula: string
  target?: AnyElement
}

/** The formula pairs that use a number: the formula to run after its change, and the reverse one. */
function linksOf(item: AnyElement, fields: AnyElement[]): [Link, Link][] {
  const key = fieldKey(item as SubformColumn)
  const find = (variable: string) => fields.find((field) => fieldKey(field as SubformColumn) === variable)
  return (item.calculate ?? []).map((config) => {
    const main = { formula: config.main_formula, target: find(config.main_variable) }
    const minor = { formula: config.minor_formula, target: find(config.minor_variable) }
    return key === config.main_variable ? [minor, main] : [main, minor]
  })
}

function resultOf({ formula, target }: Link, fields: AnyElement[], valueOf: Numbers): string | undefined {
  const values = fields.map((field) => ({ name: field.calculateName ?? '', value: valueOf(field) }))
  const result = target && evaluateFormula(formulaText(formula), values)
  return result === undefined ? undefined : toDecimals(result, Number(target!.elementConfig.data_rule))
}

/**
 * Calculates, one after another, the fields of the same form or row that formulas link with a changed number. If the number was cleared, all
 * empty numbers count as 0.
 */
export function* linkedValues(
  item: AnyElement,
  fields: AnyElement[],
  valueOf: Numbers = ({ formElements }) => formElements.rv,
): Generator<{ target: AnyElement; text: string }> {
  const parentOf = (field: AnyElement) => (field as SubformColumn).parentWidgetId
  const numberOf: Numbers = isEmpty(valueOf(item)) ? (field) => valueOf(field) || 0 : valueOf
  for (const [link] of linksOf(item, fields)) {
    const { target } = link
    if (!target || parentOf(target) !== parentOf(item)) continue
    const text = resultOf(link, fields, numberOf)
    if (text !== undefined) yield { target, text }
  }
}

/** A new value in a row. Unless it `isCertain`, the current value may be the user's input. */
export interface CalculatedValue {
  target: AnyElement
  text: string
  isCertain: boolean
}

/**
 * Recalculates a row after a number of the form has changed. Of two linked fields, the main one changes, unless it was entered and the minor
 * one wasn't. Pairs with an entered main field run first, and the others use their results; uncertain ones only after the user has
 * confirmed them. `entryOf` returns when the user has entered the value of a column: the logical time, 0.5 for a quoted value, 0 if its
 * origin is unknown, and -1 for a calculated one.
 */
export function recalculateValues(
  item: AnyElement,
  fields: AnyElement[],
  valueOf: Numbers,
  entryOf: (un: string) => number,
  isConfirmed: boolean,
): CalculatedValue[] {
  const results = new Map<AnyElement | undefined, CalculatedValue>()
  const isInRow = ({ target }: Link) => Boolean(target && 'isChild' in target)
  const rankOf = (link: Link) => {
    if (!isInRow(link)) return 1
    // A quote of goods without a price may fill in 0.
    const value = valueOf(link.target!)
    const entry = entryOf(link.target!.un)
    return isEmpty(value) || (entry === 0.5 && Number(value) === 0) ? -1 : entry
  }
  const pairs = linksOf(item, fields)
    .filter((links) => links.some(isInRow) && !links.every(({ target }) => target && isEmpty(valueOf(target))))
    .sort(([a], [b]) => rankOf(b) - rankOf(a))
  // A cleared number counts as 0 if a result doesn't need it, such as a total without tax, or if a formula fills it, such as the freight that
  // the rows share. Without an exchange rate, nothing changes.
  const isOptional =
    isEmpty(valueOf(item)) && pairs.some(([main, minor]) => minor.target === item || resultOf(main, fields, valueOf) !== undefined)
  const numberOf: Numbers = (field) => {
    const result = results.get(field)
    if (result && (result.isCertain || isConfirmed)) return result.text
    return isOptional && field === item ? 0 : valueOf(field)
  }
  for (const [main, minor] of pairs) {
    const isReverse = rankOf(main) > 0 && rankOf(minor) <= 0 && !results.has(minor.target)
    const [link, other] = isReverse ? [minor, main] : [main, minor]
    const text = isInRow(link) ? resultOf(link, fields, numberOf) : undefined
    if (text === undefined) continue
    const target = link.target!
    const rank = rankOf(link)
    // A value of unknown origin may be the user's input, unless the user has entered the other one, from which it was calculated.
    const isCertain = rank < 1 && (rank !== 0 || (isInRow(other) && rankOf(other) > 0))
    if (isCertain || Number(text) !== Number(valueOf(target))) results.set(target, { target, text, isCertain })
  }
  return [...results.values()]
}
