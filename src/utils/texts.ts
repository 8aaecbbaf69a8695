import { test } from './checks'

const visibleCharacter = '[^\\s\\u200b-\\u200f\\u202a-\\u202e\\u2060-\\u206f]'
const fromFirstToLast = new RegExp(`${visibleCharacter}(?:[^]*${visibleCharacter})?`)

/** Also removes the invisible characters that web pages and chats add around a word; those inside may join the parts of an emoji. */
export const trim = (text: unknown): string => fromFirstToLast.exec(String(text ?? ''))?.[0] ?? ''

const hexadecimal = (length: number): string => {
  const bytes = crypto.getRandomValues(new Uint8Array(Math.ceil(length / 2)))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0'))
    .join('')
    .slice(0, length)
}

/** Whether the text contains `part`, ignoring upper and lower case. */
export const includesText = (text: string | undefined, part: string): boolean => Boolean(text?.toLowerCase().includes(part.toLowerCase()))

/** A random id; starts with a letter, so that it is valid for an element. */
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

/** Removes what the server rejects from a copied phone number like "+86 138 0000 0001". */
export const barePhone = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/[^\d+]/g, '')
    .replace(/^(\+|00)?86(?=1\d{10}$)/, '')

/** A mobile number as the server accepts it. Landlines and masked numbers stay unchanged. */
export function mobileIn(text: string): string {
  const bare = barePhone(text)
  return test.mobile2(bare) ? bare : text
}

/** Like `mobileIn`, also for landlines with spaces, full-width characters or +86: "（0512）62881234", "+86 512 6288 1234". */
export function phoneIn(text: string): string {
  const bare = text
    .normalize('NFKC')
    .replace(/\s/g, '')
    // The country code becomes the 0 of the area code, but not before mobile numbers: with a 0 they would pass as landlines.
    .replace(/^(?:\+86|0086|86-)-?(?:\(0\))?(?!-|0?1[3-9])(\(?0|[48]00)?/, (_, start = '0') => start)
  return !test.landline(text) && test.landline(bare) ? bare : mobileIn(text)
}

/** A search text without the full stop that dictation adds; a mobile number as records contain it. */
export function searchWords(text: string): string {
  const words = trim(text).replace(/。$/, '')
  return /^[\d\s()+-]+$/.test(words.normalize('NFKC')) ? mobileIn(words) : words
}

/** The code of an enterprise or a person, as copied or typed: "91320594 ma1xy8t46f", with full-width letters or invisible characters. */
export const bareCode = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/[\s\p{Cf}]/gu, '')
    .toUpperCase()

/**
 * A name with the dot that the server accepts between its parts: keyboards and cards use others. Identity cards print short names with a
 * blank: "李 娜".
 */
export const bareName = (text: string): string => text.replace(/[.•．・﹒]/g, '·').replace(/^(\p{Script=Han})\s+/u, '$1')
