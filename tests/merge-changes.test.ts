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
])('what goes out when %s changed it', async (_, theirs, own, all, isAsked) => {
  now = { ...stored, ...theirs }
  const checked = change.check({ ...stored, ...own })
  if (isAsked) {
    await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
    closeDialog(true)
  }
  expect(await checked).toEqual({ ...stored, ...all })
  expect(await change.readBack({ ...stored, ...own })).toBe(JSON.stringify({ ...now, ...own }) === JSON.stringify(now))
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

const saw = { id: 1, name: '锯切', count: 40 }
const mill = { id: 2, name: '铣削', count: 40 }
const drill = { name: '钻孔', count: '12.50', materials: [] }
const drilled = { ...drill, id: 3, count: 12.5, materials: null }
type Rows = object[]

test.each<[string, Rows, Rows, Rows, boolean]>([
  ['only he has put them in another order', [mill, saw], [saw, mill], [mill, saw], false],
  ['each adds one', [saw, mill, drill], [saw, mill, { id: 4 }], [saw, mill, { id: 4 }, drill], false],
  [
    'the server writes numbers by itself',
    [saw, { ...mill, count: '50.0' }],
    [saw, { ...mill, count: 50 }],
    [saw, { ...mill, count: 50 }],
    false,
  ],
  ['his new one is there already', [saw, mill, drill], [saw, mill, drilled], [saw, mill, drilled], false],
  ['he changes what a colleague deletes', [saw, { ...mill, count: 50 }], [saw], [saw, { ...mill, count: 50 }], true],
  ['he deletes what a colleague changes', [saw], [saw, { ...mill, count: 50 }], [saw], true],
])('of a list goes out, when %s', (_, own, there, all, isAsked) => {
  const onConflict = vi.fn()
  expect(threeWayMerge<Rows>(there, [saw, mill], own, { onConflict })).toEqual(all)
  expect(onConflict).toHaveBeenCalledTimes(Number(isAsked))
})

test('a row that was stored without an answer, and then changed, is neither asked about nor there twice', async () => {
  const { check } = mergeChanges<{ rows: Rows }>({ base: { rows: [saw] }, read: async () => ({ rows: [saw, drilled, mill] }) })
  const changed = { ...drill, count: '20' }
  expect(await check({ rows: [saw, changed] }, { rows: [saw, drill] })).toEqual({ rows: [saw, mill, changed] })
})
