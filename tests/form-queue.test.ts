/*
 * Checks when a `FormQueue` sends the computations and quotes of a form, and what it does with
 * failed ones. The queue gets callbacks that write one line to a log for each request and each
 * change of the busy state, so a test compares the order of events as plain text. Time is faked:
 * tasks are added, the clock is moved on, and then the log is read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FormQueue, type AutoQuoteTask, type ComputeTask, type OpenTasks } from '../src/components/kolt-form/queue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * A row implies the sub-form `s`; without a row, `subformId` stays undefined as for a field of the
 * main form.
 */
const task = (un: string, row?: string): ComputeTask => ({ un, row, subformId: row && 's', since: 0, round: 0 })
const quote = (triggerUn: string, row?: string): AutoQuoteTask => ({ functionId: 'q', triggerUn, row, since: 0, round: 0 })

function queueOf(answers: { compute?: () => Promise<void>; isHeld?: () => boolean } = {}) {
  const log: string[] = []
  const queue = new FormQueue({
    compute: async (tasks) => {
      // Logged before the answer is awaited, so that failed requests show up too.
      log.push(`compute ${tasks.map(({ un, row = '' }) => un + row).join()}`)
      await answers.compute?.()
    },
    autoQuote: async (tasks) => void log.push(`quote ${tasks.map(({ triggerUn, row = '' }) => triggerUn + row).join()}`),
    quoteMissed: ({ triggerUn }) => log.push(`missed ${triggerUn}`),
    uncomputed: () => {},
    isHeld: answers.isHeld ?? (() => false),
    busy: (busy) => log.push(busy ? 'busy' : 'idle'),
  })
  return { queue, log }
}

test('quotes go first, changes of a moment go together', async () => {
  const { queue, log } = queueOf()
  queue.addComputed(task('price'))
  queue.addComputed(task('s.count', 'r1'))
  queue.addQuote(quote('s.code', 'r1'))
  queue.addQuote(quote('name'))
  queue.addQuote(quote('s.code', 'r3'))
  queue.addComputed(task('s.count', 'r3'))
  queue.addComputed(task('price'))
  await vi.advanceTimersByTimeAsync(299)
  expect(log).toEqual([])
  await vi.advanceTimersByTimeAsync(601)
  // Rows `r1` and `r3` of `s.code` share a request, while `name` needs its own. The second `price`
  // adds nothing to the computation. `idle` comes once, after the last request, although `busy` is
  // repeated before each.
  expect(log).toEqual(['busy', 'quote s.coder1,s.coder3', 'busy', 'quote name', 'busy', 'compute price,s.countr1,s.countr3', 'idle'])
  await vi.advanceTimersByTimeAsync(5000)
  expect(log).toHaveLength(7)
})

test('nothing starts while a map is locating', async () => {
  let held = true
  const { queue, log } = queueOf({ isHeld: () => held })
  queue.addComputed(task('price'))
  await vi.advanceTimersByTimeAsync(2000)
  expect(log).toEqual([])
  held = false
  // No task is added after the release, so the queue has to notice by itself that it may start.
  await vi.advanceTimersByTimeAsync(300)
  expect(log).toContain('compute price')
})

test('a save waits for computations and does not take an old total for a new one', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  // With 1, the first call throws and the second succeeds, hence two log lines below.
  let failures = 1
  const { queue, log } = queueOf({
    compute: async () => {
      if (failures-- > 0) throw new Error('502')
    },
  })
  queue.addComputed(task('price'))
  // Not awaited yet: the timers are faked, so the promise can't settle before the clock is moved.
  const settled = queue.settle()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await settled).toEqual([])
  expect(log.filter((line) => line === 'compute price')).toHaveLength(2)

  // More failures than `settle` makes attempts. It then resolves with the open task instead of
  // rejecting, and the caller can tell that the total is old.
  failures = 9
  queue.addComputed(task('price'))
  const failed = queue.settle()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await failed).toEqual([task('price')])
})

test('a computation without an answer goes with the next one, or once the connection is back', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  let isOffline = true
  const { queue, log } = queueOf({
    compute: async () => {
      if (isOffline) throw new Error('offline')
    },
  })
  const sent = async () => {
    await vi.advanceTimersByTimeAsync(1000)
    // `splice(0)` empties the log, so each call returns just the requests since the previous one.
    return log.splice(0).filter((line) => line.startsWith('compute'))
  }
  queue.addComputed(task('s.count', 'r1'))
  expect(await sent()).toEqual(['compute s.countr1'])
  queue.addComputed(task('s.count', 'r2'))
  expect(await sent()).toEqual(['compute s.countr2,s.countr1'])
  isOffline = false
  queue.retry()
  // `retry` sends both open tasks in one request. Once answered they are forgotten, as the lone
  // `price` shows afterwards.
  expect(await sent()).toEqual(['compute s.countr2,s.countr1'])
  queue.addComputed(task('price'))
  expect(await sent()).toEqual(['compute price'])
})

test('a form that is left while one request runs and another waits takes its veil along', async () => {
  const { queue, log } = queueOf({ compute: () => new Promise((done) => setTimeout(done, 1000)) })
  queue.addComputed(task('price'))
  await vi.advanceTimersByTimeAsync(300)
  queue.addQuote(quote('name'))
  queue.close()
  // `idle` is logged by `close` itself, while the computation still runs. Its late end must not
  // log a second one, and the waiting quote is never sent.
  expect(log).toEqual(['busy', 'compute price', 'idle'])
  await vi.advanceTimersByTimeAsync(5000)
  expect(log).toHaveLength(3)
})

test('what an older app has kept is one task for each row, with its own moment', () => {
  const { queue } = queueOf()
  // In the kept format one task has a list of rows. `since` is a number, a map by row id with ''
  // for the main form, or absent, and `round` can be absent too.
  const kept = {
    quotes: [
      { functionId: 'q', triggerUn: 's.code', subformId: 's', rows: ['r1', 'r2'], since: { r1: 3, r2: 5 }, round: 1 },
      { functionId: 'q', triggerUn: 'name', rows: [], since: { '': 4 } },
    ],
    computations: [
      { un: 's.count', subformId: 's', rows: ['r1', 'r2'], rowsDeleted: false, since: 2 },
      { un: 's', rows: [], rowsDeleted: true },
    ],
  }
  queue.takeOver(kept as unknown as OpenTasks)
  const { quotes, computations } = queue.open
  expect(quotes.map(({ triggerUn, row, since, round }) => [triggerUn, row, since, round])).toEqual([
    ['s.code', 'r1', 3, 1],
    ['s.code', 'r2', 5, 1],
    ['name', undefined, 4, 0],
  ])
  // A single `since` is copied to both rows, and an absent one becomes 0. An empty list of rows
  // still gives one task, without a row.
  expect(computations.map(({ un, row, since }) => [un, row, since])).toEqual([
    ['s.count', 'r1', 2],
    ['s.count', 'r2', 2],
    ['s', undefined, 0],
  ])
})
