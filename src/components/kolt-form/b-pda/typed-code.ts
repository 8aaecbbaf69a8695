/** Recognises codes that a terminal types into the focused field: fast keys that end with Enter. */
export class TypedCode {
  private text = ''
  private began = 0
  private latest = -Infinity
  private giveBack?: () => void

  /**
   * Returns the code that ends with this key. `note` is called before the first key, and returns a function that restores what the keys
   * change; without one, the keys belong to the focused field.
   */
  press({ key, timeStamp }: KeyboardEvent, note: () => (() => void) | undefined): string {
    const { text, began, latest } = this
    if (key === 'Enter') {
      this.latest = -Infinity
      const isFast = timeStamp - began < 50 * text.length
      // Counts have fewer than 8 digits.
      const isCode = timeStamp - latest <= 100 && (text.length >= 8 || (text.length >= 3 && isFast))
      return this.giveBack && isCode ? text.trim() : ''
    }
    // Ignores other keys: the terminal's trigger may send one.
    if (key.length > 1) return ''
    if (timeStamp - latest > 100) Object.assign(this, { text: '', began: timeStamp, giveBack: note() })
    this.latest = timeStamp
    this.text += key
    return ''
  }
  /** Restores the values from before the first key. */
  takeBack(): void {
    this.giveBack?.()
    this.latest = -Infinity
  }
  /** Whether the beginning of this code is being typed. */
  isTyping(code: string): boolean {
    return performance.now() - this.latest < 100 && code.startsWith(this.text)
  }
}
