export const trim = (text: unknown): string => String(text ?? '').trim()

const hexadecimal = (length: number): string => {
  const bytes = crypto.getRandomValues(new Uint8Array(Math.ceil(length / 2)))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0'))
    .join('')
    .slice(0, length)
}

/** A new id; it begins with a letter, so that an element can carry it. */
export const guid = (length = 32): string => `d${hexadecimal(length - 1)}`

/** The entries in a random order. */
export function randomArray<T>(list: readonly T[]): T[] {
  const mixed = [...list]
  for (let i = mixed.length - 1; i > 0; i--) {
    const j = Math.floor(Math.random() * (i + 1))
    ;[mixed[i], mixed[j]] = [mixed[j]!, mixed[i]!]
  }
  return mixed
}

/** A bare number becomes rpx; "50%", "75vh" and "auto" stay. */
export function addUnit(size?: number | string | null, unit = 'rpx'): string {
  const text = String(size ?? 'auto')
  return text.trim() === '' || Number.isNaN(Number(text)) ? text : `${text}${unit}`
}
