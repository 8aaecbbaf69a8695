const loadCounts = new WeakMap<object, Map<string, number>>()

function countsOf(owner: object): Map<string, number> {
  const counts = loadCounts.get(owner) ?? new Map<string, number>()
  loadCounts.set(owner, counts)
  return counts
}

/** Marks the start of a load of `owner`; the returned function tells whether it is still the latest one. */
export function trackLatest(owner: object, what = ''): () => boolean {
  const counts = countsOf(owner)
  const loadNumber = (counts.get(what) ?? 0) + 1
  counts.set(what, loadNumber)
  return () => counts.get(what) === loadNumber
}

/** For repeated requests that may overlap: each response counts, unless the response to a later request has arrived before it. */
export function trackInOrder(owner: object, what = ''): () => boolean {
  const counts = countsOf(owner)
  const answeredKey = `${what} answered`
  trackLatest(owner, what)
  const loadNumber = counts.get(what)!
  return () => {
    if (loadNumber < (counts.get(answeredKey) ?? 0)) return false
    counts.set(answeredKey, loadNumber)
    return true
  }
}
