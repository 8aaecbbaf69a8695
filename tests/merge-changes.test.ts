// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { closeDialog, notices } from '../src/shell/notices'
import { mergeChanges, threeWayMerge } from '../src/submit/merge-changes'

/**
 * The common starting point of both users: the tests pass it as the base and build each user's
 * version by spreading changes over it.
 */
const stored = { province: '江苏', city: '苏州', street: '星湖街 1 号', building: '3 栋', mark: '' }
/**
 * `read` looks up `now` when it is called, so a test sets the server's state by assigning `now`
 * before `check`. The first tests share this object, and their expected values rely on the base
 * staying `stored`.
 */
const change = mergeChanges({ base: stored, read: async () => now, fieldGroups: [['province', 'city', 'street']] })
let now = stored

// The columns are the colleague's changes, the user's changes, the expected differences from
// `stored`, and whether a confirmation is needed. In the last case, the changed street claims its
// whole group for the user, so city goes back to 苏州 instead of taking 昆山.
test.each([
  ['only a colleague has changed it', { building: '5 栋' }, {}, { building: '5 栋' }, false],
  ['both have changed different fields', { building: '5 栋' }, { mark: '后门' }, { building: '5 栋', mark: '后门' }, false],
  ['both have made the same change', { mark: '后门' }, { mark: '后门' }, { mark: '后门' }, false],
  ['both have changed the same field differently', { mark: '前门' }, { mark: '后门' }, { mark: '后门' }, true],
  ['both have changed fields of the same group', { city: '昆山' }, { street: '现代大道' }, { city: '苏州', street: '现代大道' }, true],
])('the merged record is submitted when %s', async (_, colleagueChanges, ownChanges, merged, hasConflict) => {
  now = { ...stored, ...colleagueChanges }
  // Not awaited here, because with a conflict the promise stays pending until the dialog is closed
  // below.
  const checked = change.check({ ...stored, ...ownChanges })
  if (hasConflict) {
    await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
    closeDialog(true)
  }
  expect(await checked).toEqual({ ...stored, ...merged })
  // `readBack` tells whether the server already holds the user's changes. With 后门 on both sides it
  // is true, with 前门 on the server it is false. Comparing JSON works because both records start
  // with the keys of `stored` in the same order.
  expect(await change.readBack({ ...stored, ...ownChanges })).toBe(JSON.stringify({ ...now, ...ownChanges }) === JSON.stringify(now))
})

test("after a lost response, the next save overwrites the user's previous save without a confirmation", async () => {
  const earlier = { ...stored, mark: '后门' }
  now = { ...earlier, building: '5 栋' }
  // The second argument is what the user submitted before. It shows that 后门 on the server is the
  // user's own value, so the empty mark replaces it, while 5 栋 is kept as a colleague's change.
  expect(await change.check(stored, earlier)).toEqual({ ...stored, building: '5 栋' })
})

test('cancelling the confirmation of a conflict sends nothing', async () => {
  now = { ...stored, building: '5 栋' }
  const checked = change.check({ ...stored, building: '7 栋' })
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(false)
  expect(await checked).toBe(false)
})

test('if the user has changed one of several fields that belong together, none is taken from the server', async () => {
  const weekly: Record<string, string> = { kind: 'weekly', week: '1', place: '三楼' }
  const fieldGroups = [['kind', 'week']]
  // The user's record has no week any more. Merging field by field would bring week 1 back beside
  // "daily", a combination nobody entered.
  const { check } = mergeChanges({ base: weekly, read: async () => ({ ...weekly, place: '五楼' }), fieldGroups })
  expect(await check({ kind: 'daily', place: '三楼' })).toEqual({ kind: 'daily', place: '五楼' })
})

const sawing = { id: 1, name: '锯切', count: 40 }
const milling = { id: 2, name: '铣削', count: 40 }
const drilling = { name: '钻孔', count: '12.50', materials: [] }
/**
 * The same row as the server returns it: with an id, 12.5 for "12.50" and null for the empty list.
 * The merge has to see both as equal.
 */
const storedDrilling = { ...drilling, id: 3, count: 12.5, materials: null }
type Rows = object[]

// The columns are the user's rows, the server's rows, the merged rows and whether a conflict is
// reported. The base is [sawing, milling] in each case, so a missing row counts as deleted and a
// row beyond these two as added.
test.each<[string, Rows, Rows, Rows, boolean]>([
  ['only the user has changed the order', [milling, sawing], [sawing, milling], [milling, sawing], false],
  ['both have added a row', [sawing, milling, drilling], [sawing, milling, { id: 4 }], [sawing, milling, { id: 4 }, drilling], false],
  [
    'the server formats numbers differently',
    [sawing, { ...milling, count: '50.0' }],
    [sawing, { ...milling, count: 50 }],
    [sawing, { ...milling, count: 50 }],
    false,
  ],
  [
    "the user's new row is already saved",
    [sawing, milling, drilling],
    [sawing, milling, storedDrilling],
    [sawing, milling, storedDrilling],
    false,
  ],
  [
    'the user has changed a row that a colleague has deleted',
    [sawing, { ...milling, count: 50 }],
    [sawing],
    [sawing, { ...milling, count: 50 }],
    true,
  ],
  ['the user has deleted a row that a colleague has changed', [sawing], [sawing, { ...milling, count: 50 }], [sawing], true],
])('lists are merged when %s', (_, ownRows, serverRows, merged, hasConflict) => {
  const onConflict = vi.fn()
  expect(threeWayMerge<Rows>(serverRows, [sawing, milling], ownRows, { onConflict })).toEqual(merged)
  expect(onConflict).toHaveBeenCalledTimes(Number(hasConflict))
})

test('after a lost response, a new row that the user has edited since its submit appears only once', async () => {
  const { check } = mergeChanges<{ rows: Rows }>({
    base: { rows: [sawing] },
    read: async () => ({ rows: [sawing, storedDrilling, milling] }),
  })
  // With the count 20 this row no longer equals the stored 12.5, so only the earlier submit can
  // link the two. Without that link, the result would contain the drilling row twice.
  const changed = { ...drilling, count: '20' }
  expect(await check({ rows: [sawing, changed] }, { rows: [sawing, drilling] })).toEqual({ rows: [sawing, milling, changed] })
})
