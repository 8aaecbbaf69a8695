import { fetchBlob } from './fetching'

const fetched = new Map<string, Promise<unknown>>()
const styles = new Map<string, Promise<unknown>>()

/** Runs `load` once for each file, and again only after a failure. */
function once(loads: typeof fetched, path: string, load: (path: string) => Promise<unknown>): Promise<unknown> {
  const loading = loads.get(path) ?? load(path)
  loads.set(path, loading)
  loading.catch(() => loads.delete(path))
  return loading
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
  await new Promise((resolve, reject) => Object.assign(link, { onload: resolve, onerror: reject })).catch(() => {
    link.remove()
    throw new Error(`${path} did not arrive`)
  })
}

/**
 * Wraps every `import()` of the built app. After a failed load, a browser doesn't request a module again, nor those that import it, until
 * the app is reloaded: so all files are first loaded into the browser's cache.
 */
export async function withFiles<T>(load: () => Promise<T>, files: string[] = []): Promise<T> {
  // Without a host: with one, a phone would request the files over the network, but the app contains them.
  const paths = files.map((file) => import.meta.env.BASE_URL + file)
  await Promise.all(paths.map((path) => once(fetched, path, fetchFile)))
  await Promise.all(paths.filter((path) => path.endsWith('.css')).map((path) => once(styles, path, addStyles)))
  return load()
}
