/*
 * Gathers the forms that the app modules export, finds a form or function in them, and decides
 * whether a membership may run a function. A failed lookup ends in `refuse`, so callers can use
 * the result without a check.
 */
import { perWorld, refuse, type Call } from '../core'
import type { FormFunction, Form, Kind } from './form'
import { hasRole } from './rights'

/**
 * `eager` loads the modules together with this one. A module without a `forms` export gives
 * undefined here, which `formsIn` turns into an empty list.
 */
const files = import.meta.glob<Form[] | undefined>('../apps/*.ts', { eager: true, import: 'forms' })

/** The forms of all apps; a test may add some. */
export const formsIn = perWorld((): Form[] => Object.values(files).flatMap((forms) => forms ?? []))

export function findFunction({ world }: Call, id = ''): { form: Form; fn: FormFunction } {
  for (const form of formsIn(world)) {
    const fn = Object.values(form.functions).find((it) => it.id === id)
    if (fn) return { form, fn }
  }
  return refuse('功能不存在')
}

export const findForm = ({ world }: Call, matches: (form: Form) => boolean): Form => formsIn(world).find(matches) ?? refuse('表单不存在')

/** Quotes and drill-downs are allowed to users with one of these functions. */
const opens: Partial<Record<Kind, Kind[]>> = { Quote: ['Create', 'Update'], Penetrate: ['List', 'Show'] }

/**
 * For the kinds in `opens`, a right to the function itself isn't considered. A Quote function runs
 * for a user who holds Update on the same form, even without Create.
 */
export function mayRun({ membership }: Pick<Call, 'membership'>, form: Form, fn: FormFunction): boolean {
  const kinds = opens[fn.kind]
  return kinds ? Object.values(form.functions).some((it) => kinds.includes(it.kind) && hasRole(membership, it)) : hasRole(membership, fn)
}
