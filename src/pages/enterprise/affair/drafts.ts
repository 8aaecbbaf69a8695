import { parseJson } from '@/components/kolt-form/formUtils'
import { hasSubmittedValues } from '@/components/kolt-form/sent-record'
import type { FormDataRecord } from '@/components/kolt-form/types'
import { pageOf } from '@/components/kolt-paging/paged-list'
import { quiet, background } from '@/http/endpoints'
import { ApiError, codes, isExpired } from '@/http/envelope'
import type { AffairDraft, StoredDraft } from '@/http/groups/affair'
import { confirmOverwrite } from '@/submit/merge-changes'
import { submitOnce, type SubmitOptions } from '@/submit/submit-once'
import { dialog } from '@/shell/notices'
import { urgencyCode } from '@/utils/urgency'
import type { Affair, Host } from './affair'
import { AffairState, NodeType } from './codes'
import type { FlowRecord } from './components/AffairForm.vue'
import { findChangedFields } from './draft-changes'
import { newestQuery, type StepInput } from './submission-checks'
import { isNotStarted } from './params'

export interface DraftFields {
  bpmDefId?: string
  formData: string
  bpmFiles: string
  opinion: string
  level: number
  [more: string]: unknown
}

/** `record`: the stored record that the form is based on. */
function collectDraftFields(affair: Affair, form: FlowRecord, record: Partial<FormDataRecord>): DraftFields {
  const { ext: _, ...ids } = affair.params
  return {
    biz: ids.bizId,
    bpmDefId: affair.pageInfo.value?.bpmDefId || ids.bpmDefId,
    functionId: ids.state === AffairState.todo ? ids.bpmDoneFunctionId : ids.functionId,
    formData: JSON.stringify(form),
    bpmFiles: affair.bpmFilesIds,
    opinion: affair.message,
    // The draft of a to-do contains the parameters of that to-do.
    ...(ids.state !== AffairState.draft && affair.nodeType === NodeType.collaboration && parseJson(JSON.stringify(ids), {})),
    ...(!isNotStarted(affair.params) && { changed: findChangedFields(form, record).join() }),
    level: affair.emergencyDegree,
  }
}

const fetchDrafts = async ({ $d: { api } }: Host): Promise<AffairDraft[]> =>
  pageOf(await api.affair.draftssList(newestQuery, [], background)).rows

function hasSameInput({ bpmDefId, ext }: AffairDraft, fields: DraftFields): boolean {
  const files = ext?.bpmFiles?.map((file) => file.id).join() ?? ''
  if (ext?.level && urgencyCode(ext.level) !== fields.level) return false
  return bpmDefId === fields.bpmDefId && (ext?.opinion ?? '') === fields.opinion && files === fields.bpmFiles
}
const hasSameForm = ({ data }: StoredDraft, { formData }: DraftFields) => hasSubmittedValues(data, JSON.parse(formData), true)

const isSameDraft = async ({ $d: { api } }: Host, row: AffairDraft, fields: DraftFields): Promise<boolean> =>
  hasSameInput(row, fields) && hasSameForm(await api.affair.getBpmDraftss([row.id], background), fields)

/** The id of the newest draft with this content; empty when there is none. */
async function findDraft(host: Host, fields: DraftFields): Promise<string> {
  for (const row of await fetchDrafts(host)) if (await isSameDraft(host, row, fields)) return row.id
  return ''
}

/** Saves a draft, then looks up the id of a new one: the next save updates it, and the start of the affair deletes it. */
async function storeDraft(host: Host, affair: Affair, fields: DraftFields): Promise<void> {
  const { editBpmDraftss, saveBpmDraftss } = host.$d.api.affair
  affair.ownDraft = fields
  if (affair.draftId) return void (await editBpmDraftss(fields, [affair.draftId], quiet))
  affair.draftWithoutId = fields
  // A draft that replaces a lost one belongs to the same to-do.
  await saveBpmDraftss({ ...affair.params.ext, ...fields }, [], quiet)
  void ensureDraftId(host, affair).catch(() => {})
}

async function findDraftId(host: Host, affair: Affair): Promise<void> {
  if (affair.draftWithoutId) affair.draftId ||= await findDraft(host, affair.draftWithoutId)
  affair.draftWithoutId = undefined
}

/** To be awaited before the next save: without the id of the last draft, there would be two. */
function ensureDraftId(host: Host, affair: Affair): Promise<void> {
  affair.draftIdLookup ??= findDraftId(host, affair).finally(() => (affair.draftIdLookup = undefined))
  return affair.draftIdLookup
}

/** Undefined if the draft was submitted or deleted on another device. */
const fetchCurrentDraft = ({ $d: { api } }: Host, { draftId }: Affair): Promise<StoredDraft | void> =>
  api.affair.getBpmDraftss([draftId], quiet).catch((failure: unknown) => {
    const { code = codes.unauthorized } = failure instanceof ApiError ? failure.response : {}
    if (isExpired(code)) throw failure
  })

/** Asks before replacing a draft that was saved on another device. Drafts saved on this one, even without a response, don't count. */
async function confirmReplacing(currentDraft: StoredDraft, affair: Affair): Promise<boolean> {
  const { draftFrom, ownDraft } = affair
  const isSavedHere =
    currentDraft.gmtModified === draftFrom || (ownDraft && hasSameInput(currentDraft, ownDraft) && hasSameForm(currentDraft, ownDraft))
  if (!isSavedHere && !(await confirmOverwrite())) return false
  affair.draftFrom = currentDraft.gmtModified
  return true
}

/** The affair may have been started with the lost draft, even if another one was saved since. */
const lostDraftState = { draftId: '', wasDraftLost: true }

async function checkDraft(host: Host, affair: Affair): Promise<false | void> {
  const currentDraft = await fetchCurrentDraft(host, affair)
  if (!currentDraft) Object.assign(affair, lostDraftState)
  else if (!(await confirmReplacing(currentDraft, affair))) return false
}

/** If the draft no longer exists, the affair has probably been started with it. */
export async function checkStart(host: Host, affair: Affair, { draftId: _, ...fields }: StepInput): Promise<StepInput | false | void> {
  await ensureDraftId(host, affair).catch(() => {})
  const currentDraft = affair.draftId ? await fetchCurrentDraft(host, affair) : undefined
  if (affair.draftId && !currentDraft) Object.assign(affair, lostDraftState)
  if (currentDraft && !(await confirmReplacing(currentDraft, affair))) return false
  const content = '原来的草稿已不存在，可能已在其他设备上发起。确定要再发起一次吗？'
  if (affair.wasDraftLost && !(await dialog({ content, confirmText: '再次发起' }))) return false
  affair.wasDraftLost = false
  // The server deletes the draft when the affair is started.
  return currentDraft ? { ...fields, draftId: affair.draftId } : fields
}

function draftSubmitOptions(host: Host, affair: Affair): SubmitOptions<DraftFields, AffairDraft> {
  const setDraftId = (row?: AffairDraft) => void (affair.draftId = row?.id ?? affair.draftId)
  if (affair.draftId) return { idempotent: true, check: () => checkDraft(host, affair) }
  return {
    where: '草稿',
    check: () => ensureDraftId(host, affair),
    findCreated: { rows: () => fetchDrafts(host), matches: (row, fields) => isSameDraft(host, row, fields), change: setDraftId },
    stored: setDraftId,
  }
}

/** Saves the input after all pending calculations. `true` if it is stored. */
export async function saveDraft(host: Host, affair: Affair): Promise<boolean> {
  const form = affair.form!
  affair.isRefreshing = true
  const isOpen = await form.form().waitUntilIdle()
  affair.isRefreshing = false
  if (!isOpen) return false
  const input = collectDraftFields(affair, form.getFormData(true), form.form().record)
  const send = (fields: DraftFields) => storeDraft(host, affair, fields)
  if (!(await submitOnce(host.$page, send, { about: 'draft', input, ...draftSubmitOptions(host, affair) }))) return false
  form.markSaved()
  affair.inputChanges.markSaved()
  return true
}
