/*
 * Tests the order pages in a browser in situations that a normal run rarely meets: lost or refused
 * requests, slow answers, a wrong clock, and colleagues who work on the same order. Each test
 * opens its own phone, and a second phone opened with sameServerAs sees the same data. Requests
 * are held back to keep the app in an intermediate state; the test acts during that time and then
 * releases them. Many tests start from the detail page that openOrder reaches, and read the
 * outcome from what the page shows.
 */
import { expect, test } from 'vitest'
import type { TradingOrder } from '../src/http/groups/trading'
import { openPhone, type Phone } from './phone'
import {
  clickInDialog,
  button,
  selectOption,
  holdRequests,
  waitForUnknownResult,
  pause,
  waitForUpload,
  waitForMessage,
  sign,
  tapOn,
} from './steps'

/**
 * Opens the order at the given index among those whose status is the name of the tab, and returns
 * once its detail page is shown. The list has to contain at least index + 1 such orders.
 */
async function openOrder(phone: Phone, tab: string, index = 0) {
  await phone.open('/pages/trading/order/index')
  await phone.top.locator('.list-item').first().waitFor()
  await phone.top.getByRole('tab', { name: tab }).click()
  // A locator is evaluated when it is used, so the row is looked up at the click below. Filtering
  // by the status keeps rows of the tab shown before from matching.
  const row = phone.top.locator('.list-item', { hasText: tab }).nth(index)
  // While the list is still loading, its rows can be replaced, and the click could hit the wrong
  // order.
  await phone.top.locator('.kolt-paging [aria-busy=false]').waitFor()
  await row.click()
  await phone.top.getByText('委外进度').waitFor()
}

test('after a double tap and a lost response, the selected deliveries are in only one trade order', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openOrder(phone, '待支付')
  const hint = phone.top.getByText('请点击未支付订单进行支付')
  // The checkboxes are collected without waiting in the next step, so the order has to be on the
  // screen by now.
  await hint.waitFor()
  for (const box of await phone.top.getByRole('checkbox').all()) await box.click()
  expect(await hint.count()).toBe(0)
  await phone.control('fault', { path: '/v2/digital/mall/order/operation/sendTradeOrder', break: 'after' })
  // Holding the request keeps the app in the middle of sending, so that the second tap and the tap
  // on a checkbox both fall into this time.
  const release = await holdRequests(phone, /sendTradeOrder/)
  await button(phone, '支付').dblclick()
  const chosen = phone.top.getByRole('checkbox', { checked: true })
  await tapOn(phone, chosen.first())
  // Tapping a selected delivery while the request is under way must not deselect it, or the screen
  // would differ from what was sent.
  expect(await chosen.count()).toBe(2)
  release()
  // The response is lost, yet the app has to find the new trade order and go on to its bill.
  await expect
    .poll(() => phone.page.evaluate(`import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).route)`))
    .toMatch(/bill$/)
  await phone.page.goBack()
  await phone.top.getByText('未支付订单', { exact: true }).waitFor()
  // A second trade order from the double tap would make this 2. No checkbox is left either,
  // because both deliveries now belong to the one trade order.
  expect(await phone.top.getByText('未支付订单', { exact: true }).count()).toBe(1)
  expect(await phone.top.getByRole('checkbox').count()).toBe(0)
})

/**
 * Selects the unpaid deliveries on an open detail page and goes on to the payment page. Waiting
 * for the first checkbox matters after a cancelled payment: it shows that the deliveries have
 * become selectable again.
 */
async function startPayment(phone: Phone) {
  await phone.top.getByRole('checkbox').first().waitFor()
  for (const box of await phone.top.getByRole('checkbox').all()) await box.click()
  await button(phone, '支付').click()
  await button(phone, '立即支付').waitFor()
}

test('a payment is reported as cancelled only after the server has cancelled it, and its deliveries can be paid again', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openOrder(phone, '待支付')
  await startPayment(phone)
  const path = '/outsource/earnings/cancelPay/{0}'
  // The first attempt breaks before the server acts, so nothing is cancelled and the app may only
  // say that the result is unknown. The second breaks afterwards, and there the cancellation has
  // to be recognised despite the lost response.
  await phone.control('fault', { path, break: 'before' })
  await button(phone, '取消支付').click()
  await waitForUnknownResult(phone)
  await phone.control('fault', { path, break: 'after' })
  await button(phone, '取消支付').click()
  await clickInDialog(phone)
  await waitForMessage(phone, '已取消支付')
  await startPayment(phone)
})

test('a payment after the time limit still counts', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openOrder(phone, '待支付')
  const orderId = (await button(phone, '复制订单号').textContent())!.trim()
  await startPayment(phone)
  const order = { as: '李敏', systemid: 'velomirask', path: `/v2/digital/mall/order/operation/getOrderDetail/${orderId}` }
  // Reads the order directly from the server, because the test needs the id of the trade order
  // that startPayment has just created.
  const { processInfoVOList } = await phone.control<TradingOrder>('act', order)
  const { tradeId } = processInfoVOList!.find((delivery) => delivery.tradeId)!
  // The payment is made outside the page, which therefore gets no sign of it.
  await phone.control('pay', { id: tradeId })
  // The creation time is long past the limit. A page that went by the time alone would call the
  // order expired, so it has to learn from the server that it is paid.
  await phone.open('/pages/trading/order/bill', {}, { orderId, tradeId, tradeOrderGmtCreate: '2026-01-01 08:00:00', list: [] })
  await waitForMessage(phone, '当前订单已支付')
})

test('on a phone with another time zone and a fast clock, the user has the full time to pay', async () => {
  const phone = await openPhone({ as: '李敏', timezoneId: 'Asia/Tokyo' })
  // The limit is 30 minutes and the clock runs 31 minutes ahead. Measured with this clock alone,
  // the time would be over from the start. Tokyo adds another hour of difference to Chinese time.
  await phone.page.clock.install({ time: Date.now() + 31 * 60_000 })
  await openOrder(phone, '待支付')
  for (const box of await phone.top.getByRole('checkbox').all()) await box.click()
  await button(phone, '支付').click()
  // Accepts anything from 20 to just under 31 minutes, so a slow start of the page does not fail
  // the test, but a countdown that is wrong by an hour does.
  await phone.top.getByText(/剩余支付时间：00:(30|2\d):\d\d/).waitFor()

  // The value means 31 minutes and 0 seconds, enough to pass the whole limit.
  await phone.page.clock.fastForward('31:00')
  await phone.top.getByText('剩余支付时间：00:00:00').waitFor()
  // A countdown at zero must not block the button, since a payment after the limit still counts.
  await button(phone, '立即支付').click()
  await phone.top.frameLocator('iframe').getByRole('button', { name: '立即支付' }).click()
  await phone.top.getByText('已支付').first().waitFor()
})

test('deliveries selected for payment stay selected after a refusal and after opening another page, unless a colleague is paying them', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openOrder(phone, '待支付')
  const chosen = phone.top.getByRole('checkbox', { checked: true })
  for (const box of await phone.top.getByRole('checkbox').all()) await box.click()
  // Here the server answers with an error and a reason instead of losing the connection, so the
  // app knows that no trade order exists and can keep the selection.
  await phone.control('fault', { path: '/v2/digital/mall/order/operation/sendTradeOrder', code: 500, msg: '支付服务忙' })
  await button(phone, '支付').click()
  await waitForMessage(phone, '支付服务忙')
  expect(await chosen.count()).toBe(2)

  await button(phone, '查看服务协议').click()
  await phone.top.getByRole('heading', { name: '服务协议' }).waitFor()
  // The colleague pays for one of the two deliveries while the first phone shows the agreement.
  const colleague = await openPhone({ as: '金晓燕', sameServerAs: phone })
  await openOrder(colleague, '待支付')
  await colleague.top.getByRole('checkbox').first().click()
  await button(colleague, '支付').click()
  await button(colleague, '立即支付').waitFor()
  await phone.page.goBack()
  // The colleague's trade order appears only after the order has been read again. Counting earlier
  // would still find the old selection.
  await phone.top.getByText('未支付订单', { exact: true }).waitFor()
  // Of the two selected deliveries, the one that the colleague is paying for is dropped: 2 - 1 =
  // 1.
  expect(await chosen.count()).toBe(1)
})

test('an agreement that is not a picture opens outside the app', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/trading/order/index')
  await phone.top.locator('.list-item').first().click()
  await button(phone, '查看服务协议').click()
  await button(phone, '打开文件').waitFor()
  // The wait starts before the click and is awaited after it, because the new page could open
  // before a later wait begins.
  const pageOpened = phone.page.context().waitForEvent('page')
  await button(phone, '下载').click()
  await pageOpened
})

test('the QR code of an order closes when a factory accepts the order', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // Installed before the order page opens, so the timers that it starts follow the controlled
  // clock.
  await page.clock.install()
  await phone.open('/pages/trading/order/index')
  await top.locator('.list-item').first().waitFor()
  await top.getByRole('tab', { name: '待接单' }).click()
  await top.locator('.kolt-paging [aria-busy=false]').waitFor()
  await top.locator('.list-item').nth(1).click()
  const id = (await button(phone, '复制订单号').textContent())!.trim()
  await button(phone, '查看二维码').click()
  await page.getByAltText('订单二维码').waitFor()
  // One step on the server accepts the order, and the phone is not told.
  await phone.control('tradeStep', { id })
  // Timers that are due within 8 seconds fire now, so the page can notice the change without a
  // real wait.
  await page.clock.fastForward(8000)
  await page.getByAltText('订单二维码').waitFor({ state: 'hidden' })
  // The detail page behind the code has to show the new state as well: an accepted order offers
  // the picking.
  await button(phone, '发起领料').waitFor()
})

test('the user can select another tab while a tab is loading', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/trading/order/index')
  await phone.top.locator('.list-item').first().waitFor()
  // With the lists held back, the second tab is tapped while the first is still loading. The
  // selection has to move before any answer arrives.
  const release = await holdRequests(phone, /getOrderList/)
  for (const name of ['待收货', '待领料']) await phone.top.getByRole('tab', { name }).click()
  await phone.top.getByRole('tab', { name: '待领料', selected: true }).waitFor()
  release()
  await phone.top.locator('.kolt-paging [aria-busy=false]').waitFor()
})

test('a swipe returns to the previous tab without closing the page', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/trading/order/index')
  await phone.top.getByRole('tab', { name: '待领料' }).click()
  await phone.top.getByRole('tab', { name: '待领料', selected: true }).waitFor()
  await phone.top.locator('.kolt-paging [aria-busy=false]').waitFor()
  // The touchscreen of Playwright can only tap, so the swipe is sent through the DevTools
  // protocol, which needs a Chromium browser.
  const devTools = await phone.page.context().newCDPSession(phone.page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...x: number[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: x.map((at) => ({ x: at, y: 400 })) })
  // The finger goes down at 60 and moves in steps of 20 from 80 to 300, which makes 12 moves over
  // 240 pixels. The end of a touch has to carry an empty list of points, hence the call without a
  // position.
  await touch('touchStart', 60)
  for (let x = 80; x < 320; x += 20) await touch('touchMove', x)
  await touch('touchEnd')
  await phone.top.getByRole('tab', { name: '待接单', selected: true }).waitFor()
  // The heading is there before the page could close, so checking at once would prove nothing. The
  // pause gives a wrong closing time to happen.
  await phone.page.waitForTimeout(500)
  await phone.top.getByRole('heading', { name: '订单', exact: true }).waitFor()
})

test('only users who manage the payments can pay', async () => {
  const phone = await openPhone({ as: '王强' })
  await openOrder(phone, '待支付')
  // Without this wait, the count below would also be 0 on a page that has not loaded yet.
  await phone.top.locator('.delivery').first().waitFor()
  expect(await phone.top.getByRole('checkbox').count()).toBe(0)
})

/**
 * Confirms the dialog but does not wait for the outcome, since one caller expects a refusal and
 * the other a success.
 */
async function cancelOrder(phone: Phone) {
  await button(phone, '取消派单').click()
  await clickInDialog(phone, '确认')
}

test('a refused cancellation shows the reason and keeps the order', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await openOrder(phone, '待接单')
  const id = await button(phone, '复制订单号').textContent()
  // The path contains the number of the order, so the refusal is aimed at this one cancellation.
  await phone.control('fault', { path: `/cancelDispatchOrder/${id}/c-u1001`, code: 500, msg: '工厂已接单' })
  await cancelOrder(phone)
  await waitForMessage(phone, '工厂已接单')
  // After the refusal, the user is on the list again, and the order has to be there with its old
  // status.
  await top.getByRole('heading', { name: '订单', exact: true }).waitFor()
  await top.locator('.list-item', { hasText: '待接单' }).first().waitFor()
})

test('a cancelled order is updated in the search results', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/trading/order/index')
  await button(phone, '搜索订单').click()
  await top.getByPlaceholder('请输入搜索关键词').fill('石湖')
  await page.keyboard.press('Enter')
  // The locator is evaluated anew at each use. After the cancellation it has to find the new
  // status in the first result, although nobody searches again.
  const order = top.locator('.list-item').first()
  await order.getByText('待接单').click()
  await cancelOrder(phone)
  await order.getByText('交易取消').waitFor()
})

test('stored invoice data fills the form except the amount, unless the user has started to type', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const data = { titleType: 'PERSONAL', receiptTitle: '旧抬头', taxpayerId: '91320594MA1XK23456', receiptAmount: '3200' }
  await page.route('**/getReceiptInfo/**', (call) => call.fulfill({ json: { code: 0, msg: '', data } }))
  await page.route('**/getOrderDetail/**', (call) => call.fulfill({ json: { code: 0, msg: '', data: { canApplyInvoice: true } } }))
  const name = top.getByPlaceholder('请输入名称')
  // Keeps the stored data away until the test releases it, so the form can be left and used while
  // it is still empty.
  const release = await holdRequests(phone, '**/getReceiptInfo/**')
  await phone.open('/pages/trading/invoice/index', { orderId: 'WW1' })
  // Nothing was entered, so leaving needs no confirmation.
  await button(phone, '返回').click()
  await name.waitFor({ state: 'detached' })
  await phone.open('/pages/trading/invoice/index', { orderId: 'WW1' })
  // It is selected already.
  await top.getByRole('radio', { name: '企业' }).click()
  release()
  await expect.poll(() => name.inputValue()).toBe('旧抬头')
  await top.getByRole('radio', { name: '企业' }).click()
  await button(phone, '保存').click()
  // A company needs bank data, so the first save is stopped by a message. A person does not, and
  // the next save goes through.
  await top.getByText('请输入开户银行').last().waitFor()
  await top.getByRole('radio', { name: '个人' }).click()
  // Waiting and clicking start together, because a request sent right after the click could be
  // missed otherwise.
  const [sent] = await Promise.all([page.waitForRequest(/applyInvoice/), button(phone, '保存').click()])
  // The stored amount of 3200 must not be sent. The other stored data belongs to the customer, but
  // an amount belongs to one order.
  expect(sent.postDataJSON()).toMatchObject({ receiptTitle: '旧抬头', receiptAmount: '' })

  const releaseSecond = await holdRequests(phone, '**/getReceiptInfo/**')
  await phone.open('/pages/trading/invoice/index', { orderId: 'WW2' })
  // An unfinished word of a Chinese input method.
  await name.focus()
  const devTools = await page.context().newCDPSession(page)
  // The letters are in the field but not yet committed. Setting the value from outside would break
  // off the input, so the form already has to count as touched.
  await devTools.send('Input.imeSetComposition', { text: 'xin', selectionStart: 3, selectionEnd: 3 })
  releaseSecond()
  // The button becomes usable once the stored data has arrived, so the checks below see the form
  // as it is after that.
  await expect.poll(() => button(phone, '保存').isEnabled()).toBe(true)
  await devTools.send('Input.insertText', { text: '新抬头' })
  expect(await name.inputValue()).toBe('新抬头')
  // Once the user has begun to type, none of the stored data is filled in, not even into the
  // untouched fields.
  expect(await top.getByPlaceholder('请输入税号').inputValue()).toBe('')
  await page.goBack()
  await clickInDialog(phone, '离开')
})

test('a delivery is confirmed only once, even if a colleague has confirmed it or the response was lost', async () => {
  const phone = await openPhone({ as: '李敏' })
  const colleague = await openPhone({ as: '李敏', sameServerAs: phone })
  let calls = 0
  // Counts the confirmations that the first phone sends; the comparison gives 1 for a match and 0
  // otherwise.
  phone.page.on('request', (call) => (calls += Number(call.url().includes('/delivery/confirm'))))
  const fillIn = async (it: Phone) => {
    await openOrder(it, '待收货', 1)
    await button(it, '交货确认').click()
    for (let field = 0; field < 2; field++) await selectOption(it, '请选择')
  }
  // Both forms have to be complete before either is submitted, so that the first phone later works
  // with outdated data.
  await Promise.all([phone, colleague].map(fillIn))
  await colleague.control('fault', { path: '/outsource/delivery/confirm', break: 'after' })
  // The order is read before and after the submit, and then again for the display.
  const release = await holdRequests(colleague, /getOrderDetail/, { skip: 2 })
  await button(colleague, '通过').click()
  await waitForMessage(colleague, '确认成功')
  // The display still shows the old order with its button. Tapping it now must not start a second
  // confirmation.
  await tapOn(colleague, button(colleague, '交货确认'))
  release()
  await colleague.top.getByText('待质检').waitFor()
  await button(phone, '通过').click()
  await waitForMessage(phone, '该批货物已确认收货')
  // The first phone notices from the order itself that the delivery is confirmed, so it shows the
  // message without sending a request.
  expect(calls).toBe(0)
})

test('if a colleague has selected another picking method, a signature is not submitted, and the input stays', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const colleague = await openPhone({ as: '王强', sameServerAs: phone })
  // Both phones open the choice of the method for the same order before anyone has selected one.
  for (const it of [phone, colleague]) {
    await openOrder(it, '待领料')
    await button(it, '确认领料').click()
  }
  await page.getByText('线上领料').click()
  await button(phone, '在线签名').click()
  await sign(phone)
  await button(phone, '确定').click()
  await top.getByRole('img', { name: '已签名' }).waitFor()
  await top.getByPlaceholder('请输入评价信息').fill('当面点清')
  // This comes after the signature, so the first phone still shows the online form while the
  // server has the manual method.
  await colleague.page.getByText('手动领料').click()
  await colleague.top.getByText('上传领料单', { exact: true }).waitFor()

  await button(phone, '确定').click()
  await waitForMessage(phone, '领料方式已更改，请重新确认')
  await top.getByText('上传领料单', { exact: true }).waitFor()
  // The comment fits either method and must survive the change of the form.
  expect(await top.getByPlaceholder('请输入评价信息').inputValue()).toBe('当面点清')
  await pause(phone)
  // With the manual method, the earlier signature no longer counts, and photos are required.
  await button(phone, '确定').click()
  await waitForMessage(phone, '请上传领料单')
})

test('selecting another picking method does not discard a signature that a colleague has given meanwhile', async () => {
  const phone = await openPhone({ as: '李敏' })
  const colleague = await openPhone({ as: '王强', sameServerAs: phone })
  for (const it of [phone, colleague]) await openOrder(it, '待领料')
  // The colleague's phone cannot read the order again, so it offers the choice of a method as if
  // nothing had happened.
  const release = await holdRequests(colleague, /getOrderDetail/)
  await button(colleague, '确认领料').click()
  await button(phone, '确认领料').click()
  await phone.page.getByText('线上领料').click()
  await button(phone, '在线签名').click()
  await sign(phone)
  await button(phone, '确定').click()
  await phone.top.getByRole('img', { name: '已签名' }).waitFor()
  await button(phone, '确定').click()
  await phone.top.getByText('委外进度').waitFor()
  release()
  // The order has been loaded again behind the sheet.
  await colleague.page.getByLabel('查看领料单').waitFor()
  // The online signature exists by now. Switching to paper would discard it, so the choice has to
  // be refused.
  await colleague.page.getByText('手动领料').click()
  await waitForMessage(colleague, '领料单已有签字，请核对后再处理')
})

test('a picking is confirmed with photos of the signed paper', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openOrder(phone, '待领料')
  await button(phone, '确认领料').click()
  await pause(phone)
  await phone.page.getByText('手动领料').click()
  // Submitting without a photo has to be refused before the upload is tried.
  await button(phone, '确定').click()
  await waitForMessage(phone, '请上传领料单')
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText('上传照片').first().click()
  // A screenshot is a ready PNG in memory, so the test needs no picture on disk.
  await (await chooser).setFiles({ name: '领料单.png', mimeType: 'image/png', buffer: await phone.page.screenshot() })
  await phone.control('fault', { path: '/v2/digital/mall/outsource/schedule/picking/confirm', break: 'after' })
  // The picture has to be uploaded before the form is submitted, or the form would count as
  // incomplete.
  await waitForUpload(phone)
  await button(phone, '确定').click()
  // Comparing the whole list also proves that exactly one step is marked as current.
  await expect.poll(() => phone.top.locator('[aria-current=step]').allInnerTexts()).toEqual([expect.stringContaining('加工中')])
})
