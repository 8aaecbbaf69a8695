/*
 * Fills a chat state with ready-made history, so that a user finds conversations at the first
 * login. Rooms come from addRoom and messages from addPastMessage, which bypasses notifyRoom; this
 * history is therefore not in the delivered lists and reaches a phone through conversation entries
 * and the older operation. Read positions are set by hand and decide the unread counts. The
 * samples name persons, whose phone numbers serve as user IDs.
 */
import type { Contents, MessageType } from '../../src/chat/records'
import { todos } from '../flows/todos'
import { asMessage } from '../flows/rows'
import type { Call, World } from '../core'
import { people } from '../people'
import { picture } from '../pictures'
import { addRoom, conversationIdFor, directRoomId, personOf, notifyRoom, countTodos, type ChatState, type Room } from './rooms'

/** Lines are "name|text" or "name|type|JSON", 130 seconds apart. */
const sampleConversations: Record<
  string,
  { days: number; time: string; members: string; owner?: string; isMuted?: boolean; unread?: number; lines: string[] }
> = {
  王强: {
    days: 0,
    time: '08:42',
    members: '李敏 王强',
    unread: 2,
    lines: [
      '李敏|王强，昨天到的那批 6204 轴承入库了吗？',
      '王强|入了，一共 1200 套，抽检 20 套都合格',
      '李敏|好的，数量和送货单对得上吧',
      '王强|对得上。就是外箱有三个压坏了，我拍了照片',
      `王强|image|${JSON.stringify({ url: `/space/${picture('photo', 'package', '外箱')}`, width: 640, height: 480 })}`,
      '李敏|先单独放，我和供应商说',
      '王强|明白',
      '王强|另外 A 区货架今天要盘点，下午两点以前先别安排出库',
    ],
  },
  何静: {
    days: 1,
    time: '16:05',
    members: '李敏 何静',
    lines: [
      '何静|常州华东电机那边问，这个月的对账单什么时候能发',
      '李敏|财务今天在核，最晚周五给他们',
      '何静|好，我先回复客户',
      '李敏|辛苦了',
    ],
  },
  郑志远: {
    days: 3,
    time: '10:20',
    members: '李敏 郑志远',
    lines: ['郑志远|李总，下周一客户来看机加工车间，方便一起接待吗？', '李敏|可以，把人数和到达时间发我'],
  },
  'jiaofu|华东电机交付群': {
    days: 0,
    time: '09:15',
    members: '李敏 王强 张伟 姜涛 郑志远 何静',
    owner: '李敏',
    unread: 1,
    lines: [
      '郑志远|客户确认了，第二批 300 件周四提货',
      '姜涛|计划已经排好，周三晚上完工',
      '张伟|3 号机床今天换刀，不影响进度',
      '王强|包装材料够的，木箱还有 40 个',
      '姜涛|@李敏 第三批的交期要不要跟着提前？',
    ],
  },
  'xingzheng|行政通知群': {
    days: 2,
    time: '11:30',
    members: '沈佳怡 李敏 王强 陈国栋 周岚 许家豪 朱明辉 曹振华',
    owner: '沈佳怡',
    isMuted: true,
    unread: 3,
    lines: [
      '沈佳怡|周五下午四点消防演练，请各部门提前安排好值守',
      '沈佳怡|食堂本周起增加晚餐，需要的同事在系统里报餐',
      '周岚|收到',
      '许家豪|收到',
    ],
  },
}

/**
 * A name used in the samples must belong to a person of this world; an unknown one throws a
 * TypeError here.
 */
const phoneOf = (world: World, name: string) => people(world).persons.find((person) => person.name === name)!.phone

/** Counts from yesterday, so that no message has a future time. */
function dayAt(days: number, time: string): number {
  const date = new Date()
  const [hours, minutes] = time.split(':').map(Number) as [number, number]
  // With days 0 this is yesterday. A day below 1 rolls back into the previous month: on 2 May,
  // days 3 gives setDate(-2), which is 28 April.
  date.setDate(date.getDate() - 1 - days)
  date.setHours(hours, minutes, 0, 0)
  return date.getTime()
}

/** Adds an old message without notifying anyone. */
export function addPastMessage<T extends MessageType>(
  { world }: ChatState,
  room: Room,
  from: string,
  type: T,
  payload: Contents[T],
  time: number,
): void {
  // A message with seq n sits at index n - 1. Unread counts and paging slice by that rule, so
  // messages may only be appended.
  room.messages.push({ ID: world.newId('m'), type, payload, seq: room.messages.length + 1, time, from } as Room['messages'][number])
}

export function addSamples(state: ChatState): void {
  const { world } = state
  for (const [key, { days, time, members, owner, isMuted = false, unread = 0, lines }] of Object.entries(sampleConversations)) {
    // A key with "|" holds the id and name of a group. Without it the key is just a label, and the
    // room id comes from the two phones.
    const [id = '', name] = key.split('|')
    const phones = members.split(' ').map((member) => phoneOf(world, member))
    const room = addRoom(
      state,
      name ? id : directRoomId(phones[0]!, phones[1]!),
      phones,
      name ? { name, ownerID: phoneOf(world, owner!) } : {},
    )
    const startTime = dayAt(days, time)
    lines.forEach((line, i) => {
      // Two parts make a text, held in `type`; three make a type and its JSON. A "|" inside a text
      // would send the rest to JSON.parse.
      const [sender = '', type = '', content] = line.split('|')
      const sentAt = startTime + i * 130_000
      if (content) addPastMessage(state, room, phoneOf(world, sender), type as 'image', JSON.parse(content), sentAt)
      else addPastMessage(state, room, phoneOf(world, sender), 'text', { text: type }, sentAt)
    })
    for (const memberState of room.members.values()) memberState.readSeq = lines.length
    // Runs after the loop, which would otherwise reset the position. With 8 lines and unread 2,
    // readSeq is 6, and messages 7 and 8 count as unread because someone else wrote them.
    Object.assign(room.members.get(phoneOf(world, '李敏'))!, { isMuted, readSeq: lines.length - unread })
  }
  for (const phone of ['李敏', '王强'].map((name) => phoneOf(world, name))) addServices(state, phone)
}

/** Adds sample notices from a service account. */
function addServices(state: ChatState, phone: string): void {
  const { world } = state
  const notices = addRoom(state, directRoomId('notice', phone), ['notice', phone])
  addPastMessage(state, notices, 'notice', 'text', { text: '您提交的“采购申请”已通过审批' }, dayAt(1, '15:40'))
  const [todo] = todos({ world, person: personOf(world, phone), fields: {} } as unknown as Call)
  if (todo) {
    const entity = asMessage(world, todo)
    const card = { title: `${entity.senderName}提醒您处理：${entity.titile}`, data: { entity } }
    addPastMessage(state, notices, 'notice', 'custom', { data: JSON.stringify(card) }, dayAt(0, '08:30'))
  }
  // The approval counts as read; the to-do card, if one was added, has seq 2 and stays unread.
  notices.members.get(phone)!.readSeq = 1
}

/** Adds the conversation with the account "system" for a user who has to-dos. */
export function signalTodos(state: ChatState, phone: string): void {
  const id = directRoomId('system', phone)
  // Login and every ping call this, so an existing room ends it; a second addRoom would replace
  // the room and lose its messages and settings.
  if (state.rooms.has(id) || !countTodos(state, phone)) return
  addPastMessage(state, addRoom(state, id, ['system', phone]), 'system', 'text', { text: '新待办提醒' }, dayAt(0, '08:00'))
}

/** Creates a conversation with `count` messages, and returns its id. */
export function addLongConversation(state: ChatState, as: string, to: string, count: number): string {
  const [ownPhone, otherPhone] = [phoneOf(state.world, as), phoneOf(state.world, to)]
  const room = addRoom(state, directRoomId(ownPhone, otherPhone), [ownPhone, otherPhone])
  const sampleTexts = [
    '好的',
    '这批货明天下午到仓库，先放在 B 区',
    '收到',
    '图纸第三页的公差要改，改好以后重新发一版给车间，今天下班前给我',
    '数量对吗？',
    '1200 件，已经点过两遍，和送货单一致',
  ]
  // The last message is ten minutes old: a count of 3 gives 30, 20 and 10 minutes ago.
  const startTime = Date.now() - count * 600_000
  for (let i = 0; i < count; i++) {
    const text = `${i + 1}. ${sampleTexts[i % 6]}${i % 7 ? '' : `，${sampleTexts[(i + 3) % 6]}`}`
    addPastMessage(state, room, i % 3 ? ownPhone : otherPhone, 'text', { text }, startTime + i * 600_000)
  }
  // Must precede notifyRoom, which computes the unread counts it sends from readSeq.
  for (const memberState of room.members.values()) memberState.readSeq = count
  notifyRoom(state, room)
  return conversationIdFor(room, ownPhone)
}
