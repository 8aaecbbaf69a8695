import { toast } from '@/shell/notices'
import { typesWithValue } from '../elementTypes'
import { sameFieldValue, sameValue } from '../formUtils'
import { positionKey } from '../input-log'
import { filledFields } from '../filled-fields'
import { fieldKey } from '../rights'
import type { FieldValue, SubformColumn, SubformRow } from '../types'
import { keyOf } from './subform-rows'
import type { SubformTable } from './subform-table'

const notCopiedTypes = [...typesWithValue('pictures', 'files', 'video'), 'auto_number']

/** Whether the value can be copied down: the user may edit the column, or fill it by its only quote. */
export function canCopyDown({ rows }: SubformTable, column: SubformColumn | undefined, key: string): column is SubformColumn {
  if (!column || column.un === 'row_no' || notCopiedTypes.includes(column.elementName)) return false
  const isLast = rows.indexOf(key) === rows.list.length - 1
  const { type, quoteArr = [] } = column.quoteInfo ?? {}
  const { canEdit, canShowQuote } = column.funcInfo
  return !isLast && (canEdit || (canShowQuote && type === 'Manual' && quoteArr.length === 1))
}

/** Copies the value of a cell into all rows below. */
export function copyDown(table: SubformTable, column: SubformColumn, key: string): void {
  const { rows } = table
  const row = rows.find(key)
  if (!row) return toast('数据获取错误')
  const below = rows.list.slice(rows.indexOf(key) + 1)
  if (column.quoteInfo?.type === 'Manual') return copyQuoteDown(table, column, row, below.map(keyOf))
  const { un, sv, rv } = row[column.un]!.formElements
  const address = (place: unknown) => (place as { address?: string } | null)?.address
  const isDifferent = (other: SubformRow) => {
    const old = other[un]!.formElements.sv
    const isPlace = address(old) !== undefined && address(sv) !== undefined
    return isPlace ? address(old) !== address(sv) : !sameValue(old, sv)
  }
  write(table, [{ un, sv, rv }], below.filter(isDifferent).map(keyOf))
}

/** Copies everything that a quote has filled in, but no other values of the row. */
function copyQuoteDown(table: SubformTable, column: SubformColumn, row: SubformRow, below: string[]): void {
  const functionId = column.quoteInfo?.quoteArr?.[0]?.functionId ?? ''
  const quoted = table.valuesByQuote.get(`${keyOf(row)} ${functionId}`)
  const own = quoted?.find(({ un }) => un === column.un)
  // The value may have changed since.
  const isOutdated = own && !sameFieldValue(own, row[column.un]!.formElements)
  if (!quoted?.length || isOutdated) return toast('该字段已绑定引用功能，请先引用后再使用复用操作')
  const filled = [fieldKey(column), ...filledFields(functionId)]
  const values = quoted.filter(({ un }) => filled.includes(`${table.item.un}.${un}`))
  for (const target of below) table.valuesByQuote.set(`${target} ${functionId}`, values)
  write(table, values, below)
}

function write(table: SubformTable, values: FieldValue[], targets: string[]): void {
  for (const target of targets) {
    table.noteRowChange(target)
    table.form.inputLog.note(values.map(({ un }) => positionKey(un, target)))
  }
  // Formulas may fill the other numbers, but must not change a copied one, even if the row already contains it.
  const mayFill = (un: string) => !values.some((value) => value.un === un)
  table.writeRows(new Map(targets.map((target) => [target, values])), 'quote', { mayFill })
}
