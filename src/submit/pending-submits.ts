import { storage } from '@/shell/storage'

export interface PendingSubmit {
  kind: string
  /** Tells what was given from anything else. */
  mark: string
  at: number
  /** What was there before it. */
  known?: unknown[]
  /** Who has sent it, and what; the app has ended since when these are missing. */
  sender?: object
  inputJson?: string
  /** The user wants the next one, whatever has become of this. */
  isRepeated?: boolean
  /** Ends with its answer. */
  response?: Promise<unknown>
}

const key = 'unanswered'
const day = 24 * 60 * 60 * 1000
let cachedSubmits: PendingSubmit[] | undefined

/** All that has no answer yet, whatever has become of the page that sent it, or of the app. */
export const pendingSubmits = () => (cachedSubmits ??= (storage.get<PendingSubmit[]>(key) ?? []).filter(({ at }) => at > Date.now() - day))
export function savePendingSubmits(all: PendingSubmit[]): void {
  cachedSubmits = all
  storage.set(
    key,
    all.map(({ kind, mark, at, known }) => ({ kind, mark, at, known })),
  )
}
/** Something that this page has sent has no answer yet. It doesn't read what is kept: another tab may still add to that. */
export const hasPendingSubmit = (page: object): boolean => Boolean(cachedSubmits?.some(({ sender }) => sender === page))
export const removePendingSubmit = (sent: PendingSubmit) => savePendingSubmits(pendingSubmits().filter((other) => other !== sent))

/** Somebody else uses the app now. */
export const forgetPendingSubmits = (): void => savePendingSubmits([])
