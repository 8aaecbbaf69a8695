// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { pages } from '../src/shell/pages'
import { followSideSwipe } from '../src/shell/side-swipe'

const load = async () => ({ default: {} })
pages.register([
  { path: '/home', meta: { isQuit: true }, window: {}, load },
  { path: '/page', meta: {}, window: {}, load },
  { path: '/table', meta: {}, window: { popGesture: 'none' }, load },
])
followSideSwipe()

function swipe([fromX, fromY]: number[], [toX, toY]: number[], style = '') {
  const target = document.body.appendChild(document.createElement('div'))
  target.setAttribute('style', style)
  const dispatchTouch = (name: string, clientX?: number, clientY?: number) => {
    // Both lists carry the same point, even for `touchend`, where a real browser leaves the lifted
    // finger out of `touches`.
    const touches = [{ clientX, clientY }]
    // The event has to bubble, because it is dispatched on a new element that has no listener of
    // its own.
    target.dispatchEvent(Object.assign(new Event(name, { bubbles: true }), { touches, changedTouches: touches }))
  }
  dispatchTouch('touchstart', fromX, fromY)
  dispatchTouch('touchend', toX, toY)
  target.remove()
}

// Each row gives the start and end points. From 5, 300 to 180, 320 is 175 across and 20 down, a
// sideways swipe; to 120, 500 it is 115 across and 200 down, so the vertical part wins.
test.each<[string, string, number[], number[], string, boolean]>([
  ['from the edge closes the page', '/page', [5, 300], [180, 320], '', true],
  ['that starts away from the edge does nothing', '/page', [60, 300], [300, 320], '', false],
  ['that goes mainly downwards does nothing', '/page', [5, 300], [120, 500], '', false],
  ['over a signature field only draws', '/page', [5, 300], [180, 320], 'touch-action: none', false],
  ['does nothing on a page that disables swipes', '/table', [5, 300], [180, 320], '', false],
  ['on the home page does not close the app', '/home', [5, 300], [180, 320], '', false],
])('a swipe %s', async (_, path, from, to, style, closes) => {
  // The cases share one page stack, so each starts again from the home page.
  await pages.relaunch('/home')
  if (path !== '/home') await pages.open(path)
  const before = pages.stack.length
  swipe(from, to, style)
  // The stack is read without waiting, so a page must leave it during `touchend`. The difference
  // must be exactly 1 or 0, so closing two pages would fail too.
  expect(before - pages.stack.length).toBe(Number(closes))
})
