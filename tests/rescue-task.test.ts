/*
 * Checks that an open rescue task and the lists behind it stay in step with the server while the
 * dispatch centre changes tasks, responses get lost and uploads fail. New or changed tasks come
 * from `phone.control`, and the page has to notice them through its connection, a reload or a
 * refused step. `holdRequests` freezes a request so that the user can act in between, and the
 * returned function lets it go. Tests that compare before and after keep the task's id or number
 * first, because the row may vanish.
 */
import { expect, test } from 'vitest'
import { rescuer } from '../src/components/rescue/roles'
import { drivingTime } from '../src/pages/rescue/index/sections'
import { openPhone } from './phone'
import { button, holdRequests, omitResponseField, waitForMessage } from './steps'

/**
 * The id under which the list offers 已阅 instead of the rescuer's buttons.
 */
const alarmTaker = '6409873efb112e2333b09758'
const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPj/HwADAgH/5ncoXwAAAABJRU5ErkJggg==', 'base64')

// 3725 is 1 × 3600 + 2 × 60 + 5. 90,000 seconds are 25 hours, and the expected 01:00:00 shows that
// whole days are dropped.
test.each([
  [3725, '01:02:05'],
  [90_000, '01:00:00'],
])('drivingTime(%i) returns %s', (seconds, text) => expect(drivingTime(seconds)).toBe(text))

test('changes by the dispatch centre appear in the list and the open task, whose input stays', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await button(phone, '接单').first().waitFor()
  const id = await phone.control<string>('rescueTask', { as: '李敏' })
  const tab = top.getByRole('tab', { name: '新任务' })
  await tab.locator('.d-badge').waitFor()
  await top.getByRole('tab', { name: '进行中' }).click()
  await button(phone, '到达').first().waitFor()
  // Opening the tab counts as seeing the new task, so its badge has to go.
  await tab.click()
  await tab.locator('.d-badge').waitFor({ state: 'detached' })

  // Takes `id` out of the response with the task, so accepting it has to work without that field.
  await omitResponseField(phone, /sub_info_rescue_worker/, 'id')
  await button(phone, '接单').first().click()
  // The server stores that the user has accepted the task, but the response gets lost.
  await phone.control('fault', { path: '/receive_order/{0}/{1}', break: 'after' })
  await button(phone, '确定').click()
  // This button belongs to the state after acceptance. It appears although the response was lost,
  // so the page must have found out the real state.
  await button(phone, '到达').click()

  const chooser = page.waitForEvent('filechooser')
  await top.getByText('选择照片/拍照').click()
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: picture })
  const mileage = top.getByRole('textbox', { name: /调车里程/ })
  // Zero is a valid mileage. It also reveals code that treats 0 as empty when the task is
  // refreshed.
  await mileage.fill('0')
  await phone.control('rescueChange', { id })
  // The new contact proves that the changed task has arrived; only then does the check of the
  // input mean anything.
  await top.getByText('新联系人').first().waitFor()
  expect(await mileage.inputValue()).toBe('0')
  await phone.control('rescueChange', { id, does: 'cancel' })
  await top.getByText('已取消').first().waitFor()
  await phone.control('rescueChange', { id, does: 'restore' })
  await button(phone, '到达').click()
  // Confirms without entering the mileage or choosing the photo again, so both must have survived
  // the cancellation and the restoration.
  await button(phone, '确认到达').click()
  await button(phone, '完成').waitFor()

  await phone.control('rescueChange', { id, does: 'cancel' })
  await top.getByText('已取消').first().waitFor()
  expect(await button(phone, '完成').count()).toBe(0)
})

test("a step can't be submitted while its task is reloading or after a cancellation that the app has missed", async () => {
  const phone = await openPhone({ as: '李敏' })
  const id = await phone.control<string>('rescueTask')
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await button(phone, '接单').first().click()
  await button(phone, '确定').waitFor()
  // Starts holding only when the dialog is open, so the load that opened it isn't affected and the
  // reload after the step is.
  const release = await holdRequests(phone, /sub_info_rescue_worker/)
  await button(phone, '确定').click()
  await button(phone, '确定').waitFor({ state: 'hidden' })
  // The old state is still on the screen during the reload, so an enabled button would allow the
  // same step twice.
  expect(await button(phone, '接单').isEnabled()).toBe(false)
  release()
  await button(phone, '到达').waitFor()
  await button(phone, '返回').click()

  const other = await phone.control<string>('rescueTask')
  expect(other).not.toBe(id)
  await phone.top.getByRole('tab', { name: '新任务' }).click()
  await phone.top.getByText(/^00:/).first().waitFor()
  await button(phone, '接单').first().click()
  await button(phone, '确定').waitFor()
  // The connection is cut before the cancellation, so the app still shows the task as open when
  // the user confirms. The server's refusal has to bring the new state.
  await phone.control('rescueHangUp')
  await phone.control('rescueChange', { id: other, does: 'cancel' })
  await button(phone, '确定').click()
  await waitForMessage(phone, '任务已取消，不能进行此操作')
  await phone.top.getByText('已取消').first().waitFor()

  // After the return, the list shows the new state, too.
  await button(phone, '返回').click()
  const third = await phone.control<string>('rescueTask')
  await phone.top.getByRole('tab', { name: '新任务' }).click()
  await phone.top.getByText(/^00:/).first().waitFor()
  const row = phone.top.getByRole('button', { name: /任务号/ }).first()
  // The number is read before the cancellation, because it is later used to check that the row has
  // left the list.
  const number = (await row.innerText()).match(/JY\d+/)![0]
  await phone.control('rescueChange', { id: third, does: 'cancel' })
  await row.click()
  await phone.top.getByText('已取消').first().waitFor()
  await button(phone, '返回').click()
  await phone.top.getByText(number).waitFor({ state: 'detached' })
})

test("a step that was started in the list isn't submitted if the user leaves before the task has loaded", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/rescue/list/index', { id: alarmTaker })
  // The task page opens but gets no data, so the step chosen in the list is still waiting when the
  // user goes back.
  const release = await holdRequests(phone, /sub_info_rescue_worker/)
  const number = await phone.top
    .getByText(/^任务号/)
    .first()
    .innerText()
  await button(phone, '已阅').first().click()
  await phone.top.locator('.rescue-index').waitFor()
  await button(phone, '返回').click()
  await phone.top.getByText(number).waitFor()
  // The wait is registered before the release. The late response then arrives with the task page
  // already closed, the moment at which the step could wrongly be sent.
  const response = phone.page.waitForResponse(/sub_info_rescue_worker/)
  release()
  await response
  await phone.top.getByRole('tab', { name: '已处理' }).click()
  // Waits for rows of this tab first; a count taken while the tab is still loading would be zero
  // in either case.
  await phone.top
    .getByText(/^任务号/)
    .first()
    .waitFor()
  expect(await phone.top.getByText(number).count()).toBe(0)
})

test('a photo whose upload fails after the popup was closed can be retried when the popup opens again', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await button(phone, '接单').first().click()
  await button(phone, '确定').click()
  await button(phone, '到达').click()
  const release = await holdRequests(phone, /\/space\//)
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText('选择照片/拍照').click()
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: picture })
  await phone.top.getByText('上传中').waitFor()
  await button(phone, '取消').click()
  await phone.top.getByRole('dialog').waitFor({ state: 'hidden' })

  // Set before the release, so the held upload runs into this error while the popup is closed.
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  release()
  await button(phone, '到达').click()
  await phone.top.getByText('空间已满').waitFor()
  await phone.top.getByRole('textbox', { name: /调车里程/ }).fill('3')
  // The mileage is filled in, so the failed photo is the only thing that stops this submit.
  await button(phone, '确认到达').click()
  await waitForMessage(phone, '有文件没有上传成功，请重试或删除')
  // A tap on the error text starts the upload again. Both texts have to disappear before the next
  // submit, since an unfinished upload would stop it too.
  await phone.top.getByText('空间已满').click()
  await phone.top.getByText('空间已满').waitFor({ state: 'detached' })
  await phone.top.getByText('上传中').waitFor({ state: 'detached' })
  await button(phone, '确认到达').click()
  await button(phone, '完成').waitFor()
})
