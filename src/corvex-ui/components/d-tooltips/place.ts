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
  const spaceBefore = anchor.left - page.left - gap - margin
  const spaceAfter = page.width - spaceBefore - anchor.width - 2 * (gap + margin)
  const width = gravity === 'left' ? spaceBefore : gravity === 'right' ? spaceAfter : page.width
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
  statusBarHeight: number,
): { side: Gravity; top: number; left: number; arrow: number } {
  const [top, left] = [anchor.top - page.top, anchor.left - page.left]
  const centre = (start: number, size: number, bubbleSize: number, pageSize: number) =>
    Math.max(margin, Math.min(start + (size - bubbleSize) / 2, pageSize - bubbleSize - margin))
  if (gravity === 'left' || gravity === 'right') {
    const y = centre(top, anchor.height, bubble.height, page.height)
    const x = gravity === 'left' ? left - bubble.width - gap : left + anchor.width + gap
    return { side: gravity, top: y, left: x, arrow: top + anchor.height / 2 - y }
  }
  const x = centre(left, anchor.width, bubble.width, page.width)
  const [spaceAbove, spaceBelow] = [top - statusBarHeight, page.height - top - anchor.height]
  const fits = bubble.height + gap <= (gravity === 'top' ? spaceAbove : spaceBelow)
  const side = fits ? gravity : spaceAbove > spaceBelow ? 'top' : 'bottom'
  const y = side === 'top' ? top - bubble.height - gap : top + anchor.height + gap
  return { side, top: Math.max(statusBarHeight, Math.min(y, page.height - bubble.height)), left: x, arrow: left + anchor.width / 2 - x }
}
