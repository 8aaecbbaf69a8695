import { shallowReactive } from 'vue'
import { isOwn } from './addresses'
import { retryKeyOf } from './attempts'
import { download } from './transfer'
import { ensureWorker } from './worker'

/** Whether the worker fetches what lies on other hosts; known as soon as somebody needs it. */
const workerState = shallowReactive({ isThere: false, isMissing: false })
let asked: Promise<void> | undefined
const ask = async (): Promise<void> => {
  if (await ensureWorker()) workerState.isThere = true
  else workerState.isMissing = true
}

/** Where no worker runs: what the hosts have given to the app itself. */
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
 * The address under which a picture, sound or video that others have named can be shown. Its host may lead on to a call of our
 * own server, so it is asked without the login; until that is sure there is no address. Templates follow by themselves.
 */
export function withoutLogin(address: string): string {
  if (workerState.isThere || !isForeign(address)) return address
  const attempt = retryKeyOf(address)
  if (!workerState.isMissing) asked ??= ask()
  else if (!fetched.has(address) && !startedAttempts.has(attempt)) void fetchAlone(address, attempt)
  return fetched.get(address) ?? fetched.get(attempt) ?? ''
}
