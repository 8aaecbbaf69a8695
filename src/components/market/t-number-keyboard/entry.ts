import { accepts, type Key } from '@/corvex-ui/keyboard/keys'

/** More digits would not be counted exactly. */
const mostDigits = 12

/** The entry after another key; a key that doesn't fit changes nothing. */
export function press(entry: string, key: Key, pointNum = 0): string {
  const [whole = '', decimals] = entry.split('.')
  const isFull = decimals === undefined ? key !== '.' && whole.length >= mostDigits : pointNum > 0 && decimals.length >= pointNum
  return accepts(entry, key) && !isFull ? `${entry}${key}` : entry
}

/** What the keyboard begins with: nothing in place of a zero. */
export const entryOf = (value: number | string): string => (Number(value) ? String(value) : '')
