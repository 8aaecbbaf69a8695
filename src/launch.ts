import { watch } from 'vue'
import { noOverlay } from './http/endpoints'
import { findPages } from './routes'
import { bus } from './shell/events'
import { onNetworkChange } from './shell/network'
import { pages } from './shell/pages'
import { onScanned } from './shell/scan'
import { tabStorage } from './shell/storage'
import { system } from './shell/system'
import type { Store } from './store'
import { accountIdOf } from './store/account-storage'
import { offerLargeTextMode } from './utils/large-text'
import { ownFolder } from './utils/own-files'
import { checkVersion } from './utils/update'

/** Starts what depends on the server or the device; no page waits for it. */
export function launch($d: HelperObject, store: Store): void {
  void showMarket($d, store)
  void system.unlockOrientation()
  onScanned((code) => store.vMode === 'PDA' && bus.emit('scanContent', code))
  void offerLargeTextMode(store)
  watch(
    () => pages.stack[0],
    (lowest) => lowest?.routeEntry.meta.isTabBar && tabStorage.set('tabPage', `/${lowest.route}`),
  )
  // Moves the files of older versions to the first account with their phone number, even if its user doesn't open them.
  watch(
    () => accountIdOf(store),
    () => void ownFolder(store),
    { immediate: true },
  )
  import('./recovery/recover-pages').then(({ recoverPages }) => recoverPages($d, store)).catch(console.error)
  const seconds = launchSeconds(Date.now(), system.startTime)
  if (seconds > 1) store.vNoobPhone = seconds
  void checkVersion(false, { doCheck: true, doAction: false })
  setTimeout(async () => {
    // Loading this code would make scrolling stutter.
    await pages.stack.at(-1)?.untilIdle()
    addCrypto($d)
    // Makes the first tap faster.
    findPages().catch(() => {})
  }, 5000)
}

/** Only needed to enter a password, not by the first pages. */
function addCrypto($d: HelperObject): void {
  import('./utils/crypto').then(
    ({ crypto }) => ($d.crypto = crypto),
    () => setTimeout(() => addCrypto($d), 5000),
  )
}

/** Without a response, the app keeps its tabs and retries when the connection is back. */
async function showMarket($d: HelperObject, store: Store): Promise<void> {
  try {
    store.setStore('vShowMarket', await $d.api.market.marketModelState({}, [], noOverlay))
    store.vModeChange({ value: store.vMode || 'default' })
  } catch {
    const stop = onNetworkChange((connected) => {
      if (!connected) return
      stop()
      void showMarket($d, store)
    })
  }
}

/** Some systems report their start time in seconds. */
export const launchSeconds = (now: number, start: number): number => (now - (String(start).length === 13 ? start : start * 1000)) / 1000
