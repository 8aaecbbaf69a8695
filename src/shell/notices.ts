import { reactive } from 'vue'
import type { ToastOptions } from './frame'

export interface DialogOptions {
  title?: string
  content: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  /** The cancel button looks like the main one, because most users want it. */
  isCancelMain?: boolean
  /** A tap outside of the dialog closes it. */
  maskCloseAble?: boolean
}

export interface LoadingOverlay {
  title: string
  /** Blocks all taps below it. */
  mask: boolean
}

/** The toast, loading overlay and dialogs above all pages; `Notices.vue` renders them. */
export const notices = reactive({
  toast: undefined as ToastOptions | undefined,
  loading: undefined as LoadingOverlay | undefined,
  dialogs: [] as (DialogOptions & { id: number; resolve: (confirmed?: boolean) => void })[],
})

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** Shows a text. Use `showToast` with a `type` for a success, and `showError` for a failure. */
export function toast(text: string | undefined, duration?: number): void {
  if (text) showToast({ title: text, duration })
}

/** Replaces the current toast, whose callback runs now. Long texts stay longer. */
export function showToast(options: ToastOptions): void {
  const { title = '', duration = Math.min(5000, Math.max(2000, title.length * 100)) } = options
  const previousToast = notices.toast
  clearTimeout(toastTimer)
  notices.toast = options
  toastTimer = setTimeout(endToast, duration)
  previousToast?.callback?.()
}

function endToast(): void {
  clearTimeout(toastTimer)
  const { toast: endedToast } = notices
  notices.toast = undefined
  endedToast?.callback?.()
}

/** Removes a toast that would be misleading from now on; a success stays. */
export function dismissToast(toast: ToastOptions | undefined): void {
  if (toast && toast === notices.toast && toast.type !== 'success') endToast()
}

/** The loading overlay for anything but requests to the server, which have one on their page. */
export function showLoading(title: string, mask = true): void {
  notices.loading = { title, mask }
}

export function hideLoading(): void {
  notices.loading = undefined
}

/** Closes the current dialog, with or without a result. */
export function closeDialog(confirmed?: boolean): void {
  notices.dialogs.shift()?.resolve(confirmed)
}

let lastDialogId = 0

/** Shows a dialog above all pages. Returns `false` for the cancel button, `undefined` if the user goes back or taps outside. */
export function dialog(options: DialogOptions): Promise<boolean | undefined> {
  return new Promise((resolve) => notices.dialogs.push({ ...options, id: ++lastDialogId, resolve }))
}
