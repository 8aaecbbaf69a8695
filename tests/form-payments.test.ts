import { expect, test } from 'vitest'
import type { ListReply } from '../src/http/groups/form'
import { openPhone, type Phone } from './phone'
import { button, hold, says } from './steps'

const stateOf = '/clear/payment/actions/id/state_info'
const cashier = (phone: Phone) => phone.top.frameLocator('iframe')

/** A record with an amount, shown to be paid. */
async function openUnpaid() {
  const phone = await openPhone({ as: '李敏' })
  const list = { as: '李敏', systemid: 'velomirask', path: '/bizs/run_showcase/functions/everything-list/excuter' }
  const { aaData } = await phone.control<Required<ListReply>>('act', { ...list, acture: 'getFormDataList', pageSize: 1, pageNum: 1 })
  const { id } = aaData[0]!
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-show', dataId: id })
  await button(phone, '选择支付方式').waitFor()
  return { phone, id }
}

test('a record that is paid here counts as paid, also when the connection breaks after it, and is not paid again', async () => {
  const { phone } = await openUnpaid()
  const answer = await hold(phone, '**/qf_runtime_info*')
  await button(phone, '选择支付方式').click()
  await expect.poll(() => button(phone, '选择支付方式').getAttribute('aria-busy')).toBe('true')
  answer()
  await phone.top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  await phone.control('fault', { path: stateOf, status: 502 })
  await cashier(phone).getByRole('button', { name: '支付后断开连接' }).click()
  await phone.top.getByText('支付成功').waitFor()
  await button(phone, '关闭').click()
  await phone.top.getByText('以上是引用').waitFor()
  await expect.poll(() => button(phone, '选择支付方式').count()).toBe(0)
  expect(await button(phone, '立即支付').count()).toBe(0)
})

test('somebody else pays by the code: the record notices, however the first question ends', async () => {
  const { phone, id } = await openUnpaid()
  await phone.control('fault', { path: '/s/t', break: 'before' })
  await button(phone, '选择支付方式').click()
  await button(phone, '他人付').click()
  await says(phone, '短信获取失败')
  // The back key closes the code, not the record.
  for (const leave of [true, false]) {
    await button(phone, '选择支付方式').click()
    await button(phone, '他人付').click()
    await phone.top.getByAltText('付款二维码').waitFor()
    if (leave) await phone.page.goBack()
  }
  // It goes on asking as long as nobody has paid.
  for (const _ of [1, 2]) await phone.page.waitForResponse((answer) => answer.url().includes(stateOf))
  expect(await phone.top.getByText('支付成功').count()).toBe(0)
  await phone.control('pay', { id })
  await phone.top.getByText('支付成功').waitFor()
})
