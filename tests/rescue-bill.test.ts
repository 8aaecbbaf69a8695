/*
 * Covers the bill that closes a rescue task, from its arithmetic to the payment by the customer.
 * The Bill tests pass in their own price function, so they decide when and in which order
 * responses arrive. The page tests create a task through phone.control, and a submit succeeds only
 * after a photo has been added and its upload has finished. Faults and held requests then create
 * late prices, lost responses and changes during a submit. The task id ties the steps together,
 * because the payment is addressed by an id built from it.
 */
import { expect, test } from 'vitest'
import { rescuer } from '../src/components/rescue/roles'
import { Bill, discountOf, lineOf, roundInput, type PricingRequest } from '../src/pages/rescue/upkeep/bill'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, waitForUpload, waitForMessage } from './steps'

const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPj/HwADAgH/5ncoXwAAAABJRU5ErkJggg==', 'base64')

/**
 * The price 0.1 is chosen for its rounding error: in floating point, 3 * 0.1 gives
 * 0.30000000000000004, while the bill must show 0.3.
 */
const tyre = { skuId: 'g1', skuName: '轮胎', skuType: 'GOODS', stock: 9, amount: 0.1 } as const
// An entry is either a single item or a package, and both must end up in the same line format. A
// package without a price counts as 0, so its subtotal is 0 and not NaN.
test.each([
  ['a single item', { single: { ...tyre, number: 3, skuPic: 'p' } }, ['g1', '轮胎', 3, 0.1, 0.3, 'p']],
  ['a package', { mealItemId: 'm1', mealItemName: '搭电套餐', mealItemAmount: 180, number: 2 }, ['m1', '搭电套餐', 2, 180, 360, '']],
  ['a package without a price', { mealItemId: 'm2', mealItemName: '换胎套餐', number: 2 }, ['m2', '换胎套餐', 2, 0, 0, '']],
])('lineOf returns the quantity and the subtotal of %s', (_, entry, [skuId, skuName, sellQuantity, unitPrice, subTotal, image]) =>
  expect(lineOf(entry)).toEqual({ skuId, skuName, sellQuantity, unitPrice, subTotal, image }),
)

// The second argument is the number of decimals. Negative input becomes '0', a superfluous leading
// zero is dropped, a missing one is added, and 1.999 is rounded up to '2' without trailing zeros.
test.each([
  ['', ''],
  ['-5', '0'],
  ['-', '0'],
  ['050.5', '50.5'],
  ['.5', '0.5'],
  ['1.999', '2'],
])('roundInput("%s", 2) returns "%s"', (typed, rounded) => expect(roundInput(typed, 2)).toBe(rounded))

test('discountOf has no rounding errors, and is negative if more than the total was received', () => {
  // Plain subtraction would give 0.19999999999999998.
  expect(discountOf(0.3, 0.1)).toBe(0.2)
  // A total that is not known yet counts as 0, so receiving 5 gives -5.
  expect(discountOf(undefined, 5)).toBe(-5)
})

test('a bill uses only the latest prices, and waitForPrices waits until they belong to the current input', async () => {
  // Collects each call of the price function in order. The test answers them by index, in any
  // order it likes.
  const requests: { fee: number; respond: () => void; fail: () => void }[] = []
  // The total simply repeats the fee, so a total tells which request it came from.
  const fetchPrices = ({ otherFee: fee }: PricingRequest) =>
    new Promise<{ totalExpenses: number }>((done, fail) => requests.push({ fee, respond: () => done({ totalExpenses: fee }), fail }))
  const bill = new Bill(fetchPrices)
  // An empty bill needs no prices. A request here would stay unanswered, and the await would hang.
  expect(await bill.waitForPrices()).toBe(true)

  bill.form.otherPrice = '10'
  void bill.price()
  bill.form.otherPrice = '20'
  // The running request is for 10, but the form now says 20, so a second request must start.
  const hasPrices = bill.waitForPrices()
  requests[1]!.respond()
  expect(await hasPrices).toBe(true)
  // The answer for 10 arrives after the one for 20 and must be dropped, or the total would fall
  // back to 10.
  requests[0]!.respond()
  // Gives the late answer a chance to be processed before the bill is checked.
  await Promise.resolve()
  expect(bill.record).toMatchObject({ otherPrice: 20, totalPrice: 20, paymentPrice: 20, discountPrice: 0 })

  bill.form.otherPrice = '30'
  const failed = bill.price()
  requests[2]!.fail()
  expect(await failed).toBe(false)
  // After a failure the last known total stays visible, but it is marked as outdated because it
  // does not belong to 30.
  expect(bill).toMatchObject({ totalPrice: 20, isOutdated: true })
  const hasNewPrices = bill.waitForPrices()
  // The input changes while the request for 30 is running. Its answer is of no use then, so
  // waitForPrices must ask once more, for 40, before it returns true.
  bill.form.otherPrice = '40'
  requests[3]!.respond()
  // The fifth request starts only after the fourth answer has been processed, so its entry does
  // not exist at once.
  await expect.poll(() => requests.length).toBe(5)
  requests[4]!.respond()
  expect(await hasNewPrices).toBe(true)
  expect(bill).toMatchObject({ totalPrice: 40, isOutdated: false })

  // The form is unchanged, yet the prices must be fetched again, which makes this the sixth
  // request.
  bill.invalidatePrices()
  void bill.waitForPrices()
  expect(requests.length).toBe(6)
})

test('selected items are listed before their prices have loaded, and waitForPrices returns false if the prices cannot be loaded', async () => {
  const bill = new Bill(() => Promise.reject(new Error()))
  bill.choose([{ single: { ...tyre, number: 3 } }, { mealItemId: 'm1', mealItemName: '换胎套餐', number: 2, mealSkuInfos: [tyre] }])
  // The expected subtotals are 0.3 and 0.2. The tyre inside the package has the quantity 2,
  // because the package was chosen twice.
  const [three, two] = [3, 2].map((num) => ({ name: '轮胎', num, unitPrice: 0.1, totalPrice: num / 10 }))
  // choose() starts the pricing itself; the test has not called price().
  expect(bill.isPricing).toBe(true)
  expect(bill.items).toMatchObject([{ skuExpensesDetail: three }, { skuExpensesDetail: { name: '换胎套餐' }, expensesDetail: [two] }])
  expect(await bill.waitForPrices()).toBe(false)
  // The failure removes no items, so the user can try again without choosing them anew.
  expect(bill).toMatchObject({ isPricing: false, isOutdated: true, items: [{}, {}] })
})

/**
 * Leaves the phone on the bill of the new task and returns the task id, which callers need to pay
 * or cancel it.
 */
async function openBill(phone: Phone): Promise<string> {
  const id = await phone.control<string>('rescueTask', { as: '李敏', status: 'ARRAVIED' })
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await phone.top.getByRole('tab', { name: '进行中' }).click()
  await button(phone, '完成').first().click()
  return id
}
/**
 * Returns once the file is chosen. The upload goes on after that, so callers that want to submit
 * must also call waitForUpload.
 */
async function addPhoto({ page, top }: Phone): Promise<void> {
  const chooser = page.waitForEvent('filechooser')
  await top.getByText('选择照片/拍照').click()
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: picture })
}

test('a rescue task is completed with the displayed total, despite late prices and a lost response', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const id = await openBill(phone)
  await addPhoto(phone)
  await waitForUpload(phone)
  await button(phone, '添加救援项目').click()
  await top.getByRole('checkbox').first().click()
  await button(phone, '确定').click()
  await top.getByRole('cell', { name: '标准拖车套餐' }).waitFor()
  await top.getByLabel('作业总里程(km)').fill('10')
  await phone.control('fault', { path: 'getExpensesBySkuList', delay: 1500 })
  // Moving the focus out of the mileage field triggers the first price request, which is delayed.
  // The wait for it starts in the same step, so it can't be missed.
  const [olderRequest] = await Promise.all([page.waitForRequest(/getExpensesBySkuList/), top.getByLabel('其他费用').focus()])
  await top.getByLabel('其他费用').fill('20')
  await button(phone, '完成').click()
  const confirm = page.getByRole('button', { name: '确认', exact: true })
  await confirm.waitFor()
  await page.getByRole('dialog').getByText('合计 ¥260').waitFor()
  // Lets the older response arrive while the dialog is open, because that is when it could replace
  // the displayed total.
  await olderRequest.response()
  await phone.control('fault', { path: 'finish_task/{0}', break: 'before' })
  await confirm.click()
  await waitForMessage(phone, '请求出错！')
  // This time the server completes the task and the response is lost. The app must find that out,
  // as the next step expects the button 收款 and no error.
  await phone.control('fault', { path: 'finish_task/{0}', break: 'after' })
  await button(phone, '完成').click()
  await confirm.click()

  await button(phone, '收款').click()
  await top.getByRole('img', { name: '收款码' }).waitFor()
  // The customer has not paid yet.
  await page.goBack()
  await phone.control('pay', { id: `trade-${id}` })
  await top.getByText(/^已收款\s*¥260$/).waitFor()
})

test('after a reload, a restored bill can be submitted, and the rescue task is then shown as completed', async () => {
  const phone = await openPhone({ as: '李敏' })
  const id = await phone.control<string>('rescueTask', { as: '李敏', status: 'ARRAVIED' })
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await phone.open('/pages/rescue/index/index', { id })
  await button(phone, '完成').click()
  await addPhoto(phone)
  await waitForUpload(phone)
  await phone.page.reload()
  // Nothing is chosen again after the reload, so this photo must come from the restored bill.
  await waitForUpload(phone)
  await button(phone, '完成').click()
  await phone.page.getByRole('button', { name: '确认', exact: true }).click()
  await phone.top.getByText('已完成', { exact: true }).first().waitFor()
})

test('a bill cannot be submitted before its photos are uploaded, or while its task is cancelled', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const id = await openBill(phone)
  // The promise runs its callback at once, so the variable holds the real function before it is
  // called below.
  let releaseWorker = () => {}
  const workerReleased = new Promise<void>((done) => (releaseWorker = done))
  // Keeps the worker script from loading, which holds the photo in the state 上传中 for as long as
  // the test needs.
  await page.context().route(/photo-worker/, (route) => workerReleased.then(() => route.continue()))
  await addPhoto(phone)
  await top.getByText('上传中').waitFor()
  await button(phone, '完成').click()
  // Both the tile and the toast say so.
  await expect.poll(() => page.getByText('上传中', { exact: true }).count()).toBe(2)
  releaseWorker()
  await waitForUpload(phone)

  await button(phone, '完成').click()
  await page.getByRole('button', { name: '确认', exact: true }).waitFor()
  // The task is cancelled while the confirmation is open. The button for the return must appear
  // without any action by the user.
  await phone.control('rescueChange', { id, does: 'cancel' })
  await button(phone, '任务已取消，返回').waitFor()
  // Restoring the task must make the bill usable again, which the next two steps check.
  await phone.control('rescueChange', { id, does: 'restore' })
  await button(phone, '完成').click()
  await page.getByRole('button', { name: '确认', exact: true }).waitFor()
  await phone.control('rescueChange', { id, does: 'cancel' })
  await button(phone, '任务已取消，返回').click()
  await top.getByText('已取消', { exact: true }).first().waitFor()
})

test("a bill can't be changed during its submit, and shows a payment when the user returns to the app", async () => {
  const phone = await openPhone({ as: '李敏' })
  const id = await openBill(phone)
  await addPhoto(phone)
  await waitForUpload(phone)
  const releasePrices = await holdRequests(phone, /getExpensesBySkuList/)
  await phone.top.getByLabel('其他费用').fill('10')
  await button(phone, '完成').click()
  // With force, Playwright skips its checks and taps even if the button is disabled or covered.
  // The tap must have no effect, as the submit is already waiting for prices.
  await phone.top.getByText('添加救援项目').click({ force: true })
  releasePrices()
  const releaseFinish = await holdRequests(phone, /finish_task/)
  await phone.page.getByRole('button', { name: '确认', exact: true }).click()
  await phone.page.goBack()
  await button(phone, '完成').click()
  // Typed while the submit is still held. The later check for ¥10 shows that this 20 did not reach
  // the bill.
  await phone.top.getByLabel('其他费用').fill('20')
  releaseFinish()
  await button(phone, '任务已完成，返回').click()
  await phone.top
    .getByText(/^待收款/)
    .first()
    .waitFor()
  await phone.top.getByText('¥10', { exact: true }).first().waitFor()
  await phone.control('pay', { id: `trade-${id}` })
  // The payment happened elsewhere, so the page learns of it through the event that stands for the
  // user's return.
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await phone.top
    .getByText(/^已收款/)
    .first()
    .waitFor()
})

test('a bill that is refused because prices have changed shows the new total', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openBill(phone)
  await addPhoto(phone)
  await waitForUpload(phone)
  await top.getByLabel('其他费用').fill('10')
  await button(phone, '完成').click()
  const confirm = page.getByRole('button', { name: '确认', exact: true })
  await confirm.waitFor()
  // Set up after the dialog has opened with the old total of 10. Any earlier, the new price would
  // already be part of what the user confirms.
  await phone.control('fault', { path: 'finish_task/{0}', code: 500, msg: '费用已更新，请核对后重新提交' })
  // Answers in the browser, without the server, and raises the total from 10 to 12.
  await page.route(/getExpensesBySkuList/, (call) =>
    call.fulfill({ json: { code: 0, data: { totalExpenses: 12, skuExpensesDetails: [] } } }),
  )
  await confirm.click()
  await waitForMessage(phone, '费用已更新，请核对后重新提交')
  // The new total arrives with a separate request after the message, so the field is polled.
  await expect.poll(() => top.getByLabel('合计金额(元)').inputValue()).toBe('12')
})
