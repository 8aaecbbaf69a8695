import { storage, storedMap } from '@/shell/storage'

/** Only a quote's responses show which fields it fills, so they are stored for later sessions. */
let filledBy: Map<string, string[]> | undefined
const known = () => (filledBy ??= storedMap<string[]>('quotedFields'))

/** Keys of the fields that a quote is known to fill. */
export const filledFields = (functionId: string): string[] => known().get(functionId) ?? []

export function noteFilled(functionId: string, key: string): void {
  const keys = filledFields(functionId)
  if (keys.includes(key)) return
  known().set(functionId, [...keys, key])
  storage.set('quotedFields', [...known()].slice(-200))
}
