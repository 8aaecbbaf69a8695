import { runNext } from './run-next'

/** Milliseconds and pixels within which a second tap belongs to a double tap. */
const doubleTapTime = 400
const doubleTapDistance = 24
/** Milliseconds for which something must be visible before a tap can be meant for it. */
const minVisibleTime = 250
/** Milliseconds after a tap in which new content can still surprise the user. */
const maxWatchTime = 5000

/** The control that contains the tapped element: the first tap may change its content. */
const controlAt = (target: Element) => target.closest('button, a, label, input, textarea, [role], [tabindex="0"]') ?? target
const isSame = (a: Element, b: Element) => a.contains(b) || b.contains(a)
/** A click on a label also clicks its field. */
const isFieldOf = (label: Element, field: Element) => label.closest('label')?.control === field

/** The control that a tap or key press is for; none outside of controls, on a status message or on a busy control. */
export const tappedControl = (target: EventTarget | null): Element | undefined => {
  const control =
    target instanceof Element
      ? target.closest('button, a, label, input, textarea, [tabindex="0"]:not([role="dialog"]), [role="status"]')
      : null
  if (control?.role === 'status' || control?.ariaBusy === 'true') return
  return (control as HTMLLabelElement | null)?.control ?? control ?? undefined
}

/** Adjacent keys: those inside one element with `data-every-tap`, or inside several with an equal value. */
const keyGroupAt = (target: Element) => target.closest<HTMLElement>('[data-every-tap]') ?? undefined
const areOneGroup = (a?: HTMLElement, b?: HTMLElement) =>
  Boolean(a && b && (a === b || (a.dataset.everyTap && a.dataset.everyTap === b.dataset.everyTap)))

interface Tap {
  x: number
  y: number
  at: number
  target: Element
  /** The target's position at the tap. */
  box: DOMRect
  keyGroup?: HTMLElement
  /** The control at that position now, and since when it has been visible. */
  currentElement: Element | null
  visibleSince: number
  isExpired?: boolean
}

/** The target can still be tapped, but elsewhere: the page was scrolled. */
function hasMoved({ target, box }: Tap): boolean {
  const { left, top, width } = target.getBoundingClientRect()
  return width > 0 && Math.hypot(left - box.left, top - box.top) >= doubleTapDistance && !target.closest('[inert]')
}

/** Another control is at the tap's position now; a loading message doesn't count. */
const isReplaced = (tap: Tap) =>
  Boolean(tap.currentElement && tap.currentElement.role !== 'status' && !isSame(tap.target, tap.currentElement) && !hasMoved(tap))

function updateCurrentElement(tap: Tap): void {
  const found = document.elementFromPoint(tap.x, tap.y)
  const control = found && controlAt(found)
  // A new control is visible once this frame has been painted: at the next call.
  if (control !== tap.currentElement) Object.assign(tap, { currentElement: control, visibleSince: Infinity })
  else if (tap.visibleSince === Infinity) tap.visibleSince = performance.now()
}

/**
 * Blocks the second half of a double tap if it would hit what the first half has brought there: a page, a popup or the next button. On slow
 * phones that appears late, so taps are blocked until it has been visible for a moment. The same control accepts every tap, and so do the
 * keys of one group (`data-every-tap`).
 */
export function blockDoubleTaps(): void {
  let last: Tap | undefined
  const watch = (tap: Tap) => {
    if (tap !== last) return
    updateCurrentElement(tap)
    // Right after this frame: a busy phone may delay the next one.
    runNext(() => tap.visibleSince === Infinity && (tap.visibleSince = performance.now()))
    const now = performance.now()
    tap.isExpired = now - tap.at > maxWatchTime || (isReplaced(tap) && now - tap.visibleSince > minVisibleTime)
    if (!tap.isExpired) requestAnimationFrame(() => watch(tap))
  }
  const blockIfDoubleTap = (event: MouseEvent) => {
    // Clicks by a key or by the app's own code have no position.
    if (!event.isTrusted || !event.detail) return
    const { clientX: x, clientY: y, timeStamp: at } = event
    const target = controlAt(event.target as Element)
    const keyGroup = keyGroupAt(target)
    const isExempt =
      !last ||
      Math.hypot(x - last.x, y - last.y) >= doubleTapDistance ||
      isSame(last.target, target) ||
      isFieldOf(last.target, target) ||
      areOneGroup(last.keyGroup, keyGroup)
    if (last && !isExempt) {
      if (!last.isExpired) updateCurrentElement(last)
      if (at - last.at < doubleTapTime || (isReplaced(last) && at - last.visibleSince < minVisibleTime)) {
        event.preventDefault()
        event.stopImmediatePropagation()
        return
      }
    }
    const tap: Tap = { x, y, at, target, box: target.getBoundingClientRect(), keyGroup, currentElement: target, visibleSince: at }
    last = tap
    requestAnimationFrame(() => watch(tap))
  }
  addEventListener('click', blockIfDoubleTap, { capture: true })
  // After scrolling, the user expects other content at this position.
  addEventListener('pointercancel', () => (last = undefined), { capture: true })
}

/**
 * A field that loses the focus may show a message or trim its text, which moves the content below while the finger is down. The browser
 * then clicks the element that contains both positions: this clicks the pressed control instead.
 */
export function redirectMovedTaps(): void {
  let pressed: MouseEvent | undefined
  addEventListener('mousedown', (event) => (pressed = event), { capture: true })
  const redirectClick = (event: MouseEvent) => {
    if (!event.isTrusted || !event.detail || !pressed) return
    const control = controlAt(pressed.target as Element)
    const target = event.target as Element
    if (target === control || !target.contains(control) || control.matches(':disabled')) return
    // It was a drag, not a tap.
    if (Math.hypot(event.clientX - pressed.clientX, event.clientY - pressed.clientY) >= 6) return
    event.preventDefault()
    event.stopImmediatePropagation()
    control.dispatchEvent(new MouseEvent('click', event))
  }
  addEventListener('click', redirectClick, { capture: true })
}

/**
 * Vue ignores listeners that are newer than the event, by the phone's clock. If a fast clock is set back, these are all listeners attached
 * before: from then on, events get the time that the clock would show otherwise.
 */
export function fixEventTimes(): void {
  const getOffset = () => Date.now() - performance.now()
  let latest = getOffset()
  const correctTime = (event: Event & { _vts?: number }) => {
    const clockDelay = latest - getOffset()
    if (clockDelay > 1000) event._vts = Date.now() + clockDelay
    else latest = Math.max(latest, getOffset())
  }
  for (const event of ['click', 'touchstart', 'pointerdown', 'keydown', 'input', 'change'])
    addEventListener(event, correctTime, { capture: true })
}
