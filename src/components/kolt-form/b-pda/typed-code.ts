/** Fast keys that end with Enter are a code, which a terminal types wherever the caret is; slow ones are fingers. */
export class TypedCode {
  private text = ''
  private began = 0
  private latest = -Infinity
  private giveBack?: () => void

  /**
   * The code that ends with this key. `note` is asked before the first one what a code may spoil, and how that comes back; without an
   * answer all keys belong where they are typed.
   */
  press({ key, timeStamp }: KeyboardEvent, note: () => (() => void) | undefined): string {
    const { text, began, latest } = this
    if (key === 'Enter') {
      this.latest = -Infinity
      const isFast = timeStamp - began < 50 * text.length
      // No count is that long.
      const isCode = timeStamp - latest <= 100 && (text.length >= 8 || (text.length >= 3 && isFast))
      return this.giveBack && isCode ? text.trim() : ''
    }
    // Its trigger may be a key as well.
    if (key.length > 1) return ''
    if (timeStamp - latest > 100) Object.assign(this, { text: '', began: timeStamp, giveBack: note() })
    this.latest = timeStamp
    this.text += key
    return ''
  }
  /** What stood there before its first key comes back. */
  takeBack(): void {
    this.giveBack?.()
    this.latest = -Infinity
  }
  /** The beginning of this code is still being typed. */
  isTyping(code: string): boolean {
    return performance.now() - this.latest < 100 && code.startsWith(this.text)
  }
}
