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
