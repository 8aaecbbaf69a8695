/** Keeps the visible messages in place when the list grows below them, in browsers without scroll anchoring. */
export function keepScrollPosition(scroller: HTMLElement): void {
  if (CSS.supports('overflow-anchor', 'auto')) return
  const messages = scroller.lastElementChild!
  let anchor: Element | undefined
  let lastDistance = 0
  /** Distance from the top of the anchor message to the end of the list. */
  const distanceToEnd = () => (anchor ? Math.round(messages.getBoundingClientRect().bottom - anchor.getBoundingClientRect().top) : 0)
  const adjustScroll = () => {
    const growth = anchor?.isConnected ? distanceToEnd() - lastDistance : 0
    // Near the end the list scrolls along with new messages.
    if (growth && scroller.scrollTop < -72) scroller.scrollTop -= growth
    const { top, height } = scroller.getBoundingClientRect()
    anchor = [...messages.querySelectorAll('.message')].findLast((it) => it.getBoundingClientRect().top < top + height / 2)
    lastDistance = distanceToEnd()
  }
  new ResizeObserver(adjustScroll).observe(messages)
  scroller.addEventListener('scroll', adjustScroll, { passive: true })
}
