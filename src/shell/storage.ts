/**
 * Key-value storage. Values are copies; an absent key gives `undefined`, a stored null gives `null`. A full or blocked storage never
 * throws.
 */
const createStorage = (place: () => Storage) => ({
  get<T = unknown>(key: string): T | null | undefined {
    try {
      const text = place().getItem(key)
      return text === null ? undefined : (JSON.parse(text) as T)
    } catch (failure) {
      console.error(`storage: "${key}" cannot be read`, failure)
      return undefined
    }
  },
  /** Returns whether the value was saved. */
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
      // A blocked storage contains nothing.
    }
  },
})

export const storage = createStorage(() => localStorage)
/** Survives a reload, and ends with the browser tab. */
export const tabStorage = createStorage(() => sessionStorage)

/** The keys by which the app restores a tab. */
const tabStateKeys = ['tab', 'tabPage', 'linkedPage']

/**
 * A phone that has closed its browser restores a tab's history entry, but not its storage: so the entry gets these keys too. Values with a
 * login are left out, because browsers write the history to the disk.
 */
export function saveTabState(): void {
  // If the storage was emptied, the earlier entry remains valid.
  if (!tabStorage.keys().length) return
  const entries = tabStateKeys.map((key) => [key, tabStorage.get(key)]).filter(([, value]) => value && !String(value).includes('JWT='))
  history.replaceState({ ...history.state, marks: Object.fromEntries(entries) }, '')
}

/** Returns whether it has restored the tab from the history entry. */
export function restoreTabState(): boolean {
  const savedState = (globalThis.history?.state as { marks?: object } | null)?.marks
  if (!savedState || tabStorage.keys().length) return false
  for (const [key, value] of Object.entries(savedState)) tabStorage.set(key, value)
  return true
}

/** A map that is stored as its entries; ignores any other value. */
export function storedMap<Value>(key: string): Map<string, Value> {
  const entries = storage.get<[string, Value][]>(key)
  return new Map(Array.isArray(entries) ? entries.filter(Array.isArray) : [])
}

/** Calls `listener` when another browser tab writes the key. */
export function onWrittenElsewhere(key: string, listener: (value: unknown) => void): void {
  globalThis.addEventListener?.('storage', (event) => {
    if (event.storageArea === localStorage && event.key === key) listener(storage.get(key))
  })
}
