// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { installPages } from '../src/shell/install'
import { preview, previewImage } from '../src/shell/media'
import { closeDialog, dialog, notices } from '../src/shell/notices'
import { pages } from '../src/shell/pages'
import { system } from '../src/shell/system'
import { interactions } from '../src/shell/interactions'

/** Finishes loading the code of a page, by its path. */
const finishLoading = new Map<string, () => void>()
// Each load stays pending until the test calls the function stored under its path. The entry
// exists only after the page's load has begun, because the promise executor is what stores it.
pages.register(
  ['/home', '/a', '/b', '/c'].map((path) => ({
    path,
    meta: {},
    window: {},
    load: () => new Promise((done) => finishLoading.set(path, () => done({ default: {} }))),
  })),
)

installPages(createApp({}))

/**
 * Waiting on a real timer lets whole promise chains settle, as well as timers that were due
 * earlier.
 */
const flushPromises = () => new Promise((done) => setTimeout(done, 5))
const openRoutes = () => pages.stack.map(({ route }) => route).join(' ')

/**
 * The order of the arguments is the order in which the code arrives, as each arrival is flushed
 * before the next. A path whose load has not begun has no entry and is skipped.
 */
async function loadPages(...paths: string[]) {
  for (const path of paths) {
    finishLoading.get(path)?.()
    await flushPromises()
  }
}

function tap(path: string) {
  // Begins a new interaction first, so that the opening counts as the user's latest action. The
  // empty catch keeps a cancelled opening from ending as an unhandled rejection.
  interactions.begin()
  pages.open(path).catch(() => {})
}

/** A tap that sends a request first; the returned function lets the response arrive. */
function tapWithRequest(onResponse: () => Promise<unknown> | void) {
  interactions.begin()
  // The no-op is replaced before track is called, since a promise executor runs synchronously. The
  // returned function therefore resolves the tracked request.
  let respond = () => {}
  void interactions
    .track(new Promise<void>((done) => (respond = done)))
    .then(onResponse)
    .catch(() => {})
  return async () => {
    respond()
    await flushPromises()
  }
}

beforeEach(async () => {
  // Clearing has to come before the relaunch, or it could discard the entry that the relaunch
  // stores for /home.
  finishLoading.clear()
  void pages.relaunch('/home')
  await loadPages('/home')
})

// The columns are the title, the taps, the order in which the code arrives, and the final stack
// from bottom to top.
test.each([
  ['after taps on two links, only the page of the second link opens', ['/a', '/b'], ['/a', '/b'], 'home b'],
  ['after taps on two links, only the page of the second link opens, even if its code loads first', ['/a', '/b'], ['/b', '/a'], 'home b'],
  ['two taps on the same link open its page once', ['/a', '/a'], ['/a'], 'home a'],
  ['after taps on two links and again on the first, only the page of the first link opens', ['/a', '/b', '/a'], ['/b', '/a'], 'home a'],
])('%s', async (_, taps, arrivals, expected) => {
  // The taps follow each other without a wait, so no page code has arrived when the last tap
  // happens. In the second row /b arrives before /a, and the stack must still end as "home b".
  for (const path of taps) tap(path)
  await loadPages(...arrivals)
  expect(openRoutes()).toBe(expected)
})

test('a page that is still loading does not open if the user goes back', async () => {
  tap('/a')
  await loadPages('/a')
  tap('/b')
  // One key press does two things here: it cancels the pending /b and closes /a. If it only
  // cancelled, the stack would stay at "home a".
  pages.back('key')
  await loadPages('/b')
  expect(openRoutes()).toBe('home')
})

test('the back key cancels a picture preview that is still opening', async () => {
  tap('/a')
  await loadPages('/a')
  void previewImage(['x'])
  pages.back('key')
  expect(preview.urls).toEqual([])
})

test('pages.relaunch also removes all pages that the user has left during a submit', async () => {
  for (const path of ['/a', '/b', '/c']) {
    tap(path)
    await loadPages(path)
    // With a submit begun, a page that is left disappears from the stack but may stay mounted.
    // That is why the end of the test looks at the mounted pages and not at the stack.
    pages.stack.at(-1)!.beginSubmit()
    pages.back('key')
  }
  void pages.relaunch('/home')
  await loadPages('/home')
  // The test before may have left a page that is still sliding out.
  await expect.poll(() => pages.mounted.map(({ route }) => route)).toEqual(['home'])
})

test('on the first page, the back key cancels pages that are still opening before it leaves the app', async () => {
  const leave = vi.spyOn(system, 'leave').mockReturnValue()
  pages.stack[0]!.routeEntry.meta = { isTabBar: true, isQuit: true }
  const respond = tapWithRequest(() => pages.open('/a'))
  interactions.begin()
  // This press and the next one each find something to cancel, first the response that wants to
  // open /a and then the loading /b. Neither may reach system.leave.
  pages.back('key')
  await respond()
  tap('/b')
  pages.back('key')
  await loadPages('/a', '/b')
  // Going back from code on the first page must not leave the app either, so the count is still 0.
  // The key press after it has nothing left to cancel and leaves.
  pages.back('code')
  expect([openRoutes(), leave.mock.calls.length]).toEqual(['home', 0])
  pages.back('key')
  expect(leave).toHaveBeenCalledOnce()
  pages.stack[0]!.routeEntry.meta = {}
})

test('a page whose opening was cancelled shows no loading overlay until its link is tapped again', async () => {
  tap('/a')
  await loadPages('/a')
  const loadingTitle = () => notices.loading?.title
  // After 550 ms the overlay of a page that is still loading is visible, as the second half of the
  // test shows. Its absence after the same wait in the first half is therefore meaningful.
  const wait = () => new Promise((done) => setTimeout(done, 550))
  tap('/b')
  pages.back('key')
  await wait()
  expect([openRoutes(), loadingTitle()]).toEqual(['home', undefined])
  tap('/b')
  await wait()
  expect(loadingTitle()).toBe('努力加载中~')
  await loadPages('/b')
  expect([openRoutes(), loadingTitle()]).toEqual(['home b', undefined])
})

test('if two responses open the same page, it opens once', async () => {
  const open = () => pages.open('/a')
  const responders = [tapWithRequest(open), tapWithRequest(open)]
  await responders[0]!()
  await loadPages('/a')
  await responders[1]!()
  expect(openRoutes()).toBe('home a')
})

test('a response opens no page if the user has gone back meanwhile', async () => {
  tap('/a')
  await loadPages('/a')
  const respondLate = tapWithRequest(() => pages.redirect('/c'))
  pages.back('key')
  await respondLate()
  expect(openRoutes()).toBe('home')
})

test('a response can close a page, open another, and open a third after a second request', async () => {
  tap('/a')
  await loadPages('/a')
  let finishSecondRequest = async () => {}
  const respond = tapWithRequest(async () => {
    pages.stack.at(-1)!.leave()
    const next = pages.open('/b')
    // The code has to arrive inside the callback, because the next line waits until /b is open.
    // The stack goes from "home a" to "home", "home b" and at last "home b c".
    await loadPages('/b')
    await next
    let done = () => {}
    const second = interactions.track(new Promise<void>((resolve) => (done = resolve)))
    finishSecondRequest = async () => done()
    await second
    void pages.open('/c')
  })
  await respond()
  await flushPromises()
  await finishSecondRequest()
  await flushPromises()
  await loadPages('/c')
  expect(openRoutes()).toBe('home b c')
})

test('if the responses to two taps arrive together, only the response to the later tap opens its page', async () => {
  const respondFirst = tapWithRequest(() => pages.open('/a'))
  tap('/b')
  await loadPages('/b')
  const respondSecond = tapWithRequest(() => pages.open('/c'))
  // Both timers fire within one flush, the response to the older tap first. Its page /a must not
  // open although nothing newer has answered yet.
  setTimeout(respondFirst)
  setTimeout(respondSecond)
  await flushPromises()
  await loadPages('/a', '/c')
  expect(openRoutes()).toBe('home b c')
})

test('a page opened with `force` opens even if the user has opened another page meanwhile', async () => {
  const respond = tapWithRequest(() => pages.open('/a', {}, { force: true }))
  tap('/b')
  await loadPages('/b')
  await respond()
  // This tap comes while the forced /a is still loading. The forced page opens all the same, and
  // /c does not.
  tap('/c')
  await loadPages('/a', '/c')
  expect(openRoutes()).toBe('home b a')
})

test('if a page is to close while a dialog is open, the page closes together with the dialog', async () => {
  tap('/a')
  await loadPages('/a')
  void dialog({ content: '发现新版本' })
  pages.stack.at(-1)!.leave()
  await flushPromises()
  expect(openRoutes()).toBe('home a')
  closeDialog(false)
  await flushPromises()
  expect(openRoutes()).toBe('home')
})

test('the confirmation for unsaved input closes when there is no such input any more', async () => {
  tap('/a')
  await loadPages('/a')
  const { unsaved } = pages.stack.at(-1)!
  unsaved.add(() => true)
  pages.back('bar')
  await flushPromises()
  expect(notices.dialogs).toHaveLength(1)
  // Without unsaved input the question has no point, so the dialog goes away by itself. The page
  // stays open, because nobody has agreed to leave.
  unsaved.clear()
  await flushPromises()
  expect([notices.dialogs, openRoutes()]).toEqual([[], 'home a'])
})

test('a page that polls has only one request in flight, and sends no requests while another page covers it', async () => {
  vi.useFakeTimers()
  try {
    let pollCount = 0
    let respond = () => {}
    // Counts the requests and keeps each one in flight until respond is called. With an interval
    // of 1000 ms, 3000 ms therefore give one request, and the next is sent only after an answer.
    pages.stack.at(-1)!.poll(1000, () => new Promise<void>((done) => void (pollCount++, (respond = done))))
    const countAfter = async (ms: number) => {
      await vi.advanceTimersByTimeAsync(ms)
      return pollCount
    }
    expect(await countAfter(3000)).toBe(1)
    respond()
    expect(await countAfter(1000)).toBe(2)
    respond()
    tap('/a')
    // Finishes the load directly, because loadPages waits on a timer that is faked here and would
    // not fire by itself.
    finishLoading.get('/a')!()
    expect(await countAfter(3000)).toBe(2)
    pages.back('key')
    expect(await countAfter(1000)).toBe(3)
  } finally {
    vi.useRealTimers()
  }
})

test('a page belongs to the enterprise in which its link was tapped, and so do pages opened from it', async () => {
  let current = { uniqueCode: 'one' }
  pages.unitOf = (page) => page?.unit ?? current
  tap('/a')
  // The enterprise changes while the code of /a is loading. The page must keep "one", the
  // enterprise at the time of the tap.
  current = { uniqueCode: 'other' }
  await loadPages('/a')
  tap('/b')
  await loadPages('/b')
  void pages.redirect('/c')
  await loadPages('/c')
  expect(pages.stack.map(({ unit }) => unit?.uniqueCode)).toEqual([undefined, 'one', 'one'])
  void pages.relaunch('/a')
  await loadPages('/a')
  expect(pages.stack[0]!.unit).toEqual(current)
})
