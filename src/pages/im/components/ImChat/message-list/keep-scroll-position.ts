/** Holds what is read while something grows below it, where the browser doesn't do so by itself. */
export function keepScrollPosition(scroller: HTMLElement): void {
  if (CSS.supports('overflow-anchor', 'auto')) return
  const messages = scroller.lastElementChild!
  let anchor: Element | undefined
  let lastDistance = 0
  /** From the top of the one that is held to the end of the list. */
  const distanceToEnd = () => (anchor ? Math.round(messages.getBoundingClientRect().bottom - anchor.getBoundingClientRect().top) : 0)
  const adjustScroll = () => {
    const growth = anchor?.isConnected ? distanceToEnd() - lastDistance : 0
    // Near its end, where nothing new is counted, the list goes with it.
    if (growth && scroller.scrollTop < -72) scroller.scrollTop -= growth
    const { top, height } = scroller.getBoundingClientRect()
    anchor = [...messages.querySelectorAll('.message')].findLast((it) => it.getBoundingClientRect().top < top + height / 2)
    lastDistance = distanceToEnd()
  }
  new ResizeObserver(adjustScroll).observe(messages)
  scroller.addEventListener('scroll', adjustScroll, { passive: true })
}
