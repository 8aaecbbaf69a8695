import type { Directive } from 'vue'

const looks = new WeakMap<HTMLElement, string>()

function listen(element: HTMLElement) {
  let shown: string[] = []
  element.addEventListener('pointerdown', () => {
    shown = looks.get(element)!.split(/\s+/).filter(Boolean)
    element.classList.add(...shown)
  })
  for (const end of ['pointerup', 'pointercancel', 'pointerleave'])
    element.addEventListener(end, () => {
      const ended = shown
      shown = []
      setTimeout(() => element.classList.remove(...ended), 200)
    })
}

/** `v-pressed="hoverClass"`: the element carries the class while a finger is on it and a moment longer. "none" or nothing leaves it as it is. */
export const pressed: Directive<HTMLElement, string | undefined> = (element, { value = '' }) => {
  const look = value === 'none' ? '' : value
  if (!looks.has(element)) {
    // Of the many icons hardly one asks for it.
    if (!look) return
    listen(element)
  }
  looks.set(element, look)
}
