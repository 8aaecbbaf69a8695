import dayjs from 'dayjs'
import type { OfferedPickingDay } from '@/http/groups/trading'
import { chinaNow } from '@/shell/clock'
import { deepClone } from '@/utils/clone'

export interface Slot {
  startTime: string
  endTime: string
}

/** The time slots of one day. The first entry of a list (`date` "all") is the template for the others. */
export interface TimeChoiceDay {
  date: string
  showDate: string
  weekDay: string
  time: Slot[]
  /** It no longer follows the template. */
  changed?: boolean
}

const weekDays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']
export const hourText = (hour: number): string => `${String(hour).padStart(2, '0')}:00`
const hourOf = (time: string) => Number.parseInt(time, 10)
export const emptySlot = (): Slot => ({ startTime: '', endTime: '' })

const toDateKey = (date: Date) => dayjs(date).format('YYYY-MM-DD')
const dateOf = (day: string) => new Date(`${day.slice(0, 10)}T00:00:00`)

/** The days of a range, without past ones. */
function listDays(start: string, end: string, now: Date): Date[] {
  const today = dateOf(toDateKey(now))
  const days: Date[] = []
  for (const day = new Date(Math.max(+today, +dateOf(start))); day <= dateOf(end); day.setDate(day.getDate() + 1)) days.push(new Date(day))
  return days
}

const dayHeading = (day: Date) => ({ date: toDateKey(day), showDate: dayjs(day).format('MM.DD') })

/** The template and the days of a range. Days in `before` keep their slots, new ones copy the template. */
export function daysBetween(
  start: string,
  end: string,
  before: readonly TimeChoiceDay[] = [],
  now = new Date(chinaNow()),
): TimeChoiceDay[] {
  const template = before[0] ?? { date: 'all', showDate: '全部', weekDay: '', time: [emptySlot()] }
  const days = listDays(start, end, now).map((day): TimeChoiceDay => {
    const { date, showDate } = dayHeading(day)
    const known = before.find((it) => it.date === date)
    return known ?? { date, showDate, weekDay: weekDays[day.getDay()]!, time: deepClone(template.time) }
  })
  return [template, ...days]
}

/** A slot has no time yet. A day without slots is valid: nothing can be collected then. */
export const isUnset = ({ time }: TimeChoiceDay): boolean => time.some(({ startTime }) => !startTime)

/** The possible start hours of a slot, each with its possible end hours. Slots must not overlap. */
export function freeHours(slots: readonly Slot[], ownIndex: number): { start: string; ends: string[] }[] {
  const taken = new Set<number>()
  for (const [i, { startTime, endTime }] of slots.entries())
    if (i !== ownIndex && startTime) for (let hour = hourOf(startTime); hour < hourOf(endTime); hour++) taken.add(hour)
  return Array.from({ length: 24 }, (_, hour) => hour)
    .filter((hour) => !taken.has(hour))
    .map((hour) => {
      const ends = [hourText(hour + 1)]
      for (let next = hour + 1; next < 24 && !taken.has(next); next++) ends.push(hourText(next + 1))
      return { start: hourText(hour), ends }
    })
}

/** In the server's format, without days that have no slots. */
export const toOfferedDays = (days: readonly TimeChoiceDay[]): OfferedPickingDay[] =>
  days.flatMap(({ date, time }) => {
    const pickingTimeList = time.flatMap(({ startTime, endTime }) =>
      startTime ? { resStartPickingTime: startTime, resEndPickingTime: endTime } : [],
    )
    return date === 'all' || !pickingTimeList.length ? [] : { resPickingDate: date, pickingTimeList }
  })

export interface HourCell {
  /** "09:00-10:00" */
  text: string
  start: string
  status: '空闲' | '已预约' | '不可预约'
}
export interface GridDay {
  date: string
  showDate: string
  weekDay: string
  hours: HourCell[]
}

/** The offered hours as a grid, with the status of each. */
export function toBookingGrid(
  { startPickingDate, endPickingDate }: { startPickingDate: string; endPickingDate: string },
  offered: readonly OfferedPickingDay[],
  booked: readonly string[],
  now = new Date(chinaNow()),
): GridDay[] {
  return listDays(startPickingDate, endPickingDate, now).flatMap((day) => {
    const { date, showDate } = dayHeading(day)
    const isToday = date === toDateKey(now)
    const slots = offered.find(({ resPickingDate }) => resPickingDate.slice(0, 10) === date)?.pickingTimeList ?? []
    const starts = slots.flatMap(({ resStartPickingTime: from, resEndPickingTime: to }) =>
      Array.from({ length: Math.max(0, (hourOf(to) || 24) - hourOf(from)) }, (_, i) => hourOf(from) + i),
    )
    const hours = [...new Set(starts)]
      .sort((a, b) => a - b)
      .map((hour): HourCell => {
        const isBooked = booked.includes(`${date} ${hourText(hour)}`)
        const status = isBooked ? '已预约' : isToday && hour <= now.getHours() ? '不可预约' : '空闲'
        return { start: hourText(hour), text: `${hourText(hour)}-${hourText(hour + 1)}`, status }
      })
    return hours.length ? { date, showDate, weekDay: isToday ? '今天' : weekDays[day.getDay()]!, hours } : []
  })
}
