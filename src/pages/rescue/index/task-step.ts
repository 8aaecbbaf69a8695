import type { RescueTask } from '@/http/groups/rescue'

/** What a worker does to a task: the page sends it, once. */
export interface TaskStep {
  /** All that he gave. */
  input?: unknown
  /** Answers with the whole response. */
  call: () => Promise<unknown>
  /** What the task holds of that once it has come so far; an answer that got lost is looked up by it. */
  readBackFrom: (task: RescueTask) => object | boolean
  /** In place of the server's own word; an empty text says nothing to whoever sees the task. */
  successText?: string
}
