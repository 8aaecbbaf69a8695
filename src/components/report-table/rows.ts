import type { PenetrateSetting, ReportCell, ReportPage, ReportWhereCondition } from '@/http/groups/report'
import { atMost } from '@/utils/at-most'
import { valueIn } from './cells'
import { anyOf, canJoin, groupCondition, isGathered, levelQuery, whereQuery, type ReportSetup } from './requests'
import { sumOf, unitsOf } from './totals'

export interface ReportRow {
  id: string
  /** One slot per shown column. */
  rowData: (ReportCell | undefined)[]
  /** Loaded rows of the next level. */
  children: ReportRow[]
  loadmore: 'loadmore' | 'loading' | 'loadend'
  /** Only groups can be folded. */
  fold?: boolean
  parent?: ReportRow
  /** Index of the column that forms the group. */
  level: number
  /** The line below the children of a group that has more. */
  more: MoreLine
}
export interface MoreLine {
  id: string
  group: ReportRow
}
export type Line = ReportRow | MoreLine
export const isMore = (line: Line): line is MoreLine => 'group' in line

export interface ReportRequest {
  pageNum: number
  pageSize: number
  gatherItem?: string
  orderByItem: string
  whereItem?: string
}

const topSize = 50
const groupSize = 40
const maxRows = 10_000

interface Callbacks {
  /** The table has to render again. */
  changed: () => void
  /** The maximum number of rows is loaded. */
  limitReached: () => void
  failed: (failure: unknown) => void
}

/** The loaded rows of a report, with filters and folded groups. Too many to be reactive: `changed` tells the view to render. */
export class ReportRows {
  rows: ReportRow[] = []
  /** All loaded rows, including those in groups. */
  loaded: ReportRow[] = []
  status: 'loading' | 'loadmore' | 'nomore' = 'loadmore'
  hasFailed = false
  /** The rows are from before a reload that is pending or has failed. */
  isStale = false
  /** What a tap on a cell opens, by column name. */
  readonly penetrates = new Map<string, PenetrateSetting>()
  /** Selected values by column index. */
  filters: (Set<string | null> | undefined)[] = []
  /** Indices of columns that only the app filters: the server's group values include the hidden rows. */
  localFilterColumns: number[] = []
  /** The other filters, as conditions for the server. */
  private serverFilters: ReportWhereCondition[][] = []
  /** By column index: the values offered so far, each with its stored values. Filters remove none. */
  private selectableValues: (Map<string | null, Set<string | null>> | undefined)[] = []
  private setup: ReportSetup = { columns: [], levels: [], sorts: [], where: [] }
  private pageNum = 1
  /** The first page reopens the groups that were open. */
  private reopens = false
  /** Numbers of the first level by column and row, from `unitsOf`. */
  private units: (number | undefined)[][] = []
  /** Rows that `units` covers. */
  private summedRowCount = 0
  /** Loaded rows of each open group, by the values on its path. */
  private openGroupSizes = new Map<string, number>()
  /** Responses with an older token are ignored. */
  private loadToken = {}
  private runLimited = atMost(6)

  constructor(
    private requestPage: (request: ReportRequest) => Promise<ReportPage | null>,
    private callbacks: Callbacks,
  ) {}

  /**
   * Loads from the first page. `sorted`: the same rows, perhaps in another order. The old ones stay visible meanwhile, and open groups are
   * reopened.
   */
  async reload(setup: ReportSetup, sorted = false): Promise<void> {
    this.setup = setup
    this.isStale = sorted && this.rows.length > 0
    this.splitFilters()
    await this.begin(sorted)
  }

  private async begin(reopens: boolean): Promise<void> {
    if (!this.isStale) this.clear()
    this.reopens = reopens
    this.pageNum = 1
    this.loadToken = {}
    this.runLimited = atMost(6)
    this.status = 'loadmore'
    this.hasFailed = false
    if (this.setup.columns.length) await this.nextPage()
    else this.callbacks.changed()
  }

  private clear(): void {
    this.loadToken = {}
    this.rows = []
    this.loaded = []
    this.units = []
    this.summedRowCount = 0
  }

  async nextPage(): Promise<void> {
    if (this.status === 'loading') return
    if (this.loaded.length >= maxRows && !this.isStale) return this.callbacks.limitReached()
    const { loadToken, setup } = this
    this.status = 'loading'
    this.hasFailed = false
    this.callbacks.changed()
    try {
      const request = {
        pageNum: this.pageNum,
        pageSize: topSize,
        ...levelQuery(setup, 0),
        ...whereQuery([...setup.where, ...this.serverFilters]),
      }
      const response = await this.runLimited(() => this.requestPage(request))
      if (loadToken !== this.loadToken) return
      for (const penetrate of response?.penetrateSettingVO ?? [])
        if (penetrate.bindingColumn) this.penetrates.set(penetrate.bindingColumn.columnName, penetrate)
      if (this.isStale) this.clear()
      this.isStale = false
      const rows = this.addRows(response?.aaData ?? [], 0)
      this.pageNum++
      this.rows.push(...rows)
      this.status = rows.length < topSize ? 'nomore' : 'loadmore'
      if (this.reopens) this.reopen(rows)
      this.reopens = false
    } catch (failure) {
      if (loadToken !== this.loadToken) return
      this.status = 'loadmore'
      this.hasFailed = true
      this.callbacks.failed(failure)
    }
    this.callbacks.changed()
  }

  private addRows(found: ReportCell[][], level: number, parent?: ReportRow): ReportRow[] {
    const { columns, levels } = this.setup
    const columnIndexes = new Map(columns.map(({ columnName }, columnIndex) => [columnName, columnIndex]))
    const start = (parent ? parent.children : this.rows).length
    const rows = found.map((cells, i) => {
      const rowData = new Array<ReportCell | undefined>(columns.length).fill(undefined)
      for (const cell of cells) {
        const columnIndex = columnIndexes.get(cell.columnName)
        if (columnIndex !== undefined) rowData[columnIndex] = cell
      }
      const row = {
        id: parent ? `${parent.id}-${start + i}` : String(start + i),
        rowData,
        children: [],
        loadmore: 'loadmore',
        fold: level < levels.length || undefined,
        parent,
        level,
      } as unknown as ReportRow
      row.more = { id: `${row.id}+`, group: row }
      return row
    })
    for (const row of rows) this.loaded.push(row)
    return rows
  }

  /** The groups from the outermost one down to this one. */
  private pathOf(row: ReportRow): ReportRow[] {
    return row.parent ? [...this.pathOf(row.parent), row] : [row]
  }

  private valueOf(group: ReportRow): string | null {
    // The columns of the groups come first.
    return group.rowData[group.level]?.columnOriginalValue ?? null
  }

  private keyOf(group: ReportRow): string {
    return JSON.stringify(this.pathOf(group).map((row) => this.valueOf(row)))
  }

  setFold(group: ReportRow, fold: boolean): void {
    if (group.fold === undefined || group.fold === fold) return
    group.fold = fold
    if (fold) this.openGroupSizes.delete(this.keyOf(group))
    else {
      this.openGroupSizes.set(this.keyOf(group), group.children.length)
      if (!group.children.length) void this.loadGroup(group)
    }
    this.callbacks.changed()
  }

  /** Folds or unfolds all displayed groups of a level. */
  setLevel(level: number, fold: boolean, rows = this.rows): void {
    for (const row of rows) {
      if (!this.matchesFilters(row)) continue
      if (row.level === level) this.setFold(row, fold)
      else if (row.fold === false) this.setLevel(level, fold, row.children)
    }
  }

  /** Loads the next children. `previousCount`: how many the group had before the reload. */
  async loadGroup(group: ReportRow, previousCount = 0): Promise<void> {
    if (group.loadmore !== 'loadmore') return
    const { loadToken, setup } = this
    const { length } = group.children
    const pageSize = groupSize * (length ? 1 : Math.max(1, Math.ceil(previousCount / groupSize)))
    let isPartial = false
    group.loadmore = 'loading'
    this.callbacks.changed()
    try {
      await this.runLimited(async () => {
        if (loadToken !== this.loadToken) return
        if (this.loaded.length >= maxRows) return this.callbacks.limitReached()
        const level = group.level + 1
        const response = await this.requestPage({
          pageNum: Math.floor(length / groupSize) + 1,
          pageSize,
          ...levelQuery(setup, level),
          ...whereQuery([
            ...setup.where,
            ...this.serverFilters,
            this.pathOf(group).map((row) => groupCondition(setup.columns[row.level]!, this.valueOf(row))),
          ]),
        })
        if (loadToken !== this.loadToken) return
        const found = response?.aaData ?? []
        const rows = this.addRows(found.slice(length % groupSize), level, group)
        group.children.push(...rows)
        // The platform may return fewer rows at once than requested.
        isPartial = found.length >= groupSize && group.children.length < previousCount
        if (found.length < pageSize && !isPartial) group.loadmore = 'loadend'
        if (!group.fold) this.openGroupSizes.set(this.keyOf(group), Math.max(previousCount, group.children.length))
        if (previousCount) this.reopen(rows)
      })
    } catch (failure) {
      if (loadToken === this.loadToken) this.callbacks.failed(failure)
    }
    // An outdated group may still be visible.
    if (group.loadmore === 'loading') group.loadmore = 'loadmore'
    if (isPartial) return this.loadGroup(group, previousCount)
    this.callbacks.changed()
  }

  private reopen(rows: ReportRow[]): void {
    for (const row of rows) {
      const previousCount = row.fold ? this.openGroupSizes.get(this.keyOf(row)) : undefined
      if (previousCount === undefined) continue
      row.fold = false
      void this.loadGroup(row, previousCount)
    }
  }

  /** The values that the loaded rows have in a column. */
  valuesOf(columnIndex: number): (string | null)[] {
    const values = (this.selectableValues[columnIndex] ??= new Map<string | null, Set<string | null>>())
    const collect = (rows: ReportRow[]) => {
      for (const { rowData, children } of rows) {
        const cell = rowData[columnIndex]
        if (cell) {
          const value = valueIn(cell.columnValue)
          const stored = values.get(value) ?? new Set<string | null>()
          values.set(value, stored.add(cell.columnOriginalValue ?? value))
        }
        collect(children)
      }
    }
    collect(this.rows)
    return [...values.keys()]
  }

  /** Shows only rows with one of these values; all if there are none. */
  filter(columnIndex: number, values: (string | null)[]): void {
    this.filters[columnIndex] = values.length ? new Set(values) : undefined
    const before = JSON.stringify(this.serverFilters)
    this.splitFilters()
    if (JSON.stringify(this.serverFilters) === before) return this.callbacks.changed()
    this.isStale = false
    void this.begin(true)
  }

  /** The server filters where it can, because its group values are then right. */
  private splitFilters(): void {
    const { columns, levels, gatherColumns, where } = this.setup
    this.serverFilters = []
    this.localFilterColumns = []
    this.filters.forEach((values, columnIndex) => {
      if (!values) return
      const column = columns[columnIndex]!
      const originalValues = [...values].flatMap((value) => [...(this.selectableValues[columnIndex]?.get(value) ?? [value])])
      const part = anyOf(column, originalValues)
      const canFilterOnServer = levels.length && !isGathered(column, gatherColumns) && canJoin([...where, ...this.serverFilters, part])
      if (canFilterOnServer) this.serverFilters.push(part)
      else this.localFilterColumns.push(columnIndex)
    })
  }

  clearFilters(): void {
    this.filters = []
    this.selectableValues = []
  }

  private matchesFilters({ rowData }: ReportRow): boolean {
    return this.filters.every((values, columnIndex) => {
      const cell = rowData[columnIndex]
      return !values || !cell || values.has(valueIn(cell.columnValue))
    })
  }

  getLines(): Line[] {
    const lines: Line[] = []
    const addLines = (rows: ReportRow[]) => {
      for (const row of rows) {
        if (!this.matchesFilters(row)) continue
        lines.push(row)
        if (row.fold !== false) continue
        addLines(row.children)
        if (row.loadmore !== 'loadend') lines.push(row.more)
      }
    }
    addLines(this.rows)
    return lines
  }

  /** Exact totals over the displayed rows of the first level. A column without numbers has none. */
  totalsOf(columnIndexes: number[]): (string | undefined)[] {
    const { rows, units } = this
    for (; this.summedRowCount < rows.length; this.summedRowCount++) {
      rows[this.summedRowCount]!.rowData.forEach((cell, columnIndex) => {
        const value = unitsOf(cell?.columnValue)
        if (value !== undefined) (units[columnIndex] ??= [])[this.summedRowCount] = value
      })
    }
    const visibleRows = rows.flatMap((row, i) => (this.matchesFilters(row) ? i : []))
    return columnIndexes.map(
      (columnIndex) => units[columnIndex] && sumOf(visibleRows, units[columnIndex], (i) => rows[i]!.rowData[columnIndex]?.columnValue),
    )
  }
}
