/*
 * Checks which step follows a tap on a discussion or a meeting. The table tests call the two step
 * functions directly: each row merges a few changed fields into a base object, so it shows only
 * what matters for its case. The page tests open the list itself, inject failures through
 * phone.control and then read the notices and the text of the rows.
 */
import { expect, test } from 'vitest'
import type { Discussion, Meeting } from '../src/http/groups/im'
import { stepForDiscussion, stepForMeeting } from '../src/pages/enterprise/im-meeting-list/next-step'
import { openPhone } from './phone'
import { button } from './steps'

const group = { groupId: 'g', isActive: true, canGetIn: true, canDelete: false } as Discussion
const chat = { action: 'startChat', id: 'g', fromApp: 'true' }
const history = { action: 'chatHistory', id: 'g' }

test.each([
  ['the user may enter opens the chat', {}, false, { message: chat }],
  ['the user may dissolve offers 解散讨论', { canDelete: true }, false, { canDissolve: true }],
  ['the user may not enter shows a message', { canGetIn: false, canDelete: true }, false, { notice: '请通过邀请加入讨论' }],
  ['has ended opens its history', { isActive: false, canDelete: true }, false, { message: history }],
  [
    'has ended since the list was loaded shows 讨论已结束 and opens its history',
    { isActive: false },
    true,
    { notice: '讨论已结束', message: history },
  ],
])('a tap on a discussion that %s', (_, changed, hasEnded, nextStep) => {
  // The second argument tells that the talk ended after the list was loaded. toEqual also fails on
  // extra keys, so a step that wrongly offers canDissolve as well is noticed.
  expect(stepForDiscussion({ ...group, ...changed }, hasEnded)).toEqual(nextStep)
})

/**
 * With these values a tap only shows a notice. State 1 makes the meeting joinable, and with state
 * 0 it takes last: true to reach the recording.
 */
const meeting = { id: 'm', imGroupId: 'g', state: 0, last: false } as Meeting
const replay = { action: 'meetingHistory', id: 'm' }

test.each([
  [
    'is running joins it',
    { state: 1, last: true } as const,
    false,
    { message: { action: 'joinMeeting', id: 'm', imGroupId: 'g' }, needsCamera: true },
  ],
  ['can be replayed opens the recording', { last: true }, false, { message: replay }],
  [
    'has ended since the list was loaded shows 会议已结束 and opens the recording',
    { last: true },
    true,
    { notice: '会议已结束', message: replay },
  ],
  ['is not archived yet shows 数据尚未归档', {}, false, { notice: '数据尚未归档' }],
  ['has just ended and is not archived yet shows 会议已结束，数据尚未归档', {}, true, { notice: '会议已结束，数据尚未归档' }],
])('a tap on a meeting that %s', (_, changed, hasEnded, nextStep) => {
  expect(stepForMeeting({ ...meeting, ...changed }, hasEnded)).toEqual(nextStep)
})

test("in an edition without the chat, discussions can't be opened, but can be dissolved", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await phone.open('/pages/enterprise/im-meeting-list/index', { businessId: 'visit', systemId: 'velomirask' })
  const rows = top.getByRole('button', { name: /讨论时长/ })
  await rows.filter({ hasText: '已结束' }).first().click()
  await phone.page.getByText('此版本不含聊天功能').waitFor()
  // Adds a running discussion that 李敏 may dissolve; the test then expects it as the first row.
  await button(phone, '发起讨论').click()

  // The server dissolves it, but the response gets lost.
  await phone.control('fault', { path: '/im/delIMGroupByCreater', break: 'after' })
  await rows.first().click()
  await top.getByRole('button', { name: '解散讨论' }).click()
  await phone.page.getByText('讨论群解散成功').waitFor()
  await expect.poll(() => top.getByText('进行中').count()).toBe(0)
})

test('a meeting is shown as ended only if the server says so, not after a failed request', async () => {
  const phone = await openPhone({ as: '王强' })
  const { top } = phone
  await phone.open('/pages/enterprise/im-meeting-list/index', { type: 'meeting', bizDataId: 'visit', systemId: 'velomirask' })
  const first = top.getByRole('button', { name: /会议时长/ }).first()
  await first.waitFor()
  // This request fails, so the app learns nothing new about the meeting and the row has to keep
  // saying 进行中.
  await phone.control('fault', { path: '/im/groups/meetings/getActive', break: 'before' })
  await first.click()
  await phone.page.getByText('发生错误，请重试').waitFor()
  await expect.poll(() => first.textContent()).toContain('进行中')
  // From here on the server reports the meeting as ended, so the same tap changes the row.
  await phone.control('endTalks')
  await first.click()
  await phone.page.getByText('会议已结束，数据尚未归档').waitFor()
  await expect.poll(() => first.textContent()).toContain('已结束')
})
