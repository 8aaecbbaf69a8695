/*
 * Derives the table columns of a quote source from its form definition. A top-level field that
 * fits a cell becomes one column, while a sub-form becomes either a column per field or a single
 * column that holds them as `lines`. Both levels are sorted by the same order list, and only then
 * is the row key attached.
 */
import { valueKindOf } from '@/components/kolt-form/elementTypes'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { ElementConfig, FormElementDefinition } from '@/components/kolt-form/types'
import { selectsWholeRecords, type SourceRow } from '@/components/quote/entries'
import { fitsCell, valueColumn } from '@/components/records/value-column'
import type { QuoteSource } from '@/http/groups/form'
import { nameLetters, type TableColumn, type TableRow } from '@/static/mixins/table'

/** `un` is the key of the column's values in a row. */
function toColumn(element: FormElementDefinition, un: string): TableColumn {
  const showImg = valueKindOf(element.elementName) === 'pictures'
  // Pictures are read from `sv`, other values from `rv`; a missing cell or value gives an empty
  // text.
  const format = (row: TableRow) => (row as SourceRow).values[un]?.[showImg ? 'sv' : 'rv'] ?? ''
  return { ...valueColumn(element), un, ...(showImg ? { width: 100 } : { letters: nameLetters }), showImg, format }
}

function subformColumnsOf({ uniqueName, elementConfigJson }: FormElementDefinition): TableColumn[] {
  // `formContent` is JSON inside the parsed config, hence the second parse.
  const { formContent } = parseJson<ElementConfig>(elementConfigJson, {})
  const { formElements } = parseJson<{ formElements: FormElementDefinition[] }>(formContent, { formElements: [] })
  const fields = formElements.filter((field) => fitsCell(field) && field.uniqueName !== 'row_no')
  return fields.map((field) => toColumn(field, `${uniqueName}.${field.uniqueName}`))
}

/** The fields of a sub-form are columns, too; if records are selected with all their rows, one column opens these instead. */
export function columnsOfSource(source: QuoteSource): TableColumn[] {
  const { formDefinition, sortElement: order } = source
  const sortColumns = (columns: TableColumn[]) => {
    // With the order [b, a], the columns a, c, b and an unlisted sub-form get 1, 2, 0 and 3, so
    // they appear as b, a, c, sub-form. Equal positions keep the order of the form.
    const positionOf = ({ un = '', lines }: TableColumn) => (order.includes(un) ? order.indexOf(un) : order.length + (lines ? 1 : 0))
    return columns.toSorted((a, b) => positionOf(a) - positionOf(b))
  }
  const columns = formDefinition.formElements.flatMap((element): TableColumn[] => {
    if (element.elementName !== 'subform') return fitsCell(element) ? [toColumn(element, element.uniqueName)] : []
    const { title } = valueColumn(element)
    const lines = subformColumnsOf(element)
    // The sub-form's title tells apart fields of the same name in different sub-forms.
    if (!selectsWholeRecords(source)) return lines.map((line) => ({ ...line, title: `${title}-${line.title}` }))
    return [
      {
        un: element.uniqueName,
        title,
        lines: sortColumns(lines),
        letters: nameLetters,
        color: 'var(--primary-text)',
        format: () => '详情',
      },
    ]
  })
  // Sorting decides which column is first, so the key can't be set earlier.
  return sortColumns(columns).map((column, i) => (i ? column : { ...column, rowKey: (row) => (row as SourceRow).uniId }))
}
