/** Resolves after the next paint; in a hidden app, which isn't painted, at once. */
export const nextPaint = (): Promise<void> =>
  new Promise((done) => (document.hidden ? setTimeout(done) : requestAnimationFrame(() => setTimeout(done))))
