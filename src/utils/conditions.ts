/** Field key → what its value has to meet, one text per condition: the form in which the server reads every search. */
export type Conditions = Record<string, string[]>

export type Joint = '并且' | '或者'

/** Persons and departments carry their names behind the ids, so that the search can be shown again. */
export const condition = (word: string, value: string, type: string, joint: Joint = '并且', names?: string): string =>
  [word, value, type, joint, ...(names === undefined ? [] : [names])].join('|')

/** Without a condition there is no search at all. */
export const asSearch = (conditions: Conditions): string => (Object.keys(conditions).length ? JSON.stringify(conditions) : '')

const day = { year: true, month: true, day: true }
const time = { hour: true, minute: true, second: true }
/** What a picker asks for a value type of dates and times. */
export const dateParts: Record<string, Partial<typeof day & typeof time>> = { DATE: day, DATETIME: { ...day, ...time }, TIME: time }

const toEndOfDay = ['小于等于', '大于', 'LESS_THAN_EQUALS', 'GATHER_THAN']
/** Where the wheels of an empty condition begin: whole days count, unless an hour is chosen. */
export const beginOf = (operator: string): string => (toEndOfDay.includes(operator) ? '23:59:59' : '00:00:00')

/** A picked moment as the server reads it. */
export function dateText(picked: Record<string, string>): string {
  const join = (parts: object, by: string) =>
    Object.keys(parts)
      .flatMap((part) => picked[part] ?? [])
      .join(by)
  return [join(day, '-'), join(time, ':')].filter(Boolean).join(' ')
}

export interface Option {
  key: string
  /** What the user reads. */
  value: string
}

/** Records that have one of the chosen options in every field. */
export function searchChosen(chosen: ReadonlyMap<string, Option[]>): string {
  const conditions: Conditions = {}
  for (const [field, options] of chosen) {
    if (options.length)
      conditions[field] = options.map(({ key }, i) => condition('等于', key, 'ENUM', i < options.length - 1 ? '或者' : '并且'))
  }
  return asSearch(conditions)
}
