export type Placement = 'top-start' | 'top-end' | 'bottom-start' | 'bottom-end'

type Box = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>

/** Where the menu stands beside its anchor, in px inside the page; any other placement has none. */
export function placeMenu(
  placement: string,
  anchor: Box,
  page: Pick<Box, 'top' | 'left'>,
): { top: string; left: string; transform: string } | undefined {
  const top = anchor.top - 8 - page.top
  const bottom = anchor.bottom - page.top
  const left = anchor.left - page.left
  const right = anchor.right - page.left
  const at = (y: number, x: number, transform: string) => ({ top: `${y}px`, left: `${x}px`, transform })
  switch (placement) {
    case 'top-start':
      return at(top, left, 'translateY(-100%)')
    case 'top-end':
      return at(top, right, 'translate(-100%, -100%)')
    case 'bottom-start':
      return at(bottom + 8, left, 'none')
    case 'bottom-end':
      return at(bottom + 4, right, 'translateX(-100%)')
    default:
      return undefined
  }
}
