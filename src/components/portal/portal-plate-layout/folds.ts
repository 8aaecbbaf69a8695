import { storage } from '@/shell/storage'

type Folds = Record<string, boolean>

const read = (accountId: string): Folds => storage.get<Folds>(accountId) ?? {}

/** Each account has a storage entry under its id: by plate id, whether the plate is unfolded. */
export const isUnfolded = (accountId: string, plateId: string): boolean => read(accountId)[plateId] ?? true

export function saveFold(accountId: string, plateId: string, unfolded: boolean): void {
  storage.set(accountId, { ...read(accountId), [plateId]: unfolded })
}
