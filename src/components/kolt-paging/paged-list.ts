import { reactive } from 'vue'
import { trackLatest } from '@/utils/track-latest'
import { errorText } from '@/utils/show-error'

export interface PageRequest {
  /** Starts at 1. */
  num: number
  size: number
  /** Not requested by the user: a failure needs no message. */
  isBackground?: boolean
}

export interface PageResult<Row> {
  rows: Row[]
  /**
   * The number of all rows of the query. If the field is missing, there are more rows as long as pages are full. If it is `undefined` or
   * `null`, the list ends.
   */
  total?: number | null
  /** Like `total`, but only for display: the rows decide whether there are more. */
  count?: number
  hasNext?: boolean
}

/** A server may leave out the rows if it has found none. */
type LoadedPage<Row> = Omit<PageResult<Row>, 'rows'> & { rows?: readonly Row[] | null }

/** A page in one of the platform's two formats; without results, its rows or the whole response may be missing. */
type PlatformPage<Row> = { records?: Row[]; total?: number } | { aaData?: Row[]; iTotalRecords?: number; iTotalDisplayRecords?: number }

/**
 * `countField`: the field with the number of rows found; for lists of affairs and quotes the second one. If it is 0 although there are
 * rows, the other one is used.
 */
export function pageOf<Row>(
  response: PlatformPage<Row> | null | undefined,
  countField: 'iTotalRecords' | 'iTotalDisplayRecords' = 'iTotalRecords',
): { rows: Row[]; total: number } {
  const page = (response ?? {}) as Record<string, unknown>
  const rows = (page.records ?? page.aaData ?? []) as Row[]
  const counts = [page.total ?? page[countField], page.iTotalRecords, page.iTotalDisplayRecords].map(Number)
  return { rows, total: (rows.length ? counts.find(Boolean) : counts[0] || 0) as number }
}

export interface PagedListOptions<Row> {
  size?: number
  /** Identifies a row. A row that the next page repeats, because rows were added in the meantime, isn't listed twice. */
  key?: (row: Row) => unknown
  /** `false`: loads nothing until `restart`. */
  auto?: boolean
}

/** The rows of a query and their loading state. `kolt-paging` shows them and loads further pages. */
export interface PagedList<Row> {
  rows: Row[]
  total: number
  readonly size: number
  readonly auto: boolean
  /** The last page loaded; 0 before the first. */
  num: number
  hasNext: boolean
  state: 'idle' | 'loading' | 'ready' | 'failed'
  /** Why the last page couldn't be loaded. */
  failure: string
  /** The rows belong to the previous query, while the new one is loading. */
  outdated: boolean
  /** Increases whenever the list must scroll to its start. */
  scrollResets: number
  key(row: Row): unknown
  /** Removes the rows and loads page 1, for another list. Returns `true` when it has loaded. */
  restart(): Promise<boolean>
  /** Loads page 1 for another search, filter or order; the old rows stay until the response or a failure. */
  search(): Promise<boolean>
  /** Reloads page 1 and keeps the rows until the response. */
  refresh(): Promise<boolean>
  /** Reloads all listed pages at once, or the first `maxPages`: the scroll position stays. */
  reloadPages(maxPages?: number, isBackground?: boolean): Promise<boolean>
  /** Loads the next page, or retries the one that failed. */
  more(): Promise<boolean>
  /** Removes rows that the server no longer has, so that the next reload doesn't remove them under the user's finger. */
  remove(keys: unknown[]): void
  /** Empties the list, which loads nothing until `restart`. */
  clear(): void
}

export function pagedList<Row extends object>(
  load: (page: PageRequest) => Promise<LoadedPage<Row>>,
  { size = 20, key = (row) => (row as { id?: unknown }).id, auto = true }: PagedListOptions<Row> = {},
): PagedList<Row> {
  const removedKeys: unknown[] = []
  /** The number of rows of the query in the last response. */
  let lastTotal = 0

  async function loadPages(num: number, pages = 1, isBackground = false): Promise<boolean> {
    const isNewest = trackLatest(list)
    const removedBefore = removedKeys.length
    const before = list.state === 'loading' ? 'ready' : list.state
    Object.assign(list, { state: 'loading', failure: '' })
    try {
      const request = { num, size: size * pages, isBackground }
      const response = await load(request)
      const total = response.total ?? response.count
      const rows = await loadRemaining(response.rows ?? [], request, total)
      if (!isNewest()) return false
      // If rows were removed on the server, others have moved up, past the requested page.
      if (num > 1 && Number(total) < lastTotal) {
        // If the reload fails, the list returns to this state, so that the user can retry.
        list.state = 'failed'
        return loadPages(1, num)
      }
      lastTotal = total ?? 0
      const isPartialReload = !list.outdated && pages > 1 && pages < list.num && rows.length === request.size
      const added = num > 1 ? filterUnlisted(rows, list.rows, key) : rows
      if (num > 1) list.rows.push(...added)
      else
        list.rows = isPartialReload ? [...rows, ...filterUnlisted(rowsAfter(rows, list.rows as Row[], key), rows as Row[], key)] : [...rows]
      list.total = total ?? list.rows.length
      // If rows were removed, the next page begins with some that are already listed.
      list.num = isPartialReload ? Math.max(1, Math.floor(list.rows.length / size)) : num + pages - 1
      list.hasNext = isPartialReload
        ? list.hasNext || list.rows.length < list.total
        : hasMorePages({ ...response, rows }, request, added.length > 0)
      // The response may still contain rows that were removed after the request.
      if (removedKeys.length > removedBefore) list.remove(removedKeys.slice(removedBefore))
      list.state = 'ready'
      if (list.outdated) list.scrollResets++
      list.outdated = false
      return true
    } catch (failure) {
      if (!isNewest()) return false
      list.failure = errorText(failure)
      if (list.outdated) {
        Object.assign(list, emptyState())
        list.scrollResets++
      }
      list.state = num === 1 && list.num > 0 ? before : 'failed'
      return false
    }
  }

  /** The platform may limit the rows per response: then the rest is loaded in pages of that size. */
  async function loadRemaining(rows: readonly Row[], request: PageRequest, total = 0): Promise<readonly Row[]> {
    const count = Math.min(request.size, total)
    if (rows.length < size || rows.length >= count) return rows
    const others = Array.from({ length: Math.ceil(count / rows.length) - 1 }, (_, i) => load({ ...request, num: i + 2, size: rows.length }))
    const remaining = (await Promise.all(others)).flatMap((response) => response.rows ?? [])
    return [...rows, ...filterUnlisted(remaining, rows as Row[], key)].slice(0, request.size)
  }

  const list: PagedList<Row> = reactive({
    ...emptyState<Row>(),
    size,
    auto,
    state: 'idle',
    failure: '',
    scrollResets: 0,
    key,
    restart() {
      Object.assign(list, emptyState())
      list.scrollResets++
      return loadPages(1)
    },
    search() {
      list.outdated = list.num > 0
      return loadPages(1)
    },
    refresh: () => loadPages(1),
    reloadPages: (maxPages = Infinity, isBackground) => loadPages(1, Math.max(1, Math.min(list.num, maxPages)), isBackground),
    more: () => loadPages(list.num + 1),
    remove(keys) {
      removedKeys.push(...keys)
      const rows = list.rows.filter((row) => !keys.includes(key(row)))
      list.total -= list.rows.length - rows.length
      list.rows = rows
    },
    clear() {
      trackLatest(list)
      Object.assign(list, emptyState(), { state: 'ready' })
    },
  }) as PagedList<Row>
  return list
}

const emptyState = <Row>() => ({ rows: [] as Row[], total: 0, num: 0, hasNext: false, outdated: false })

/** The old rows after the last one that was loaded again. */
function rowsAfter<Row>(loadedRows: readonly Row[], old: readonly Row[], key: (row: Row) => unknown): Row[] {
  const indexByKey = new Map(old.map((row, index) => [key(row), index]))
  const last = loadedRows.findLast((row) => indexByKey.has(key(row)))
  return last ? old.slice(indexByKey.get(key(last))! + 1) : []
}

/**
 * The new index of each old row. `undefined` if it is gone, or has moved away from its neighbours: the scroll position must not follow it.
 */
export function newIndexes<Row>(old: readonly Row[], now: readonly Row[], key: (row: Row) => unknown): (number | undefined)[] {
  const [keysBefore, keys] = [old, now].map((rows) => rows.map((row, i) => key(row) ?? i)) as [unknown[], unknown[]]
  const listed = new Set(keysBefore)
  const indexByKey = new Map(keys.map((it, index) => [it, index]))
  const before = keysBefore.filter((it) => indexByKey.has(it))
  const after = keys.filter((it) => listed.has(it))
  const order = new Map(after.map((it, index) => [it, index]))
  const hasKeptNeighbour = (it: unknown, i: number) => [-1, 1].some((by) => after[order.get(it)! + by] === before[i + by])
  const stableKeys = new Set(before.filter(hasKeptNeighbour))
  return keysBefore.map((it) => (stableKeys.has(it) ? indexByKey.get(it) : undefined))
}

function filterUnlisted<Row>(added: readonly Row[], rows: Row[], key: (row: Row) => unknown): Row[] {
  const listedKeys = new Set(rows.map(key))
  return added.filter((row) => (key(row) ?? '') === '' || !listedKeys.has(key(row)))
}

/** A page that isn't full is the last one, whatever the total is; without a total, so is one without new rows. */
export function hasMorePages(response: LoadedPage<unknown>, { num, size }: PageRequest, hasNewRows = true): boolean {
  if (response.hasNext !== undefined) return response.hasNext
  if ((response.rows ?? []).length < size) return false
  return 'total' in response ? num * size < (response.total ?? 0) : hasNewRows
}
