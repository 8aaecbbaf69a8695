/*
 * Pays records from the form page and from an affair, and checks when payment is offered, how its
 * result is reported and what prevents paying twice or paying a wrong amount. The app learns about
 * a payment from two replies: the state of the payment action, and qf_runtime_info, which tells
 * whether the record is still payable. These can disagree for a while, so the tests delay, replace
 * or break one of them. phone.control plays the other side, such as another user who pays or edits
 * the record.
 */
import { expect, test } from 'vitest'
import type { ListReply, RecordLoadReply } from '../src/http/groups/form'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, openRecord, waitForClosedSheets, waitForMessage } from './steps'

const paymentStateUrl = '/clear/payment/actions/id/state_info'
/**
 * The frame is looked up when an element in it is used, so this can be called before the cashier
 * has opened.
 */
const cashier = (phone: Phone) => phone.top.frameLocator('iframe')

/**
 * Calls a function of the record directly, without the phone's screen. The entries of more come
 * last and would replace a default with the same key.
 */
const callRecordFunction = <T>(phone: Phone, fn: string, more: object) =>
  phone.control<T>('act', { as: '李敏', systemid: 'velomirask', path: `/bizs/run_showcase/functions/everything-${fn}/excuter`, ...more })

/** Opens a record with an unpaid amount. */
async function openUnpaid() {
  const phone = await openPhone({ as: '李敏' })
  // Takes the first record of the list. The tests rely on it being unpaid, which the wait for the
  // payment button confirms.
  const { aaData } = await callRecordFunction<Required<ListReply>>(phone, 'list', { acture: 'getFormDataList', pageSize: 1, pageNum: 1 })
  const { id } = aaData[0]!
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-show', dataId: id })
  await button(phone, '选择支付方式').waitFor()
  return { phone, id }
}

test("a payment in the app is recognised despite a lost connection and isn't offered again", async () => {
  const { phone } = await openUnpaid()
  // With the reply held back, the busy button proves that a tap first asks for the current payment
  // information before it offers a way to pay.
  const release = await holdRequests(phone, '**/qf_runtime_info*')
  await button(phone, '选择支付方式').click()
  await expect.poll(() => button(phone, '选择支付方式').getAttribute('aria-busy')).toBe('true')
  release()
  await phone.top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  // The first question about the payment state fails, so the payment can only be recognised if the
  // app asks again.
  await phone.control('fault', { path: paymentStateUrl, status: 502 })
  await cashier(phone).getByRole('button', { name: '支付后断开连接' }).click()
  await phone.top.getByText('支付成功').waitFor()
  await button(phone, '关闭').click()
  await phone.top.getByText('以上是引用').waitFor()
  // The record needs a moment to update, so this check is repeated. The other button collects the
  // same amount and must be gone as well.
  await expect.poll(() => button(phone, '选择支付方式').count()).toBe(0)
  expect(await button(phone, '立即支付').count()).toBe(0)
})

test('a payment by another user with the QR code is recognised, even if the code first failed to load', async () => {
  const { phone, id } = await openUnpaid()
  await phone.control('fault', { path: '/s/t', break: 'before' })
  await button(phone, '选择支付方式').click()
  await button(phone, '他人付').click()
  await waitForMessage(phone, '短信获取失败')
  // The back key closes the QR code, not the record.
  for (const goesBack of [true, false]) {
    await button(phone, '选择支付方式').click()
    await button(phone, '他人付').click()
    await phone.top.getByAltText('付款二维码').waitFor()
    // Going back in the first round must leave the record open, or the second round would not find
    // its button. The second round leaves the code open for the payment below.
    if (goesBack) await phone.page.goBack()
  }
  // The app keeps polling while the amount is unpaid.
  for (const _ of [1, 2]) await phone.page.waitForResponse((response) => response.url().includes(paymentStateUrl))
  // Two state replies have arrived by now, so an app that took an unpaid state for a success would
  // already have reported it.
  expect(await phone.top.getByText('支付成功').count()).toBe(0)
  await phone.control('pay', { id })
  await phone.top.getByText('支付成功').waitFor()
})

test('a payment that ends after the cashier was closed is reported once, even if the record is updated late', async () => {
  const { phone, id } = await openUnpaid()
  const choosePayment = button(phone, '选择支付方式')
  await choosePayment.click()
  await phone.top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  await cashier(phone).getByRole('button', { name: '关闭' }).waitFor()
  // Leaves the cashier without paying. The app cannot know this, so it has to treat the payment as
  // possibly made.
  await phone.page.goBack()
  await phone.top.getByText('如已付款，正在确认支付结果').waitFor()
  await waitForClosedSheets(phone)
  // Another payment field of the record collects the same amount.
  for (const payButton of [choosePayment, button(phone, '立即支付')]) {
    await payButton.click()
    await phone.page.getByRole('button', { name: '再等等' }).click()
  }
  const paymentInfoUrl = '**/qf_runtime_info*'
  // Passes the real reply on but keeps payable true, as if the record had not yet taken note of
  // the payment.
  await phone.page.route(paymentInfoUrl, async (call) => {
    const response = await call.fetch()
    const { data } = await response.json()
    await call.fulfill({ json: { code: 0, data: { ...data, payable: true } } })
  })
  await phone.control('pay', { id })
  await button(phone, '关闭').click()
  const updating = phone.top.getByText('支付成功，正在更新订单')
  await updating.waitFor()
  // Two more replies still call the record payable. They must not bring the button back, since the
  // same amount would be paid twice.
  for (const _ of [1, 2]) await phone.page.waitForResponse(/qf_runtime_info/)
  expect(await choosePayment.count()).toBe(0)
  // The real replies now say that nothing is payable, which ends the update note.
  await phone.page.unroute(paymentInfoUrl)
  await updating.waitFor({ state: 'detached' })
  // The report was closed before. A new 关闭 button would mean that the same payment was reported a
  // second time.
  expect(await button(phone, '关闭').count()).toBe(0)
})

test('an open record reports a payment by another user, and its next amount can then be paid', async () => {
  const { phone, id } = await openUnpaid()
  let isNext = false
  // Replies stay unchanged until one says that nothing is payable. From then on isNext stays true
  // and a new amount with another actionId is due. In the previous test the actionId stayed the
  // same, and the app waited for the update instead of offering a payment.
  await phone.page.route('**/qf_runtime_info*', async (call) => {
    const response = await call.fetch()
    const { data } = await response.json()
    isNext ||= !data.payable
    await call.fulfill({ json: { code: 0, data: isNext ? { ...data, payable: true, actionId: 'sample' } : data } })
  })
  const paidAmount = phone.top.getByText('¥541.60')
  await phone.control('pay', { id })
  await paidAmount.waitFor()
  await button(phone, '关闭').click()
  await button(phone, '选择支付方式').click()
  await phone.page.getByRole('alertdialog').getByRole('button', { name: '再次支付' }).click()
  await phone.top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  await cashier(phone).getByRole('button', { name: '关闭' }).waitFor()
  await phone.page.goBack()
  // This payment may still be in progress; it isn't mistaken for the previous one.
  await button(phone, '选择支付方式').click()
  // The cashier was closed without a result, so the app asks about this open payment rather than
  // reporting the one that is already paid.
  await phone.page.getByRole('alertdialog').getByRole('button', { name: '没有付款，继续' }).click()
  await button(phone, '他人付').click()
  await phone.top.getByAltText('付款二维码').waitFor()
  await phone.control('pay', { id: 'sample' })
  await paidAmount.waitFor()
  await button(phone, '关闭').click()
  // The route still calls the action sample payable after it was paid. As the actionId has not
  // changed this time, the app has to wait and must not offer it again.
  await phone.top.getByText('支付成功，正在更新订单').waitFor()
  expect(await button(phone, '选择支付方式').count()).toBe(0)
})

test('a record whose next amount is due while the previous payment is still pending warns about paying twice', async () => {
  const { phone, id } = await openUnpaid()
  await button(phone, '选择支付方式').click()
  await phone.top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  await cashier(phone).getByRole('button', { name: '关闭' }).waitFor()
  await phone.page.route('**/qf_runtime_info*', (call) => call.fulfill({ json: { code: 0, data: { payable: true, actionId: 'sample' } } }))
  // The wait starts before going back, so that the reply with the next amount cannot be missed.
  // The app knows this amount before the first payment succeeds.
  const next = phone.page.waitForResponse(/qf_runtime_info/)
  await phone.page.goBack()
  await next
  // With this state the payment itself has succeeded, but the affair test below shows that the
  // record does not count as paid yet.
  await phone.control('pay', { id, state: 'Success' })
  // The state has to reach the app before the button is tapped, or the app would still take the
  // first payment for an open one and ask a different question.
  await phone.page.waitForResponse(
    async (response) => response.url().includes(paymentStateUrl) && (await response.json()).data === 'Success',
  )
  await button(phone, '选择支付方式').click()
  await phone.page.getByText('该单据刚支付过一笔，可能还在更新。确定要再支付一笔吗？').waitFor()
})

test.each(['选择支付方式', '立即支付'])("%s doesn't pay an amount that has changed since it was shown", async (buttonName) => {
  const { phone, id } = await openUnpaid()
  const { formData } = await callRecordFunction<RecordLoadReply>(phone, 'edit', { acture: 'dataUpdateFunctionShowFormDef', dataId: id })
  const table = formData!.formElements.find(({ rv }) => rv?.selectDatas)!
  const values: { un: string }[] = table.rv.selectDatas[0].formElements
  // Copies the first row of the table without its id and row number, so that it can be inserted as
  // a new row and raises the amount.
  const row = { formElements: values.filter(({ un }) => un !== 'id' && un !== 'row_no') }
  const rows = { insertDatas: [row], updateDatas: [], deleteDatas: [], selectDatas: [] }
  const formElements = [
    { un: 'id', sv: id, rv: id },
    { un: table.un, rv: rows },
  ]
  const saved = JSON.stringify({ version: formData!.version, formElements })
  // Saves the change behind the phone's back. The open page still shows the old amount when the
  // button is tapped.
  await callRecordFunction(phone, 'edit', { acture: 'dataUpdateFunctionSaveFormData', method: 'POST', formData: saved })
  await button(phone, buttonName).click()
  await waitForMessage(phone, '单据金额已有变化，请核对后再支付')
  await phone.top.getByText('911.60').first().waitFor()
  await button(phone, buttonName).click()
  // Only 选择支付方式 opens a sheet in between. The other button leads straight to the cashier.
  if (buttonName === '选择支付方式') await phone.top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  await cashier(phone).getByText('911.60').waitFor()
})

test('the second of two payments of a record becomes available only after the first', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // The route below looks up the state at each request, so changing an entry here changes the
  // later replies.
  const paymentStates: Record<string, string> = { payment_plugin1: 'noneToPay', payment_plugin2: 'noneToPay', hidden: 'noneToPay' }
  await page.route(/dataShowFunctionFormDef/, async (call) => {
    const response = await call.fetch()
    const json = await response.json()
    const elements: { uniqueName: string }[] = json.data.formDefinition.formElements
    // The element after the deposit serves as a template. The deposit is replaced by two copies of
    // it, so payment_plugin1 and the balance become hidden, payment_plugin1 and the balance, in
    // this order.
    const deposit = elements.findIndex(({ uniqueName }) => uniqueName === 'payment_plugin1')
    const balance = elements[deposit + 1]!
    // A user who sees only some of the payments doesn't pay a hidden one instead.
    elements.splice(deposit, 1, { ...balance, uniqueName: 'hidden' }, { ...balance, uniqueName: 'payment_plugin1' })
    await call.fulfill({ response, json })
  })
  await page.route(/to_pay\/info/, (call) => {
    const un = new URL(call.request().url()).searchParams.get('uniqueName')!
    return call.fulfill({ json: { code: 0, data: { code: paymentStates[un], msg: '' } } })
  })
  // The state of the first payment is held back while that of the second arrives. The second must
  // not be offered until the first is known.
  const release = await holdRequests(phone, /to_pay\/info.*payment_plugin1/)
  const balanceLoaded = page.waitForResponse(/to_pay\/info.*payment_plugin2/)
  await openRecord(phone, 'showcase', 'everything-show')
  await balanceLoaded
  await button(phone, '选择支付方式').waitFor()
  expect(await button(phone, '立即支付').count()).toBe(0)
  release()

  // The ampersand ends the name, so payment_plugin1 would not match a longer name that starts with
  // it.
  const payPage = (un: string) => top.locator(`iframe[src*="uniqueName=${un}&"]`)
  await button(phone, '立即支付').click()
  await payPage('payment_plugin1').waitFor()
  // The deposit now counts as paid, so after the return to the record the same button has to lead
  // to the second payment.
  paymentStates.payment_plugin1 = 'completed'
  await page.goBack()
  // Only one cashier page was open.
  await top.getByText('已支付', { exact: true }).waitFor()
  await button(phone, '立即支付').click()
  await page.getByRole('alertdialog').getByRole('button', { name: '再次支付' }).click()
  await payPage('payment_plugin2').waitFor()
})

test("after 下一条, a late response about the previous record's payment doesn't hide the payment buttons", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const { aaData } = await callRecordFunction<Required<ListReply>>(phone, 'list', { acture: 'getFormDataList', pageSize: 1, pageNum: 1 })
  const { id } = aaData[0]!
  // Matches only requests for the first record, so the next record gets its real replies.
  const paymentInfo = new RegExp(`to_pay/info.*${id}|${id}/qf_runtime_info`)
  // If the app applied these replies to the next record, both payment buttons would disappear
  // there.
  await page.route(paymentInfo, (call) => call.fulfill({ json: { code: 0, data: { code: 'completed', payable: false } } }))
  const release = await holdRequests(phone, paymentInfo)
  const everything = { bizId: 'showcase', pageId: 'everything-page', menuId: 'everything-menu', functionId: 'everything-list' }
  await phone.open('/pages/enterprise/form-list/index', everything)
  const requestsSent = Promise.all([page.waitForRequest(/to_pay\/info/), page.waitForRequest(/qf_runtime_info/)])
  await button(phone, '打开').first().click()
  // Both requests must be on their way before the user moves on, otherwise there would be no late
  // reply to test.
  await requestsSent
  await top.getByText('下一条').click()
  const payButtons = top.getByRole('button', { name: /^(立即支付|选择支付方式)$/ })
  await expect.poll(() => payButtons.count()).toBe(2)

  const responses = Promise.all(['to_pay', 'qf_runtime_info'].map((name) => page.waitForResponse(new RegExp(name))))
  release()
  for (const response of await responses) await response.finished()
  // The replies have arrived, but the page may not have drawn their effect yet. Without waiting
  // for a frame, the count could be right only because it was taken too early.
  await page.evaluate(() => new Promise(requestAnimationFrame))
  expect(await payButtons.count()).toBe(2)
})

test('收款二维码 shows an error if the platform returns no short link', async () => {
  const phone = await openPhone({ as: '李敏' })
  // The call succeeds but carries no data, so the app has to check the content and not only the
  // code.
  await phone.page.route(/payment\/shorturl/, (call) => call.fulfill({ json: { code: 0, data: null } }))
  await openRecord(phone, 'showcase', 'everything-show')
  await phone.top.getByText('短码生成错误！').waitFor()
})

test("an affair can be submitted only after its payment is confirmed, and a changed amount isn't paid unseen", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { id: affair } = await phone.control<{ id: string }>('startAffair', { as: '李敏', flow: '设备维修' })
  // Completes two steps, so that 验收付款 becomes the open task.
  for (const _ of ['安排维修', '维修']) await phone.control('affair', { affair })
  const office = (fn: string) => ({ as: '李敏', systemid: 'velomirask', path: `/bizs/run_office/functions/equipment-${fn}/excuter` })
  const { aaData } = await phone.control<Required<ListReply>>('act', {
    ...office('list'),
    acture: 'getFormDataList',
    pageSize: 1,
    pageNum: 1,
  })
  const { id } = aaData[0]!
  // Changes the cost from outside the phone. The current version is loaded first, because the save
  // has to send it along.
  const setCost = async (sum: string) => {
    const edit = { ...office('correct'), dataId: id }
    const { formData } = await phone.control<RecordLoadReply>('act', { ...edit, acture: 'dataUpdateFunctionShowFormDef' })
    const formElements = [
      { un: 'id', sv: id, rv: id },
      { un: 'number1', sv: sum, rv: sum },
    ]
    const saved = JSON.stringify({ version: formData!.version, formElements })
    await phone.control('act', { ...edit, acture: 'dataUpdateFunctionSaveFormData', method: 'POST', formData: saved })
  }
  await setCost('420')
  await phone.open('/pages/enterprise/affair/index')
  const todo = phone.top.getByRole('article').filter({ hasText: '验收付款' }).getByRole('button').first()
  // An approver only views the record, although the step may edit it: no payment yet.
  await phone.page.route(/dataDoneFunctionShowBpmDef/, async (call) => {
    const response = await call.fetch()
    const json = await response.json()
    json.data.nextNodeInfo.currentNodeType = 2
    json.data.formInfoVo.function.handlerName = 'BizFunction-form-BizFormDataUpdateFunctionHandlerImpl'
    await call.fulfill({ response, json })
  }, { times: 1 }) // prettier-ignore
  let paymentRequests = 0
  // Counts the requests for payment information. The 批准 button shows that the step has loaded
  // before the count is checked.
  phone.page.on('request', (call) => (paymentRequests += Number(call.url().includes('qf_runtime_info'))))
  await todo.click()
  await button(phone, '批准').waitFor()
  expect(paymentRequests).toBe(0)
  await phone.page.goBack()
  // The changed reply was used once, so the step now opens with its real definition and offers the
  // payment.
  await todo.click()
  const payButton = button(phone, '支付')
  await payButton.waitFor()

  await setCost('640')
  await payButton.click()
  await waitForMessage(phone, '单据金额已有变化，请核对后再支付')
  await phone.top.getByText('640').first().waitFor()

  await payButton.click()
  await phone.top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  await cashier(phone).getByRole('button', { name: '关闭' }).waitFor()
  await phone.page.goBack()
  await phone.top.getByText('如已付款，正在确认支付结果').waitFor()
  const submit = async () => {
    await button(phone, '提交').click()
    await button(phone, '确定').click()
  }
  // The payment was not made, so the submission is refused. The sheet with 确定 stays open behind
  // the message, which is why the later attempts press only that button.
  await submit()
  const errorMessage = phone.page.getByText('费用尚未支付，请先支付\n如已付款，单据可能还在更新，请稍后再提交')
  await errorMessage.waitFor()
  await button(phone, '取消').click()

  // The app reports this payment as successful, yet the submission must still fail until the
  // record itself counts as paid.
  await phone.control('pay', { id, state: 'Success' })
  await phone.top.getByText('¥640').waitFor()
  await button(phone, '关闭').click()
  await button(phone, '确定').click()
  await errorMessage.waitFor()
  await button(phone, '取消').click()
  // Without a state the payment is completed in full, and the same submission is then accepted.
  await phone.control('pay', { id })
  await button(phone, '确定').click()
  await phone.page.getByText('操作成功：是否需要继续处理下一条待办事项？').waitFor()
})
