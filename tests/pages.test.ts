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
pages.register(
  ['/home', '/a', '/b', '/c'].map((path) => ({
    path,
    meta: {},
    window: {},
    load: () => new Promise((done) => finishLoading.set(path, () => done({ default: {} }))),
  })),
)

installPages(createApp({}))

const flushPromises = () => new Promise((done) => setTimeout(done, 5))
const openRoutes = () => pages.stack.map(({ route }) => route).join(' ')

async function loadPages(...paths: string[]) {
  for (const path of paths) {
    finishLoading.get(path)?.()
    await flushPromises()
  }
}

function tap(path: string) {
  interactions.begin()
  pages.open(path).catch(() => {})
}

/** A tap that sends a request first; the returned function lets the response arrive. */
function tapWithRequest(onResponse: () => Promise<unknown> | void) {
  interactions.begin()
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
  finishLoading.clear()
  void pages.relaunch('/home')
  await loadPages('/home')
})

test.each([
  ['of two pages that are loading, the one tapped last opens', ['/a', '/b'], ['/a', '/b'], 'home b'],
  ['the page tapped last opens, even if its code arrives first', ['/a', '/b'], ['/b', '/a'], 'home b'],
  ['a page that is tapped twice opens once', ['/a', '/a'], ['/a'], 'home a'],
  ['a page that is tapped again counts as tapped last', ['/a', '/b', '/a'], ['/b', '/a'], 'home a'],
])('%s', async (_, taps, arrivals, expected) => {
  for (const path of taps) tap(path)
  await loadPages(...arrivals)
  expect(openRoutes()).toBe(expected)
})

test('a page does not open after the user has gone back', async () => {
  tap('/a')
  await loadPages('/a')
  tap('/b')
  pages.back('key')
  await loadPages('/b')
  expect(openRoutes()).toBe('home')
})

test('going back cancels the opening of a picture', async () => {
  tap('/a')
  await loadPages('/a')
  void previewImage(['x'])
  pages.back('key')
  expect(preview.urls).toEqual([])
})

test('a relaunch closes all pages that were left during a submit', async () => {
  for (const path of ['/a', '/b', '/c']) {
    tap(path)
    await loadPages(path)
    pages.stack.at(-1)!.beginSubmit()
    pages.back('key')
  }
  void pages.relaunch('/home')
  await loadPages('/home')
  // The test before may have left a page that is still sliding out.
  await expect.poll(() => pages.mounted.map(({ route }) => route)).toEqual(['home'])
})

test('the back key on the first page cancels pending navigations before it leaves the app', async () => {
  const leave = vi.spyOn(system, 'leave').mockReturnValue()
  pages.stack[0]!.routeEntry.meta = { isTabBar: true, isQuit: true }
  const respond = tapWithRequest(() => pages.open('/a'))
  interactions.begin()
  pages.back('key')
  await respond()
  tap('/b')
  pages.back('key')
  await loadPages('/a', '/b')
  pages.back('code')
  expect([openRoutes(), leave.mock.calls.length]).toEqual(['home', 0])
  pages.back('key')
  expect(leave).toHaveBeenCalledOnce()
  pages.stack[0]!.routeEntry.meta = {}
})

test('a cancelled page shows no loading overlay until it is tapped again', async () => {
  tap('/a')
  await loadPages('/a')
  const loadingTitle = () => notices.loading?.title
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

test('a response opens one page, however often it was requested, and none after the user has gone on', async () => {
  const open = () => pages.open('/a')
  const responders = [tapWithRequest(open), tapWithRequest(open)]
  await responders[0]!()
  await loadPages('/a')
  await responders[1]!()
  expect(openRoutes()).toBe('home a')

  const respondLate = tapWithRequest(() => pages.redirect('/c'))
  pages.back('key')
  await respondLate()
  expect(openRoutes()).toBe('home')
})

test('the code after a response may close a page, open others and send another request', async () => {
  tap('/a')
  await loadPages('/a')
  let finishSecondRequest = async () => {}
  const respond = tapWithRequest(async () => {
    pages.stack.at(-1)!.leave()
    const next = pages.open('/b')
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

test('responses that arrive together belong to their own taps', async () => {
  const respondFirst = tapWithRequest(() => pages.open('/a'))
  tap('/b')
  await loadPages('/b')
  const respondSecond = tapWithRequest(() => pages.open('/c'))
  setTimeout(respondFirst)
  setTimeout(respondSecond)
  await flushPromises()
  await loadPages('/a', '/c')
  expect(openRoutes()).toBe('home b c')
})

test('a page opened with `force` opens wherever the user is', async () => {
  const respond = tapWithRequest(() => pages.open('/a', {}, { force: true }))
  tap('/b')
  await loadPages('/b')
  await respond()
  tap('/c')
  await loadPages('/a', '/c')
  expect(openRoutes()).toBe('home b a')
})

test('a page that is done while a dialog is open closes with the dialog', async () => {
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
  unsaved.clear()
  await flushPromises()
  expect([notices.dialogs, openRoutes()]).toEqual([[], 'home a'])
})

test('a poll has one request in flight, and none while another page covers its own', async () => {
  vi.useFakeTimers()
  try {
    let pollCount = 0
    let respond = () => {}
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
    finishLoading.get('/a')!()
    expect(await countAfter(3000)).toBe(2)
    pages.back('key')
    expect(await countAfter(1000)).toBe(3)
  } finally {
    vi.useRealTimers()
  }
})

test('a page keeps the enterprise in which it was tapped, and so do the pages opened from it', async () => {
  let current = { uniqueCode: 'one' }
  pages.unitOf = (page) => page?.unit ?? current
  tap('/a')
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
