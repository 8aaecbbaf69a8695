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

/** `v-pressed="hoverClass"`: the element has this class while it is pressed and 200 ms longer. "none" or nothing has no effect. */
export const pressed: Directive<HTMLElement, string | undefined> = (element, { value = '' }) => {
  const look = value === 'none' ? '' : value
  if (!looks.has(element)) {
    // Hardly any of the many icons needs the listeners.
    if (!look) return
    listen(element)
  }
  looks.set(element, look)
}
