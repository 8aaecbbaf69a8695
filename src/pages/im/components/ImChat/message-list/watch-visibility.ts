type VisibilityListener = (isNear: boolean, height: number) => void

const listeners = new WeakMap<Element, VisibilityListener>()
const observers = new WeakMap<Element, IntersectionObserver>()

/** Tells when an element comes within some screens of what is seen in its list, and when it goes. */
export function watchVisibility(element: HTMLElement, listener: VisibilityListener): () => void {
  const root = element.closest('.scroller')!
  const observer =
    observers.get(root) ??
    new IntersectionObserver(
      (entries) => {
        // Below another page nothing has its height.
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
