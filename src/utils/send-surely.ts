import { CallError, isExpired } from '@/http/envelope'
import type { Page } from '@/shell/pages'
import { explain } from './telling'

/** Sends what must not arrive twice: when that fails, the server may have it all the same, only its answer got lost. */
export async function sendSurely(send: () => Promise<unknown>, hasArrived: (failure: unknown) => Promise<boolean>): Promise<void> {
  try {
    await send()
  } catch (failure) {
    if (!(await hasArrived(failure).catch(() => false))) throw failure
  }
}

/** Tells why it was not sent; that the login has ended the user knows already. */
export function tellUnsent(page: Page, failure: unknown): void {
  const code = failure instanceof CallError ? failure.answer.code : undefined
  if (code === undefined || !isExpired(code)) page.frame?.toast(explain(failure))
}
