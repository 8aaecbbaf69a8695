import { watchEffect } from 'vue'
import { toast } from './notices'
import { pages } from './pages'
import { scrollParent } from './scroll-parent'

/** When the keyboard has taken its place, or a phone is unfolded, the field that is typed into stays in sight, also above a bar at the lower edge. */
export function keepFieldInSight(): void {
  addEventListener('click', ({ target }) => (tapped = (target as Element).closest('.form-row, .d-form-item') ?? (target as Element)), {
    capture: true,
  })
  // Two fingers that enlarge the page leave its width as it is.
  const widthNow = () => document.documentElement.clientWidth
  let before = { height: innerHeight, width: widthNow() }
  window.visualViewport?.addEventListener('resize', () => {
    const now = { height: window.visualViewport!.height, width: widthNow() }
    const field = document.activeElement
    // Unfolding is a leap. A window that is dragged wider grows little by little, and its user goes on reading.
    const isMoved = now.height < before.height - 100 || Math.abs(now.width - before.width) > 100
    if (isMoved && field?.matches('input, textarea, [contenteditable]')) field.scrollIntoView({ block: 'center' })
    before = now
  })
}

/** A page shrinks to the room above the keyboard, or keeps its size and is moved up so far that the field is seen. */
export function makeRoomForKeyboard(): void {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')!
  // An iPhone enlarges the page for each field with small letters, and leaves it so. Two fingers still enlarge it.
  if (navigator.vendor.startsWith('Apple')) viewport.content += ', maximum-scale=1'
  watchEffect(() => {
    const isMoved = pages.stack.at(-1)?.routeEntry.window.softinputMode === 'adjustPan'
    viewport.content = viewport.content.replace(/resizes-\w+/, isMoved ? 'resizes-visual' : 'resizes-content')
  })
}

/** What was tapped last, with its whole row. */
let tapped: Element | undefined

/** Scrolls the field that has opened the app's own keys above them, with room below the last one; the answer gives the room back. */
export function scrollAboveKeyboard(keys: Element): () => void {
  const edge = innerHeight - (keys as HTMLElement).offsetHeight
  if (!tapped || tapped.getBoundingClientRect().bottom <= edge) return () => {}
  const box = scrollParent(tapped)
  const { paddingBottom, scrollPaddingBottom } = box.style
  const room = `${box.getBoundingClientRect().bottom - edge}px`
  Object.assign(box.style, { paddingBottom: room, scrollPaddingBottom: room })
  // Also above a bar, which the room has moved up.
  tapped.scrollIntoView({ block: 'center' })
  return () => Object.assign(box.style, { paddingBottom, scrollPaddingBottom })
}

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement &&
  ['decimal', 'numeric'].includes(target.inputMode) &&
  target.autocomplete !== 'one-time-code' &&
  !target.readOnly

/**
 * Who taps a number and types means a new one: it is selected when its field opens, and entered with the enter key, which sends a form
 * where the field belongs to one. A second tap sets the caret, and so does the first one after the app was left meanwhile.
 */
export function selectNumbers(): void {
  let isOpening = false
  let left: EventTarget | null = null
  addEventListener('pointerdown', ({ target }) => (isOpening = target !== document.activeElement), { capture: true })
  addEventListener('focusout', ({ target }) => (left = target === document.activeElement ? target : null))
  addEventListener('focusin', ({ target }) => isNumberField(target) && target !== left && target.select())
  addEventListener('keydown', ({ key, target }) => key === 'Enter' && isNumberField(target) && !target.form && target.blur())
  // A tap sets the caret after the focus has come.
  addEventListener('click', ({ target }) => isOpening && isNumberField(target) && target.select(), { capture: true })
}

const hasLimit = (target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && target.maxLength >= 0

/** The browser cuts what is too long, also what keyboards paste or write down by themselves; the user should know. */
export function reportTruncatedInput(): void {
  const tell = (most: number) => toast(`最多输入${most}个字，超出的部分没有填入`)
  addEventListener('beforeinput', ({ target, data, isComposing }) => {
    if (!hasLimit(target) || !data || isComposing) return
    const { value, selectionStart, selectionEnd, maxLength } = target
    const length = value.length - (selectionEnd! - selectionStart!) + data.replaceAll('\r\n', '\n').length
    if (length > maxLength) tell(maxLength)
  })
  // What is dictated, or chosen from an input method, is cut only once it is complete; the field itself may then write it another way.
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
