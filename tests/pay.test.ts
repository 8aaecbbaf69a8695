import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'

const button = (phone: Phone, name: string) => phone.top.getByRole('button', { name, exact: true })
const cashier = (phone: Phone) => phone.top.frameLocator('iframe')
const stateOf = '/clear/payment/actions/id/state_info'

test('an order counts as paid when the server says so, and at no other end of the cashier', async () => {
  const phone = await openPhone({ path: '#kit/payment', as: '李敏' })
  await button(phone, '支付订单').click()
  await cashier(phone).getByText('¥1280.00').waitFor()
  const address = await phone.top.locator('iframe').getAttribute('src')
  expect(address?.split('?')[1]).toMatch(
    /^infoId=.+&orderNo=.+&actionId=sample&appKey=.+&sign=.+=&payFrom=form&mainColor=67CA90&build=App$/,
  )

  // Somebody else's word does not close it.
  await phone.page.evaluate(() => {
    postMessage({ action: 'close' }, '*')
    const stranger = document.body.appendChild(document.createElement('iframe'))
    stranger.srcdoc = '<script>parent.postMessage({ action: "close" }, "*")</script>'
  })
  await phone.page.waitForTimeout(500)
  await cashier(phone).getByRole('button', { name: '关闭' }).click()
  await phone.top.getByText('已刷新 0 次').waitFor()

  await button(phone, '支付订单').dblclick()
  await cashier(phone).getByText('¥1280.00').waitFor()
  await phone.control('fault', { path: stateOf, status: 502 })
  await phone.top.getByText('正在确认支付结果').waitFor()
  await cashier(phone).getByRole('button', { name: '支付后断开连接' }).click()
  await phone.top.getByText('已刷新 0 次').waitFor()
  await phone.page.waitForTimeout(1000)
  await button(phone, '支付订单').click()
  await phone.page.getByRole('status').getByText('当前订单已支付').waitFor()
  await phone.top.getByText('已刷新 1 次').waitFor()
})

test('the pay page of a form tells its record once to read again, however it is left', async () => {
  const phone = await openPhone({ path: '#kit/payment', as: '李敏' })
  await phone.page.evaluate(`import('/src/shell/events.ts').then(({ bus }) => {
    window.told = 0
    bus.on('refreshFormDetail', () => window.told++)
  })`)
  const told = () => phone.page.evaluate('window.told')
  const payment = { formId: 'f', dataId: 'sample', uniqueName: 'pay', identityId: 'i103', paymentType: 'Receive', sId: 'none' }
  await phone.open('/pages/bcenterbiz/pay/index', {}, payment)
  await cashier(phone).getByRole('button', { name: '关闭' }).click()
  await expect.poll(told).toBe(1)
  await phone.open('/pages/bcenterbiz/pay/index', {}, { paymentType: '收款二维码', url: 'javascript:alert(1)' })
  await phone.top.getByText('无法打开此链接').waitFor()
  expect(await phone.top.locator('iframe').count()).toBe(0)
  await button(phone, '返回').click()
  await expect.poll(told).toBe(2)
})

test('the result page says what it was told, and no more', async () => {
  const phone = await openPhone({ path: '#kit/payment', as: '李敏' })
  await phone.open('/pages/rootcenterbiz/pay-result/index', { resultFlag: 'unheard-of', amount: '8' })
  await phone.top.getByText('支付信息获取中').waitFor()
  await button(phone, '返回').click()
  await button(phone, '成功').click()
  await phone.top.getByText('¥12.5').waitFor()
  await button(phone, '关闭').click()
  await phone.top.getByText('收银台').waitFor()
})
