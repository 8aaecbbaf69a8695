/** Told whether its row is near what is in view, and how high the row is. */
type Tell = (isNear: boolean, height: number) => void

/** Watches which rows of a long list are near what is in view: the others need not be drawn. */
export class NearRows {
  private rows = new Map<Element, Tell>()
  private observer: IntersectionObserver

  /** One height of the scroller on either side is near. */
  constructor(private scroller: HTMLElement) {
    this.observer = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting, boundingClientRect } of entries)
          this.rows.get(target)?.(isIntersecting, boundingClientRect.height)
      },
      { root: scroller, rootMargin: '100% 0px' },
    )
  }

  watch(row: Element, tell: Tell): () => void {
    this.rows.set(row, tell)
    this.observer.observe(row)
    return () => {
      this.rows.delete(row)
      this.observer.unobserve(row)
    }
  }

  /** After a jump the rows in view are drawn at once, so that nobody sees them come. */
  catchUp(): void {
    const { top, bottom } = this.scroller.getBoundingClientRect()
    for (const [row, tell] of this.rows) {
      const place = row.getBoundingClientRect()
      if (place.bottom > top && place.top < bottom) tell(true, place.height)
    }
  }

  end(): void {
    this.observer.disconnect()
  }
}
