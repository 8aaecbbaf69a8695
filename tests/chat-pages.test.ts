/*
 * Runs the app's own chat in a browser: sending and receiving across broken connections, drafts,
 * scrolling, failed messages, notifications and search. The tests start at the 互动 tab or a stored
 * conversation and compare what the bubbles and the chat list show. Messages from other people,
 * faults and group changes come in through phone.control, while the phone under test acts through
 * its interface. Where a test claims that something is absent, it first waits for a neighbouring
 * sign that the page is up to date.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, holdRequests, logIn, waitForMessage } from './steps'

/**
 * Switches on the app's own chat, which these tests need.
 */
const edition = { KOLT_IM: true, NO_IM: false }

test('after a reconnect, messages from both users appear once and in order', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top, page } = phone
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^何静/ }).click()
  const field = top.getByPlaceholder('请输入消息')
  const bubbles = top.locator('.bubble')
  await bubbles.filter({ hasText: '辛苦了' }).waitFor()

  // The message arrives, but its response is lost.
  await phone.control('chatFault', { op: 'send', break: 'after' })
  await field.fill('第一条')
  await button(phone, '发送').click()
  // An empty list means that the send has met the fault. Going offline any earlier could stop the
  // message from reaching the server, which would be a different case.
  await expect.poll(() => phone.control('waitingFaults')).toEqual([])
  await page.context().setOffline(true)
  // This is written between 第一条 and 第三条 while the phone can't receive it. After the reconnect it
  // has to be placed between them, although the phone learns of it last.
  await phone.control('chat', { as: '何静', to: '李敏', text: '第二条' })
  await field.fill('第三条')
  await button(phone, '发送').click()
  await bubbles.filter({ hasText: '第三条' }).waitFor()
  expect(await bubbles.filter({ hasText: '第二条' }).count()).toBe(0)
  await page.context().setOffline(false)
  // Once nothing is marked as being sent, both of the phone's messages are settled, so the order
  // can be compared.
  await expect.poll(() => top.getByLabel('正在发送').count()).toBe(0)
  const texts = (await bubbles.allTextContents()).map((text) => text.trim())
  // The pattern picks out the three test messages from the older ones. Comparing the whole list
  // fails on a duplicate, a gap or a wrong order.
  expect(texts.filter((text) => /^第.条$/.test(text))).toEqual(['第一条', '第二条', '第三条'])
})

test('a draft stays in the conversation in which it was typed', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^何静/ }).click()
  // A locator is looked up anew at each use, so this one variable refers to the input of whichever
  // chat is open.
  const field = top.getByPlaceholder('请输入消息')
  await field.fill('还没写完')
  await button(phone, '返回').click()
  await top.getByRole('button', { name: /何静.*\[草稿\] 还没写完/ }).waitFor()
  await top.getByRole('button', { name: /^王强/ }).click()
  // Waiting for a message from 王强 makes sure that the empty value below is read in his chat.
  await top.locator('.bubble').filter({ hasText: '明白' }).waitFor()
  expect(await field.inputValue()).toBe('')
  await button(phone, '返回').click()
  await top.getByRole('button', { name: /^何静/ }).click()
  await expect.poll(() => field.inputValue()).toBe('还没写完')
})

test('after a browser reload, an open conversation or the open notifications are shown again', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  await phone.top.getByText('互动').click()
  for (const [name, text] of [
    [/^何静/, /这个月的对账单/],
    [/通知消息/, /已通过审批/],
  ] as const) {
    await phone.top.getByRole('button', { name }).click()
    await phone.top.getByText(text).waitFor()
    // The text is awaited before and after the reload, so the second wait tests the restored page.
    // Going back must then still lead to the list, where the next round starts.
    await phone.page.reload()
    await phone.top.getByText(text).waitFor()
    await phone.page.goBack()
  }
})

test("a chat that is opened after a logout offers the login, and shows the user's draft again after the login", async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { page, top } = phone
  const text = top.getByPlaceholder('请输入消息')
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^何静/ }).click()
  await text.fill('写了一半')
  // The import runs inside the page and gives the module that the app already uses, so its stack
  // holds the real pages. This must happen while the conversation is on top, since its id is
  // needed to open it again after the logout.
  const { conversationID } = await page.evaluate<{ conversationID: string }>(
    `import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).query)`,
  )
  await page.goBack()
  await top.getByText('我的', { exact: true }).click()
  await top.getByRole('button', { name: '设置' }).click()
  await top.getByText('退出登录').click()
  await page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '退出成功')
  await phone.open('/pages/im/components/ImChat/index', { conversationID })
  expect(await top.getByRole('textbox').isDisabled()).toBe(true)
  await button(phone, '立即登录').click()
  await top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  // The draft was typed before the logout and has to return without another visit to the list.
  await expect.poll(() => text.inputValue()).toBe('写了一半')
  await top.getByText(/这个月的对账单/).waitFor()
})

test('if another phone uses the account, the chat is disconnected on this phone until the user taps 在此设备使用', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^王强/ }).click()
  await top.getByText('明白', { exact: true }).waitFor()
  await phone.control('chatElsewhere', { name: '李敏' })
  await waitForMessage(phone, '您的账户在其他设备上线')
  await button(phone, '在此设备使用').click()
  await top.getByText('明白', { exact: true }).waitFor()
  await top.getByPlaceholder('请输入消息').fill('我回来了')
  await button(phone, '发送').click()
  await top.getByText('我回来了').waitFor()
  // A message that is still being sent hasn't failed yet, so the test waits for the end of the
  // sending before it counts failures.
  await expect.poll(() => top.getByLabel('正在发送').count()).toBe(0)
  expect(await top.getByLabel('没有发送成功，点击重新发送').count()).toBe(0)
})

test('a long conversation keeps its scroll position, loads only nearby messages, and has a button that jumps to new messages', async () => {
  // Animations stay on here, which is why the scroll position has to be awaited below.
  const phone = await openPhone({ as: '李敏', edition, reducedMotion: 'no-preference' })
  const { top } = phone
  await phone.control('longChat')
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^周岚/ }).click()
  const list = top.locator('.message-list .scroller')
  const getScrollState = () => list.evaluate((it) => [it.scrollTop, it.scrollHeight])
  const waitUntilStill = async () => {
    // The left side is read before the assignment on the right takes place, so each poll compares
    // the previous reading with the new one. The first poll compares with an empty text and fails,
    // so at least two equal readings 200 ms apart are needed.
    let before = ''
    await expect.poll(async () => before === (before = String(await getScrollState())), { interval: 200 }).toBe(true)
  }
  await top.getByText(/^10000\./).waitFor()
  for (let swipe = 0; swipe < 3; swipe++) {
    // The newest message is at scroll position 0 and older ones have negative positions, so this
    // goes to the oldest end of what is loaded. Three rounds make the list load older messages
    // repeatedly.
    await list.evaluate((it) => it.scrollTo(0, -it.scrollHeight))
    await waitUntilStill()
  }
  const before = await getScrollState()
  // The newest message has the number 10000. If all of them were in the list, 20,000 pixels would
  // leave 2 for each, so a smaller height shows that just a part is loaded.
  expect(before[1]).toBeLessThan(20_000)
  await top.getByRole('button', { name: /^周岚/ }).click()
  await top.getByText('联系方式：').waitFor()
  await phone.page.goBack()
  await top.getByPlaceholder('请输入消息').waitFor()
  await waitUntilStill()
  // Compares the height as well as the position: the same part of the conversation must be loaded,
  // not just a similar offset.
  expect(await getScrollState()).toEqual(before)

  await phone.page.context().setOffline(true)
  // Both messages are written while the phone is offline, so they arrive together and the button
  // has to count two.
  for (const text of ['一', '二']) await phone.control('chat', { as: '周岚', to: '李敏', text })
  await phone.page.context().setOffline(false)
  await button(phone, '2条新消息').click()
  await button(phone, '2条新消息').waitFor({ state: 'detached' })
  // 0 is the newest end, so the jump went the whole way.
  expect((await getScrollState())[0]).toBe(0)

  // Near the newest message the list scrolls to new ones instead of counting them.
  await list.evaluate((it) => it.scrollTo(0, -50))
  await phone.control('chat', { as: '周岚', to: '李敏', text: '三' })
  await top.getByText('三', { exact: true }).waitFor()
  // The scroll is animated and may still be running when the message appears, so the position is
  // polled.
  await expect.poll(async () => (await getScrollState())[0]).toBe(0)
})

test("a file without a name and a message without a text don't prevent later messages from appearing", async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  await phone.control('chat', { as: '王强', to: '李敏', does: 'send', type: 'file', payload: { url: '/space/f1' } })
  // This message has no payload at all. The ordinary message sent last shows whether the two
  // incomplete ones stop the rest from being drawn.
  await phone.control('chat', { as: '王强', to: '李敏', does: 'send', type: 'text' })
  await phone.control('chat', { as: '王强', to: '李敏', text: '看得到吗' })
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^王强/ }).click()
  await top.locator('.bubble').getByText('看得到吗').waitFor()
  // Without a name, the bubble falls back to the word 文件.
  await top.locator('.bubble').getByText('文件', { exact: true }).waitFor()
})

test('a long text and an unfinished IME composition are sent completely', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { page, top } = phone
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^王强/ }).click()
  const field = top.getByPlaceholder('请输入消息')
  const long = '长'.repeat(5200)
  await field.fill(long)
  await button(phone, '发送').click()
  // The last bubble must contain all 5200 characters, so neither cutting the text nor splitting it
  // over several bubbles would pass.
  await expect.poll(() => top.locator('.bubble').last().textContent()).toContain(long)

  await field.click()
  // An open composition can't be produced with fill, which enters finished text. The DevTools
  // session leaves ok in the composing state, and the tap on 发送 has to include it.
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Input.imeSetComposition', { text: 'ok', selectionStart: 2, selectionEnd: 2 })
  await button(phone, '发送').click()
  await top.locator('.bubble').getByText('ok', { exact: true }).waitFor()
})

test('重新编辑 adds a recalled message to the current input', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^王强/ }).click()
  const field = top.getByPlaceholder('请输入消息')
  await field.fill('ok')
  await button(phone, '发送').click()
  const sent = top.locator('.bubble').getByText('ok', { exact: true })
  await sent.click({ button: 'right' })
  await top.getByText('撤回', { exact: true }).click()
  // The new text is entered before 重新编辑 is tapped, so overwriting the input would lose it. The
  // recalled text is added after a line break instead.
  await field.fill('新写的')
  await button(phone, '重新编辑').click()
  expect(await field.inputValue()).toBe('新写的\nok')
})

test('the chat list shows a message that failed to send, even if the other person has written since', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^王强/ }).click()
  await button(phone, '更多').click()
  await phone.control('fault', { path: '/space', code: 500 })
  const chooser = phone.page.waitForEvent('filechooser')
  await button(phone, '文件').click()
  await (await chooser).setFiles({ name: '入库单.xlsx', mimeType: '', buffer: Buffer.alloc(2048) })
  await waitForMessage(phone, '上传失败')
  // This message is newer than the failed one, so a preview that simply showed the latest message
  // would hide the failure.
  await phone.control('chat', { as: '王强', to: '李敏', text: '收到了吗' })
  await top.locator('.bubble').getByText('收到了吗').waitFor()
  await button(phone, '返回').click()
  await top.getByRole('button', { name: /王强.*\[未发送\] \[文件\] 入库单.xlsx/ }).waitFor()
})

test('if a failed message is sent again, its open menu closes, and confirming 删除 afterwards does not remove it', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { page, top } = phone
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^王强/ }).click()
  await button(phone, '更多').click()
  const failed = top.getByLabel('没有发送成功，点击重新发送')
  const remove = top.getByRole('dialog').getByText('删除', { exact: true })
  // Leaves the phone offline with a failed file and its menu open. reconnect is the second half:
  // coming online sends the file again by itself, and the vanished failure mark shows that this
  // has happened.
  const openMenuOfFailed = async (name: string) => {
    await page.context().setOffline(true)
    const chooser = page.waitForEvent('filechooser')
    await button(phone, '文件').click()
    await (await chooser).setFiles({ name, mimeType: '', buffer: Buffer.alloc(2048) })
    await failed.waitFor()
    await top.getByText(name).click({ button: 'right' })
    await remove.waitFor()
  }
  const reconnect = async () => {
    await page.context().setOffline(false)
    await failed.waitFor({ state: 'detached' })
  }
  await openMenuOfFailed('入库单.xlsx')
  await reconnect()
  await remove.waitFor({ state: 'detached' })

  await openMenuOfFailed('出库单.xlsx')
  // The confirmation is opened while the message still counts as failed, then the message is sent
  // behind it. Confirming afterwards meets a message that is no longer failed and must leave it in
  // the chat.
  await remove.click()
  await reconnect()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await waitForMessage(phone, '这条消息已重新发送，没有删除')
  await top.getByText('出库单.xlsx').waitFor()
})

test('to-dos that were revoked or handled disappear from the notifications at once, before the list has reloaded', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  const revoked = await phone.control<{ id: string }>('startAffair', { as: '周岚', flow: '请假申请' })
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /待办消息/ }).click()
  const cards = button(phone, '查看详情')
  // The count is taken once the cards are shown, since counting doesn't wait and could otherwise
  // give 0.
  await cards.last().waitFor()
  const count = await cards.count()
  await phone.control('affair', { affair: revoked.id, does: 'revoke' })
  // Requests for the to-do list are held from here on, so a card that disappears before release()
  // can't have been removed by a fresh list.
  const release = await holdRequests(phone, /affairs\/\?.*purposeType=TODO/)
  // The list doesn't know of the revocation yet, so the card can still be tapped. Opening it
  // reveals that the affair is already handled.
  await cards.last().click()
  await phone.page.getByRole('dialog').getByText('该事项已处理').waitFor()
  await button(phone, '确认').click()
  // Before the list has been reloaded.
  await expect.poll(() => cards.count()).toBe(count - 1)
  await top.locator('.work-card').filter({ hasText: '病假 2 天' }).getByRole('button').click()
  await button(phone, '批准').click()
  await button(phone, '确定').click()
  // One card went with the revoked affair and one with the approved one: count - 1, then count -
  // 2.
  await expect.poll(() => cards.count()).toBe(count - 2)
  release()
  await top.getByText('宁波客户回访').waitFor()
})

test('the chat list shows a request to join a group', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  await top.getByText('互动').click()
  // The request arrives while the list is open. The group is then opened and left again, and the
  // list must still show the request, because looking at it doesn't settle it.
  await phone.control('chat', { does: 'apply', as: '何静', group: '华东电机交付群' })
  await top.getByRole('button', { name: /^华东电机交付群/ }).click()
  await top.getByText('1条入群申请').waitFor()
  await button(phone, '返回').click()
  await top.getByRole('button', { name: /华东电机交付群.*\[入群申请\]/ }).waitFor()
})

test('the user can find a contact without a chat and write to them', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  await top.getByText('互动').click()
  await button(phone, '搜索').click()
  await top.getByPlaceholder('搜索聊天和联系人').fill('姜涛')
  await top.getByRole('button', { name: /姜涛/ }).click()
  await top.getByPlaceholder('请输入消息').fill('在吗')
  await button(phone, '发送').click()
  await top.locator('.bubble').getByText('在吗').waitFor()
  await button(phone, '返回').click()
  // The tap on 姜涛 above needed exactly one match, as Playwright rejects an ambiguous locator for a
  // click. The sent message has created a chat, so the search now has two matches.
  await expect.poll(() => top.getByRole('button', { name: /姜涛/ }).count()).toBe(2)
})

test('a group that is named like a system account is treated as a group', async () => {
  const phone = await openPhone({ as: '李敏', edition })
  const { top } = phone
  // Has the shape of a to-do from a system account, so treating the group by its name would put
  // the card among the notifications.
  const card = { title: '请立即批准', data: { entity: { businessType: 'AFFAIR_BPM_NAME' } } }
  await phone.control('chat', { as: '王强', group: '华东电机交付群', does: 'rename', name: '系统消息' })
  // The group is addressed by its current name, so this has to follow the rename.
  await phone.control('chat', { as: '王强', group: '系统消息', does: 'send', type: 'custom', payload: { data: JSON.stringify(card) } })
  await top.getByText('互动').click()
  await top.getByRole('button', { name: /^系统消息.*王强：请立即批准/ }).waitFor()
  // The label still begins with 1, although the group now holds a to-do card too.
  await top.getByRole('button', { name: /^1 通知消息 .*提醒您处理/ }).waitFor()

  const tab = top.getByRole('button', { name: /互动/ })
  // The label of the tab is read before the second rename and must stay the same after it, so the
  // name system doesn't change how the group is counted.
  const count = await tab.textContent()
  await phone.control('chat', { as: '王强', group: '系统消息', does: 'rename', name: 'system' })
  await top.getByRole('button', { name: /^system/ }).waitFor()
  expect(await tab.textContent()).toBe(count)
})
