type Run<A extends unknown[]> = (...args: A) => void

const throttled = new WeakMap<object, number>()
const debounced = new WeakMap<object, { timer: ReturnType<typeof setTimeout>; args: unknown[] }>()

/** `throttle` and `debounce` recognise a function by its identity, which an inline function changes with every call. */
function checkIdentity(run: object): void {
  if (import.meta.env.DEV && !(run as { name: string }).name)
    throw new Error('Give a method (this.load), not a function made for this call')
}

/** Calls the method, unless it ran less than `wait` ms ago. Without `leading`, it runs at the end of the `wait`. */
export function throttle<A extends unknown[]>(run: Run<A>, wait = 500, leading = true, ...args: A): void {
  checkIdentity(run)
  // Not `Date.now()`: the phone may correct its clock.
  const now = performance.now()
  if (wait > 0 && now - (throttled.get(run) ?? -Infinity) < wait) return
  throttled.set(run, now)
  if (leading || wait <= 0) run(...args)
  else setTimeout(() => run(...args), wait)
}

/** Calls the method once, `wait` ms after the last call. With `leading`: at once, and during the same burst only for other arguments. */
export function debounce<A extends unknown[]>(run: Run<A>, wait = 500, leading = false, ...args: A): void {
  checkIdentity(run)
  const waiting = debounced.get(run)
  clearTimeout(waiting?.timer)
  if (leading && !(waiting && args.every((arg, i) => arg === waiting.args[i]))) run(...args)
  const end = () => {
    debounced.delete(run)
    if (!leading) run(...args)
  }
  debounced.set(run, { timer: setTimeout(end, wait), args })
}
