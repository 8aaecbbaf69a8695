interface Scheduler {
  postTask(run: () => void, options: { priority: 'user-blocking' }): Promise<void>
}

/** WebKit has none. */
const { scheduler } = globalThis as { scheduler?: Scheduler }

/** Runs a function in the very next task, before timers that are already waiting. Without a scheduler, it runs after them. */
export function runNext(run: () => void): void {
  if (scheduler) void scheduler.postTask(run, { priority: 'user-blocking' })
  else setTimeout(run)
}
