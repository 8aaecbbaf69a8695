import { watch } from 'vue'
import { pages } from '@/shell/pages'
import type { Store } from '@/store'

/** Waits until somebody who is logged in stands on one of the tabs, or where a link has led him. */
export async function untilHome(store: Store, linked?: string): Promise<void> {
  const isHome = ([lowest, ...others] = pages.stack) =>
    !others.length && (lowest?.routeEntry.meta.isTabBar || (lowest?.route === linked && !lowest?.state.checkingLogin))
  const isThere = () => Boolean(store.vJWT && pages.stack.length && isHome())
  let stop = () => {}
  await new Promise<void>((done) => (stop = watch(isThere, (isNow) => isNow && done(), { immediate: true, flush: 'post' })))
  stop()
}
