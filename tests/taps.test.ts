// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { h, render } from 'vue'
import { blockDoubleTaps, fixEventTimes } from '../src/shell/taps'

blockDoubleTaps()

/** Draws the buttons; what each tap by `tap` has hit stands in the answer. */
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
  Object.defineProperty(event, 'isTrusted', { value: true })
  Object.defineProperty(event, 'timeStamp', { value: at })
  document.getElementById(id)!.dispatchEvent(event)
}

/** Two quick taps on one spot; the answer says whether the second one counts. */
function isSecondTapCounted(first: string, second: string): boolean {
  const clicks = renderButtons()
  tap(first, now)
  tap(second, now + 100)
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
])('after a tap on "%s" the second half of a double tap on "%s" counts: %s', (first, second, isCounted) => {
  expect(isSecondTapCounted(first, second)).toBe(isCounted)
})

test.each([
  ['before it stood there', 650, false],
  ['before anybody could see it', 900, false],
  ['once it was seen', 1000, true],
])('a second tap on what a slow phone shows 700 ms after the first: %s', (_, at, isCounted) => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'performance'] })
  const clicks = renderButtons()
  // What was tapped before is over.
  dispatchEvent(new Event('pointercancel'))
  const elementMock = vi.spyOn(document, 'elementFromPoint').mockImplementation(() => document.getElementById('open'))
  const start = performance.now()
  tap('open', start)
  vi.advanceTimersByTime(700)
  elementMock.mockImplementation(() => document.getElementById('one'))
  vi.advanceTimersByTime(Math.max(0, at - 700))
  tap('one', start + at)
  vi.useRealTimers()
  elementMock.mockRestore()
  expect(clicks).toEqual(isCounted ? ['open', 'one'] : ['open'])
})

test('a page that was opened by a fast clock goes on to work once it has been set right', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 })
  fixEventTimes()
  const clicks = vi.fn()
  render(h('button', { onClick: clicks }, h('i', { onClick: clicks })), document.body)
  vi.useRealTimers()
  document.querySelector('i')!.dispatchEvent(new Event('click', { bubbles: true }))
  expect(clicks).toHaveBeenCalledTimes(2)
})
