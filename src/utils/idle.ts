/** Runs in the time that a frame leaves over, or after a while when none does; the answer calls it off. */
export function whenIdle(run: () => void, timeout = 100): () => void {
  // Not every browser tells.
  if (!window.requestIdleCallback) {
    const frame = requestAnimationFrame(run)
    return () => cancelAnimationFrame(frame)
  }
  const end = performance.now() + timeout
  let idle = 0
  const wait = () => {
    // With less time than this, the next frame would come late.
    const look = (left: IdleDeadline) => (left.didTimeout || left.timeRemaining() > 4 ? run() : wait())
    idle = requestIdleCallback(look, { timeout: Math.max(end - performance.now(), 1) })
  }
  wait()
  return () => cancelIdleCallback(idle)
}
