const patience = 450
const slack = 10

/** Lifting the finger must hit nothing, neither what was held nor what has opened over it. */
function ignoreLifting(): void {
  const swallow = (event: MouseEvent) => void (event.detail && event.stopPropagation())
  addEventListener('click', swallow, { capture: true })
  addEventListener('pointerdown', () => removeEventListener('click', swallow, { capture: true }), { capture: true, once: true })
}

/** Handlers for `v-bind`: `run` is called when a finger stays on the element, or when the device asks for its menu there. */
export function held(run: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  let isHeld = false
  const end = () => clearTimeout(timer)
  const hold = () => {
    end()
    if (isHeld) return
    isHeld = true
    ignoreLifting()
    run()
  }
  return {
    onPointerdown({ pointerType, clientX, clientY }: PointerEvent) {
      isHeld = false
      start = { x: clientX, y: clientY }
      if (pointerType !== 'mouse') timer = setTimeout(hold, patience)
    },
    onPointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > slack) end()
    },
    onPointerup: end,
    onPointercancel: end,
    onContextmenu(event: Event) {
      event.preventDefault()
      hold()
    },
  }
}
