export const parts = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const
export type Part = (typeof parts)[number]
/** Year, month (1 to 12), day, hour, minute, second. */
export type Moment = readonly number[]

const unitTexts: Record<Part, string> = { year: '年', month: '月', day: '日', hour: '时', minute: '分', second: '秒' }
const minValues: Moment = [0, 1, 1, 0, 0, 0]

/** Parses "yyyy-MM-dd HH:mm:ss", or only its date or time. `defaults` has the missing parts. */
export function readMoment(text: string, defaults: Moment): Moment {
  const date = text.match(/(\d{4})(?:\D(\d{1,2})(?:\D(\d{1,2}))?)?/)
  const time = text.match(/(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?/)
  return defaults.map((own, i) => Number((i < 3 ? date : time)?.[(i % 3) + 1] ?? own))
}

export function momentOf(date: Date): Moment {
  return [date.getFullYear(), date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes(), date.getSeconds()]
}

/** Minimum and maximum of a part, given the parts before it. */
function rangeOf(i: number, moment: Moment, start: Moment, end: Moment): [number, number] {
  const isAtBound = (bound: Moment) => bound.slice(0, i).every((value, j) => value === moment[j])
  const days = new Date(moment[0]!, moment[1]!, 0).getDate()
  const maxValues = [9999, 12, days, 23, 59, 59]
  const from = isAtBound(start) ? start[i]! : minValues[i]!
  return [from, Math.max(from, isAtBound(end) ? end[i]! : maxValues[i]!)]
}

/** Moves a moment into the limits, part by part. */
export function clampMoment(moment: Moment, start: Moment, end: Moment): Moment {
  const clamped = [...moment]
  for (let i = 0; i < clamped.length; i++) {
    const [from, to] = rangeOf(i, clamped, start, end)
    clamped[i] = Math.min(to, Math.max(from, clamped[i]!))
  }
  return clamped
}

/** Where the wheels open; a time before `start` becomes `start`. */
export function initialMoment(moment: Moment, start: Moment, end: Moment): Moment {
  const firstDifference = moment.findIndex((value, i) => value !== start[i])
  return clampMoment(moment[firstDifference]! < start[firstDifference]! ? start : moment, start, end)
}

export interface MomentWheel {
  part: Part
  name: string
  from: number
  texts: string[]
  index: number
}

const toTwoDigits = (value: number): string => String(value).padStart(2, '0')

export function wheelsOf(shownParts: readonly Part[], moment: Moment, start: Moment, end: Moment): MomentWheel[] {
  return shownParts.map((part) => {
    const i = parts.indexOf(part)
    const [from, to] = rangeOf(i, moment, start, end)
    const texts = Array.from({ length: to - from + 1 }, (_, step) => toTwoDigits(from + step) + unitTexts[part])
    return { part, name: unitTexts[part], from, texts, index: moment[i]! - from }
  })
}

/** The values of the displayed parts, with at least two digits. */
export function toResult(shownParts: readonly Part[], moment: Moment): Partial<Record<Part, string>> {
  return Object.fromEntries(shownParts.map((part) => [part, toTwoDigits(moment[parts.indexOf(part)]!)]))
}
