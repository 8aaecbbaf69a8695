import { reactive } from 'vue'
import { trackLatest } from '@/utils/track-latest'
import { errorText } from '@/utils/show-error'

export interface PageRequest {
  /** From 1 on. */
  num: number
  size: number
  /** Nobody has asked for it: a failure need not be told. */
  isBackground?: boolean
}

export interface PageResult<Row> {
  rows: Row[]
  /** All rows of the query. Left out: there is more as long as pages come full. A total that the server owes (`undefined`) ends the list. */
  total?: number | null
  /** A total that only tells how many there are: the rows decide whether there is more. */
  count?: number
  hasNext?: boolean
}

/** A server that has found nothing may leave out the rows. */
type LoadedPage<Row> = Omit<PageResult<Row>, 'rows'> & { rows?: readonly Row[] | null }

/** A page as the platform answers it, in one of its two ways; where nothing is found, its rows or all of it may be missing. */
type PlatformPage<Row> = { records?: Row[]; total?: number } | { aaData?: Row[]; iTotalRecords?: number; iTotalDisplayRecords?: number }

/**
 * `counted`: where the platform counts the rows that were found; lists of affairs and quotes have the second one.
 * Beside rows a 0 counts nothing, and the other one is filled.
 */
export function pageOf<Row>(
  answer: PlatformPage<Row> | null | undefined,
  countField: 'iTotalRecords' | 'iTotalDisplayRecords' = 'iTotalRecords',
): { rows: Row[]; total: number } {
  const page = (answer ?? {}) as Record<string, unknown>
  const rows = (page.records ?? page.aaData ?? []) as Row[]
  const counts = [page.total ?? page[countField], page.iTotalRecords, page.iTotalDisplayRecords].map(Number)
  return { rows, total: (rows.length ? counts.find(Boolean) : counts[0] || 0) as number }
}

export interface PagedListOptions<Row> {
  size?: number
  /** Tells rows apart. A row that comes again, because rows were added in the meantime, is not listed twice. */
  key?: (row: Row) => unknown
  /** `false`: the first page waits for `restart`. */
  auto?: boolean
}

/** The rows of a query and how far they are loaded. `kolt-paging` draws it and asks for further pages. */
export interface PagedList<Row> {
  rows: Row[]
  total: number
  readonly size: number
  readonly auto: boolean
  /** The last page loaded; 0 before the first. */
  num: number
  hasNext: boolean
  state: 'idle' | 'loading' | 'ready' | 'failed'
  /** Why the last page could not be loaded. */
  failure: string
  /** The rows answer an older query than the one that is being asked. */
  outdated: boolean
  /** Grows whenever the user has to see the beginning. */
  scrollResets: number
  key(row: Row): unknown
  /** Drops the rows and asks for page 1: another list. `true` once the page is listed. */
  restart(): Promise<boolean>
  /** Asks for page 1 of another search, filter or order; the old rows stay until it has come or failed. */
  search(): Promise<boolean>
  /** Asks for page 1 again and keeps the rows until it has come. */
  refresh(): Promise<boolean>
  /** Asks again for all rows listed so far, or for the first `most` pages of them, in one piece: the user keeps his place. */
  reloadPages(maxPages?: number, isBackground?: boolean): Promise<boolean>
  /** Asks for the next page, or again for the one that failed. */
  more(): Promise<boolean>
  /** Takes away rows that the server has no more, so that none leaves under the finger when the list comes anew. */
  remove(keys: unknown[]): void
  /** An empty list that asks for nothing until `restart`. */
  clear(): void
}

export function pagedList<Row extends object>(
  load: (page: PageRequest) => Promise<LoadedPage<Row>>,
  { size = 20, key = (row) => (row as { id?: unknown }).id, auto = true }: PagedListOptions<Row> = {},
): PagedList<Row> {
  /** The keys of all rows that were taken away. */
  const removedKeys: unknown[] = []
  /** How many rows the query had at the last answer. */
  let lastTotal = 0

  async function loadPages(num: number, pages = 1, isBackground = false): Promise<boolean> {
    const isNewest = trackLatest(list)
    const removedBefore = removedKeys.length
    const before = list.state === 'loading' ? 'ready' : list.state
    Object.assign(list, { state: 'loading', failure: '' })
    try {
      const request = { num, size: size * pages, isBackground }
      const answer = await load(request)
      const total = answer.total ?? answer.count
      const rows = await loadRemaining(answer.rows ?? [], request, total)
      if (!isNewest()) return false
      // Where rows have gone, others have moved up, past the page that was asked for.
      const hasSkippedRows = num > 1 && Number(total) < lastTotal
      lastTotal = total ?? 0
      if (hasSkippedRows) return loadPages(1, num)
      const isPartialReload = !list.outdated && pages > 1 && pages < list.num && rows.length === request.size
      const added = num > 1 ? unlisted(rows, list.rows, key) : rows
      if (num > 1) list.rows.push(...added)
      else list.rows = isPartialReload ? [...rows, ...unlisted(rowsAfter(rows, list.rows as Row[], key), rows as Row[], key)] : [...rows]
      list.total = total ?? list.rows.length
      // Where rows have gone, the next page begins with some that are listed.
      list.num = isPartialReload ? Math.max(1, Math.floor(list.rows.length / size)) : num + pages - 1
      list.hasNext = isPartialReload
        ? list.hasNext || list.rows.length < list.total
        : hasMorePages({ ...answer, rows }, request, added.length > 0)
      // What has gone since the list was asked for may still stand in the answer.
      if (removedKeys.length > removedBefore) list.remove(removedKeys.slice(removedBefore))
      list.state = 'ready'
      if (list.outdated) list.scrollResets++
      list.outdated = false
      return true
    } catch (failure) {
      if (!isNewest()) return false
      list.failure = errorText(failure)
      if (list.outdated) Object.assign(list, emptyState())
      list.state = num === 1 && list.num > 0 ? before : 'failed'
      return false
    }
  }

  /** The platform may give fewer rows at a time than were asked for: then the others come in pieces of that size. */
  async function loadRemaining(rows: readonly Row[], request: PageRequest, total = 0): Promise<readonly Row[]> {
    const count = Math.min(request.size, total)
    if (rows.length < size || rows.length >= count) return rows
    const others = Array.from({ length: Math.ceil(count / rows.length) - 1 }, (_, i) => load({ ...request, num: i + 2, size: rows.length }))
    const rest = (await Promise.all(others)).flatMap((answer) => answer.rows ?? [])
    return [...rows, ...unlisted(rest, rows as Row[], key)].slice(0, request.size)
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

/** The old rows below the last one that was answered again. */
function rowsAfter<Row>(answered: readonly Row[], old: readonly Row[], key: (row: Row) => unknown): Row[] {
  const places = new Map(old.map((row, place) => [key(row), place]))
  const last = answered.findLast((row) => places.has(key(row)))
  return last ? old.slice(places.get(key(last))! + 1) : []
}

/** Where the old rows stand now. One that has left its neighbours has gone elsewhere by itself, and takes nobody along. */
export function newIndexes<Row>(old: readonly Row[], now: readonly Row[], key: (row: Row) => unknown): (number | undefined)[] {
  const [keysBefore, keys] = [old, now].map((rows) => rows.map((row, i) => key(row) ?? i)) as [unknown[], unknown[]]
  const listed = new Set(keysBefore)
  const places = new Map(keys.map((it, place) => [it, place]))
  const before = keysBefore.filter((it) => places.has(it))
  const after = keys.filter((it) => listed.has(it))
  const order = new Map(after.map((it, place) => [it, place]))
  const stays = (it: unknown, i: number) => [-1, 1].some((by) => after[order.get(it)! + by] === before[i + by])
  const staying = new Set(before.filter(stays))
  return keysBefore.map((it) => (staying.has(it) ? places.get(it) : undefined))
}

function unlisted<Row>(added: readonly Row[], rows: Row[], key: (row: Row) => unknown): Row[] {
  const known = new Set(rows.map(key))
  return added.filter((row) => (key(row) ?? '') === '' || !known.has(key(row)))
}

/** A page that is not full is the last one, whatever the total says; without a total, so is one that brings no other rows. */
export function hasMorePages(answer: LoadedPage<unknown>, { num, size }: PageRequest, bringsNew = true): boolean {
  if (answer.hasNext !== undefined) return answer.hasNext
  if ((answer.rows ?? []).length < size) return false
  return 'total' in answer ? num * size < (answer.total ?? 0) : bringsNew
}
