import { ApiError, UnknownOutcomeError } from '@/http/envelope'
import { showToast } from '@/shell/notices'
import { NavigationCancelled } from '@/shell/interactions'

/** The message for a failed call, for pages that show it themselves. */
export function errorText(failure: unknown): string {
  if (!(failure instanceof ApiError)) console.error(failure)
  const { msg, errMsg, unsent } = failure instanceof ApiError ? failure.response : {}
  if (msg) return msg
  if (unsent) return '没有网络'
  return errMsg?.endsWith('timeout') ? '请求超时，请检查网络' : '发生错误，请重试'
}

/** The text of a button that retries. */
export const retryText = (failure: string): string => `${failure.replace(/，请重试$/, '')}，点击重试`

/** Reports a failure, whichever page is open now, unless the HTTP layer has already reported it. */
export function showError(failure: unknown): void {
  if (failure instanceof NavigationCancelled || (failure instanceof ApiError && failure.isReported)) return
  const isUnsure = failure instanceof UnknownOutcomeError
  showToast({ title: errorText(failure), ...(isUnsure ? { type: 'warning', duration: 5000 } : { type: 'error' }) })
}
