import { addKbMark } from '@/utils/decimal'

export interface Figure {
  num: string
  unit: string
}

/** What a unit is worth in the one before it. */
const units: [unit: string, worth: number][] = [
  ['万', 10_000],
  ['千万', 1000],
  ['亿', 10],
  ['万亿', 10_000],
]

/** A large number in the largest unit that it fills. */
export function retNumHasUnit(value: number | string): Figure {
  if (String(value).length > 19) return { num: String(value), unit: '' }
  let rest = Number(value)
  let unit = ''
  for (const [name, worth] of units) {
    if (rest < worth) break
    rest /= worth
    unit = name
  }
  return { num: addKbMark(rest, 2).replace(/(\.[1-9])0$/, '$1'), unit }
}

/** How a figure is shown: texts and numbers up to ten thousand as they come. */
export const toFigure = (value: number | string): Figure =>
  Number(value) > 10_000 ? retNumHasUnit(value) : { num: String(value), unit: '' }
