import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, typeNumber } from './steps'

test('a purchase request made from nothing: its goods are chosen among the stock', { timeout: 90_000 }, async () => {
  const phone = await openPhone({ as: '李敏' })
  const card = (name: string) => phone.top.locator('.record-card', { hasText: name })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  await phone.top.getByLabel('申请事由').fill('仓库补货')
  await button(phone, '添加').click()
  await phone.top.locator('.form-row', { hasText: '商品名称' }).getByRole('button', { name: '引用数据' }).click()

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
