import dayjs, { type Dayjs } from 'dayjs'

export interface CalendarDay {
  /** "yyyy-MM-dd" */
  fullDate: string
  date: number
  /** Belongs to the previous or next month. */
  disable: boolean
}

/** A day with an entry; `outdate` 1 makes its dot pale. */
export interface DayMark {
  date: string
  outdate: 0 | 1
}

export const weekdays = ['日', '一', '二', '三', '四', '五', '六'] as const

export const toDay = (date: Dayjs): string => date.format('YYYY-MM-DD')
export const sameMonth = (a: string, b: string): boolean => a.slice(0, 7) === b.slice(0, 7)

/** Six weeks from Sunday to Saturday that contain the month of `day`. */
export function monthGrid(day: string): CalendarDay[] {
  const first = dayjs(day).startOf('month')
  const start = first.subtract(first.day(), 'day')
  return Array.from({ length: 42 }, (_, i) => {
    const date = start.add(i, 'day')
    return { fullDate: toDay(date), date: date.date(), disable: !date.isSame(first, 'month') }
  })
}
