import { persistInput } from '@/recovery/persist-input'
import type { Affair, Host } from './affair'
import type { Steps } from './steps'

/** What was typed into an affair comes back where a phone has ended the app meanwhile, and so does the step that was begun. */
export function persistAffairInput({ $page }: Pick<Host, '$page'>, affair: Affair, steps: Steps): void {
  const host = affair.form!
  const read = () => {
    const { message, newFiles, emergencyDegree, draftFrom, ownDraft } = affair
    const added = { message, newFiles, emergencyDegree, draftFrom, ownDraft }
    const begun = steps.isOpen ? steps.current : undefined
    const step = begun && { title: begun.title, type: begun.type }
    return { ...host.form().view.states.toSavedForm(), added, step }
  }
  persistInput($page, read, ({ added, step, ...left }) => {
    host.form().view.states.restoreInput(left, host.startTracking)
    Object.assign(affair, added)
    // The list that knows the next one is gone.
    affair.ids.hasMoreTodo = false
    if (step) void steps.begin(step)
  })
}
