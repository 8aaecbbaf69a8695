const script = '/worker.js'
const isWorkerActive = () => Boolean(navigator.serviceWorker?.controller?.scriptURL.endsWith(script))

/**
 * Starts the service worker, which serves saved files and loads media of other hosts without the login. Rejects if the browser doesn't
 * support it.
 */
export async function startWorker(): Promise<void> {
  const { serviceWorker } = navigator
  if (!serviceWorker) throw new Error('此浏览器不能保存文件')
  // The browser updates a running worker itself; another registration may never resolve.
  if (isWorkerActive()) return
  await serviceWorker.register(script)
  await serviceWorker.ready
}

/** A page of the worker that redirects to another site. Requests from there carry no login, even if that site redirects back. */
export const redirectPageUrl = (address: string): string => `/exit?${new URLSearchParams({ to: address })}`

/** Starts the worker. Returns whether it handles this page's requests: after a forced reload it doesn't. */
export async function ensureWorker(): Promise<boolean> {
  if (isWorkerActive()) return true
  const controllerChange = new Promise((done) => navigator.serviceWorker?.addEventListener('controllerchange', done, { once: true }))
  const started = startWorker().then(() => isWorkerActive() || controllerChange)
  await Promise.race([started, new Promise((done) => setTimeout(done, 3000))]).catch(() => {})
  return isWorkerActive()
}
