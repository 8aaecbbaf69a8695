export type Listener = (payload: any) => void

/** Named events. Only the function that `on` returns can remove the listener. */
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

/** One end of the connection between a page and its opener. Messages wait until the other end listens. */
export class PagePort {
  /** The last payload from the other end, by message name. */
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

  /** The other end listens. */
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

/** Events between pages. */
export const bus = new Events()
