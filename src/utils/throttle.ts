type Run<A extends unknown[]> = (...args: A) => void

const throttled = new WeakMap<object, number>()
const debounced = new WeakMap<object, { timer: ReturnType<typeof setTimeout>; args: unknown[] }>()

/** Both know a function by its identity: a method of a component keeps it, a function written on the spot does not. */
function check(run: object): void {
  if (import.meta.env.DEV && !(run as { name: string }).name)
    throw new Error('Give a method (this.load), not a function made for this call')
}

/** Calls the method now, unless it ran less than `wait` ms ago. Not leading: at the end of each `wait`. */
export function throttle<A extends unknown[]>(run: Run<A>, wait = 500, leading = true, ...args: A): void {
  check(run)
  // Not the time of day, which is sometimes set right.
  const now = performance.now()
  if (wait > 0 && now - (throttled.get(run) ?? -Infinity) < wait) return
  throttled.set(run, now)
  if (leading || wait <= 0) run(...args)
  else setTimeout(() => run(...args), wait)
}

/** Calls the method once, as soon as `wait` ms have gone without another call. Leading: at once, and not again in a burst, unless it is for something else. */
export function debounce<A extends unknown[]>(run: Run<A>, wait = 500, leading = false, ...args: A): void {
  check(run)
  const waiting = debounced.get(run)
  clearTimeout(waiting?.timer)
  if (leading && !(waiting && args.every((arg, i) => arg === waiting.args[i]))) run(...args)
  const end = () => {
    debounced.delete(run)
    if (!leading) run(...args)
  }
  debounced.set(run, { timer: setTimeout(end, wait), args })
}
