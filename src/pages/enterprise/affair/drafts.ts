import { parseJson } from '@/components/kolt-form/formUtils'
import { hasSubmittedValues } from '@/components/kolt-form/sent-record'
import type { FormDataRecord } from '@/components/kolt-form/types'
import { pageOf } from '@/components/kolt-paging/paged-list'
import { quiet, background } from '@/http/endpoints'
import { ApiError, isExpired } from '@/http/envelope'
import type { AffairDraft, StoredDraft } from '@/http/groups/affair'
import { confirmOverwrite } from '@/submit/merge-changes'
import { submitOnce, type SubmitOptions } from '@/submit/submit-once'
import { dialog } from '@/shell/notices'
import { urgencyCode } from '@/utils/urgency'
import type { Affair, Host } from './affair'
import { AffairState, NodeType } from './codes'
import type { FlowRecord } from './components/AffairForm.vue'
import { changedIn } from './draft-changes'
import { newest, type StepInput } from './submission-checks'
import { isStart } from './params'

export interface DraftFields {
  bpmDefId?: string
  formData: string
  bpmFiles: string
  opinion: string
  level: number
  [more: string]: unknown
}

/** `record`: the stored one, on which the form stands. */
function draftFields(affair: Affair, form: FlowRecord, record: Partial<FormDataRecord>): DraftFields {
  const { ext: _, ...ids } = affair.ids
  return {
    biz: ids.bizId,
    bpmDefId: affair.pageInfo.value?.bpmDefId || ids.bpmDefId,
    functionId: ids.state === AffairState.todo ? ids.bpmDoneFunctionId : ids.functionId,
    formData: JSON.stringify(form),
    bpmFiles: affair.bpmFilesIds,
    opinion: affair.message,
    // The draft of a to-do remembers which one it belongs to.
    ...(ids.state !== AffairState.draft && affair.nodeType === NodeType.collaboration && parseJson(JSON.stringify(ids), {})),
    ...(!isStart(affair.ids) && { changed: changedIn(form, record).join() }),
    level: affair.emergencyDegree,
  }
}

const draftsOf = async ({ $d: { api } }: Host): Promise<AffairDraft[]> => pageOf(await api.affair.draftssList(newest, [], background)).rows

function isAlike({ bpmDefId, ext }: AffairDraft, given: DraftFields): boolean {
  const files = ext?.bpmFiles?.map((file) => file.id).join() ?? ''
  if (ext?.level && urgencyCode(ext.level) !== given.level) return false
  return bpmDefId === given.bpmDefId && (ext?.opinion ?? '') === given.opinion && files === given.bpmFiles
}
const hasForm = ({ data }: StoredDraft, { formData }: DraftFields) => hasSubmittedValues(data, JSON.parse(formData), true)

const isDraft = async ({ $d: { api } }: Host, row: AffairDraft, given: DraftFields): Promise<boolean> =>
  isAlike(row, given) && hasForm(await api.affair.getBpmDraftss([row.id], background), given)

/** The id of the newest draft with this content; empty when there is none. */
async function findDraft(host: Host, given: DraftFields): Promise<string> {
  for (const row of await draftsOf(host)) if (await isDraft(host, row, given)) return row.id
  return ''
}

/** Saves a draft. A new one is found again meanwhile: the next save changes it, and it goes when the affair is started. */
async function storeDraft(host: Host, affair: Affair, given: DraftFields): Promise<void> {
  const { editBpmDraftss, saveBpmDraftss } = host.$d.api.affair
  affair.ownDraft = given
  if (affair.draftId) return void (await editBpmDraftss(given, [affair.draftId], quiet))
  affair.lastDraft = given
  // What takes the place of a draft that is gone belongs to the same to-do.
  await saveBpmDraftss({ ...affair.ids.ext, ...given }, [], quiet)
  void nameDraft(host, affair).catch(() => {})
}

async function findLast(host: Host, affair: Affair): Promise<void> {
  if (affair.lastDraft) affair.draftId = await findDraft(host, affair.lastDraft)
  affair.lastDraft = undefined
}

/** Nothing more is saved before it is known which draft holds what was saved last, or there would be two. */
function nameDraft(host: Host, affair: Affair): Promise<void> {
  affair.naming ??= findLast(host, affair).finally(() => (affair.naming = undefined))
  return affair.naming
}

/** Nothing when it is gone: sent off on another phone, or deleted there. */
const draftNow = ({ $d: { api } }: Host, { draftId }: Affair): Promise<StoredDraft | void> =>
  api.affair.getBpmDraftss([draftId], quiet).catch((failure: unknown) => {
    const { code = 401 } = failure instanceof ApiError ? failure.response : {}
    if (isExpired(code)) throw failure
  })

/** Another phone may have saved the draft since; what this one has saved, also without an answer, is what the user goes on from. */
async function mayReplace(now: StoredDraft, affair: Affair): Promise<boolean> {
  const { draftFrom, ownDraft } = affair
  const isOwn = now.gmtModified === draftFrom || (ownDraft && isAlike(now, ownDraft) && hasForm(now, ownDraft))
  if (!isOwn && !(await confirmOverwrite())) return false
  affair.draftFrom = now.gmtModified
  return true
}

/** Whoever saves another one in its place may not know yet that the affair has been started. */
const noDraft = { draftId: '', wasDraftLost: true }

async function checkDraft(host: Host, affair: Affair): Promise<false | void> {
  const now = await draftNow(host, affair)
  if (!now) Object.assign(affair, noDraft)
  else if (!(await mayReplace(now, affair))) return false
}

/** An affair whose draft is gone has mostly been started with it. */
export async function checkStart(host: Host, affair: Affair, { draftId: _, ...given }: StepInput): Promise<StepInput | false | void> {
  await nameDraft(host, affair).catch(() => {})
  const now = affair.draftId ? await draftNow(host, affair) : undefined
  if (affair.draftId && !now) Object.assign(affair, noDraft)
  if (now && !(await mayReplace(now, affair))) return false
  const content = '原来的草稿已不存在，可能已在其他设备上发起。确定要再发起一次吗？'
  if (affair.wasDraftLost && !(await dialog({ content, confirmText: '再次发起' }))) return false
  affair.wasDraftLost = false
  // It goes once the affair is started.
  return now ? { ...given, draftId: affair.draftId } : given
}

function draftSending(host: Host, affair: Affair): SubmitOptions<DraftFields, AffairDraft> {
  const take = (row?: AffairDraft) => void (affair.draftId = row?.id ?? affair.draftId)
  if (affair.draftId) return { idempotent: true, check: () => checkDraft(host, affair) }
  return {
    where: '草稿',
    check: () => nameDraft(host, affair),
    findCreated: { rows: () => draftsOf(host), matches: (row, given) => isDraft(host, row, given), change: take },
    stored: take,
  }
}

/** Saves what stands there, with the sums that are still on their way; tells whether it is stored. */
export async function saveDraft(host: Host, affair: Affair): Promise<boolean> {
  const form = affair.form!
  affair.isRefreshing = true
  const isOpen = await form.form().waitUntilIdle()
  affair.isRefreshing = false
  if (!isOpen) return false
  const input = draftFields(affair, form.getFormData(true), form.form().record)
  const send = (fields: DraftFields) => storeDraft(host, affair, fields)
  if (!(await submitOnce(host.$page, send, { about: 'draft', input, ...draftSending(host, affair) }))) return false
  form.markSaved()
  affair.added.markSaved()
  return true
}
