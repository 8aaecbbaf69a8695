import { bus } from '@/shell/events'
import { showToast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import { submitOnce, type SubmitOptions } from '@/submit/submit-once'

/** What an SMS code is asked for. */
export const codeType = { login: 1, register: 2, settle: 5, resetPsw: 6 } as const

/** What the code page does when its code has been used. */
export interface CodeResult {
  /** Shown first. */
  msg?: string
  isBack?: boolean
  pageBackUrl?: string
  params?: Record<string, unknown>
  /** Leaves for `pageBackUrl` at once. */
  needBackCaptcha?: boolean
  type?: 'redirect'
}

export interface CodeUse extends Pick<SubmitOptions, 'input' | 'readBack' | 'idempotent' | 'readOnly'> {
  /** Spends the code. When that fails the user can type again. */
  send: (code: string) => Promise<unknown>
  done: () => CodeResult | Promise<CodeResult>
}

/** Opens the page that sends a code to the phone; whoever leaves it while the code is being used still gets the result. */
export async function askSmsCode(page: Page, purpose: number, phone: string, { send, done, ...options }: CodeUse): Promise<void> {
  // The user has gone back in the meantime.
  if (!page.isTop) return
  const guid = Date.now()
  page.on(bus, `checkVCodeCallback${guid}`, async ({ code }: { code: string }) => {
    let result: CodeResult = {}
    const stored = async () => void (result = await done())
    if (!(await submitOnce(codePage, () => send(code), { ...options, stored }))) return
    if (bus.emit(`checkVCodeResultCallback${guid}`, result)) return
    const { msg, pageBackUrl, params } = result
    if (msg) showToast({ title: msg, type: 'success' })
    if (pageBackUrl) await openNext(page, pageBackUrl, params)
  })
  await pages.open('/pages/bcenterbiz/captcha/index', { codeType: purpose, phone, guid })
  const codePage = pages.stack.at(-1)!
}

/** Opens what follows in place of the page, or above wherever the user has gone since. */
export async function openNext(page: Page, address: string, parameters?: Record<string, unknown>): Promise<void> {
  const how = { force: true }
  await (page.isTop ? pages.redirect(address, parameters, how) : pages.open(address, parameters, how))
}
