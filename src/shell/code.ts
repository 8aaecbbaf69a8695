import { dialog, hideLoading, showLoading, toast } from './notices'
import { isNative, restart } from './system'

/**
 * Waits for code that is fetched when it is first needed: a slow connection shows the veil, a broken one is told, as long as somebody
 * waits. A place that shows by itself that it is waiting needs no veil.
 */
export async function fetchCode<T>(load: () => Promise<T>, failed: string, isWanted = () => true, isVeiled = true): Promise<T> {
  let isSlow = false
  const timer = setTimeout(() => {
    if (!isVeiled || !isWanted()) return
    isSlow = true
    showLoading('努力加载中~')
  }, 500)
  try {
    return await load()
  } catch (failure) {
    if (await isReplaced()) void offerRestart()
    else if (isWanted()) toast(failed)
    throw failure
  } finally {
    clearTimeout(timer)
    if (isSlow) hideLoading()
  }
}

/** Whether a new version has taken the place of this one on the server, and its code with it. */
async function isReplaced(): Promise<boolean> {
  if (isNative) return false
  const page = await fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(5000) })
    .then((answer) => (answer.ok ? answer.text() : ''))
    .catch(() => '')
  const own = [...document.querySelectorAll('script[type=module][src]')].map((script) => script.getAttribute('src')!)
  return page !== '' && !own.every((address) => page.includes(address))
}

let saveInput = async () => false
/** What was typed is written down, and comes back after the restart: nobody has to be asked whether he wants to leave. */
export let isInputSaved = false

/** Runs before the app is loaded anew for a new version, and tells whether nothing that was typed gets lost. */
export const beforeRestart = (keep: typeof saveInput): void => void (saveInput = keep)

let isOffered = false

async function offerRestart(): Promise<void> {
  if (isOffered) return
  isOffered = true
  const accepted = await dialog({
    title: '发现新版本',
    content: '应用已更新，重新打开后可继续使用。',
    confirmText: '重新打开',
    cancelText: '以后再说',
  })
  isOffered = false
  if (accepted) await saveAndRestart()
}

/** Loads the app anew, and keeps what was typed for it. */
export async function saveAndRestart(): Promise<void> {
  isInputSaved = await saveInput().catch(() => false)
  restart()
}
