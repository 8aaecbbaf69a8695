/** The code that a terminal has read last. Some type it and tell it as well, and may end twice what they type. */
export class LastCode {
  private text = ''
  private isTyped = false
  private at = -Infinity

  take(text: string, isTyped: boolean): void {
    Object.assign(this, { text, isTyped, at: performance.now() })
  }
  /** It comes the other way, too; perhaps only the rest of it. */
  comesAgain(text: string, isTyped: boolean): boolean {
    const comesAgain = this.isTyped !== isTyped && this.text.endsWith(text) && performance.now() - this.at < 1000
    if (comesAgain) this.at = performance.now()
    return comesAgain
  }
  /** `moment`: when the key was pressed, which a busy phone hears of late. */
  isJustOver(moment: number): boolean {
    return moment - this.at < 200
  }
}
