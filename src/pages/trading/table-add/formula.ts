import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { evaluate } from '@/utils/arithmetic'
import { isNothing } from '@/utils/checks'
import { numAdd, sumBigNumber } from '@/utils/decimal'

const references = /\$([^$]*)\$/g

/**
 * The value that a number gives to its `triggerField`: the formula multiplies or divides it and the field `dependenTField`. Both are scaled
 * to integers, so that 0.1 × 3 is 0.3.
 */
export function evaluateTrigger(
  row: TableRecord,
  { field, dependenTField = '', triggerFormula = '', triggerDecimals }: TTableColumn,
): number | undefined {
  const names = [field, dependenTField]
  // A number is missing, or the formula contains more than numbers, "*" and "/".
  if (names.some((name) => isNothing(row[name])) || !/^[\d\s.*/]*$/.test(triggerFormula.replace(references, ''))) return undefined
  const texts = names.map((name) => [name.toLowerCase(), numAdd.numToStr(Number(row[name]) || 0)] as const)
  const digits = Math.max(...texts.map(([, text]) => text.split('.')[1]?.length ?? 0))
  const scaledNumbers = new Map(texts.map(([name, text]) => [name, numAdd.numToStr(`${text}e${digits}`)]))
  const result = evaluate(triggerFormula.replace(references, (_, name: string) => `(${scaledNumbers.get(name.toLowerCase()) ?? ''})`))
  if (result === undefined || !Number.isFinite(result)) return undefined
  const exact = triggerFormula.includes('*') ? result / 10 ** (2 * digits) : result
  return triggerDecimals === undefined ? exact : Number(sumBigNumber(exact, 0, triggerDecimals))
}

/**
 * The field to update after a number was entered, and its value: by the number's own formula, or, if that lacks a number, by the formula of
 * its `triggerField`. So a total that was entered first gives the price once the quantity is known.
 */
export function calculateDependent(
  row: TableRecord,
  column: TTableColumn,
  columns: readonly TTableColumn[],
): [TTableColumn, number] | undefined {
  const columnOf = (name?: string) => columns.find(({ field }) => field === name)
  for (const source of [column, columnOf(column.triggerField)]) {
    const target = columnOf(source?.triggerField)
    const result = source && evaluateTrigger(row, source)
    if (target && target.field !== column.field && result !== undefined) return [target, result]
  }
  return undefined
}
