// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import KoltPage from '../src/components/kolt-page/kolt-page.vue'
import { ApiError } from '../src/http/envelope'
import Notices from '../src/shell/Notices.vue'
import { dialog, notices } from '../src/shell/notices'
import { mount } from './mount'

/**
 * The timer callback runs after the pending promise jobs, so promise chains started by a click
 * settle first. nextTick then waits for the rendering they caused.
 */
const waitForUpdate = async () => {
  await new Promise((done) => setTimeout(done))
  await nextTick()
}
const buttons = (layer: HTMLElement) => [...layer.querySelectorAll('button')]
/**
 * The buttons are looked up anew at each call. If none has exactly this text, the click throws and
 * the test fails.
 */
const press = (layer: HTMLElement, text: string) =>
  buttons(layer)
    .find(({ textContent }) => textContent?.trim() === text)!
    .click()

test.each([
  ['a text', '已保存', '已保存'],
  ['the title of an options object', { title: '已保存', type: 'primary' }, '已保存'],
  ["the server's message about a failed request", new ApiError({ code: 500, msg: '库存不足' }), '库存不足'],
  ['nothing if the error was already reported', new ApiError({ errMsg: 'request:fail timeout' }, true), undefined],
  ['that there is no connection', new ApiError({ errMsg: 'request:fail', unsent: true }), '没有网络'],
  ['a general message for an unexpected error', new TypeError('x is undefined'), '发生错误，请重试'],
])('the toast shows %s', (_, message, expected) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // notices is shared by the whole file. Without this reset, the row that expects undefined could
  // still see 库存不足 from the row before it.
  Object.assign(notices, { toast: undefined })
  mount(KoltPage).vm.toast(message)
  expect(notices.toast?.title).toBe(expected)
})

test('the callback of a toast runs when it ends or is replaced', () => {
  // Only these two functions are faked, and before the first toast, because a timer started with
  // the real setTimeout wouldn't follow advanceTimersByTime.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { vm } = mount(KoltPage)
  const endedToasts: string[] = []
  vm.toast({ title: '一', duration: 1000, callback: () => endedToasts.push('一') })
  vi.advanceTimersByTime(500)
  expect(endedToasts).toEqual([])
  // The first toast has 500 of its 1000 ms left, and its callback must run within this call. Its
  // old end falls into the next 1000 ms, where it mustn't be called again.
  vm.toast({ title: '二', duration: 1000, callback: () => endedToasts.push('二') })
  expect(endedToasts).toEqual(['一'])
  vi.advanceTimersByTime(1000)
  expect(endedToasts).toEqual(['一', '二'])
  // waitForUpdate in the tests below waits for a real setTimeout and would hang with the fake one.
  vi.useRealTimers()
})

// In the third row there is a cancel callback but no confirm, and 取消 must then call nothing.
test.each([
  ['确认', { confirm: 'a', cancel: 'b' }, 'a'],
  ['取消', { confirm: 'a', cancel: 'b' }, 'b'],
  ['取消', { cancel: 'b' }, undefined],
  ['确认', { confirmCb: 'a', cancelCb: 'b' }, 'a'],
  ['取消', { confirmCb: 'a', cancelCb: 'b' }, 'b'],
])('"%s" in a confirmation with the callbacks %o calls %s and closes the confirmation', async (button, callbacks, expectedCall) => {
  const { vm, page } = mount(KoltPage)
  const calls: string[] = []
  // Turns { confirm: 'a' } into { confirm: () => calls.push('a') }, so that calls records which
  // callbacks ran and how often.
  const options = Object.fromEntries(Object.entries(callbacks).map(([name, id]) => [name, () => calls.push(id)]))
  vm.showConfirm({ content: '删除此合同？', ...options })
  await waitForUpdate()
  press(page.layer, button)
  await nextTick()
  // After one tick the button is still there, otherwise press would throw. This second tap mustn't
  // add another call.
  press(page.layer, button)
  await waitForUpdate()
  expect(calls).toEqual(expectedCall ? [expectedCall] : [])
  expect(page.popups).toHaveLength(0)
})

test.each([
  ['closes a dialog that only informs', { showCancelButton: false }, 0],
  ["doesn't close a dialog whose only button has an action", { showCancelButton: false, confirm: () => {} }, 1],
  ['cancels a confirmation', { confirm: () => {} }, 0],
])('the back key %s and never reaches the page below', async (_, options, openPopups) => {
  const { vm, page } = mount(KoltPage)
  vm.showConfirm({ content: '全称', ...options })
  await waitForUpdate()
  // true is expected even in the row whose dialog stays open.
  expect(page.popups.at(-1)!.back()).toBe(true)
  await waitForUpdate()
  expect(page.popups).toHaveLength(openPopups)
})

test('a dialog opened by the callback of another dialog is shown', async () => {
  const { vm, page } = mount(KoltPage)
  vm.showConfirm({ content: '一', confirm: () => {}, cancel: () => vm.toastError('二') })
  await waitForUpdate()
  press(page.layer, '取消')
  await waitForUpdate()
  // One popup means that the first dialog is gone and that its closing didn't take the second one
  // with it.
  expect(page.popups).toHaveLength(1)
  expect(page.layer.textContent).toContain('二')
  expect(buttons(page.layer).map(({ textContent }) => textContent?.trim())).toEqual(['取消'])
})

test('a tap on the mask closes a confirmation only with maskCloseAble', async () => {
  const { vm, page } = mount(KoltPage)
  // Both passes share one page. The first leaves its confirmation open, so the 0 expected after
  // the second covers that one too.
  for (const maskCloseAble of [undefined, true]) {
    vm.showConfirm({ content: '是否需要继续？', confirm: () => {}, maskCloseAble })
    await waitForUpdate()
    page.layer.querySelector<HTMLElement>('.d-mask')!.click()
    await waitForUpdate()
    expect(page.popups).toHaveLength(maskCloseAble ? 0 : 1)
  }
})

test('the next dialog in the queue has new buttons, so that a double tap closes only the first dialog', async () => {
  mount(Notices)
  for (const content of ['一', '二']) void dialog({ content })
  await nextTick()
  const button = document.querySelector<HTMLElement>('.notice-dialog .confirm')!
  button.click()
  await nextTick()
  expect(document.querySelector('.notice-dialog')!.textContent).toContain('二')
  // If Vue reused the element and only changed its text, the second click of a double tap would
  // answer 二.
  expect(button.isConnected).toBe(false)
  // 二 is still open, and the queue outlives the test.
  notices.dialogs = []
})
