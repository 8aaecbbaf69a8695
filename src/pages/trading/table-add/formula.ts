import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { evaluate } from '@/utils/arithmetic'
import { numAdd, sumBigNumber } from '@/utils/decimal'

const references = /\$([^$]*)\$/g

/**
 * What a confirmed number makes of the field `triggerField`: its formula multiplies and divides the number itself and `dependenTField`.
 * Both count as whole numbers meanwhile, so that 0.1 × 3 is 0.3.
 */
export function triggered(
  row: TableRecord,
  { field, dependenTField = '', triggerFormula = '', triggerDecimals }: TTableColumn,
): number | undefined {
  if (!/^[\d\s.*/]*$/.test(triggerFormula.replace(references, ''))) return undefined
  const texts = [field, dependenTField].map((name) => [name.toLowerCase(), numAdd.numToStr(Number(row[name]) || 0)] as const)
  const digits = Math.max(...texts.map(([, text]) => text.split('.')[1]?.length ?? 0))
  const whole = new Map(texts.map(([name, text]) => [name, numAdd.numToStr(`${text}e${digits}`)]))
  const result = evaluate(triggerFormula.replace(references, (_, name: string) => `(${whole.get(name.toLowerCase()) ?? ''})`))
  if (result === undefined || !Number.isFinite(result)) return undefined
  const exact = triggerFormula.includes('*') ? result / 10 ** (2 * digits) : result
  return triggerDecimals === undefined ? exact : Number(sumBigNumber(exact, 0, triggerDecimals))
}
