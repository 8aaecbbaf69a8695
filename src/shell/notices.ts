import { reactive } from 'vue'
import type { ToastOptions } from './frame'

export interface DialogOptions {
  title?: string
  content: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
}

/** What the shell shows above all pages; `Notices.vue` draws it. */
export const notices = reactive({
  toast: undefined as ToastOptions | undefined,
  veil: undefined as { title: string; mask: boolean } | undefined,
  dialogs: [] as (DialogOptions & { answer: (confirmed: boolean) => void })[],
})

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** A short text without an icon. */
export function toast(text: unknown, duration?: number): void {
  if (text === undefined || text === null || text === '') return
  showToast({ title: String(text), icon: false, duration })
}

/** A new toast ends the one that shows, so that no callback is lost; long texts stay longer. */
export function showToast(options: ToastOptions): void {
  const { title = '', callback, duration = Math.min(5000, Math.max(2000, title.length * 100)) } = options
  const before = notices.toast
  clearTimeout(toastTimer)
  notices.toast = options
  toastTimer = setTimeout(() => {
    notices.toast = undefined
    callback?.()
  }, duration)
  before?.callback?.()
}

/** The app's one loading veil. */
export function showLoading(title: string, mask = true): void {
  notices.veil = { title, mask }
}

export function hideLoading(): void {
  notices.veil = undefined
}

/** Answers the dialog that shows. */
export function answerDialog(confirmed: boolean): void {
  notices.dialogs.shift()?.answer(confirmed)
}

/** The shell's plain dialog, for code that has no page around it. */
export function dialog(options: DialogOptions): Promise<boolean> {
  return new Promise((answer) => notices.dialogs.push({ ...options, answer }))
}
