import type { FieldValue, SubformRowValue } from '@/components/kolt-form/types'
import type { ListRecord, PenetrateFunction, TileConfig } from '@/http/groups/form'
import type { ListColumn } from './list-columns'

/** The values of one row of a sub-form: "subform1.number2" → what is shown. */
export type SubRow = Record<string, string>

export interface ListCell {
  column: ListColumn
  /** What is shown, without its unit; empty for no value. */
  text: string
  /** The rows of a table. */
  rows?: SubRow[]
  /** Leads to the records behind the value. */
  penetrate?: PenetrateFunction
}

/** A record as its card shows it. */
export interface ListRow {
  id: string
  version: number
  /** Somebody else is editing it. */
  lock: boolean
  /** In column order; a value that the record has not at all is left out. */
  cells: ListCell[]
  tile?: Tile
  subFormRowNoVersion: Record<string, number>
  authCode?: string
}

/** The versions of its rows, for a save of the record in this `version`: those of an older list would have it refused each time. */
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

/** The rows of all sub-forms, joined by their places. */
function subRowsOf(values: FieldValue[]): SubRow[] {
  const joined: SubRow[] = []
  for (const { un, rv } of values.filter((value) => value.un.includes('subform'))) {
    const rows: SubformRowValue[] = rv?.selectDatas ?? []
    rows.forEach(({ formElements }, i) => {
      const own = (formElements ?? []).map((value) => [`${un}.${value.un}`, asText(value.rv)])
      joined[i] = { ...joined[i], ...Object.fromEntries(own) }
    })
  }
  return joined
}

function toTile(config: TileConfig, cellOf: (name: string) => ListCell | undefined, values: Map<string, FieldValue>): Tile {
  const names = (part: string) => [config[part]?.value ?? []].flat()
  const text = (part: string) => names(part).map((name) => cellOf(name)?.text)[0] ?? ''
  const tags = Object.keys(config).filter((part) => !['1', '2', '3', '4', '5'].includes(part))
  return {
    picture: asText(values.get(names('1')[0] ?? '')?.sv).split(',')[0] || undefined,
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

export interface RowLook {
  columns: ListColumn[]
  /** By the field that they start from. */
  penetrates: Record<string, PenetrateFunction>
  tile?: TileConfig
}

export function toListRow(record: ListRecord, { columns, penetrates, tile }: RowLook, authCode?: string): ListRow {
  const formElements = record.formElements ?? []
  const values = new Map(formElements.map((value) => [value.un, value]))
  const subRows = subRowsOf(formElements)

  function toCell(column: ListColumn): ListCell[] {
    const { uniqueName, table, subform } = column
    if (table) {
      // Another sub-form of the record may have more rows.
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
