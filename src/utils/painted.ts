/** Resolves once the user sees what stands now; a hidden app draws nothing and goes on. */
export const nextPaint = (): Promise<void> =>
  new Promise((done) => (document.hidden ? setTimeout(done) : requestAnimationFrame(() => setTimeout(done))))
