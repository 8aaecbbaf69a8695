interface Scheduler {
  postTask(run: () => unknown, options: { priority: 'user-blocking' }): Promise<void>
}

/** WebKit has none. */
const { scheduler } = globalThis as { scheduler?: Scheduler }

/** Runs a function before timers that are already waiting; only a frame may come first. Without a scheduler, it runs after the timers. */
export function runNext(run: () => unknown): void {
  if (scheduler) void scheduler.postTask(run, { priority: 'user-blocking' })
  else setTimeout(run)
}
