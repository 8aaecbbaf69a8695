export type Gravity = 'left' | 'right' | 'top' | 'bottom'

interface Box {
  top: number
  left: number
  width: number
  height: number
}

const gap = 10
const margin = 8

/** The side on which the bubble can stand, and how wide it may be there, in px: without room beside its anchor it goes below. */
export function findRoom(gravity: Gravity, anchor: Box, page: Box): { side: Gravity; width: number } {
  const before = anchor.left - page.left - gap - margin
  const after = page.width - before - anchor.width - 2 * (gap + margin)
  const width = gravity === 'left' ? before : gravity === 'right' ? after : page.width
  return width < 120 ? { side: 'bottom', width: 240 } : { side: gravity, width: Math.min(240, width) }
}

/**
 * Beside the middle of the anchor, but inside the page and below the phone's own bar; the arrow goes on pointing at the anchor.
 * Where a bubble is too high to stand above or below it, it goes where more room is.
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
