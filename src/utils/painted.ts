/** Resolves after the next paint. A hidden app isn't painted, so that it resolves at once. */
export const nextPaint = (): Promise<void> =>
  new Promise((done) => (document.hidden ? setTimeout(done) : requestAnimationFrame(() => setTimeout(done))))
