import type { Directive } from 'vue'

/** For `keydown`: the keys that press a button do so here. */
export function tap(event: KeyboardEvent) {
  if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return
  event.preventDefault()
  ;(event.currentTarget as HTMLElement).click()
}

/** `v-tappable`: what is no button and yet can be tapped is one for the keyboard and the screen reader. `false` leaves it as it is. */
export const tappable: Directive<HTMLElement, boolean | undefined> = (element, { value = true }) => {
  if (!value) return
  element.tabIndex = 0
  if (!element.hasAttribute('role')) element.setAttribute('role', 'button')
  element.addEventListener('keydown', tap)
}
