/** As long as a second tap counts as the echo of the first, and as near. */
const time = 400
const distance = 24
/** So long something has to stand under the finger before a tap can mean it. */
const minVisibleTime = 250
/** What comes later than this is no surprise any more. */
const maxWatchTime = 5000

/** What a tap means to hit; what is drawn inside it may change with the first tap. */
const controlAt = (target: Element) => target.closest('button, a, label, input, textarea, [role], [tabindex="0"]') ?? target
const isSame = (a: Element, b: Element) => a.contains(b) || b.contains(a)
/** A label passes its click on to its field. */
const isFieldOf = (label: Element, field: Element) => label.closest('label')?.control === field

/** The control that a tap or a key means; none on empty ground, nor on what only says something or takes nothing while it waits. */
export const tappedControl = (target: EventTarget | null): Element | undefined => {
  const control =
    target instanceof Element
      ? target.closest('button, a, label, input, textarea, [tabindex="0"]:not([role="dialog"]), [role="status"]')
      : null
  if (control?.role === 'status' || control?.ariaBusy === 'true') return
  return (control as HTMLLabelElement | null)?.control ?? control ?? undefined
}

/** Keys that lie close together: those in one box, or the boxes that have the same name. */
const keyGroupAt = (target: Element) => target.closest<HTMLElement>('[data-every-tap]') ?? undefined
const areOneGroup = (a?: HTMLElement, b?: HTMLElement) =>
  Boolean(a && b && (a === b || (a.dataset.everyTap && a.dataset.everyTap === b.dataset.everyTap)))

interface Tap {
  x: number
  y: number
  at: number
  target: Element
  /** Where its target stood. */
  box: DOMRect
  keyGroup?: HTMLElement
  /** What stands at its place by now, and since when. */
  currentElement: Element | null
  visibleSince: number
  isExpired?: boolean
}

/** What was tapped can still be reached, but elsewhere: the page was scrolled. */
function hasMoved({ target, box }: Tap): boolean {
  const { left, top, width } = target.getBoundingClientRect()
  return width > 0 && Math.hypot(left - box.left, top - box.top) >= distance && !target.closest('[inert]')
}

/** Something else has come to the place of a tap; what only says that it waits is nothing yet. */
const isReplaced = (tap: Tap) =>
  Boolean(tap.currentElement && tap.currentElement.role !== 'status' && !isSame(tap.target, tap.currentElement) && !hasMoved(tap))

function updateCurrentElement(tap: Tap): void {
  const found = document.elementFromPoint(tap.x, tap.y)
  const there = found && controlAt(found)
  // It is seen once the frame that it has come with is drawn: with the next one.
  if (there !== tap.currentElement) Object.assign(tap, { currentElement: there, visibleSince: Infinity })
  else if (tap.visibleSince === Infinity) tap.visibleSince = performance.now()
}

/**
 * A double tap means one thing: its second half must not hit what the first half has brought there, be it a page, a popup or the
 * next button. A slow phone shows that late, so whoever taps again until then can't mean it either. The same control takes every
 * tap, and so do the keys of one group (`data-every-tap`).
 */
export function blockDoubleTaps(): void {
  let last: Tap | undefined
  const watch = (tap: Tap) => {
    if (tap !== last) return
    updateCurrentElement(tap)
    const now = performance.now()
    tap.isExpired = now - tap.at > maxWatchTime || (isReplaced(tap) && now - tap.visibleSince > minVisibleTime)
    if (!tap.isExpired) requestAnimationFrame(() => watch(tap))
  }
  const blockIfDoubleTap = (event: MouseEvent) => {
    // Presses of a key and clicks by the app itself come without a place.
    if (!event.isTrusted || !event.detail) return
    const { clientX: x, clientY: y, timeStamp: at } = event
    const target = controlAt(event.target as Element)
    const keyGroup = keyGroupAt(target)
    const isExempt =
      !last ||
      Math.hypot(x - last.x, y - last.y) >= distance ||
      isSame(last.target, target) ||
      isFieldOf(last.target, target) ||
      areOneGroup(last.keyGroup, keyGroup)
    if (last && !isExempt) {
      if (!last.isExpired) updateCurrentElement(last)
      if (at - last.at < time || (isReplaced(last) && at - last.visibleSince < minVisibleTime)) {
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
  // A finger that scrolls moves something else there by itself.
  addEventListener('pointercancel', () => (last = undefined), { capture: true })
}

/**
 * Whoever goes on to the next control leaves a field, and what that says or trims moves all that stands below while the finger is still
 * down. The browser then gives the tap to what holds both places: what was pressed takes it.
 */
export function redirectMovedTaps(): void {
  let pressed: MouseEvent | undefined
  addEventListener('mousedown', (event) => (pressed = event), { capture: true })
  const lead = (event: MouseEvent) => {
    if (!event.isTrusted || !event.detail || !pressed) return
    const control = controlAt(pressed.target as Element)
    const target = event.target as Element
    if (target === control || !target.contains(control) || control.matches(':disabled')) return
    // A finger that has moved drags.
    if (Math.hypot(event.clientX - pressed.clientX, event.clientY - pressed.clientY) >= 6) return
    event.preventDefault()
    event.stopImmediatePropagation()
    control.dispatchEvent(new MouseEvent('click', event))
  }
  addEventListener('click', lead, { capture: true })
}

/**
 * Vue passes over listeners that are younger than the event, by the phone's clock. Once a fast clock is set right, those of the
 * pages opened before would all be: what happens from then on carries the time that the clock would show now.
 */
export function fixEventTimes(): void {
  const offset = () => Date.now() - performance.now()
  let latest = offset()
  const stamp = (event: Event & { _vts?: number }) => {
    const setBack = latest - offset()
    if (setBack > 1000) event._vts = Date.now() + setBack
    else latest = Math.max(latest, offset())
  }
  for (const event of ['click', 'touchstart', 'pointerdown', 'keydown', 'input', 'change'])
    addEventListener(event, stamp, { capture: true })
}
