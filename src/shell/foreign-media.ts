import { shallowReactive } from 'vue'
import { isOwn } from './addresses'
import { retryKeyOf } from './attempts'
import { download } from './transfer'
import { ensureWorker } from './worker'

/** Whether the worker loads media of other hosts; both are `false` until that is known. */
const workerState = shallowReactive({ isThere: false, isMissing: false })
let asked: Promise<void> | undefined
const ask = async (): Promise<void> => {
  if (await ensureWorker()) workerState.isThere = true
  else workerState.isMissing = true
}

/** Without a worker: the media that the app has downloaded itself. */
const fetched = shallowReactive(new Map<string, string>())
const startedAttempts = new Set<string>()
async function fetchAlone(address: string, attempt: string): Promise<void> {
  startedAttempts.add(attempt)
  const answer = await download({ url: address }).catch(() => undefined)
  if (answer?.statusCode === 200) fetched.set(address, URL.createObjectURL(answer.file))
  else fetched.set(attempt, 'data:,')
}

const isForeign = (address: string): boolean => /^(https?:)?\/\//i.test(address) && !isOwn(address)

/**
 * The address for displaying a picture, sound or video from other people. Its host may redirect to an endpoint of the platform, so it must
 * be requested without the login; until that is certain, this is empty. Templates update automatically.
 */
export function urlWithoutLogin(address: string): string {
  if (workerState.isThere || !isForeign(address)) return address
  const attempt = retryKeyOf(address)
  if (!workerState.isMissing) asked ??= ask()
  else if (!fetched.has(address) && !startedAttempts.has(attempt)) void fetchAlone(address, attempt)
  return fetched.get(address) ?? fetched.get(attempt) ?? ''
}
