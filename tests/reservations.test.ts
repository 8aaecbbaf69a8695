/*
 * Covers the reservation shop, first its calculations and the reading of stored records with small
 * stubs, then whole orders on a phone page. `fillCart` brings an order to the point where only the
 * submit is left, and the tests then break, delay or alter single requests to see whether the
 * cart, the address and the order stay right. Two dangers recur: a lost response must not lead to
 * a second order unnoticed, and late data must not overwrite what the user has done meanwhile.
 * Faults and routes therefore have to be in place before the click that triggers them.
 */
import type { Request } from 'playwright-core'
import { expect, test } from 'vitest'
import type { OpenForm } from '@/pages/wenla-pwk/app'
import { findGoods } from '@/pages/wenla-pwk/catalogue'
import { postageOf, sumOf } from '@/pages/wenla-pwk/goods'
import { readOrders } from '@/pages/wenla-pwk/orders'
import { openPhone, type Phone } from './phone'
import { holdRequests, waitForUnknownResult, pause, waitForMessage } from './steps'

/**
 * Only price and quantity matter to the two calculations; the other fields just satisfy the type.
 */
const good = (price: number, num: number) => ({ id: '', img: '', name: '', price, num })

test.each([
  ['邮寄', [good(33.33, 3)], 99.99, 10],
  ['邮寄', [good(0.1, 3), good(99.7, 1)], 100, 0],
  ['自提', [good(9.9, 1)], 9.9, 0],
])('with the delivery method %s, the goods %j cost %s, and the postage is %s', (delivery, goods, sum, postage) => {
  expect([sumOf(goods), postageOf(delivery, sum)]).toEqual([sum, postage])
})

test('readOrders reads prices and quantities that are stored with thousands separators', async () => {
  // `rv` holds the text for display. `Number('1,998.00')` is NaN and `parseFloat` stops at the
  // comma and returns 1, so neither may be applied to it directly.
  const formElements = [
    { un: 'number0', sv: '1998', rv: '1,998.00' },
    { un: 'number', sv: '1200', rv: '1,200' },
  ]
  const record = { id: 'r1', formElements: [{ un: 'subform', rv: { selectDatas: [{ formElements }] } }] }
  // The stub has just this one method, so a call of any other form method would fail the test.
  const api = { form: { getFormData: () => Promise.resolve({ formDatas: [record] }) } }
  const [order] = await readOrders({ api } as unknown as HelperObject, { read: 'read' }, ['r1'])
  expect(order?.goods).toMatchObject([{ price: 1998, num: 1200 }])
})

test('findGoods returns goods without a picture, too', async () => {
  // The two null fields are the point: a missing picture must become an empty `img` and a missing
  // `number6` a `max` of 0, without the row being dropped or an error thrown.
  const row = { id: { sv: 'g1' }, pull_down: { sv: '1', rv: '徽章' }, number: { sv: '5', rv: '5.00' }, picture_upload: null, number6: null }
  const api = { form: { quote: { commonQuote: () => Promise.resolve({ aaData: [row] }) } } }
  const form = { list: [], quoteDataMapping: { 'subform-pull_down': { quoteArr: [{ functionId: 'goods' }] } } } as unknown as OpenForm
  const goods = await findGoods({ api } as unknown as HelperObject, form)
  expect(goods).toMatchObject([{ name: '徽章', img: '', price: 5, max: 0 }])
})

/** Adds goods to the cart and enters the delivery address. */
async function fillCart(phone: Phone, count: string) {
  const { top } = phone
  const charm = top.getByRole('listitem').filter({ hasText: '绒团宝挂件' })
  await charm.getByRole('button', { name: '增加' }).click()
  await charm.getByRole('textbox').fill(count)
  await top.getByText('去订购').click()
  await top.getByText('添加收货信息').click()
  await top.getByPlaceholder('填写收货人姓名').fill('钱多')
  await top.getByPlaceholder('填写收货人手机号').fill('13912345678')
  await top.getByText('省市县、乡镇等').click()
  // The region picker is confirmed as it opens, without choosing an entry.
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('输入详细地址').fill('平江路 18 号')
  await top.getByText('保存并使用').click()
  // The saved address appears on the order form, so callers can submit as soon as this returns.
  await top.getByText('平江路 18 号').waitFor()
}

test('a reservation is created once despite a lost response, and can be found again', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top, page } = phone
  await fillCart(phone, '6')
  expect(await page.title()).toBe('内部预约')

  // Two quick clicks must start a single submit; the count of one reservation at the end proves
  // it.
  await top.getByRole('button', { name: '提交' }).dblclick()
  await page.getByText('备货约需 3 天').waitFor()
  // The server creates the reservation, but the page doesn't hear of it. It has to find the
  // existing record and open its details instead of reporting a failure or creating another.
  await phone.control('fault', { path: '/functions/reservation-create/excuter', break: 'after' })
  await page.getByRole('button', { name: '继续' }).click()
  await top.getByText('订单详情').waitFor()
  // 6 × 39.90 is 239.40, with no postage because the sum is over 100.
  await top.getByText('¥239.40').first().waitFor()

  await top.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '取消' }).click()
  expect(await top.getByRole('button', { name: '已选0件商品' }).count()).toBe(1)
  await top.getByRole('tab', { name: '查询' }).click()
  // The bars separate the parts of a search condition, as in `searchConditions` further down. The
  // name has to be treated as plain text and so match no order.
  await top.getByPlaceholder('输入姓名').fill('钱多|STRING|或者')
  await top.getByPlaceholder('输入电话').fill('13912345678')
  await top.getByRole('button', { name: '查询' }).click()
  await top.getByText('暂无订单').waitFor()
  await top.getByRole('button', { name: '返回' }).click()
  await top.getByPlaceholder('输入姓名').fill('钱多')
  await top.getByRole('button', { name: '查询' }).click()
  await top.getByText('预约单号').first().waitFor()
  // Counts after the first result is visible. A second reservation from the double click or the
  // lost response would make this 2.
  expect(await top.getByText('预约单号').count()).toBe(1)
})

test('a delivery address is shown only to the user who has entered it, even after another login', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top } = phone
  await fillCart(phone, '1')
  // Logs in under the given name and opens the order form. A good is added first, so that there is
  // something to order whatever the cart holds after the login.
  const orderAs = async (name: string) => {
    await phone.logInAs(name, '#/pages/wenla-pwk/index/index')
    await top.getByRole('button', { name: '增加' }).first().click()
    await top.getByText('去订购').click()
  }
  await orderAs('李敏')
  await top.getByText('添加收货信息').waitFor()
  await orderAs('赵新')
  // The first login must not see the address, and this one must get it back, so it has to be
  // stored per user and not deleted when the user changes.
  await top.getByText('平江路 18 号').waitFor()
})

test('after a lost response, a reservation is submitted again only after a confirmation, even under another name', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top, page } = phone
  await fillCart(phone, '1')
  await phone.control('fault', { path: '/functions/reservation-create/excuter', break: 'after' })
  // The check whether the reservation exists fails as well, which leaves the page with an unknown
  // result.
  await phone.control('fault', { path: '/functions/reservation-read/excuter', break: 'before' })
  await top.getByRole('button', { name: '提交' }).click()
  await waitForUnknownResult(phone)
  await top.getByText('平江路 18 号').click()
  // With another name the order no longer equals the one sent before. The question must appear all
  // the same, because the earlier reservation may exist.
  await top.getByPlaceholder('填写收货人姓名').fill('钱多多')
  await top.getByText('保存并使用').click()
  await top.getByRole('button', { name: '提交' }).click()
  await page.getByText('上次的提交已经成功').waitFor()
  // Creating another reservation takes this explicit choice; the earlier one stays.
  await page.getByRole('button', { name: '另外提交' }).click()
  await top.getByText('订单详情').waitFor()
})

test("reloading the goods after an order doesn't empty the next cart", async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top, page } = phone
  await fillCart(phone, '1')
  // Requests for goods share their address with other functions, so they are recognised by a word
  // in the body.
  const goods = (it: Request) => Boolean(it.postData()?.includes('manualQuote'))
  // The first such request reads the prices before the submit.
  const release = await holdRequests(phone, /excuter/, { word: 'manualQuote', skip: 1 })
  await top.getByRole('button', { name: '提交' }).click()
  await top.getByText('订单详情').waitFor()
  await top.getByText('立即支付').waitFor()
  await top.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '取消' }).click()
  await top.getByRole('button', { name: '增加' }).first().click()
  // Registered before the release, and `finished()` waits for the whole body, so the cart is
  // checked only after the reloaded goods have arrived.
  const reloadResponse = page.waitForResponse((response) => goods(response.request()))
  release()
  await (await reloadResponse).finished()
  // The good was added while the reload was pending. The count has to be 1 still, although the
  // response was requested for the state before.
  await top.getByRole('button', { name: '已选1件商品' }).waitFor()
})

test('a price that has risen since the goods were added to the cart is shown before they are reserved', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top, page } = phone
  await fillCart(phone, '1')
  // The good costs 39.90 and the postage is 10, because the sum is under 100.
  await top.getByText('¥49.90').first().waitFor()
  // Changes the price only in responses with goods, and only from now on, so the cart was filled
  // at the old price. Other requests pass unchanged.
  await page.route(/\/excuter\?/, async (route) => {
    if (!route.request().postData()?.includes('manualQuote')) return route.continue()
    const answer = await route.fetch()
    await route.fulfill({ response: answer, body: (await answer.text()).replaceAll('39.9', '59.9') })
  })
  await top.getByRole('button', { name: '提交' }).click()
  await page.getByText('商品已有变化，请核对后再提交').waitFor()
  await top.getByRole('button', { name: '取消' }).click()
  // 59.90 plus 10 postage. The form has to show the new total before the user submits again, and
  // the second submit then goes through because the price no longer differs.
  await top.getByText('¥69.90').first().waitFor()
  await top.getByRole('button', { name: '提交' }).click()
  await top.getByText('订单详情').waitFor()
})

test('goods that are added during the submit of an order stay in the cart', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top, page } = phone
  const waitForCart = (count: number) => top.getByRole('button', { name: `已选${count}件商品` }).waitFor()
  await fillCart(phone, '2')
  // Holds the creation so that the user can go back and shop on while the result is open.
  const release = await holdRequests(phone, '**/functions/reservation-create/excuter*')
  await top.getByRole('button', { name: '提交' }).click()
  await page.goBack()
  // The cart is emptied at the submit already, not on success. The good added next therefore
  // belongs to a new cart, which the late success must leave alone.
  await waitForCart(0)
  await top.getByRole('button', { name: '增加' }).first().click()
  release()
  await waitForMessage(phone, '预约成功')
  await waitForCart(1)
})

test('the goods of a refused order return to the cart', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top } = phone
  await fillCart(phone, '1')
  // The counterpart to the early emptying of the cart: after a definite refusal the ordered goods
  // have to come back, as the count of 1 at the end shows.
  await phone.control('fault', { path: '/functions/reservation-create/excuter', code: 500, msg: '本周名额已满' })
  await top.getByRole('button', { name: '提交' }).click()
  await top.getByText('本周名额已满').waitFor()
  await top.getByRole('button', { name: '取消' }).click()
  await top.getByRole('button', { name: '返回' }).click()
  await top.getByRole('button', { name: '已选1件商品' }).waitFor()
})

test('the user can change the contact of a reservation, even if the shop has changed the reservation meanwhile', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations?search=1' })
  const { top, page } = phone
  // Finds an unpaid reservation by name and phone number and opens it. It is used again at the end
  // with the new name, which succeeds only if the change was stored.
  const find = async (name: string) => {
    await top.getByPlaceholder('输入姓名').fill(name)
    await top.getByPlaceholder('输入电话').fill('13800000003')
    await top.getByRole('button', { name: '查询' }).click()
    await top.getByRole('button').filter({ hasText: '待付款' }).click()
  }
  await find('赵新')
  await top.getByRole('button', { name: '赵新' }).click()
  // An enabled button means that the form has loaded, so the change made below comes after the
  // page has read the reservation.
  await top.getByRole('button', { name: '保存并使用', disabled: false }).waitFor()

  // Calls a function of the shop directly, past the page. `more` is spread last, so it can add
  // parameters such as `method`.
  const callAsColleague = (fn: string, acture: string, more: object = {}) =>
    phone.control<{ aaData: { id: string }[]; formData: { version: number } }>('act', {
      as: '赵新',
      systemid: 'raruzovezer',
      path: `/bizs/run_6204b50edd10bc703b005e65/functions/${fn}/excuter`,
      acture,
      ...more,
    })
  const searchConditions = JSON.stringify({ inputbox: ['等于|赵新|STRING|并且'] })
  // The assertion to a tuple of one element gives `id` a definite type; the search has to return
  // at least one row, or the destructuring throws.
  const [{ id }] = (await callAsColleague('reservation-list', 'getFormDataList', { pageSize: 1, pageNum: 1, searchConditions })).aaData as [
    { id: string },
  ]
  // The current version is read just before saving and sent back with the data. After this save,
  // the version that the open page has loaded is out of date.
  const { version } = (await callAsColleague('reservation-change', 'dataUpdateFunctionShowFormDef', { dataId: id })).formData
  // Besides the id, only one other field is sent, not the name that the user is about to change.
  const formElements = [
    { un: 'id', sv: id, rv: id },
    { un: 'inputbox16', sv: '店员', rv: '店员' },
  ]
  const formData = JSON.stringify({ version, formElements })
  await callAsColleague('reservation-change', 'dataUpdateFunctionSaveFormData', { method: 'POST', formData })

  await top.getByPlaceholder('填写提货人姓名').fill('赵小新')
  await top.getByRole('button', { name: '保存并使用' }).click()
  await page.getByRole('button', { name: '继续' }).click()
  await top.getByText('订单详情').waitFor()
  await top.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '取消' }).click()
  await top.getByRole('button', { name: '返回' }).click()
  await find('赵小新')
  await top.getByRole('button', { name: '赵小新' }).waitFor()
})

test('an order whose payment status failed to load is shown as neither paid nor unpaid', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations?search=1' })
  const { page, top } = phone
  await top.getByPlaceholder('输入姓名').fill('赵新')
  await top.getByPlaceholder('输入电话').fill('13800000003')
  await top.getByRole('button', { name: '查询' }).click()
  // Set after the search, so the list loads normally and the payment status fails when the order
  // opens.
  await phone.control('fault', { path: '/to_pay/info', break: 'before' })
  await top.getByRole('button').filter({ hasText: '已发货' }).first().click()
  await top.getByText('支付状态没有加载成功').waitFor()
  // With an unknown status the page may offer neither payment nor a change of the contact, since
  // both depend on whether the order is paid.
  expect(await top.getByText('立即支付').count()).toBe(0)
  expect(await top.getByRole('button', { name: '赵新' }).count()).toBe(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByText('实付款').waitFor()

  // Every other response means unpaid; the reason is shown when the user wants to pay.
  await page.goBack()
  // The outer `code: 0` means that the call itself succeeded; the reason is inside `data`. The
  // route stays in place, so opening the order and pressing the pay button get the same answer.
  await page.route('**/to_pay/info*', (call) => call.fulfill({ json: { code: 0, data: { code: 'noAmount', msg: '单据没有金额' } } }))
  await top.getByRole('button').filter({ hasText: '已发货' }).first().click()
  await top.getByText('立即支付').click()
  await page.getByText('单据没有金额').waitFor()
})

test('a payment that is still being confirmed is not shown as unpaid, and paying again needs a confirmation', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations?search=1' })
  const { page, top } = phone
  await top.getByPlaceholder('输入姓名').fill('赵新')
  await top.getByPlaceholder('输入电话').fill('13800000003')
  await top.getByRole('button', { name: '查询' }).click()
  await top.getByRole('button').filter({ hasText: '待付款' }).click()
  await top.getByText('立即支付').click()
  // The frame's address carries the id of the payment, which is needed below to complete this very
  // payment.
  const { searchParams } = new URL((await top.locator('iframe').getAttribute('src'))!)
  // Leaves the payment without a result, so the page can't tell whether the user has paid.
  await page.goBack()
  await top.getByText('如已付款，正在确认支付结果').waitFor()
  await top.getByText('立即支付').click()
  await page.getByRole('button', { name: '再等等' }).click()
  // The payment succeeds after the user has chosen to wait. The page has to learn it without a
  // reload or another tap.
  await phone.control('pay', { id: searchParams.get('dataId') })
  await top.getByText('实付款').waitFor()
  expect(await top.getByText('立即支付').count()).toBe(0)
})

test('pickup stores that failed to load can be loaded again, without losing the selected way of delivery', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  const { top, page } = phone
  // Confirms that the stores load normally before faults are set, so the later message is due to
  // the faults.
  await top.getByRole('button', { name: '棠溪文创社 老街店' }).waitFor()
  // Two requests for the stores have to fail, so that they are still missing when the order is
  // submitted; the tap on the message after that succeeds.
  for (const _ of [1, 2]) await phone.control('fault', { path: '/functions/reservation-quote5/excuter', break: 'before' })
  await page.reload()
  await top.getByRole('button', { name: '门店没有加载成功' }).waitFor()
  await top.getByRole('listitem').first().getByRole('button', { name: '增加' }).click()
  await top.getByRole('button', { name: '已选1件商品' }).click()
  // Keeps a repeated request for the stores open while the order form is being opened.
  const release = await holdRequests(phone, '**/functions/reservation-quote5/excuter*')
  const order = page.getByRole('dialog').getByText('去订购')
  await order.click()
  await order.waitFor({ state: 'hidden' })
  await pause(phone)
  // A second tap while the first is still pending. `force` skips Playwright's checks, so the click
  // is sent even if the button is covered. A single step back further down has to lead to the
  // goods again.
  await top.getByText('去订购').last().click({ force: true })
  release()
  await top.getByText('自提').click()
  await top.getByText('添加提货人信息').click()
  await top.getByPlaceholder('填写提货人姓名').fill('钱多')
  await top.getByPlaceholder('填写提货人手机号').fill('13912345678')
  await top.getByText('保存并使用').click()
  await top.getByRole('button', { name: '提交' }).click()
  // Collecting the goods needs a store, so the submit stops with advice instead of sending an
  // order without one.
  await waitForMessage(phone, '门店没有加载成功，请返回后重新加载，或选择邮寄')
  await page.goBack()
  await top.getByRole('button', { name: '门店没有加载成功' }).click()
  await top.getByRole('button', { name: '棠溪文创社 老街店' }).waitFor()
  // The selected way of delivery is kept.
  await top.getByText('去订购').last().click()
  // `isChecked` reads the state at once, so it is polled until the form has restored the choice.
  await expect.poll(() => top.getByRole('radio', { name: '自提' }).isChecked()).toBe(true)
})
