import { createHash } from 'node:crypto'
import { chromium, type BrowserContext, type BrowserContextOptions, type Locator, type Page } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import type { EditionConfig } from '../src/edition/record'
import { address, browser as endpoint } from './test-servers'

const browser = await chromium.connect(endpoint)

/** However quick a journey is, its clicks are taps that somebody means one after the other; only a double click and touches come as they are. */
function spaceOutClicks() {
  const { get } = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!
  let clicks = 0
  addEventListener('click', (event) => void (clicks += Number((event as PointerEvent).pointerType === 'mouse' && event.detail === 1)), true)
  for (const { prototype } of [PointerEvent, KeyboardEvent]) {
    Object.defineProperty(prototype, 'timeStamp', {
      get(this: Event) {
        // Keys of a scanner come in one moment, however busy the machine is.
        return (this.type === 'keydown' && (globalThis as { keysAt?: number }).keysAt) || get!.call(this) + clicks * 1000
      },
    })
  }
  // Buttons that take no second tap for a while measure it by this.
  const now = performance.now.bind(performance)
  performance.now = () => now() + clicks * 1000
}

/** Some words stand there for a second only, and a busy machine looks when they have gone: the page notes what it has said since the last tap. */
function recordMessages() {
  const messages = new Set<string>()
  const visibleMessages = () => {
    const words = [...document.querySelectorAll('[role=status], [role=status] *')]
    return new Set(words.filter((it) => it.checkVisibility({ visibilityProperty: true })).map((it) => it.textContent.trim()))
  }
  let before = visibleMessages()
  new MutationObserver(() => {
    const now = visibleMessages()
    for (const text of now) if (!before.has(text)) messages.add(text)
    before = now
  }).observe(document, { childList: true, subtree: true, characterData: true })
  for (const type of ['pointerdown', 'keydown']) addEventListener(type, () => messages.clear(), true)
  Object.assign(globalThis, {
    isMessageShown: (text: string) => visibleMessages().has(text),
    /** Tells of the same words only once. */
    wasMessageShown: (text: string) => messages.delete(text) || visibleMessages().has(text),
  })
}

/** From 0 to 1, and always the same for the same words. */
const seededRandom = (words: string) => createHash('md5').update(words).digest().readUInt32BE() / 2 ** 32

/** As in a hall or a lift: every answer of the platform comes 0.8 to 2.5 s late, each one the same in every run with this `line`. */
async function delayResponses(context: BrowserContext, delaySeed: string) {
  const calls = new Map<string, number>()
  await context.route(/\/kolt_/, async (call) => {
    const request = call.request()
    if (['document', 'script'].includes(request.resourceType())) return call.fallback()
    const name = `${request.method()} ${new URL(request.url()).pathname}`
    const nth = (calls.get(name) ?? 0) + 1
    calls.set(name, nth)
    // Some wait on the way there, some on the way back; a file can only be sent on by the browser itself.
    const isSentFirst = seededRandom(`way ${delaySeed} ${name} ${nth}`) < 0.5 && !request.headers()['content-type']?.startsWith('multipart')
    const answer = isSentFirst && (await call.fetch({ maxRedirects: 0 }).catch(() => undefined))
    await new Promise((done) => setTimeout(done, 800 + 1700 * seededRandom(`${delaySeed} ${name} ${nth}`)))
    if (!isSentFirst) return call.fallback()
    await (answer ? call.fulfill({ response: answer }) : call.abort())
  })
  // What is still on its way when the journey ends is answered for nobody.
  onTestFinished(() => context.unrouteAll({ behavior: 'ignoreErrors' }))
}

/** Where most of what people do in their enterprise begins. */
const home = '#/pages/bcenterbiz/index/index/index'

/**
 * A phone of its own with the app open on it, and a platform server whose records nobody else changes.
 * `as` names who is logged in: '李敏', '王强', '赵新' or one of their colleagues; without a path he stands on the home page.
 * `beside` is a colleague's phone, whose server this one shares.
 * `line` makes it a slow one, whose delays another word changes.
 * `edition` is what differs from the built one. `attach` turns the browser into another device; it answers where that has the app from.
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
    // Requests of a page that has one may go past everything that counts, holds or breaks them here.
    serviceWorkers: 'block',
    ...options,
  })
  // Now and then the browser never closes one; the journey before it is none the worse.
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
  await (as ? phone.logInAs(as) : page.goto(((await attach?.(context, address)) ?? address) + path))
  // On a busy machine the app's hundreds of files take their time; what comes after that does not.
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

  /** The page that takes taps, with a question above it: those below stay in the document, and one that slides in or away lies beside another. */
  get top(): Locator {
    return this.page.locator('.page:not([inert]), .notice-dialog')
  }

  /** From now on he is logged in, and the app begins anew. */
  async logInAs(name: string, path = this.path || home): Promise<void> {
    await this.page.goto(`${this.address}kolt_rest/test/enter?${new URLSearchParams({ name, path: `/${path}` })}`)
  }

  /** The app ends and begins again, where the journey has begun. */
  async restart(): Promise<void> {
    await this.page.goto('about:blank')
    await this.page.goto(this.address + this.path)
  }

  /** Opens a page of the app as another page does, which may hand it a record; the app has come to its first tab by then. */
  async open(address: string, parameters: object = {}, record?: object): Promise<void> {
    await this.page
      .evaluate(`Promise.all([import('/src/shell/pages.ts'), import('/src/shell/interactions.ts')]).then(async ([{ pages }, { interactions }]) => {
      while ((pages.stack.at(-1)?.route ?? 'judge').endsWith('judge')) await new Promise(requestAnimationFrame)
      // Like a tap; where the app has just led elsewhere by itself, somebody would tap again.
      const open = () => {
        interactions.begin()
        return pages.open(${JSON.stringify(address)}, ${JSON.stringify(parameters)})
      }
      const line = await open().catch(open)
      if (${Boolean(record)}) line.emit('transParam', ${JSON.stringify(record)})
    })`)
  }

  /** Speaks to the sandbox: what the next answer of a path shall suffer, or what a colleague does. */
  async control<T = unknown>(command: string, data: object = {}): Promise<T> {
    const response = await this.page.request.post(`${this.address}kolt_rest/test/${command}`, { data })
    const answer = response.ok() ? await response.json() : { msg: response.status() }
    if (answer.code !== 0) throw new Error(`sandbox: ${command}: ${answer.msg}`)
    return answer.data
  }
}
