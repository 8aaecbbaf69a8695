import { expect, test } from 'vitest'
import type { FormElementDefinition } from '../src/components/kolt-form/types'
import type { QuoteRow, QuoteSource } from '../src/http/groups/form'
import { columnsOfSource, entriesOfAll, toSourceRow } from '../src/pages/enterprise/form-quote/source-row'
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
  const formContent = JSON.stringify({ formElements: ['id', 'row_no', 'number1', 'number2'].map((name) => element(name)) })
  const formElements = [element('id'), element('inputbox1'), element('subform1', { formContent })]
  const source: QuoteSource = {
    selectMode,
    secondFilter: [],
    formDefinition: { uniqueName: '', showName: '', formElements },
    sortElement: ['inputbox1'],
  }
  const shown = rows.map((row) => toSourceRow(row, source, columnsOfSource(source)))
  expect(shown.map(({ id }) => id)).toEqual(ids)
  expect(entriesOfAll([...shown, ...shown])).toEqual(entries)
  const values = shown.flatMap(({ cells }) => cells.flatMap((cell) => cell.rows?.map((row) => row['subform1.number1']) ?? cell.text))
  expect(values).toEqual(selectMode === 2 ? ['甲', '5', '1', '甲', '7', '1'] : ['甲', ...(entries.length > 1 ? ['5', '7'] : [])])
})

test('a purchase request made from nothing: its goods are chosen among the stock', async () => {
  const phone = await openPhone({ as: '李敏' })
  const card = (name: string) => phone.top.locator('.record-card', { hasText: name })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  await phone.top.getByLabel('申请事由').fill('仓库补货')
  await button(phone, '添加').click()

  const product = phone.top.locator('.form-row', { hasText: '商品名称' })
  await phone.control('fault', {
    path: '/bizs/run_purchase/functions/purchase-quote11/excuter',
    command: 'convert',
    code: 500,
    msg: '正在盘点',
  })
  await product.getByRole('button', { name: '引用数据' }).click()
  await card('周转箱').click()
  await button(phone, '确定').click()
  await says(phone, '库存：正在盘点')
  await product.getByText('请选择').click()

  // What is chosen stays chosen while the user searches for more.
  await card('周转箱').click()
  await phone.top.getByLabel('搜索', { exact: true }).fill('工业风扇')
  await expect.poll(() => phone.top.locator('.record-card').count()).toBe(1)
  await card('工业风扇').click()
  await phone.top.getByText('已选择').click()
  await card('周转箱').waitFor()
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
