import { persistInput } from '@/recovery/persist-input'
import { toast } from '@/shell/notices'
import type { Affair, Host } from './affair'
import { NodeType } from './codes'
import type { Steps } from './steps'

/** The members of an affair that are saved besides its form. */
const savedMembers = [
  'message',
  'newFiles',
  'emergencyDegree',
  'backGroup',
  'choices',
  'draftId',
  'draftWithoutId',
  'wasDraftLost',
  'draftFrom',
  'ownDraft',
] as const

/** Restores the input, and the step that was open, if the phone has ended the app. */
export function persistAffairInput({ $page }: Pick<Host, '$page'>, affair: Affair, steps: Steps): void {
  const form = affair.form!
  const read = () => {
    const added = Object.fromEntries(savedMembers.map((name) => [name, affair[name]]))
    const openStep = steps.isOpen ? steps.current : undefined
    const step = openStep && { title: openStep.title, type: openStep.type }
    return { ...form.form().view.states.toSavedForm(), added, step }
  }
  persistInput($page, read, ({ added, step, ...savedForm }) => {
    const isChanged = String(savedForm.record.version) !== String(form.form().record.version)
    form.form().view.states.restoreInput(savedForm, form.startTracking)
    Object.assign(affair, added)
    // The list that has the next to-do is no longer open.
    affair.params.hasMoreTodo = false
    if (!step) return
    // An approval holds for the record that the user has seen.
    if (isChanged && affair.nodeType === NodeType.approval) toast('单据内容已有变化，请核对后再处理')
    else void steps.begin(step)
  })
}
