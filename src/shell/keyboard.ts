import { watchEffect } from 'vue'
import { toast } from './notices'
import { pages } from './pages'
import { scrollParent } from './scroll-parent'

/** Scrolls the focused field into view, also above a bar at the bottom, when the keyboard has opened or a phone was unfolded. */
export function keepFieldInSight(): void {
  addEventListener('click', ({ target }) => (tappedRow = (target as Element).closest('.form-row, .d-form-item') ?? (target as Element)), {
    capture: true,
  })
  // Pinch zoom doesn't change this width.
  const getWidth = () => document.documentElement.clientWidth
  let previousSize = { height: innerHeight, width: getWidth() }
  window.visualViewport?.addEventListener('resize', () => {
    const now = { height: window.visualViewport!.height, width: getWidth() }
    const field = document.activeElement
    // Unfolding changes the width at once. A window that the user resizes changes gradually, and mustn't scroll.
    const isMoved = now.height < previousSize.height - 100 || Math.abs(now.width - previousSize.width) > 100
    if (isMoved && field?.matches('input, textarea, [contenteditable]')) field.scrollIntoView({ block: 'center' })
    previousSize = now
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
let tappedRow: Element | undefined

/**
 * Scrolls the field that has opened the app's own keyboard above it, with padding below the last field; the returned function removes the
 * padding.
 */
export function scrollAboveKeyboard(keys: Element): () => void {
  const keyboardTop = innerHeight - (keys as HTMLElement).offsetHeight
  if (!tappedRow || tappedRow.getBoundingClientRect().bottom <= keyboardTop) return () => {}
  const box = scrollParent(tappedRow)
  const { paddingBottom, scrollPaddingBottom } = box.style
  const padding = `${box.getBoundingClientRect().bottom - keyboardTop}px`
  Object.assign(box.style, { paddingBottom: padding, scrollPaddingBottom: padding })
  // Also above a bar at the bottom, which the padding has moved up.
  tappedRow.scrollIntoView({ block: 'center' })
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
  let isGainingFocus = false
  let blurredField: EventTarget | null = null
  addEventListener('pointerdown', ({ target }) => (isGainingFocus = target !== document.activeElement), { capture: true })
  addEventListener('focusout', ({ target }) => (blurredField = target === document.activeElement ? target : null))
  addEventListener('focusin', ({ target }) => isNumberField(target) && target !== blurredField && target.select())
  addEventListener('keydown', ({ key, target }) => key === 'Enter' && isNumberField(target) && !target.form && target.blur())
  // A tap sets the caret after the focus event.
  addEventListener('click', ({ target }) => isGainingFocus && isNumberField(target) && target.select(), { capture: true })
}

const hasLimit = (target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && target.maxLength >= 0

/** Shows a message when the browser cuts too long a text, even one that the keyboard has pasted or completed. */
export function reportTruncatedInput(): void {
  const showLimit = (limit: number) => toast(`最多输入${limit}个字，超出的部分没有填入`)
  addEventListener('beforeinput', ({ target, data, isComposing }) => {
    if (!hasLimit(target) || !data || isComposing) return
    const { value, selectionStart, selectionEnd, maxLength } = target
    const length = value.length - (selectionEnd! - selectionStart!) + data.replaceAll('\r\n', '\n').length
    if (length > maxLength) showLimit(maxLength)
  })
  // Text from dictation or an input method is cut only once it is complete. `capture`: the field itself may change it afterwards.
  addEventListener(
    'compositionend',
    ({ target, data }) => {
      if (!hasLimit(target)) return
      const { value, maxLength } = target
      if (value.length >= maxLength && !value.includes(data)) showLimit(maxLength)
    },
    { capture: true },
  )
}
