import { parseJson } from '@/components/kolt-form/formUtils'
import { hasSubmittedValues } from '@/components/kolt-form/sent-record'
import type { FormDataRecord } from '@/components/kolt-form/types'
import { pageOf } from '@/components/kolt-paging/paged-list'
import { background } from '@/http/endpoints'
import type { AffairItem, IssuedAffair, TaskOpinion } from '@/http/groups/affair'
import type { FindCreated } from '@/submit/submit-and-verify'
import { urgencyCode } from '@/utils/urgency'
import type { Affair, Host } from './affair'
import { AffairState, StepType } from './codes'
import { getAjaxParams, type Ids } from './params'

/** Only the newest ones: what has just been sent stands there. */
export const newest = { pageSize: 15, pageNum: 1, title: '', formIds: '', level: '', bizId: '' }

/** What the user gives with an act, as it is sent. */
export interface StepInput {
  opinion?: string
  /** File ids. */
  bpmFiles?: string
  formDataJson?: string
  [more: string]: unknown
}

/** The codes of the opinions that the acts leave. */
export const opinionCodes = {
  [StepType.back]: [3, 5],
  [StepType.forward]: [1, 2, 4],
  [StepType.read]: [6],
  end: [5],
  forward: [7],
  reception: [8],
}

const listed = (ids = ''): string[] => ids.split(',').filter(Boolean)

/** An affair as those see it who have nothing to do with it any more. */
export function fetchAsOutsider({ $d: { api } }: Host, ids: Partial<Ids>): Promise<AffairItem> {
  const { functionId, query } = getAjaxParams({ ...ids.ext, ...ids, ext: {}, state: AffairState.handled } as Ids)
  return api.affair.getProcessData(query, [ids.bizId, functionId], background)
}

export const hasFiles = ({ bpmFileList }: AffairItem, ids?: string): boolean =>
  listed(ids).every((id) => bpmFileList?.some((file) => file.id === id))

function hasAll(item: AffairItem, { bpmFiles, formDataJson }: StepInput): boolean {
  const form = formDataJson && JSON.parse(formDataJson)
  return (
    hasFiles(item, bpmFiles) && (!form || hasSubmittedValues(parseJson<FormDataRecord>(item.formData?.data, { formElements: [] }), form))
  )
}

/** Tells whether an act on an affair has reached the server: it notes who did what, and with which words. */
export function wasRecorded(host: Host, { ids, pageInfo }: Affair, act: keyof typeof opinionCodes): (given: StepInput) => Promise<boolean> {
  const taskId = ids.taskId || ids.ext.taskId
  const known = pageInfo.value!.bpmTaskOpinionVoList?.map(({ opinionId }) => opinionId)
  // Whoever revokes an affair does it from no task of his own.
  const isOfTask = (it: TaskOpinion) => (act === 'end' ? !known?.includes(it.opinionId) : it.taskId === taskId)
  return async (given) => {
    const item = await fetchAsOutsider(host, ids)
    const isIt = (it: TaskOpinion) =>
      isOfTask(it) && opinionCodes[act].includes(Number(it.type?.key)) && (it.opinion ?? '') === (given.opinion ?? '')
    return Boolean(item.bpmTaskOpinionVoList?.some(isIt)) && hasAll(item, given)
  }
}

/** Where a new affair stands. The list of those before it is asked for at once, while the user still writes. */
export function findInSent(host: Host, affair: Affair): FindCreated<StepInput, IssuedAffair> {
  const issued = async () => pageOf(await host.$d.api.affair.sentList(newest, [], background)).rows
  let before: Promise<IssuedAffair[]> | undefined = issued()
  before.catch(() => {})
  return {
    rows() {
      const rows = before ?? issued()
      before = undefined
      return rows
    },
    matches: async (row, given) =>
      row.bpmDefId === affair.pageInfo.value!.bpmDefId &&
      urgencyCode(row.level) === given.level &&
      (row.createrOpinion ?? '') === given.opinion &&
      hasAll(await fetchAsOutsider(host, { ...row, level: given.level }), given),
  }
}
