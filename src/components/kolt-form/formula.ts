import { evaluate } from '@/utils/arithmetic'
import { isEmpty } from './collected-values'
import { valueKindOf } from './elementTypes'
import { parseJson } from './formUtils'
import type { AnyElement } from './form-types'
import { fieldKey } from './rights'
import type { CalculateConfig, FieldValue, FormElementRecord, SubformColumn } from './types'

/** Puts the shown values into the places that a formula names between "$" and evaluates it; a value counts as one number. */
export function evaluateFormula(formula: string, values: { name: string; value: unknown }[]): number | undefined {
  let text = formula
  for (const { name, value } of values) {
    const escaped = `$${name}$`.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`)
    const number = value === '' || value === null || value === undefined ? '0' : String(value)
    text = text.replace(new RegExp(escaped, 'gi'), () => `(${number})`)
  }
  const result = evaluate(text)
  return Number.isFinite(result) ? result : undefined
}

/** The exact binary value with so many decimals; a tie goes away from zero. */
export function toDecimals(value: number, decimals: number): string {
  const places = Math.min(100, Math.max(0, decimals || 0))
  // From here on a number has no fraction, and `toFixed` would write an exponent.
  return Math.abs(value) < 1e21 ? value.toFixed(places) : `${BigInt(value)}${places ? `.${'0'.repeat(places)}` : ''}`
}

export const formulaText = (formula: string): string => parseJson<{ text?: string }>(formula, {}).text ?? ''

/** With the fields as people know them: "$主表.单价$ * 2" reads "单价 * 2". */
export const readableFormula = (formula: string): string => formulaText(formula).replace(/\$(?:主表\.)?([^$]+)\$/g, '$1')

/** Formulas that fill this field: each is shown as an icon at its label. */
export function formulasOf(item: AnyElement): CalculateConfig[] {
  const key = fieldKey(item as SubformColumn)
  const fills = item.calculate?.some((config) => config.main_variable === key || config.minor_variable === key)
  return fills ? item.calculate! : []
}

/** Gives the number fields that formulas name their part in them, and answers them. `owner` is their form's name there. */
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

/** The formulas that a number takes part in: those that follow its change, each with the way back. */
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

/** What a changed number makes of the fields beside it that formulas link with it, one after the other. */
export function* linkedValues(
  item: AnyElement,
  fields: AnyElement[],
  valueOf: Numbers = ({ formElements }) => formElements.rv,
): Generator<{ target: AnyElement; text: string }> {
  const parentOf = (field: AnyElement) => (field as SubformColumn).parentWidgetId
  for (const [link] of linksOf(item, fields)) {
    const { target } = link
    if (!target || parentOf(target) !== parentOf(item)) continue
    const text = resultOf(link, fields, valueOf)
    if (text !== undefined) yield { target, text }
  }
}

/** What follows in a row; unless it is sure, it may as well have been typed. */
export interface Following {
  target: AnyElement
  value: FieldValue
  isSure: boolean
}

/**
 * What a changed number of the form makes of a row in it. Of two values that formulas link, the one follows that fits its formula with
 * the number as it was before, and of both the one that is less somebody's own; anything else was typed. Where there was no result yet,
 * a field is empty, or has the 0 that it started with.
 */
export function followingValues(
  item: AnyElement,
  fields: AnyElement[],
  valueOf: Numbers,
  valueBefore: Numbers,
  ownOf: (un: string) => number,
  isStart: (un: string) => boolean,
): Following[] {
  const ownIn = ({ target }: Link) => (target ? ownOf(target.un) : 0)
  const fits = (link: Link) => {
    if (!link.target || !('isChild' in link.target)) return false
    const [value, text] = [valueOf(link.target), resultOf(link, fields, valueBefore)]
    if (text === undefined) return isEmpty(value) || (Number(value) === 0 && isStart(link.target.un))
    return !isEmpty(value) && Number(value) === Number(text)
  }
  return linksOf(item, fields).flatMap(([link, back]) => {
    if ([link, back].every(({ target }) => target && isEmpty(valueOf(target)))) return []
    const fitting = (ownIn(back) < ownIn(link) ? [back, link] : [link, back]).filter(fits)
    const target = fitting[0]?.target
    const text = target && resultOf(fitting[0]!, fields, valueOf)
    if (text === undefined) return []
    const isSure = fitting.length < 2 || ownIn(back) !== ownIn(link) || Number(text) === Number(valueOf(target!))
    return { target: target!, value: { un: target!.un, sv: text, rv: text }, isSure }
  })
}
