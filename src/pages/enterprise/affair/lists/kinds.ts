import type { ComponentCustomProperties } from 'vue'
import type { PageAnswer, PageRequest } from '@/components/kolt-paging/paged-list'
import { quiet, unveiled } from '@/http/endpoints'
import type { AffairMessage } from '@/http/groups/affair'
import { draftRow, issuedRow, messageRow, taskFor, type AffairRow } from './rows'

export type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$store'>

/** Where an affair stands for the user; `state` opens it, `ename` counts it, `forms` asks for its process forms. */
export const kinds = [
  { cname: '待处理', state: 0, ename: 'todo', forms: 'TODO' },
  { cname: '已处理', state: 2, ename: 'done', forms: 'DONE' },
  { cname: '已发起', state: 3, ename: 'issued', forms: 'ISSUED' },
  { cname: '草稿', state: 4, ename: 'drafts', forms: '' },
] as const
export type AffairKind = (typeof kinds)[number]

export interface AffairSearch {
  title?: string
  bizId?: string
  /** Drafts know neither. */
  formIds?: string
  level?: string
}

export async function findAffairs(
  host: Host,
  { state }: AffairKind,
  { formIds, level, ...search }: AffairSearch,
  { num, size }: PageRequest,
): Promise<PageAnswer<AffairRow>> {
  const { affair } = host.$d.api
  const query = { pageSize: size, pageNum: num, ...search }
  if (state === 4) {
    const { aaData, iTotalDisplayRecords: total } = await affair.draftssList(query, [], unveiled)
    return { rows: aaData.map(draftRow), total }
  }
  if (state === 3) {
    const { aaData, iTotalDisplayRecords: total } = await affair.sentList({ ...query, formIds, level }, [], unveiled)
    return { rows: aaData.map(issuedRow), total }
  }
  const purpose = { state, purposeType: 'TODO', businessType: 'AFFAIR_BPM_NAME' }
  const { aaData, iTotalDisplayRecords: total } = await affair.affairList({ ...query, ...purpose, formIds, level }, [], unveiled)
  await findTasks(host, aaData)
  return { rows: aaData.map(messageRow), total }
}

/** An affair may wait for somebody who entrusted the user with his tasks. */
async function findTasks({ $d, $store }: Host, messages: AffairMessage[]): Promise<void> {
  const find = (identities: unknown[]) => {
    const unknown = messages.map(({ data }) => data).filter((data) => !data?.taskId && Object.keys(data?.taskMap ?? {}).length)
    for (const data of unknown) data.taskId = taskFor(data.taskMap!, identities)
    return unknown.some(({ taskId }) => !taskId)
  }
  if (find([$store.vCurrentUnit.mainIdentityId])) find(await $d.api.affair.entrustParty({}, [], quiet).catch(() => []))
  for (const { data } of messages) if (data?.taskMap) data.taskMap = {}
}
