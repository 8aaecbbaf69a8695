import { createHash } from 'node:crypto'
import { chromium, type BrowserContext, type BrowserContextOptions, type Locator, type Page } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import type { EditionConfig } from '../src/edition/record'
import { address, browser as endpoint } from './test-servers'

/** `PAUSE`: milliseconds by which each step is slowed down, to test at a person's pace. */
const browser = await chromium.connect(endpoint, { slowMo: Number(process.env.PAUSE ?? 0) })

/** Makes mouse clicks look a second apart, so that a quick journey causes no double taps. Double clicks and touches keep their times. */
function spaceOutClicks() {
  const { get } = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!
  let clicks = 0
  addEventListener('click', (event) => void (clicks += Number((event as PointerEvent).pointerType === 'mouse' && event.detail === 1)), true)
  // The keys of a scanner, or quick taps, have the time that the test sets, however slow the machine is.
  const times = globalThis as { keysAt?: number; tapsAt?: number }
  for (const { prototype } of [PointerEvent, KeyboardEvent]) {
    Object.defineProperty(prototype, 'timeStamp', {
      get(this: Event) {
        return (this.type === 'keydown' && times.keysAt) || (this.type === 'click' && times.tapsAt) || get!.call(this) + clicks * 1000
      },
    })
  }
  // Buttons use `performance.now` to block a second tap.
  const now = performance.now.bind(performance)
  performance.now = () => now() + clicks * 1000
}

/** Records the messages since the last tap: some are visible for a second only, and a busy machine would miss them. */
function recordMessages() {
  const messages = new Set<string>()
  const visibleMessages = () => {
    const statusElements = [...document.querySelectorAll('[role=status], [role=status] *')]
    return new Set(statusElements.filter((it) => it.checkVisibility({ visibilityProperty: true })).map((it) => it.textContent.trim()))
  }
  let before = visibleMessages()
  new MutationObserver(() => {
    const now = visibleMessages()
    for (const text of now) if (!before.has(text)) messages.add(text)
    before = now
  }).observe(document, { childList: true, subtree: true, characterData: true })
  for (const type of ['pointerdown', 'keydown']) addEventListener(type, () => messages.clear(), true)
  Object.assign(globalThis, {
    messages,
    isMessageShown: (text: string) => visibleMessages().has(text),
    /** Finds a recorded message only once. */
    wasMessageShown: (text: string) => messages.delete(text) || visibleMessages().has(text),
  })
}

/** A number from 0 to 1, always the same for the same text. */
const seededRandom = (seed: string) => createHash('md5').update(seed).digest().readUInt32BE() / 2 ** 32

/** Simulates a bad connection: delays every platform response by 0.8 to 2.5 s, in the same way for the same `delaySeed`. */
async function delayResponses(context: BrowserContext, delaySeed: string) {
  const calls = new Map<string, number>()
  await context.route(/\/kolt_/, async (call) => {
    const request = call.request()
    if (['document', 'script'].includes(request.resourceType())) return call.fallback()
    const name = `${request.method()} ${new URL(request.url()).pathname}`
    const nth = (calls.get(name) ?? 0) + 1
    calls.set(name, nth)
    // Some wait before the request, others before the response; only the browser itself can forward a file.
    const isSentFirst = seededRandom(`way ${delaySeed} ${name} ${nth}`) < 0.5 && !request.headers()['content-type']?.startsWith('multipart')
    const response = isSentFirst && (await call.fetch({ maxRedirects: 0 }).catch(() => undefined))
    await new Promise((done) => setTimeout(done, 800 + 1700 * seededRandom(`${delaySeed} ${name} ${nth}`)))
    if (!isSentFirst) return call.fallback()
    await (response ? call.fulfill({ response }) : call.abort())
  })
  // Ignores requests that are still pending when the test ends.
  onTestFinished(() => context.unrouteAll({ behavior: 'ignoreErrors' }))
}

const home = '#/pages/bcenterbiz/index/index/index'

/**
 * Opens the app on its own phone, with its own sandbox data. `as`: the name of the logged-in user ('李敏', '王强', '赵新' or a colleague);
 * without a path the home page opens. `sameServerAs`: a phone whose data this one shares. `delaySeed`: makes the connection slow; another
 * text gives other delays. `edition`: changes to the built edition. `attach`: turns the browser into another device, and returns the app's
 * address there.
 */
export async function openPhone({
  as,
  path = as ? home : '',
  edition,
  sameServerAs,
  delaySeed,
  attach,
  ...options
}: BrowserContextOptions & {
  path?: string
  as?: string
  sameServerAs?: Phone
  delaySeed?: string
  edition?: Partial<EditionConfig>
  attach?: (context: BrowserContext, address: string) => Promise<string>
} = {}) {
  const sandbox = sameServerAs?.sandbox ?? crypto.randomUUID()
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'zh-CN',
    reducedMotion: 'reduce',
    extraHTTPHeaders: { 'x-sandbox': sandbox },
    // Requests of a service worker could bypass the routes with which tests count, hold or break them.
    serviceWorkers: 'block',
    ...options,
  })
  // Sometimes the browser never closes a context; the test must not fail then.
  onTestFinished(() => Promise.race([context.close(), new Promise<void>((done) => setTimeout(done, 20_000))]))
  await context.addInitScript(spaceOutClicks)
  await context.addInitScript(recordMessages)
  if (edition) await context.addInitScript((it) => void Object.assign(globalThis, { edition: it }), edition)
  if (delaySeed) await delayResponses(context, delaySeed)
  context.setDefaultTimeout(20_000)
  context.setDefaultNavigationTimeout(60_000)
  const page = await context.newPage()
  const phone = new Phone(page, address, path, sandbox)
  onTestFinished(async () => expect(await phone.control('waitingFaults'), 'faults that nothing has met').toEqual([]))
  // Registered last, so that it runs first, while the page is still open.
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') console.log(await phone.describe().catch(String))
  })
  await (as ? phone.logInAs(as) : page.goto(((await attach?.(context, address)) ?? address) + path))
  // On a busy machine the app's hundreds of files load slowly; later steps are faster.
  await page.locator('.page').first().waitFor({ timeout: 60_000 })
  return phone
}

export class Phone {
  constructor(
    readonly page: Page,
    private address: string,
    private path: string,
    readonly sandbox: string,
  ) {}

  /** The page that accepts taps, with the dialogs above it. Covered pages stay in the document. */
  get top(): Locator {
    return this.page.locator('.page:not([inert]), .notice-dialog')
  }

  /** Logs the user in and starts the app again. */
  async logInAs(name: string, path = this.path || home): Promise<void> {
    await this.page.goto(`${this.address}kolt_rest/test/enter?${new URLSearchParams({ name, path: `/${path}` })}`)
  }

  /** Ends the app and opens it again at the first path. */
  async restart(): Promise<void> {
    await this.page.goto('about:blank')
    await this.page.goto(this.address + this.path)
  }

  /** Opens a page as another page does, optionally with a record, once the app has opened its first tab. */
  async open(address: string, parameters: object = {}, record?: object): Promise<void> {
    await this.page
      .evaluate(`Promise.all([import('/src/shell/pages.ts'), import('/src/shell/interactions.ts')]).then(async ([{ pages }, { interactions }]) => {
      while ((pages.stack.at(-1)?.route ?? 'judge').endsWith('judge')) await new Promise(requestAnimationFrame)
      // Like a tap, and repeated once if the app was just opening another page.
      const open = () => {
        interactions.begin()
        return pages.open(${JSON.stringify(address)}, ${JSON.stringify(parameters)})
      }
      const port = await open().catch(open)
      if (${Boolean(record)}) port.emit('transParam', ${JSON.stringify(record)})
    })`)
  }

  /** Returns what is on the page, the messages since the last tap, and the errors in the console, which include failed requests. */
  async describe(): Promise<string> {
    const snapshot = await this.page.locator('body').ariaSnapshot({ timeout: 5000 })
    const messages = await this.page.evaluate<string[]>('[...messages].filter(Boolean)')
    const errors = (await this.page.consoleMessages()).filter((it) => it.type() === 'error')
    const errorLines = errors.map((it) => `${it.text()} ${it.location().url}`)
    return [snapshot, 'Messages since the last tap:', ...messages, 'Errors in the console:', ...errorLines].join('\n')
  }

  /** Sends a command to the sandbox, such as a fault for the next call of a path, or an action of a colleague. */
  async control<T = unknown>(command: string, data: object = {}): Promise<T> {
    const response = await this.page.request.post(`${this.address}kolt_rest/test/${command}`, { data })
    const envelope = response.ok() ? await response.json() : { msg: response.status() }
    if (envelope.code !== 0) throw new Error(`sandbox: ${command}: ${envelope.msg}`)
    return envelope.data
  }
}
