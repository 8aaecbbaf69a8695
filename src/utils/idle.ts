/** Runs a function when the browser is idle, at the latest after `timeout` ms. The returned function cancels it. */
export function whenIdle(run: () => void, timeout = 100): () => void {
  // Some browsers don't support it.
  if (!window.requestIdleCallback) {
    const frame = requestAnimationFrame(run)
    return () => cancelAnimationFrame(frame)
  }
  const end = performance.now() + timeout
  let idle = 0
  const schedule = () => {
    // With less time left, the next frame would be late.
    const runIfTimeLeft = (left: IdleDeadline) => (left.didTimeout || left.timeRemaining() > 4 ? run() : schedule())
    idle = requestIdleCallback(runIfTimeLeft, { timeout: Math.max(end - performance.now(), 1) })
  }
  schedule()
  return () => cancelIdleCallback(idle)
}
