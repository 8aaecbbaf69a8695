import type { AffairDraft, AffairMessage, IssuedAffair } from '@/http/groups/affair'
import { reactiveNow, toChinaTime } from '@/shell/clock'
import { datetime } from '@/utils/datetime'
import { urgencyCode } from '@/utils/urgency'
import type { AffairState } from '../codes'
import type { AffairOpenParams } from '../open'

/** An affair as the lists show and open it. */
export interface AffairRow {
  id: string
  title: string
  /** Undefined for a draft. */
  level?: number
  facts: [name: string, text: string][]
  /** Shown instead of the details if the affair belongs to another enterprise. */
  orgName?: string
  sender: string
  /** A file id. */
  logo: string
  time: string
  affairParams: Omit<AffairOpenParams, 'state'>
}

type Message = Pick<AffairMessage, 'id'> & Partial<AffairMessage>
type Issued = Pick<IssuedAffair, 'id'> & Partial<IssuedAffair> & { data?: object }
type Draft = Pick<AffairDraft, 'id'> & Partial<AffairDraft>

const removeEmptyFacts = (facts: [name: string, text?: string][]) => facts.filter((fact): fact is [string, string] => Boolean(fact[1]))
const senderAndTime = ({ senderName = '', senderLogoId = '', gmtModified, gmtCreate }: Partial<AffairMessage>) => {
  const time: string | number = gmtModified || gmtCreate || ''
  // Some servers send milliseconds.
  const text = typeof time === 'number' ? datetime.formatDate2Str('yyyy-MM-dd HH:mm:ss', time)! : time
  return { sender: senderName, logo: senderLogoId, time: text }
}

/** `identities`: the user's own, then those that have delegated their tasks to the user. */
export function messageRow(message: Message, identities: unknown[]): AffairRow {
  const { id, titile = '', summary, orgName, data } = message
  const level = urgencyCode(message.level)
  return {
    id,
    title: titile,
    level,
    orgName,
    ...senderAndTime(message),
    facts: removeEmptyFacts([
      ['留言摘要', summary],
      ['流程名称', data?.bpmDefName],
      ['节点描述', data?.processNode],
    ]),
    affairParams: { ...data, taskId: data?.taskId || findTaskId(data?.taskMap, identities), taskMap: {}, messageId: id, level },
  }
}

export function issuedRow(affair: Issued): AffairRow {
  const { id, nodeName = '', createrOpinion, bpmDefName, processNode, data } = affair
  const level = urgencyCode(affair.level)
  return {
    id,
    title: nodeName,
    level,
    ...senderAndTime(affair as Partial<AffairMessage>),
    facts: removeEmptyFacts([
      ['留言摘要', createrOpinion],
      ['流程名称', bpmDefName],
      ['节点描述', processNode],
    ]),
    affairParams: { ...(data ?? affair), messageId: id, level },
  }
}

export function draftRow(draft: Draft): AffairRow {
  const { id, biz, bpmDefName = '', formDefName, ext } = draft
  return {
    id,
    title: bpmDefName,
    ...senderAndTime(draft),
    facts: removeEmptyFacts([
      ['表单名称', formDefName],
      ['草稿类型', ext?.messageId ? '待办草稿' : '发起草稿'],
    ]),
    affairParams: { ...draft, bizId: biz, level: 1, ext: JSON.stringify(ext) },
  }
}

/** The parameters of the page of an affair. The row's own ones have priority. */
export const openParams = (state: AffairState, { affairParams }: AffairRow, hasMoreTodo: boolean): AffairOpenParams => ({
  state,
  beFrom: 'flow',
  hasMoreTodo,
  ...affairParams,
})

/** The task of the first identity that has one. */
export function findTaskId(taskMap: Record<string, unknown> = {}, identities: unknown[] = []): string | undefined {
  const tasks = Object.entries(taskMap)
  return identities.map((identity) => tasks.find(([, holder]) => String(holder) === String(identity))?.[0]).find(Boolean)
}

/** The tags of the filter are codes of the urgency and ids of forms. */
export function splitTags(tags: string[]): { formIds: string; level: string } {
  const levels = ['1', '2', '3']
  return {
    formIds: tags.filter((tag) => !levels.includes(tag)).join(),
    level: levels.filter((level) => tags.includes(level)).join(),
  }
}

export const countText = (count?: number): string => (count === undefined ? '' : `(${count > 99 ? '99+' : count})`)

/** "今天 09:20", "昨天 17:05", "12-03 08:15", "2025-12-03". `time` is in China time. */
export function formatRelativeTime(time: string, now = new Date(toChinaTime(reactiveNow()))): string {
  const at = new Date(time.replace(' ', 'T'))
  if (Number.isNaN(at.getTime())) return time
  const [date = '', clock = ''] = time.split(' ')
  const midnight = (day: Date) => new Date(day.getFullYear(), day.getMonth(), day.getDate()).getTime()
  const days = Math.round((midnight(now) - midnight(at)) / 86_400_000)
  if (days === 0 || days === 1) return `${days ? '昨天' : '今天'} ${clock.slice(0, 5)}`
  return at.getFullYear() === now.getFullYear() ? `${date.slice(5)} ${clock.slice(0, 5)}` : date
}
