import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { evaluate } from '@/utils/arithmetic'
import { isNothing } from '@/utils/checks'
import { numAdd, sumBigNumber } from '@/utils/decimal'

const references = /\$([^$]*)\$/g

/**
 * What a confirmed number makes of the field `triggerField`: its formula multiplies and divides the number itself and `dependenTField`.
 * Both count as whole numbers meanwhile, so that 0.1 × 3 is 0.3.
 */
export function evaluateTrigger(
  row: TableRecord,
  { field, dependenTField = '', triggerFormula = '', triggerDecimals }: TTableColumn,
): number | undefined {
  const names = [field, dependenTField]
  // Nothing follows from a number that nobody has given.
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
 * What a confirmed number leads to: by its own formula, or, where that lacks a number, by the one of the field that it would have filled.
 * So a total that was given first tells the price as soon as the count is there.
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
