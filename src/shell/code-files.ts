import { fetchBlob } from './fetching'

const fetched = new Map<string, Promise<unknown>>()
const styles = new Map<string, Promise<unknown>>()

/** Does it once for each file; what has failed is tried again. */
function once(done: typeof fetched, path: string, work: (path: string) => Promise<unknown>): Promise<unknown> {
  const known = done.get(path) ?? work(path)
  done.set(path, known)
  known.catch(() => done.delete(path))
  return known
}

const isLinked = (path: string) => document.querySelector(`link[href="${path}"], script[src="${path}"]`) !== null

async function fetchFile(path: string): Promise<void> {
  if (isLinked(path)) return
  const { status } = await fetchBlob(path)
  if (status !== 200) throw new Error(`${path}: ${status}`)
}

async function addStyles(path: string): Promise<void> {
  if (isLinked(path)) return
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: path })
  document.head.append(link)
  await new Promise((arrived, failed) => Object.assign(link, { onload: arrived, onerror: failed })).catch(() => {
    link.remove()
    throw new Error(`${path} did not arrive`)
  })
}

/**
 * Stands around every `import()` of the built app. A browser never asks again for a module that once did not arrive, nor for one
 * that needs it, until the app is reloaded: so nothing is imported before all of its files are in the browser's cache.
 */
export async function withFiles<T>(load: () => Promise<T>, files: string[] = []): Promise<T> {
  // Without a host: what a phone has in itself does not go through its network.
  const paths = files.map((file) => import.meta.env.BASE_URL + file)
  await Promise.all(paths.map((path) => once(fetched, path, fetchFile)))
  await Promise.all(paths.filter((path) => path.endsWith('.css')).map((path) => once(styles, path, addStyles)))
  return load()
}
