/** By field key: the conditions for its value, one text each, in the server's format for searches. */
export type Conditions = Record<string, string[]>

export type Joint = '并且' | '或者'

/** `names`: those of selected people or departments, whose ids are the value, for showing the search again. */
export const condition = (word: string, value: string, type: string, joint: Joint = '并且', names?: string): string =>
  [word, value, type, joint, ...(names === undefined ? [] : [names])].join('|')

/** The search parameter; empty without conditions. */
export const toSearchParameter = (conditions: Conditions): string => (Object.keys(conditions).length ? JSON.stringify(conditions) : '')

const day = { year: true, month: true, day: true }
const time = { hour: true, minute: true, second: true }
/** The parts that a picker offers for date and time types. */
export const dateParts: Record<string, Partial<typeof day & typeof time>> = { DATE: day, DATETIME: { ...day, ...time }, TIME: time }

const endOfDayOperators = ['小于等于', '大于', 'LESS_THAN_EQUALS', 'GATHER_THAN']
/** The initial time in the picker of an empty condition: whole days count, unless the user selects a time. */
export const initialTimeOf = (operator: string): string => (endOfDayOperators.includes(operator) ? '23:59:59' : '00:00:00')

/** A picked date or time in the server's format. */
export function dateText(picked: Record<string, string>): string {
  const join = (parts: object, by: string) =>
    Object.keys(parts)
      .flatMap((part) => picked[part] ?? [])
      .join(by)
  return [join(day, '-'), join(time, ':')].filter(Boolean).join(' ')
}

export interface Option {
  key: string
  /** The displayed text. */
  value: string
}

/** Finds records that have one of the selected options in every field. */
export function searchSelected(chosen: ReadonlyMap<string, Option[]>): string {
  const conditions: Conditions = {}
  for (const [field, options] of chosen) {
    if (options.length)
      conditions[field] = options.map(({ key }, i) => condition('等于', key, 'ENUM', i < options.length - 1 ? '或者' : '并且'))
  }
  return toSearchParameter(conditions)
}
