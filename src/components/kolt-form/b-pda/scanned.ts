/** A code that isn't completely entered yet. */
export interface Scanned {
  text: string
  /** The typed count, unless it has been entered. */
  count: string
  /** The state of the switch 追加 at the scan. */
  appends: boolean
  /** `InputLog.logicalTime` at the scan, when its count was typed, or when a scan last wrote the count of this article. */
  since: number
  /** The code is in its field; only the count may be missing. */
  isEntered: boolean
  /** Nothing was scanned: the user has typed the count of the displayed code. */
  isCount: boolean
}

/** A tap on 上一个 or 下一个 that hasn't taken effect yet, because the codes before it aren't entered. */
export interface FieldStep {
  direction: 'pre' | 'next'
  /** The fields before and after the tap. */
  from: string
  to: string
}

export const isStep = (it: Scanned | FieldStep): it is FieldStep => 'to' in it

/** The codes for a message, with the number of repeated ones. */
export function joinCodes(codes: Scanned[]): string {
  const pieces = new Map<string, number>()
  for (const { text, count } of codes) {
    const line = count ? `${text}，数量${count}` : text
    pieces.set(line, (pieces.get(line) ?? 0) + 1)
  }
  return [...pieces].map(([line, number]) => (number > 1 ? `${line} × ${number}` : line)).join('\n')
}
