import type { Line, Listener } from './events'
import { pages } from './pages'

export interface Opening<Answers> {
  query?: Record<string, unknown>
  /** What the page works on; too much for its address. */
  record?: object
  /** What the page may answer, by the name of its message. */
  on?: { [Name in keyof Answers]?: (answer: Answers[Name]) => void }
}

/** Opens a page with what it needs; the `open.ts` beside the page gives this a name and types. */
export async function openWith<Answers extends object>(address: string, { query, record, on = {} }: Opening<Answers>): Promise<Line> {
  const line = await pages.open(address, query)
  for (const [name, listener] of Object.entries(on)) line.on(name, listener as Listener)
  if (record) line.emit('transParam', record)
  return line
}
