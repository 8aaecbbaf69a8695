import type { FieldValue, SubformRowValue } from '@/components/kolt-form/types'
import type { ListRecord, PenetrateFunction, TileConfig } from '@/http/groups/form'
import type { ListColumn } from './list-columns'

/** Displayed values of a sub-form row: "subform1.number2" → text. */
export type SubRow = Record<string, string>

export interface ListCell {
  column: ListColumn
  /** Without its unit; empty for no value. */
  text: string
  rows?: SubRow[]
  /** Opens the records behind the value. */
  penetrate?: PenetrateFunction
}

export interface ListRow {
  id: string
  version: number
  /** Another user is editing the record. */
  lock: boolean
  /** In column order, without columns that the record lacks. */
  cells: ListCell[]
  tile?: Tile
  subFormRowNoVersion: Record<string, number>
  authCode?: string
}

/**
 * Versions of the sub-form rows for saving the record in this `version`. From a list with another one they are left out: the server would
 * always refuse them.
 */
export function listedRowVersions(listed: Partial<Pick<ListRow, 'version' | 'subFormRowNoVersion'>>, version?: string | number | null) {
  const [before, now] = [listed.version, version].map((it) => String(it ?? ''))
  return before && now && before !== now ? {} : (listed.subFormRowNoVersion ?? {})
}

export interface Tile {
  /** A file id. */
  picture?: string
  title: string
  tip: string
  line: string
  detail?: ListCell
  tags: string[]
}

const asText = (value: unknown): string => (value === null || value === undefined ? '' : String(value))

/** The rows of all sub-forms, merged by index. */
function subRowsOf(values: FieldValue[]): SubRow[] {
  const merged: SubRow[] = []
  for (const { un, rv } of values.filter((value) => value.un.includes('subform'))) {
    const rows: SubformRowValue[] = rv?.selectDatas ?? []
    rows.forEach(({ formElements }, i) => {
      const entries = (formElements ?? []).map((value) => [`${un}.${value.un}`, asText(value.rv)])
      merged[i] = { ...merged[i], ...Object.fromEntries(entries) }
    })
  }
  return merged
}

function toTile(config: TileConfig, cellOf: (name: string) => ListCell | undefined, values: Map<string, FieldValue>): Tile {
  const names = (part: string) => [config[part]?.value ?? []].flat()
  const text = (part: string) => names(part).map((name) => cellOf(name)?.text)[0] ?? ''
  const tags = Object.keys(config).filter((part) => !['1', '2', '3', '4', '5'].includes(part))
  return {
    picture: asText(values.get(names('1')[0] ?? '')?.sv)
      .split(',')
      .find(Boolean),
    title: text('2'),
    tip: text('3'),
    line: text('4'),
    detail: cellOf(names('5')[0] ?? ''),
    tags: tags
      .flatMap(names)
      .flatMap((name) => cellOf(name)?.text.split(',') ?? [])
      .filter(Boolean),
  }
}

export interface RowSettings {
  columns: ListColumn[]
  /** By the name of the field that opens them. */
  penetrates: Record<string, PenetrateFunction>
  tile?: TileConfig
}

export function toListRow(record: ListRecord, { columns, penetrates, tile }: RowSettings, authCode?: string): ListRow {
  const formElements = record.formElements ?? []
  const values = new Map(formElements.map((value) => [value.un, value]))
  const subRows = subRowsOf(formElements)

  function toCell(column: ListColumn): ListCell[] {
    const { uniqueName, table, subform } = column
    if (table) {
      // `subRows` may have more rows, from another sub-form.
      const rows = subRows.filter((row) => table.some((field) => field.uniqueName in row))
      return rows.length ? [{ column, text: '', rows }] : []
    }
    if (subform !== undefined) {
      const text = subRows.flatMap((row) => row[uniqueName] || []).join()
      return text ? [{ column, text }] : []
    }
    const value = values.get(uniqueName)
    return value ? [{ column, text: asText(value.rv), penetrate: penetrates[uniqueName] }] : []
  }

  const cells = columns.flatMap(toCell)
  const cellOf = (name: string) => cells.find(({ column }) => column.uniqueName === name)
  const { id, version, lock, subFormRowNoVersion } = record
  return { id, version, lock, cells, ...(tile && { tile: toTile(tile, cellOf, values) }), subFormRowNoVersion, authCode }
}
