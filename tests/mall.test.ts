/*
 * Checks the mock goods API directly and the mall's home page through a browser. Fake timers
 * surround each test, so the API cases need no real waiting. The two page tests switch back to
 * real timers before they open a phone, because waiting on a live page needs a running clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { goodsApi } from '@/pages/internal-mall/mock'
import { openPhone } from './phone'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['全部', 1, 10, 13, true],
  ['全部', 2, 3, 13, false],
  ['', 3, 0, 13, false],
  ['岚小熊', 2, 1, 11, false],
  ['办公文具', 1, 0, 0, false],
])('goodsApi returns the goods of the catalogue "%s" on page %i', async (catalogue, page, count, totalCount, hasNext) => {
  const response = goodsApi(page, 10, catalogue)
  // The call is made before the clock moves; awaiting it first would hang if the answer depends on
  // a faked timer.
  await vi.advanceTimersByTimeAsync(1000)
  const { list, ...rest } = await response
  expect([list.length, rest.totalCount, rest.hasNext]).toEqual([count, totalCount, hasNext])
})

test('the magnifier opens the search page, and on the search page it only focuses the field', async () => {
  vi.useRealTimers()
  const { page, top } = await openPhone({ path: '#/pages/internal-mall/index/index' })
  const box = top.getByRole('search')
  const tapMagnifier = async () => {
    const { x, y, height } = (await box.boundingBox())!
    // A tap 20 pixels from the left edge hits the magnifier instead of the middle of the field.
    await page.touchscreen.tap(x + 20, y + height / 2)
  }
  await box.waitFor()
  await tapMagnifier()
  const field = top.getByPlaceholder('请输入关键字')
  await field.fill('双肩包')
  // `fill` leaves the focus in the field, so without the blur the check below would prove nothing.
  await field.blur()
  await tapMagnifier()
  expect(await field.evaluate((it) => it === document.activeElement)).toBe(true)
  await page.goBack()
  await top.getByRole('button', { name: '全部目录' }).waitFor()
})

test('a catalogue selected from the full list is shown on the home page', async () => {
  vi.useRealTimers()
  const phone = await openPhone({ path: '#/pages/internal-mall/index/index' })
  await phone.top.getByRole('button', { name: '全部目录' }).click()
  await phone.top.getByRole('button', { name: '岚小熊' }).click()
  await phone.top.getByRole('tab', { name: '岚小熊', selected: true }).waitFor()
  await phone.top.getByText('周年纪念款 岚小熊双肩包').last().waitFor()
  expect(await phone.top.getByText('周年纪念款', { exact: true }).filter({ visible: true }).count()).toBe(0)
})
