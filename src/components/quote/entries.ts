import { isEmpty } from '@/components/kolt-form/collected-values'
import { typesWithValue } from '@/components/kolt-form/elementTypes'
import type { QuoteRow, QuoteSource, SearchField } from '@/http/groups/form'
import { toSearchParameter, condition } from '@/utils/conditions'

/** What the server copies into the form: a record ("id"), or one of its sub-form rows ("subform1.id" as well). */
export type QuoteEntry = Record<string, unknown>

/** A record that a field can quote, or one of its sub-form rows. */
export interface SourceRow {
  uniId: string
  checked: boolean
  values: QuoteRow
}

const isSubform = (key: string) => key.includes('subform') && !key.includes('.')
const isRowId = (key: string) => key.includes('subform') && key.endsWith('.id')

/** One record is selected together with its sub-form rows. */
export const selectsWholeRecords = ({ selectMode }: Pick<QuoteSource, 'selectMode'>): boolean => selectMode === 3

export function toSourceRow(values: QuoteRow, selected: ReadonlyMap<string, unknown>): SourceRow {
  // Some records in the list may have no sub-form rows.
  const rowId = Object.keys(values).findLast((key) => isRowId(key) && !isEmpty(values[key]?.sv))
  const uniId = String(values[rowId ?? 'id']!.sv)
  return { uniId, checked: selected.has(uniId), values }
}

function entriesOf(values: QuoteRow, includesRows: boolean): QuoteEntry[] {
  const id = values.id!.sv
  const rowIds = (line: QuoteRow) => Object.fromEntries(Object.keys(line).flatMap((key) => (isRowId(key) ? [[key, line[key]?.sv]] : [])))
  const names = includesRows ? Object.keys(values).filter(isSubform) : []
  const lines = names.flatMap((name) => (values[name]?.rv ?? []) as QuoteRow[])
  return (lines.length ? lines : [values]).map((line) => ({ id, ...rowIds(line) }))
}

/** The entries to quote for the selected rows, without duplicates. */
export function chosenEntries(rows: Iterable<SourceRow>, source: Pick<QuoteSource, 'selectMode'>): QuoteEntry[] {
  const entries = [...rows].flatMap(({ values }) => entriesOf(values, selectsWholeRecords(source)))
  return [...new Map(entries.map((entry) => [JSON.stringify(entry), entry])).values()]
}

const textTypes = typesWithValue('text')
export const textFieldsOf = (fields: SearchField[]): SearchField[] =>
  fields.filter(({ uniqueName }) => textTypes.some((type) => uniqueName.includes(type)))

/** Finds records with the text in any of their text fields. */
export const searchTexts = (fields: SearchField[], text: string): string =>
  text
    ? toSearchParameter(Object.fromEntries(fields.map(({ uniqueName }) => [uniqueName, [condition('包含', text, 'STRING', '或者')]])))
    : ''
