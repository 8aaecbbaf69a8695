export type Listener = (payload: any) => void

/** Named messages. `on` returns the way to stop listening; nobody can take away a listener of somebody else. */
export class Events {
  private listeners = new Map<string, Set<Listener>>()

  on(name: string, listener: Listener): () => void {
    const all = this.listeners.get(name) ?? new Set()
    this.listeners.set(name, all.add(listener))
    return () => all.delete(listener)
  }

  emit(name: string, payload?: unknown): boolean {
    const all = [...(this.listeners.get(name) ?? [])]
    all.forEach((listener) => listener(payload))
    return all.length > 0
  }

  get hasListeners(): boolean {
    return [...this.listeners.values()].some(({ size }) => size > 0)
  }
}

/** One end of the line between a page and the page that opened it. What is said before the other end listens waits for it. */
export class PagePort {
  /** What the other end has said last, by the names of the messages. */
  readonly received = new Map<string, unknown>()
  private heard = new Events()
  private waiting = new Map<string, unknown[]>()
  private other!: PagePort

  static pair(): [PagePort, PagePort] {
    const [a, b] = [new PagePort(), new PagePort()]
    a.other = b
    b.other = a
    return [a, b]
  }

  /** Somebody listens at the other end. */
  get hasListener(): boolean {
    return this.other.heard.hasListeners
  }

  on(name: string, listener: Listener): () => void {
    const stop = this.heard.on(name, listener)
    const waiting = this.waiting.get(name) ?? []
    this.waiting.delete(name)
    waiting.forEach((payload) => listener(payload))
    return stop
  }

  emit(name: string, payload?: unknown): void {
    const { heard, received, waiting } = this.other
    received.set(name, payload)
    if (!heard.emit(name, payload)) waiting.set(name, [...(waiting.get(name) ?? []), payload])
  }
}

/** What crosses pages. */
export const bus = new Events()
