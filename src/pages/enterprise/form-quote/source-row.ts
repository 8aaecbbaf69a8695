/*
 * Converts the rows of a quote source into list rows that also carry the entries they stand for. A
 * source row is flat, with sub-form fields under dotted keys, so its values are first nested as in
 * a record and then laid out by the columns. The entries are built separately from the ids in the
 * same row, and merging a selection compares them as JSON text.
 */
import type { FieldValue } from '@/components/kolt-form/types'
import { columnsOf, type ListColumn } from '@/components/records/list-columns'
import { toListRow, type ListRow } from '@/components/records/list-row'
import type { QuoteRow, QuoteSource, SearchField } from '@/http/groups/form'
import { asSearch, condition } from '@/utils/conditions'
import type { QuoteEntry } from './open'

/** Chosen or not, a row of the source knows what it stands for. */
export interface SourceRow extends ListRow {
  entries: QuoteEntry[]
}

/**
 * `subform_1` would be a sub-form, `subform_1.id` the id of one of its rows.
 */
const isSubform = (key: string) => key.includes('subform') && !key.includes('.')
const isRowId = (key: string) => key.includes('subform') && key.endsWith('.id')

/** One record together with its rows is chosen, rather than single rows. */
export const choosesWhole = ({ selectMode }: QuoteSource) => selectMode === 3

export function columnsOfSource(source: QuoteSource): ListColumn[] {
  const { formDefinition, sortElement = [] } = source
  // This first pass only collects the names, with a sub-form's fields in place of the sub-form.
  const all = columnsOf({ formDefinition, sortRule: [] }).flatMap(
    ({ table, uniqueName }) => table?.map((it) => it.uniqueName) ?? uniqueName,
  )
  // A set keeps the first occurrence: [c] before [a, b, c] gives c, a, b, so unlisted columns
  // follow the sorted ones.
  const columns = columnsOf({ formDefinition, sortRule: [...new Set([...sortElement, ...all])] })
  if (choosesWhole(source)) return columns
  return columns.flatMap((column) => column.table?.map((field) => ({ ...field, showName: `${field.subform}-${field.showName}` })) ?? column)
}

/** The values as a record has them, with the rows of a sub-form inside it. */
function elementsOf(row: QuoteRow): FieldValue[] {
  const inside = (subform: string, line: QuoteRow) => ({
    formElements: Object.entries(line)
      .filter(([key]) => key.startsWith(`${subform}.`))
      .map(([key, value]) => ({ un: key.slice(subform.length + 1), ...value })),
  })
  const own = Object.entries(row).filter(([key]) => !key.includes('.'))
  // Dotted keys mean that one sub-form row is joined to the record; each prefix becomes a sub-form
  // with that single row.
  const joined = new Set(Object.keys(row).flatMap((key) => (key.includes('.') ? key.split('.')[0]! : [])))
  return [
    ...own.map(([un, { sv, rv }]) => {
      // A sub-form without a value gets an empty list of rows.
      return { un, sv, rv: isSubform(un) ? { selectDatas: ((rv ?? []) as QuoteRow[]).map((line) => inside(un, line)) } : rv }
    }),
    ...[...joined].map((un) => ({ un, sv: null, rv: { selectDatas: [inside(un, row)] } })),
  ]
}

function entriesOf(row: QuoteRow, isWhole: boolean): QuoteEntry[] {
  const id = row.id!.sv
  const rowIds = (line: QuoteRow) => Object.fromEntries(Object.entries(line).flatMap(([key, { sv }]) => (isRowId(key) ? [[key, sv]] : [])))
  const lines = isWhole
    ? Object.keys(row)
        .filter(isSubform)
        .flatMap((key) => (row[key]!.rv ?? []) as QuoteRow[])
    : []
  // A whole record 7 with rows 1 and 2 gives two entries, both with id 7 and each with its own row
  // id. Without rows, the record itself gives one. The key order must stay stable, or equal
  // entries would no longer match as JSON.
  return (lines.length ? lines : [row]).map((line) => ({ id, ...rowIds(line) }))
}

export function toSourceRow(row: QuoteRow, source: QuoteSource, columns: ListColumn[]): SourceRow {
  // Several rows can share the record's id, so the last sub-form row id identifies the row where
  // there is one.
  const rowId = Object.keys(row).findLast(isRowId)
  const id = String(row[rowId ?? 'id']!.sv)
  const record = { id, version: 0, lock: false, formElements: elementsOf(row), subFormRowNoVersion: {} }
  return { ...toListRow(record, { columns, penetrates: {} }), entries: entriesOf(row, choosesWhole(source)) }
}

/** Everything chosen, each record or row once. */
export const entriesOfAll = (rows: SourceRow[]): QuoteEntry[] => [
  ...new Map(rows.flatMap(({ entries }) => entries).map((entry) => [JSON.stringify(entry), entry])).values(),
]

const textTypes = ['auto_number', 'inputbox', 'cell_phone_number', 'id_card', 'email']
/**
 * The type may occur anywhere in the name, so fields of sub-forms match too.
 */
export const textFieldsOf = (fields: SearchField[]): SearchField[] =>
  fields.filter(({ uniqueName }) => textTypes.some((type) => uniqueName.includes(type)))

/** Records that have the words in any of their texts. */
export const searchTexts = (fields: SearchField[], words: string): string =>
  words ? asSearch(Object.fromEntries(fields.map(({ uniqueName }) => [uniqueName, [condition('包含', words, 'STRING', '或者')]]))) : ''
