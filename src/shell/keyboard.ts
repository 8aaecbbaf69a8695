import { watchEffect } from 'vue'
import { pages } from './pages'

/** When the keyboard has taken its place, the field that is typed into stays in sight, also above a bar at the lower edge. */
export function keepFieldInSight(): void {
  let before = innerHeight
  window.visualViewport?.addEventListener('resize', () => {
    const { height } = window.visualViewport!
    const field = document.activeElement
    if (height < before - 100 && field?.matches('input, textarea, [contenteditable]')) field.scrollIntoView({ block: 'center' })
    before = height
  })
}

/** A page shrinks to the room above the keyboard, or keeps its size and is moved up so far that the field is seen. */
export function makeRoomForKeyboard(): void {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')!
  watchEffect(() => {
    const isMoved = pages.stack.at(-1)?.row.window.softinputMode === 'adjustPan'
    viewport.content = viewport.content.replace(/resizes-\w+/, isMoved ? 'resizes-visual' : 'resizes-content')
  })
}
