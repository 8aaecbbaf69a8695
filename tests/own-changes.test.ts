// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { answerDialog, notices } from '../src/shell/notices'
import { ownChanges } from '../src/sending/own-changes'

const stored = { province: '江苏', city: '苏州', street: '星湖街 1 号', building: '3 栋', mark: '' }
/**
 * `read` looks up `now` when it is called, not here, so a test sets what the server currently
 * holds by assigning `now`. That is also why `now` may be declared below.
 */
const change = ownChanges({ base: stored, read: async () => now, together: [['province', 'city', 'street']] })
let now = stored

// Changes to different fields are merged. In the last case city and street belong together, so the
// user is asked, and the own address goes out whole: 苏州 stays instead of the colleague's 昆山.
test.each([
  ['the colleague alone', { building: '5 栋' }, {}, { building: '5 栋' }, false],
  ['both, each something else', { building: '5 栋' }, { mark: '后门' }, { building: '5 栋', mark: '后门' }, false],
  ['both the same in the same way', { mark: '后门' }, { mark: '后门' }, { mark: '后门' }, false],
  ['both the same', { mark: '前门' }, { mark: '后门' }, { mark: '后门' }, true],
  ['both a part of what belongs together', { city: '昆山' }, { street: '现代大道' }, { city: '苏州', street: '现代大道' }, true],
])('what goes out when %s changed it', async (_, theirs, own, all, isAsked) => {
  now = { ...stored, ...theirs }
  const checked = change.check({ ...stored, ...own })
  // The check stays pending until the dialog is answered, so it must not be awaited before this.
  if (isAsked) {
    await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
    answerDialog(true)
  }
  expect(await checked).toEqual({ ...stored, ...all })
  // `arrived` has to be true exactly if the own values change nothing in what the server holds.
  expect(await change.arrived({ ...stored, ...own })).toBe(JSON.stringify({ ...now, ...own }) === JSON.stringify(now))
})

test('one’s own save without an answer is what one goes on from; whoever thinks better of it sends nothing', async () => {
  const earlier = { ...stored, mark: '后门' }
  now = { ...earlier, building: '5 栋' }
  // Measured against the earlier save, clearing `mark` is the user's own change, and 5 栋 is the
  // colleague's.
  expect(await change.check(stored, earlier)).toEqual({ ...stored, building: '5 栋' })

  const checked = change.check({ ...stored, building: '7 栋' })
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  answerDialog(false)
  expect(await checked).toBe(false)
})

test('of what belongs together nothing old is left', async () => {
  const weekly: Record<string, string> = { kind: 'weekly', week: '1', place: '三楼' }
  const together = [['kind', 'week']]
  const { check } = ownChanges({ base: weekly, read: async () => ({ ...weekly, place: '五楼' }), together })
  // Switching to daily replaces the whole group, so the old week must not come back from the
  // server's state.
  expect(await check({ kind: 'daily', place: '三楼' })).toEqual({ kind: 'daily', place: '五楼' })
})
