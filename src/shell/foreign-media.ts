import { shallowReactive } from 'vue'
import { isOwn } from './addresses'
import { retryKeyOf } from './attempts'
import { download } from './transfer'
import { ensureWorker } from './worker'

/** Whether the worker loads media of other hosts; both are `false` until that is known. */
const workerState = shallowReactive({ isActive: false, isMissing: false })
let workerCheck: Promise<void> | undefined
const checkWorker = async (): Promise<void> => {
  if (await ensureWorker()) workerState.isActive = true
  else workerState.isMissing = true
}

/** Without a worker: the media that the app has downloaded itself. */
const downloadedUrls = shallowReactive(new Map<string, string>())
const startedAttempts = new Set<string>()
async function fetchWithoutWorker(address: string, attempt: string): Promise<void> {
  startedAttempts.add(attempt)
  const response = await download({ url: address }).catch(() => undefined)
  if (response?.statusCode === 200) downloadedUrls.set(address, URL.createObjectURL(response.file))
  else downloadedUrls.set(attempt, 'data:,')
}

const isForeign = (address: string): boolean => /^(https?:)?\/\//i.test(address) && !isOwn(address)

/**
 * The address for displaying a picture, sound or video from other people. Its host may redirect to an endpoint of the platform, so it must
 * be requested without the login; until that is certain, this is empty. Templates update automatically.
 */
export function urlWithoutLogin(address: string): string {
  if (workerState.isActive || !isForeign(address)) return address
  const attempt = retryKeyOf(address)
  if (!workerState.isMissing) workerCheck ??= checkWorker()
  else if (!downloadedUrls.has(address) && !startedAttempts.has(attempt)) void fetchWithoutWorker(address, attempt)
  return downloadedUrls.get(address) ?? downloadedUrls.get(attempt) ?? ''
}
