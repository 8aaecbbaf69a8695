import type { PagePort, Listener } from './events'
import type { Page } from './page'
import { pages } from './pages'

/** A message without content takes no argument. */
type MessageArguments<Answer> = [Answer] extends [void] ? [] : [Answer]
type Listeners<Answers> = { [Name in keyof Answers]?: (answer: Answers[Name]) => void }

export interface OpenPageOptions<Answers> {
  query?: Record<string, unknown>
  /** What the page works on; too much for its address. */
  record?: object
  /** The name under which it is given to the page. */
  message?: string
  /** What the page may answer, by the name of its message. */
  on?: Listeners<Answers>
}

/** Opens a page with what it needs; the `open.ts` beside the page gives this a name and types. */
export async function openWith<Answers extends object>(
  address: string,
  { query, record, message = 'transParam', on = {} }: OpenPageOptions<Answers>,
): Promise<PagePort> {
  const port = await pages.open(address, query)
  for (const [name, listener] of Object.entries(on)) port.on(name, listener as Listener)
  if (record) port.emit(message, record)
  return port
}

let latest: PagePort | undefined

/** Opens a page that will be given what it works on; for the second half of a double tap there is no other one. */
export async function openOnce(address: string): Promise<PagePort | undefined> {
  const port = await pages.open(address)
  if (port === latest) return undefined
  latest = port
  return port
}

/**
 * The door to a page, with both ends of the line through it: what it is given, and what it may answer.
 * It stands in the `open.ts` beside the page; others open it, the page takes and answers.
 */
export const definePageApi = <Given extends object, Answers extends object = object>(address: string, message = 'transParam') => ({
  open: (record: Given, on?: Listeners<Answers>, query?: Record<string, unknown>) =>
    openWith<Answers>(address, { record, message, on, query }),
  receive: (page: Page, taken: (record: Given) => void) => page.on(page.opener, message, taken),
  respond: <Name extends keyof Answers & string>(page: Page, name: Name, ...answer: MessageArguments<Answers[Name]>) =>
    page.opener.emit(name, answer[0]),
  /** Answers with what was typed, which is safe by that, and closes the page. */
  close: <Name extends keyof Answers & string>(page: Page, name: Name, ...answer: MessageArguments<Answers[Name]>) => {
    page.opener.emit(name, answer[0])
    page.unsaved.clear()
    page.leave()
  },
})
