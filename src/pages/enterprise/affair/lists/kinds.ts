/*
 * Loads one page of affairs for a list and turns it into rows. The state of the chosen kind
 * decides between three endpoints: one for drafts, one for issued affairs and one shared by to-do
 * and handled affairs. Each answer goes through `pageOf` and then through the row mapper that fits
 * its endpoint, so callers get the same shape for each list.
 */
import type { ComponentCustomProperties } from 'vue'
import { pageOf, type PageResult, type PageRequest } from '@/components/kolt-paging/paged-list'
import { background, noOverlay } from '@/http/endpoints'
import { AffairState } from '../codes'
import { draftRow, issuedRow, messageRow, type AffairRow } from './rows'

export type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$store' | 'vCurrentUnit'>

/** `state` is a parameter of the opened affair, `ename` its field in the counts, `forms` the type for loading its forms. */
export const kinds = [
  { cname: '待处理', state: AffairState.todo, ename: 'todo', forms: 'TODO' },
  { cname: '已处理', state: AffairState.handled, ename: 'done', forms: 'DONE' },
  { cname: '已发起', state: AffairState.issued, ename: 'issued', forms: 'ISSUED' },
  { cname: '草稿', state: AffairState.draft, ename: 'drafts', forms: '' },
] as const
export type AffairKind = (typeof kinds)[number]

export interface AffairSearch {
  title?: string
  bizId?: string
  /** Drafts can't be filtered by form or urgency. */
  formIds?: string
  level?: string
}

const totalField = 'iTotalDisplayRecords'

export async function findAffairs(
  host: Host,
  { state }: AffairKind,
  // Some servers require these fields.
  { title = '', formIds = '', level = '', ...search }: AffairSearch,
  { num, size, isBackground }: PageRequest,
): Promise<PageResult<AffairRow>> {
  const { affair } = host.$d.api
  // `search` holds only `bizId` by now; `formIds` and `level` were taken out so that the draft
  // query goes without them.
  const query = { pageSize: size, pageNum: num, title, ...search }
  const options = isBackground ? background : noOverlay
  if (state === AffairState.draft) {
    const { rows, total } = pageOf(await affair.draftssList(query, [], options), totalField)
    return { rows: rows.map(draftRow), count: total }
  }
  if (state === AffairState.issued) {
    const { rows, total } = pageOf(await affair.sentList({ ...query, formIds, level }, [], options), totalField)
    return { rows: rows.map(issuedRow), count: total }
  }
  const purpose = { state, purposeType: 'TODO', businessType: 'AFFAIR_BPM_NAME' }
  // A failed lookup of delegators counts as no delegators, so the list still loads; a failure of
  // `affairList` rejects the whole call.
  const [response, delegatorIds] = await Promise.all([
    affair.affairList({ ...query, ...purpose, formIds, level }, [], options),
    affair.entrustParty({}, [], background).catch(() => []),
  ])
  // The user's own identity must stay first, because `findTaskId` takes the first match: with
  // identities 7, 9 and tasks {a: 9, b: 7} it picks b.
  const identities = [host.vCurrentUnit.mainIdentityId, ...(delegatorIds ?? [])]
  const { rows, total } = pageOf(response, totalField)
  return { rows: rows.map((message) => messageRow(message, identities)), count: total }
}
