import { CallError } from '@/http/envelope'
import { bus } from '@/shell/events'
import { pages, type Page } from '@/shell/pages'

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

/** What a page tells of a call that failed, when it tells it itself. */
export function explain(failure: unknown): string {
  if (!(failure instanceof CallError)) console.error(failure)
  const { msg, errMsg } = failure instanceof CallError ? failure.answer : {}
  return msg || (errMsg?.endsWith('timeout') ? '请求超时，请检查网络' : '发生错误，请重试')
}

/** Opens the page that sends a code to the phone. `use` spends the code; the user reads there why it failed, and can type again. */
export async function askSmsCode(page: Page, purpose: number, phone: string, use: (code: string) => Promise<CodeResult>): Promise<void> {
  const guid = Date.now()
  page.on(bus, `checkVCodeCallback${guid}`, async ({ code }: { code: string }) => {
    const result = await use(code).catch((failure): CodeResult => ({ msg: explain(failure) }))
    bus.emit(`checkVCodeResultCallback${guid}`, result)
  })
  await pages.open('/pages/bcenterbiz/captcha/index', { codeType: purpose, phone, guid })
}
