/*
 * Installs `$rpx`, which rewrites rpx lengths in styles so that they scale with the CSS variable
 * `--rpx`.
 */
import { normalizeStyle, type App, type StyleValue } from 'vue'

/**
 * "10rpx -5rpx" becomes "calc(10 * var(--rpx)) calc(-5 * var(--rpx))"; values other than strings
 * stay.
 */
const toLength = <T>(value: T): T => (typeof value === 'string' ? (value.replace(/(-?[\d.]+)rpx/g, 'calc($1 * var(--rpx))') as T) : value)

/** Compiled templates call `$rpx` around every bound style. */
export function installSizes(app: App): void {
  app.config.globalProperties.$rpx = (style: StyleValue) => {
    const flat = normalizeStyle(style)
    if (typeof flat !== 'object') return toLength(flat)
    return Object.fromEntries(Object.entries(flat).map(([name, value]) => [name, toLength(value)]))
  }
}
