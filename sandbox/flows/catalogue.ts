/*
 * Collects the flows of the app modules at load time and finds them by id or form function; an
 * unknown one is refused.
 */
import { refuse } from '../core'
import type { Flow } from './flow'

const files = import.meta.glob<Flow[] | undefined>('../apps/*.ts', { eager: true, import: 'flows' })

/**
 * Modules without a `flows` export contribute nothing.
 */
export const flows: Flow[] = Object.values(files).flatMap((own) => own ?? [])
export const findFlow = (id = ''): Flow => flows.find((flow) => flow.id === id) ?? refuse('流程不存在')
/** The flow whose form has this function. */
export const flowOf = (functionId: string): Flow =>
  flows.find(({ form }) => Object.values(form.functions).some(({ id }) => id === functionId)) ?? refuse('流程不存在')
