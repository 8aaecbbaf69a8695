const fetched = new Map<string, Promise<unknown>>()
const styles = new Map<string, Promise<unknown>>()

/** Does it once for each file; what has failed is tried again. */
function once(done: typeof fetched, href: string, work: (href: string) => Promise<unknown>): Promise<unknown> {
  const known = done.get(href) ?? work(href)
  done.set(href, known)
  known.catch(() => done.delete(href))
  return known
}

const isLinked = (href: string) =>
  [...document.querySelectorAll<HTMLLinkElement & HTMLScriptElement>('link, script')].some((it) => (it.href || it.src) === href)

async function fetchFile(href: string): Promise<void> {
  if (isLinked(href)) return
  const answer = await fetch(href)
  if (!answer.ok) throw new Error(`${href}: ${answer.status}`)
  await answer.blob()
}

async function addStyles(href: string): Promise<void> {
  if (isLinked(href)) return
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href })
  document.head.append(link)
  await new Promise((arrived, failed) => Object.assign(link, { onload: arrived, onerror: failed })).catch(() => {
    link.remove()
    throw new Error(`${href} did not arrive`)
  })
}

/**
 * Stands around every `import()` of the built app. A browser never asks again for a module that once did not arrive, nor for one
 * that needs it, until the app is reloaded: so nothing is imported before all of its files are in the browser's cache.
 */
export async function withFiles<T>(load: () => Promise<T>, files: string[] = []): Promise<T> {
  const all = files.map((file) => new URL(`/${file}`, location.origin).href)
  await Promise.all(all.map((href) => once(fetched, href, fetchFile)))
  await Promise.all(all.filter((href) => href.endsWith('.css')).map((href) => once(styles, href, addStyles)))
  return load()
}
