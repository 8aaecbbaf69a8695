import { pages } from './pages'

/** The element handles horizontal swipes itself, or is scrolled sideways. */
function handlesSwipe(element: Element): boolean {
  const isOwn = element.scrollLeft > 0 || /none|pan-y/.test(getComputedStyle(element).touchAction)
  return isOwn || Boolean(element.parentElement && handlesSwipe(element.parentElement))
}

/** Goes back after a swipe from the left edge, on phones whose system doesn't do so: others cancel the touch. */
export function followSideSwipe(): void {
  let start: Touch | undefined
  const begin = ({ touches: [touch], touches, target }: TouchEvent) => {
    const canGoBack = pages.stack.length > 1 && pages.stack.at(-1)!.routeEntry.window.popGesture !== 'none'
    start = canGoBack && touches.length === 1 && touch!.clientX < 20 && !handlesSwipe(target as Element) ? touch : undefined
  }
  const end = ({ changedTouches: [touch] }: TouchEvent) => {
    const isSwipe = start && touch!.clientX - start.clientX > 100 && Math.abs(touch!.clientY - start.clientY) < 60
    start = undefined
    if (isSwipe) pages.back('key')
  }
  addEventListener('touchstart', begin, { passive: true })
  addEventListener('touchend', end)
  addEventListener('touchcancel', () => (start = undefined))
}
