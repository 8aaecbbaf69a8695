import { interactions } from '@/shell/interactions'

/** Runs `ask` only once; after a failure, the next call runs it again. */
export function once<T>(ask: () => Promise<T>): () => Promise<T> {
  let answer: Promise<T> | undefined
  return () => {
    answer ??= ask().catch((failure) => {
      answer = undefined
      throw failure
    })
    return interactions.track(answer)
  }
}
