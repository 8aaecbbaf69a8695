// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, watchEffect } from 'vue'
import type { WebSocket } from 'ws'
import { controls } from '../sandbox/groups/chat'
import { signatureOf, acceptChatSocket } from '../sandbox/chat/socket'
import { worldOf, type World } from '../sandbox/core'
import { people } from '../sandbox/people'
import { setChatAccount, useChat, type Chat } from '../src/chat/chat'
import type { Message } from '../src/chat/records'
import { dayOf, initialsOf, separatorOf, summaryOf } from '../src/chat/texts'
import MessageInput from '../src/pages/im/components/ImChat/input/MessageInput.vue'
import type { SocketHandlers } from '../src/shell/socket'
import { mount } from './mount'

vi.mock('../src/edition', () => ({ dEnv: { BASE_URL: '', CHAT_URL: '' } }))

/** Without `isOpen` the phone is offline. Connections older than `age` are dead but not closed. */
const network = vi.hoisted(() => ({ isOpen: true, age: 0 }))
// Connects the client's handlers directly to the sandbox's chat server. The server registers its
// listeners through `on`, and text travels both ways through timers, so the fake clock controls
// every delivery.
vi.mock('../src/shell/socket', () => ({
  openSocket(_: string, handlers: SocketHandlers) {
    const server: Record<string, (text?: string) => void> = {}
    let isClosed = false
    // The age is copied when the connection opens. Raising network.age later makes this connection
    // dead, while connections opened after that work.
    const { age } = network
    // Both sides can end the connection, but the handlers must run once. The optional call covers
    // an offline attempt, for which no server has registered a listener.
    const end = () => {
      if (isClosed) return
      isClosed = true
      server.close?.()
      handlers.closed()
    }
    // The state is checked when the timer fires, not when the text is sent, so text still under
    // way is lost if the connection closes or dies in the meantime.
    const runLater = (run: () => void) => setTimeout(() => isClosed || age < network.age || run())
    const socket = {
      on: (name: string, run: () => void) => (server[name] = run),
      send: (text: string) => runLater(() => handlers.received(text)),
      close: () => runLater(end),
      terminate: () => runLater(end),
    }
    if (network.isOpen) acceptChatSocket(socket as unknown as WebSocket)
    // An offline attempt reports closed without ever having reported opened.
    runLater(network.isOpen ? handlers.opened : end)
    // The client's own close skips the timer, so it works even on a dead connection.
    return { send: (text: string) => runLater(() => server.message!(text)), close: end }
  },
}))

/** The phone's database, which is kept across logins. */
vi.mock('../src/shell/database', () => {
  // The map lives outside the class, so a Database opened later under the same name finds the
  // earlier rows.
  const tables = new Map<string, Map<string, [unknown, unknown]>>()
  // Keys with different first parts are never before one another, which keeps a range within one
  // conversation.
  const isBefore = ([a, x]: [string, number], [b, y]: [string, number]) => a === b && x < y
  class Database {
    constructor(private name: string) {}
    static open = async (name: string) => new Database(name)
    private table = (table: string) => {
      const key = `${this.name} ${table}`
      if (!tables.has(key)) tables.set(key, new Map())
      return tables.get(key)!
    }
    /**
     * Keys can be arrays, which a Map compares by reference, so they are stored as JSON text.
     */
    get = async (table: string, key: string) => this.table(table).get(JSON.stringify(key))?.[1]
    all = async (table: string) => [...this.table(table).values()].map(([, value]) => value)
    /**
     * The start is included and the end is not: from 3 to 6 returns the rows 3, 4 and 5, sorted by
     * number because the map keeps insertion order.
     */
    async between(table: string, from: [string, number], to: [string, number]) {
      const rows = [...this.table(table).values()] as [[string, number], unknown][]
      const found = rows.filter(([key]) => isBefore(key, to) && !isBefore(key, from))
      return found.sort(([a], [b]) => a[1] - b[1]).map(([, value]) => value)
    }
    /**
     * A value of undefined deletes the row. There is no await in the loop, so no other code sees
     * half of the changes.
     */
    async write(changes: [string, unknown, unknown][]) {
      for (const [table, key, value] of changes) {
        if (value === undefined) this.table(table).delete(JSON.stringify(key))
        else this.table(table).set(JSON.stringify(key), [key, value])
      }
    }
    async clear(...tables: string[]) {
      tables.forEach((table) => this.table(table).clear())
    }
    close() {}
  }
  return { Database }
})

let world: World
beforeEach((context) => {
  // Fake time advances with real time, and faster where a test waits.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  // The age needs no reset, because new connections copy its current value.
  network.isOpen = true
  world = worldOf(context.task.id)
})
// The account is removed while the fake timers are still installed, so nothing that this schedules
// runs on real time.
afterEach(() => {
  setChatAccount()
  vi.useRealTimers()
})

/**
 * Advancing asynchronously also lets promises continue between timers, which the chat needs for
 * its replies and database calls.
 */
const advanceTime = (ms = 100) => vi.advanceTimersByTimeAsync(ms)
const phoneOf = (name: string) => people(world).persons.find((person) => person.name === name)!.phone
const controlChat = (data: Record<string, string>) => controls.chat(world, data)

/**
 * Waits 100 ms but doesn't require a connection, so it also works offline. Calling it again for
 * the same person acts as a restart of the app: the state must come from the database or the
 * server.
 */
async function logIn(name: string): Promise<Chat> {
  const person = people(world).persons.find((it) => it.name === name)!
  const { userSig } = signatureOf(world, person)
  setChatAccount({ userID: person.phone, name, avatar: '', files: () => '', signature: async () => userSig, elsewhere: () => {} })
  await advanceTime()
  return useChat()
}

/** Simulated colleagues reply automatically; the tests ignore these replies. */
const automaticReplies = /^(收到|好的|没问题|我确认|可以)/
/**
 * Gives one entry per message: "-" if recalled, the text, or else the type. Texts used in the
 * tests must not begin with one of the automatic replies, or they would be filtered out.
 */
const textsOf = (chat: Chat, conversationID: string) => {
  const texts = chat
    .historyOf(conversationID)
    .state.messages.map((it) => (it.isRevoked ? '-' : it.type === 'text' ? it.payload.text : it.type))
  return texts.filter((text) => !automaticReplies.test(text))
}

test('messages are sent again automatically for an hour after a lost connection, and arrive only once', async () => {
  const chat = await logIn('李敏')
  const id = `C2C${phoneOf('赵新')}`
  controls.chatFault(world, { op: 'send', break: 'after' })
  const first = chat.sendText(id, 'a')
  await advanceTime(900)
  expect([first.status, textsOf(chat, id)]).toEqual(['success', ['a']])

  // The connection dies without a closed event, so the client has to notice the missing answer
  // itself and send again on a new connection.
  network.age++
  const lostMessage = chat.sendText(id, 'on a dead connection')
  await advanceTime(10_000)
  expect(lostMessage.status).toBe('success')

  // Offline, the message is still "sending" after 10 s and has failed after 20 s. The failed
  // status doesn't end the automatic attempts: it is delivered once the network is back.
  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  const second = chat.sendText(id, 'b')
  await advanceTime(10_000)
  expect(second.status).toBe('sending')
  await advanceTime(10_000)
  expect(second.status).toBe('fail')

  expect(chat.state.conversations[0]!.conversationID).toBe(id)

  network.isOpen = true
  await advanceTime(15_000)
  expect(second.status).toBe('success')

  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  const third = chat.sendText(id, 'c')
  // After a whole hour offline the automatic attempts are over, so the message stays failed until
  // the user sends it again.
  await advanceTime(3_600_000)
  network.isOpen = true
  await advanceTime(15_000)
  expect(third.status).toBe('fail')
  chat.resend(third)
  // A second tap on the same message must not deliver it twice; the recipient's history below
  // contains "c" once.
  chat.resend(third)
  await advanceTime(100)
  const other = await logIn('赵新')
  await other.loadOlder(`C2C${phoneOf('李敏')}`)
  expect([third.status, textsOf(other, `C2C${phoneOf('李敏')}`)]).toEqual(['success', ['a', 'on a dead connection', 'b', 'c']])
})

test('messages written offline are shown and arrive in order, however long each of them has waited', async () => {
  const chat = await logIn('李敏')
  const id = `C2C${phoneOf('赵新')}`
  await chat.loadOlder(id)
  const seenTexts = new Set<string>()
  // The sync flush records every intermediate state, even one that lasts less than a tick. The set
  // keeps first appearances in order, so a message that vanished briefly or changed places would
  // add another entry.
  const stop = watchEffect(() => seenTexts.add(textsOf(chat, id).join()), { flush: 'sync' })
  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  chat.sendText(id, '1')
  await advanceTime(18_000)
  chat.sendText(id, '2')
  // When the network returns, the first message has waited 22 s and the second 4 s. One is past
  // the time after which a message counts as failed and the other isn't, yet the order must hold.
  await advanceTime(4000)
  network.isOpen = true
  await advanceTime(15_000)
  stop()
  expect([...seenTexts]).toEqual(['', '1', '1,2'])
  expect(chat.historyOf(id).unsent).toBeUndefined()
})

test('renaming a group offline succeeds if the connection is back before the time limit', async () => {
  const chat = await logIn('李敏')
  const { groupID } = await chat.createGroup([phoneOf('王强')], '小组')
  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  const renaming = chat.ask('renameGroup', { groupID, name: '大组' }, { isRepeatable: true })
  // The expectation is attached before time advances, so a rejection in the meantime already has a
  // handler. The network returns after 12 s, and the answer must come within the next 7 s.
  const isRenamed = expect(renaming).resolves.toMatchObject({ name: '大组' })
  await advanceTime(12_000)
  network.isOpen = true
  await advanceTime(7000)
  await isRenamed
})

test('the chat reconnects after a lost connection, but not while another phone uses the account', async () => {
  const chat = await logIn('李敏')
  // The callback runs 100 ms after the cut, before the chat has had the 3 s in which it
  // reconnects.
  const reconnect = async (whileOffline = () => {}) => {
    controls.chatCut(world, { name: '李敏' })
    await advanceTime()
    whileOffline()
    // As with a full storage, which can't keep the device id.
    localStorage.removeItem('chatDevice')
    await advanceTime(3000)
    return useChat().state.connection
  }
  expect(await reconnect()).toBe('ready')
  expect(await reconnect(() => controls.chatElsewhere(world, { name: '李敏' }))).toBe('elsewhere')
  // Reopening takes the account back. The second value checks that later cuts are again followed
  // by a normal reconnect.
  chat.reopen()
  await advanceTime()
  expect([useChat().state.connection, await reconnect()]).toEqual(['ready', 'ready'])
})

test('messages missed during a lost connection appear once, in order, and count as unread', async () => {
  const chat = await logIn('李敏')
  const id = `C2C${phoneOf('赵新')}`
  const receiveText = (text: string) => controlChat({ as: '赵新', to: '李敏', text })
  receiveText('1')
  await advanceTime()
  await chat.loadOlder(id)
  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  await advanceTime()
  // Written before the others, but the server receives it last. Texts 1 to 4 take the numbers 1 to
  // 4, so this one gets 5 and moves behind them. The recalled "4" keeps its place as "-".
  const ownMessage = chat.sendText(id, 'mine')
  for (const text of ['2', '3', '4']) receiveText(text)
  controlChat({ does: 'revoke', as: '赵新', to: '李敏' })
  await advanceTime(3000)
  expect(textsOf(chat, id)).toEqual(['1', 'mine'])
  network.isOpen = true
  await advanceTime(5000)
  expect(textsOf(chat, id)).toEqual(['1', '2', '3', '-', 'mine'])
  expect([ownMessage.status, ownMessage.seq]).toEqual(['success', 5])
  receiveText('5')
  await advanceTime()
  expect([textsOf(chat, id).at(-1), chat.find(id)!.unreadCount]).toEqual(['5', 5])

  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  // Not awaited, because it can't reach the server yet. The reading must cover just what had
  // arrived by then: "6" comes later and stays unread, which gives 1.
  void chat.markAsRead(id)
  await advanceTime(60_000)
  receiveText('6')
  network.isOpen = true
  await advanceTime(20_000)
  expect(chat.find(id)!.unreadCount).toBe(1)
})

test('a conversation with only a draft or a failed message stays in the list after a reconnect and a restart', async () => {
  const chat = await logIn('李敏')
  const conversationIds = ['赵新', '周岚'].map((name) => `C2C${phoneOf(name)}`)
  const isListed = (it: Chat) => conversationIds.map((id) => Boolean(it.find(id)))
  expect(isListed(chat)).toEqual([false, false])
  chat.keepDraft(conversationIds[0]!, 'draft')
  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  chat.sendText(conversationIds[1]!, 'first')
  // The hour uses up the automatic attempts, so the message is still unsent when the network
  // returns.
  await advanceTime(3_600_000)
  network.isOpen = true
  await advanceTime(15_000)
  expect(isListed(chat)).toEqual([true, true])
  expect(isListed(await logIn('李敏'))).toEqual([true, true])
})

test('after a reconnect, an open conversation without messages still has its name', async () => {
  const chat = await logIn('李敏')
  const { conversationID } = await chat.findOrLoadConversation(`C2C${phoneOf('韩立军')}`)
  // The conversation was loaded by id and has no messages; refreshing the list after the cut must
  // neither drop it nor lose its name.
  controls.chatCut(world, { name: '李敏' })
  await advanceTime(3000)
  expect([chat.state.connection, chat.find(conversationID)?.showName]).toEqual(['ready', '韩立军'])
})

test('a conversation with an unsent message moves to the top when the other person writes, even after a restart', async () => {
  const before = await logIn('李敏')
  network.isOpen = false
  controls.chatCut(world, { name: '李敏' })
  before.sendText(`C2C${phoneOf('赵新')}`, 'unsent')
  // Gives the unsent message time to reach the database before the restart.
  await advanceTime()
  network.isOpen = true
  const chat = await logIn('李敏')
  // 赵新 writes a second after 周岚 and must come first. The summary must show the received text, not
  // the older unsent one.
  for (const name of ['周岚', '赵新']) {
    await advanceTime(1000)
    controlChat({ as: name, to: '李敏', text: `from ${name}` })
  }
  await advanceTime()
  const first = chat.state.conversations[0]!
  expect([first.showName, summaryOf(chat.lastOf(first), chat.userID)]).toEqual(['赵新', 'from 赵新'])
})

test('the first login shows the number of waiting to-dos', async () => {
  const { state } = await logIn('陈国栋')
  expect(state.conversations.find(({ showName }) => showName === 'system')?.unreadCount).toBeGreaterThan(0)
})

test('two accounts on one phone see only their own chats, even offline', async () => {
  const first = await logIn('李敏')
  const id = `C2C${phoneOf('王强')}`
  await first.loadOlder(id)
  first.keepDraft(id, 'draft')
  const before = textsOf(first, id)
  // Makes sure that the comparison at the end isn't made between two empty histories.
  expect(before.length).toBeGreaterThan(5)
  await advanceTime()

  const second = await logIn('赵新')
  expect([second.state.conversations, second.draftOf(id), textsOf(second, id)]).toEqual([[], '', []])
  // The first chat object is still held after the account has changed. What it sends must not show
  // up in the second account.
  first.sendText(id, 'late')
  await advanceTime(1000)
  expect(second.state.conversations).toEqual([])

  // Without a network, the history and the draft can come only from the phone's database. The
  // slice ignores anything added after the first messages.
  network.isOpen = false
  const reopenedChat = await logIn('李敏')
  await reopenedChat.loadOlder(id)
  expect([textsOf(reopenedChat, id).slice(0, before.length), reopenedChat.draftOf(id)]).toEqual([before, 'draft'])
})

test('older messages load without gaps, even if the user has removed newer messages from this phone', async () => {
  const chat = await logIn('李敏')
  const id = controls.longChat(world, { to: '赵新', count: '40' })
  await advanceTime()
  const { state } = chat.historyOf(id)
  const getSequence = () => state.messages.map(({ seq }) => seq)
  await chat.loadOlder(id)
  // The first page held the messages 26 to 40. With all of them removed, the next page must still
  // continue below 26 and bring 11 to 25.
  for (const message of state.messages) chat.remove(message)
  await chat.loadOlder(id)
  expect([getSequence().at(0), getSequence().at(-1), state.messages.length, state.isCompleted]).toEqual([11, 25, 15, false])

  const pendingLoad = chat.loadOlder(id)
  // The history is cut to 21 to 25 while the page below 11 is still loading. Adding that page
  // would leave a gap from 11 to 20, so it must be dropped. The two loads below then bring 6 to 20
  // and 1 to 5.
  chat.historyOf(id).trim(5)
  await pendingLoad
  expect(getSequence()).toEqual([21, 22, 23, 24, 25])
  for (let page = 0; page < 2; page++) await chat.loadOlder(id)
  expect([getSequence().length, state.isCompleted]).toEqual([25, true])
})

test("a message that was recalled before the chat was opened doesn't hide later messages", async () => {
  const id = `C2C${phoneOf('赵新')}`
  const before = await logIn('李敏')
  controlChat({ as: '赵新', to: '李敏', text: 'a' })
  before.sendText(id, 'b')
  await advanceTime()
  const chat = await logIn('李敏')
  // The recall reaches the new chat before any history is loaded. It must not count as the newest
  // known part of the history, or "b" would be missing.
  controlChat({ does: 'revoke', as: '赵新', to: '李敏' })
  await advanceTime()
  await chat.loadOlder(id)
  expect(textsOf(chat, id)).toEqual(['-', 'b'])
})

test('after a restart, the chat list shows the previous message if the user has removed the newest one', async () => {
  const id = `C2C${phoneOf('赵新')}`
  const before = await logIn('李敏')
  for (const text of ['a', 'b']) before.sendText(id, text)
  await advanceTime()
  // Removes "b" on this phone. After the restart the list must respect this and fall back to "a".
  before.remove(before.historyOf(id).state.messages.at(-1)!)
  await advanceTime()
  const chat = await logIn('李敏')
  const first = chat.state.conversations[0]!
  expect([first.conversationID, summaryOf(chat.lastOf(first), chat.userID)]).toEqual([id, 'a'])
})

test('only members can read a group', async () => {
  const owner = await logIn('李敏')
  const { groupID } = await owner.createGroup([phoneOf('王强')], '小组')
  const stranger = await logIn('赵新')
  const conversationID = `GROUP${groupID}`
  // The catch turns a rejection into a value. A request that succeeds gives something other than
  // an Error and fails the test.
  const expectRejection = async (promise: Promise<unknown>) => expect(await promise.catch((failure) => failure)).toBeInstanceOf(Error)
  await expectRejection(stranger.ask('older', { conversationID, before: 99, count: 15 }))
  await expectRejection(stranger.ask('members', { groupID }))
  await expectRejection(stranger.ask('addMembers', { groupID, userIDs: [phoneOf('赵新')] }))
  // Sending reports a refusal through the status instead of throwing. It fails within 100 ms here,
  // so it doesn't wait for the time limit that applies offline.
  const message = stranger.sendText(conversationID, 'hello')
  await advanceTime()
  expect(message.status).toBe('fail')
})

test("a user can't log in as another user", async () => {
  const { userSig } = signatureOf(
    world,
    people(world).persons.find(({ name }) => name === '赵新')!,
  )
  // The signature belongs to 赵新 and the id to 李敏, so the connection must not become ready.
  setChatAccount({ userID: phoneOf('李敏'), name: '', avatar: '', files: () => '', signature: async () => userSig, elsewhere: () => {} })
  await advanceTime(2000)
  expect([useChat().state.connection, useChat().state.conversations.length]).toEqual(['connecting', expect.any(Number)])
  // The short timeout ends the request, which gets no answer without a login.
  expect(
    await useChat()
      .ask('groups', null, { timeout: 50 })
      .catch((failure) => failure),
  ).toBeInstanceOf(Error)
})

test('the chat shows only those enterprises of a contact to which the user also belongs', async () => {
  const colleague = await logIn('何静')
  // The names arrive by two routes, with the conversation and with the group members, and both
  // must apply the same restriction.
  const loadCompanyNames = async () => (await colleague.findOrLoadConversation(`C2C${phoneOf('李敏')}`)).companyNames
  expect(await loadCompanyNames()).toEqual(['苏州澄湖精密机械有限公司'])
  const { groupID } = await colleague.createGroup([phoneOf('李敏')], '小组')
  const members = await colleague.ask('members', { groupID })
  expect(members.find(({ userID }) => userID === phoneOf('李敏'))?.companyNames).toEqual(await loadCompanyNames())
})

// Offsets count UTF-16 units, but one tap must delete a whole visible character. The family emoji
// has three people of 2 units and two joiners of 1, so with the "a" the cursor is at 9. At
// position 0 there is nothing to delete.
test.each([
  ['你好世界', 2, 4, '你好'],
  ['a❤️b', 3, 3, 'ab'],
  ['👍🏽', 4, 4, ''],
  ['a👨‍👩‍👧', 9, 9, 'a'],
  ['ab', 0, 0, 'ab'],
])('删除 in the emoji panel turns "%s" with the selection %i to %i into "%s"', async (text, from, to, expected) => {
  const { vm } = mount(MessageInput, { conversationId: 'C2C' })
  vm.text = text
  vm.togglePanel('emoji')
  // The panel and the new text must be rendered before the selection is set and the button is
  // clicked.
  await nextTick()
  vm.$refs.field.setSelectionRange(from, to)
  vm.$el.querySelector('[aria-label="删除"]').click()
  expect(vm.text).toBe(expected)
})

test('a text that consists only of spaces is not stored as a draft', async () => {
  const { vm } = mount(MessageInput, { conversationId: 'C2C' })
  const draftAfterTyping = async (text: string) => {
    vm.text = text
    await nextTick()
    return useChat().draftOf('C2C')
  }
  // The trailing space in "a " is kept. The single space afterwards must also clear the draft
  // stored before it.
  expect([await draftAfterTyping('a '), await draftAfterTyping(' ')]).toEqual(['a ', ''])
})

test('summaryOf returns [消息] for a message of an unknown type, and nothing for an empty text', () => {
  // The cast allows messages outside the type: a text without content must give an empty string,
  // not undefined.
  const messages = [{ type: 'text', payload: {} }, { type: 'poll' }] as unknown as Message[]
  expect(messages.map((message) => summaryOf(message, ''))).toEqual(['', '[消息]'])
})

test('avatars without a picture show short initials', () => {
  // The second character of 䶮𬱖 takes two UTF-16 units, so taking the last two units would lose the
  // first character.
  expect(['王小明', '李敏', '䶮𬱖', 'Anna', ''].map(initialsOf)).toEqual(['小明', '李敏', '䶮𬱖', 'A', '暂无'])
})

test('the chat list shows short dates such as 昨天 or 周一', () => {
  // Months count from 0, so this is Wednesday, 20 May 2026. Calendar days decide, not hours: 23:59
  // on the 19th is about ten hours earlier and still 昨天.
  const now = new Date(2026, 4, 20, 10, 0).getTime()
  const at = (...date: [number, number, number, number, number]) => new Date(...date).getTime()
  expect(
    [at(2026, 4, 20, 9, 5), at(2026, 4, 19, 23, 59), at(2026, 4, 18, 8, 0), at(2026, 0, 2, 8, 0), at(2025, 0, 2, 8, 0)].map((time) =>
      dayOf(time, now),
    ),
  ).toEqual(['09:05', '昨天', '周一', '1月2日', '2025年1月2日'])
  // A message one minute after the previous one gets no separator.
  expect([separatorOf(now, now - 60_000, now), separatorOf(at(2026, 4, 19, 8, 0), 0, now)]).toEqual(['', '昨天 08:00'])
})
