import { persistInput } from '@/recovery/persist-input'
import type { Affair, Host } from './affair'
import type { Steps } from './steps'

/** Restores the input, and the step that was open, if the phone has ended the app. */
export function persistAffairInput({ $page }: Pick<Host, '$page'>, affair: Affair, steps: Steps): void {
  const form = affair.form!
  const read = () => {
    const { message, newFiles, emergencyDegree, draftFrom, ownDraft } = affair
    const added = { message, newFiles, emergencyDegree, draftFrom, ownDraft }
    const openStep = steps.isOpen ? steps.current : undefined
    const step = openStep && { title: openStep.title, type: openStep.type }
    return { ...form.form().view.states.toSavedForm(), added, step }
  }
  persistInput($page, read, ({ added, step, ...savedForm }) => {
    form.form().view.states.restoreInput(savedForm, form.startTracking)
    Object.assign(affair, added)
    // The list that has the next to-do is no longer open.
    affair.params.hasMoreTodo = false
    if (step) void steps.begin(step)
  })
}
