const answers = new Map<string, Promise<unknown>>()

/** Keeps the response to a `prefetch` request for the first identical request, which is sent only if the prefetch has failed. */
export function orPrefetched(question: unknown[], prefetch: boolean | undefined, ask: () => Promise<unknown>): Promise<unknown> {
  if (!prefetch && !answers.size) return ask()
  const key = JSON.stringify(question)
  const early = answers.get(key)
  answers.delete(key)
  if (early) return early.catch(ask)
  const answer = ask()
  if (prefetch) {
    answers.set(key, answer)
    setTimeout(() => answers.delete(key), 30_000)
  }
  return answer
}
