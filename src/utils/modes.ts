import { watch, type App } from 'vue'
import { setStyleVariables } from '@/shell/system'

const modes = ['default', 'large', 'PDA'] as const
type DisplayMode = (typeof modes)[number]
type Size = string | number | undefined | null

/** In rpx, in the order of `modes`. */
const sizes: Record<string, readonly number[]> = {
  'font-size': [29, 40, 40],
  'form-font-size': [28, 40, 40],
  'line-height': [40, 54, 54],
  'font-size_tips': [25, 33, 33],
  'line-height_tips': [36, 45, 45],
}

let store: { readonly vMode: DisplayMode } = { vMode: 'default' }

export const displayMode = (): DisplayMode => store.vMode

/** The home page of the display mode. */
export function currentIndexUrl(mode = displayMode()): string {
  const page = mode === 'PDA' ? 'index-pda' : mode === 'large' ? 'index-large' : 'index'
  return `/pages/bcenterbiz/index/${page}/index`
}

const isMode = (text: unknown): text is DisplayMode => modes.includes(text as DisplayMode)

/**
 * The value given for the mode, else the size that the table holds for the key:
 * `modeStyle(vMode, 'font-size')`, `modeStyle(vMode, null, 58, 70)`, `modeStyle('width', 58, 70)`.
 */
export function modeStyle(...args: Size[]): string | number | undefined {
  const [mode, key, ...values] = isMode(args[0]) ? args : [displayMode(), ...args]
  if (!isMode(mode)) return 0
  const index = modes.indexOf(mode)
  return values[index] || sizes[String(key)]?.[index]
}

/** Makes text sizes follow the display mode. */
export function installModes(app: App, given: typeof store): void {
  store = given
  app.config.globalProperties.$kolt = { modeStyle }
  watch(displayMode, (mode) => setStyleVariables({ '--larger': mode === 'default' ? '0' : '1' }), { immediate: true })
}
