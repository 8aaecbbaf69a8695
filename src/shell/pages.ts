import { markRaw, shallowReactive, type Component, type ComponentPublicInstance } from 'vue'
import { fetchCode } from './code'
import { Events, Line, type Listener } from './events'
import type { PageFrame } from './frame'
import { answerDialog, dialog, hideLoading, notices, toast, type Veil } from './notices'
import { parseAddress, type Query, type RegisteredRoute } from './routes'
import { onAppState, reducedMotion, system } from './system'

export type { Query } from './routes'
export type BackBy = 'key' | 'bar' | 'code'

/** A file is on its way, or was refused. */
export type UploadState = '' | 'busy' | 'failed'

/** An open popup of a page. */
export interface OpenPopup {
  /** The device's back key: `true` when the popup has used it. */
  back(): boolean
  /** The page stays usable beside it. */
  isBeside?: boolean
}

/** The enterprise and the right that the calls of a page ask with. */
export interface Access {
  systemid?: string
  authCode?: string
}

/** A page did not open: whoever has asked for it has gone on by now. */
export class Left extends Error {}

/** What a tap leads to, with all that is asked on the way; past as soon as another one has led the user on. */
interface Wish {
  /** So many steps had been taken when it last led him on. */
  step: number
  hasLed?: boolean
}

interface How {
  fades?: boolean
  /** The user has to see it, wherever he has gone meanwhile. */
  wherever?: boolean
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
  readonly look = shallowReactive({
    title: '',
    barColor: '',
    barText: '',
    level: 0,
    covered: false,
    motion: '' as '' | 'in' | 'out' | 'fade',
    /** Something that the user has asked for has no answer yet: its fields are closed. */
    sending: false,
    /** The tapped button waits for what it has asked the server. */
    asking: false,
    /** The button that was tapped last. */
    tapped: undefined as number | undefined,
    /** The page waits for the server; it is seen while the page is on top. */
    veil: undefined as Veil | undefined,
    /** A bar at the top says that there is no connection. */
    offline: false,
  })
  access: Access = {}
  /** Each tells whether something typed would be lost with the page. */
  readonly unsaved = new Set<() => boolean>()
  /** Each tells how the files of one upload stand; `hasAllFiles` asks them before something is sent. */
  readonly uploads = new Set<() => UploadState>()
  /** Left while it is sending something, the page waits out of sight for the answer. */
  staysBehind = false
  private away = false
  vm?: ComponentPublicInstance
  /** The element that scrolls the page. */
  scroller?: HTMLElement
  /** When the page has last moved so fast that a late frame would be seen. */
  scrolledAt = -Infinity
  private resting = Promise.resolve()
  /** The frame that the page has put around its content. */
  frame?: PageFrame
  private endings = new Set<() => void>()
  private end = new AbortController()
  /** Ends with the page what is fetched for it alone. */
  readonly closed = this.end.signal
  /** It is done, and closes as soon as it can. */
  leaving = false

  constructor(
    readonly route: string,
    readonly query: Query,
    readonly row: RegisteredRoute,
    readonly component: Component,
    /** The line to the page that opened this one. */
    readonly opener: Line,
  ) {
    this.layer.className = 'page-layer'
    this.look.title = row.window.navigationBarTitleText ?? ''
    this.look.barColor = row.window.navigationBarBackgroundColor ?? ''
    this.look.barText = row.window.navigationBarTextStyle ?? ''
  }

  get isTop(): boolean {
    return pages.stack.at(-1) === this
  }

  get hasUnsaved(): boolean {
    return [...this.unsaved].some((isTyped) => isTyped()) || [...this.uploads].some((state) => state())
  }

  /** The popup that has to be answered first: nothing under it can be reached. */
  get blockedBy(): OpenPopup | undefined {
    return this.popups.findLast((popup) => !('isBeside' in popup && popup.isBeside))
  }

  /** Listens until the page is closed. */
  on(source: { on(name: string, listener: Listener): () => void }, name: string, listener: Listener): void {
    this.endings.add(source.on(name, listener))
  }

  /** Runs once after a while, unless the page is closed before; the answer calls it off. */
  after(ms: number, run: () => void): () => void {
    const stop = () => {
      clearTimeout(timer)
      this.endings.delete(stop)
    }
    const timer = setTimeout(() => {
      this.endings.delete(stop)
      run()
    }, ms)
    this.endings.add(stop)
    return stop
  }

  every(ms: number, run: () => void): () => void {
    const timer = setInterval(run, ms)
    const stop = () => {
      clearInterval(timer)
      this.endings.delete(stop)
    }
    this.endings.add(stop)
    return stop
  }

  /** Runs whenever the app comes back from behind another one and the page is seen. */
  onReturn(run: () => void): () => void {
    const end = onAppState((isActive) => isActive && this.isTop && run())
    const stop = () => {
      end()
      this.endings.delete(stop)
    }
    this.endings.add(stop)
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
  atRest(): Promise<void> {
    return (this.resting = this.resting.then(async () => {
      while (!this.isTop) await this.shown()
      while (performance.now() - this.scrolledAt < 150) await new Promise((done) => setTimeout(done, 50))
      await new Promise((done) => window.requestIdleCallback?.(done, { timeout: 100 }) ?? setTimeout(done))
    }))
  }

  private shown(): Promise<void> {
    return new Promise((done) => {
      const stop = this.events.on('show', () => {
        stop()
        done()
      })
    })
  }

  /** Closes this very page: now when it is on top and no dialog waits, else as soon as it would show again. */
  leave(): void {
    this.leaving = !this.away && (!this.isTop || notices.dialogs.length > 0)
    if (this.away) this.settle()
    else if (!this.leaving) pages.back('code')
  }

  /** Waits out of sight; the answer is `false` for a page that has nothing to wait for. */
  stayBehind(): boolean {
    return (this.away = this.staysBehind)
  }

  /** A page that waits out of sight shows again, as it was left. */
  comeBack(): void {
    if (this.away) pages.putBack(this)
    this.away = false
  }

  /** A page that waits out of sight has nothing to wait for any more. */
  settle(): void {
    if (!this.away) return
    this.staysBehind = this.away = false
    pages.drop(this)
  }

  hook(name: PageHook, ...args: unknown[]): unknown[] {
    const hooks = (this.vm?.$options as Record<PageHook, unknown> | undefined)?.[name]
    return [hooks ?? []].flat().map((run) => (run as (...args: unknown[]) => unknown).apply(this.vm, args))
  }

  show(): void {
    if (this.leaving) this.leave()
    else {
      this.hook('onShow')
      this.events.emit('show')
    }
  }

  close(): void {
    this.hook('onUnload')
    this.endings.forEach((end) => end())
    this.endings.clear()
    this.end.abort()
  }
}

export const pageHooks = ['onLoad', 'onShow', 'onReady', 'onHide', 'onUnload', 'onPageScroll', 'onReachBottom', 'onBackPress'] as const
export type PageHook = (typeof pageHooks)[number]

/** What is asked before typed words go with their page. */
export const leavingTyped = { content: '填写的内容还没有保存，确定要离开吗？', confirmText: '离开', cancelText: '继续填写' }

const slideTime = reducedMotion ? 0 : 240

class Pages {
  /** The pages one above the other; only the last one is seen. */
  readonly stack = shallowReactive<Page[]>([])
  /** Every page that is drawn, in the order of its opening: the stack, the tab pages that wait, and pages sliding away. */
  readonly drawn = shallowReactive<Page[]>([])
  /** Where "back" leads from a page that lies alone on the stack and is no root. */
  home = () => ''
  private routes = new Map<string, RegisteredRoute>()
  private tabs = new Map<string, Page>()
  private opening = new Map<string, { wish: Wish; isWanted: () => boolean; line: Promise<Line> }>()
  /** Answers on their way that may lead to a page. */
  private questions = new Map<() => void, Wish>()
  private asking = false
  /** How often the user has gone on to another page. */
  private steps = 0
  private latest: Wish = { step: 0 }
  /** While the code runs that waited for an answer: what had asked for it. */
  private answered?: Wish
  private answerEnds?: ReturnType<typeof setTimeout>

  register(routes: RegisteredRoute[]): void {
    for (const row of routes) this.routes.set(row.path.slice(1), row)
  }

  has(address: string): boolean {
    return this.routes.has(parseAddress(address).route)
  }

  /** The user has tapped or pressed something. */
  wish(): void {
    this.latest = { step: this.steps }
    this.answered = undefined
  }

  /**
   * An answer leads nobody on who has gone on meanwhile: what follows from it may open a page only as long as no later tap
   * has done so. To be called with the question, and its result with the answer.
   */
  question(): () => void {
    const wish = this.answered ?? this.latest
    const answer = () => {
      this.questions.delete(answer)
      this.goOnWith(wish)
    }
    // What a page asks as it opens leads nowhere.
    if (!wish.hasLed) this.questions.set(answer, wish)
    return answer
  }

  /** What follows from an answer runs before the next task. */
  private goOnWith(wish: Wish): void {
    this.answered = wish
    clearTimeout(this.answerEnds)
    this.answerEnds = setTimeout(() => (this.answered = undefined))
  }

  private step(wish = this.answered ?? this.latest): void {
    wish.step = ++this.steps
    wish.hasLed = true
    this.latest = wish
  }

  /** Whoever goes back while a page is on its way does not want it any more; the answer is `false` when there is none. */
  private callOff({ look }: Page): boolean {
    const wishes = [...this.questions.values(), ...[...this.opening.values()].map(({ wish }) => wish)]
    const isAwaited = look.veil || notices.veil || wishes.some(({ step }) => step === this.steps)
    if (!isAwaited) return false
    this.step()
    look.veil = undefined
    hideLoading()
    return true
  }

  /** Opens a page above the others; the answer is the line to it. A double tap opens it once; a tab page is switched to. */
  open(address: string, parameters?: Record<string, unknown>, how?: How): Promise<Line> {
    return this.go('open', address, parameters, how, (page) => this.put(page))
  }

  /** Puts a page in place of the top one. */
  redirect(address: string, parameters?: Record<string, unknown>, how?: How): Promise<Line> {
    const replaced = this.stack.at(-1)
    return this.go('redirect', address, parameters, how, (page) => {
      const index = this.stack.findIndex((old) => old === replaced)
      if (!replaced || index < 0) return this.put(page)
      this.stack.splice(index, 1, page)
      this.draw(page, false)
      if (how?.fades) page.look.motion = 'fade'
      this.end(replaced, false)
    })
  }

  /** Shows a tab page; it stays alive behind the others. All pages above the tabs are closed. */
  switchTab(address: string, how?: How): Promise<Line> {
    return this.go('switchTab', address, {}, how, (page) => this.put(page))
  }

  /** Somebody would lose what he has typed if all pages closed. */
  get hasTyped(): boolean {
    return this.stack.some(({ hasUnsaved }) => hasUnsaved)
  }

  /** Closes everything and starts again at a page. */
  relaunch(address: string, parameters?: Record<string, unknown>): Promise<Line> {
    return this.go('relaunch', address, parameters, { wherever: true }, (page) => {
      const ended = new Set([...this.stack.splice(0).reverse(), ...this.tabs.values()])
      this.tabs.clear()
      for (const old of this.drawn) {
        old.staysBehind = false
        old.settle()
      }
      this.stack.push(page)
      if (page.row.meta.isTabBar) this.tabs.set(page.route, page)
      this.draw(page, false)
      ended.forEach((old) => this.end(old, false))
    })
  }

  /** Goes back, unless the page on top holds on; a hook that goes back itself is not asked again. */
  back(by: BackBy, steps = 1): void {
    const page = this.stack.at(-1)
    if (!page) return
    if (by === 'key') this.wish()
    if (notices.dialogs.length) {
      if (by === 'key') answerDialog(false)
      return
    }
    if (by === 'key' && page.popups.at(-1)?.back()) return
    if (!this.asking) {
      this.asking = true
      let held = true
      try {
        held = page.hook('onBackPress', by).includes(true)
      } finally {
        this.asking = false
      }
      if (held || !page.isTop) return
    }
    const isLast = this.stack.length === 1
    if (isLast && page.row.meta.isQuit) return page.row.meta.isTabBar && this.callOff(page) ? undefined : system.quit()
    const home = isLast ? this.home() : ''
    if (isLast && !home) return
    const staying = isLast ? 0 : Math.max(1, this.stack.length - steps)
    // What is being sent is not lost: the page waits for the answer.
    const typed = this.stack.slice(staying).filter(({ hasUnsaved, staysBehind }) => hasUnsaved && !staysBehind)
    if (typed.length) {
      void dialog(leavingTyped).then((leaves) => {
        if (!leaves) return
        for (const { unsaved, uploads } of typed) {
          unsaved.clear()
          uploads.clear()
        }
        // An ended login may have put its page above this one meanwhile.
        if (page.isTop) this.back('code', steps)
        else page.leave()
      })
      return
    }
    // Nobody waits for what a page was loading that he has left.
    if (by !== 'code') hideLoading()
    if (isLast) return void this.relaunch(home)
    this.step()
    const closed = this.stack.splice(staying).reverse()
    this.arrange(false)
    closed.forEach((old) => this.end(old, old === page))
    this.stack.at(-1)?.show()
  }

  private async go(
    kind: string,
    address: string,
    parameters: Record<string, unknown> | undefined,
    { wherever }: How = {},
    place: (page: Page) => void,
  ): Promise<Line> {
    const { route, query } = parseAddress(address, parameters)
    const wish = this.answered ?? this.latest
    const isWanted = () => wherever || wish.step >= this.steps
    const check = () => {
      if (!isWanted()) throw new Left(route)
    }
    check()
    const key = JSON.stringify([kind, route, query])
    const opening = this.opening.get(key)
    // What the user has called off begins anew, and shows that it is on its way.
    const known = opening?.isWanted() ? opening : undefined
    this.step(known?.wish)
    if (known) return known.line
    const arrive = () => {
      check()
      this.goOnWith(wish)
      this.step()
    }
    const line = this.load(kind, route, query, isWanted, arrive, place).finally(() => this.opening.delete(key))
    this.opening.set(key, { wish, isWanted, line })
    return line
  }

  /** Fetches the code of the page that follows. */
  async prepare(address: string): Promise<Component | undefined> {
    const row = this.routes.get(parseAddress(address).route)
    return (await row?.load().catch(() => undefined))?.default
  }

  /** Fetches the code of a page that may follow, once the present one is at rest. */
  foresee(address: string): void {
    void this.stack
      .at(-1)
      ?.atRest()
      .then(() => this.prepare(address))
  }

  private async load(
    kind: string,
    route: string,
    query: Query,
    isWanted: () => boolean,
    arrive: () => void,
    place: (page: Page) => void,
  ): Promise<Line> {
    const row = this.routes.get(route)
    if (!row) {
      toast('页面不存在')
      throw new Error(`No such page: ${route}`)
    }
    const waiting = this.tabs.get(route)
    if (waiting && kind !== 'relaunch') return this.showTab(waiting)
    const { default: component } = await fetchCode(row.load, '页面打开失败，请检查网络后重试', isWanted)
    arrive()
    const [mine, theirs] = Line.pair()
    const page = markRaw(new Page(route, query, row, markRaw(component), theirs))
    if (!row.meta.isTabBar || kind === 'relaunch') place(page)
    else {
      this.tabs.set(route, page)
      this.showTab(page)
    }
    row.preload?.forEach((path) => this.foresee(path))
    return mine
  }

  private put(page: Page): void {
    this.stack.at(-1)?.hook('onHide')
    this.stack.push(page)
    this.draw(page, this.stack.length > 1)
  }

  private showTab(page: Page): Line {
    const [mine] = Line.pair()
    const old = this.stack.at(-1)
    if (old === page) return mine
    const closed = this.stack.splice(0, Infinity, page).filter(({ route }) => !this.tabs.has(route))
    if (old && !closed.includes(old)) old.hook('onHide')
    closed.reverse().forEach((above) => this.end(above, false))
    if (this.drawn.includes(page)) {
      this.arrange(false)
      page.show()
    } else this.draw(page, false)
    return mine
  }

  private draw(page: Page, slides: boolean): void {
    page.look.motion = slides && slideTime ? 'in' : ''
    this.drawn.push(page)
    this.arrange(slides)
  }

  /** Shows a page again that had left the stack. */
  putBack(page: Page): void {
    this.step()
    this.stack.at(-1)?.hook('onHide')
    this.stack.push(page)
    this.arrange(false)
    page.show()
  }

  /** Ends a page that nobody sees. */
  drop(page: Page): void {
    page.close()
    this.drawn.splice(this.drawn.indexOf(page), 1)
  }

  private end(page: Page, slides: boolean): void {
    if (page.stayBehind()) {
      page.look.motion = ''
      return this.arrange(false)
    }
    page.close()
    if (this.tabs.get(page.route) === page) this.tabs.delete(page.route)
    const remove = () => this.drawn.splice(this.drawn.indexOf(page), 1)
    if (!slides || !slideTime) return void remove()
    page.look.motion = 'out'
    setTimeout(remove, slideTime)
  }

  /** A page counts as covered as soon as the one above it has slid in. */
  private arrange(slides: boolean): void {
    this.stack.forEach((page, level) => (page.look.level = level))
    const cover = () => this.drawn.forEach((page) => (page.look.covered = !page.isTop && page.look.motion !== 'out'))
    if (slides && slideTime) setTimeout(cover, slideTime)
    else cover()
  }
}

export const pages = new Pages()
