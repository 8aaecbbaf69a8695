import { watchEffect } from 'vue'
import { toast } from './notices'
import { pages } from './pages'
import { scrollParent } from './scroll-parent'

/** Scrolls the focused field into view, also above a bar at the bottom, when the keyboard has opened or a phone was unfolded. */
export function keepFieldInSight(): void {
  addEventListener('click', ({ target }) => (tapped = (target as Element).closest('.form-row, .d-form-item') ?? (target as Element)), {
    capture: true,
  })
  // Pinch zoom doesn't change this width.
  const widthNow = () => document.documentElement.clientWidth
  let before = { height: innerHeight, width: widthNow() }
  window.visualViewport?.addEventListener('resize', () => {
    const now = { height: window.visualViewport!.height, width: widthNow() }
    const field = document.activeElement
    // Unfolding changes the width at once. A window that the user resizes changes gradually, and mustn't scroll.
    const isMoved = now.height < before.height - 100 || Math.abs(now.width - before.width) > 100
    if (isMoved && field?.matches('input, textarea, [contenteditable]')) field.scrollIntoView({ block: 'center' })
    before = now
  })
}

/** Applies `softinputMode`: a page shrinks to the space above the keyboard, or keeps its size and moves up until the field is visible. */
export function makeRoomForKeyboard(): void {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')!
  // Otherwise, iPhones zoom in on fields with small text, and stay zoomed. Pinch zoom still works.
  if (navigator.vendor.startsWith('Apple')) viewport.content += ', maximum-scale=1'
  watchEffect(() => {
    const isMoved = pages.stack.at(-1)?.routeEntry.window.softinputMode === 'adjustPan'
    viewport.content = viewport.content.replace(/resizes-\w+/, isMoved ? 'resizes-visual' : 'resizes-content')
  })
}

/** The row of the last tap, or the tapped element. */
let tapped: Element | undefined

/**
 * Scrolls the field that has opened the app's own keyboard above it, with padding below the last field; the returned function removes the
 * padding.
 */
export function scrollAboveKeyboard(keys: Element): () => void {
  const edge = innerHeight - (keys as HTMLElement).offsetHeight
  if (!tapped || tapped.getBoundingClientRect().bottom <= edge) return () => {}
  const box = scrollParent(tapped)
  const { paddingBottom, scrollPaddingBottom } = box.style
  const room = `${box.getBoundingClientRect().bottom - edge}px`
  Object.assign(box.style, { paddingBottom: room, scrollPaddingBottom: room })
  // Also above a bar at the bottom, which the padding has moved up.
  tapped.scrollIntoView({ block: 'center' })
  return () => Object.assign(box.style, { paddingBottom, scrollPaddingBottom })
}

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement &&
  ['decimal', 'numeric'].includes(target.inputMode) &&
  target.autocomplete !== 'one-time-code' &&
  !target.readOnly

/**
 * Selects a number when its field gets the focus, so that typing replaces it. A second tap sets the caret, and so does the first one after
 * the app was left meanwhile. The enter key closes the field, or submits its form.
 */
export function selectNumbers(): void {
  let isOpening = false
  let left: EventTarget | null = null
  addEventListener('pointerdown', ({ target }) => (isOpening = target !== document.activeElement), { capture: true })
  addEventListener('focusout', ({ target }) => (left = target === document.activeElement ? target : null))
  addEventListener('focusin', ({ target }) => isNumberField(target) && target !== left && target.select())
  addEventListener('keydown', ({ key, target }) => key === 'Enter' && isNumberField(target) && !target.form && target.blur())
  // A tap sets the caret after the focus event.
  addEventListener('click', ({ target }) => isOpening && isNumberField(target) && target.select(), { capture: true })
}

const hasLimit = (target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && target.maxLength >= 0

/** Shows a message when the browser cuts too long a text, even one that the keyboard has pasted or completed. */
export function reportTruncatedInput(): void {
  const tell = (most: number) => toast(`最多输入${most}个字，超出的部分没有填入`)
  addEventListener('beforeinput', ({ target, data, isComposing }) => {
    if (!hasLimit(target) || !data || isComposing) return
    const { value, selectionStart, selectionEnd, maxLength } = target
    const length = value.length - (selectionEnd! - selectionStart!) + data.replaceAll('\r\n', '\n').length
    if (length > maxLength) tell(maxLength)
  })
  // Text from dictation or an input method is cut only once it is complete. `capture`: the field itself may change it afterwards.
  addEventListener(
    'compositionend',
    ({ target, data }) => {
      if (!hasLimit(target)) return
      const { value, maxLength } = target
      if (value.length >= maxLength && !value.includes(data)) tell(maxLength)
    },
    { capture: true },
  )
}
