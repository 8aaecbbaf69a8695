/*
 * Checks in a real page that tapping a tab centres both the tab and its marker in the strip, by
 * polling their positions until the scrolling has ended.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('a tapped tab scrolls to the centre, and the marker moves below the tab', async () => {
  const phone = await openPhone({ path: '#kit/d-tabs' })
  const strip = phone.top.locator('.d-tabs').first()
  const isInMiddle = (selector: string) =>
    strip
      .locator(selector)
      .first()
      .evaluate((element) => {
        const { left, width } = element.getBoundingClientRect()
        const box = element.closest('.d-tabs')!.getBoundingClientRect()
        // Compares the two centres and allows less than 2 pixels for rounding.
        return Math.abs(left + width / 2 - box.left - box.width / 2) < 2
      })
  await strip.getByText('抄送给我的事务').click()
  await expect.poll(() => isInMiddle('[aria-selected=true]')).toBe(true)
  await expect.poll(() => isInMiddle('.d-tabs-marker')).toBe(true)
})
