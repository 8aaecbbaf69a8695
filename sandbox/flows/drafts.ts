/*
 * Keeps each world's unsent forms in one in-place list, newest first by creation. Except for
 * `deleteSubmittedDraft`, which goes by its predicate alone, lookups pass through `draftsOf`, so a
 * draft of somebody else's membership is refused just like an unknown id. Saving and editing share
 * `contentOf`, which turns the submitted fields into stored content.
 */
import type { AffairDraft, StoredDraft } from '../../src/http/groups/affair'
import { findFile } from '../files'
import { idOf, parseSubmitted } from '../forms/submitted'
import { ensureFound, perWorld, refuse, type Call, type World } from '../core'
import { membershipsOf } from '../people'
import { timestamp } from '../sample'
import { flowOf } from './catalogue'
import { asFile } from './item'
import { personAt } from './context'

interface Draft extends Omit<StoredDraft, 'senderName' | 'senderLogoId'> {
  membership: string
}

const drafts = perWorld((): Draft[] => [])

export const draftsOf = (call: Call): Draft[] => {
  const ownMembershipIds = membershipsOf(call).map(({ id }) => id)
  return drafts(call.world).filter(({ membership }) => ownMembershipIds.includes(membership))
}
export const draftOf = (call: Call, id: string | undefined): Draft =>
  ensureFound(
    draftsOf(call).find((draft) => draft.id === id),
    '草稿不存在',
  )

export function asDraft(world: World, { membership, data: _, ...draft }: Draft): AffairDraft {
  const { name, logo } = personAt(world, membership)
  return { ...draft, senderName: name, senderLogoId: logo }
}

/** The submitted input of a form and of the affair page around it. */
function contentOf({ world, membership, fields }: Call): Pick<Draft, 'data' | 'ext' | 'gmtModified'> {
  const data = parseSubmitted(fields.formData)
  // `sv` stands before the spread, so null only fills in for an element submitted without the key.
  const formElements = data.formElements.map((value) => ({ sv: null, ...value }))
  const at = timestamp()
  // Ids that `findFile` doesn't find are dropped without a refusal, which also covers the single
  // empty id that splitting a missing field gives.
  const files = (fields.bpmFiles ?? '').split(',').filter((id) => findFile(world, id))
  return {
    data: { id: idOf(data) || undefined, version: data.version, formElements },
    ext: {
      opinion: fields.opinion,
      level: Number(fields.level) || undefined,
      changed: fields.changed,
      bpmFiles: files.map((file) => asFile(world, { file, membership: membership.id, at })),
    },
    gmtModified: at,
  }
}

export function saveDraft(call: Call): void {
  const { world, membership, fields } = call
  const { biz = '', functionId = '', messageId, instanceId, taskId, bpmViewFunctionId } = fields
  const flow = flowOf(functionId)
  const content = contentOf(call)
  // Editing leaves a draft at its place, so the order follows creation, not the last change.
  drafts(world).unshift({
    ...content,
    ext: { ...content.ext, ...(messageId && { messageId, instanceId, taskId, bpmViewFunctionId }) },
    id: world.newId('d'),
    membership: membership.id,
    biz,
    functionId,
    bpmDefId: flow.id,
    bpmDefName: flow.name,
    formDefName: flow.form.title,
    gmtCreate: content.gmtModified,
  })
}

export function editDraft(call: Call, id: string | undefined): void {
  const draft = draftOf(call, id)
  const content = contentOf(call)
  // `Object.assign` would replace `ext` whole and lose the message and task ids that `saveDraft`
  // put there, hence the separate merge.
  Object.assign(draft, content, { ext: { ...draft.ext, ...content.ext } })
}

export function removeDrafts(call: Call, ids: string[]): void {
  if (!ids.length) refuse('请选择草稿')
  // Resolves every id first, so one unknown id refuses the call before anything is removed.
  const removed = ids.map((id) => draftOf(call, id))
  // The filter runs before `splice` empties the array, which then gets the remaining drafts back.
  drafts(call.world).splice(0, Infinity, ...drafts(call.world).filter((draft) => !removed.includes(draft)))
}

/** Deletes a draft whose content has been submitted. */
export function deleteSubmittedDraft(world: World, matches: (draft: Draft) => boolean): void {
  drafts(world).splice(0, Infinity, ...drafts(world).filter((draft) => !matches(draft)))
}
