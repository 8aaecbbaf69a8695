const begun = new WeakMap<object, Map<string, number>>()

function countsOf(owner: object): Map<string, number> {
  const counts = begun.get(owner) ?? new Map<string, number>()
  begun.set(owner, counts)
  return counts
}

/** Marks the start of a load of `owner`; the returned function tells whether it is still the latest one. */
export function trackLatest(owner: object, what = ''): () => boolean {
  const counts = countsOf(owner)
  const turn = (counts.get(what) ?? 0) + 1
  counts.set(what, turn)
  return () => counts.get(what) === turn
}

/** For repeated requests that may overlap: each response counts, unless the response to a later request has arrived before it. */
export function trackInOrder(owner: object, what = ''): () => boolean {
  const counts = countsOf(owner)
  const answered = `${what} answered`
  trackLatest(owner, what)
  const turn = counts.get(what)!
  return () => {
    if (turn < (counts.get(answered) ?? 0)) return false
    counts.set(answered, turn)
    return true
  }
}
