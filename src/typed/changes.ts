/** What a person has changed of a form, as against what the form filled in by itself. */
export interface Changes {
  made(): boolean
  /** What stands there now was not typed, or is stored. */
  settle(): void
}

export function changesOf(read: () => unknown): Changes {
  const write = () => JSON.stringify(read())
  let settled = write()
  return {
    made: () => write() !== settled,
    settle: () => void (settled = write()),
  }
}
