// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { closeDialog, notices } from '../src/shell/notices'
import { mergeChanges, threeWayMerge } from '../src/submit/merge-changes'

const stored = { province: '江苏', city: '苏州', street: '星湖街 1 号', building: '3 栋', mark: '' }
const change = mergeChanges({ base: stored, read: async () => now, fieldGroups: [['province', 'city', 'street']] })
let now = stored

test.each([
  ['the colleague alone', { building: '5 栋' }, {}, { building: '5 栋' }, false],
  ['both, each something else', { building: '5 栋' }, { mark: '后门' }, { building: '5 栋', mark: '后门' }, false],
  ['both the same in the same way', { mark: '后门' }, { mark: '后门' }, { mark: '后门' }, false],
  ['both the same', { mark: '前门' }, { mark: '后门' }, { mark: '后门' }, true],
  ['both a part of what belongs together', { city: '昆山' }, { street: '现代大道' }, { city: '苏州', street: '现代大道' }, true],
])('what goes out when %s changed it', async (_, colleagueChanges, ownChanges, merged, hasConflict) => {
  now = { ...stored, ...colleagueChanges }
  const checked = change.check({ ...stored, ...ownChanges })
  if (hasConflict) {
    await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
    closeDialog(true)
  }
  expect(await checked).toEqual({ ...stored, ...merged })
  expect(await change.readBack({ ...stored, ...ownChanges })).toBe(JSON.stringify({ ...now, ...ownChanges }) === JSON.stringify(now))
})

test('one’s own save without an answer is what one goes on from; whoever thinks better of it sends nothing', async () => {
  const earlier = { ...stored, mark: '后门' }
  now = { ...earlier, building: '5 栋' }
  expect(await change.check(stored, earlier)).toEqual({ ...stored, building: '5 栋' })

  const checked = change.check({ ...stored, building: '7 栋' })
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(false)
  expect(await checked).toBe(false)
})

test('of what belongs together nothing old is left', async () => {
  const weekly: Record<string, string> = { kind: 'weekly', week: '1', place: '三楼' }
  const fieldGroups = [['kind', 'week']]
  const { check } = mergeChanges({ base: weekly, read: async () => ({ ...weekly, place: '五楼' }), fieldGroups })
  expect(await check({ kind: 'daily', place: '三楼' })).toEqual({ kind: 'daily', place: '五楼' })
})

const sawing = { id: 1, name: '锯切', count: 40 }
const milling = { id: 2, name: '铣削', count: 40 }
const drilling = { name: '钻孔', count: '12.50', materials: [] }
const storedDrilling = { ...drilling, id: 3, count: 12.5, materials: null }
type Rows = object[]

test.each<[string, Rows, Rows, Rows, boolean]>([
  ['only he has put them in another order', [milling, sawing], [sawing, milling], [milling, sawing], false],
  ['each adds one', [sawing, milling, drilling], [sawing, milling, { id: 4 }], [sawing, milling, { id: 4 }, drilling], false],
  [
    'the server writes numbers by itself',
    [sawing, { ...milling, count: '50.0' }],
    [sawing, { ...milling, count: 50 }],
    [sawing, { ...milling, count: 50 }],
    false,
  ],
  [
    'his new one is there already',
    [sawing, milling, drilling],
    [sawing, milling, storedDrilling],
    [sawing, milling, storedDrilling],
    false,
  ],
  ['he changes what a colleague deletes', [sawing, { ...milling, count: 50 }], [sawing], [sawing, { ...milling, count: 50 }], true],
  ['he deletes what a colleague changes', [sawing], [sawing, { ...milling, count: 50 }], [sawing], true],
])('of a list goes out, when %s', (_, ownRows, serverRows, merged, hasConflict) => {
  const onConflict = vi.fn()
  expect(threeWayMerge<Rows>(serverRows, [sawing, milling], ownRows, { onConflict })).toEqual(merged)
  expect(onConflict).toHaveBeenCalledTimes(Number(hasConflict))
})

test('a row that was stored without an answer, and then changed, is neither asked about nor there twice', async () => {
  const { check } = mergeChanges<{ rows: Rows }>({
    base: { rows: [sawing] },
    read: async () => ({ rows: [sawing, storedDrilling, milling] }),
  })
  const changed = { ...drilling, count: '20' }
  expect(await check({ rows: [sawing, changed] }, { rows: [sawing, drilling] })).toEqual({ rows: [sawing, milling, changed] })
})
