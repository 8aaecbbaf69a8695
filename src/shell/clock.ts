import { shallowRef } from 'vue'

/** How far the platform's clock is ahead of the phone's, in ms. */
let clockOffset = 0

/** The current time by the platform's clock, for comparison with its times that are numbers. */
export const platformNow = (): number => Date.now() + clockOffset

/**
 * Converts a time for comparison with the platform's times that are texts. These are in China time, but the app parses them as local time,
 * so this returns the local time with the same text.
 */
export const toChinaTime = (moment: number): number => Date.parse(new Date(moment + 8 * 3_600_000).toISOString().slice(0, -1))
export const chinaNow = (): number => toChinaTime(platformNow())

const halfHours = () => Math.floor(platformNow() / 1_800_000)
const halfHour = shallowRef(halfHours())
let updateTimer: ReturnType<typeof setInterval> | undefined

/** `platformNow` for templates, which render again every half hour: so also at midnight, in any time zone. */
export function reactiveNow(): number {
  updateTimer ??= setInterval(() => (halfHour.value = halfHours()), 20_000)
  void halfHour.value
  return platformNow()
}

/** Call it when a request starts, and the returned function with the response's `Date` header. */
export function beginClockSync(): (date: string | null | undefined) => void {
  const [startTicks, startTime] = [performance.now(), Date.now()]
  return (date) => {
    const now = Date.now()
    // During sleep, some phones stop the one clock, some the other: the response may be hours old.
    const duration = Math.max(performance.now() - startTicks, Math.abs(now - startTime))
    const offset = Date.parse(date ?? '') - now
    if (duration < 3000 && Math.abs(offset - clockOffset) > 10_000) clockOffset = offset
  }
}
