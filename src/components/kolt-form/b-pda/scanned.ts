/** A code on its way into the form. */
export interface Scanned {
  text: string
  /** Typed for it, and not entered yet. */
  count: string
  /** 追加 as it stood at the scan. */
  appends: boolean
  /** In gifts: the moment of the scan or of its count, or when a scan has last written the count of this article. */
  since: number
  /** It stands in its place; only the count may be missing. */
  isEntered: boolean
}

/** The articles, with the numbers of their pieces. */
export function listed(codes: Scanned[]): string {
  const pieces = new Map<string, number>()
  for (const { text, count } of codes) {
    const line = count ? `${text}，数量${count}` : text
    pieces.set(line, (pieces.get(line) ?? 0) + 1)
  }
  return [...pieces].map(([line, number]) => (number > 1 ? `${line} × ${number}` : line)).join('\n')
}
