import { watch } from 'vue'
import { pages } from '@/shell/pages'
import type { Store } from '@/store'

/** Waits until a logged-in user is on a tab page, or on the page that a link has opened. */
export async function waitForHome(store: Store, linked?: string): Promise<void> {
  const isHome = ([lowest, ...others] = pages.stack) =>
    !others.length && (lowest?.routeEntry.meta.isTabBar || (lowest?.route === linked && !lowest?.state.checkingLogin))
  const isReady = () => Boolean(store.vJWT && pages.stack.length && isHome())
  let stop = () => {}
  await new Promise<void>((done) => (stop = watch(isReady, (isNow) => isNow && done(), { immediate: true, flush: 'post' })))
  stop()
}
