// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { Snapshots } from '../src/recovery/snapshots'

/** The saved texts by the key of their run. */
const records = vi.hoisted(() => new Map<string, string[]>())
vi.mock('../src/shell/database', () => {
  const db = {
    // Every saved text gets its own key, made of the run's key and the position of the text: a run
    // with two texts yields two keys, ending in 0 and 1.
    keys: async () => [...records].flatMap(([key, texts]) => texts.map((_, i) => [...JSON.parse(key), i])),
    between: async (_: string, key: string[]) => records.get(JSON.stringify(key)) ?? [],
    replace: async (_: string, key: string[], texts: Iterable<string>) => void records.set(JSON.stringify(key), [...texts]),
  }
  return { Database: { open: async () => db } }
})

/** Starts the app again. The time identifies a run. */
async function start() {
  // The clock is faked, so two starts would share the same time, and thus the same run, unless it
  // is moved on.
  vi.setSystemTime(Date.now() + 1000)
  return Snapshots.open<object>()
}

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

test('a long list that is emptied while it is being saved is restored as an empty list', async () => {
  const rows = Array.from({ length: 21 }, (_, i) => i)
  // The rows disappear while the notes before them are being written.
  const notes = Array.from({ length: 21 }, () => ({ toJSON: () => void rows.splice(0) }))
  // `toJSON` returns undefined, which JSON writes as null inside a list. The notes therefore come
  // back as some array, while the rows must be exactly empty.
  await (await start()).save({ notes, rows, title: '采购' }, false)
  const [saved] = (await (await start()).earlier()).values()
  expect(saved).toEqual({ notes: expect.any(Array), rows: [], title: '采购' })
})

test('damaged saved input is deleted, without losing the other saved input', async () => {
  await (await start()).save({ title: '采购' }, false)
  // The two pieces join to `{"rows":]}`, which can't be parsed.
  for (const key of records.keys()) records.set(key, ['{"rows":', ']}'])
  await (await start()).save({ title: '拜访' }, false)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const next = await start()
  expect([...(await next.earlier()).values()]).toEqual([{ title: '拜访' }])
  // Flattening ignores a damaged run whose key remains with no texts, so only leftover text would
  // fail here.
  expect([...records.values()].flat()).toEqual(['{"title":"拜访"}'])
})
