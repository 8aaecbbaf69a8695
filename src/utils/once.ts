import { interactions } from '@/shell/interactions'

/** Runs `ask` only once; after a failure, the next call runs it again. */
export function once<T>(ask: () => Promise<T>): () => Promise<T> {
  let result: Promise<T> | undefined
  return () => {
    result ??= ask().catch((failure) => {
      result = undefined
      throw failure
    })
    return interactions.track(result)
  }
}
