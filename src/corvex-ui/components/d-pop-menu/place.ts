export type Placement = 'top-start' | 'top-end' | 'bottom-start' | 'bottom-end'

type Box = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>

export interface MenuPosition {
  placement: Placement
  /** In px, relative to the page. */
  top: number
  left: number
  maxHeight: number
  /** Position of the arrow inside the menu. */
  arrow: number
}

const gap = 8
/** Below the anchor, an end-aligned menu is closer. */
const gapBelow = { start: gap, end: 4 }

/**
 * Places the menu above or below its anchor, inside the page. If the wanted side is too small, the larger one is used. `undefined` for an
 * unknown placement.
 */
export function placeMenu(placement: string, anchor: Box, page: Box, menu: { width: number; height: number }): MenuPosition | undefined {
  const [, preferredSide, align] = /^(top|bottom)-(start|end)$/.exec(placement) ?? []
  if (!preferredSide) return undefined
  const availableHeight = { top: anchor.top - page.top - 2 * gap, bottom: page.bottom - anchor.bottom - 2 * gap }
  const other = preferredSide === 'top' ? 'bottom' : 'top'
  const side =
    menu.height > availableHeight[preferredSide as 'top'] && availableHeight[other] > availableHeight[preferredSide as 'top']
      ? other
      : (preferredSide as 'top' | 'bottom')
  const height = Math.min(menu.height, availableHeight[side])
  const clamp = (value: number, from: number, to: number) => Math.max(from, Math.min(value, to))

  const edge = (align === 'start' ? anchor.left : anchor.right) - page.left
  const left = clamp(align === 'start' ? edge : edge - menu.width, gap, page.right - page.left - gap - menu.width)
  return {
    placement: `${side}-${align}` as Placement,
    top: side === 'top' ? anchor.top - page.top - gap - height : anchor.bottom - page.top + gapBelow[align as 'start' | 'end'],
    left,
    maxHeight: availableHeight[side],
    arrow: clamp(edge - left + (align === 'start' ? 10 : -20), 10, menu.width - 20),
  }
}
