import { quiet } from '@/http/endpoints'

type Trading = HelperObject['api']['trading']

/** By file id: the picture of a video; empty for other files. */
const known = new Map<string, string>()
const asking = new WeakMap<Trading, { ids: Set<string>; response: Promise<void> }>()

/**
 * The pictures of those files that are videos. Ids requested in the same task share one request: every rating and every swiper of a page
 * calls this.
 */
export async function videoKeys(trading: Trading, ids: string[]): Promise<Record<string, string>> {
  const unknown = ids.filter((id) => !known.has(id))
  if (unknown.length) {
    const call = asking.get(trading) ?? ask(trading)
    for (const id of unknown) call.ids.add(id)
    await call.response
  }
  const wanted = new Set(ids)
  return Object.fromEntries([...known].filter(([id, picture]) => picture && wanted.has(id)))
}

function ask(trading: Trading) {
  const ids = new Set<string>()
  const send = async () => {
    await new Promise((turnIsOver) => setTimeout(turnIsOver))
    asking.delete(trading)
    const keys = (await trading.videoKeys([...ids], [], { ...quiet, notLogin: true })) ?? {}
    for (const [id, picture] of Object.entries(keys)) known.set(id, picture)
    for (const id of ids) if (!known.has(id)) known.set(id, '')
  }
  const call = { ids, response: send() }
  asking.set(trading, call)
  return call
}
