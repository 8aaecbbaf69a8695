/*
 * Covers tables at two levels: the functions that turn row values into cell texts and totals are
 * called directly, while paging, selection, sorting and retries are tried on the component pages.
 * Selection belongs to the whole table and not to the visible page, which is why the browser tests
 * move between pages and compare the counter with the boxes.
 */
import { expect, test } from 'vitest'
import { cellText, columnTotal, type TableColumn } from '../src/static/mixins/table'
import { openPhone } from './phone'

// A 0 is shown as "-" without its unit, markup stays plain text, and `format` receives the whole
// row instead of a key.
test.each<[TableColumn, unknown, string]>([
  [{ key: 'a', units: '¥' }, '12', '¥12'],
  [{ key: 'a', units: '%', unitsPosition: 'right' }, 12, '12%'],
  [{ key: 'a', units: '¥' }, 0, '-'],
  [{ key: 'a' }, '<b>1</b>', '<b>1</b>'],
  [{ format: (row) => row.a.toUpperCase(), units: '' }, 'x', 'X'],
])('a column with the settings %j shows the value %j as %s', (column, a, text) => expect(cellText({ a }, column)).toBe(text))

test('a column total adds up numbers inside nested values, omits decimals that are zero, and shows the unit', () => {
  // Only 12.5 and 0.5 count, since "1,234" and a missing value are skipped. The sum 13.00 loses
  // its zero decimals and becomes "13%".
  const rows = ['12.5', '0.5', '1,234', undefined].map((rv) => ({ n: { formElements: { rv } } }))
  const column: TableColumn = {
    total: true,
    format: (row) => row.n.formElements.rv,
    formatArr: ['n', 'formElements', 'rv'],
    fixedLen: 2,
    removePointZero: true,
    units: '%',
    unitsPosition: 'right',
  }
  expect(columnTotal(rows, column)).toBe('13%')
  expect(columnTotal(rows, { ...column, total: false })).toBe('')
  // A column without a single number gets an empty total and not 0.00.
  expect(columnTotal([{ month: '1月' }, { month: '2月' }], { key: 'month', total: true, fixedLen: 2 })).toBe('')
})

test('下一页 shows the next page from its first row, at the same horizontal position', async () => {
  const phone = await openPhone({ path: '#kit/kolt-table-basic' })
  const scroller = phone.top.locator('.table-scroll').first()
  // Moves both axes away from 0, so the check can tell a vertical reset from a complete one.
  await scroller.evaluate((element) => element.scrollTo(100, element.scrollHeight))
  await phone.top.getByRole('button', { name: '下一页' }).first().click()
  await expect.poll(() => scroller.evaluate(({ scrollLeft, scrollTop }) => [scrollLeft, scrollTop])).toEqual([100, 0])
})

test('rows stay selected on other pages, and 全选本页 selects only those of the current page', async () => {
  const phone = await openPhone({ path: '#kit/kolt-table-basic' })
  const waitForTickedCount = (count: number) => phone.top.getByText(`已选 ${count}`).waitFor()
  const all = phone.top.getByRole('checkbox', { name: '全选本页' })
  await phone.top.getByRole('checkbox', { name: '选择第 2 行' }).click()
  await waitForTickedCount(1)
  await phone.top.getByRole('button', { name: '下一页' }).first().click()
  await all.click()
  // One row from the first page plus the 30 rows of the second.
  await waitForTickedCount(31)
  // Row 31 is the first row of the second page. Deselecting it also has to clear the box for the
  // whole page.
  await phone.top.getByRole('checkbox', { name: '选择第 31 行' }).click()
  await waitForTickedCount(30)
  expect(await all.getAttribute('aria-checked')).toBe('false')
  await phone.top.getByRole('button', { name: '下一页' }).first().click()
  // Waits for the last row, so that the boxes aren't counted before the third page is there.
  await phone.top.getByRole('checkbox', { name: '选择第 75 行' }).waitFor()
  // Rows 61 to 75 give 15 boxes, and 全选本页 is the sixteenth.
  expect(await phone.top.getByRole('checkbox').count()).toBe(16)
  await phone.top.getByRole('button', { name: '上一页' }).first().click()
  await phone.top.getByRole('button', { name: '上一页' }).first().click()
  expect(await phone.top.getByRole('checkbox', { name: '选择第 2 行' }).getAttribute('aria-checked')).toBe('true')
})

test('repeated taps on a column header sort in descending order, then in ascending order, and then remove the sorting', async () => {
  const phone = await openPhone({ path: '#kit/kolt-table-basic' })
  // The fourth tap shows that the cycle starts again after the sorting was removed.
  for (const sortText of ['{"un":"number1","asc":false}', '{"un":"number1","asc":true}', 'null', '{"un":"number1","asc":false}']) {
    await phone.top.getByText('数量').first().click()
    await phone.top.getByText(sortText).waitFor()
  }
})

test('selecting a row in a table with a single selection deselects the previously selected row', async () => {
  const phone = await openPhone({ path: '#kit/d-table' })
  const readTickedLabels = () => phone.top.getByRole('checkbox', { checked: true }).evaluateAll((all) => all.map((box) => box.ariaLabel))
  await phone.top.getByRole('checkbox', { name: '选择第 1 行' }).click()
  await phone.top.getByRole('checkbox', { name: '选择第 3 行' }).click()
  await expect.poll(readTickedLabels).toEqual(['选择第 3 行'])
})

test('if a page of a table fails to load, the user can load the page again', async () => {
  const phone = await openPhone({ path: '#kit/kolt-table-basic' })
  const table = phone.top.locator('[data-test=server]')
  await table.getByRole('button', { name: '下一页' }).click()
  // The button exists only after a failed load, so this click also proves that the first attempt
  // failed.
  await table.getByRole('button', { name: '点击重试' }).click()
  await table.getByText('40', { exact: true }).waitFor()
})
