const most = 6

/** What was chosen last with a new one, the newest first; a known one keeps its place. */
export const remembered = <T>(all: T[], one: T, isSame = (other: T) => other === one): T[] =>
  all.some(isSame) ? all : [one, ...all].slice(0, most)
