import type { RescueTask } from '@/http/groups/rescue'

/** A worker's action on a task. The task page submits it once. */
export interface TaskStep {
  /** Everything that the worker has entered. */
  input?: unknown
  /** Resolves with the whole response. */
  call: () => Promise<unknown>
  /** Reads `input` back from the task after a lost response. False if the step isn't done. */
  readBackFrom: (task: RescueTask) => object | boolean
  /** Replaces the server's message; if empty, none is shown while the task page is visible. */
  successText?: string
}
