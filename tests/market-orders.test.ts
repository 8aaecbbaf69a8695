/*
 * Plays the buyer of market orders in a real browser, from purchase and payment to settlement,
 * refusal, evaluation and cancellation. The provider's part and the lost connections come from
 * phone.control, which acts on the server behind the page's back. Page content is looked up in
 * phone.top, dialogs in phone.page. Most steps wait for a text or message before the next one,
 * because the pages reload their data after each change.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { clickInDialog, button, holdRequests, waitForMessage, waitForMessageGone } from './steps'

test('each stage of an order is settled only once despite lost connections, and then the order is completed', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Replaces the imported button within this test, which would need the phone as its first
  // argument.
  const button = (name: string) => phone.top.getByRole('button', { name, exact: true })
  // The same text can occur several times on a page, and waiting on a locator with several matches
  // would fail without first().
  const waitForText = (text: string) => phone.top.getByText(text, { exact: true }).first().waitFor()
  // A locator is evaluated anew at each use, so this one still finds the order after the list has
  // been redrawn.
  const card = phone.top.getByRole('button', { name: /^小规模纳税人代理记账/ }).first()
  /** The buttons are busy while the order is reloaded. */
  const enabledButton = (name: string) => button(name).and(phone.page.locator(':not([aria-busy])'))
  const pay = async () => {
    // The second tap must not start another payment. Two payment frames would make the next line
    // fail, because a frame locator accepts a single match.
    await enabledButton('支付').dblclick()
    await phone.top.frameLocator('iframe').getByRole('button', { name: '立即支付' }).click()
    await waitForText('乙方待提交成果')
  }
  /** Submits the provider's results; the buyer finds them in the list and in the reopened order. */
  const submitResults = async () => {
    // The id is read from the page on top, so this has to happen before the return to the list.
    const [{ stage }] = await phone.control<[{ stage: string }]>('submitStage', { id: await readOrderId() })
    await button('返回').click()
    await card.getByText('待结算').click()
    await waitForText('甲方待确认结算')
    // The path names the stage just submitted, so that a fault can be set for the confirmation of
    // exactly these results.
    return `/market/portal/biz/confirm/${stage}`
  }
  // The import runs in the browser and gets the module instance that the app itself uses, so the
  // stack is the live one. It works while the order is the topmost page.
  const readOrderId = () => phone.page.evaluate<string>(`import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).query.id)`)
  const confirmSettlement = async () => {
    await enabledButton('确认结算').click()
    await phone.page.getByRole('dialog').getByText('确认', { exact: true }).click()
  }

  // The list is opened before the purchase and stays below the later pages, so returning to it
  // shows whether it takes up the new state of the order.
  await phone.open('/pages/market/order/my-order/index')
  await card.waitFor()
  await phone.open('/pages/market/product-detail/index', { id: 'ms1' })
  await button('立即购买').click()
  await phone.page.getByRole('checkbox').first().click()
  await phone.page.getByRole('button', { name: '确认', exact: true }).dblclick()
  await waitForText('299.00')
  // The second amount is 40% of the total: 299.00 × 0.4 = 119.60.
  await phone.top.getByText('119.60', { exact: true }).waitFor()
  const id = await readOrderId()
  // One return leaves the order and one the product, which leads back to the list. The order is
  // then opened again by its id alone.
  await button('返回').click()
  await button('返回').click()
  await phone.open('/pages/market/order/order-detail/index', { id })
  await pay()

  const first = await submitResults()
  // With 'after', the server has already settled the stage when the connection breaks. The page
  // has to find that out and go on to the evaluation without an error.
  await phone.control('fault', { path: first, break: 'after' })
  await confirmSettlement()
  await waitForText('您对本次的服务质量评价如何？')
  await button('确定').click()
  await waitForText('第二阶段')
  await waitForText('甲方待支付')
  await pay()

  await submitResults()
  // Some servers send the file extension separately.
  await phone.page.route('**/market/file/info/list*', async (call) => {
    // The real response is fetched, and its first file is passed on with name and extension in
    // separate fields. The page must join them to '阶段成果.docx'.
    const { data } = await (await call.fetch()).json()
    await call.fulfill({ json: { code: 0, data: [{ ...data[0], fileOriginalName: '阶段成果', fileExtName: 'docx' }] } })
  })
  await phone.top.getByText(/^乙方向您发来第二阶段/).click()
  await waitForText('本阶段工作已完成，请验收。')
  // Waiting for the download has to begin before the click, or a fast download would be missed.
  const [file] = await Promise.all([phone.page.waitForEvent('download'), button('阶段成果').click()])
  expect(file.suggestedFilename()).toBe('阶段成果.docx')
  await button('关闭').click()
  // The first tap opens the form, the second is turned down for lack of a reason, and the third
  // sends the refusal.
  await button('拒绝结算').click()
  await waitForText('拒绝原因')
  await button('拒绝结算').click()
  await waitForText('请填写原因')
  await phone.top.getByRole('textbox').fill('缺少十二月的凭证')
  await button('拒绝结算').click()
  await waitForText('甲方拒绝第二阶段结算')

  const second = await submitResults()
  // With 'before', the request doesn't take effect, so the page reports an error and the same
  // settlement can be repeated.
  await phone.control('fault', { path: second, break: 'before' })
  await confirmSettlement()
  await waitForMessage(phone, '发生错误，请重试')
  await confirmSettlement()
  await waitForText('您对本次的服务质量评价如何？')
  // Leaving without an evaluation doesn't undo the settlement.
  await button('返回').click()
  await waitForText('已结算')
  await expect.poll(() => button('确认结算').count()).toBe(0)
  // A stage settled twice would add another line here, so the exact list proves one settlement for
  // each stage, in order.
  expect(await phone.top.getByText(/^甲方确认第.阶段结算$/).allTextContents()).toEqual(['甲方确认第一阶段结算', '甲方确认第二阶段结算'])
  await button('返回').click()
  await card.getByText('已完成').waitFor()
})

test('if the provider has submitted new results meanwhile, settling or refusing a stage only shows a message', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const [{ stage: stageId }] = await phone.control<[{ stage: string }]>('submitStage')
  // Cutting off the last hyphen and its digits turns a stage id such as 'x-2' into the order id
  // 'x'.
  const id = stageId.replace(/-\d+$/, '')
  /** Refuses the stage on another phone of the buyer, and submits new results as the provider. */
  const resubmitWork = async () => {
    // The refusal has to come before the new submission. Each call adds one refusal to the order,
    // which gives the counts 1 and 2 below.
    await phone.control('act', { as: '李敏', method: 'POST', path: '/market/portal/biz/reject', stageId, rejectReason: '缺少凭证' })
    await phone.control('submitStage', { id })
  }
  const changedMessage = '阶段成果已有变化，请在订单中核对后再处理'
  const refusals = top.getByText(/^甲方拒绝第.阶段结算$/)
  const confirm = () => page.getByRole('dialog').getByText('确认', { exact: true }).click()
  await phone.open('/pages/market/order/order-detail/index', { id })
  await button(phone, '确认结算').click()
  // The dialog must be open before the results change, so that the buyer confirms something
  // already outdated.
  await page.getByRole('dialog').getByText('确认', { exact: true }).waitFor()
  await resubmitWork()
  await confirm()
  await waitForMessage(phone, changedMessage)
  await expect.poll(() => refusals.count()).toBe(1)
  // Without this wait, the check after the second attempt could be met by the message still
  // showing from the first.
  await waitForMessageGone(phone, changedMessage)

  await button(phone, '拒绝结算').click()
  await top.getByRole('textbox').fill('金额不对')
  await resubmitWork()
  await button(phone, '拒绝结算').click()
  await waitForMessage(phone, changedMessage)
  // A reason has been typed but not sent, so leaving the form asks for a confirmation.
  await page.goBack()
  await clickInDialog(phone, '离开')
  await expect.poll(() => refusals.count()).toBe(2)
  // The order now shows the latest results, so the settlement goes through.
  await button(phone, '确认结算').click()
  await confirm()
  await top.getByText('您对本次的服务质量评价如何？').waitFor()
})

test('after a reload, a refusal of a settlement can still be submitted, and removes 确认结算 from the order', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/pages/market/order/my-order/index' })
  const { page, top } = phone
  await top.getByText('设备联网与数据采集').first().click()
  await button(phone, '拒绝结算').click()
  await top.getByRole('textbox').fill('缺少凭证')
  await page.reload()
  // The typed reason has to survive the reload. Polling gives the page time to load and restore
  // it.
  await expect.poll(() => top.getByRole('textbox').inputValue()).toBe('缺少凭证')
  await button(phone, '拒绝结算').click()
  await top.getByText('订单明细').waitFor()
  await expect.poll(() => button(phone, '确认结算').count()).toBe(0)
})

test('a repeated evaluation starts with the content of the previous evaluation, and replaces it only after a confirmation', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/pages/market/order/my-order/index' })
  const { page, top } = phone
  await top.getByText('设备联网与数据采集').first().click()
  await button(phone, '确认结算').click()
  await page.getByRole('dialog').getByText('确认', { exact: true }).click()
  await top.getByText('您对本次的服务质量评价如何？').waitFor()
  // Skips the evaluation that follows the settlement, to reach the earlier stage through 去评价
  // instead.
  await page.goBack()
  await top.getByText('订单明细').click()
  await button(phone, '去评价').click()
  await page.getByRole('button', { name: '现场勘察 已评价' }).click()
  const comment = top.getByRole('textbox')
  expect(await comment.inputValue()).toBe('工程师到场准时，勘察很细致。')
  await top.getByText('照片(1/9)').waitFor()
  await comment.fill('勘察很细致，报告也很清楚。')
  await button(phone, '确定').click()
  // The comment and the photo are carried over but the scores are not, so they have to be chosen
  // again before anything is sent.
  await waitForMessage(phone, '请选择三项评分')
  for (const score of await top.getByRole('radio', { name: '满意' }).all()) await score.click()
  await button(phone, '确定').click()
  await page.getByText('该阶段已评价，提交后将替换原来的评价，确认提交？').waitFor()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await top.getByText('勘察很细致，报告也很清楚。').waitFor()
})

test('after a lost response, cancelling an order is reported as done only if the server has received the request', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/market/product-detail/index', { id: 'ms1' })
  await button(phone, '立即购买').click()
  await phone.page.getByRole('checkbox').first().click()
  await phone.page.getByRole('button', { name: '确认', exact: true }).click()
  const cancel = async () => {
    await button(phone, '取消订单').click()
    await phone.page.getByRole('dialog').getByText('确认', { exact: true }).click()
  }
  // The fault is set with the path template, including the literal {0}, whereas holdRequests below
  // matches the real address with a wildcard.
  const path = '/order/operation/cancel/order/{0}'
  await phone.control('fault', { path, break: 'before' })
  await cancel()
  await waitForMessage(phone, '发生错误，请重试')
  // The result is reported even after the order was closed.
  await phone.control('fault', { path, break: 'after' })
  const release = await holdRequests(phone, '**/cancel/order/*')
  await cancel()
  // Only the tapped button is busy, so the order can still be closed while the request is held.
  await expect.poll(() => phone.top.locator('button[aria-busy]').allInnerTexts()).toEqual(['取消订单'])
  await button(phone, '返回').click()
  await phone.open('/pages/market/order/my-order/search')
  let requestCount = 0
  // Counting starts just before the release, so the requests of earlier pages don't count, only
  // those set off by the result.
  phone.page.on('request', (call) => void (requestCount += Number(call.url().includes('/order/list'))))
  release()
  await waitForMessage(phone, '操作成功')
  // A search page without a search text loads nothing.
  expect(requestCount).toBe(0)
  await phone.open('/pages/market/order/my-order/index')
  // nth(1) asks for a second match, so a single 已取消 on the page is not enough.
  await phone.top.getByText('已取消').nth(1).waitFor()
})
