import { dialog, hideLoading, showLoading, toast } from './notices'
import { isNative, restart } from './system'

/**
 * Loads code on demand. While `isWanted`, shows the loading overlay if that is slow, and the message `failureText` if it fails. `showsOverlay =
 * false`: the caller shows its own loading state.
 */
export async function fetchCode<T>(load: () => Promise<T>, failureText: string, isWanted = () => true, showsOverlay = true): Promise<T> {
  let isSlow = false
  const timer = setTimeout(() => {
    if (!showsOverlay || !isWanted()) return
    isSlow = true
    showLoading('努力加载中~')
  }, 500)
  try {
    return await load()
  } catch (failure) {
    if (await isReplaced()) void offerRestart()
    else if (isWanted()) toast(failureText)
    throw failure
  } finally {
    clearTimeout(timer)
    if (isSlow) hideLoading()
  }
}

/** Whether the server has a newer version, and no longer the code files of this one. */
async function isReplaced(): Promise<boolean> {
  if (isNative) return false
  const page = await fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(5000) })
    .then((response) => (response.ok ? response.text() : ''))
    .catch(() => '')
  const scriptAddresses = [...document.querySelectorAll('script[type=module][src]')].map((script) => script.getAttribute('src')!)
  return page !== '' && !scriptAddresses.every((address) => page.includes(address))
}

let saveInput = async () => false
/** All input was saved for the restart, so the browser needn't ask before leaving. */
export let isInputSaved = false

/** Sets the function that saves the input before a restart; it returns whether nothing will be lost. */
export const beforeRestart = (save: typeof saveInput): void => void (saveInput = save)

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

export async function saveAndRestart(): Promise<void> {
  isInputSaved = await saveInput().catch(() => false)
  restart()
}
