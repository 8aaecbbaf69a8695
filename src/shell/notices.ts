import { reactive } from 'vue'

export interface DialogOptions {
  title?: string
  content: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
}

/** What the shell shows above all pages; `Notices.vue` draws it. */
export const notices = reactive({
  toast: '',
  veil: undefined as { title: string; mask: boolean } | undefined,
  dialogs: [] as (DialogOptions & { answer: (confirmed: boolean) => void })[],
})

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** A short text without an icon. */
export function toast(text: unknown, duration = 2000): void {
  if (text === undefined || text === null || text === '') return
  clearTimeout(toastTimer)
  notices.toast = String(text)
  toastTimer = setTimeout(() => (notices.toast = ''), duration)
}

/** The app's one loading veil. */
export function showLoading(title: string, mask = true): void {
  notices.veil = { title, mask }
}

export function hideLoading(): void {
  notices.veil = undefined
}

/** The shell's plain dialog, for code that has no page around it. */
export function dialog(options: DialogOptions): Promise<boolean> {
  return new Promise((answer) => notices.dialogs.push({ ...options, answer }))
}
