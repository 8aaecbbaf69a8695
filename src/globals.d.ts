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
  /** The edition's code name. */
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
    /** For the store's actions; components have its state as members. */
    $store: Store
    /** Simulates a message of the chat host. */
    $appCallUniTestEvent(text: string): void
    $page: Page
    $pages: typeof pages
    $rpx(style: StyleValue): StyleValue
  }
  interface ComponentCustomOptions {
    /** The user's input and what is shown of it: restored after the phone has ended the app. Never a password. */
    persist?: string[]
    /**
     * Methods that open a page to get a result from it: called again after the phone has ended the app. They return the promise of the
     * opening.
     */
    reopenMethods?: string[]
    onLoad?(query: Query): void
    onShow?(): void
    onReady?(): void
    onHide?(): void
    onUnload?(): void
    onPageScroll?(position: { scrollTop: number }): void
    onReachBottom?(): void
    /** `true` keeps the page open. */
    onBackPress?(by: BackBy): boolean | void
    /** Whether a reload restores the page without its opener; by default, if the opener expects no result. */
    standsAlone?(): boolean
    /** Requests the first data of the page before it opens. */
    prefetchData?(caller: ComponentPublicInstance): void
  }
}
