/*
 * Works out the texts beside a calendar day and caches them by the "yyyy-MM-dd" string, so
 * scrolling back to a month repeats no lunar calculation.
 */
import { HolidayUtil, Solar } from 'lunar-typescript'

/** The texts beside a day's number. */
export interface DayNote {
  /**
   * The solar term if the day has one, else the month's name on the first of a lunar month, else
   * the lunar day.
   */
  lunar: string
  holiday: string
  /** Official days off (休), and working days that make up for them (班). */
  rest: '' | '休' | '班'
}

const holidays: Record<string, string> = {
  '01-01': '元旦',
  '02-14': '情人节',
  '03-08': '妇女节',
  '03-12': '植树节',
  '05-01': '劳动节',
  '05-04': '青年节',
  '06-01': '儿童节',
  '07-01': '建党节',
  '08-01': '建军节',
  '09-10': '教师节',
  '10-01': '国庆节',
}

const notes = new Map<string, DayNote>()

export function noteOf(day: string): DayNote {
  const cached = notes.get(day)
  if (cached) return cached
  const [year = 0, month = 0, date = 0] = day.split('-').map(Number)
  const lunar = Solar.fromYmd(year, month, date).getLunar()
  const term = lunar.getJieQi()
  const publicHoliday = HolidayUtil.getHoliday(day)
  const note: DayNote = {
    lunar: term || (lunar.getDay() === 1 ? `${lunar.getMonthInChinese()}月` : lunar.getDayInChinese()),
    holiday: lunar.getFestivals()[0] ?? (term === '清明' ? '清明节' : (holidays[day.slice(5)] ?? '')),
    rest: publicHoliday ? (publicHoliday.isWork() ? '班' : '休') : '',
  }
  // The cached object is shared by later calls, so callers mustn't change it.
  notes.set(day, note)
  return note
}
