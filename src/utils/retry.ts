import { inject, onBeforeUnmount } from 'vue'
import { pageKey } from '@/shell/install'
import { onNetworkChange } from '@/shell/network'
import { onLateReturn } from '@/shell/system'

/** Repeats a failed request when the connection is back, or when the page appears again, perhaps after a login. */
export function retryOnReconnect(hasFailed: () => boolean, ask: () => unknown): void {
  const page = inject(pageKey)!
  const retryNow = () => page.isTop && hasFailed() && ask()
  let cancelRetry = () => {}
  const stops = [
    page.events.on('show', () => page.vm?.vJWT && hasFailed() && ask()),
    onNetworkChange((connected) => {
      cancelRetry()
      if (!connected) return
      retryNow()
      // A restored connection often transmits nothing for a moment.
      cancelRetry = page.after(3000, retryNow)
    }),
    () => cancelRetry(),
  ]
  onBeforeUnmount(() => stops.forEach((stop) => stop()))
}

/** Reloads outdated data when the app returns after more than ten minutes, once the page is visible and idle. */
export function reloadWhenStale(ask: () => unknown): void {
  const page = inject(pageKey)!
  onBeforeUnmount(onLateReturn(() => void page.untilIdle().then(ask)))
}
