/** Runs at most `count` tasks at a time; the others wait. */
export function atMost(count: number): <T>(task: () => Promise<T>) => Promise<T> {
  const queue: (() => void)[] = []
  let freeSlots = count
  return async (task) => {
    if (freeSlots) freeSlots--
    else await new Promise<void>((resolve) => queue.push(resolve))
    try {
      return await task()
    } finally {
      const next = queue.shift()
      if (next) next()
      else freeSlots++
    }
  }
}
