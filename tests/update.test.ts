// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { launchSeconds } from '../src/launch'
import * as network from '../src/shell/network'
import { notices } from '../src/shell/notices'
import { checkVersion, compareVersions } from '../src/utils/update'

/**
 * One day in milliseconds, added to the fake clock to reach the next calendar day.
 */
const day = 24 * 3600_000
const optional = { needUpdate: true, allUpdate: true, newVersion: '3.25', url: 'https://x/app.apk', mark: '修复 加快 新增' }

/** The server's response; `undefined` if the server can't be reached. */
let response: object | undefined
/**
 * The result code in the response's body. It may be a number or a string, and the first offer test
 * uses '0' to check that both count as success.
 */
let code: number | string

// Clears what an earlier test stored or left open. `response` isn't reset, so each test that
// launches sets it first.
beforeEach(() => {
  localStorage.clear()
  notices.dialogs = []
  code = 0
  vi.useFakeTimers({ now: new Date(2026, 5, 1, 12) })
  // Reads `response` and `code` at the time of each request, so a test can change the server's
  // answer between two launches.
  vi.spyOn(network, 'request').mockImplementation(async () => {
    if (!response) throw { errMsg: 'request:fail' }
    return { statusCode: 200, header: {}, data: { code, data: response } }
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const launch = () => checkVersion(false, { doCheck: true, doAction: false })
/** What the first page offers; the user declines if possible. */
async function readOffer(): Promise<string | undefined> {
  // Not awaited, because the call may wait for an answer to its dialog. Advancing the fake clock
  // by 0 lets pending promises run until the dialog is there.
  void checkVersion(false, { doCheck: false, doAction: true })
  await vi.advanceTimersByTimeAsync(0)
  // Taken out of the list, so the next call can't mistake this dialog for a new offer.
  const dialog = notices.dialogs.shift()
  if (dialog?.showCancel) dialog.resolve(false)
  await vi.advanceTimersByTimeAsync(0)
  return dialog?.content
}

// Parts are compared as numbers, so 3.9 is below 3.10, and a missing part counts as 0. In the
// second row the third part decides (5 against 4), whatever follows it.
test.each([
  ['3.9', '3.10', -1],
  ['3.24.05', '3.24.04.05', 1],
  ['3.24', '3.24.0', 0],
  ['3.24.04', '3.24.4', 0],
  [3.25, '3.24.9', 1],
  [null, 3, -1],
])('compareVersions(%s, %s) has the sign %s', (a, b, order) => {
  expect(Math.sign(compareVersions(a, b))).toBe(order)
})

test('an optional update is offered only once, with each note on its own line, until there is a newer version', async () => {
  response = optional
  code = '0'
  await launch()
  expect(await readOffer()).toBe('修复\n加快\n新增')
  await launch()
  expect(await readOffer()).toBeUndefined()
  response = { ...optional, newVersion: '3.25.1' }
  await launch()
  expect(await readOffer()).toBeDefined()
})

test('if the check for updates fails, the update found on an earlier day is offered again', async () => {
  response = optional
  await launch()
  await readOffer()
  // On the same day a declined offer would stay hidden, as the test above shows.
  vi.advanceTimersByTime(day)
  response = undefined
  await launch()
  expect(await readOffer()).toBeDefined()
})

test("no update is offered if none is needed, it is already running, or its address isn't encrypted", async () => {
  response = undefined
  await launch()
  expect(await readOffer()).toBeUndefined()
  // Each change alone must be enough to suppress the offer.
  for (const change of [{ needUpdate: false }, { version: 3240405 }, { url: 'http://x/app.apk' }, { allUpdate: false }]) {
    response = { ...optional, ...change }
    await launch()
    expect(await readOffer()).toBeUndefined()
  }
})

test('a forced update cannot be declined', async () => {
  response = { ...optional, forceUpdate: true }
  await launch()
  void checkVersion(false, { doCheck: false, doAction: true })
  await vi.advanceTimersByTimeAsync(0)
  expect(notices.dialogs[0]!.showCancel).toBe(false)
})

test('launchSeconds accepts a start in milliseconds or in seconds', () => {
  // Both starts mean the same moment, 1200 ms before the launch time, so both give 1.2 seconds.
  expect([launchSeconds(1_700_000_001_200, 1_700_000_000_000), launchSeconds(1_700_000_001_200, 1_700_000_000)]).toEqual([1.2, 1.2])
})
