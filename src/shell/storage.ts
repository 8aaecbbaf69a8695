/** Key-value storage. Values are copies; an absent key gives `undefined`, a stored null gives `null`. A full or closed storage never throws. */
const keptIn = (place: () => Storage) => ({
  get<T = unknown>(key: string): T | null | undefined {
    try {
      const text = place().getItem(key)
      return text === null ? undefined : (JSON.parse(text) as T)
    } catch (failure) {
      console.error(`storage: "${key}" cannot be read`, failure)
      return undefined
    }
  },
  /** Tells whether the value was kept. */
  set(key: string, value: unknown): boolean {
    try {
      place().setItem(key, JSON.stringify(value ?? null))
      return true
    } catch (failure) {
      console.error(`storage: "${key}" cannot be written`, failure)
      return false
    }
  },
  keys(): string[] {
    try {
      return Object.keys(place())
    } catch {
      return []
    }
  },
  remove(key: string): void {
    try {
      place().removeItem(key)
    } catch {
      // a closed storage holds nothing
    }
  },
})

export const storage = keptIn(() => localStorage)
/** Lasts over a reload and ends with the browser's tab. */
export const tabStorage = keptIn(() => sessionStorage)

/** By these the app finds in a tab what was left there. */
const marks = ['tab', 'tabPage', 'linkedPage']

/**
 * A phone that has ended its browser brings a tab back with its entry of the history, but without its storage. No login gets there:
 * browsers keep it on the disk.
 */
export function saveTabState(): void {
  // Whatever has emptied the storage, what was noted counts.
  if (!tabStorage.keys().length) return
  const noted = marks.map((key) => [key, tabStorage.get(key)]).filter(([, value]) => value && !String(value).includes('JWT='))
  history.replaceState({ ...history.state, marks: Object.fromEntries(noted) }, '')
}

/** Tells whether the tab has come back so. */
export function restoreTabState(): boolean {
  const noted = (globalThis.history?.state as { marks?: object } | null)?.marks
  if (!noted || tabStorage.keys().length) return false
  for (const [key, value] of Object.entries(noted)) tabStorage.set(key, value)
  return true
}

/** A map that is kept as its entries; whatever else stands there is none of them. */
export function storedMap<Value>(key: string): Map<string, Value> {
  const kept = storage.get<[string, Value][]>(key)
  return new Map(Array.isArray(kept) ? kept.filter(Array.isArray) : [])
}

/** Tells what another tab of the browser has written. */
export function onWrittenElsewhere(key: string, listener: (value: unknown) => void): void {
  globalThis.addEventListener?.('storage', (event) => {
    if (event.storageArea === localStorage && event.key === key) listener(storage.get(key))
  })
}
