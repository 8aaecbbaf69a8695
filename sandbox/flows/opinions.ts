/*
 * Shows the opinions given on an affair and lets people reply to them. Both reading and replying
 * start from `find`, which locates the affair by one of its opinions and then fetches it through
 * `affairOf`, so the conditions set there for the caller apply. Replies are changed directly in
 * the opinion's own array.
 */
import type { TaskOpinion } from '../../src/http/groups/affair'
import type { Act, Affair, Opinion, Reply } from '../affairs'
import { affairs } from './samples'
import { ensureFound, refuse, type Call, type World } from '../core'
import { timestamp } from '../sample'
import { stepName, personAt } from './context'
import { affairOf } from './todos'

/** The code determines the colour in the app. */
const types: Record<Act, [code: number, name: string]> = {
  start: [1, '发起'],
  submit: [2, '提交'],
  back: [3, '退回'],
  approve: [4, '批准'],
  refuse: [5, '拒绝'],
  revoke: [5, '撤销'],
  read: [6, '已阅'],
  transfer: [7, '转交'],
  recall: [8, '取回'],
}

export function asOpinion(world: World, affair: Affair, opinion: Opinion): TaskOpinion {
  const { name, logo } = personAt(world, opinion.membership)
  // `refuse` and `revoke` share a key, so only the name tells them apart.
  const [key, type] = types[opinion.act]
  return {
    opinionId: opinion.id,
    taskId: opinion.task,
    identityId: opinion.membership,
    name,
    logo,
    nodeName: stepName(affair, opinion.step),
    type: { key, name: type },
    opinion: opinion.text,
    gmtCreate: opinion.at,
    bpmTaskReplyVos: opinion.replies.map((reply) => ({
      id: reply.id,
      bpmOpinionId: opinion.id,
      parentId: reply.parent,
      senderId: reply.sender,
      senderName: personAt(world, reply.sender).name,
      senderLogo: personAt(world, reply.sender).logo,
      receiverName: personAt(world, reply.receiver).name,
      message: reply.message,
      gmtCreate: reply.at,
    })),
  }
}

function find(call: Call, matches: (opinion: Opinion) => boolean): { affair: Affair; opinion: Opinion } {
  // The search covers the affairs of the whole world; the `!` below relies on `affairOf` returning
  // the affair with this very id.
  const id = affairs(call.world).find(({ opinions }) => opinions.some(matches))?.id ?? refuse('意见不存在')
  const affair = affairOf(call, id)
  return { affair, opinion: affair.opinions.find(matches)! }
}

export function opinionOf(call: Call, id: string): TaskOpinion {
  const { affair, opinion } = find(call, (it) => it.id === id)
  return asOpinion(call.world, affair, opinion)
}

export function reply(call: Call): void {
  const { world, membership, fields } = call
  const { opinion } = find(call, ({ id }) => id === fields.bpmTaskOpinionId)
  const { message = '', parentId: parent = '' } = fields
  if (!message.trim()) refuse('请输入回复内容')
  const repliedTo =
    parent &&
    ensureFound<Reply>(
      opinion.replies.find(({ id }) => id === parent),
      '该回复已被删除',
    )
  // An answer goes to the sender of the reply it names. If B replies to A's opinion, A receives
  // it; if A then answers that reply, B does.
  const receiver = repliedTo ? repliedTo.sender : opinion.membership
  // An empty `parent` marks a reply to the opinion itself. The message is stored untrimmed, though
  // one of blanks only was refused.
  opinion.replies.push({ id: world.newId('r'), parent, sender: membership.id, receiver, message, at: timestamp() })
}

/** Only the author may remove a reply; replies to it stay. */
export function removeReply(call: Call): void {
  const { opinion } = find(call, ({ replies }) => replies.some(({ id }) => id === call.fields.id))
  // Always finds an index, since `find` chose the opinion by this same reply id.
  const at = opinion.replies.findIndex(({ id }) => id === call.fields.id)
  if (opinion.replies[at]!.sender !== call.membership.id) refuse('只能删除自己的回复')
  opinion.replies.splice(at, 1)
}
