// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { installPages } from '../src/shell/install'
import { closeDialog, dialog, notices } from '../src/shell/notices'
import { pages } from '../src/shell/pages'
import { system } from '../src/shell/system'
import { interactions } from '../src/shell/interactions'

/** The code of the pages is on its way until the test lets it arrive. */
const arrive = new Map<string, () => void>()
pages.register(
  ['/home', '/a', '/b', '/c'].map((path) => ({
    path,
    meta: {},
    window: {},
    load: () => new Promise((done) => arrive.set(path, () => done({ default: {} }))),
  })),
)

installPages(createApp({}))

const settled = () => new Promise((done) => setTimeout(done, 5))
const shown = () => pages.stack.map(({ route }) => route).join(' ')

async function come(...paths: string[]) {
  for (const path of paths) {
    arrive.get(path)?.()
    await settled()
  }
}

function tap(path: string) {
  interactions.begin()
  pages.open(path).catch(() => {})
}

/** A tap that asks the server first; the result lets the answer come. */
function ask(then: () => Promise<unknown> | void) {
  interactions.begin()
  let answer = () => {}
  void interactions
    .track(new Promise<void>((done) => (answer = done)))
    .then(then)
    .catch(() => {})
  return async () => {
    answer()
    await settled()
  }
}

beforeEach(async () => {
  arrive.clear()
  void pages.relaunch('/home')
  await come('/home')
})

test.each([
  ['of two pages that are on their way, the one tapped later opens', ['/a', '/b'], ['/a', '/b'], 'home b'],
  ['whichever of them arrives first', ['/a', '/b'], ['/b', '/a'], 'home b'],
  ['an entry that is tapped again opens once', ['/a', '/a'], ['/a'], 'home a'],
  ['and is again the latest wish', ['/a', '/b', '/a'], ['/b', '/a'], 'home a'],
])('%s', async (_, taps, arrivals, expected) => {
  for (const path of taps) tap(path)
  await come(...arrivals)
  expect(shown()).toBe(expected)
})

test('a page does not open over the one that the user has gone back to', async () => {
  tap('/a')
  await come('/a')
  tap('/b')
  pages.back('key')
  await come('/b')
  expect(shown()).toBe('home')
})

test('back on the first page calls off what was tapped there, and only then leaves the app', async () => {
  const leave = vi.spyOn(system, 'leave').mockReturnValue()
  pages.stack[0]!.routeEntry.meta = { isTabBar: true, isQuit: true }
  const answer = ask(() => pages.open('/a'))
  interactions.begin()
  pages.back('key')
  await answer()
  tap('/b')
  pages.back('key')
  await come('/a', '/b')
  pages.back('code')
  expect([shown(), leave.mock.calls.length]).toEqual(['home', 0])
  pages.back('key')
  expect(leave).toHaveBeenCalledOnce()
  pages.stack[0]!.routeEntry.meta = {}
})

test('a page that was called off shows no veil until it is tapped again', async () => {
  tap('/a')
  await come('/a')
  const veil = () => notices.loading?.title
  const wait = () => new Promise((done) => setTimeout(done, 550))
  tap('/b')
  pages.back('key')
  await wait()
  expect([shown(), veil()]).toEqual(['home', undefined])
  tap('/b')
  await wait()
  expect(veil()).toBe('努力加载中~')
  await come('/b')
  expect([shown(), veil()]).toEqual(['home b', undefined])
})

test('an answer opens one page, however often it was asked for, and none when the user has gone on', async () => {
  const open = () => pages.open('/a')
  const answers = [ask(open), ask(open)]
  await answers[0]!()
  await come('/a')
  await answers[1]!()
  expect(shown()).toBe('home a')

  const late = ask(() => pages.redirect('/c'))
  pages.back('key')
  await late()
  expect(shown()).toBe('home')
})

test('what an answer leads to may go on: a page is closed, the next ones open, one of them asks again', async () => {
  tap('/a')
  await come('/a')
  let again = async () => {}
  const answer = ask(async () => {
    pages.stack.at(-1)!.leave()
    const next = pages.open('/b')
    await come('/b')
    await next
    let done = () => {}
    const second = interactions.track(new Promise<void>((resolve) => (done = resolve)))
    again = async () => done()
    await second
    void pages.open('/c')
  })
  await answer()
  await settled()
  await again()
  await settled()
  await come('/c')
  expect(shown()).toBe('home b c')
})

test('answers that arrive together keep to their own taps', async () => {
  const old = ask(() => pages.open('/a'))
  tap('/b')
  await come('/b')
  const fresh = ask(() => pages.open('/c'))
  setTimeout(old)
  setTimeout(fresh)
  await settled()
  await come('/a', '/c')
  expect(shown()).toBe('home b c')
})

test('what the user has to see opens wherever he is', async () => {
  const answer = ask(() => pages.open('/a', {}, { force: true }))
  tap('/b')
  await come('/b')
  await answer()
  tap('/c')
  await come('/a', '/c')
  expect(shown()).toBe('home b a')
})

test('a page that is done while a dialog waits closes with the answer', async () => {
  tap('/a')
  await come('/a')
  void dialog({ content: '发现新版本' })
  pages.stack.at(-1)!.leave()
  await settled()
  expect(shown()).toBe('home a')
  closeDialog(false)
  await settled()
  expect(shown()).toBe('home')
})

test('nobody is asked any more about typed words that are over', async () => {
  tap('/a')
  await come('/a')
  const { unsaved } = pages.stack.at(-1)!
  unsaved.add(() => true)
  pages.back('bar')
  await settled()
  expect(notices.dialogs).toHaveLength(1)
  unsaved.clear()
  await settled()
  expect([notices.dialogs, shown()]).toEqual([[], 'home a'])
})

test('a poll asks one question at a time, and none while another page lies above', async () => {
  vi.useFakeTimers()
  try {
    let asked = 0
    let answer = () => {}
    pages.stack.at(-1)!.poll(1000, () => new Promise<void>((done) => void (asked++, (answer = done))))
    const after = async (ms: number) => {
      await vi.advanceTimersByTimeAsync(ms)
      return asked
    }
    expect(await after(3000)).toBe(1)
    answer()
    expect(await after(1000)).toBe(2)
    answer()
    tap('/a')
    arrive.get('/a')!()
    expect(await after(3000)).toBe(2)
    pages.back('key')
    expect(await after(1000)).toBe(3)
  } finally {
    vi.useRealTimers()
  }
})

test('a page keeps the enterprise in which it was tapped, and so does all that is opened from it', async () => {
  let current = { uniqueCode: 'one' }
  pages.unitOf = (page) => page?.unit ?? current
  tap('/a')
  current = { uniqueCode: 'other' }
  await come('/a')
  tap('/b')
  await come('/b')
  void pages.redirect('/c')
  await come('/c')
  expect(pages.stack.map(({ unit }) => unit?.uniqueCode)).toEqual([undefined, 'one', 'one'])
  void pages.relaunch('/a')
  await come('/a')
  expect(pages.stack[0]!.unit).toEqual(current)
})
