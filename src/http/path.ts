import { encode } from '@/shell/network'
import type { PathValues } from './endpoints'

/**
 * Fills "{0}", "{1}" … in one pass, so that a value is never read as a placeholder; those without a value stay. Returns nothing if a value
 * would lead to another path.
 */
export function fillPathVar(path: string, values: PathValues | null | undefined, separator = ','): string | undefined {
  if (values === undefined || values === null) return path
  const list = typeof values === 'string' ? values.split(separator) : values
  const filled = path.replace(/\{(\d+)\}/g, (placeholder, index) =>
    Number(index) < list.length ? encode(String(list[index])) : placeholder,
  )
  return /(^|\/)\.\.?(\/|$)/.test(filled.split('?')[0]!) ? undefined : filled
}
