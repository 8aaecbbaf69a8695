import type { ObjectDirective } from 'vue'

type Pressable = HTMLElement & { hoverClass?: string }

/** `v-pressed="hoverClass"`: the element carries the class while a finger is on it and a moment longer. "none" or nothing leaves it as it is. */
export const pressed: ObjectDirective<Pressable, string | undefined> = {
  mounted(element, { value }) {
    element.hoverClass = value
    let shown: string[] = []
    element.addEventListener('pointerdown', () => {
      shown = element.hoverClass && element.hoverClass !== 'none' ? element.hoverClass.split(/\s+/).filter(Boolean) : []
      element.classList.add(...shown)
    })
    for (const end of ['pointerup', 'pointercancel', 'pointerleave'])
      element.addEventListener(end, () => {
        const ended = shown
        shown = []
        setTimeout(() => element.classList.remove(...ended), 200)
      })
  },
  updated(element, { value }) {
    element.hoverClass = value
  },
}
