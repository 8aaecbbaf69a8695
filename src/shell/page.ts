import { shallowReactive, shallowRef, type Component, type ComponentPublicInstance } from 'vue'
import { Events, type PagePort, type Listener } from './events'
import type { PageFrame } from './frame'
import { notices, type LoadingOverlay } from './notices'
import type { Query, RegisteredRoute } from './routes'
import { onAppState } from './system'
import { interactions } from './interactions'

export type BackBy = 'key' | 'bar' | 'code'

/** 'busy': a file is being uploaded; 'failed': an upload has failed. */
export type UploadState = '' | 'busy' | 'failed'

/** An open popup of a page. */
export interface OpenPopup {
  /** Called for the device's back key; returns `true` if the popup has handled it. */
  back(): boolean
  /** The page stays usable while it is open. */
  isModeless?: boolean
}

/** The enterprise and the access code for the page's requests. */
export interface Access {
  systemid?: string
  authCode?: string
}

/** The part of an enterprise's record that the shell uses. */
export interface Unit {
  uniqueCode?: string
  name?: string
  /** The user's sides and roles in its trade models. */
  seat?: object
}

/** The part of `Pages` that a page uses. */
interface Stack {
  readonly stack: Page[]
  back(by: BackBy): void
  /** Puts a hidden page back on the stack. */
  restore(page: Page): void
  /** Closes a hidden page. */
  drop(page: Page): void
}

let nextId = 1

/** A page on the stack: `this.$page` in its own code and in its components. */
export class Page {
  readonly id = nextId++
  /** Messages between this page and the components inside it. */
  readonly events = new Events()
  /** Contains the page's popups: above the page, below the next one. */
  readonly layer = document.createElement('div')
  /** The open popups; the last one is on top. */
  readonly popups = shallowReactive<OpenPopup[]>([])
  /** The title bar, how the page is displayed, and what it waits for. */
  readonly state = shallowReactive({
    title: '',
    barColor: '',
    barText: '',
    level: 0,
    covered: false,
    /** The page fills a phone in landscape orientation. */
    landscape: false,
    motion: '' as '' | 'in' | 'out' | 'fade',
    /** A submit has no response yet: the fields accept no input. */
    submitting: false,
    /** The tapped button waits for the response to a request. */
    requesting: false,
    /** The `uid` of the button that was tapped last. */
    tappedButton: undefined as number | undefined,
    /** The `uid` of a button whose submit was refused: disabled for a second, so that the user first sees what has changed. */
    blockedButton: undefined as number | undefined,
    /** The page's loading overlay, visible while the page is on top. */
    loading: undefined as LoadingOverlay | undefined,
    /** A link has opened the page, and the login isn't confirmed yet. */
    checkingLogin: false,
    /** A bar at the top says that there is no connection. */
    offline: false,
    /** The name of the page's enterprise, shown at the top if it isn't the current one. */
    enterpriseName: '',
  })
  private readonly ownAccess = shallowReactive<Access>({})
  private readonly ownUnit = shallowRef<Unit>()
  /** Each function returns whether closing the page would lose input. */
  readonly unsaved = shallowReactive(new Set<() => boolean>())
  /** Each function returns the state of a component's uploads; `checkUploads` calls them before a submit. */
  readonly uploads = shallowReactive(new Set<() => UploadState>())
  /** Set during a submit; 'hidden' if the user has left the page, which waits for the response. */
  private submission?: 'open' | 'hidden'
  vm?: ComponentPublicInstance
  /** The element that scrolls the page. */
  scroller?: HTMLElement
  /** When the page last scrolled so fast that a late frame would be noticed. */
  scrolledAt = -Infinity
  private idleQueue = Promise.resolve()
  /** The `kolt-page` around the page's content. */
  frame?: PageFrame
  private cleanups = new Set<() => void>()
  private closeController = new AbortController()
  /** Aborts when the page closes, for requests that only this page needs. */
  readonly closeSignal = this.closeController.signal
  /** The page has finished, and closes when it is on top without a dialog. */
  isClosePending = false

  constructor(
    readonly route: string,
    readonly query: Query,
    readonly routeEntry: RegisteredRoute,
    readonly component: Component,
    /** The port to the page that opened this one. */
    readonly opener: PagePort,
    private readonly pages: Stack,
  ) {
    this.layer.className = 'page-layer'
    this.state.title = routeEntry.window.navigationBarTitleText ?? ''
    this.state.barColor = routeEntry.window.navigationBarBackgroundColor ?? ''
    this.state.barText = routeEntry.window.navigationBarTextStyle ?? ''
    this.state.landscape = Boolean(routeEntry.window.landscape)
  }

  get access(): Access {
    return this.ownAccess
  }

  set access({ systemid, authCode }: Access) {
    Object.assign(this.ownAccess, { systemid, authCode })
  }

  /** The enterprise in which the page was opened, as it was then; without one, the page uses the current one. */
  get unit(): Unit | undefined {
    return this.ownUnit.value
  }

  set unit(unit: Unit | undefined) {
    this.ownUnit.value = unit
  }

  get isTop(): boolean {
    return this.pages.stack.at(-1) === this
  }

  get hasUnsaved(): boolean {
    return [...this.unsaved].some((isTyped) => isTyped()) || [...this.uploads].some((state) => state())
  }

  /** The topmost popup that blocks everything below it. */
  get blockedBy(): OpenPopup | undefined {
    return this.popups.findLast((popup) => !('isModeless' in popup && popup.isModeless))
  }

  /** Listens until the page is closed. */
  on(source: { on(name: string, listener: Listener): () => void }, name: string, listener: Listener): void {
    this.cleanups.add(source.on(name, listener))
  }

  /** Runs once after `ms`, unless the page closes first; the returned function cancels it. */
  after(ms: number, run: () => void): () => void {
    const stop = () => {
      clearTimeout(timer)
      this.cleanups.delete(stop)
    }
    const timer = setTimeout(() => {
      this.cleanups.delete(stop)
      run()
    }, ms)
    this.cleanups.add(stop)
    return stop
  }

  every(ms: number, run: () => void): () => void {
    const timer = setInterval(() => {
      interactions.beginWithoutTap()
      run()
    }, ms)
    const stop = () => {
      clearInterval(timer)
      this.cleanups.delete(stop)
    }
    this.cleanups.add(stop)
    return stop
  }

  /** Runs whenever the app returns to the foreground with this page on top. */
  onReturn(run: () => void): () => void {
    const end = onAppState((isActive) => {
      if (!isActive || !this.isTop) return
      interactions.beginWithoutTap()
      run()
    })
    const stop = () => {
      end()
      this.cleanups.delete(stop)
    }
    this.cleanups.add(stop)
    return stop
  }

  /** Repeats a request while the page is visible, and at once when the app returns to the foreground; one request at a time. */
  poll(ms: number, ask: () => Promise<unknown>): () => void {
    let isRequesting = false
    const requestAgain = async () => {
      if (isRequesting || !this.isTop || document.hidden) return
      isRequesting = true
      await ask().finally(() => (isRequesting = false))
    }
    const stops = [this.every(ms, requestAgain), this.onReturn(requestAgain)]
    return () => stops.forEach((stop) => stop())
  }

  /**
   * Await it before expensive rendering, which would make scrolling stutter. Resolves when the page is on top, not scrolling and idle, for
   * one caller at a time.
   */
  untilIdle(): Promise<void> {
    return (this.idleQueue = this.idleQueue.then(async () => {
      while (!this.isTop) await this.untilShown()
      while (performance.now() - this.scrolledAt < 150) await new Promise((done) => setTimeout(done, 50))
      await new Promise((done) => window.requestIdleCallback?.(done, { timeout: 100 }) ?? setTimeout(done))
    }))
  }

  private untilShown(): Promise<void> {
    return new Promise((done) => {
      const stop = this.events.on('show', () => {
        stop()
        done()
      })
    })
  }

  /** Closes this page: now if it is on top without a dialog, else when it would appear again. */
  leave(): void {
    const isHidden = this.submission === 'hidden'
    this.isClosePending = !isHidden && (!this.isTop || notices.dialogs.length > 0)
    if (isHidden) this.closeIfHidden()
    else if (!this.isClosePending) this.pages.back('code')
  }

  get isSubmitting(): boolean {
    return this.submission !== undefined
  }

  /** Until `endSubmit`, leaving the page only hides it, so that it receives the response. */
  beginSubmit(): void {
    this.submission ??= 'open'
  }

  endSubmit(): void {
    if (this.submission === 'open') this.submission = undefined
  }

  /** Hides the page during a submit; else returns `false`. */
  hideWhileSubmitting(): boolean {
    if (this.submission) this.submission = 'hidden'
    return this.isSubmitting
  }

  /** Shows a hidden page again, with its input. */
  showAgain(): void {
    if (this.submission !== 'hidden') return
    this.submission = 'open'
    this.pages.restore(this)
  }

  /** Closes a hidden page after its submit; the visible page then shows the result. */
  closeIfHidden(): void {
    if (this.submission !== 'hidden') return
    this.submission = undefined
    this.pages.drop(this)
    this.pages.stack.at(-1)?.show()
  }

  hook(name: PageHook, ...args: unknown[]): unknown[] {
    const hooks = (this.vm?.$options as Record<PageHook, unknown> | undefined)?.[name]
    return [hooks ?? []].flat().map((run) => (run as (...args: unknown[]) => unknown).apply(this.vm, args))
  }

  show(): void {
    if (this.isClosePending) this.leave()
    else {
      this.hook('onShow')
      this.events.emit('show')
    }
  }

  close(): void {
    this.hook('onUnload')
    this.cleanups.forEach((end) => end())
    this.cleanups.clear()
    this.closeController.abort()
  }
}

export const pageHooks = [
  'onLoad',
  'onShow',
  'onReady',
  'onHide',
  'onUnload',
  'onPageScroll',
  'onReachBottom',
  'onBackPress',
  'standsAlone',
] as const
export type PageHook = (typeof pageHooks)[number]
