/** The latest scanned code. Some terminals both type a code and report it by an event, and may press Enter twice. */
export class LastCode {
  private text = ''
  private isTyped = false
  private receivedAt = -Infinity

  remember(text: string, isTyped: boolean): void {
    Object.assign(this, { text, isTyped, receivedAt: performance.now() })
  }
  /** Whether the code, or just its end, also arrives the other way. */
  isDuplicate(text: string, isTyped: boolean): boolean {
    const comesAgain = this.isTyped !== isTyped && this.text.endsWith(text) && performance.now() - this.receivedAt < 1000
    if (comesAgain) this.receivedAt = performance.now()
    return comesAgain
  }
  /** Whether this Enter belongs to the code. `moment`: when the key was pressed, because a busy phone handles it late. */
  isRepeatedEnter(moment: number): boolean {
    return moment - this.receivedAt < 200
  }
}
