import { evaluate } from '@/utils/arithmetic'
import { parseJson } from './formUtils'
import type { AnyElement } from './host'
import { fieldKey } from './rights'
import type { CalculateConfig, FormElementRecord, SubformColumn } from './types'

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

/** Gives the number fields that formulas name their part in them, and answers them. `owner` is their form's name there. */
export function linkNumbers(items: AnyElement[], owner: string, plugins: FormElementRecord[]): AnyElement[] {
  const linked = new Set<AnyElement>()
  for (const { elementConfig } of plugins) {
    const config = elementConfig as CalculateConfig
    if (!config.main_formula) continue
    const formulas = formulaText(config.main_formula) + formulaText(config.minor_formula)
    for (const item of items) {
      const name = `${owner}.${item.showName}`
      if (item.elementName !== 'number' || !formulas.includes(`$${name}$`)) continue
      item.calculate = [...new Set([...(item.calculate ?? []), config])]
      item.calculateName = name
      linked.add(item)
    }
  }
  return [...linked]
}

/** What a changed number makes of the fields that formulas link with it, one after the other. */
export function* linkedValues(
  item: AnyElement,
  fields: AnyElement[],
  valueOf: (field: AnyElement) => unknown = ({ formElements }) => formElements.rv,
): Generator<{ target: AnyElement; text: string }> {
  const key = fieldKey(item as SubformColumn)
  // The form around a row may have a field of the same name.
  const beside = fields.filter((field) => (field as SubformColumn).parentWidgetId === (item as SubformColumn).parentWidgetId)
  for (const config of item.calculate ?? []) {
    const isMain = key === config.main_variable
    const targetKey = isMain ? config.minor_variable : config.main_variable
    const target = beside.find((field) => fieldKey(field as SubformColumn) === targetKey)
    const result = evaluateFormula(
      formulaText(isMain ? config.minor_formula : config.main_formula),
      fields.map((field) => ({ name: field.calculateName ?? '', value: valueOf(field) })),
    )
    if (target && result !== undefined) yield { target, text: toDecimals(result, Number(target.elementConfig.data_rule)) }
  }
}
