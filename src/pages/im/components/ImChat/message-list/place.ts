/** Holds what is read while something grows below it, where the browser doesn't do so by itself. */
export function holdPlace(scroller: HTMLElement): void {
  if (CSS.supports('overflow-anchor', 'auto')) return
  const messages = scroller.lastElementChild!
  let held: Element | undefined
  let before = 0
  /** From the top of the one that is held to the end of the list. */
  const reach = () => (held ? Math.round(messages.getBoundingClientRect().bottom - held.getBoundingClientRect().top) : 0)
  const hold = () => {
    const grown = held?.isConnected ? reach() - before : 0
    // Near its end, where nothing new is counted, the list goes with it.
    if (grown && scroller.scrollTop < -72) scroller.scrollTop -= grown
    const { top, height } = scroller.getBoundingClientRect()
    held = [...messages.querySelectorAll('.message')].findLast((it) => it.getBoundingClientRect().top < top + height / 2)
    before = reach()
  }
  new ResizeObserver(hold).observe(messages)
  scroller.addEventListener('scroll', hold, { passive: true })
}
