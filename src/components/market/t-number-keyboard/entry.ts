import { accepts, type Key } from '@/corvex-ui/keyboard/keys'

/** The entry after another key; a key that doesn't fit changes nothing. */
export function press(entry: string, key: Key, pointNum = 0): string {
  const decimals = entry.split('.')[1]?.length ?? 0
  const isFull = pointNum > 0 && decimals >= pointNum
  return accepts(entry, key) && !isFull ? `${entry}${key}` : entry
}

/** What the keyboard begins with: nothing in place of a zero. */
export const entryOf = (value: number | string): string => (Number(value) ? String(value) : '')
