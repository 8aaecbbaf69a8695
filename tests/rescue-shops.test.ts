/*
 * Checks how distances are rounded and walks through the choice of a repair shop, from the missing
 * location to the return to the task. The long test is one chain: each part starts on the screen
 * that the previous one left, and a fault is set just before the request that it should hit.
 * Repeating the same action after the failure must then succeed.
 */
import { expect, test } from 'vitest'
import { farText } from '../src/components/rescue/distance'
import { rescuer } from '../src/components/rescue/roles'
import { openPhone } from './phone'
import { button, waitForMessage } from './steps'

// Metres become kilometres with one decimal, halves rounded up. 150 is the telling case:
// `(0.15).toFixed(1)` gives 0.1, because the stored number lies just below 0.15, but 0.2 is
// expected.
test.each([
  [0, '0.0km'],
  [50, '0.1km'],
  [150, '0.2km'],
  [1234, '1.2km'],
  [1250, '1.3km'],
])('a distance of %i metres is shown as %s', (metres, text) => expect(farText(metres)).toBe(text))

test('repair shops are listed after the location was permitted, and failed requests can be repeated', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await phone.open('/pages/rescue/index/index', { id: await phone.control('rescueTask', { as: '李敏' }) })
  await phone.open('/pages/rescue/recommend/index', { type: 'repair' })
  await top.getByText('未获取到您的定位信息').waitFor()
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 31.3012, longitude: 120.6708 })
  await button(phone, '重新加载').click()

  const first = top.getByRole('article').first()
  await first.getByText('顺达汽修').waitFor()
  // The panel stays below the map in landscape, too.
  await page.setViewportSize({ width: 844, height: 390 })
  // The layout follows the new viewport with a delay, so the position is polled instead of read
  // once.
  await expect.poll(async () => (await top.locator('.drag-panel').boundingBox())!.y).toBeGreaterThan(90)
  await page.setViewportSize({ width: 390, height: 844 })
  const byGrade = button(phone, '评分最优')
  await phone.control('fault', { path: 'getMaintenanceShopList', code: 500, msg: '系统繁忙' })
  await byGrade.click()
  await waitForMessage(phone, '系统繁忙')
  // A failed sort must leave both the old order and the unpressed button, so that the button
  // doesn't claim an order that the list lacks.
  expect(await byGrade.getAttribute('aria-pressed')).toBe('false')
  await first.getByText('顺达汽修').waitFor()
  await byGrade.click()
  await first.getByText('评分4.9').waitFor()

  const marker = top.locator('.kolt-map').getByRole('button', { name: '恒通汽修' })
  await marker.click()
  const card = top.locator('.van-swipe').getByRole('button', { name: '恒通汽修' })
  // The viewport is 390 wide, so a smaller x means that the tap on the marker has swiped the card
  // into view.
  await expect.poll(async () => (await card.boundingBox())?.x).toBeLessThan(390)
  await card.click()
  await top.getByRole('heading', { name: '恒通汽修' }).waitFor()
  await button(phone, '查看全部评论').click()
  // `nth` counts from zero, so this waits for the 20th comment. The next load fails, and after the
  // retry 25 rows show that nothing was lost or doubled.
  await top.getByRole('article').nth(19).waitFor()
  await phone.control('fault', { path: 'getMaintenanceShopAllComment', break: 'before' })
  await top.locator('.end').scrollIntoViewIfNeeded()
  await button(phone, '加载失败，点击重试').click()
  await top.getByText('没有更多了').waitFor()
  await expect.poll(() => top.locator('.rows li').count()).toBe(25)

  await button(phone, '返回').click()
  await button(phone, '选择').click()
  await button(phone, '接单').waitFor()
})
