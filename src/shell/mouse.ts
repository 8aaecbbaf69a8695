import { ignoreNextClick } from './long-press'

/** Vant components that only handle touches. */
const touchOnlyControls = '.van-swipe, .van-swipe-cell, .van-picker-column, .van-image-preview'
/** Pixels after which the mouse drags, and its release isn't a click. */
const dragThreshold = 6

/** Tab strips and picker wheels: elements that scroll without a scroll bar. */
function scrollsWithoutBar(box: Element): boolean {
  const isWide = box.scrollWidth > box.clientWidth
  const isHigh = box.scrollHeight > box.clientHeight
  if (!isWide && !isHigh) return false
  const { overflowX, overflowY, scrollbarWidth, scrollSnapType } = getComputedStyle(box)
  if (scrollbarWidth !== 'none') return false
  return (isWide && overflowX === 'auto') || (isHigh && overflowY === 'auto' && scrollSnapType !== 'none')
}

interface Drag {
  move(event: PointerEvent): void
  end(event: PointerEvent): void
}

function startScrollDrag(box: HTMLElement, { clientX, clientY }: PointerEvent): Drag {
  const { scrollLeft, scrollTop } = box
  const isPaged = getComputedStyle(box).scrollSnapType.startsWith('x')
  return {
    move(event) {
      box.style.scrollSnapType = 'none'
      box.scrollTo({ left: scrollLeft + clientX - event.clientX, top: scrollTop + clientY - event.clientY, behavior: 'instant' })
    },
    end(event) {
      const distance = clientX - event.clientX
      // The next page follows, as after a swipe.
      if (isPaged && Math.abs(distance) > 40) box.scrollLeft += (Math.sign(distance) * box.clientWidth) / 2
      box.style.scrollSnapType = ''
    },
  }
}

function startTouchDrag(target: Element, start: PointerEvent): Drag {
  const dispatchTouch = (type: string, { clientX, clientY }: PointerEvent) => {
    const finger = { identifier: 0, target, clientX, clientY }
    const touches = type === 'touchend' ? [] : [finger]
    const event = new Event(type, { bubbles: true, cancelable: true })
    target.dispatchEvent(Object.assign(event, { touches, targetTouches: touches, changedTouches: [finger] }))
  }
  dispatchTouch('touchstart', start)
  return { move: (event) => dispatchTouch('touchmove', event), end: (event) => dispatchTouch('touchend', event) }
}

function dragOf(event: PointerEvent): Drag | undefined {
  const target = event.target as HTMLElement
  if (event.pointerType !== 'mouse' || event.button || target.closest('input, textarea')) return
  for (let box: HTMLElement | null = target; box; box = box.parentElement) {
    if (box.matches(touchOnlyControls)) return startTouchDrag(target, event)
    if (scrollsWithoutBar(box)) return startScrollDrag(box, event)
  }
}

/** Lets a mouse drag what a finger can, where nothing else would move it. */
export function dragByMouse(): void {
  let drag: Drag | undefined
  addEventListener('pointerdown', (start) => {
    drag = dragOf(start)
    if (!drag) return
    const { move, end } = drag
    let hasMoved = false
    const onMove = (event: PointerEvent) => {
      // The button was released outside of the window.
      if (!event.buttons) return stop(event)
      hasMoved ||= Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) >= dragThreshold
      if (hasMoved) move(event)
    }
    const stop = (event: PointerEvent) => {
      drag = undefined
      removeEventListener('pointermove', onMove)
      removeEventListener('pointerup', stop)
      if (hasMoved) ignoreNextClick()
      end(event)
    }
    addEventListener('pointermove', onMove)
    addEventListener('pointerup', stop)
  })
  // Otherwise the browser would drag the picture or select the text.
  for (const type of ['dragstart', 'selectstart']) addEventListener(type, (event) => drag && event.preventDefault())
}
