const prefetchedResponses = new Map<string, Promise<unknown>>()

/** Keeps the response to a `prefetch` request for the first identical request, which is sent only if the prefetch has failed. */
export function requestUnlessPrefetched(request: unknown[], prefetch: boolean | undefined, send: () => Promise<unknown>): Promise<unknown> {
  if (!prefetch && !prefetchedResponses.size) return send()
  const key = JSON.stringify(request)
  const prefetched = prefetchedResponses.get(key)
  prefetchedResponses.delete(key)
  if (prefetched) return prefetched.catch(send)
  const response = send()
  if (prefetch) {
    prefetchedResponses.set(key, response)
    setTimeout(() => prefetchedResponses.delete(key), 30_000)
  }
  return response
}
