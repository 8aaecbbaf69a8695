// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { h, render } from 'vue'
import { blockDoubleTaps, fixEventTimes } from '../src/shell/taps'

// Installed once for the whole file, so the last tap is remembered from one test to the next, and
// the tests have to keep their taps apart.
blockDoubleTaps()

/** Renders the buttons, and returns the ids of those that `tap` has hit. */
function renderButtons(): string[] {
  document.body.innerHTML = `
    <button id="open"></button><button id="send" data-every-tap="send"></button>
    <div data-every-tap><button id="one"></button><button id="two"></button></div>
    <div data-every-tap><button id="other"></button></div>
    <button id="ann" data-every-tap="people"></button><button id="ben" data-every-tap="people"></button>`
  const clicks: string[] = []
  document.body.onclick = ({ target }) => void clicks.push((target as Element).id)
  return clicks
}
function tap(id: string, at: number) {
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: 5, clientY: 5 })
  // Events made by a script have a read-only `isTrusted` of false. An own property hides it, and
  // likewise the time, so the event passes for a real tap at a chosen moment.
  Object.defineProperty(event, 'isTrusted', { value: true })
  Object.defineProperty(event, 'timeStamp', { value: at })
  document.getElementById(id)!.dispatchEvent(event)
}

/** Whether the second of two quick taps on one spot counts. */
function isSecondTapCounted(first: string, second: string): boolean {
  const clicks = renderButtons()
  tap(first, now)
  tap(second, now + 100)
  // Moves on by a second, so the first tap of the next case isn't taken for a quick repetition of
  // this one.
  now += 1000
  return clicks.length === 2
}
let now = 1000

test.each([
  ['open', 'open', true],
  ['open', 'one', false],
  ['open', 'send', false],
  ['one', 'two', true],
  ['one', 'other', false],
  ['ann', 'ben', true],
  ['ann', 'send', false],
])('a quick second tap on one spot, on "%s" and then on "%s", counts: %s', (first, second, isCounted) => {
  expect(isSecondTapCounted(first, second)).toBe(isCounted)
})

test.each([
  ['is ignored before it appears', 650, false],
  ['is ignored if it has only just appeared', 900, false],
  ['counts once it has been visible for a moment', 1000, true],
  ['counts even if the phone has been busy since then', 1000, true, true],
])('a second tap on the spot where an element appears %s', (_, at, isCounted, isBusy = false) => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'setTimeout', 'performance'] })
  const clicks = renderButtons()
  // Ends the previous tap.
  dispatchEvent(new Event('pointercancel'))
  const elementMock = vi.spyOn(document, 'elementFromPoint').mockImplementation(() => document.getElementById('open'))
  const start = performance.now()
  tap('open', start)
  // The element appears 700 ms after the first tap. A tap at 900 comes 200 ms later and is
  // ignored; one at 1000 comes 300 ms later and counts.
  vi.advanceTimersByTime(700)
  elementMock.mockImplementation(() => document.getElementById('one'))
  if (isBusy) {
    vi.advanceTimersToNextFrame()
    vi.advanceTimersByTime(1)
    // The tap at 1000 is handled at 1100, so its own time has to decide, not the time of handling.
    vi.spyOn(performance, 'now').mockReturnValue(start + at + 100)
  } else vi.advanceTimersByTime(Math.max(0, at - 700))
  tap('one', start + at)
  vi.restoreAllMocks()
  vi.useRealTimers()
  expect(clicks).toEqual(isCounted ? ['open', 'one'] : ['open'])
})

test("events still reach the page after the phone's clock was set back", () => {
  // The listeners are attached ten minutes ahead of the real clock. Vue stamps an event at its
  // first handler and compares the stamp at later ones, so two nested handlers are needed here.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 })
  fixEventTimes()
  const clicks = vi.fn()
  render(h('button', { onClick: clicks }, h('i', { onClick: clicks })), document.body)
  vi.useRealTimers()
  document.querySelector('i')!.dispatchEvent(new Event('click', { bubbles: true }))
  expect(clicks).toHaveBeenCalledTimes(2)
})
