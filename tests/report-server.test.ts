/*
 * Checks report requests against a test server over HTTP, without a browser. Every request goes
 * through callAs, which turns an error code into an exception. loadRows adds paging, order and
 * conditions and returns rows keyed by column name, and totalOf adds up one column of them.
 * Several tests obtain the same data in two ways and compare the answers, so they hold few literal
 * figures.
 */
import { expect, test } from 'vitest'
import type { ReportConfig, ReportPage, ReportPenetrateTarget, ReportWhereCondition, SubTotalSetting } from '../src/http/groups/report'
import { address } from './test-servers'

/**
 * The HTTP request itself is a POST in every case; the method option only names the verb inside
 * the body. The fields are spread last, so a field called path or systemid would replace the
 * standard one.
 */
async function callAs<T>(path: string, fields: object = {}, { as = '李敏', method = 'POST' } = {}): Promise<T> {
  const response = await fetch(`${address}kolt_rest/test/act`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-sandbox': 'reports' },
    body: JSON.stringify({ as, method, path, systemid: 'velomirask', ...fields }),
  })
  // A nonzero code becomes an Error with the server's text, which lets a test match a refusal with
  // rejects.toThrow.
  const { code, msg, data } = (await response.json()) as { code: number; msg: string; data: T }
  if (code) throw new Error(msg)
  return data
}

/**
 * The connector joins a condition to the one after it, so the connector of the last condition has
 * no effect on the result.
 */
const condition = (columnName: string, compareOperator: string, columnValue: string, compareType = 'TEXT', conditionConnOperator = 'AND') =>
  ({
    compareType,
    compareOperator,
    conditionConnOperator,
    preColumn: { columnUniqueName: columnName },
    postColumn: { columnValue },
  }) as ReportWhereCondition

/**
 * The default page size of 20,000 exceeds the largest report used here (12,000 rows), so one call
 * returns everything. Values in more replace the defaults, which is how a test asks for a single
 * page or an order.
 */
async function loadRows(report: string, whereConditions: ReportWhereCondition[] = [], more: object = {}) {
  const whereItem = JSON.stringify({ whereConditions })
  const fields = { pageNum: 1, pageSize: 20_000, orderByItem: '[]', whereItem, ...more }
  const { aaData = [] } = await callAs<ReportPage>(`/report3/reportinfo3/${report}/running/execute`, fields)
  // The whole cell is kept, because the tests need columnOriginalValue for conditions and
  // columnValue for comparison.
  return aaData.map((cells) => Object.fromEntries(cells.map((cell) => [cell.columnName, cell])))
}
/**
 * Rounding to two decimals removes binary fractions, so that toBe can compare sums: 0.1 + 0.2
 * becomes 0.3. A null value counts as 0.
 */
const totalOf = (list: Awaited<ReturnType<typeof loadRows>>, column: string) =>
  Math.round(list.reduce((sum, row) => sum + Number(row[column]!.columnValue), 0) * 100) / 100

test('the totals of each group match its rows on every level', async () => {
  const { columnSubTotalSetting } = await callAs<ReportConfig>('/report3/reportinfo3/report-sales', {}, { method: 'GET' })
  const { mergeColumns, gatherColumns } = JSON.parse(columnSubTotalSetting!) as Required<SubTotalSetting>
  const level = (at: number) => ({ gatherItem: JSON.stringify({ mergeColumns: [mergeColumns[at]], gatherColumns }) })
  const all = await loadRows('report-sales')
  const regions = await loadRows('report-sales', [], level(0))
  expect(all).toHaveLength(130)
  expect(totalOf(regions, '金额')).toBe(totalOf(all, '金额'))

  for (const region of regions) {
    const value = region.区域!.columnOriginalValue
    // A group without a value can't be selected with EQUALS, so its rows are requested with IS
    // NULL.
    const where = value ? condition('区域', 'EQUALS', value) : condition('区域', 'IS', 'NULL', 'NORMAL')
    const customers = await loadRows('report-sales', [where], level(1))
    expect(totalOf(customers, '金额')).toBe(Number(region.金额!.columnValue))
    expect(totalOf(await loadRows('report-sales', [where]), '数量')).toBe(totalOf(customers, '数量'))
  }
})

test.each([
  ['for amounts above a limit', [condition('金额', 'GATHER_THAN', '100000', 'NUMBER')], (it: Row) => Number(it.金额) > 100_000],
  ['for a part of a text', [condition('产品', 'CONTAINS', '轴')], (it: Row) => it.产品!.includes('轴')],
  ['for two options', [condition('状态', 'EQUALS', 'placed,sent', 'PULL_DOWN')], (it: Row) => ['待发货', '运输中'].includes(it.状态!)],
  ['for a person', [condition('业务员', 'EQUALS', '[{"name":"李敏","sourceId":"i103"}]', 'STAFF')], (it: Row) => it.业务员 === '李敏'],
  [
    'with "or" before "and"',
    // From left to right: (A or B) and C.
    [condition('产品', 'EQUALS', '联轴器', 'TEXT', 'OR'), condition('产品', 'EQUALS', '法兰端盖'), condition('区域', 'EQUALS', '华南')],
    (it: Row) => ['联轴器', '法兰端盖'].includes(it.产品!) && it.区域 === '华南',
  ],
] as const)('a query %s returns exactly the matching rows', async (_, where, matches) => {
  // Reduces each cell to its displayed value, since the predicates compare displayed texts: the
  // query for two options sends placed,sent but the rows show 待发货 and 运输中.
  const readValues = async (conditions: readonly ReportWhereCondition[]) =>
    (await loadRows('report-sales', [...conditions])).map((row): Row =>
      Object.fromEntries(Object.values(row).map((cell) => [cell.columnName, cell.columnValue])),
    )
  const found = await readValues(where)
  // Without this check, a query and a predicate that both match nothing would pass.
  expect(found.length).toBeGreaterThan(0)
  expect(found).toEqual((await readValues([])).filter(matches))
})
type Row = Record<string, string | null>

test('a report of 12,000 rows is sorted before it is divided into pages', async () => {
  const sorted = { orderByItem: '[{"orderColumn":"金额","orderType":"DESC"},{"orderColumn":"发货单号","orderType":"ASC"}]' }
  const all = await loadRows('report-deliveries', [], sorted)
  const page = await loadRows('report-deliveries', [], { ...sorted, pageNum: 3, pageSize: 50 })
  expect(all).toHaveLength(12_000)
  // Page 3 of 50 rows skips 2 × 50 rows, so it holds the indexes 100 to 149. Sorting inside each
  // page would give other rows.
  expect(page).toEqual(all.slice(100, 150))
})

test('a drill-down on a value returns the rows with this value', async () => {
  const [first] = await loadRows('report-sales')
  const value = [{ originalColumn: { columnName: '产品' }, originalValue: first!.产品!.columnOriginalValue }]
  const target = await callAs<ReportPenetrateTarget>('/report3/penetrate/report-sales:产品/running', {
    penetrateConditionValues: JSON.stringify(value),
  })
  // The server's answer supplies both the report to open and the conditions for it.
  const detailRows = await loadRows(target.targetReportId!, target.whereConditionElement!.whereConditions)
  expect(new Set(detailRows.map((row) => row.产品!.columnValue))).toEqual(new Set([first!.产品!.columnValue]))
})

test('a user without the right to a tab gets neither the tab nor its data', async () => {
  const as = '王强'
  expect(await callAs('/report3/authorize/report-deliveries/tab', {}, { as })).toEqual({
    REPORT: true,
    PERSPECTIVE: false,
    EXPONENT: false,
  })
  expect(Object.values(await callAs<object>('/report3/authorize/report-receivables/tab', {}, { as }))).toEqual([false, false, false])
  // Hiding the tab isn't enough: the request for its data must be refused too.
  await expect(callAs('/report3/reportinfo3/report-deliveries/exponent3/running/execute', {}, { as })).rejects.toThrow('无报表数据权限')
})
