import type { Directive } from 'vue'

const pressedClasses = new WeakMap<HTMLElement, string>()

function addListeners(element: HTMLElement) {
  let activeClasses: string[] = []
  element.addEventListener('pointerdown', () => {
    activeClasses = pressedClasses.get(element)!.split(/\s+/).filter(Boolean)
    element.classList.add(...activeClasses)
  })
  for (const end of ['pointerup', 'pointercancel', 'pointerleave'])
    element.addEventListener(end, () => {
      const removedClasses = activeClasses
      activeClasses = []
      setTimeout(() => element.classList.remove(...removedClasses), 200)
    })
}

/** `v-pressed="hoverClass"`: the element has this class while it is pressed and 200 ms longer. "none" or nothing has no effect. */
export const pressed: Directive<HTMLElement, string | undefined> = (element, { value = '' }) => {
  const classes = value === 'none' ? '' : value
  if (!pressedClasses.has(element)) {
    // Hardly any of the many icons needs the listeners.
    if (!classes) return
    addListeners(element)
  }
  pressedClasses.set(element, classes)
}
