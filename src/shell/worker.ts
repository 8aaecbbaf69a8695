const script = '/worker.js'
const isThere = () => Boolean(navigator.serviceWorker?.controller?.scriptURL.endsWith(script))

/** The service worker that answers for saved files and fetches what lies on other hosts; rejects where the browser has none. */
export async function startWorker(): Promise<void> {
  const { serviceWorker } = navigator
  if (!serviceWorker) throw new Error('此浏览器不能保存文件')
  // The browser renews it by itself; to be asked again, it may never answer.
  if (isThere()) return
  await serviceWorker.register(script)
  await serviceWorker.ready
}

/** The worker's own page that leads to another site. What is asked for from there comes without the login, also where that site leads back. */
export const exitAddress = (address: string): string => `/exit?${new URLSearchParams({ to: address })}`

/** Whether it stands between this page and the network; a page that was loaded past it stays alone. */
export async function ensureWorker(): Promise<boolean> {
  if (isThere()) return true
  const taken = new Promise((done) => navigator.serviceWorker?.addEventListener('controllerchange', done, { once: true }))
  const started = startWorker().then(() => isThere() || taken)
  await Promise.race([started, new Promise((done) => setTimeout(done, 3000))]).catch(() => {})
  return isThere()
}
