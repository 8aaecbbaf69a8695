// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { h, render } from 'vue'
import { ignoreEchoes, outliveClock } from '../src/shell/taps'

ignoreEchoes()

/** Two quick taps on one spot; the answer says whether the second one counts. */
function counts(first: string, second: string): boolean {
  document.body.innerHTML = `
    <button id="open"></button><button id="send" data-every-tap="send"></button>
    <div data-every-tap><button id="one"></button><button id="two"></button></div>
    <div data-every-tap><button id="other"></button></div>
    <button id="ann" data-every-tap="people"></button><button id="ben" data-every-tap="people"></button>`
  const heard: string[] = []
  document.body.onclick = ({ target }) => void heard.push((target as Element).id)
  for (const id of [first, second]) {
    const tap = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: 5, clientY: 5 })
    Object.defineProperty(tap, 'isTrusted', { value: true })
    Object.defineProperty(tap, 'timeStamp', { value: now + heard.length * 100 })
    document.getElementById(id)!.dispatchEvent(tap)
  }
  now += 1000
  return heard.length === 2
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
])('after a tap on "%s" the second half of a double tap on "%s" counts: %s', (first, second, does) => {
  expect(counts(first, second)).toBe(does)
})

test('a page that was opened by a fast clock goes on to work once it has been set right', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 })
  outliveClock()
  const heard = vi.fn()
  render(h('button', { onClick: heard }, h('i', { onClick: heard })), document.body)
  vi.useRealTimers()
  document.querySelector('i')!.dispatchEvent(new Event('click', { bubbles: true }))
  expect(heard).toHaveBeenCalledTimes(2)
})
