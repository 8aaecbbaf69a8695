import { watch } from 'vue'
import { pages } from '@/shell/pages'
import type { Store } from '@/store'

/** Waits until somebody who is logged in stands on one of the tabs, and what else must hold. */
export async function untilHome(store: Store, holds = () => true): Promise<void> {
  const isThere = () => Boolean(store.vJWT && holds() && pages.stack.length === 1 && pages.stack[0]!.row.meta.isTabBar)
  let stop = () => {}
  await new Promise<void>((done) => (stop = watch(isThere, (isNow) => isNow && done(), { immediate: true })))
  stop()
}
