/** What scrolls when an element has to be seen. */
export function scrollParent(element: Element): HTMLElement {
  if (/auto|scroll/.test(getComputedStyle(element).overflowY)) return element as HTMLElement
  return element.parentElement ? scrollParent(element.parentElement) : document.documentElement
}
