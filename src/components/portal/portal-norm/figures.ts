import { addKbMark } from '@/utils/decimal'

export interface Figure {
  num: string
  unit: string
}

/** Units, each with its size in the previous one. */
const units: [unit: string, worth: number][] = [
  ['万', 10_000],
  ['千万', 1000],
  ['亿', 10],
  ['万亿', 10_000],
]

/** Converts a number to the largest unit in which it is at least 1. */
export function retNumHasUnit(value: number | string): Figure {
  if (String(value).length > 19) return { num: String(value), unit: '' }
  let scaled = Number(value)
  let unit = ''
  for (const [name, worth] of units) {
    if (scaled < worth) break
    scaled /= worth
    unit = name
  }
  return { num: addKbMark(scaled, 2).replace(/(\.[1-9])0$/, '$1'), unit }
}

/** Texts and numbers up to ten thousand stay unchanged. */
export const toFigure = (value: number | string): Figure =>
  Number(value) > 10_000 ? retNumHasUnit(value) : { num: String(value), unit: '' }
