const most = 6

/** The keywords with a new one, the newest first; a known one keeps its place. */
export const remembered = (texts: string[], text: string): string[] => (texts.includes(text) ? texts : [text, ...texts].slice(0, most))
