const longPressTime = 450
const slack = 10

/** Lifting the finger then clicks neither the pressed element nor what has opened above it. */
export function ignoreNextClick(): void {
  const swallow = (event: MouseEvent) => void (event.detail && event.stopPropagation())
  addEventListener('click', swallow, { capture: true })
  addEventListener('pointerdown', () => removeEventListener('click', swallow, { capture: true }), { capture: true, once: true })
}

/** Handlers for `v-bind`: call `run` at a long press, or when the device requests a context menu. */
export function onLongPress(run: (target: Element) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  let isHeld = false
  const end = () => clearTimeout(timer)
  const hold = ({ target }: Event) => {
    end()
    if (isHeld) return
    isHeld = true
    ignoreNextClick()
    run(target as Element)
  }
  return {
    onPointerdown(event: PointerEvent) {
      const { pointerType, clientX, clientY } = event
      isHeld = false
      start = { x: clientX, y: clientY }
      if (pointerType !== 'mouse') timer = setTimeout(hold, longPressTime, event)
    },
    onPointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > slack) end()
    },
    onPointerup: end,
    onPointercancel: end,
    onContextmenu(event: Event) {
      event.preventDefault()
      hold(event)
    },
  }
}
