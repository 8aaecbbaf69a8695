import { bus } from '@/shell/events'
import { pages, type Page } from '@/shell/pages'
import { explain } from './telling'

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

/** Opens the page that sends a code to the phone. `use` spends the code; the user reads there why it failed, and can type again. */
export async function askSmsCode(page: Page, purpose: number, phone: string, use: (code: string) => Promise<CodeResult>): Promise<void> {
  const guid = Date.now()
  page.on(bus, `checkVCodeCallback${guid}`, async ({ code }: { code: string }) => {
    const result = await use(code).catch((failure): CodeResult => ({ msg: explain(failure) }))
    bus.emit(`checkVCodeResultCallback${guid}`, result)
  })
  await pages.open('/pages/bcenterbiz/captcha/index', { codeType: purpose, phone, guid })
}
