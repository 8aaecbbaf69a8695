import { shallowReactive, shallowRef, type Component, type ComponentPublicInstance } from 'vue'
import { Events, type PagePort, type Listener } from './events'
import type { PageFrame } from './frame'
import { notices, type LoadingOverlay } from './notices'
import type { Query, RegisteredRoute } from './routes'
import { onAppState } from './system'
import { interactions } from './interactions'

export type BackBy = 'key' | 'bar' | 'code'

/** A file is on its way, or was refused. */
export type UploadState = '' | 'busy' | 'failed'

/** An open popup of a page. */
export interface OpenPopup {
  /** The device's back key: `true` when the popup has used it. */
  back(): boolean
  /** The page stays usable beside it. */
  isModeless?: boolean
}

/** The enterprise and the right that the calls of a page ask with. */
export interface Access {
  systemid?: string
  authCode?: string
}

/** An enterprise, as far as the shell knows it. */
export interface Unit {
  uniqueCode?: string
  name?: string
  /** What the user is there. */
  seat?: object
}

/** What a page needs of the stack that it lies on. */
interface Stack {
  readonly stack: Page[]
  back(by: BackBy): void
  /** Shows a page again that had left the stack. */
  restore(page: Page): void
  /** Ends a page that nobody sees. */
  drop(page: Page): void
}

let nextId = 1

/** A page on the stack, as its own code and the components inside it know it: `this.$page`. */
export class Page {
  readonly id = nextId++
  /** Messages between this page and the components inside it. */
  readonly events = new Events()
  /** Where popups of this page are drawn: above it, below the next page. */
  readonly layer = document.createElement('div')
  /** The popups that are open, the last one on top. */
  readonly popups = shallowReactive<OpenPopup[]>([])
  /** The shell's own bar, and how the page lies on the screen. */
  readonly state = shallowReactive({
    title: '',
    barColor: '',
    barText: '',
    level: 0,
    covered: false,
    /** It takes all of a phone that lies on its side. */
    landscape: false,
    motion: '' as '' | 'in' | 'out' | 'fade',
    /** Something that the user has asked for has no answer yet: its fields are closed. */
    submitting: false,
    /** The tapped button waits for what it has asked the server. */
    requesting: false,
    /** The button that was tapped last. */
    tappedButton: undefined as number | undefined,
    /** The button whose tap has shown that something has changed: before it takes another one, that is read. */
    blockedButton: undefined as number | undefined,
    /** The page waits for the server; it is seen while the page is on top. */
    loading: undefined as LoadingOverlay | undefined,
    /** A link has led here, and it is not known yet whether its user is logged in. */
    checkingLogin: false,
    /** A bar at the top says that there is no connection. */
    offline: false,
    /** A line at the top names the enterprise, where it is another one than the current. */
    enterpriseName: '',
  })
  private readonly asks = shallowReactive<Access>({})
  private readonly openedIn = shallowRef<Unit>()
  /** Each tells whether something typed would be lost with the page. */
  readonly unsaved = shallowReactive(new Set<() => boolean>())
  /** Each tells how the files of one upload stand; `checkUploads` asks them before something is sent. */
  readonly uploads = shallowReactive(new Set<() => UploadState>())
  /** It is sending something: left meanwhile, it waits out of sight for the answer. */
  private submission?: 'open' | 'hidden'
  vm?: ComponentPublicInstance
  /** The element that scrolls the page. */
  scroller?: HTMLElement
  /** When the page has last moved so fast that a late frame would be seen. */
  scrolledAt = -Infinity
  private idleQueue = Promise.resolve()
  /** The frame that the page has put around its content. */
  frame?: PageFrame
  private cleanups = new Set<() => void>()
  private closeController = new AbortController()
  /** Ends with the page what is fetched for it alone. */
  readonly closeSignal = this.closeController.signal
  /** It is done, and closes as soon as it can. */
  isClosePending = false

  constructor(
    readonly route: string,
    readonly query: Query,
    readonly routeEntry: RegisteredRoute,
    readonly component: Component,
    /** The line to the page that opened this one. */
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
    return this.asks
  }

  set access({ systemid, authCode }: Access) {
    Object.assign(this.asks, { systemid, authCode })
  }

  /** The enterprise in which it was opened, as it was then. Without one the page follows whatever is current. */
  get unit(): Unit | undefined {
    return this.openedIn.value
  }

  set unit(unit: Unit | undefined) {
    this.openedIn.value = unit
  }

  get isTop(): boolean {
    return this.pages.stack.at(-1) === this
  }

  get hasUnsaved(): boolean {
    return [...this.unsaved].some((isTyped) => isTyped()) || [...this.uploads].some((state) => state())
  }

  /** The popup that has to be answered first: nothing under it can be reached. */
  get blockedBy(): OpenPopup | undefined {
    return this.popups.findLast((popup) => !('isModeless' in popup && popup.isModeless))
  }

  /** Listens until the page is closed. */
  on(source: { on(name: string, listener: Listener): () => void }, name: string, listener: Listener): void {
    this.cleanups.add(source.on(name, listener))
  }

  /** Runs once after a while, unless the page is closed before; the answer calls it off. */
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

  /** Runs whenever the app comes back from behind another one and the page is seen. */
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

  /** Asks again and again while the page is seen, at once when the app comes back, and never twice at a time. */
  poll(ms: number, ask: () => Promise<unknown>): () => void {
    let isAsking = false
    const askAgain = async () => {
      if (isAsking || !this.isTop || document.hidden) return
      isAsking = true
      await ask().finally(() => (isAsking = false))
    }
    const stops = [this.every(ms, askAgain), this.onReturn(askAgain)]
    return () => stops.forEach((stop) => stop())
  }

  /** Heavy drawing waits here, or it makes the scrolling stumble: until the page is seen, at rest and has nothing else to draw, one caller at a time. */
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

  /** Closes this very page: now when it is on top and no dialog waits, else as soon as it would show again. */
  leave(): void {
    const isHidden = this.submission === 'hidden'
    this.isClosePending = !isHidden && (!this.isTop || notices.dialogs.length > 0)
    if (isHidden) this.closeIfHidden()
    else if (!this.isClosePending) this.pages.back('code')
  }

  get isSubmitting(): boolean {
    return this.submission !== undefined
  }

  /** From now on until `endSubmit`, whoever leaves the page leaves it waiting for the answer. */
  beginSubmit(): void {
    this.submission ??= 'open'
  }

  endSubmit(): void {
    if (this.submission === 'open') this.submission = undefined
  }

  /** The answer is `false` for a page that has nothing to wait for. */
  hideWhileSubmitting(): boolean {
    if (this.submission) this.submission = 'hidden'
    return this.isSubmitting
  }

  /** A page that waits out of sight shows again, as it was left. */
  showAgain(): void {
    if (this.submission !== 'hidden') return
    this.submission = 'open'
    this.pages.restore(this)
  }

  /** A page that waits out of sight has nothing to wait for any more: the one that is seen by then shows what has come of it. */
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
