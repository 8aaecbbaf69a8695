/**
 * Reads dates from texts, timestamps or `Date` objects and writes them as text, in local time
 * throughout. `toDate` is the common entrance: it turns whatever can't be read into null, which
 * `formatDate2Str` passes on and `timeFormat` turns into an empty text. The two pattern functions
 * use opposite letter cases for month and minute, so their patterns can't be exchanged.
 */
type DateLike = Date | string | number | null | undefined

const toTwoDigits = (number: number) => String(number).padStart(2, '0')

/** Reads "2024-01-05 08:03" or "2024年1月5日 8时3分" as local time. Other types are returned unchanged. */
function formatStr2DateObj<T>(value: T): T | Date | null {
  if (value === null || value === undefined) return null
  if (typeof value !== 'string') return value
  // 19 characters end after the seconds, so milliseconds and a zone suffix are dropped. "2024年1月5日
  // 8时3分" becomes "2024/1/5  8:3:" and then loses its last colon.
  const text = value
    .slice(0, 19)
    .replace(/[-年月]/g, '/')
    .replace(/日/g, ' ')
    .replace(/[时分秒]/g, ':')
    .replace(/:$/, '')
  const parts = text.match(/^\s*(\d{1,4})\/(\d{1,2})\/(\d{1,2})(?:[\sT]+(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?\s*$/)
  if (!parts) return new Date(NaN)
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = parts.slice(1).map((part) => Number(part ?? 0))
  const date = new Date(year, month - 1, day, hour, minute, second)
  // `Date` rolls 30 February over into March; comparing month and day exposes this, and also an
  // hour of 24 or more.
  return date.getMonth() === month - 1 && date.getDate() === day ? date : new Date(NaN)
}

const notValidDateObj = (date: unknown): boolean => !(date instanceof Date) || Number.isNaN(date.getTime())

function toDate(value: DateLike): Date | null {
  // Numbers count as milliseconds here; `timeFormat` converts seconds before its call.
  const date = typeof value === 'number' ? new Date(value) : formatStr2DateObj(value)
  return notValidDateObj(date) ? null : (date as Date)
}

/** Replaces the first run of y, M, d, H, m and s; never shortens a number. */
function formatDate2Str(pattern: string, value: DateLike): string | null {
  const date = toDate(value)
  if (!date) return null
  const fields: [RegExp, number][] = [
    [/y+/, date.getFullYear()],
    [/M+/, date.getMonth() + 1],
    [/d+/, date.getDate()],
    [/H+/, date.getHours()],
    [/m+/, date.getMinutes()],
    [/s+/, date.getSeconds()],
  ]
  // Inserted digits contain no pattern letters, so a later replacement can't hit an earlier
  // result.
  return fields.reduce((text, [run, number]) => text.replace(run, ({ length }) => String(number).padStart(length, '0')), pattern)
}

function formatDate(date: Date, kind: 'date' | 0 | 1 | 2 | 3 | 4 = 'date'): string {
  const day = `${date.getFullYear()}-${toTwoDigits(date.getMonth() + 1)}-${toTwoDigits(date.getDate())}`
  const [hour, minute, second] = [date.getHours(), date.getMinutes(), date.getSeconds()].map(toTwoDigits)
  const time = `${hour}:${minute}:${second}`
  const texts: Record<string | number, string> = { 1: `${day} ${time}`, 2: `${day} ${time}.000`, 3: `${hour} : ${minute}`, 4: time }
  // 'date' and 0 have no entry and give the day alone.
  return texts[kind] ?? day
}

export const datetime = {
  formatDate2Str,
  formatStr2DateObj,
  formatDate,
  notValidDateObj,
  notValidStr2Date: (value: DateLike): boolean => toDate(value) === null,
  getCurrentTime: (kind?: Parameters<typeof formatDate>[1]): string => formatDate(new Date(), kind),
  getCurrentTimeStr(): string {
    const now = new Date()
    const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].join('-')
    // Parts aren't padded: three minutes past eight gives "8:3:0.0".
    return `${day} ${[now.getHours(), now.getMinutes(), now.getSeconds()].join(':')}.${now.getMilliseconds()}`
  },
  getDateBefore(days: number | string, startOfDay = false): string | null {
    const count = Number(days)
    if (Number.isNaN(count)) return null
    const date = new Date()
    // `setDate` accepts zero and below: 5 days before the 3rd passes -2, which lands in the
    // previous month. A negative count gives a later day.
    date.setDate(date.getDate() - count)
    if (startOfDay) date.setHours(0, 0, 0)
    return formatDate(date, 1)
  },
}

/** "yyyy-mm-dd hh:MM:ss": here "mm" is the month and "MM" the minute. Ten digits are seconds; no time means now. */
export function timeFormat(time?: DateLike, pattern = 'yyyy-mm-dd'): string {
  const number = Number(time || NaN)
  // Texts of digits must become numbers first, as `toDate` would reject them: "1704441780" is
  // below 1e10 and is multiplied by 1000. Texts such as "2024-01-05" give NaN and are parsed
  // instead.
  const date = toDate(Number.isNaN(number) ? time || new Date() : number < 1e10 ? number * 1000 : number)
  if (!date) return ''
  const fields: Record<string, string> = {
    yyyy: String(date.getFullYear()),
    mm: toTwoDigits(date.getMonth() + 1),
    dd: toTwoDigits(date.getDate()),
    hh: toTwoDigits(date.getHours()),
    MM: toTwoDigits(date.getMinutes()),
    ss: toTwoDigits(date.getSeconds()),
  }
  return pattern.replace(/yyyy|mm|dd|hh|MM|ss/g, (field) => fields[field]!)
}
