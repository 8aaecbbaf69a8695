/*
 * Checks the order and contract pages for waste oil, partly by calling their helper functions and
 * partly by driving the app in a browser. The browser tests open a phone as a given user, enter
 * the model 废油回收 and go on to an order or contract page. What colleagues, a changed total or a
 * lost response do is staged from outside the page with `phone.control`, while held requests and
 * the offline switch control the timing. Counts, order numbers and contract codes are read from
 * the page or the server before something changes, and compared afterwards, so the order of the
 * steps matters.
 */
import { expect, test } from 'vitest'
import type { WasteOilContract, WasteOilOrder } from '../src/http/groups/wasteOil'
import { toRequestBody, newApplication, changeType } from '../src/pages/waste-oil/others/equipment-manage/application'
import { actionsOf } from '../src/pages/waste-oil/others/order-detail/rows'
import { figuresOf, tabsOf } from '../src/pages/waste-oil/others/order-list/statistics'
import { openPhone } from './phone'
import { button, confirmSheet, openModelAndWait, holdRequests, openModel, waitForClosedSheets, waitForMessage } from './steps'

/**
 * Handed to the file chooser as the contract's photo, so the upload needs no file on disk.
 */
const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPj/HwADAgH/5ncoXwAAAABJRU5ErkJggg==', 'base64')

// The larger unit starts above its limit, not at it: 10000 stays 元, while 10000.5 / 10000 becomes
// 1.00万元; 1000 stays 千克, while 1500 becomes 1.50吨. Transfers are not scaled, even at 20000. Totals
// without values give 0 and no unpaid text, whereas missing totals give "-".
test.each([
  [{ income: 10_000, unPaidIncome: 10_000.5 }, 0, '10000元', '1.00万元'],
  [{ recycle: 1500, unPaidRecycle: 1000 }, 1, '1.50吨', '1000千克'],
  [{}, 1, '0千克', ''],
  [undefined, 0, '-', ''],
  [{ transfersNum: 20_000, unPaidTransfersNum: 0 }, 2, '20000次', '0次'],
])('for the order totals %j, figure %i is "%s", with "%s" unpaid', (income, place, all, unpaid) => {
  // `value` and `unit` are separate fields, but `unpaid` is one text that already contains its
  // unit. It is empty if there is no unpaid amount and "0次" if that amount is 0.
  const figure = figuresOf(income, false)[place]!
  expect([`${figure.value}${figure.unit}`, figure.unpaid]).toEqual([all, unpaid])
})

test('recyclers and producers of waste oil see different order tabs and buttons', () => {
  // The 0 is deliberate input: a count of 0 still appears in the tab name, whereas the empty
  // counts below give names without parentheses.
  const counts = { unPaidNum: 3, paidNum: 0, finishedNum: 2 }
  expect(tabsOf(true, counts).map(({ name }) => name)).toEqual(['全部', '待支付(3)', '已支付(0)', '已完成(2)'])
  expect(tabsOf(false, {}).map(({ name }) => name)).toEqual(['全部', '待收款', '待开票', '已完成'])

  // The cast lets a test order consist of the two fields given here. The roles are opposites, so
  // exactly one of them is true in each call.
  const actionsFor = (key: string, canOnlinePay: boolean, isRecycler: boolean) =>
    actionsOf({ status: { key }, canOnlinePay } as WasteOilOrder, { isRecycler, isProducer: !isRecycler })
  expect(actionsFor('UN_PAID', true, true)).toEqual(['payOffline', 'payOnline'])
  expect(actionsFor('UN_PAID', false, true)).toEqual(['payOffline'])
  // `canOnlinePay` alone offers nothing: paying belongs to the recycler, and the producer's one
  // action, the invoice, appears when the order is PAID and is gone when it is FINISHED.
  expect(actionsFor('UN_PAID', true, false)).toEqual([])
  expect(actionsFor('PAID', true, true)).toEqual([])
  expect(actionsFor('PAID', true, false)).toEqual(['invoice'])
  expect(actionsFor('FINISHED', true, false)).toEqual([])
})

test("the year of the order statistics stays selected after a payment, and doesn't change the counts on the tabs", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/order-list/index', { tab: 1 })
  // The parenthesis in the pattern makes the locator wait until the count has been loaded into the
  // tab name.
  const unpaid = top.getByRole('tab', { name: /待支付\(/ })
  const countInList = Number((await unpaid.innerText()).match(/\d+/)![0])
  // Reads the page again at each call and doesn't retry, so the right year has to be on the screen
  // before it is called.
  const count = async () => Number(await top.locator('dl b').last().innerText())
  await button(phone, '待支付 · 全部年份').waitFor()
  expect(await count()).toBe(countInList)

  // Derived from the clock, so the test works in any year; a text, because it serves as the name
  // of the button.
  const lastYear = String(new Date().getFullYear() - 1)
  await button(phone, '待支付 · 全部年份').click()
  await button(phone, lastYear).click()
  await page.getByRole('button', { name: '确定' }).click()
  await waitForClosedSheets(phone)
  await button(phone, lastYear).waitFor()
  const countInYear = await count()
  // The year narrows the statistics but not the tab, which must still show the count read at the
  // start.
  expect(await unpaid.innerText()).toContain(`(${countInList})`)

  await top
    .getByRole('button', { name: /订单编码/ })
    .first()
    .click()
  // The answer to the payment is lost after the server has handled it. The page must still find
  // out that the order is paid and report success instead of an error.
  await phone.control('fault', { path: 'orderPay/{0}', break: 'after' })
  await button(phone, '线下支付').click()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '操作成功')
  await top.getByText('订单支付时间').waitFor()
  // `count()` doesn't wait, so the payment time has to be visible first; otherwise the button of
  // the unpaid order could still be found.
  expect(await button(phone, '线下支付').count()).toBe(0)
  await page.goBack()
  await top.getByRole('tab', { name: `待支付(${countInList - 1})` }).waitFor()
  await button(phone, lastYear).waitFor()
  // The paid order leaves the count on the tab, which drops by one, but last year's figure stays
  // as it was. A year that had been reset by the payment would already fail at the button above.
  expect(await count()).toBe(countInYear)

  await top.getByRole('tab', { name: /已支付/ }).click()
  // The year chosen under 待支付 is not carried over to this tab, which begins with all years.
  await button(phone, '已支付 · 全部年份').waitFor()
})

test('a date filter covers whole days, from 00:00:00 to 23:59:59', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/order-list/index')
  await button(phone, '筛选').click()
  // Both sheets are confirmed with the date they propose. The test therefore compares just the
  // time of day, which doesn't depend on the current date.
  for (const label of ['起始时间', '截至时间']) {
    await button(phone, label).click()
    await confirmSheet(phone)
  }
  // Waiting has to begin before the click, because a request sent earlier would be missed.
  const listRequest = phone.page.waitForRequest((request) => request.url().includes('gmtCreateStartStr'))
  await phone.page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  const sentParameters = new URL((await listRequest).url()).searchParams
  // `slice(11)` cuts off the date and the space after it: "2026-03-02 23:59:59" becomes
  // "23:59:59".
  expect([sentParameters.get('gmtCreateStartStr')?.slice(11), sentParameters.get('gmtCreateEndStr')?.slice(11)]).toEqual([
    '00:00:00',
    '23:59:59',
  ])
})

test('the input for the type of an application is restored when the user returns to this type', () => {
  const application = newApplication('REPAIR')
  Object.assign(application, { desc: '盖子关不上', imgList: ['p1'] })
  // `changeType` changes the object in place. The text and the image of the repair leave the
  // request body here but have to be remembered for the way back.
  changeType(application, 'INVALID')
  expect(toRequestBody(application)).toMatchObject({ type: 'INVALID', desc: '', imgList: [] })
  // The detour through a third type shows that the input belongs to its type and isn't merely
  // swapped with that of the previous one.
  changeType(application, 'ADDRESS_CHANGE')
  changeType(application, 'REPAIR')
  expect(toRequestBody(application)).toEqual({ deviceId: '', type: 'REPAIR', desc: '盖子关不上', imgList: ['p1'], videoList: [] })
})

test('an order is not paid if its total has changed or a colleague has already paid it', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/order-list/index', { tab: 1 })
  const order = top.getByRole('button', { name: /订单编码/ }).first()
  // The number is taken from the list, so that the same order can be changed on the server behind
  // the page's back.
  const [id] = (await order.innerText()).match(/FY\d+/)!
  await order.click()
  const confirm = page.getByRole('alertdialog').getByRole('button', { name: '确认' })
  await button(phone, '线下支付').click()
  // The total changes while the confirmation is already open, so the user confirms an amount that
  // is out of date. The payment must be refused and the new total shown.
  await phone.control('oilSum', { id, sum: 88.5 })
  await confirm.click()
  await waitForMessage(phone, '总金额已改变，请核对')
  await top.getByText('88.5', { exact: true }).waitFor()

  await button(phone, '线下支付').click()
  // Pays the order with a request from outside the page, which still offers the payment when the
  // user confirms it.
  await phone.control('act', { as: '李敏', method: 'POST', path: `/v2/digital/mall/wasteoil/order/orderPay/${id}`, systemid: 'velomirask' })
  await confirm.click()
  await waitForMessage(phone, '订单已支付')
  await expect.poll(() => button(phone, '线上支付').count()).toBe(0)
  await page.goBack()
  await top.getByText('转运订单').waitFor()
  // The paid order has to leave the list of unpaid orders. The list is polled because it may still
  // show the old rows right after the return.
  await expect.poll(() => top.getByText(id!).count()).toBe(0)
})

test('orders paid meanwhile are updated when the producer returns to the app', async () => {
  const phone = await openPhone({ as: '苏婉清' })
  const { top, page } = phone
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/order-list/index', { tab: 1 })
  const orders = top.getByRole('button', { name: /订单编码/ })
  await orders.first().waitFor()
  // `allInnerTexts()` takes what is there without waiting, hence the wait for the first order
  // above. The two numbers are used one after the other, for the list and for the detail page.
  const [id, other] = (await orders.allInnerTexts()).map((text) => text.match(/FY\d+/)![0])
  const payAndReturnToApp = async (path: string) => {
    await phone.control('act', {
      as: '李敏',
      method: 'POST',
      path: `/v2/digital/mall/wasteoil/order/orderPay/${path}`,
      systemid: 'velomirask',
    })
    // Browsers send this event when a tab or app comes back to the front; here it stands for the
    // user's return and has to trigger the update.
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  }
  // The second order is paid first, so the first row still belongs to `id` when it is opened
  // below.
  await payAndReturnToApp(other!)
  await top.getByText(other!).waitFor({ state: 'detached' })
  await orders.first().click()
  await top.getByText('总金额(元)').waitFor()
  await payAndReturnToApp(id!)
  // The producer gets the button for the invoice once the order is paid, as `actionsOf` returned
  // for PAID above.
  await button(phone, '上传发票').waitFor()
})

test('orders and their counts load automatically when the connection is back', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await openModel(phone, '废油回收', '废油回收')
  await button(phone, '全部订单').click()
  await top.getByText('订单编码').first().waitFor()
  await page.goBack()
  await page.context().setOffline(true)
  await button(phone, '全部订单').click()
  // Waiting for this button proves that loading has failed. It is never tapped: the orders must
  // appear because the connection returns.
  await button(phone, '重新加载').waitFor()
  await page.context().setOffline(false)
  await top.getByText('订单编码').first().waitFor()
  await top.getByRole('tab', { name: /待支付\(/ }).waitFor()
})

test('a contract is created once despite a double tap and a lost response, and never without a file', async () => {
  const phone = await openPhone({ as: '苏婉清' })
  const { top, page } = phone
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/contract-list/index')
  await button(phone, '新增合同').click()
  await top.getByLabel('合同编码').fill('HT-77')
  await top.getByText('受托方').click()
  await page.getByText('上海明远物流有限公司').click()
  await page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '与该企业的合同尚未到期')
  // The user corrects the selection while the first one is still being checked.
  const release = await holdRequests(phone, /checkIsCanAddContract/, { times: 2 })
  const confirm = page.getByRole('button', { name: '确认' })
  // A function, because listening starts with the call: it has to be called before the held
  // requests are released.
  const checked = () => page.waitForResponse(/checkIsCanAddContract/)
  await page.getByText('嘉兴瑞丰纺织有限公司').click()
  await confirm.click()
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  await confirm.waitFor({ state: 'hidden' })
  await top.getByText('受托方').click()
  // `checked: false` requires that closing the popup has dropped the choice that was not yet
  // confirmed.
  await page.getByRole('radio', { name: '嘉兴瑞丰纺织有限公司', checked: false }).click()
  await confirm.click()
  // The second check, for 嘉兴瑞丰, is still held when the user picks another enterprise. Its late
  // response must neither close the popup nor put 嘉兴瑞丰 into the form; the next confirmation has to
  // apply 昆山恒泰.
  await page.getByText('昆山恒泰模具有限公司').click()
  const checkResponse = checked()
  release()
  await checkResponse
  await confirm.click()
  await confirm.waitFor({ state: 'hidden' })
  await top.locator('.d-form-item', { hasText: '受托方' }).getByText('昆山恒泰模具有限公司').waitFor()
  await button(phone, '保存').click()
  await waitForMessage(phone, '请上传合同附件或图片信息')

  const chooser = page.waitForEvent('filechooser')
  await top.getByRole('button', { name: '照片(0/9)' }).click()
  await (await chooser).setFiles({ name: '合同.png', mimeType: 'image/png', buffer: picture })
  await top.getByRole('button', { name: '照片(1/9)' }).waitFor()
  // The server creates the contract but its answer is lost, and the delay keeps the first request
  // open while the second tap arrives. Neither the tap nor a repeated attempt may create another
  // contract.
  await phone.control('fault', { path: 'createContract', break: 'after', delay: 500 })
  await button(phone, '保存').dblclick()
  await top.getByText('合同管理').waitFor()
  await top.getByText('合同编码：HT-77').waitFor()
  expect(await top.getByText('合同编码：HT-77').count()).toBe(1)
})

test('a contract that a colleague has deleted disappears when the user tries to delete it', async () => {
  const phone = await openPhone({ as: '苏婉清' })
  const { top, page } = phone
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/contract-list/index')
  const colleague = { as: '韦佳', systemid: 'dranokeliv' }
  const address = '/v2/digital/mall/wasteoil/contract'
  // A page of one row is enough: the test needs the id for the colleague's request and the code
  // for finding the row.
  const list = { ...colleague, path: `${address}/getContractList`, pageNum: 1, pageSize: 1 }
  const [{ id, code }] = (await phone.control<{ records: [WasteOilContract] }>('act', list)).records
  const row = top.locator('.contract-row', { hasText: code })
  await row.waitFor()
  await phone.control('act', { ...colleague, method: 'POST', path: `${address}/deleteContract/${id}` })
  // Sends the event straight to the element, without Playwright's checks that it is visible and
  // not covered.
  await row.getByText('删除').dispatchEvent('click')
  await page.getByRole('button', { name: '确定' }).click()
  await waitForMessage(phone, '合同已删除')
  await row.waitFor({ state: 'detached' })

  // The user's own deletion removes the row at once, while the list is still reloading.
  const release = await holdRequests(phone, /getContractList/)
  const ownContract = await top.getByText('合同编码').first().innerText()
  await top.getByText('删除').first().dispatchEvent('click')
  // The confirmation contains the bare code, so the label in front of it is removed before
  // searching.
  await page.getByRole('alertdialog').getByText(ownContract.replace('合同编码：', '')).waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await top.getByText(ownContract).waitFor({ state: 'detached' })
  release()
})
