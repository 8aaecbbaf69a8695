import { watch } from 'vue'
import { pages } from '@/shell/pages'
import type { Store } from '@/store'

/** Waits until somebody who is logged in stands on one of the tabs, or where a link has led him, and what else must hold. */
export async function untilHome(store: Store, holds = () => true, linked?: string): Promise<void> {
  const isHome = ([lowest, ...others] = pages.stack) => !others.length && (lowest?.row.meta.isTabBar || lowest?.route === linked)
  const isThere = () => Boolean(store.vJWT && holds() && pages.stack.length && isHome())
  let stop = () => {}
  await new Promise<void>((done) => (stop = watch(isThere, (isNow) => isNow && done(), { immediate: true })))
  stop()
}
