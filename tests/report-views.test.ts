/*
 * Checks how figures, columns and charts of a report are displayed. The first tests call the
 * formatting functions with small inputs, among them missing rows, empty values and numbers given
 * as text. The later ones open the older or the newer report page in a browser, selected by the
 * version in openReport, and follow taps, keys, delayed responses and failures.
 */
import { expect, test } from 'vitest'
import { toChart } from '../src/components/report-views/charts'
import { figureColumn, figureText } from '../src/components/report-views/figures'
import type { Indicator, ReportPerspective } from '../src/http/groups/report'
import { cellText, columnTotal } from '../src/static/mixins/table'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, waitForMessage } from './steps'

test.each([
  [123_456.789, 'TEN_THOUSAND', '12.34万'],
  [120_000.5, 'TEN_THOUSAND', '12.00万'],
  [9999.5, 'TEN_THOUSAND', '9999.5'],
  [250_000_000, 'A_HUNDRED_MILLION', '2.5亿'],
  [300_000_000, 'A_HUNDRED_MILLION', '3亿'],
  [123_456_789, 'A_HUNDRED_MILLION', '1.23亿'],
  [99_999_999, 'A_HUNDRED_MILLION', '99999999'],
  [-50_000, 'TEN_THOUSAND', '-50000'],
  ['待审核', 'TEN_THOUSAND', '待审核'],
  ['5504919.00', 'TEN_THOUSAND', '550.49万'],
  ['1.2345678E7', 'TEN_THOUSAND', '1234.56万'],
  [20_000, '', '20000'],
] as [Indicator['data'], Indicator['showUnit'], string][])('figureText formats %s in %s as %s', (data, showUnit, text) =>
  expect(figureText({ data, showUnit })).toBe(text),
)

// The alignment depends on all values of the column. 0 is a real figure and must not turn into the
// dash for null and empty text. A single code with leading zeros, such as 000120, makes the whole
// column text, aligned left.
test.each([
  [[0, null, '', '-3.5'], ['0', '-', '-', '-3.5'], 'right'],
  [['000120', '1002'], ['000120', '1002'], 'left'],
])('the column %j of an older report shows %j', (values, texts, textAlign) => {
  const rows = values.map((a) => ({ a }))
  const column = figureColumn({ key: 'a' }, rows)
  expect(rows.map((row) => cellText(row, column))).toEqual(texts)
  expect(column.tdStyle).toEqual({ textAlign })
})

test('toChart omits missing rows and marks the column with a drill-down', () => {
  // The input has one null row and one row without a 金额 cell; the null row is dropped, and the
  // other keeps just the cell it has.
  const chart = toChart(
    {
      charType: 'FUNNEL',
      selectColumn: [
        { columnName: '月份', columnType: 'TEXT' },
        { columnName: '金额', columnType: 'NUMBER' },
      ],
      data: [null, [{ columnName: '月份', columnValue: '1月' }]],
      canPenetrate: true,
      penetrateColumn: { columnName: '月份' },
    } as ReportPerspective,
    'green',
  )
  expect(chart).toMatchObject({
    chartType: '2',
    aaData: [{ 月份: '1月' }],
    tableTitles: [{ canPenetrate: true, color: 'green' }, { total: true }],
  })
  // Checked separately because toMatchObject ignores additional properties.
  expect(chart.tableTitles[1]).not.toHaveProperty('canPenetrate')
})

test('the total of a chart is rounded only after all values were added', () => {
  const chart = toChart({ charType: 'FUNNEL', selectColumn: [{ columnName: '金额', columnType: 'NUMBER' }] } as ReportPerspective, 'green')
  // 5 × 12.345 = 61.725, shown as 61.73. Rounding each value to 12.35 first would give 61.75. The
  // chart also has no data field here, which toChart must accept.
  expect(columnTotal(Array(5).fill({ 金额: '12.345' }), chart.tableTitles[0]!)).toBe('61.73')
})

async function openReport(version: '' | '-v2', reportId: string, as = '李敏'): Promise<Phone> {
  const phone = await openPhone({ as })
  await phone.open(`/pages/enterprise/report${version}/index/index`, { reportId })
  return phone
}

test('a chart can be read with the keyboard, and a tap on a value opens the rows behind it', async () => {
  const phone = await openReport('-v2', 'report-sales')
  const { top, page } = phone
  // The entry may be rendered as a button or as a tab, so either is accepted.
  await top
    .getByRole('button', { name: '分类汇总' })
    .or(top.getByRole('tab', { name: '分类汇总' }))
    .first()
    .click()
  await button(phone, '各区域销售额').click()
  const chart = top.getByRole('region', { name: '各区域销售额' })
  // Only focus and an arrow key are used: the status text with a percentage must appear without
  // any pointer.
  await chart.getByRole('group').focus()
  await page.keyboard.press('ArrowRight')
  await chart.getByRole('status').getByText('%').waitFor()
  await top.getByRole('cell', { name: '5504919.00' }).waitFor()

  await button(phone, '更多操作').click()
  await page.getByText('关闭当前图表').click()
  await top.getByRole('region', { name: '各月销售额' }).waitFor()
  // The menu belongs to the opened chart, so closing the chart must remove it.
  expect(await button(phone, '更多操作').count()).toBe(0)

  await button(phone, '各区域销售额').click()
  await top.getByRole('cell', { name: '华东' }).click()
  // The tap leaves the chart view: its tab goes away and the menu of the rows appears.
  await top.getByText('分类汇总').waitFor({ state: 'hidden' })
  await button(phone, '更多操作').waitFor()
})

test('if the next page of an older report fails to load, the current one stays and offers a retry', async () => {
  const phone = await openReport('', 'report-stock')
  const { top } = phone
  await top.getByRole('cell', { name: 'C100' }).waitFor()
  // Holds just the next request, so the state during loading can be examined for as long as
  // needed.
  const release = await holdRequests(phone, /show_reportinfos/, { times: 1 })
  const buttonBox = await button(phone, '下一页').boundingBox()
  await button(phone, '下一页').click()
  await top.getByText('加载中，点击重试').waitFor()
  // The loading text must not move the button, or a second tap would hit something else.
  expect(await button(phone, '下一页').boundingBox()).toEqual(buttonBox)
  release()
  await top.getByRole('cell', { name: 'C100' }).waitFor({ state: 'hidden' })
  await button(phone, '上一页').click()
  await top.getByRole('cell', { name: 'C100' }).waitFor()
  // Set while the first page is shown, so the failure hits the request for the next page.
  await phone.control('fault', { path: 'show_reportinfos', code: 500, msg: '报表正在维护' })
  await button(phone, '下一页').click()
  await waitForMessage(phone, '报表正在维护')
  // The rows of the first page are back after the failure, and the retry then loads the page that
  // was asked for, not the current one.
  await top.getByRole('cell', { name: 'C100' }).waitFor()
  await button(phone, '加载失败，请点击重试').click()
  await top.getByRole('cell', { name: 'C350' }).waitFor()
  expect(await button(phone, '加载失败，请点击重试').count()).toBe(0)
})

test('a user without rights to any part of a report is told so', async () => {
  const phone = await openReport('-v2', 'report-receivables', '王强')
  await waitForMessage(phone, '没有查看报表权限')
})
