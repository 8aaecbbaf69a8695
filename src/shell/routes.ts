import type { Component } from 'vue'

/** The window settings in which a page differs from the default. */
export interface WindowStyle {
  navigationStyle?: 'custom' | 'default'
  navigationBarTitleText?: string
  navigationBarBackgroundColor?: string
  navigationBarTextStyle?: 'black' | 'white'
  backgroundColor?: string
  background?: string
  softinputMode?: 'adjustResize' | 'adjustPan'
  popGesture?: 'close' | 'none'
  pageOrientation?: 'portrait' | 'landscape'
  landscape?: boolean
  animationType?: 'slide-in-bottom'
  scrollIndicator?: 'none'
}

export interface RouteEntry {
  /** With a leading "/". */
  path: string
  meta: {
    isTabBar?: boolean
    isQuit?: boolean
    isNativePage?: boolean
    /** Its requests are for an enterprise; those of other pages are for a person, or for anyone. */
    needsEnterprise?: boolean
    /** The page depends on the user's side and roles in a trade model. */
    needsTradeModel?: boolean
  }
  window: WindowStyle
  /** Pages that are likely to follow: their code is loaded once this page is idle. */
  preload?: string[]
}

export type PageModule = () => Promise<{ default: Component }>

export interface RegisteredRoute extends RouteEntry {
  load: PageModule
}

export type Query = Record<string, string>

/** Splits "/pages/common/tips?id=1" and adds the given parameters; each is decoded exactly once. */
export function parseAddress(address: string, parameters: Record<string, unknown> = {}): { route: string; query: Query } {
  const [path = '', text = ''] = address.split(/\?(.*)/s)
  const query: Query = Object.fromEntries(new URLSearchParams(text))
  for (const [name, value] of Object.entries(parameters)) {
    if (value !== undefined && value !== null) query[name] = typeof value === 'object' ? JSON.stringify(value) : String(value)
  }
  return { route: path.replace(/^\//, ''), query }
}
