import { expect, test } from 'vitest'
import type { FormElementDefinition } from '../src/components/kolt-form/types'
import type { QuoteRow, QuoteSource } from '../src/http/groups/form'
import { chosenEntries, toSourceRow } from '../src/components/quote/entries'
import { columnsOfSource } from '../src/pages/enterprise/form-quote/source-columns'
import { cellText, type TableColumn } from '../src/static/mixins/table'
import { openPhone } from './phone'
import { button, says, typeNumber } from './steps'

const element = (uniqueName: string, config: object = {}): FormElementDefinition => ({
  uniqueName,
  elementName: uniqueName.replace(/\d+$/, ''),
  showName: uniqueName,
  elementConfigJson: JSON.stringify({ title: uniqueName, ...config }),
})
const line = (id: string, count: number): QuoteRow => ({
  'subform1.id': { sv: id, rv: id },
  'subform1.number1': { sv: count, rv: count },
  'subform1.number2': { sv: 1, rv: 1 },
})
const order = { id: { sv: 'r1', rv: 'r1' }, inputbox1: { sv: 'A', rv: '甲' } }
const [first, second] = [line('l1', 5), line('l2', 7)]
const bothLines = [
  { id: 'r1', 'subform1.id': 'l1' },
  { id: 'r1', 'subform1.id': 'l2' },
]

const formContent = JSON.stringify({ formElements: ['id', 'row_no', 'number1', 'number2'].map((name) => element(name)) })
const sourceOf = (selectMode: number): QuoteSource => ({
  selectMode,
  secondFilter: [],
  formDefinition: {
    uniqueName: '',
    showName: '',
    formElements: [element('id'), element('subform1', { formContent }), element('inputbox1'), element('segment_line1')],
  },
  sortElement: ['subform1.number2', 'inputbox1'],
})

test.each([
  [
    'single rows',
    2,
    [
      { ...order, ...first },
      { ...order, ...second },
    ],
    ['l1', 'l2'],
    bothLines,
  ],
  ['a record with its rows', 3, [{ ...order, subform1: { sv: null, rv: [first, second] } }], ['r1'], bothLines],
  ['a record that has no rows', 3, [{ ...order, subform1: { sv: null, rv: [] } }], ['r1'], [{ id: 'r1' }]],
])('what is taken over from an order: %s', (_, selectMode, rows, ids, entries) => {
  const listed = rows.map((row) => toSourceRow(row, new Map([['l2', row]])))
  expect(listed.map(({ uniId }) => uniId)).toEqual(ids)
  expect(listed.filter(({ checked }) => checked).map(({ uniId }) => uniId)).toEqual(ids.filter((id) => id === 'l2'))
  expect(chosenEntries([...listed, ...listed], { selectMode })).toEqual(entries)
})

test('rows stand beside the fields of their record, or behind a column of their own', () => {
  const row = toSourceRow({ ...order, ...first }, new Map())
  const texts = (columns: TableColumn[]) => columns.map((column) => [column.title, cellText(row, column)])
  expect(texts(columnsOfSource(sourceOf(2)))).toEqual([
    ['subform1-number2', '1'],
    ['inputbox1', '甲'],
    ['subform1-number1', '5'],
  ])
  const [name, details] = columnsOfSource(sourceOf(3))
  expect(texts([name!, details!])).toEqual([
    ['inputbox1', '甲'],
    ['subform1', '详情'],
  ])
  expect(texts(details!.lines as TableColumn[])).toEqual([
    ['number2', '1'],
    ['number1', '5'],
  ])
})

test('a purchase request made from nothing: its goods are chosen among the stock', async () => {
  const phone = await openPhone({ as: '李敏' })
  const tick = (name: string) => phone.top.locator('tr', { hasText: name }).getByRole('checkbox')
  const excuter = '/bizs/run_purchase/functions/purchase-quote11/excuter'
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  await phone.top.getByLabel('申请事由').fill('仓库补货')
  await button(phone, '添加').click()

  const product = phone.top.locator('.form-row', { hasText: '商品名称' })
  await phone.control('fault', { path: excuter, command: 'convert', code: 500, msg: '正在盘点' })
  await product.getByRole('button', { name: '引用数据' }).click()
  await tick('周转箱').click()
  await button(phone, '确定').click()
  await says(phone, '库存：正在盘点')
  await product.getByText('请选择').click()

  // What is chosen stays chosen while the user turns pages and searches for more; a page that does not come leaves the old one.
  await tick('周转箱').click()
  await phone.control('fault', { path: excuter, command: 'manualQuote', code: 500, msg: '请稍候再试' })
  await phone.top.getByText('下一页').click()
  await says(phone, '请稍候再试')
  await tick('周转箱').waitFor()
  await phone.top.getByText('下一页').click()
  await tick('深沟球轴承').waitFor()
  await phone.top.getByLabel('搜索', { exact: true }).fill('工业风扇')
  await expect.poll(() => phone.top.locator('tbody tr').count()).toBe(1)
  await tick('工业风扇').click()
  await phone.top.getByText('已选择').click()
  await expect.poll(() => phone.top.locator('tbody:visible tr').count()).toBe(2)
  await button(phone, '确定').click()

  // The first fills the open row, the other one gets a row of its own.
  await phone.top.getByText('周转箱').waitFor()
  await typeNumber(phone, '数量', '300')
  await phone.top.getByText('11700.00').waitFor()
  await button(phone, '保存').click()
  await phone.top.getByText('工业风扇').waitFor()
  await expect.poll(() => phone.top.locator('tbody tr').count()).toBe(2)

  await phone.top.getByLabel('滑动提交').focus()
  await phone.page.keyboard.press('End')
  await phone.page.getByText('将由总经理审批').waitFor()
  await phone.page.getByRole('button', { name: '继续' }).click()
  await phone.page.getByText('采购申请已提交').waitFor()
})

test('a purchase request made from an earlier one, which comes with its goods', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  await phone.top.locator('.form-row', { hasText: '参考申请单' }).getByRole('button', { name: '引用数据' }).click()

  const rows = phone.top.locator('tbody tr')
  const codes = async () => (await rows.locator('td:nth-child(4)').allTextContents()).map((text) => text.trim())
  const header = phone.top.getByRole('columnheader', { name: '申请单号' })
  await header.waitFor()
  const newestFirst = await codes()
  for (const _ of ['descending', 'ascending']) await header.click()
  await expect.poll(codes).toEqual(newestFirst.toReversed())
  const code = (await codes())[3]!
  await rows.nth(3).getByText('详情').click()
  await phone.top.getByText('商品名称').waitFor()
  const goods = await rows.locator('td:first-child').allTextContents()
  await phone.page.goBack()

  // Of whole records one is chosen: the next tick takes its place.
  await rows.nth(0).getByRole('checkbox').click()
  await rows.nth(3).getByRole('checkbox').click()
  await button(phone, '确定').click()
  await phone.top.getByText(code).waitFor()
  await expect.poll(() => rows.locator('td:nth-child(3)').allTextContents()).toEqual(goods)
})
