const longPressTime = 450
const maxMovement = 10

/** Lifting the finger then clicks neither the pressed element nor what has opened above it. */
export function ignoreNextClick(): void {
  const blockClick = (event: MouseEvent) => void (event.detail && event.stopPropagation())
  addEventListener('click', blockClick, { capture: true })
  addEventListener('pointerdown', () => removeEventListener('click', blockClick, { capture: true }), { capture: true, once: true })
}

/** Handlers for `v-bind`: call `run` at a long press, or when the device requests a context menu. */
export function onLongPress(run: (target: Element) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  let isTriggered = false
  const end = () => clearTimeout(timer)
  const trigger = ({ target }: Event) => {
    end()
    if (isTriggered) return
    isTriggered = true
    ignoreNextClick()
    run(target as Element)
  }
  return {
    onPointerdown(event: PointerEvent) {
      const { pointerType, clientX, clientY } = event
      isTriggered = false
      start = { x: clientX, y: clientY }
      if (pointerType !== 'mouse') timer = setTimeout(trigger, longPressTime, event)
    },
    onPointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > maxMovement) end()
    },
    onPointerup: end,
    onPointercancel: end,
    onContextmenu(event: Event) {
      event.preventDefault()
      trigger(event)
    },
  }
}
