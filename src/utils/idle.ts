/** Runs in the time that a frame leaves over, or after a while when none does; the answer calls it off. */
export function whenIdle(run: () => void, timeout = 100): () => void {
  // Not every browser tells.
  if (!window.requestIdleCallback) {
    const frame = requestAnimationFrame(run)
    return () => cancelAnimationFrame(frame)
  }
  const idle = requestIdleCallback(run, { timeout })
  return () => cancelIdleCallback(idle)
}
