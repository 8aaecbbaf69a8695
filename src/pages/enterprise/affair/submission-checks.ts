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
import { getAffairRequest, type AffairParams } from './params'

/** What has just been submitted is among the newest ones. */
export const newestQuery = { pageSize: 15, pageNum: 1, title: '', formIds: '', level: '', bizId: '' }

/** The submitted input of a step or another action. */
export interface StepInput {
  opinion?: string
  /** File ids. */
  bpmFiles?: string
  formDataJson?: string
  [more: string]: unknown
}

/** The types of the opinions that each action leaves. */
export const opinionCodes = {
  [StepType.back]: [3, 5],
  [StepType.forward]: [1, 2, 4],
  [StepType.read]: [6],
  end: [5],
  forward: [7],
  reception: [8],
}

const splitIds = (ids = ''): string[] => ids.split(',').filter(Boolean)

/** Loads an affair as users see it who have no task in it any more. */
export function fetchAsOutsider({ $d: { api } }: Host, ids: Partial<AffairParams>): Promise<AffairItem> {
  const { functionId, query } = getAffairRequest({ ...ids.ext, ...ids, ext: {}, state: AffairState.handled } as AffairParams)
  return api.affair.getProcessData(query, [ids.bizId, functionId], background)
}

export const hasFiles = ({ bpmFileList }: AffairItem, ids?: string): boolean =>
  splitIds(ids).every((id) => bpmFileList?.some((file) => file.id === id))

function hasSubmittedInput(item: AffairItem, { bpmFiles, formDataJson }: StepInput): boolean {
  const form = formDataJson && JSON.parse(formDataJson)
  return (
    hasFiles(item, bpmFiles) && (!form || hasSubmittedValues(parseJson<FormDataRecord>(item.formData?.data, { formElements: [] }), form))
  )
}

/** Returns a function that checks whether the server has saved an action, with its opinion, files and values. */
export function wasRecorded(
  host: Host,
  { params, pageInfo }: Affair,
  action: keyof typeof opinionCodes,
): (input: StepInput) => Promise<boolean> {
  const taskId = params.taskId || params.ext.taskId
  const earlierOpinionIds = pageInfo.value!.bpmTaskOpinionVoList?.map(({ opinionId }) => opinionId)
  // The user can revoke an affair without having a task in it.
  const isOfTask = (it: TaskOpinion) => (action === 'end' ? !earlierOpinionIds?.includes(it.opinionId) : it.taskId === taskId)
  return async (input) => {
    const item = await fetchAsOutsider(host, params)
    const isExpectedOpinion = (it: TaskOpinion) =>
      isOfTask(it) && opinionCodes[action].includes(Number(it.type?.key)) && (it.opinion ?? '') === (input.opinion ?? '')
    return Boolean(item.bpmTaskOpinionVoList?.some(isExpectedOpinion)) && hasSubmittedInput(item, input)
  }
}

/** Finds a new affair among the issued ones. The earlier ones are loaded while the user still writes the opinion. */
export function findCreatedAffair(host: Host, affair: Affair): FindCreated<StepInput, IssuedAffair> {
  const fetchIssued = async () => pageOf(await host.$d.api.affair.sentList(newestQuery, [], background)).rows
  let earlierRows: Promise<IssuedAffair[]> | undefined = fetchIssued()
  earlierRows.catch(() => {})
  return {
    rows() {
      const rows = earlierRows ?? fetchIssued()
      earlierRows = undefined
      return rows
    },
    matches: async (row, input) =>
      row.bpmDefId === affair.pageInfo.value!.bpmDefId &&
      urgencyCode(row.level) === input.level &&
      (row.createrOpinion ?? '') === input.opinion &&
      hasSubmittedInput(await fetchAsOutsider(host, { ...row, level: input.level }), input),
  }
}
