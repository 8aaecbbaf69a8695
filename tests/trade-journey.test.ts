/*
 * Takes one order through the customer's pages, from the form to the rating, while control calls
 * play the factory in between. The stages build on each other: each needs the state that the
 * previous one left on the server. Before several submits, the test arranges that the response
 * gets lost after the server has done its work, and the page must still arrive at the normal next
 * screen.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, selectOption, offerHours, waitForMessage, sign } from './steps'

const order = '/v2/digital/mall/order/operation'
const outsource = '/v2/digital/mall/outsource'
/**
 * Playwright refuses to click a locator that matches several elements, so this takes the last
 * match in document order.
 */
const clickLast = (phone: Phone, name: string) => button(phone, name).last().click()

/** The factory acts, and the customer's page reloads. */
async function actAsFactory(phone: Phone, id: string, ...steps: string[]) {
  // The call names only the order, not the step, so the server decides what comes next. The names
  // given here are what the test expects, and the first one out of order fails.
  for (const step of steps) expect((await phone.control<{ did: string }>('tradeStep', { id })).did).toBe(step)
  // A page evaluates a module once per URL, so this import yields the bus of the running app if
  // the app has loaded it under that URL.
  await phone.page.evaluate(`import('/src/shell/events.ts').then(({ bus }) => bus.emit('refreshTradeDetail'))`)
}

test('an order can be created, processed, paid and rated, even if responses get lost', { timeout: 120_000 }, async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // Must be set before the click that sends the request, because the fault applies to calls that
  // come after it.
  const loseResponse = (path: string) => phone.control('fault', { path, break: 'after' })

  await phone.open('/pages/trading/dispatch-process/index', { orderType: 1, serverId: 's-f002' })
  // The form shows the number before the order is submitted. The detail page and the factory's
  // steps need it later.
  const id = await top.getByText(/^WW\d+$/).innerText()
  await selectOption(phone, '请选择账期')
  await selectOption(phone, '请选择加工类型', '包工')
  await clickLast(phone, '下一步')
  await top.getByText('新增').click()
  await top.getByRole('checkbox').nth(1).click()
  await clickLast(phone, '确定')
  await clickLast(phone, '下一步')
  await loseResponse(`${order}/createOrder`)
  await clickLast(phone, '去派单')
  await page.getByRole('button', { name: '同意并继续' }).click()
  await waitForMessage(phone, '提交成功')

  await phone.open('/pages/trading/order/order-detail', { orderId: id })
  await button(phone, '取消派单').waitFor()
  await actAsFactory(phone, id, '接单')

  await clickLast(phone, '发起领料')
  await offerHours(phone)
  await selectOption(phone, '请选择')
  await loseResponse(`${outsource}/schedule/picking/initiate`)
  await clickLast(phone, '确认')
  await top.getByText('委外进度').waitFor()
  await actAsFactory(phone, id, '预约领料')

  await clickLast(phone, '确认领料')
  await page.getByText('线上领料').click()
  await clickLast(phone, '确定')
  await top.getByText('请先进行在线签名').waitFor()
  await clickLast(phone, '领料单')
  await top.getByText('是否准点领料').waitFor({ state: 'hidden' })
  await clickLast(phone, '在线签名')
  await sign(phone)
  await clickLast(phone, '确定')
  await top.getByRole('img', { name: '已签名' }).waitFor()
  await loseResponse(`${outsource}/schedule/picking/confirm`)
  await clickLast(phone, '确定')
  await top.getByText('委外进度').waitFor()
  await actAsFactory(phone, id, '签领料单', '发起样品质检')

  await clickLast(phone, '样品质检')
  await clickLast(phone, '确认')
  // The loop below uses all(), which does not wait and takes the elements that exist at that
  // moment, so the count has to be right first.
  await expect.poll(() => top.getByText('请评分').count()).toBe(3)
  for (const stars of await top.getByRole('radiogroup').all()) await stars.getByRole('radio').nth(4).click()
  await clickLast(phone, '确认')
  await top.getByText('委外进度').waitFor()
  await actAsFactory(phone, id, '加工反馈', '交货', '加工反馈', '交货')

  for (let delivery = 0; delivery < 2; delivery++) {
    // Expects 2 open deliveries in the first round and 1 in the second, so a confirmation that was
    // lost or applied twice is noticed.
    await expect.poll(() => button(phone, '交货确认').count()).toBe(2 - delivery)
    await button(phone, '交货确认').first().click()
    // The second one has the same address.
    if (!delivery) await top.getByPlaceholder('请输入交货地址').fill('苏州市星湖街 468 号 2 号门')
    await selectOption(phone, '请选择')
    await selectOption(phone, '请选择')
    await loseResponse(`${outsource}/delivery/confirm`)
    await clickLast(phone, '通过')
    await top.getByText('委外进度').waitFor()
  }
  for (let delivery = 0; delivery < 2; delivery++) {
    await expect.poll(() => button(phone, '质检').count()).toBe(2 - delivery)
    await button(phone, '质检').first().click()
    await top.getByRole('radio').nth(3).click()
    await clickLast(phone, '确认')
    await top.getByText('委外进度').waitFor()
  }

  await expect.poll(() => top.getByRole('checkbox').count()).toBe(2)
  for (const delivery of await top.getByRole('checkbox').all()) await delivery.click()
  await clickLast(phone, '支付')
  await clickLast(phone, '立即支付')
  // The payment page is in a frame, which the locators of the outer page do not search.
  await top.frameLocator('iframe').getByRole('button', { name: '支付后断开连接' }).click()

  await clickLast(phone, '申请开票')
  await top.getByPlaceholder('请输入名称').fill('苏州澄湖精密机械有限公司')
  await top.getByPlaceholder('请输入税号').fill('91320594MA1XK23456')
  await clickLast(phone, '保存')
  // The first save lacks the bank data. getByText ignores placeholders, so this waits for a
  // message on the page, not for the empty field.
  await top.getByText('请输入开户银行').last().waitFor()
  for (const [field, text] of [
    ['请输入开户银行', '工商银行苏州园区支行'],
    ['请输入银行账户', '1102020209000123456'],
    ['请输入企业地址', '苏州市星湖街 328 号'],
    ['请输入电话号码', '0512-62880000'],
  ] as const)
    await top.getByPlaceholder(field).fill(text)
  await clickLast(phone, '保存')
  await clickLast(phone, '评价')
  await top.getByRole('radio').nth(4).click()
  await loseResponse(`${order}/saveOrderScore`)
  await clickLast(phone, '确认')
  await top.getByText('委外进度').waitFor()
  // An order can be rated once, so the button has to disappear although the response to the rating
  // was lost.
  await expect.poll(() => button(phone, '评价').count()).toBe(0)

  await phone.open('/pages/trading/production-plan/index')
  await top.locator('.plan-card', { hasText: '减速机齿轮毛坯' }).getByText('已完成').waitFor()
})
