import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FormQueue, type ComputeTask } from '../src/components/kolt-form/queue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const task = (un: string, rows: string[] = [], subformId?: string): ComputeTask => ({ un, rows, subformId, rowsDeleted: false })

function queueOf(answers: { compute?: () => Promise<void>; isHeld?: () => boolean } = {}) {
  const log: string[] = []
  const queue = new FormQueue({
    compute: async (tasks) => {
      log.push(`compute ${tasks.map(({ un, rows }) => un + rows.join('')).join()}`)
      await answers.compute?.()
    },
    autoQuote: async ({ triggerUn }) => void log.push(`quote ${triggerUn}`),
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
  queue.addComputed(task('s.count', ['r1'], 's'))
  queue.addQuote({ functionId: 'q', triggerUn: 'name', rows: [] })
  queue.addComputed(task('s.count', ['r3'], 's'))
  queue.addComputed(task('price'))
  await vi.advanceTimersByTimeAsync(299)
  expect(log).toEqual([])
  await vi.advanceTimersByTimeAsync(301)
  expect(log).toEqual(['busy', 'quote name', 'busy', 'compute price,s.countr1r3', 'idle'])
  await vi.advanceTimersByTimeAsync(5000)
  expect(log).toHaveLength(5)
})

test('nothing starts while a map is locating', async () => {
  let held = true
  const { queue, log } = queueOf({ isHeld: () => held })
  queue.addComputed(task('price'))
  await vi.advanceTimersByTimeAsync(2000)
  expect(log).toEqual([])
  held = false
  await vi.advanceTimersByTimeAsync(300)
  expect(log).toContain('compute price')
})

test('a save waits for computations and does not take an old total for a new one', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  let failures = 1
  const { queue, log } = queueOf({
    compute: async () => {
      if (failures-- > 0) throw new Error('502')
    },
  })
  queue.addComputed(task('price'))
  const settled = queue.settle()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await settled).toEqual([])
  expect(log.filter((line) => line === 'compute price')).toHaveLength(2)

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
    return log.splice(0).filter((line) => line.startsWith('compute'))
  }
  queue.addComputed(task('s.count', ['r1'], 's'))
  expect(await sent()).toEqual(['compute s.countr1'])
  queue.addComputed(task('s.count', ['r2'], 's'))
  expect(await sent()).toEqual(['compute s.countr2r1'])
  isOffline = false
  queue.retry()
  expect(await sent()).toEqual(['compute s.countr2r1'])
  queue.addComputed(task('price'))
  expect(await sent()).toEqual(['compute price'])
})

test('a form that is left while one request runs and another waits takes its veil along', async () => {
  const { queue, log } = queueOf({ compute: () => new Promise((done) => setTimeout(done, 1000)) })
  queue.addComputed(task('price'))
  await vi.advanceTimersByTimeAsync(300)
  queue.addQuote({ functionId: 'q', triggerUn: 'name', rows: [] })
  queue.close()
  expect(log).toEqual(['busy', 'compute price', 'idle'])
  await vi.advanceTimersByTimeAsync(5000)
  expect(log).toHaveLength(3)
})
