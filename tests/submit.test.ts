// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ApiError } from '../src/http/envelope'
import { closeDialog, notices } from '../src/shell/notices'
import type { Page } from '../src/shell/page'
import { pages } from '../src/shell/pages'
import { ifUnchanged } from '../src/submit/if-unchanged'
import { mergeChanges } from '../src/submit/merge-changes'
import { submitOnce } from '../src/submit/submit-once'
import { forgetPendingSubmits } from '../src/submit/pending-submits'

/**
 * Gives each route just enough for the page table: empty settings and a loader that resolves to an
 * empty component, so pages can open without real views.
 */
const row = (path: string) => ({ path, meta: {}, window: {}, load: async () => ({ default: {} }) })
pages.register(['/home', '/form', '/other'].map(row))

/**
 * The request fails without an answer from the server, so the submitting code can't know whether
 * the data was stored.
 */
const loseResponse = () => Promise.reject(new ApiError({ errMsg: 'request:fail' }, true))
/**
 * Here the server has answered with a code and a message, so the outcome of this attempt is known.
 */
const refuse = () => Promise.reject(new ApiError({ code: 500, msg: '库存不足' }))
/**
 * Lists the stack from the bottom to the top. The routes have no leading slash: the page opened as
 * '/form' appears as 'form'.
 */
const routes = () => pages.stack.map(({ route }) => route)

let page: Page
// The toast, the remembered submits and the page stack live in modules and outlast a test. Without
// this reset, a lost response in one test could make the next one ask for a confirmation.
beforeEach(async () => {
  notices.toast = undefined
  forgetPendingSubmits()
  await pages.relaunch('/home')
  await pages.open('/form')
  page = pages.stack.at(-1)!
})

/** Work that the test resolves or rejects. */
function createPendingWork() {
  // The Promise constructor runs its callback at once, so the real functions have replaced these
  // placeholders before the return statement copies them out of `end`.
  let end = { resolve: (_: unknown) => {}, reject: (_: unknown) => {} }
  const answer = new Promise((resolve, reject) => (end = { resolve, reject }))
  return { ...end, work: vi.fn(() => answer) }
}

test("a submit can't be repeated while it is pending, and closes its page after the success", async () => {
  const { work, resolve } = createPendingWork()
  const submission = submitOnce(page, work, '提交成功')
  // The first submit is still pending, so a second one returns false without calling `work`. It
  // stays silent without `about`, and shows the notice with it.
  expect([await submitOnce(page, work), notices.toast]).toEqual([false, undefined])
  expect([await submitOnce(page, work, { about: 'cancel' }), notices.toast?.title]).toEqual([false, '正在提交，请稍候'])
  resolve(undefined)
  expect(await submission).toBe(true)
  expect([work.mock.calls.length, notices.toast?.title, routes()]).toEqual([1, '提交成功', ['home']])
})

test('if the user leaves during a submit, a message shows the success, but a refusal reopens the page', async () => {
  for (const [isRefused, stack, text] of [
    [false, ['home', 'other'], '提交成功'],
    [true, ['home', 'other', 'form'], '库存不足'],
  ] as const) {
    // The first case leaves 'other' on the stack, so each case builds home and form again and
    // takes the new page object.
    await pages.relaunch('/home')
    await pages.open('/form')
    page = pages.stack.at(-1)!
    const closeSpy = vi.spyOn(page, 'close')
    const { work, resolve, reject } = createPendingWork()
    const submission = submitOnce(page, work, '提交成功')
    pages.back('key')
    await pages.open('/other')
    // Going back must not call `close` by itself; otherwise the count below couldn't show that the
    // call comes from the finished submit.
    expect(closeSpy).not.toHaveBeenCalled()
    if (isRefused) reject(new ApiError({ code: 500, msg: '库存不足' }))
    else resolve(undefined)
    await submission
    expect([routes(), notices.toast?.title]).toEqual([stack, text])
    // After the success, `close` runs for a page that has already left the stack, and 'other' must
    // stay where it is. After the refusal the page is needed again, so nothing closes it.
    expect(closeSpy).toHaveBeenCalledTimes(isRefused ? 0 : 1)
    await vi.waitFor(() => expect(pages.mounted).toHaveLength(stack.length))
  }
})

test('if the user leaves the page and then declines to submit again, the page reopens', async () => {
  await submitOnce(page, loseResponse)
  const submission = submitOnce(page, loseResponse)
  // The first attempt had no answer, so the second one waits for a confirmation. The user has
  // already left when it is declined, and the form must return to the stack.
  pages.back('key')
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(false)
  expect([await submission, routes()]).toEqual([false, ['home', 'form']])
})

test("after a lost response, submitOnce submits again only if the data isn't stored, or after a confirmation", async () => {
  const readBack = vi.fn(async () => false)
  // `readBack` reports that nothing was stored, so this submit ends with false. Once it reports
  // true, the next call succeeds without sending anything.
  expect(await submitOnce(page, loseResponse, { readBack })).toBe(false)
  readBack.mockResolvedValue(true)
  const again = vi.fn(async () => {})
  expect(await submitOnce(page, again, { readBack })).toBe(true)
  expect(again).not.toHaveBeenCalled()

  await submitOnce(page, loseResponse)
  const result = submitOnce(page, again)
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(false)
  // Without `readBack` the user has to decide. Declining must also clear `submitting`, or the page
  // would still count as busy.
  expect([await result, again.mock.calls.length, page.state.submitting]).toEqual([false, 0, false])
})

test('after a lost response, a stored record counts as the submitted record only if it contains all submitted values', async () => {
  const input = { orderId: 1, stars: 5, remark: '', photos: ['a'], days: [{ day: '01-02', hour: 14 }] }
  const days = [{ id: 'd1', hour: '14', day: '01-02' }]
  // The first record proves the submit although '1' stands for 1 and '14' for 14, the keys have
  // another order, `id` and `by` are extra, and the empty remark is absent. The others fail by one
  // difference each: no photos, 4 stars instead of 5, a filled remark, an extra photo, hour 0
  // instead of 14, or no record at all.
  for (const [storedRecord, isProof] of [
    [{ orderId: '1', stars: 5, photos: ['a'], by: '周岚', days }, true],
    [{ orderId: 1, stars: 5, days }, false],
    [{ orderId: 1, stars: 4, photos: ['a'], days }, false],
    [{ orderId: 1, stars: 5, photos: ['a'], days, remark: '还行' }, false],
    [{ orderId: 1, stars: 5, photos: ['a', 'b'], days }, false],
    [{ orderId: 1, stars: 5, photos: ['a'], days: [{ day: '01-02', hour: 0 }] }, false],
    [undefined, false],
  ] as const) {
    // Otherwise the lost response of the previous case would still be remembered, and the cases
    // would affect each other.
    forgetPendingSubmits()
    expect([storedRecord, await submitOnce(page, loseResponse, { input, readBack: async () => storedRecord })]).toEqual([
      storedRecord,
      isProof,
    ])
  }
})

/** A server that creates what it is sent; its responses get lost. */
function createShop(orders: { id: number; goods: string }[]) {
  const work = vi.fn(async (goods: string) => {
    // The id is the length before the push, so the first order of an empty shop has the id 0, and
    // the tests expect it to be found like any other.
    orders.push({ id: orders.length, goods })
    return loseResponse()
  })
  // `rows` returns a copy. With the live array, the list read before a submit would grow with the
  // order, and the new record couldn't be told from the old ones.
  const findCreated = { rows: vi.fn(async () => [...orders]), matches: (row: { goods: string }, goods: string) => row.goods === goods }
  const buy = (input: string, from = page) => submitOnce(from, work, { input, findCreated, where: '我的订单' })
  return { orders, work, findCreated, buy }
}

test("after a lost response, a new record counts as the user's own only if it has the submitted values", async () => {
  const { orders, buy } = createShop([{ id: 100, goods: '轴承' }])
  const stored = vi.fn()
  // An equal order with the id 100 exists beforehand, and this submit adds the id 1. Equal goods
  // alone would prove nothing; the row must also be new.
  expect(await buy('轴承')).toBe(true)
  const orderAsColleague = async () => void orders.push({ id: 200, goods: '皮带' })
  const findCreated = { rows: async () => [...orders], matches: (row: { goods: string }, goods: string) => row.goods === goods }
  const createAndLoseResponse = () => orderAsColleague().then(loseResponse)
  // The new row is the colleague's 皮带, while 电机 was submitted, so it is no proof, and `stored`
  // must not run.
  expect(await submitOnce(page, createAndLoseResponse, { input: '电机', findCreated, stored })).toBe(false)
  expect(stored).not.toHaveBeenCalled()
})

test('a record is submitted even if the server returns null instead of an empty list of existing records', async () => {
  const work = vi.fn(async () => {})
  const findCreated = { rows: async () => null, matches: () => false }
  expect([await submitOnce(page, work, { input: '轴承', findCreated }), work.mock.calls.length]).toEqual([true, 1])
})

test('after a lost response, submitting identical data from another page finds the stored record instead of creating a second record', async () => {
  const { orders, work, findCreated, buy } = createShop([])
  // The first read, before the submit, finds no orders; the second, after the lost response, fails
  // too. So the order exists, but submitOnce can't know it and names the place where the user can
  // look.
  findCreated.rows.mockImplementationOnce(async () => []).mockImplementationOnce(loseResponse)
  expect(await buy('轴承')).toBe(false)
  expect(notices.toast?.title).toContain('我的订单')

  pages.back('code')
  await pages.open('/form')
  const next = pages.stack.at(-1)!
  // 皮带 differs from the unsettled 轴承, so it goes through without a dialog.
  const other = submitOnce(next, async () => {}, { input: '皮带', findCreated })
  expect([await other, notices.dialogs.length]).toEqual([true, 0])
  expect(await buy('轴承', next)).toBe(true)
  expect([orders.length, work.mock.calls.length]).toEqual([1, 1])
})

test('after a lost response, a corrected code is submitted only after a confirmation', async () => {
  const { orders, findCreated, buy } = createShop([])
  findCreated.rows.mockImplementationOnce(async () => []).mockImplementationOnce(loseResponse)
  // The two codes collide in a hash that multiplies by 31: B1 gives 66 * 31 + 49 = 2095, and AP
  // gives 65 * 31 + 80 = 2095. With such a hash, the correction would pass for the submit whose
  // response was lost, and no dialog would open for different data.
  expect(await buy('货位B1')).toBe(false)
  // Many simple hash functions can't tell these codes apart.
  const correction = buy('货位AP')
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(true)
  expect([await correction, orders.map(({ goods }) => goods)]).toEqual([true, ['货位B1', '货位AP']])
})

test.each([
  ['the same page finds the stored record', false, 1],
  ['another page creates a second record', true, 2],
])('a day after a lost response, submitting identical data from %s', async (_, isOtherPage, count) => {
  const { orders, findCreated, buy } = createShop([])
  findCreated.rows.mockImplementationOnce(async () => []).mockImplementationOnce(loseResponse)
  expect(await buy('轴承')).toBe(false)
  // 25 hours are 90,000,000 ms, just over a day. The clock stands still at this value until the
  // callback below restores it, which happens even if an assertion fails.
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 25 * 60 * 60 * 1000)
  onTestFinished(() => now.mockRestore())
  if (isOtherPage) await pages.open('/form')
  // The shop stores whatever it is sent, so the number of orders shows what happened: 1 means that
  // the stored order was found, 2 that the data was sent again.
  expect([await buy('轴承', pages.stack.at(-1)), orders.length]).toEqual([true, count])
})

test('a refused repetition counts as successful if the first submit, without a response, has created the record', async () => {
  const { findCreated, buy } = createShop([])
  findCreated.rows.mockImplementationOnce(async () => []).mockImplementationOnce(loseResponse)
  expect(await buy('轴承')).toBe(false)
  // This read precedes the repetition. As it fails, the user has to confirm; the read after the
  // refusal works again and finds the order of the first submit.
  findCreated.rows.mockImplementationOnce(loseResponse)
  const repetition = submitOnce(page, refuse, { input: '轴承', findCreated })
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(true)
  expect(await repetition).toBe(true)
})

test('if the user leaves a page during a submit, submitting identical data from another page needs a confirmation', async () => {
  const { work, resolve } = createPendingWork()
  const first = submitOnce(page, work, { input: 1 })
  pages.back('key')
  await pages.open('/form')
  const again = vi.fn(async () => {})
  const second = submitOnce(pages.stack.at(-1)!, again, { input: 1 })
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(false)
  expect([await second, again.mock.calls.length]).toEqual([false, 0])
  resolve(undefined)
  expect(await first).toBe(true)
})

test('a submit that was refused or never sent can be repeated without a confirmation', async () => {
  const again = vi.fn(async () => {})
  await submitOnce(page, refuse)
  await submitOnce(page, again)
  // `unsent` tells that the request never left, so nothing can have been stored. If a dialog
  // opened for the next submit, nobody would close it and the test would time out.
  await submitOnce(page, () => Promise.reject(new ApiError({ errMsg: 'request:fail', unsent: true })))
  await submitOnce(page, again)
  expect(again).toHaveBeenCalledTimes(2)
})

test('submitOnce calls `refused` before it shows the message of a refusal, but does not call `refused` after a lost response', async () => {
  const log: unknown[] = []
  // Logs the toast as it is at the time of the call: undefined proves that `refused` runs before
  // the message is shown.
  const reload = async (message: string) => void log.push(message, notices.toast?.title)
  await submitOnce(page, loseResponse, { refused: reload })
  expect(log).toEqual([])
  forgetPendingSubmits()
  expect([await submitOnce(page, refuse, { refused: reload }), log, notices.toast?.title]).toEqual([
    false,
    ['库存不足', undefined],
    '库存不足',
  ])
  // Even if `refused` itself fails, `submitting` must be cleared.
  expect([await submitOnce(page, refuse, { refused: loseResponse }), page.state.submitting]).toEqual([false, false])
})

test('after a submit with a lost response, a read-only request from the same page needs no confirmation', async () => {
  await submitOnce(page, loseResponse)
  const result = submitOnce(page, async () => {}, { readOnly: true })
  // A dialog might open a moment later, so the test waits for one timer. `splice(0)` also removes
  // what it finds, so a failure here leaves no open dialog to the next tests.
  await new Promise((done) => setTimeout(done))
  expect(notices.dialogs.splice(0)).toEqual([])
  expect(await result).toBe(true)
})

test('after a lost response, the message asks the user to check the data, unless submitting again is safe', async () => {
  const failWithoutResponse = () => Promise.reject(new ApiError({ errMsg: 'request:fail' }))
  const mayBeStored = '没有收到服务器的答复，可能已经提交成功，请到“订单”核实'
  // With `idempotent`, repeating does no harm, and a `readBack` of false leads to the plain error
  // message. Without it, even false isn't enough to drop the hint that the data may be stored.
  for (const [options, message] of [
    [{ readOnly: true }, '发生错误，请重试'],
    [{ idempotent: true }, '没有收到服务器的答复，请重试'],
    [{ idempotent: true, readBack: loseResponse }, '没有收到服务器的答复，请重试'],
    [{ idempotent: true, readBack: async () => false }, '发生错误，请重试'],
    [{ where: '订单', readBack: loseResponse }, mayBeStored],
    [{ where: '订单', readBack: async () => false }, mayBeStored],
  ] as const) {
    forgetPendingSubmits()
    expect([await submitOnce(page, failWithoutResponse, options), notices.toast?.title]).toEqual([false, message])
  }
  // The user has switched to another enterprise meanwhile.
  forgetPendingSubmits()
  page.state.enterpriseName = '甬江机械'
  await submitOnce(page, failWithoutResponse, { where: '订单', readBack: loseResponse })
  expect(notices.toast?.title).toBe(mayBeStored.replace('“订单”', '甬江机械的“订单”'))
})

test('if a submit is refused after an attempt with a lost response, submitOnce checks whether the first attempt has succeeded', async () => {
  const readBack = vi.fn(loseResponse as () => Promise<boolean>)
  const send = (work: () => Promise<unknown>, input = 'new') => submitOnce(page, work, { input, readBack, idempotent: true })
  await send(loseResponse)
  // The check after the refusal fails as well, so the outcome of the first attempt stays unknown,
  // and the message says so instead of showing the refusal.
  expect([await send(refuse), notices.toast?.title]).toEqual([false, '没有收到服务器的答复，请重试'])
  // The check before the repetition fails and the one after the refusal finds the data, so the
  // refused call ends as a success.
  readBack.mockImplementationOnce(loseResponse).mockResolvedValueOnce(true)
  expect(await send(refuse)).toBe(true)

  await send(loseResponse)
  readBack.mockResolvedValue(false)
  expect([await send(refuse), notices.toast?.title]).toEqual([false, '库存不足'])
  // The last check has settled the first attempt, so this refusal is final and nothing is read
  // back.
  readBack.mockClear()
  expect([await send(refuse), readBack.mock.calls.length]).toEqual([false, 0])
})

test('if the price has changed, ifUnchanged shows the new price instead of paying, and blocks the button briefly', async () => {
  const product = { price: 540 }
  // A copy, so the displayed price stays at 540 when the product changes, until `show` writes the
  // new one.
  const displayedProduct = { ...product }
  const pay = vi.fn(async () => {})
  const buy = (work = pay as () => Promise<unknown>, readBack?: () => Promise<boolean>) =>
    submitOnce(page, work, {
      readBack,
      check: ifUnchanged({
        expected: displayedProduct.price,
        read: async () => product.price,
        show: (price) => (displayedProduct.price = price),
        message: '价格已更新',
      }),
    })
  product.price = 888
  page.state.tappedButton = 7
  // 540 was expected and 888 is read, so `pay` isn't called. `show` stores 888, which the second
  // call of `buy` then expects, so that one pays.
  expect([await buy(), pay.mock.calls.length, displayedProduct.price, notices.toast?.title]).toEqual([false, 0, 888, '价格已更新'])
  expect(page.state.blockedButton).toBe(7)
  await vi.waitFor(() => expect(page.state.blockedButton).toBeUndefined(), 2000)
  expect([await buy(), pay.mock.calls.length]).toEqual([true, 1])

  // A change by the user's own attempt without a response doesn't count.
  const isPaid = () => Promise.resolve(product.price === 0)
  // The first read after the lost payment fails, later ones work. The price is then 0 instead of
  // the expected 888, but `isPaid` shows that the payment has succeeded, so `pay` isn't called
  // again.
  let readCount = 0
  const payAndLoseResponse = async () => {
    product.price = 0
    return loseResponse()
  }
  expect(await buy(payAndLoseResponse, () => (readCount++ ? isPaid() : loseResponse()))).toBe(false)
  expect([await buy(pay, isPaid), pay.mock.calls.length]).toEqual([true, 1])
})

test("after a lost response, mergeChanges doesn't mistake the user's own save for another user's change", async () => {
  let stored = { name: 'old' }
  const read = vi.fn(async () => stored)
  const mergeOptions = mergeChanges({ base: stored, read })
  const change = (name: string, respond = async () => {}) =>
    submitOnce(page, (input) => ((stored = input), respond()), { input: { name }, idempotent: true, ...mergeOptions })
  // Each flag stands for one read, in order, and true for a failing one. `stored` is evaluated
  // when the read happens, so a read after a save sees the new value.
  const queueReads = (...failing: boolean[]) =>
    failing.forEach((fails) => read.mockImplementationOnce(fails ? loseResponse : async () => stored))
  queueReads(false, true)
  expect(await change('new', loseResponse)).toBe(false)
  // The next read finds 'new' although the base is 'old'. That is the user's own save, so it must
  // not block 'newer'; the final attempt, with working reads, leaves 'newer' in the store.
  queueReads(false, true)
  expect(await change('newer')).toBe(false)
  expect([await change('newer'), stored]).toEqual([true, { name: 'newer' }])
})

test('leaving a page with unsaved input needs a confirmation', async () => {
  let isEdited = false
  page.unsaved.add(() => isEdited)
  pages.back('bar')
  expect(routes()).toEqual(['home'])
  await pages.open('/form')
  isEdited = true
  pages.stack.at(-1)!.unsaved.add(() => isEdited)
  // Two presses in a row must leave the form open and no dialog behind.
  pages.back('key')
  pages.back('key')
  await Promise.resolve()
  expect([routes(), notices.dialogs]).toEqual([['home', 'form'], []])
  pages.back('bar')
  closeDialog(true)
  await vi.waitFor(() => expect(routes()).toEqual(['home']))

  // The confirmation applies to its own page, even if another one has opened above it.
  await pages.open('/form')
  pages.stack.at(-1)!.unsaved.add(() => true)
  pages.back('bar')
  await pages.open('/other')
  closeDialog(true)
  await new Promise((done) => setTimeout(done))
  // The confirmed form can't vanish from under 'other' at once. It goes together with it on the
  // next step back, which leads straight to home.
  expect(routes()).toEqual(['home', 'form', 'other'])
  pages.back('bar')
  expect(routes()).toEqual(['home'])

  // A page opened by a link has no page below it.
  pages.home = () => '/home'
  await pages.relaunch('/form')
  pages.stack[0]!.unsaved.add(() => true)
  pages.back('bar')
  closeDialog(false)
  await new Promise((done) => setTimeout(done))
  expect(routes()).toEqual(['form'])
  pages.back('bar')
  closeDialog(true)
  await vi.waitFor(() => expect(routes()).toEqual(['home']))
})
