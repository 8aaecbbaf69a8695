/** The element that scrolls `element` into view. */
export function scrollParent(element: Element): HTMLElement {
  if (/auto|scroll/.test(getComputedStyle(element).overflowY)) return element as HTMLElement
  return element.parentElement ? scrollParent(element.parentElement) : document.documentElement
}
