import { shallowRef } from 'vue'

/** How far the platform's clock is ahead of the phone's, in ms. */
let clockOffset = 0

/** This moment by the platform's clock: for those of its times that are numbers. */
export const platformNow = (): number => Date.now() + clockOffset

/**
 * A moment as clocks in China show it: for those of the platform's times that are texts. The app reads them as local time,
 * wherever the phone is, so this is the local time with the same text.
 */
export const toChinaTime = (moment: number): number => Date.parse(new Date(moment + 8 * 3_600_000).toISOString().slice(0, -1))
export const chinaNow = (): number => toChinaTime(platformNow())

const halfHours = () => Math.floor(platformNow() / 1_800_000)
const halfHour = shallowRef(halfHours())
let follower: ReturnType<typeof setInterval> | undefined

/** This moment, for what is drawn: Vue draws it anew once another day has begun, in whatever time zone. */
export function reactiveNow(): number {
  follower ??= setInterval(() => (halfHour.value = halfHours()), 20_000)
  void halfHour.value
  return platformNow()
}

/** Begins with a call to the platform; what it answers takes the `Date` of the answer. */
export function beginClockSync(): (date: string | null | undefined) => void {
  const [ticks, asked] = [performance.now(), Date.now()]
  return (date) => {
    const now = Date.now()
    // Some phones count the time they sleep on the one clock, some on the other: the answer may be hours old.
    const took = Math.max(performance.now() - ticks, Math.abs(now - asked))
    const off = Date.parse(date ?? '') - now
    if (took < 3000 && Math.abs(off - clockOffset) > 10_000) clockOffset = off
  }
}
