import type { PagePort, Listener } from './events'
import type { Page } from './page'
import { pages } from './pages'

/** A message without content takes no argument. */
type MessageArguments<Answer> = [Answer] extends [void] ? [] : [Answer]
type Listeners<Results> = { [Name in keyof Results]?: (payload: Results[Name]) => void }

export interface OpenPageOptions<Results> {
  query?: Record<string, unknown>
  /** The data for the page, too large for its address. */
  record?: object
  /** The name of the message with the `record`. */
  message?: string
  /** Listeners for the results of the page, by message name. */
  on?: Listeners<Results>
}

/** Opens a page with its data. The page's `open.ts` gives this a name and types. */
export async function openWith<Results extends object>(
  address: string,
  { query, record, message = 'transParam', on = {} }: OpenPageOptions<Results>,
): Promise<PagePort> {
  const port = await pages.open(address, query)
  for (const [name, listener] of Object.entries(on)) port.on(name, listener as Listener)
  if (record) port.emit(message, record)
  return port
}

let lastPort: PagePort | undefined

/** Opens a page to which the caller then sends data. Returns nothing for the second half of a double tap, which opens no other page. */
export async function openOnce(address: string): Promise<PagePort | undefined> {
  const port = await pages.open(address)
  if (port === lastPort) return undefined
  lastPort = port
  return port
}

/**
 * Defines what a page receives and returns: other pages call `open`, the page itself the other functions. Belongs in the `open.ts` beside
 * the page.
 */
export const definePageApi = <Params extends object, Results extends object = object>(address: string, message = 'transParam') => ({
  open: (record: Params, on?: Listeners<Results>, query?: Record<string, unknown>) =>
    openWith<Results>(address, { record, message, on, query }),
  receive: (page: Page, listener: (record: Params) => void) => page.on(page.opener, message, listener),
  respond: <Name extends keyof Results & string>(page: Page, name: Name, ...payload: MessageArguments<Results[Name]>) =>
    page.opener.emit(name, payload[0]),
  /** Returns the input and closes the page without asking, because the opener has the input now. */
  close: <Name extends keyof Results & string>(page: Page, name: Name, ...payload: MessageArguments<Results[Name]>) => {
    page.opener.emit(name, payload[0])
    page.unsaved.clear()
    page.leave()
  },
})
