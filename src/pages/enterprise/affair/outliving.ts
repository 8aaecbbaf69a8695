import { markRaw } from 'vue'
import { outliveApp } from '@/typed/typed-before'
import type { Affair, Host } from './affair'
import type { Steps } from './steps'

/** What was typed into an affair comes back where a phone has ended the app meanwhile, and so does the step that was begun. */
export function outlive({ $page }: Pick<Host, '$page'>, affair: Affair, steps: Steps): void {
  const host = affair.form!
  const read = () => {
    const { message, newFiles, emergencyDegree, draftFrom, ownDraft } = affair
    const added = { message, newFiles, emergencyDegree, draftFrom, ownDraft }
    const begun = steps.isOpen ? steps.current : undefined
    const step = begun && { title: begun.title, type: begun.type }
    return { standing: host.form().states.standing(), record: host.form().record, added, step }
  }
  outliveApp($page, read, ({ standing, record, added, step }) => {
    host.noteTouch()
    host.form().states.bringBack(standing)
    // What others have stored since is not his: it is taken over once the server refuses the old state.
    if (record) host.form().record = markRaw(record)
    Object.assign(affair, added)
    // The list that knows the next one is gone.
    affair.ids.hasMoreTodo = false
    if (step) void steps.begin(step)
  })
}
