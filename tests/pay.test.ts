/*
 * Runs payments through a browser-driven phone and checks separately how long a begun payment
 * counts. The browser tests open a page with a payment button, meet the cashier in an iframe, and
 * use phone.control to make requests fail or to set the state of a payment. The id that connects
 * both sides is read from the address of the iframe, so the cashier has to be open before a test
 * can confirm its payment. The tests of stateOf need no browser and replace the clock and
 * localStorage instead.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { WasteOilOrder } from '../src/http/groups/wasteOil'
import { begunPayments, stateOf, type BegunPayment } from '../src/utils/begun-payments'
import { openPhone, type Phone } from './phone'
import { button, openModelAndWait, waitForMessage } from './steps'

/**
 * A frame locator is resolved anew on each use, so the same expression works before the iframe
 * exists and after the cashier has been reopened.
 */
const cashier = (phone: Phone) => phone.top.frameLocator('iframe')
const stateInfo = '/clear/payment/actions/id/state_info'

test('an order counts as paid only when the server confirms the payment, in whatever way the cashier is closed', async () => {
  const phone = await openPhone({ path: '#kit/payment', as: '李敏' })
  await button(phone, '支付订单').click()
  await cashier(phone).getByText('¥1280.00').waitFor()
  const address = await phone.top.locator('iframe').getAttribute('src')
  // Fixes the names and the order of the parameters. The literal "=" before payFrom shows that the
  // signature keeps its trailing "=" unescaped.
  expect(address?.split('?')[1]).toMatch(
    /^infoId=.+&orderNo=.+&actionId=sample&appKey=.+&sign=.+=&payFrom=form&mainColor=67CA90&build=App$/,
  )

  // A message from another window doesn't close it.
  await phone.page.evaluate(() => {
    // Sends the close message twice, once from the page's own window and once from an unrelated
    // iframe. If either closed the cashier, the click on its own close button below would find
    // nothing.
    postMessage({ action: 'close' }, '*')
    const foreignFrame = document.body.appendChild(document.createElement('iframe'))
    foreignFrame.srcdoc = '<script>parent.postMessage({ action: "close" }, "*")</script>'
  })
  await phone.page.waitForTimeout(500)
  await cashier(phone).getByRole('button', { name: '关闭' }).click()
  await phone.top.getByText('已刷新 0 次').waitFor()

  // A double click must lead to one cashier only, since the locator is strict and fails if it
  // matches two iframes.
  await button(phone, '支付订单').dblclick()
  await cashier(phone).getByText('¥1280.00').waitFor()
  await phone.control('fault', { path: stateInfo, status: 502 })
  await phone.top.getByText('正在确认支付结果').waitFor()
  await cashier(phone).getByRole('button', { name: '支付后断开连接' }).click()
  await phone.top.getByText('已刷新 0 次').waitFor()
  await phone.page.waitForTimeout(1000)
  // While the result can't be confirmed, the page doesn't take the order as paid and the counter
  // stays at 0. Trying to pay again brings the server's answer, and the counter goes to 1.
  await button(phone, '支付订单').click()
  await waitForMessage(phone, '当前订单已支付')
  await phone.top.getByText('已刷新 1 次').waitFor()
})

test('closing the payment page of a form refreshes the record once, both from the cashier and with the back button', async () => {
  const phone = await openPhone({ path: '#kit/payment', as: '李敏' })
  // Passed as a string, the import is resolved in the browser and yields the event bus that the
  // app itself uses. The counter lives on window so that later calls can read it.
  await phone.page.evaluate(`import('/src/shell/events.ts').then(({ bus }) => {
    window.refreshCount = 0
    bus.on('refreshFormDetail', () => window.refreshCount++)
  })`)
  const getRefreshCount = () => phone.page.evaluate('window.refreshCount')
  const payment = { formId: 'f', dataId: 'sample', uniqueName: 'pay', identityId: 'i103', paymentType: 'Receive', sId: 'none' }
  await phone.open('/pages/bcenterbiz/pay/index', {}, payment)
  await cashier(phone).getByRole('button', { name: '关闭' }).click()
  await expect.poll(getRefreshCount).toBe(1)
  // An address with the javascript: scheme must not get into an iframe, so the page shows a
  // message instead. Leaving this page still counts as a closing and raises the counter from 1 to
  // 2.
  await phone.open('/pages/bcenterbiz/pay/index', {}, { paymentType: '收款二维码', url: 'javascript:alert(1)' })
  await phone.top.getByText('无法打开此链接').waitFor()
  expect(await phone.top.locator('iframe').count()).toBe(0)
  await button(phone, '返回').click()
  await expect.poll(getRefreshCount).toBe(2)
})

test('the payment result page shows the result that it was opened with, and a waiting message for an unknown result', async () => {
  const phone = await openPhone({ path: '#kit/payment', as: '李敏' })
  await phone.open('/pages/rootcenterbiz/pay-result/index', { resultFlag: 'unheard-of', amount: '8' })
  await phone.top.getByText('支付信息获取中').waitFor()
  await button(phone, '返回').click()
  await button(phone, '成功').click()
  await phone.top.getByText('¥12.5').waitFor()
  await button(phone, '关闭').click()
  await phone.top.getByText('收银台').waitFor()
})

// Runs after failed tests too, so that neither the fake clock nor the stubbed localStorage reaches
// the next test.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// The rows lie on both sides of two time limits. Without a result the state is "unsure" after 1
// min and empty after 3; a completed payment is still "paid" after 9 min and no longer after 11.
test.each<[string, minutes: number, change: Partial<BegunPayment>, state: string]>([
  ['"unsure" for a payment without a result', 1, {}, 'unsure'],
  ['"" for a payment without a result', 3, {}, ''],
  ['"" if another person pays by QR code', 1, { byCode: true }, ''],
  ['"paid" for a completed payment', 9, { isPaid: true }, 'paid'],
  ['"" for a completed payment', 11, { isPaid: true }, ''],
])('stateOf returns %s after %i min, even if the storage is full', (label, minutes, change, state) => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const storedItems = new Map<string, string>()
  const getItem = (key: string) => storedItems.get(key) ?? null
  // The second storage stands for a full one: expect.fail throws on each write. The expected state
  // is the same, so it can't depend on a successful write.
  for (const [storage, setItem] of Object.entries({ open: storedItems.set.bind(storedItems), full: () => expect.fail() })) {
    vi.stubGlobal('localStorage', { getItem, setItem })
    // The account id contains the title and the kind of storage, so each round has its own
    // account. The list must start empty although the map still holds what the round before has
    // written.
    const payments = begunPayments({ vJWT: 't', vUserInfo: { accountName: '', accountId: label + storage } })
    expect(payments.all()).toEqual([])
    payments.save({ actionId: 'p1', about: 'stage' })
    payments.save({ actionId: 'p1', ...change })
    vi.advanceTimersByTime(minutes * 60_000)
    expect(stateOf(payments.all())).toBe(state)
  }
})

const openMarketOrder = async (phone: Phone) => {
  await phone.open('/pages/market/order/my-order/index')
  await phone.top.getByRole('button', { name: /^机床年度保养/ }).click()
}
const openOilOrder = async (phone: Phone) => {
  await openModelAndWait(phone, '废油回收', '废油回收')
  const list = { as: '李敏', systemid: 'velomirask', path: '/v2/digital/mall/wasteoil/order/getOrderList', pageNum: 1, pageSize: 50 }
  const { records } = await phone.control<{ records: WasteOilOrder[] }>('act', list)
  // Relies on the first 50 orders containing an unpaid one that can be paid online; without it the
  // destructuring throws.
  const { id } = records.find(({ status, canOnlinePay }) => status.key === 'UN_PAID' && canOnlinePay)!
  await phone.open('/pages/waste-oil/others/order-detail/index', { id })
}
const openTradeBill = async (phone: Phone) => {
  await phone.open('/pages/trading/order/index')
  await phone.top.getByRole('tab', { name: '待支付' }).click()
  await phone.top.locator('.list-item', { hasText: '待支付' }).first().click()
  await phone.top.getByRole('checkbox').first().click()
  await button(phone, '支付').click()
}
/** Reads the id of the payment from the open cashier. */
async function readPaymentId(phone: Phone) {
  // Waits for the content of the cashier first, so that the address belongs to a cashier that has
  // loaded.
  await cashier(phone).getByText('请选择支付方式').waitFor()
  const address = (await phone.top.locator('iframe').getAttribute('src'))!
  return new URLSearchParams(address.split('?')[1]).get('actionId')
}
const waitForPendingPayment = (phone: Phone) => phone.top.getByText('如已付款，正在确认支付结果').waitFor()

// The columns are the title, the way to the order, the labels of the buttons for paying and
// cancelling, and a text that appears once the order is paid.
test.each([
  ['a market order', openMarketOrder, '支付', '取消订单', '乙方待提交成果'],
  ['an oil order', openOilOrder, '线上支付', '线下支付', '订单支付时间'],
  ['a bill for deliveries', openTradeBill, '立即支付', '取消支付', '已支付'],
])('%s whose payment is confirmed late can neither be paid twice nor cancelled', async (_, open, pay, cancel, paidText) => {
  const phone = await openPhone({ as: '李敏' })
  const clickDialogButton = (name: string) => phone.page.getByRole('alertdialog').getByRole('button', { name }).click()
  await open(phone)
  await button(phone, pay).click()
  const id = await readPaymentId(phone)
  await phone.page.goBack()
  await waitForPendingPayment(phone)
  await button(phone, pay).click()
  await clickDialogButton('没有付款，继续')
  // Paying again reopens the same payment with the same id instead of creating a second one that
  // could be paid as well.
  expect(await readPaymentId(phone)).toBe(id)
  await phone.page.goBack()

  await button(phone, cancel).click()
  await clickDialogButton('再等等')
  await button(phone, cancel).click()
  // The payment succeeds while the dialog is open, so the answer "not paid, continue" is already
  // outdated when it is clicked. The order must then show the payment and not be cancelled.
  await phone.control('pay', { id, state: 'Success' })
  await clickDialogButton('没有付款，继续')
  await phone.top.getByText('支付成功，正在更新订单').waitFor()
  for (const name of [pay, cancel]) expect(await button(phone, name).count()).toBe(0)
  await phone.control('pay', { id })
  await phone.top.getByText(paidText).first().waitFor()
})

test('if the platform has replaced the trade order of an oil order, the next payment uses the new trade order', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openOilOrder(phone)
  await button(phone, '线上支付').click()
  await readPaymentId(phone)
  // Passes the server's answer on with only the id of the trade order replaced. The hint about the
  // pending payment belongs to the old trade order and has to disappear.
  await phone.page.route('**/getOrderDetail/**', async (call) => {
    const response = await call.fetch()
    const { data, ...envelope } = await response.json()
    await call.fulfill({ json: { ...envelope, data: { ...data, tradeOrderId: 'sample' } } })
  })
  await phone.page.goBack()
  await phone.top.getByText('如已付款，正在确认支付结果').waitFor({ state: 'detached' })
  await button(phone, '线上支付').click()
  expect(await readPaymentId(phone)).toBe('sample')
})

test('if the phone has ended the app during a payment, the order still shows when the payment is confirmed', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openMarketOrder(phone)
  await button(phone, '支付').click()
  const id = await readPaymentId(phone)
  // After a restart nothing is left in memory, so the hint about the pending payment has to come
  // from stored data.
  await phone.restart()
  await openMarketOrder(phone)
  await waitForPendingPayment(phone)
  await phone.control('pay', { id })
  await phone.top.getByText('乙方待提交成果').waitFor()
})

test('the order list shows a payment that arrives after the user has left the order', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openMarketOrder(phone)
  await button(phone, '支付').click()
  const id = await readPaymentId(phone)
  await page.goBack()
  await waitForPendingPayment(phone)
  await page.goBack()
  // The list has finished loading before the payment arrives, so the new status can't come from
  // that first load.
  await top.locator('.kolt-paging [aria-busy=false]').waitFor()
  await phone.control('pay', { id })
  await top.getByRole('button', { name: /^机床年度保养\s*进行中/ }).waitFor()
})

test('an order shows a payment that is confirmed after the user has left the bill and returned to the order', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openTradeBill(phone)
  await button(phone, '立即支付').click()
  const id = await readPaymentId(phone)
  await page.goBack()
  await waitForPendingPayment(phone)
  await page.goBack()
  await top.getByText('未支付订单', { exact: true }).waitFor()
  // First only the payment succeeds, and the order must stop showing as unpaid. The later call
  // without a state lets the order itself become paid.
  await phone.control('pay', { id, state: 'Success' })
  await top.getByText('支付成功，正在更新订单').waitFor()
  expect(await top.getByText('未支付订单', { exact: true }).count()).toBe(0)
  await phone.control('pay', { id })
  await top.getByText('已支付').first().waitFor()
})
