import { inject, onBeforeUnmount } from 'vue'
import { pageKey } from '@/shell/install'
import { onNetworkChange } from '@/shell/network'
import { onLateReturn } from '@/shell/system'

/** Asks again for what has failed as soon as it may work: the connection is back, or the page shows anew, perhaps after a login. */
export function retryOnReconnect(hasFailed: () => boolean, ask: () => unknown): void {
  const page = inject(pageKey)!
  const askNow = () => page.isTop && hasFailed() && ask()
  let callOff = () => {}
  const stops = [
    page.events.on('show', () => page.vm?.vJWT && hasFailed() && ask()),
    onNetworkChange((connected) => {
      callOff()
      if (!connected) return
      askNow()
      // What has just come back often carries nothing for a moment.
      callOff = page.after(3000, askNow)
    }),
    () => callOff(),
  ]
  onBeforeUnmount(() => stops.forEach((stop) => stop()))
}

/** Asks anew for what has grown old while the app was away, once its page is seen. */
export function reloadWhenStale(ask: () => unknown): void {
  const page = inject(pageKey)!
  onBeforeUnmount(onLateReturn(() => void page.untilIdle().then(ask)))
}
