/*
 * Checks the paged list: first its calculations and its handling of requests, then its selection
 * and its behaviour on a phone. Where the order of responses matters, `createTestList` leaves
 * every request open until the test answers it; other tests slice an array that stands for the
 * server's rows and changes between calls. A list begins with `restart` or `search`, grows with
 * `more`, and is brought up to date with `reloadPages` or `refresh`. Throughout, rows must be
 * neither lost nor doubled when the server's rows shift between two requests.
 */
import { expect, test, vi } from 'vitest'
import { hasMorePages, pagedList, pageOf, newIndexes, type PageResult } from '../src/components/kolt-paging/paged-list'
import { selectionOf } from '../src/components/records/selection'
import { openPhone } from './phone'

interface Row {
  id: number
}
/**
 * `rows(41, 5)` has the ids 41 to 45, so the ids show which part of the server's rows a list
 * holds.
 */
const rows = (from: number, count: number): Row[] => Array.from({ length: count }, (_, i) => ({ id: from + i }))

/** A list whose responses are given by the test. */
function createTestList() {
  // In the order in which they were sent: `requests[1]` is the second request, even if it is
  // answered first.
  const requests: { num: number; respond(result: PageResult<Row>): void; fail(): void }[] = []
  const list = pagedList<Row>(
    ({ num }) => new Promise((respond, reject) => requests.push({ num, respond, fail: () => reject(new Error('{"msg":"请求出错！"}')) })),
    { size: 20 },
  )
  return { list, requests }
}

// A next page reported by the server decides on its own. Otherwise a page must be full and end
// below the total: 1 × 20 < 45, but 2 × 20 = 40 is the end. A `total` without a value ends the
// list, while a missing field lets a full page continue.
test.each([
  ['true for a full page below the total', { rows: rows(1, 20), total: 45 }, 1, true],
  ['false for the last page', { rows: rows(41, 5), total: 45 }, 3, false],
  ['false for full pages up to the total', { rows: rows(21, 20), total: 40 }, 2, false],
  ['false for a short page, even below the total', { rows: rows(1, 19), total: 45 }, 1, false],
  ['false for a full page whose field `total` has no value', { rows: rows(1, 20), total: undefined }, 1, false],
  ['true for a full page without the field `total`', { rows: rows(1, 20) }, 1, true],
  ['true for a short page if the server reports a next page', { rows: rows(1, 3), hasNext: true }, 1, true],
])('hasMorePages returns %s', (_, result, num, more) => {
  expect(hasMorePages(result, { num, size: 20 })).toBe(more)
})

// The result has one entry per old row. If 1, 2, 3, 4 become 0, 1, 3, 4, row 1 is now at index 1,
// row 2 is gone, and rows 3 and 4 are at 2 and 3.
test.each([
  ['one row is added on top and another removed', [0, 1, 3, 4], [1, undefined, 2, 3]],
  ['one row has moved to the top', [3, 1, 2, 4], [1, 2, undefined, 3]],
  ['all rows are new', [5, 6], [undefined, undefined, undefined, undefined]],
])('newIndexes finds where the old rows are now: %s', (_, now, indexes) => {
  expect(newIndexes([1, 2, 3, 4], now, (it) => it)).toEqual(indexes)
})

test('a row removed during a reload does not return with the response', async () => {
  const { list, requests } = createTestList()
  const first = list.restart()
  requests[0]!.respond({ rows: rows(1, 3), total: 3 })
  await first
  const reloading = list.reloadPages()
  // The request is already on its way, so its response still contains row 2. The list has to leave
  // it out and lower the total from 4 to 3.
  list.remove([2])
  requests[1]!.respond({ rows: rows(0, 4), total: 4 })
  await reloading
  expect([list.rows.map(({ id }) => id), list.total]).toEqual([[0, 1, 3], 3])
})

test('reloading the first pages of a long list keeps the rows after them', async () => {
  let serverRows = rows(1, 100)
  const list = pagedList<Row>(async ({ num, size }) => ({ rows: serverRows.slice((num - 1) * size, num * size), total: serverRows.length }))
  await list.restart()
  while (list.num < 4) await list.more()
  const shownIds = () => list.rows.map(({ id }) => id)
  serverRows = [{ id: 0 }, ...serverRows.filter(({ id }) => id !== 3 && id !== 5)]
  await list.reloadPages(2)
  // The two reloaded pages hold 0, 1, 2, 4 and 6 to 41. Rows 42 to 80 were loaded before and have
  // to follow without a gap or a repetition.
  expect(shownIds()).toEqual([0, 1, 2, 4, ...rows(6, 75).map(({ id }) => id)])
  while (list.hasNext) await list.more()
  expect(shownIds()).toEqual([0, 1, 2, 4, ...rows(6, 95).map(({ id }) => id)])
})

test('after rows were removed from a list, loading the next page skips no row, even if the first attempt fails', async () => {
  // Silences the expected failure; it would otherwise clutter the output.
  vi.spyOn(console, 'error').mockReturnValue()
  let serverRows = rows(1, 100)
  let isReloadLost = false
  const list = pagedList<Row>(async ({ num, size }) => {
    if (num === 1 && isReloadLost) throw new Error()
    return { rows: serverRows.slice((num - 1) * size, num * size), total: serverRows.length }
  })
  await list.restart()
  await list.more()
  // Every tenth row disappears on the server, but the list knows of row 10 alone. The server's
  // third page now starts four rows further on, so simply appending it would skip rows.
  serverRows = serverRows.filter(({ id }) => id % 10)
  list.remove([10])
  // The lost request is one for page 1, so this shows that `more` first reloads the beginning
  // after a removal. If that fails, the need for it must be remembered for the next attempt.
  isReloadLost = true
  await list.more()
  expect(list.state).toBe('failed')
  isReloadLost = false
  await list.more()
  expect(list.rows).toEqual(serverRows.slice(0, 60))
  while (list.hasNext) await list.more()
  expect(list.rows).toEqual(serverRows)
})

test('reloading a list during a search keeps no row of the previous search', async () => {
  let serverRows = rows(1, 100)
  const list = pagedList<Row>(async ({ num, size }) => ({ rows: serverRows.slice((num - 1) * size, num * size), total: serverRows.length }))
  await list.restart()
  while (list.hasNext) await list.more()
  serverRows = serverRows.filter(({ id }) => id % 2)
  // Not awaited, so the reload starts while the search is running and the list may still hold the
  // 100 old rows. Even ids after the first 40 rows would be leftovers.
  void list.search()
  await list.reloadPages(2)
  expect(list.rows).toEqual(serverRows.slice(0, 40))
})

test('a list loads and reloads all its rows, even if the server returns fewer rows per page than requested', async () => {
  let serverRows = rows(1, 100)
  const list = pagedList<Row>(async ({ num, size }) => {
    const from = (num - 1) * size
    // At most 50 rows come back, whatever size is requested, so the 80 loaded rows cannot be
    // reloaded with a single response.
    return { rows: serverRows.slice(from, from + Math.min(size, 50)), total: serverRows.length }
  })
  await list.restart()
  while (list.num < 4) await list.more()
  // `isNew` marks the rows of the second state: a row that was kept from before would fail the
  // comparison even if its id is right.
  serverRows = [{ id: 0 }, ...serverRows].map((row) => ({ ...row, isNew: true }))
  await list.reloadPages()
  expect(list.rows).toEqual(serverRows.slice(0, 80))
  while (list.hasNext) await list.more()
  expect(list.rows).toHaveLength(101)
  // The server now has fewer rows than the list shows; the surplus has to go and the list has to
  // end.
  serverRows = rows(1, 30)
  await list.reloadPages()
  expect(list).toMatchObject({ rows: serverRows, hasNext: false })
})

test('if the server returns `count` instead of a total, a list ends at the first page without new rows', async () => {
  const serverRows = rows(1, 40)
  const list = pagedList<Row>(async ({ num, size }) => {
    // From page 2 on, this server returns the same rows again. Page 3 repeats the ids 21 to 40,
    // and the list can recognise its end by that alone.
    const from = (Math.min(num, 2) - 1) * size
    return { rows: serverRows.slice(from, from + size), count: 7 }
  })
  await list.restart()
  await list.more()
  // `count` is shown as the total but doesn't limit loading: 40 rows are loaded although it is 7.
  expect(list).toMatchObject({ total: 7, hasNext: true })
  await list.more()
  expect(list).toMatchObject({ rows: serverRows, hasNext: false })
})

test('pageOf returns the total even if one of the two fields that can contain it is 0', () => {
  // A total of 0 next to existing rows is not believed, and the other field is used. If there are
  // no rows either, 0 is accepted, although the other field says 45.
  expect(pageOf({ aaData: rows(1, 2), iTotalRecords: 45, iTotalDisplayRecords: 0 }).total).toBe(45)
  expect(pageOf({ aaData: rows(1, 2), iTotalRecords: 0, iTotalDisplayRecords: 45 }, 'iTotalDisplayRecords').total).toBe(45)
  expect(pageOf({ aaData: rows(1, 2), iTotalRecords: 0, iTotalDisplayRecords: 45 }).total).toBe(45)
  expect(pageOf({ aaData: [], iTotalRecords: 0, iTotalDisplayRecords: 45 }).total).toBe(0)
  expect(pageOf({ records: rows(1, 2), total: 45 }).total).toBe(45)
})

test('a reload keeps selected rows that still exist, and a new search clears the selection', async () => {
  let serverRows = [1, 2, 3].map((id) => ({ id: `r${id}` }))
  const list = pagedList(async () => ({ rows: serverRows, total: serverRows.length }))
  const selection = selectionOf(list)
  await list.restart()
  selection.toggleAll()
  serverRows = serverRows.slice(1)
  await list.reloadPages()
  expect([...selection.ids]).toEqual(['r2', 'r3'])
  const searching = list.search()
  // Until the search is answered, the old rows may still be visible, but selecting one must have
  // no effect. The same call works after the response.
  selection.toggle(serverRows[0]!)
  expect(selection.ids.size).toBe(0)
  await searching
  selection.toggle(serverRows[0]!)
  expect(selection.ids.size).toBe(1)
})

test('a late response does not replace the rows of a newer request', async () => {
  const { list, requests } = createTestList()
  const old = list.restart()
  const newest = list.restart()
  requests[1]!.respond({ rows: rows(100, 2), total: 2 })
  expect(await newest).toBe(true)
  requests[0]!.respond({ rows: rows(1, 20), total: 45 })
  // The outdated request ends with false instead of an error, which tells the caller that its rows
  // were not used.
  expect(await old).toBe(false)
  expect(list.rows).toEqual(rows(100, 2))
})

test('if the next page of a list fails to load, the loaded rows stay and the page can be retried', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const { list, requests } = createTestList()
  void list.restart()
  requests[0]!.respond({ rows: rows(1, 20), total: 45 })
  await vi.waitFor(() => expect(list.state).toBe('ready'))
  const failing = list.more()
  requests[1]!.fail()
  expect(await failing).toBe(false)
  expect(list).toMatchObject({ state: 'failed', rows: rows(1, 20) })
  const retrying = list.more()
  // A row was added on the server in the meantime: page 2 begins with the last row of page 1.
  requests[2]!.respond({ rows: rows(20, 20), total: 46 })
  await retrying
  // The failed page doesn't count as loaded, so the retry asks for page 2 again. Row 20 then
  // arrives a second time and is dropped, which leaves 39 rows instead of 40.
  expect(requests.map(({ num }) => num)).toEqual([1, 2, 2])
  expect(list.rows).toEqual(rows(1, 39))
})

test('a failed refresh keeps the rows, and the list can load more', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const { list, requests } = createTestList()
  void list.restart()
  requests[0]!.respond({ rows: rows(1, 20), total: 45 })
  await vi.waitFor(() => expect(list.state).toBe('ready'))
  const refresh = list.refresh()
  requests[1]!.fail()
  expect(await refresh).toBe(false)
  // Unlike a failed `more`, a failed refresh leaves the state at "ready", because the rows shown
  // are still usable.
  expect(list).toMatchObject({ state: 'ready', hasNext: true, rows: rows(1, 20) })
})

test('a list loads more while the user scrolls, retries a failed page, and keeps the scroll position of every tab', async () => {
  const phone = await openPhone({ path: '#kit/kolt-paging' })
  const list = phone.top.locator('.kolt-paging')
  // The end moves down as rows are added, so the height is read anew on each call, after the
  // previous page has appeared.
  const toEnd = () => list.evaluate((element) => element.scrollTo(0, element.scrollHeight))
  await phone.top.getByText('第 20 号任务').waitFor()
  await toEnd()
  await phone.top.getByText('第 40 号任务').waitFor()
  await toEnd()
  await phone.top.getByRole('button', { name: '加载失败，点击重试' }).click()
  const row = phone.top.getByText('第 41 号任务')
  await row.scrollIntoViewIfNeeded()
  const rowTop = (await row.boundingBox())!.y
  await phone.top.getByText('断网').click()
  await phone.top.getByRole('button', { name: '重新加载' }).waitFor()
  await phone.top.getByText('没有记录').click()
  await phone.top.getByText('~ 空空如也 ~').waitFor()
  await phone.top.getByText('待办').click()
  // A precision of -1 allows a difference of less than 5 pixels. The row must be where it was
  // before the two other tabs were shown.
  expect((await row.boundingBox())!.y).toBeCloseTo(rowTop, -1)
  await phone.top.getByRole('button', { name: '回到顶部' }).click()
  await expect.poll(() => list.evaluate((element) => element.scrollTop)).toBe(0)
})
