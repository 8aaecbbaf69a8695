import { whenIdle } from '@/utils/idle'

/** Receives whether the row is near the viewport, and its height. */
type VisibilityListener = (isNear: boolean, height: number) => void

/** Tracks which rows of a long list are near the viewport: the others need not be rendered. */
export class RowVisibility {
  private rows = new Map<Element, VisibilityListener>()
  private scroller?: HTMLElement
  private observer?: IntersectionObserver
  /** Rows are observed only while their part of the list is near, because observing costs time in every frame. */
  private containerObserver?: IntersectionObserver
  private pending = new Map<VisibilityListener, Parameters<VisibilityListener>>()
  private stop?: () => void

  /** Rows up to one scroller height above or below are near. */
  start(scroller: HTMLElement): void {
    this.scroller = scroller
    this.observer = new IntersectionObserver((entries) => this.onIntersection(entries), { root: scroller, rootMargin: '100% 0px' })
    this.containerObserver = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries)
          for (const row of target.children) if (this.rows.has(row)) this.observer![isIntersecting ? 'observe' : 'unobserve'](row)
      },
      { root: scroller, rootMargin: '200% 0px' },
    )
    for (const row of this.rows.keys()) this.observe(row)
  }

  watch(row: Element, listener: VisibilityListener): void {
    this.rows.set(row, listener)
    this.observe(row)
  }

  unwatch(row: Element): void {
    this.pending.delete(this.rows.get(row)!)
    this.rows.delete(row)
    this.observer?.unobserve(row)
  }

  /** Renders the visible rows at once after a jump, so that the user doesn't see them appear. */
  renderVisible(): void {
    const { top, bottom } = this.scroller!.getBoundingClientRect()
    const isInView = (element: Element) => {
      const rect = element.getBoundingClientRect()
      return rect.bottom > top && rect.top < bottom
    }
    const parts = new Set(Array.from(this.rows.keys(), (row) => row.parentElement!))
    const rows = [...parts].filter(isInView).flatMap((part) => [...part.children].filter(isInView))
    for (const row of rows) this.rows.get(row)?.(true, row.clientHeight)
  }

  end(): void {
    this.stop?.()
    this.observer?.disconnect()
    this.containerObserver?.disconnect()
  }

  private observe(row: Element): void {
    this.observer?.observe(row)
    this.containerObserver?.observe(row.parentElement!)
  }

  private onIntersection(entries: IntersectionObserverEntry[]): void {
    // While another page covers this one, no element has a height.
    if (!entries[0]!.rootBounds!.height) return
    for (const { target, isIntersecting, boundingClientRect, rootBounds } of entries) {
      const listener = this.rows.get(target)
      if (!listener) continue
      const { top, bottom, height } = boundingClientRect
      const screen = rootBounds!.height / 3
      const isInView = bottom > rootBounds!.top + screen && top < rootBounds!.bottom - screen
      this.pending.delete(listener)
      if (isInView) listener(true, height)
      else this.pending.set(listener, [isIntersecting, height])
    }
    this.stop ??= whenIdle(this.notifySome)
  }

  /** Adds and removes the rows outside the viewport in groups, because a frame has no time for a whole line of cards. */
  private notifySome = () => {
    // Rows to be rendered come first: they may be visible soon.
    const rows = [...this.pending].sort(([, [a]], [, [b]]) => Number(b) - Number(a))
    for (const [listener, parameters] of rows.slice(0, Math.ceil(rows.length / 4))) {
      this.pending.delete(listener)
      listener(...parameters)
    }
    this.stop = this.pending.size ? whenIdle(this.notifySome) : undefined
  }
}
