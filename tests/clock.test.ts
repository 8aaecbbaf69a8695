// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { dayOf, separatorOf } from '../src/chat/texts'
import { formatRelativeTime } from '../src/pages/enterprise/affair/lists/rows'
import { formatDate } from '../src/pages/mail/mail-list/rows'
import { chinaNow, platformNow } from '../src/shell/clock'
import { request } from '../src/shell/network'
import { datetime } from '../src/utils/datetime'

/**
 * In seconds, so calls that expect milliseconds multiply it by 1000.
 */
const hour = 3600

test("the platform's time is taken from its first fast response, and again after the phone's clock has changed", async () => {
  vi.useFakeTimers({ now: Date.UTC(2026, 4, 6) })
  let date: string | undefined
  let runWhilePending = () => {}
  vi.stubGlobal('fetch', async () => {
    runWhilePending()
    return new Response('{}', { headers: date ? { date } : {} })
  })
  /** The assumed offset of the platform's clock in seconds, after a response with `reportedOffset`. */
  const getOffsetAfterResponse = async (
    reportedOffset: number | undefined,
    whilePending = () => {},
    url = `${location.origin}/kolt_rest/tasks`,
  ) => {
    // An HTTP date has whole seconds only, which is why the result below is rounded.
    date = reportedOffset === undefined ? undefined : new Date(Date.now() + reportedOffset * 1000).toUTCString()
    // The fetch stub runs this before it responds, so time can pass or jump in the middle of a
    // request.
    runWhilePending = whilePending
    await request({ url })
    return Math.round((platformNow() - Date.now()) / 1000)
  }
  // Moves the clock without firing timers, unlike `advanceTimersByTime`.
  const sleep = () => vi.setSystemTime(Date.now() + hour * 1000)

  expect(await getOffsetAfterResponse(-hour)).toBe(-hour)
  expect(await getOffsetAfterResponse(undefined)).toBe(-hour)
  // A response from another path than `/kolt_rest/` must not change the offset.
  expect(await getOffsetAfterResponse(hour, undefined, `${location.origin}/kolt_map/places`)).toBe(-hour)
  // This response takes an hour, so its date says too little about the current time and the offset
  // stays.
  expect(await getOffsetAfterResponse(hour, () => vi.advanceTimersByTime(hour * 1000))).toBe(-hour)
  // The clock jumps during the request. This response isn't used either, but the jump makes the
  // next one count, which brings the offset to 0.
  expect(await getOffsetAfterResponse(hour, sleep)).toBe(-hour)
  expect(await getOffsetAfterResponse(0)).toBe(0)
  // The clock hasn't jumped since the last measurement, so a difference of 9 seconds is ignored.
  expect(await getOffsetAfterResponse(9)).toBe(0)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('displayed times are updated at midnight, for example from 今天 to 昨天', () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 6, 18) })
  const time = Date.now()
  // In the platform's format.
  const text = datetime.formatDate2Str('yyyy-MM-dd HH:mm:ss', chinaNow())!
  // Cut from the text itself, because the hour in China can differ from the local 18:00 of the
  // machine that runs the test.
  const [clock, day] = [text.slice(11, 16), `${text.slice(5, 7)}月${text.slice(8, 10)}日`]
  // A computed value is cached until something reactive changes. The second expectation therefore
  // fails if one of the four functions reads the time without a reactive dependency.
  const shownTexts = computed(() => [dayOf(time), separatorOf(time), formatDate(text), formatRelativeTime(text)])
  expect(shownTexts.value).toEqual(['18:00', '18:00', clock, `今天 ${clock}`])
  vi.advanceTimersByTime(24 * hour * 1000)
  expect(shownTexts.value).toEqual(['昨天', '昨天 18:00', day, `昨天 ${clock}`])
  vi.useRealTimers()
})
