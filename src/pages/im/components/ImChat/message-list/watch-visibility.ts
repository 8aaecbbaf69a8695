type VisibilityListener = (isNear: boolean, height: number) => void

const listeners = new WeakMap<Element, VisibilityListener>()
const observers = new WeakMap<Element, IntersectionObserver>()

/** Reports when an element comes within 1200 px of the visible part of its list, or leaves it. */
export function watchVisibility(element: HTMLElement, listener: VisibilityListener): () => void {
  const root = element.closest('.scroller')!
  const observer =
    observers.get(root) ??
    new IntersectionObserver(
      (entries) => {
        // A covered page isn't rendered: its elements have no height.
        if (root.closest('.covered')) return
        entries.forEach((it) => listeners.get(it.target)?.(it.isIntersecting, it.boundingClientRect.height))
      },
      { root, rootMargin: '1200px 0px' },
    )
  observers.set(root, observer)
  listeners.set(element, listener)
  observer.observe(element)
  return () => observer.unobserve(element)
}
