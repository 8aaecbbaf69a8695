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
  private listeners = new Events()
  private undelivered = new Map<string, unknown[]>()
  private otherEnd!: PagePort

  static pair(): [PagePort, PagePort] {
    const [a, b] = [new PagePort(), new PagePort()]
    a.otherEnd = b
    b.otherEnd = a
    return [a, b]
  }

  /** Somebody listens at the other end. */
  get hasListener(): boolean {
    return this.otherEnd.listeners.hasListeners
  }

  on(name: string, listener: Listener): () => void {
    const stop = this.listeners.on(name, listener)
    const waiting = this.undelivered.get(name) ?? []
    this.undelivered.delete(name)
    waiting.forEach((payload) => listener(payload))
    return stop
  }

  emit(name: string, payload?: unknown): void {
    const { listeners, received, undelivered } = this.otherEnd
    received.set(name, payload)
    if (!listeners.emit(name, payload)) undelivered.set(name, [...(undelivered.get(name) ?? []), payload])
  }
}

/** What crosses pages. */
export const bus = new Events()
