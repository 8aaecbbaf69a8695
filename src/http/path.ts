import { encode } from '@/shell/network'
import type { PathValues } from './endpoints'

/**
 * Fills "{0}", "{1}" … in one pass, so that a value never counts as a placeholder; what has no value stays as written.
 * Gives nothing when a value would lead out of the path.
 */
export function fillPathVar(path: string, values: PathValues | null | undefined, separator = ','): string | undefined {
  if (values === undefined || values === null) return path
  const list = typeof values === 'string' ? values.split(separator) : values
  const filled = path.replace(/\{(\d+)\}/g, (place, index) => (Number(index) < list.length ? encode(String(list[index])) : place))
  return /(^|\/)\.\.?(\/|$)/.test(filled.split('?')[0]!) ? undefined : filled
}
