import { chinaNow } from '@/shell/clock'
import { datetime } from '@/utils/datetime'

type Part = 'year' | 'month' | 'day' | 'hour' | 'minute' | 'second'
export type Moment = Partial<Record<Part, string>>

const letters: Record<Part, string> = { year: 'y', month: 'M', day: 'd', hour: 'H', minute: 'm', second: 's' }

/** The date and time parts that a pattern contains. */
export const partsOf = (pattern: string): Record<Part, boolean> =>
  Object.fromEntries(Object.entries(letters).map(([part, letter]) => [part, pattern.includes(letter)])) as Record<Part, boolean>

/**
 * The stored text of the selected time. Missing parts are filled in, so that the text can be parsed again. Only 'calendar' omits the time
 * or the seconds ("10:30:") if its pattern has none.
 */
export function storedText(
  elementName: string,
  pattern: string,
  { year, month = '01', day = '01', hour = '00', minute = '00', second = '00' }: Moment,
): string {
  const isCalendar = elementName === 'calendar'
  const time = [hour, minute, isCalendar && !pattern.includes('s') ? '' : second].join(':')
  if (elementName === 'date') return time
  const date = [year ?? new Date().getFullYear(), month, day].join('-')
  return isCalendar && !/[Hms]/.test(pattern) ? date : `${date} ${time}`
}

/** The stored time in the element's pattern. */
export function shownText(elementName: string, pattern: string, stored: string): string {
  return datetime.formatDate2Str(pattern, elementName === 'date' ? `2021-11-11 ${stored}` : stored) ?? stored
}

/** The limits of the picker, where '' means its own, and the time at which it opens for an empty field. */
export function getLimits(elementName: string, range = '', now = new Date(chinaNow())): { start: string; end: string; opens: string } {
  const today = datetime.formatDate(now)
  const current = datetime.formatDate(now, 1)
  const onADay = (time: string) => (elementName === 'date' ? `${today} ${time}` : time)
  let [start, end, opens] = ['', '', current]
  if (range.includes('大于等于')) [start, opens] = [current, '']
  else if (range.includes('至')) {
    const [from = '', to = ''] = range.split('至').map((text) => text.trim())
    if (from) start = onADay(from)
    if (to) end = onADay(to)
    // The picker can't limit a range that crosses midnight: it offers all times.
    if (end && end < start) start = end = ''
    if (current < start || (end && current > end)) opens = ''
  }
  return { start, end, opens }
}
