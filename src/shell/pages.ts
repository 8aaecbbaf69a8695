import { markRaw, nextTick, shallowReactive, watch, type Component } from 'vue'
import { fetchCode } from './code'
import { PagePort } from './events'
import { closeDialog, dialog, hideLoading, notices, toast } from './notices'
import { Page, type BackBy, type Unit } from './page'
import { parseAddress, type Query, type RegisteredRoute } from './routes'
import { reducedMotion, system } from './system'
import { NavigationCancelled, interactions, type Interaction } from './interactions'

interface NavigationOptions {
  fades?: boolean
  /** Opens the page even if the user has gone on to something else. */
  force?: boolean
  /** The page's enterprise; by default that of the page below. */
  unit?: Unit
}

export const unsavedChangesDialog = {
  content: '填写的内容还没有保存，确定要离开吗？',
  confirmText: '离开',
  cancelText: '继续填写',
  isCancelMain: true,
}

const slideTime = reducedMotion ? 0 : 240

class Pages {
  /** From bottom to top; only the last page is visible. */
  readonly stack = shallowReactive<Page[]>([])
  /** All mounted pages in the order of opening: the stack, tabs in the background, and pages that are hidden or sliding out. */
  readonly mounted = shallowReactive<Page[]>([])
  /** The address that "back" opens from the only page on the stack, unless that page has `isQuit`. */
  home = () => ''
  /** The enterprise of a page; without a page, the current one. */
  unitOf: (page?: Page) => Unit | undefined = () => undefined
  private routes = new Map<string, RegisteredRoute>()
  private tabs = new Map<string, Page>()
  private pendingNavigations = new Map<string, { interaction: Interaction; isWanted: () => boolean; port: Promise<PagePort> }>()
  private isRunningBackHook = false
  register(routes: RegisteredRoute[]): void {
    for (const row of routes) this.routes.set(row.path.slice(1), row)
  }

  has(address: string): boolean {
    return this.routes.has(parseAddress(address).route)
  }

  /** Cancels the opening of a page when the user goes back; `false` if nothing is loading. */
  private cancelPending({ state }: Page): boolean {
    const opening = [...this.pendingNavigations.values()].map(({ interaction }) => interaction)
    if (!state.loading && !notices.loading && !interactions.hasPending(opening)) return false
    interactions.noteNavigation()
    state.loading = undefined
    hideLoading()
    return true
  }

  /** Opens a page above the others, or switches to a tab page; returns the port to it. A double tap opens it once. */
  open(address: string, parameters?: Record<string, unknown>, options?: NavigationOptions): Promise<PagePort> {
    return this.navigate('open', address, parameters, options, (page) => this.addPage(page))
  }

  /** Replaces the top page. */
  redirect(address: string, parameters?: Record<string, unknown>, options?: NavigationOptions): Promise<PagePort> {
    const replaced = this.stack.at(-1)
    return this.navigate('redirect', address, parameters, options, (page) => {
      const index = this.stack.findIndex((old) => old === replaced)
      if (!replaced || index < 0) return this.addPage(page)
      this.stack.splice(index, 1, page)
      this.mount(page, false)
      if (options?.fades) page.state.motion = 'fade'
      this.closeOrHide(replaced, false)
    })
  }

  /** Shows a tab page and closes all pages above the tabs; the other tabs stay mounted. */
  switchTab(address: string, options?: NavigationOptions): Promise<PagePort> {
    return this.navigate('switchTab', address, {}, options, (page) => this.addPage(page))
  }

  get hasUnsaved(): boolean {
    return this.stack.some(({ hasUnsaved }) => hasUnsaved)
  }

  /** Closes all pages and opens another one. */
  relaunch(address: string, parameters?: Record<string, unknown>): Promise<PagePort> {
    return this.navigate('relaunch', address, parameters, { force: true }, (page) => {
      const closedPages = new Set([...this.stack.splice(0).reverse(), ...this.tabs.values()])
      this.tabs.clear()
      // A copy, because closing a hidden page removes it from `mounted`.
      for (const old of this.mounted.slice()) {
        old.endSubmit()
        old.closeIfHidden()
      }
      this.stack.push(page)
      if (page.routeEntry.meta.isTabBar) this.tabs.set(page.route, page)
      this.mount(page, false)
      closedPages.forEach((old) => this.closeOrHide(old, false))
    })
  }

  /** Goes back, unless the top page's `onBackPress` returns `true`. While that runs, it isn't called again. */
  back(by: BackBy, steps = 1, slides = true): void {
    const page = this.stack.at(-1)
    if (!page) return
    if (by === 'key') interactions.noteOtherAction()
    if (notices.dialogs.length) {
      if (by === 'key') closeDialog()
      return
    }
    if (by === 'key' && page.popups.at(-1)?.back()) return
    if (!this.isRunningBackHook) {
      this.isRunningBackHook = true
      let isPrevented = true
      try {
        isPrevented = page.hook('onBackPress', by).includes(true)
      } finally {
        this.isRunningBackHook = false
      }
      if (isPrevented || !page.isTop) return
    }
    const isLast = this.stack.length === 1
    // Only the user can leave the app.
    if (isLast && page.routeEntry.meta.isQuit)
      return by === 'code' || (page.routeEntry.meta.isTabBar && this.cancelPending(page)) ? undefined : system.leave()
    const home = isLast ? this.home() : ''
    if (isLast && !home) return
    const remainingCount = isLast ? 0 : Math.max(1, this.stack.length - steps)
    // A page that is submitting loses nothing: it is hidden until the response.
    const unsavedPages = this.stack.slice(remainingCount).filter(({ hasUnsaved, isSubmitting }) => hasUnsaved && !isSubmitting)
    if (unsavedPages.length) {
      // Closes the dialog if the input is saved in the meantime. `nextTick`, because a photo that has been read starts its upload a moment
      // later.
      const isTyped = () => unsavedPages.some(({ hasUnsaved }) => hasUnsaved)
      const stop = watch(isTyped, () => nextTick(() => isTyped() || closeDialog()), { flush: 'post' })
      void dialog(unsavedChangesDialog).then((leaves) => {
        stop()
        if (!leaves) return
        for (const { unsaved, uploads } of unsavedPages) {
          unsaved.clear()
          uploads.clear()
        }
        // The login may have expired and opened its page above this one.
        if (page.isTop) this.back('code', steps)
        else page.leave()
      })
      return
    }
    // The user no longer waits for what the page was loading.
    if (by !== 'code') hideLoading()
    if (isLast) return void this.relaunch(home)
    interactions.noteNavigation()
    const closed = this.stack.splice(remainingCount).reverse()
    this.updateLayers(false)
    closed.forEach((old) => this.closeOrHide(old, slides && old === page))
    this.stack.at(-1)?.show()
  }

  private async navigate(
    kind: string,
    address: string,
    parameters: Record<string, unknown> | undefined,
    { force, unit }: NavigationOptions = {},
    addToStack: (page: Page) => void,
  ): Promise<PagePort> {
    const { route, query } = parseAddress(address, parameters)
    const interaction = interactions.current
    // `noteNavigation` resets this value, but until the page opens, other actions still cancel the navigation.
    const { otherActionCount } = interaction
    const isWanted = () => force || !interactions.isStale({ ...interaction, otherActionCount })
    const throwIfUnwanted = () => {
      if (!isWanted()) throw new NavigationCancelled(route)
    }
    throwIfUnwanted()
    const key = JSON.stringify([kind, route, query])
    const opening = this.pendingNavigations.get(key)
    // A cancelled navigation starts again, with its own loading overlay.
    const pending = opening?.isWanted() ? opening : undefined
    interactions.noteNavigation(pending?.interaction)
    if (pending) return pending.port
    const commitNavigation = () => {
      throwIfUnwanted()
      interactions.resume(interaction)
      interactions.noteNavigation()
    }
    const port = this.load(kind, route, query, unit, isWanted, commitNavigation, addToStack).finally(() =>
      this.pendingNavigations.delete(key),
    )
    this.pendingNavigations.set(key, { interaction, isWanted, port })
    return port
  }

  /** Loads the code of a page. */
  async prefetch(address: string): Promise<Component | undefined> {
    const row = this.routes.get(parseAddress(address).route)
    return (await row?.load().catch(() => undefined))?.default
  }

  prefetchWhenIdle(address: string): void {
    void this.stack
      .at(-1)
      ?.untilIdle()
      .then(() => this.prefetch(address))
  }

  private async load(
    kind: string,
    route: string,
    query: Query,
    requestedUnit: Unit | undefined,
    isWanted: () => boolean,
    commitNavigation: () => void,
    addToStack: (page: Page) => void,
  ): Promise<PagePort> {
    const row = this.routes.get(route)
    if (!row) {
      toast('页面不存在')
      throw new Error(`No such page: ${route}`)
    }
    const unit = row.meta.isTabBar ? undefined : (requestedUnit ?? this.unitOf(kind === 'relaunch' ? undefined : this.stack.at(-1)))
    const openTab = this.tabs.get(route)
    if (openTab && kind !== 'relaunch') return this.showTab(openTab)
    const { default: component } = await fetchCode(row.load, '页面打开失败，请检查网络后重试', isWanted)
    commitNavigation()
    const [callerPort, pagePort] = PagePort.pair()
    const page = markRaw(new Page(route, query, row, markRaw(component), pagePort, this))
    page.unit = unit
    if (!row.meta.isTabBar || kind === 'relaunch') addToStack(page)
    else {
      this.tabs.set(route, page)
      this.showTab(page)
    }
    row.preload?.forEach((path) => this.prefetchWhenIdle(path))
    return callerPort
  }

  private addPage(page: Page): void {
    this.stack.at(-1)?.hook('onHide')
    this.stack.push(page)
    this.mount(page, this.stack.length > 1)
  }

  private showTab(page: Page): PagePort {
    const [port] = PagePort.pair()
    const old = this.stack.at(-1)
    if (old === page) return port
    const closed = this.stack.splice(0, Infinity, page).filter(({ route }) => !this.tabs.has(route))
    if (old && !closed.includes(old)) old.hook('onHide')
    closed.reverse().forEach((above) => this.closeOrHide(above, false))
    if (this.mounted.includes(page)) {
      this.updateLayers(false)
      page.show()
    } else this.mount(page, false)
    return port
  }

  private mount(page: Page, slides: boolean): void {
    page.state.motion = slides && slideTime ? 'in' : ''
    this.mounted.push(page)
    this.updateLayers(slides)
  }

  /** Puts a hidden page back on the stack. */
  restore(page: Page): void {
    interactions.noteNavigation()
    this.stack.at(-1)?.hook('onHide')
    this.stack.push(page)
    this.updateLayers(false)
    page.show()
  }

  /** Closes a hidden page. */
  drop(page: Page): void {
    page.close()
    this.mounted.splice(this.mounted.indexOf(page), 1)
  }

  private closeOrHide(page: Page, slides: boolean): void {
    if (page.hideWhileSubmitting()) {
      page.state.motion = ''
      return this.updateLayers(false)
    }
    page.close()
    if (this.tabs.get(page.route) === page) this.tabs.delete(page.route)
    const remove = () => this.mounted.splice(this.mounted.indexOf(page), 1)
    if (!slides || !slideTime) return void remove()
    page.state.motion = 'out'
    setTimeout(remove, slideTime)
  }

  /** A page is covered once the page above it has slid in. */
  private updateLayers(slides: boolean): void {
    this.stack.forEach((page, level) => (page.state.level = level))
    const cover = () => this.mounted.forEach((page) => (page.state.covered = !page.isTop && page.state.motion !== 'out'))
    // The animation starts when the page has been rendered, which takes a slow phone a while.
    if (slides && slideTime) requestAnimationFrame(() => setTimeout(cover, slideTime))
    else cover()
  }
}

export const pages = new Pages()
