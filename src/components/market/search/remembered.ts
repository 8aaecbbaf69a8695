const maxEntries = 6

/** Adds an entry to a history, the newest first; a known entry keeps its position. */
export const addToHistory = <T>(all: T[], one: T, isSame = (other: T) => other === one): T[] =>
  all.some(isSame) ? all : [one, ...all].slice(0, maxEntries)
