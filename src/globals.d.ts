import type { ComponentPublicInstance, StyleValue } from 'vue'
import type { Calls } from './http/registry'
import type { BackBy, Page } from './shell/page'
import type { pages } from './shell/pages'
import type { Query } from './shell/routes'
import type { settings } from '../settings'
import type { SetStore, Store, StoreKeys } from './store'
import type { crypto } from './utils/crypto'
import type { KitMembers } from './utils/elements'
import type { helpers } from './utils/helpers'
import type { modeStyle } from './utils/modes'
import type { mallPalette } from './utils/palettes'

declare global {
  /** The code of the live edition. */
  const __EDITION__: string
  /** Settings of the build. */
  const __SETTINGS__: typeof settings

  /** `$d` in every component. */
  type HelperObject = typeof helpers & Calls & { setStore: SetStore; crypto: typeof crypto }
}

declare module 'vue' {
  interface ComponentCustomProperties extends StoreKeys, KitMembers {
    $d: HelperObject
    $kolt: { modeStyle: typeof modeStyle }
    /** The colours of the mall. */
    $m: { color: typeof mallPalette }
    /** The store's actions; its keys are read by their names. */
    $store: Store
    /** Stands in for the chat host: the text of one of its messages. */
    $appCallUniTestEvent(text: string): void
    $page: Page
    $pages: typeof pages
    $rpx(style: StyleValue): StyleValue
  }
  interface ComponentCustomOptions {
    /** What its user gives, and what is shown of it: these members come back when the phone has ended the app. Never a password. */
    persist?: string[]
    /** Methods that open a page which only answers them: when the phone has ended the app, they open it again. Each returns its opening. */
    reopenMethods?: string[]
    onLoad?(query: Query): void
    onShow?(): void
    onReady?(): void
    onHide?(): void
    onUnload?(): void
    onPageScroll?(position: { scrollTop: number }): void
    onReachBottom?(): void
    /** `true` holds the page. */
    onBackPress?(by: BackBy): boolean | void
    /** Whether a reload opens it again, without the page that has opened it; else that tells by listening to it. */
    standsAlone?(): boolean
    /** Asks for what the page begins with, before it opens. */
    prefetchData?(caller: ComponentPublicInstance): void
  }
}
