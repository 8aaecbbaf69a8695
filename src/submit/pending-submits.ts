import { storage } from '@/shell/storage'

export interface PendingSubmit {
  kind: string
  /** Identifies the input. */
  mark: string
  at: number
  /** The ids of the records that existed before. */
  known?: unknown[]
  /** The page that has sent it, and the input; both are missing after a restart of the app. */
  sender?: object
  inputJson?: string
  /** The user wants to submit again, whatever the result of this one. */
  isRepeated?: boolean
  /** Settles with the response. */
  response?: Promise<unknown>
}

const key = 'unanswered'
const day = 24 * 60 * 60 * 1000
const isFromLastDay = ({ at }: PendingSubmit) => at > Date.now() - day
let cachedSubmits: PendingSubmit[] | undefined

/** All submits without a response, even if the page has been closed since; after a restart of the app, only those of the last day. */
export const pendingSubmits = () => (cachedSubmits ??= (storage.get<PendingSubmit[]>(key) ?? []).filter(isFromLastDay))
export function savePendingSubmits(all: PendingSubmit[]): void {
  cachedSubmits = all
  storage.set(
    key,
    all.map(({ kind, mark, at, known }) => ({ kind, mark, at, known })),
  )
}
/** Whether a submit of this page has no response yet. Doesn't read the storage, to which another tab may still add. */
export const hasPendingSubmit = (page: object): boolean => Boolean(cachedSubmits?.some(({ sender }) => sender === page))
export const removePendingSubmit = (...ended: (PendingSubmit | undefined)[]) =>
  savePendingSubmits(pendingSubmits().filter((it) => !ended.includes(it)))
/**
 * The last day's submit of the same input: later, another page with this input enters a new record. Else the last submit of the same page:
 * there, the user may have changed the input since.
 */
export function findPendingSubmit(kind: string, mark: string, sender?: object): PendingSubmit | undefined {
  const sameKind = pendingSubmits().filter((sent) => sent.kind === kind)
  return sameKind.find((sent) => sent.mark === mark && isFromLastDay(sent)) ?? sameKind.findLast((sent) => sender && sent.sender === sender)
}

/** Called when another user logs in. */
export const forgetPendingSubmits = (): void => savePendingSubmits([])
