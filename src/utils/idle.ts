/** Runs a function when the browser is idle, at the latest after `timeout` ms. The returned function cancels it. */
export function whenIdle(run: () => void, timeout = 100): () => void {
  // Some browsers don't support it.
  if (!window.requestIdleCallback) {
    const frame = requestAnimationFrame(run)
    return () => cancelAnimationFrame(frame)
  }
  const end = performance.now() + timeout
  let idle = 0
  const wait = () => {
    // With less time left, the next frame would be late.
    const look = (left: IdleDeadline) => (left.didTimeout || left.timeRemaining() > 4 ? run() : wait())
    idle = requestIdleCallback(look, { timeout: Math.max(end - performance.now(), 1) })
  }
  wait()
  return () => cancelIdleCallback(idle)
}
