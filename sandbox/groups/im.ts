/*
 * Keeps discussions and meetings about business records, takes complaints and shared records, and
 * answers public requests for meeting links and app downloads. Both kinds of talk lie in one list
 * per world, which `talksOf` filters by record and kind after adding samples for a record it
 * hasn't met. A discussion also has a chat room under the same id, made by `openRoom`, so ending
 * one through its handler changes both the talk and the room. Complaints and shared records are
 * only collected here, for the controls to return.
 */
import edition from '@edition'
import type { DownloadInfo, MeetingInfo } from '../../src/http/groups/form'
import type { Meeting } from '../../src/http/groups/im'
import { addRoom, notifyRoom } from '../chat/rooms'
import { addPastMessage } from '../chat/sample'
import { stateOf } from '../chat/socket'
import { findFile } from '../files'
import { findFunction, mayRun } from '../forms/catalogue'
import { recordsOf } from '../forms/records'
import { ensureFound, paged, perWorld, refuse, type Handlers, type HandlersFor, type Call, type Controls, type PublicCall } from '../core'
import { people } from '../people'
import { timestamp } from '../sample'

/** Records that users have shared in chats, newest last. */
const sharedRecords = perWorld((): Record<string, string>[] => [])

/**
 * `by` holds the person's name, not an id. `pictures` holds the ids of files that were found when
 * the complaint was made.
 */
interface Complaint {
  by: string
  type: string
  targetId: string
  content: string
  pictures: string[]
}
const complaints = perWorld((): Complaint[] => [])

/** A discussion or a meeting about a record or an affair. */
interface Talk {
  /**
   * For a discussion, this is also the key of its chat room.
   */
  id: string
  business: string
  isMeeting: boolean
  /**
   * A person's id, like those in `members`, and not the id of a membership.
   */
  creatorId: string
  members: string[]
  created: string
  /**
   * Stays 0 for a talk begun with `startTalk`; the samples have fixed lengths.
   */
  minutes: number
  isActive: boolean
  /** True if the meeting can be replayed. */
  archived: boolean
}
/**
 * Samples are appended from newest to oldest and started talks are put in front, so the lists come
 * out newest first without sorting.
 */
const talks = perWorld((): Talk[] => [])

/** The discussions or meetings about a record. The first call for a record creates samples, one of each still active. */
function talksOf({ world, unit }: Call, business: string, isMeeting: boolean): Talk[] {
  if (!business) refuse('请选择业务数据')
  const all = talks(world)
  // The kind isn't compared, because one pass creates the samples of both kinds.
  if (!all.some((it) => it.business === business)) {
    const { persons, memberships } = people(world)
    // In a unit with fewer than three members, `members[1]` or `members[2]` below is undefined.
    // The default of `creatorId` then makes the leader the creator.
    const members = memberships.filter((membership) => membership.unit === unit.id).map((membership) => membership.person)
    const leader = persons.find(({ name }) => name === '李敏')!.id
    // `days` decides the state: 0 gives an active talk, 1 an ended one, and 6 an ended one that
    // can be replayed if it is a meeting. The `Set` removes repeats when the creator or leader is
    // also among the first three members.
    const sample = (days: number, minutes: number, isMeeting: boolean, creatorId = leader): Talk => ({
      id: world.newId(isMeeting ? 'meeting' : 'group'),
      business,
      isMeeting,
      creatorId,
      members: [...new Set([creatorId, leader, ...members.slice(0, 3)])],
      created: timestamp(-1 - days, '09:30'),
      minutes,
      isActive: days === 0,
      archived: isMeeting && days > 1,
    })
    // The loop variable hides the parameter of the same name: three samples of each kind are made,
    // whichever kind was asked for.
    for (const isMeeting of [false, true])
      all.push(sample(0, 25, isMeeting), sample(1, 48, isMeeting, members[1]), sample(6, 73, isMeeting, members[2]))
    // The record had no talks before this block, so the loop meets just the new discussions and
    // opens no room twice.
    for (const talk of all) if (talk.business === business && !talk.isMeeting) openRoom({ world }, talk)
  }
  return all.filter((it) => it.business === business && it.isMeeting === isMeeting)
}

/** Creates the chat group of a discussion. */
function openRoom({ world }: Pick<Call, 'world'>, { id, members, creatorId, isActive, created }: Talk, name = '业务讨论'): void {
  const person = (personId: string) => people(world).persons.find((it) => it.id === personId)!
  const state = stateOf(world)
  const leader = person(creatorId)
  // The chat identifies people by phone number, so the ids are translated.
  const phones = members.map((member) => person(member).phone)
  const room = addRoom(state, id, phones, { name, ownerID: leader.phone })
  room.isClosed = !isActive
  // The first message is dated back to the start of the discussion. Dashes become slashes because
  // the date has a space before the time, a form that engines don't parse alike when written with
  // dashes.
  addPastMessage(state, room, leader.phone, 'tip', { text: `${leader.name}发起了讨论` }, new Date(created.replaceAll('-', '/')).getTime())
  // Comes last, so that the room already has its closed state and first message when the notice
  // goes out.
  notifyRoom(state, room)
}

/**
 * 48 gives `48分钟`, 73 gives `1小时13分钟`, and 60 gives `1小时0分钟`.
 */
const duration = (minutes: number) => (minutes < 60 ? `${minutes}分钟` : `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`)
const timesOf = ({ created, minutes }: Talk) => ({ gmtCreate: created, timeDesc: duration(minutes) })
/**
 * Once a talk has ended, nobody can enter or delete it, not even its creator.
 */
const rightsOf = ({ person }: Call, { isActive, members, creatorId }: Talk) => ({
  isActive,
  canGetIn: isActive && members.includes(person.id),
  canDelete: isActive && creatorId === person.id,
})
const asMeeting = (talk: Talk): Meeting & { groupId: string } => ({
  id: talk.id,
  groupId: `im-${talk.id}`,
  imGroupId: `im-${talk.id}`,
  ...timesOf(talk),
  state: talk.isActive ? 1 : 0,
  last: talk.archived,
})

function startTalk(call: Call, isMeeting: boolean): Talk {
  const { world, person, unit, fields } = call
  const { businessId = '', personIds = '' } = fields
  // Called for its side effects: it refuses a missing record and creates the samples. Without it,
  // the new talk would count as the record's first, and the samples would never appear.
  talksOf(call, businessId, isMeeting)
  // Splitting an empty text gives one empty entry, which `filter(Boolean)` removes so that the
  // next check can notice that nobody was invited.
  const invited = personIds.split(',').filter(Boolean)
  const { memberships } = people(world)
  if (!invited.length) refuse('请选择参与人员')
  // A single person from outside the caller's unit is enough to refuse the whole request.
  if (!invited.every((id) => memberships.some((membership) => membership.person === id && membership.unit === unit.id)))
    refuse('参与人员不在本组织中')
  const talk: Talk = {
    id: world.newId(isMeeting ? 'meeting' : 'group'),
    business: businessId,
    isMeeting,
    creatorId: person.id,
    members: [person.id, ...invited],
    created: timestamp(),
    minutes: 0,
    isActive: true,
    archived: false,
  }
  // In front of the samples, the new talk is the one that the info handler finds first among the
  // active ones.
  talks(world).unshift(talk)
  // An empty group name becomes undefined, so that the default name of `openRoom` applies.
  if (!isMeeting) openRoom(call, talk, call.fields.groupName || undefined)
  return talk
}

export default {
  'GET /im/groups/list_condition_business': (call) => {
    const list = talksOf(call, call.fields.businessId!, false)
    return paged(
      list.map((talk) => ({ groupId: talk.id, ...timesOf(talk), ...rightsOf(call, talk) })),
      call.fields,
    )
  },
  'GET /im/groups/meetings/business': (call) => paged(talksOf(call, call.fields.businessId!, true).map(asMeeting), call.fields),
  'GET /im/groups/business/{0}/info': (call) => {
    const groups = talksOf(call, call.path[0]!, false)
    // Without an active discussion, the newest ended one is described, so the rights are all
    // false.
    return rightsOf(call, ensureFound(groups.find(({ isActive }) => isActive) ?? groups[0]))
  },
  'GET /im/groups/getActive': ({ world, fields: { groupId } }) => {
    const talk = ensureFound(talks(world).find(({ id }) => id === groupId))
    // An ended discussion gives null, whereas an unknown id is treated as an error by
    // `ensureFound`.
    return talk.isActive ? { groupId: talk.id } : null
  },
  'GET /im/groups/meetings/getActive': ({ world, fields: { meetingId } }) =>
    asMeeting(ensureFound(talks(world).find(({ id }) => id === meetingId))),
  'POST /im/groups/business': (call) => startTalk(call, false).id,
  'POST /im/groups/meetings': (call) => {
    const { id, imGroupId } = asMeeting(startTalk(call, true))
    return { meetingId: id, imGroupId }
  },
  'POST /im/delIMGroupByCreater': ({ world, person, fields: { groupId } }) => {
    const talk = ensureFound(talks(world).find(({ id }) => id === groupId))
    if (talk.creatorId !== person.id) refuse('只有创建者可以解散讨论')
    talk.isActive = false
    // The room has its own flag, so it must be closed along with the talk. The talk stays listed
    // as ended.
    stateOf(world).rooms.get(talk.id)!.isClosed = true
  },
  'POST /im/complaint': ({ world, person, fields: { type = '', targetId = '', content = '', picture = '' } }) => {
    if (!content.trim()) refuse('请输入投诉内容')
    const pictures = picture.split(',').filter(Boolean)
    // Pictures are uploaded beforehand and named here by id; one unknown id refuses the complaint.
    if (!pictures.every((id) => findFile(world, id))) refuse('图片不存在，请重新上传')
    complaints(world).push({ by: person.name, type, targetId, content, pictures })
  },
  'POST /im/shareBusinessMsg': (call) => {
    const { toAccount, toGroup, title, dataId, functionId } = call.fields
    const { form, fn } = findFunction(call, functionId)
    // Sharing needs a `Show` function that the caller may run, and the record must also be among
    // those that `recordsOf` returns for this call.
    if (fn.kind !== 'Show' || !mayRun(call, form, fn)) refuse('您没有查看该数据的权限')
    ensureFound(recordsOf(call, form).find(({ id }) => id === dataId))
    if (!toAccount) refuse('请选择聊天')
    sharedRecords(call.world).push({ toAccount, toGroup: toGroup!, title: title!, dataId: dataId! })
  },
} satisfies HandlersFor<'im'>

// Links to meetings work without a login.
export const publicHandlers = {
  'GET /im_redirect/share_info/{0}': ({ world, path: [id] }) => {
    const talk = talks(world).find((it) => it.id === id)
    // `===` binds tighter than `??`: a known talk uses its own flag, and without a talk only the
    // id `sample` counts as active. Other unknown ids are refused below.
    const isActive = talk?.isActive ?? id === 'sample'
    if (!talk && !isActive) refuse('会议不存在')
    return {
      state: isActive ? '会议进行中' : '会议已结束',
      meetingName: '交付计划沟通会',
      beginTime: talk?.created ?? timestamp(-1, '09:30'),
      endTime: isActive ? timestamp(1, '18:00') : timestamp(),
      effective: isActive,
    } satisfies MeetingInfo
  },
  'GET /download/getUrl': ({ request }) => {
    // The links use the host and port of the request, so no address has to be configured.
    const { origin } = new URL(request.url)
    return {
      ios: `${origin}/#ios`,
      android: `${origin}/#android`,
      product: edition.packageName,
      downloadName: edition.name,
    } satisfies DownloadInfo
  },
} satisfies Handlers<PublicCall>

/**
 * In `endTalks`, any non-empty `archived` counts as true, even `0`, since it arrives as text.
 */
export const controls = {
  sharedRecords: (world) => sharedRecords(world),
  /** Ends all discussions and meetings. */
  endTalks: (world, { archived }) => talks(world).forEach((talk) => Object.assign(talk, { isActive: false, archived: Boolean(archived) })),
  complaints: (world) => complaints(world),
} satisfies Controls
