/*
 * Checks how report cells are formatted, coloured and totalled, how conditions become a query, and
 * how ReportRows loads groups, pages and filtered rows. The first half passes tables of values to
 * plain functions. From createTestRows on, a fake loader records requests and leaves them open
 * until the test calls respond or fail, so answers can come late or out of order. That is why
 * reload is started with void there: awaiting it before the answer would hang. respond and fail
 * are awaited, which gives ReportRows time to handle the outcome.
 */
import { expect, test } from 'vitest'
import { colourOf, shownText, totalText } from '@/components/report-table/cells'
import { setupOf, whereQuery, type ReportSetup } from '@/components/report-table/requests'
import { isMore, ReportRows, type ReportRequest } from '@/components/report-table/rows'
import { sumOf, unitsOf } from '@/components/report-table/totals'
import type { ReportOperator, ReportPage, ReportSort, ReportWhereCondition, SubTotalSetting } from '@/http/groups/report'

const column = (columnName: string, columnType = 'TEXT') => ({ columnName, columnType })
const number = (format: string, amountSymbol?: string) => ({ ...column('金额', 'NUMBER'), format, amountSymbol })

// Formats without decimals cut off the fraction, while those with decimals round: 12.999 becomes
// 12, but 12.96 becomes 13.0. The 17-digit number exceeds 2^53, so its digits survive only if it
// is never converted to a JavaScript number. Text that isn't a number stays as it is, without the
// currency symbol.
test.each([
  ['12.999', number('1'), '12'],
  ['-0.5', number('1'), '-0'],
  ['1.2345678E7', number('1'), '12345678'],
  ['12.96', number('1.0'), '13.0'],
  ['3', number('1.00', '¥'), '¥3.00'],
  ['1234567.8', number('1,000'), '1,234,567'],
  ['1234567.8', number('1,000.00'), '1,234,567.80'],
  ['90071992547409931', number('1,000'), '90,071,992,547,409,931'],
  [null, number('1,000.00', '¥'), '-'],
  ['', number('1,000.00', '¥'), '-'],
  ['12.5%', number('1,000.00', '¥'), '12.5%'],
  ['7', number('?', '¥'), '¥7'],
  ['两\r\n行', undefined, '两行'],
])('shownText formats %s with %o as %s', (value, format, shown) => {
  expect(shownText(value, format)).toBe(shown)
})

// Values in the first list must match the rule, those in the second must not. What null does
// depends on the column: among numbers it differs from 5 and is less than 1, but it isn't before
// the given date, and NOT_CONTAINS doesn't match it either.
test.each<[ReportOperator, string, string, (string | null)[], (string | null)[]]>([
  ['EQUALS', 'NUMBER', '5', ['5', '5.00'], ['6', '', null]],
  ['NOT_EQUALS', 'NUMBER', '5', ['6', null], ['5.00']],
  ['GATHER_THAN', 'NUMBER', '100', ['150'], ['99', '100', 'x', null]],
  ['LESS_THAN', 'NUMBER', '1', ['0.5', null], ['9']],
  ['GATHER_THAN', 'DATE', '2026-03-09', ['2026-11-01'], ['2026-03-08', null]],
  ['LESS_THAN', 'DATE', '2026-03-09', ['2026-03-08'], ['2026-11-01', '', null]],
  ['CONTAINS', 'TEXT', '华', ['华东'], ['东北', null]],
  ['NOT_CONTAINS', 'TEXT', '华', ['东北'], ['华东', null, '']],
])(
  'colourOf returns the colour for matching cells of the rule %s on a %s column with the value %s',
  (conditionPatternCompare, columnType, conditionPatternValue, coloured, others) => {
    const rule = (showColor: string) => ({
      conditionPatternName: '',
      conditionPatternColumn: column('a', columnType),
      conditionPatternCompare,
      conditionPatternValue,
      showColor,
    })
    // Both rules have the same condition, so the result also shows that the last matching rule
    // wins.
    const colour = (columnValue: string | null) => colourOf({ columnValue }, [rule('#111'), rule('#222')])
    expect(coloured.map(colour)).toEqual(coloured.map(() => '#222'))
    expect(others.map(colour)).toEqual(others.map(() => undefined))
  },
)

// Values are added exactly and rounded once, at the end. 6.6 + 6.399 = 12.999 is shown as 12
// without decimals; rounding to 13.00 first would give 13. Likewise 1.1 + 0.2499 = 1.3499 gives
// 1.3, whereas going through 1.35 would give 1.4.
test.each([
  ['omits texts and empty values', ['0.1', '0.2', null, undefined, '', '-', '2026-01-01', '12元'], undefined, '0.30'],
  ['can be negative', ['-5', '4.99'], undefined, '-0.01'],
  ['includes 1e2, but not 0x10', ['1.005', '1.005', '1e2', '0x10'], undefined, '102.01'],
  ['with 17 digits is exact', ['90071992547409931.11', '0.89'], undefined, '90071992547409932.00'],
  // Kilograms have three decimals: rounding each row would add 1.5 to the total of such a list.
  ['is rounded only after all values were added', Array<string>(3000).fill('0.3335'), undefined, '1000.50'],
  ['of 20 large amounts is exact', Array<string>(20).fill('999999999.99'), undefined, '19999999999.80'],
  ['is rounded only once in a format with one decimal', ['1.1', '0.2499'], number('1.0'), '1.3'],
  ['is rounded down in a format without decimals', ['6.6', '6.399'], number('1'), '12'],
])('a total %s', (_, values, format, total) => {
  const sum = sumOf([...values.keys()], values.map(unitsOf), (i) => values[i])
  expect(totalText(sum!, format)).toBe(total)
})

/**
 * compareType is borrowed as the name of the condition, so that a test row can state by name which
 * conditions it meets.
 */
const condition = (name: string, conditionConnOperator: 'AND' | 'OR') =>
  ({ compareType: name, conditionConnOperator }) as ReportWhereCondition

type Row = Record<string, boolean>
const isMet = (row: Row, { compareType }: ReportWhereCondition) => row[compareType]!
/**
 * A condition's operator joins it to the next one, so callers look at the condition before. For
 * the first there is none, and undefined counts as "and".
 */
const isOr = (it?: ReportWhereCondition) => it?.conditionConnOperator === 'OR'
/** Servers join conditions from left to right, or evaluate "and" before "or". */
const joinRules = [
  (row: Row, all: ReportWhereCondition[]) =>
    all.reduce((before, it, i) => (isOr(all[i - 1]) ? before || isMet(row, it) : before && isMet(row, it)), true),
  (row: Row, all: ReportWhereCondition[]) => {
    // A group of "and" conditions starts at index 0 and after each "or". For a or b and c the
    // starts are 0 and 1, so the groups are a alone, and b with c. The last slice runs to the end
    // because starts[i + 1] is undefined.
    const starts = all.flatMap((_, i) => (!i || isOr(all[i - 1]) ? [i] : []))
    return starts.some((start, i) => all.slice(start, starts[i + 1]).every((it) => isMet(row, it)))
  },
]

// The operator of a part's last condition must not link it to the next part: in the first case b
// carries "or", yet c is still required.
test.each([
  ['a query that ends with "or"', [[condition('a', 'OR'), condition('b', 'OR')], [condition('c', 'AND')]]],
  ['a keyword search within given rows', [[condition('c', 'AND')], [condition('a', 'OR'), condition('b', 'AND')]]],
])('%s returns exactly the matching rows, whether or not the server evaluates "and" before "or"', (_, parts) => {
  // Repeating a condition makes both readings agree: c and a or b and c means (a or b) and c from
  // left to right as well as with "and" first. Plain a or b and c would differ for a row that
  // meets only a.
  const { whereConditions } = JSON.parse(whereQuery([[], ...parts]).whereItem!)
  // The three bits of i run through all combinations of a, b and c.
  for (let i = 0; i < 8; i++) {
    const row = { a: Boolean(i & 1), b: Boolean(i & 2), c: Boolean(i & 4) }
    expect(joinRules.map((includesRow) => includesRow(row, whereConditions))).toEqual(joinRules.map(() => (row.a || row.b) && row.c))
  }
  // Without conditions, whereItem is left out rather than sent as an empty list.
  expect(whereQuery([[], []])).toEqual({})
})

const columns = [column('单号'), column('产品'), column('客户'), column('金额', 'NUMBER')]
const gatherColumns: SubTotalSetting['gatherColumns'] = [{ gatherColumn: column('金额', 'NUMBER'), aggregateFuncType: 'SUM' }]
/** The server's other properties of a column must be sent along. */
const fromSetting = (name: string) => ({ ...column(name), id: `m-${name}` })
/**
 * Group columns are moved to the front in the order of mergeColumns. Tests that use this setup
 * therefore find 客户 at index 0, 产品 at 1 and 金额 at 3, unlike in columns.
 */
const groups: ReportSetup = {
  ...setupOf(columns, { mergeColumns: [fromSetting('客户'), fromSetting('产品')], gatherColumns }),
  sorts: [],
  where: [],
}

interface TestRequest extends ReportRequest {
  respond: (count: number, value?: (i: number) => string | null) => Promise<void>
  fail: () => Promise<void>
}

/** Rows whose responses are given by the test. */
function createTestRows() {
  const requests: TestRequest[] = []
  const events: string[] = []
  const rows = new ReportRows(
    (request) =>
      new Promise<ReportPage>((resolve, reject) => {
        // The group level that is requested, or undefined for plain rows, which are requested
        // without gatherItem.
        const merged = request.gatherItem && JSON.parse(request.gatherItem).mergeColumns[0].columnName
        // A timer runs after all pending promise callbacks. When the test goes on, ReportRows has
        // handled the answer and may have sent its next request.
        const flushPromises = () => new Promise<void>((done) => setTimeout(done))
        requests.push({
          ...request,
          // Default names count across pages: the second row of page 2 with 50 rows per page is 1
          // × 50 + 1, so 客户51. Repeated or skipped rows thus show up by name.
          respond(count, value = (i) => `${merged ?? '行'}${(request.pageNum - 1) * request.pageSize + i}`) {
            const cell = (columnName: string, it: string | null) => ({ columnName, columnValue: it, columnOriginalValue: it })
            resolve({ aaData: Array.from({ length: count }, (_, i) => [cell(merged ?? '单号', value(i)), cell('金额', '1.5')]) })
            return flushPromises()
          },
          fail() {
            reject(new Error('refused'))
            return flushPromises()
          },
        })
      }),
    { changed: () => {}, limitReached: () => events.push('full'), failed: () => events.push('failed') },
  )
  // Cells are missing for columns that a level doesn't deliver, so a line is named by its first
  // existing cell. The name can be null, for a group without a value.
  const readLines = () => rows.getLines().map((line) => (isMore(line) ? '更多' : line.rowData.find(Boolean)!.columnValue))
  return { rows, requests, events, readLines, lastRequest: () => requests.at(-1)! }
}
const conditionsOf = ({ whereItem }: ReportRequest) =>
  (whereItem ? (JSON.parse(whereItem).whereConditions as ReportWhereCondition[]) : []).map(
    ({ preColumn, compareOperator, compareType, postColumn }) => [
      preColumn.columnUniqueName,
      compareOperator,
      compareType,
      postColumn.columnValue,
    ],
  )

test('each level of a grouped report is requested separately, with the values of the open groups above as conditions', async () => {
  const { rows, lastRequest, readLines } = createTestRows()
  void rows.reload({
    ...groups,
    sorts: [
      { orderColumn: '单号', orderType: 'ASC' },
      { orderColumn: '金额', orderType: 'DESC' },
      { orderColumn: '客户', orderType: 'ASC' },
    ],
  })
  expect(JSON.parse(lastRequest().gatherItem!)).toEqual({ gatherColumns, mergeColumns: [fromSetting('客户')] })
  // A group has no single 单号, so sorting by it is left out at this level. The other columns keep
  // their order.
  expect(JSON.parse(lastRequest().orderByItem).map(({ orderColumn }: ReportSort) => orderColumn)).toEqual(['金额', '客户'])
  await lastRequest().respond(2, (i) => (i ? null : '东海'))

  rows.setFold(rows.rows[0]!, false)
  expect(JSON.parse(lastRequest().gatherItem!).mergeColumns).toEqual([fromSetting('产品')])
  expect(conditionsOf(lastRequest())).toEqual([['客户', 'EQUALS', 'TEXT', '东海']])
  await lastRequest().respond(1, () => '主轴')
  rows.setFold(rows.rows[0]!.children[0]!, false)
  // Below the last group column come plain rows, so there is nothing left to gather.
  expect(lastRequest().gatherItem).toBeUndefined()
  expect(conditionsOf(lastRequest())).toEqual([
    ['客户', 'EQUALS', 'TEXT', '东海'],
    ['产品', 'EQUALS', 'TEXT', '主轴'],
  ])
  await lastRequest().respond(40)
  expect(readLines().slice(0, 3)).toEqual(['东海', '主轴', '行0'])
  // 40 rows fill a page of a group, so a line for loading more stands between them and the next
  // group.
  expect(readLines().slice(-2)).toEqual(['更多', null])

  rows.setFold(rows.rows[1]!, false)
  // Comparing with EQUALS wouldn't find missing values, hence the different operator for this
  // group.
  expect(conditionsOf(lastRequest())).toEqual([['客户', 'IS', 'NORMAL', 'NULL']])
})

test('report rows are shown even if the response contains a drill-down without a column', async () => {
  const page = {
    aaData: [[{ columnName: '客户', columnValue: '东海' }]],
    penetrateSettingVO: [{ bindingColumn: null }],
  } as unknown as ReportPage
  const rows = new ReportRows(async () => page, { changed: () => {}, limitReached: () => {}, failed: () => {} })
  await rows.reload(groups)
  expect(rows.rows).toHaveLength(1)
})

test('late responses and failures of an earlier load do not affect the reloaded report rows', async () => {
  const { rows, requests, readLines, events } = createTestRows()
  void rows.reload(groups)
  await requests[0]!.respond(50)
  // requests[1] belongs to this group, requests[2] to the next page and requests[3] to the second
  // reload. The first two are settled after that reload has begun and must leave neither rows nor
  // a failure event.
  rows.setFold(rows.rows[3]!, false)
  void rows.nextPage()
  void rows.reload(groups)
  await requests[1]!.respond(3)
  await requests[2]!.fail()
  await requests[3]!.respond(50, (i) => `新${i}`)
  expect([readLines().length, readLines()[3], events]).toEqual([50, '新3', []])
  void rows.nextPage()
  // The abandoned page must neither count as loaded nor block this request.
  expect(requests.at(-1)!.pageNum).toBe(2)
})

test('a page of report rows that failed to load can be requested again', async () => {
  const { rows, requests, lastRequest, events } = createTestRows()
  void rows.reload(groups)
  await lastRequest().respond(50)
  void rows.nextPage()
  await lastRequest().fail()
  expect([rows.status, rows.hasFailed, events]).toEqual(['loadmore', true, ['failed']])
  void rows.nextPage()
  await lastRequest().respond(2)
  // Two rows are fewer than a full page of 50, which marks the end of the report.
  expect([rows.status, rows.hasFailed, rows.rows.length]).toEqual(['nomore', false, 52])

  const group = rows.rows[51]!
  rows.setFold(group, false)
  await lastRequest().fail()
  expect(group.loadmore).toBe('loadmore')
  void rows.loadGroup(group)
  expect([lastRequest().pageNum, conditionsOf(lastRequest())[0]![3]]).toEqual([1, '客户51'])
  // The first page, the second page twice and the group twice.
  expect(requests).toHaveLength(5)
})

test('after sorting, open groups stay open, and as many of their rows as before are requested again', async () => {
  const { rows, lastRequest, readLines } = createTestRows()
  void rows.reload(groups)
  await lastRequest().respond(2)
  rows.setFold(rows.rows[1]!, false)
  await lastRequest().respond(40)
  // With its first page, the group has 3 × 40 = 120 rows after this loop, the size that is
  // requested in one go after sorting.
  for (let page = 2; page <= 3; page++) {
    void rows.loadGroup(rows.rows[1]!)
    expect(lastRequest().pageNum).toBe(page)
    await lastRequest().respond(40)
  }
  void rows.reload(groups, true)
  // The groups come back in reverse order, so the open one has to be recognised by its value and
  // not by its position.
  await lastRequest().respond(2, (i) => `客户${1 - i}`)
  expect([lastRequest().pageNum, lastRequest().pageSize, conditionsOf(lastRequest())[0]![3]]).toEqual([1, 120, '客户1'])
  await lastRequest().fail()
  expect(readLines()).toEqual(['客户1', '更多', '客户0'])

  // After the failure, loading starts again with the first page.
  void rows.loadGroup(rows.rows[0]!)
  expect([lastRequest().pageNum, lastRequest().pageSize]).toEqual([1, 40])
})

test('a group reloads all its rows after sorting, even if the platform returns fewer rows per page than requested', async () => {
  const { rows, requests, lastRequest } = createTestRows()
  void rows.reload(groups)
  await lastRequest().respond(1)
  rows.setFold(rows.rows[0]!, false)
  // The 10 rows end the group, so the last loadGroup sends no request.
  for (const count of [40, 40, 10]) {
    await lastRequest().respond(count)
    void rows.loadGroup(rows.rows[0]!)
  }
  const names = () => rows.rows[0]!.children.map(({ rowData }) => rowData[1]!.columnValue)
  const before = names()
  void rows.reload(groups, true)
  await lastRequest().respond(1)
  expect(lastRequest().pageSize).toBe(120)
  // 50 rows instead of 120 don't mean the end, since the group had 90. Loading goes on in pages of
  // 40: page 2 starts at row 40, so rows 40 to 49 arrive twice but must appear once.
  await lastRequest().respond(50)
  for (const count of [40, 10]) await lastRequest().respond(count)
  expect(names()).toEqual(before)
  expect([rows.rows[0]!.loadmore, requests.length]).toEqual(['loadend', 8])
})

test('the old report rows stay until the sorted rows have loaded, and are then replaced completely', async () => {
  const { rows, requests, readLines } = createTestRows()
  void rows.reload(groups)
  await requests[0]!.respond(50)
  void rows.reload(groups, true)
  await requests[1]!.fail()
  expect([readLines().length, rows.isStale, rows.hasFailed]).toEqual([50, true, true])

  rows.setFold(rows.rows[0]!, false)
  // While the old rows are stale, this loads the sorted rows from their beginning. The answer
  // replaces the 50 rows instead of being added to them.
  void rows.nextPage()
  await requests[3]!.respond(3, (i) => `新${i}`)
  // These rows belong to a group that has been replaced meanwhile, so they must not show up.
  await requests[2]!.respond(40)
  expect([readLines(), rows.loaded.length, rows.isStale]).toEqual([['新0', '新1', '新2'], 3, false])

  // Without the second argument, the old rows go at once, before any answer.
  void rows.reload(groups)
  expect(readLines()).toEqual([])
})

test('expanding all groups of a level sends at most six requests at a time, and collapsing the groups sends none', async () => {
  const { rows, requests, readLines } = createTestRows()
  void rows.reload(groups)
  await requests[0]!.respond(20)
  rows.setLevel(0, false)
  // Lets pending promise callbacks run before counting: one request for the report and six for
  // groups.
  await Promise.resolve()
  expect(requests).toHaveLength(7)
  // Requests beyond the first six groups exist only once an answer has freed a place, so the
  // answers are given one after the other.
  for (let i = 1; i <= 20; i++) await requests[i]!.respond(1)
  expect([requests.length, readLines().length]).toEqual([21, 40])
  rows.setLevel(0, true)
  rows.setLevel(0, false)
  // Folded groups keep their rows: 20 groups with one row each are shown again without a new
  // request.
  expect([requests.length, readLines().length]).toEqual([21, 40])
})

test('a report filter also applies to rows that load later, and totals include only matching rows', async () => {
  const { rows, lastRequest, readLines } = createTestRows()
  void rows.reload({ ...setupOf(columns, {}), sorts: [], where: [] })
  await lastRequest().respond(50, (i) => (i % 2 ? null : '甲'))
  expect(rows.valuesOf(0)).toEqual(['甲', null])
  rows.filter(0, [null])
  void rows.nextPage()
  await lastRequest().respond(3, (i) => (i ? '甲' : null))
  // 25 of the first 50 rows and one of the next three have no value.
  expect(readLines()).toHaveLength(26)
  // 26 × 1.5 = 39 for the amounts, not yet formatted for display. A text column has no total.
  expect(rows.totalsOf([3, 0])).toEqual(['39.000000', undefined])
})

test('an empty text and a missing value are one filter option, and 0 is another', async () => {
  const { rows, lastRequest, readLines } = createTestRows()
  void rows.reload({ ...setupOf(columns, {}), sorts: [], where: [] })
  await lastRequest().respond(6, (i) => [null, '', '0'][i % 3]!)
  expect(rows.valuesOf(0)).toEqual([null, '0'])
  rows.filter(0, [null])
  // The six rows hold null, an empty text and 0 twice each. Only the two rows with 0 are hidden.
  expect(readLines()).toHaveLength(4)
})

test('a filter on groups is sent to the server if possible, and unselected options stay available', async () => {
  const { rows, requests, lastRequest } = createTestRows()
  const [customer, product, amount] = [0, 1, 3]
  void rows.reload(groups)
  await lastRequest().respond(3)
  expect(rows.valuesOf(customer)).toEqual(['客户0', '客户1', '客户2'])
  rows.filter(customer, ['客户0', '客户2'])
  const chosenConditions = ['客户0', '客户2'].map((name) => ['客户', 'EQUALS', 'TEXT', name])
  expect(conditionsOf(lastRequest())).toEqual(chosenConditions)
  await lastRequest().respond(1)
  rows.setFold(rows.rows[0]!, false)
  // The open group's condition stands first and last, around the two selected names. This is the
  // form c and a or b and c, which gives the same rows under both ways of joining.
  expect(conditionsOf(lastRequest())).toEqual([chosenConditions[0], chosenConditions[0], chosenConditions[1], chosenConditions[0]])
  await lastRequest().respond(1)
  // The server returned one group, but the options still include all three. Otherwise 客户1 could no
  // longer be added to the selection.
  expect([rows.valuesOf(customer).length, rows.localFilterColumns]).toEqual([3, []])

  // The conditions can't express a second selection, and the amounts of groups are not values of rows.
  rows.filter(product, ['主轴', '丝杠'])
  rows.filter(amount, ['1.5'])
  // Both filters work on the loaded rows, so no request is added to those for the report, the
  // filtered report and the group.
  expect([requests.length, rows.localFilterColumns]).toEqual([3, [product, amount]])
  rows.filter(customer, [])
  // An empty selection removes the filter on 客户. The one on 产品 is then the only selection among
  // the conditions and can move to the server, while 金额 stays local.
  expect([conditionsOf(lastRequest()).map(([, , , name]) => name), rows.localFilterColumns]).toEqual([['主轴', '丝杠'], [amount]])
})

test('a report loads at most ten thousand rows', async () => {
  const { rows, requests, events } = createTestRows()
  void rows.reload(groups)
  await requests[0]!.respond(10_000)
  rows.setFold(rows.rows[0]!, false)
  // At the limit, this call and the unfolding above report 'full' instead of sending a request, so
  // it can be awaited without an answer from the test.
  await rows.nextPage()
  // The unfolding isn't awaited, hence the polling. The group must return to a state from which it
  // can be loaded, rather than stay loading.
  await expect.poll(() => rows.rows[0]!.loadmore).toBe('loadmore')
  expect([requests.length, events]).toEqual([1, ['full', 'full']])
})
