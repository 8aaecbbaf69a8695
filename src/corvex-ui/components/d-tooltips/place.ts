export type Gravity = 'left' | 'right' | 'top' | 'bottom'

interface Box {
  top: number
  left: number
  width: number
  height: number
}

const gap = 10
const margin = 8

/** Side and maximum width of the tooltip, in px: below the anchor if there is too little room beside it. */
export function findRoom(gravity: Gravity, anchor: Box, page: Box): { side: Gravity; width: number } {
  const before = anchor.left - page.left - gap - margin
  const after = page.width - before - anchor.width - 2 * (gap + margin)
  const width = gravity === 'left' ? before : gravity === 'right' ? after : page.width
  return width < 120 ? { side: 'bottom', width: 240 } : { side: gravity, width: Math.min(240, width) }
}

/**
 * Centres the tooltip beside its anchor, inside the page and below the status bar; the arrow still points at the anchor. If it is too high
 * for its side, above or below, the larger side is used.
 */
export function placeBubble(
  gravity: Gravity,
  anchor: Box,
  bubble: Box,
  page: Box,
  bar: number,
): { side: Gravity; top: number; left: number; arrow: number } {
  const [top, left] = [anchor.top - page.top, anchor.left - page.left]
  const middle = (start: number, size: number, own: number, whole: number) =>
    Math.max(margin, Math.min(start + (size - own) / 2, whole - own - margin))
  if (gravity === 'left' || gravity === 'right') {
    const y = middle(top, anchor.height, bubble.height, page.height)
    const x = gravity === 'left' ? left - bubble.width - gap : left + anchor.width + gap
    return { side: gravity, top: y, left: x, arrow: top + anchor.height / 2 - y }
  }
  const x = middle(left, anchor.width, bubble.width, page.width)
  const [above, below] = [top - bar, page.height - top - anchor.height]
  const fits = bubble.height + gap <= (gravity === 'top' ? above : below)
  const side = fits ? gravity : above > below ? 'top' : 'bottom'
  const y = side === 'top' ? top - bubble.height - gap : top + anchor.height + gap
  return { side, top: Math.max(bar, Math.min(y, page.height - bubble.height)), left: x, arrow: left + anchor.width / 2 - x }
}
