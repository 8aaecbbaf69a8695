import type { Directive } from 'vue'

/** For `keydown`: Enter and Space click the element, as with a button. */
export function tap(event: KeyboardEvent) {
  if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return
  event.preventDefault()
  ;(event.currentTarget as HTMLElement).click()
}

/** `v-tappable`: makes an element a button for keyboards and screen readers. `false` has no effect. */
export const tappable: Directive<HTMLElement, boolean | undefined> = (element, { value = true }) => {
  if (!value) return
  element.tabIndex = 0
  if (!element.hasAttribute('role')) element.setAttribute('role', 'button')
  element.addEventListener('keydown', tap)
}
