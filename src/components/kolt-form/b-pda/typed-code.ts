/** Recognises codes that a terminal types into the focused field: fast keys that end with Enter. */
export class TypedCode {
  private text = ''
  private startedAt = 0
  private lastKeyAt = -Infinity
  private restoreValues?: () => void

  /**
   * Returns the code that ends with this key. `note` is called before the first key, and returns a function that restores what the keys
   * change; without one, the keys belong to the focused field.
   */
  press({ key, timeStamp }: KeyboardEvent, note: () => (() => void) | undefined): string {
    const { text, startedAt, lastKeyAt } = this
    if (key === 'Enter') {
      this.lastKeyAt = -Infinity
      const isFast = timeStamp - startedAt < 50 * text.length
      // Counts have fewer than 8 digits.
      const isCode = timeStamp - lastKeyAt <= 100 && (text.length >= 8 || (text.length >= 3 && isFast))
      return this.restoreValues && isCode ? text.trim() : ''
    }
    // Ignores other keys: the terminal's trigger may send one.
    if (key.length > 1) return ''
    if (timeStamp - lastKeyAt > 100) Object.assign(this, { text: '', startedAt: timeStamp, restoreValues: note() })
    this.lastKeyAt = timeStamp
    this.text += key
    return ''
  }
  /** Restores the values from before the first key. */
  undoKeys(): void {
    this.restoreValues?.()
    this.lastKeyAt = -Infinity
  }
  /** Whether the beginning of this code is being typed. */
  isTyping(code: string): boolean {
    return performance.now() - this.lastKeyAt < 100 && code.startsWith(this.text)
  }
}
