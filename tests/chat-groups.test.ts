/*
 * Drives the group and file features of the chat in a browser, acting on what the user can see and
 * waiting for texts that confirm each result. A phone opens a chat page, phone.control arranges a
 * fault before the tap that is meant to hit it, and going offline keeps a request unfinished while
 * the test does something else. Two tests put an owner and a member on one server to see how one
 * phone reacts to the other. The steps build on the state left by the steps before them, so their
 * order matters.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, holdRequests, isUpload, waitForMessage } from './steps'

/**
 * Each call to the returned choose replaces the search text, so a later search hides the people
 * ticked before. The tests rely on those ticks being kept while their rows are out of view.
 */
async function openAddressBook() {
  const phone = await openPhone({ as: '李敏', edition: { KOLT_IM: true, NO_IM: false } })
  await phone.open('/pages/im/components/addressBook/myAddBook')
  /** Searches for a person and ticks them. */
  const choose = async (name: string) => {
    await phone.top.getByPlaceholder('搜索联系人').fill(name)
    await phone.top.getByRole('checkbox', { name }).click()
  }
  return { phone, choose }
}

test('after a lost response, a chat group is created only once, and members can be added and removed', async () => {
  const { phone, choose } = await openAddressBook()
  const { top } = phone
  await top.getByText('华东电机交付群 (6)').waitFor()
  // A search entered before the address book has loaded finds people as soon as it has.
  await phone.control('fault', { path: '/im/contacts', delay: 1000 })
  await button(phone, '创建群聊').click()
  for (const name of ['张伟', '周岚']) await choose(name)
  // The chat service creates the group, but its response is lost.
  await phone.control('chatFault', { op: 'createGroup', break: 'after' })
  // The position is read while the row is visible, because the taps below use raw coordinates.
  // Unlike a click on a locator, such a tap doesn't wait for the row to be enabled, so it lands
  // during the submission.
  const { x, y } = (await top.getByRole('checkbox', { name: '周岚' }).boundingBox())!
  // Being offline keeps the submission unfinished long enough for the tap to fall into it.
  await phone.page.context().setOffline(true)
  await button(phone, '创建').click()
  // The selection is being submitted: taps don't change it any more.
  await phone.page.touchscreen.tap(x + 100, y + 20)
  // If the tap had toggled 周岚, the label would read 已选1人 instead.
  await expect.poll(() => top.locator('[aria-label="已选2人"]').count()).toBe(1)
  await phone.page.context().setOffline(false)
  // The same holds while the conversation opens.
  while (!(await top.getByText('3名群成员').count())) {
    // 李敏, 张伟 and 周岚 make three members, so the loop ends once the conversation shows 3名群成员. Until
    // then each round taps 周岚's old position and checks that the selection hasn't dropped from two
    // to one.
    await phone.page.touchscreen.tap(x + 100, y + 20)
    expect(await phone.page.locator('[aria-label="已选1人"]').count()).toBe(0)
  }

  await top.getByRole('button', { name: /3名群成员/ }).click()
  await button(phone, '添加群成员').click()
  await choose('朱明辉')
  // Clearing the search brings back the departments, which the next step needs.
  await top.getByPlaceholder('搜索联系人').fill('')
  // The back key leaves the department and keeps the selection. Current members can't be selected.
  await top.getByText('仓储部').first().click()
  await phone.page.goBack()
  await top.getByPlaceholder('搜索联系人').fill('周岚')
  await expect.poll(() => top.getByRole('checkbox', { name: '周岚' }).isDisabled()).toBe(true)
  // The one selected person is 朱明辉, who was ticked before the visit to the department. 周岚 is
  // already a member and isn't counted.
  await button(phone, '已选1人').waitFor()
  await button(phone, '确定').click()
  await waitForMessage(phone, '添加成功！')
  // Three members plus 朱明辉 make four.
  await top.getByText('群成员4').waitFor()
  await button(phone, '群名称').click()
  // This first 确认 comes before the name is entered. The second one, after the field is filled,
  // submits the name.
  await button(phone, '确认').click()
  await top.getByPlaceholder('请输入内容').fill('三人小组')
  await button(phone, '确认').click()
  await waitForMessage(phone, '修改成功！')
  await button(phone, '移除群成员').click()
  await top.getByRole('checkbox', { name: '周岚' }).click()
  await button(phone, '确定(1)').click()
  await waitForMessage(phone, '删除成功！')
  await top.getByRole('checkbox', { name: '周岚' }).waitFor({ state: 'detached' })

  await phone.page.goBack()
  await top.getByText('群成员3').waitFor()
  await phone.page.goBack()
  await top.getByText('3名群成员').waitFor()
  await phone.page.goBack()
  // The array must hold exactly one text, with the new name and the final count: 3 members, plus
  // 朱明辉, minus 周岚.
  await expect.poll(() => top.getByText(/三人小组/).allInnerTexts()).toEqual(['三人小组 (3)'])

  await top.getByText(/三人小组/).click()
  await top.getByRole('button', { name: /名群成员/ }).click()
  await button(phone, '解散群聊').click()
  await waitForMessage(phone, '已解散')
})

test('the sheet for a new group stays open when the creation of the previous group ends', async () => {
  const { phone, choose } = await openAddressBook()
  await button(phone, '创建群聊').click()
  await choose('张伟')
  // The first creation can't finish while the phone is offline, so its sheet can be closed and a
  // new one opened in the meantime.
  await phone.page.context().setOffline(true)
  await button(phone, '创建').click()
  await button(phone, '关闭').click()
  await button(phone, '创建群聊').click()
  await phone.page.context().setOffline(false)
  // This message marks the end of the first creation. Choosing someone before it would not show
  // whether the new sheet survives that moment.
  await waitForMessage(phone, '群聊已创建')
  await choose('周岚')
  // One, not two: 张伟 belonged to the first sheet and isn't carried over.
  await button(phone, '已选1人').waitFor()
})

test('if the response to leaving a group is lost, the user still reads 您已不是群成员, and the typed text stays', async () => {
  const phone = await openPhone({ as: '李敏', edition: { KOLT_IM: true, NO_IM: false } })
  const { top } = phone
  await phone.open('/pages/im/components/ImConversation/index')
  await top.getByText('行政通知群', { exact: true }).click()
  await top.getByPlaceholder('请输入消息').fill('还没写完')
  await button(phone, '更多').click()
  // Waiting until 图片 is visible gives the count of 0 at the end its meaning: the button was there
  // and has gone.
  await button(phone, '图片').waitFor()
  await top.getByRole('button', { name: /名群成员/ }).click()
  await button(phone, '退出群聊').click()
  await phone.control('chatFault', { op: 'quitGroup', break: 'after' })
  await button(phone, '直接退出').click()
  await waitForMessage(phone, '您已不是群成员！')
  await phone.page.goBack()
  await top.getByRole('status').getByText('您已不是群成员').waitFor()
  // The field is found by its changed placeholder, so this checks the new hint and the kept text
  // together.
  expect(await top.getByPlaceholder('您已不是群成员').inputValue()).toBe('还没写完')
  expect(await button(phone, '图片').count()).toBe(0)
})

/** Two members open the settings of their group. */
async function openSettings() {
  const edition = { KOLT_IM: true, NO_IM: false }
  const owner = await openPhone({ as: '李敏', edition })
  // Sharing the owner's server lets an action on one phone reach the other.
  const phone = await openPhone({ as: '王强', edition, sameServerAs: owner })
  for (const it of [owner, phone]) {
    await it.open('/pages/im/components/ImConversation/index')
    await it.top.getByText('华东电机交付群', { exact: true }).click()
    await it.top.getByRole('button', { name: /名群成员/ }).click()
  }
  return { owner, phone }
}

test('a member who is removed while the group settings are open gets a message', async () => {
  const { owner, phone } = await openSettings()
  await button(phone, '群名称').click()
  await button(owner, '移除群成员').click()
  await owner.top.getByRole('checkbox', { name: '王强' }).click()
  await button(owner, '确定(1)').click()
  await waitForMessage(phone, '您已不是群成员！')
  // The message can appear before the button changes, so the state is polled.
  await expect.poll(() => button(phone, '群名称').isDisabled()).toBe(true)
})

test("a group's owner can transfer the group only to a member, who can then dissolve it", async () => {
  const { owner, phone } = await openSettings()
  // count() doesn't wait. Without this line, a count of 0 could just mean that the settings
  // haven't been drawn yet.
  await button(phone, '退出群聊').waitFor()
  expect(await button(phone, '解散群聊').count()).toBe(0)
  await button(owner, '退出群聊').click()
  await button(owner, '转让群主').click()
  const people = owner.page.getByRole('dialog', { name: '选择转让群成员' }).getByRole('checkbox')
  await people.filter({ hasText: '王强' }).click()
  // The group has six members, and the owner isn't offered as a successor, which leaves five.
  expect(await people.count()).toBe(5)
  await button(owner, '确定').click()
  await button(phone, '解散群聊').waitFor()
})

test('a file is sent to the chat in which it was selected, even if another chat opens during the upload', async () => {
  const phone = await openPhone({ as: '李敏', edition: { KOLT_IM: true, NO_IM: false } })
  const { page, top } = phone
  await phone.open('/pages/im/components/ImConversation/index')
  const pick = async () => {
    // The wait starts before the tap, otherwise the event could fire before anything listens for
    // it.
    const chooser = page.waitForEvent('filechooser')
    await button(phone, '文件').click()
    await (await chooser).setFiles({ name: '入库单.xlsx', mimeType: '', buffer: Buffer.alloc(2048) })
  }
  await top.getByText('王强', { exact: true }).click()
  await button(phone, '更多').click()
  // The failed first upload leaves a message that can be sent again, and that second upload is the
  // one held back below.
  await phone.control('fault', { path: '/space', code: 500 })
  await pick()
  await waitForMessage(phone, '上传失败')
  const release = await holdRequests(phone, /\/space\/\?/)
  const uploadResponse = page.waitForResponse((response) => isUpload(response.request()))
  await button(phone, '没有发送成功，点击重新发送').click()
  await button(phone, '重新发送').click()
  await button(phone, '返回').click()
  await top.getByText('何静', { exact: true }).click()
  await top.getByText('好，我先回复客户').waitFor()
  // The upload may only go on now that the messages of 何静 are shown, so it ends while the other
  // chat is open.
  release()
  await uploadResponse
  await page.goBack()
  await top.getByText('[文件] 入库单.xlsx').waitFor()
  await top.getByText('何静', { exact: true }).click()
  await top.getByText('好，我先回复客户').waitFor()
  // The wait above ensures that the chat has loaded, so 0 means that the file isn't in it.
  expect(await top.getByText('入库单.xlsx').count()).toBe(0)
  await page.goBack()
  await top.getByText('王强', { exact: true }).click()
  await top.getByRole('button', { name: /入库单.xlsx/ }).waitFor()
})
