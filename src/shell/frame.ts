import type { CSSProperties } from 'vue'

export type ToastType = 'default' | 'primary' | 'success' | 'error' | 'warning' | 'info'

export interface ToastOptions {
  title?: string
  type?: ToastType
  /** A toast of the type 'default' has one only if this is set. */
  icon?: boolean
  position?: 'center' | 'top' | 'bottom'
  /** Milliseconds. */
  duration?: number
  /** Opened when the toast has ended. */
  url?: string
  /** Runs when the toast has ended. */
  callback?: () => unknown
}

export interface ConfirmOptions {
  show?: boolean
  content?: string
  confirmText?: string
  cancelText?: string
  showConfirmButton?: boolean
  showCancelButton?: boolean
  contentStyle?: CSSProperties
  cancelStyle?: CSSProperties
  maskCloseAble?: boolean
  confirm?: () => unknown
  /** Used only together with `confirm`. */
  cancel?: () => unknown
  confirmCb?: () => unknown
  cancelCb?: () => unknown
}

/** What `kolt-page` offers to all components of its page. */
export interface PageFrame {
  /** Shows a text, a `ToastOptions` record, or the message of a failed request. */
  toast(what: unknown): void
  /** A dialog with the one button "取消". */
  toastError(text: string): void
  showConfirm(options: ConfirmOptions, delayed?: boolean): void
  closeConfirm(): void
  /** `isTopTip`: without a connection, the page stays usable under a bar; else a notice covers it. */
  initNoNetwork(isTopTip: boolean, retry?: () => unknown, navbarHeight?: number | string): void
}
