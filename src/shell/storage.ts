/** Key-value storage. Values are copies; an absent key gives `undefined`, a stored null gives `null`. A full or closed storage never throws. */
export const storage = {
  get<T = unknown>(key: string): T | null | undefined {
    try {
      const text = localStorage.getItem(key)
      return text === null ? undefined : (JSON.parse(text) as T)
    } catch (failure) {
      console.error(`storage: "${key}" cannot be read`, failure)
      return undefined
    }
  },
  /** Tells whether the value was kept. */
  set(key: string, value: unknown): boolean {
    try {
      localStorage.setItem(key, JSON.stringify(value ?? null))
      return true
    } catch (failure) {
      console.error(`storage: "${key}" cannot be written`, failure)
      return false
    }
  },
  remove(key: string): void {
    try {
      localStorage.removeItem(key)
    } catch {
      // a closed storage holds nothing
    }
  },
}
