/*
 * Drives the rescue lists the way a user would and checks what they show when the server's state
 * changes behind the page. Each test opens its own phone: `page` reaches the whole browser page,
 * `top` the part in front, and `phone.control` changes server data, breaks a response or cuts the
 * connection. A fault or a held request has to be set up before the click that sends the request.
 * Since `count()` answers immediately, checks for absence come after a wait that proves that the
 * page has got that far.
 */
import { expect, test } from 'vitest'
import { rescuer } from '../src/components/rescue/roles'
import { openPhone } from './phone'
import { button, holdRequests, logIn, openModel, waitForDispatchConnection, waitForMessage } from './steps'

test("a rescuer who has clocked out can't accept a task", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await top.getByText('上班中').waitFor()

  // The server has clocked the user out, but the response gets lost.
  await phone.control('fault', { path: '/clock_out/{0}', break: 'after' })
  await top.getByRole('switch').click()
  await button(phone, '确定').click()
  await top.getByText('下班中').waitFor()
  // The button can still be pressed off duty, and its dialog opens; the refusal comes only after
  // the confirmation.
  await button(phone, '接单').first().click()
  await button(phone, '确定').click()
  await waitForMessage(phone, '请先打卡上班')
  await button(phone, '取消').click()
  await button(phone, '返回').click()
  await top.getByRole('switch').click()
  await button(phone, '确定').click()
  await top.getByText('上班中').waitFor()
  // Ends the shift from outside the page. The switch was on just before, so the changed text can
  // only come from newly loaded data.
  await phone.control('rescueClockOut')
  await top.getByRole('tab', { name: '进行中' }).click()
  await top.getByText('下班中').waitFor()
})

test('changes of tasks are reported at once or after a reconnection', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const tip = top.getByText('任务列表有更新，请手动刷新')
  const waitForTip = async () => {
    await tip.waitFor()
    await tip.waitFor({ state: 'hidden' })
  }
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await top.getByRole('tab', { name: '进行中' }).click()
  await top.getByText('任务号').first().waitFor()
  await phone.control('rescueTask')
  await waitForTip()
  await phone.control('rescueHangUp')
  await phone.control('rescueTask')
  // While the connection is cut, the new task must not be reported. The tip has to wait for the
  // event below, which stands for the user's return to the app.
  expect(await tip.count()).toBe(0)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await waitForTip()

  // The wait starts before the connection is cut, so a quick reconnection can't be missed. It is
  // awaited only once the task covers the list.
  const connection = waitForDispatchConnection(phone)
  await phone.control('rescueHangUp')
  await top.getByText('任务号').first().click()
  await top.getByText('历史记录').waitFor()
  await connection
  const tipUnderTask = page.getByText('任务列表有更新，请手动刷新')
  expect(await tipUnderTask.count()).toBe(0)
  // The tip of this message, which the user can't see, doesn't replace the one on return.
  await phone.control('rescueChange')
  // Waits for the attached state because the list is covered by the task, where the default wait
  // for visibility might not end.
  await tipUnderTask.waitFor({ state: 'attached' })
  await tipUnderTask.waitFor({ state: 'detached' })
  await button(phone, '返回').click()
  await waitForTip()
  await phone.control('rescueChange')
  await waitForTip()
})

test('the badge for new tasks appears for the user who was notified, not for the next user of the phone', async () => {
  const phone = await openPhone({ as: '李敏' })
  const badge = phone.top.locator('.d-badge')
  const openList = async () => {
    await phone.open('/pages/rescue/list/index', { id: rescuer })
    await phone.top.getByRole('tab', { name: '进行中' }).click()
    await button(phone, '到达').first().waitFor()
  }
  await openList()
  await phone.control('rescueTask')
  await badge.waitFor()

  await phone.control('expire')
  await phone.top.getByRole('tab', { name: '完成/取消' }).click()
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000002')
  await button(phone, '全部应用').waitFor()
  await openList()
  expect(await badge.count()).toBe(0)
  // Shows that the badge does work for the second user, so the zero above isn't just a badge that
  // fails to appear.
  await phone.control('rescueTask', { as: '王强' })
  await badge.waitFor()
})

test("a task list that a refusal reopens above another role's list keeps its own buttons", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openModel(phone, '施救人员', '道路救援')
  await top.getByRole('switch').click()
  await phone.control('fault', { path: '/clock_out/{0}', code: 500, msg: '还有任务未完成' })
  // Keeps the refusal back until the user has left this list and opened the one of the other role.
  const release = await holdRequests(phone, /clock_out/)
  await button(phone, '确定').click()
  await page.goBack()
  await top.locator('.tiles').getByRole('button', { name: '接单员' }).click()
  await button(phone, '确认接单').first().waitFor()
  release()
  await waitForMessage(phone, '还有任务未完成')
  await top.getByRole('tab', { name: '进行中' }).click()
  // Accepts either label, so a list with the wrong role's buttons gets past this wait and fails at
  // the count below instead of running into a timeout.
  await top
    .getByRole('button', { name: /^(到达|开始维修)$/ })
    .first()
    .waitFor()
  expect(await button(phone, '开始维修').count()).toBe(0)
})
