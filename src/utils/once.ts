import { interactions } from '@/shell/interactions'

/** Asks only once; what has failed is asked again by whoever wants it next. */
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
