/** What a worker does to a task: the page sends it, once. */
export interface TaskStep {
  /** All that he gave. */
  given?: unknown
  /** Answers with the whole response. */
  call: () => Promise<unknown>
  /** In place of the server's own word; an empty text says nothing. */
  said?: string
}
