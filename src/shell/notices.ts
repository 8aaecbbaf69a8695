import { reactive } from 'vue'
import type { ToastOptions } from './frame'

export interface DialogOptions {
  title?: string
  content: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  /** Most people want the answer "no": it looks like the main button. */
  isCancelMain?: boolean
  /** A tap beside it closes it. */
  maskCloseAble?: boolean
}

export interface LoadingOverlay {
  title: string
  /** Nothing under it can be touched. */
  mask: boolean
}

/** What the shell shows above all pages; `Notices.vue` draws it. */
export const notices = reactive({
  toast: undefined as ToastOptions | undefined,
  loading: undefined as LoadingOverlay | undefined,
  dialogs: [] as (DialogOptions & { id: number; answer: (confirmed?: boolean) => void })[],
})

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** Says something. What went well has a `type`, and shows by `showToast`; what failed, by `showError`. */
export function toast(text: string | undefined, duration?: number): void {
  if (text) showToast({ title: text, duration })
}

/** A new toast ends the one that shows, so that no callback is lost; long texts stay longer. */
export function showToast(options: ToastOptions): void {
  const { title = '', duration = Math.min(5000, Math.max(2000, title.length * 100)) } = options
  const before = notices.toast
  clearTimeout(toastTimer)
  notices.toast = options
  toastTimer = setTimeout(endToast, duration)
  before?.callback?.()
}

function endToast(): void {
  clearTimeout(toastTimer)
  const { toast: ended } = notices
  notices.toast = undefined
  ended?.callback?.()
}

/** Takes away a toast that has been read and would be misread from now on. */
export function dismissToast(toast: ToastOptions | undefined): void {
  if (toast && toast === notices.toast && toast.type !== 'success') endToast()
}

/** The veil of whatever is no call to the server, which have theirs on the page that asks. */
export function showLoading(title: string, mask = true): void {
  notices.loading = { title, mask }
}

export function hideLoading(): void {
  notices.loading = undefined
}

/** Answers the dialog that shows, or closes it without an answer. */
export function closeDialog(confirmed?: boolean): void {
  notices.dialogs.shift()?.answer(confirmed)
}

let asked = 0

/** Asks or tells something, above all pages. `false` is the other button; whoever goes back, or taps beside it, has chosen neither. */
export function dialog(options: DialogOptions): Promise<boolean | undefined> {
  return new Promise((answer) => notices.dialogs.push({ ...options, id: ++asked, answer }))
}
