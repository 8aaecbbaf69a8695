import { bus } from '@/shell/events'
import { showToast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import { submitOnce, type SubmitOptions } from '@/submit/submit-once'

/** The purposes of an SMS code. */
export const codeType = { login: 1, register: 2, settle: 5, resetPsw: 6 } as const

/** What the code page does after the code was accepted. */
export interface CodeResult {
  /** The message to show. */
  msg?: string
  isBack?: boolean
  pageBackUrl?: string
  params?: Record<string, unknown>
  /** Opens `pageBackUrl` without a message. */
  needBackCaptcha?: boolean
  type?: 'redirect'
}

export interface CodeUse extends Pick<SubmitOptions, 'input' | 'readBack' | 'idempotent' | 'readOnly'> {
  /** Submits the code. If that fails, the user can enter it again. */
  send: (code: string) => Promise<unknown>
  done: () => CodeResult | Promise<CodeResult>
}

/** Opens the page that sends a code to the phone. A user who leaves it while the code is being submitted still gets the result. */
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

/** Opens the next page instead of `page`, or above the current one if the user has gone on. */
export async function openNext(page: Page, address: string, parameters?: Record<string, unknown>): Promise<void> {
  const options = { force: true }
  await (page.isTop ? pages.redirect(address, parameters, options) : pages.open(address, parameters, options))
}
