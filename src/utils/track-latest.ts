const begun = new WeakMap<object, Map<string, number>>()

function countsOf(owner: object): Map<string, number> {
  const counts = begun.get(owner) ?? new Map<string, number>()
  begun.set(owner, counts)
  return counts
}

/** Marks the start of a load of `owner`; the answer tells whether it is still the newest one. */
export function trackLatest(owner: object, what = ''): () => boolean {
  const counts = countsOf(owner)
  const turn = (counts.get(what) ?? 0) + 1
  counts.set(what, turn)
  return () => counts.get(what) === turn
}

/** For what is asked for again while an answer is on its way: each one counts, unless a later question has been answered before. */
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
