import { chromium, type Browser, type BrowserContextOptions, type Locator, type Page } from 'playwright-core'
import { inject, onTestFinished } from 'vitest'

let browser: Browser | undefined

/** A phone of its own with the app open on it, and a platform server whose records nobody else changes. */
export async function openPhone({ path = '', ...options }: BrowserContextOptions & { path?: string } = {}) {
  const address = inject('address')
  browser ??= await chromium.connect(inject('browser'))
  const sandbox = crypto.randomUUID()
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'zh-CN',
    reducedMotion: 'reduce',
    extraHTTPHeaders: { 'x-sandbox': sandbox },
    ...options,
  })
  onTestFinished(() => context.close())
  context.setDefaultTimeout(8000)
  const page = await context.newPage()
  await page.goto(address + path)
  return new Phone(page, address)
}

export class Phone {
  constructor(
    readonly page: Page,
    private address: string,
  ) {}

  /** The page that the user sees; covered pages stay in the document. */
  get top(): Locator {
    return this.page.locator('.page:not(.covered)')
  }

  /** Speaks to the sandbox: what the next answer of a path shall suffer, or what a colleague does. */
  async control(command: string, data: object): Promise<void> {
    const answer = await this.page.request.post(`${this.address}kolt_rest/test/${command}`, { data })
    if (!answer.ok()) throw new Error(`sandbox: ${command}: ${answer.status()}`)
  }
}
