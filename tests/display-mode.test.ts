/*
 * Checks the large-text mode, both when it is switched on by hand and when a phone with enlarged
 * system text offers it. The first test compares computed font sizes, the second accepts the
 * offer, leaves the mode and loads the app again.
 */
import { expect, test } from 'vitest'
import { NativePhone, openNativePhone } from './native-phone'
import { openPhone } from './phone'
import { button } from './steps'

test('the large-text mode enlarges the text, also after a reload, and shows no tab bar without a login', async () => {
  const phone = await openPhone({ path: '#kit/kolt-tabbar' })
  const tabs = phone.top.getByRole('navigation').filter({ hasText: '我的' })
  await tabs.getByText('企业').waitFor()
  const readFontSize = () => phone.top.evaluate((page) => parseFloat(getComputedStyle(page).fontSize))
  const before = await readFontSize()
  await phone.top.getByRole('button', { name: 'large' }).click()
  await tabs.waitFor({ state: 'detached' })
  expect(await readFontSize()).toBeGreaterThan(before * 1.25)
  await phone.page.reload()
  await expect.poll(readFontSize).toBeGreaterThan(before * 1.25)
})

test('if the system text of the phone is enlarged, the app offers the large-text mode once', async () => {
  const native = new NativePhone()
  native.textScale = 1.3
  const { phone } = await openNativePhone(native)
  const { page, top } = phone
  const confirmation = page.getByText(/^手机的字体较大/)
  await confirmation.waitFor()
  await button(phone, '切换').click()
  await top.getByText('应用中心').waitFor()
  await button(phone, '退出关怀模式').click()
  await button(phone, '确认').click()
  await top.getByRole('button', { name: '全部应用' }).waitFor()
  // Going to the address without its hash loads the app anew, which gives the offer a second
  // chance to appear.
  await page.goto(page.url().split('#')[0]!)
  await button(phone, '跳过').click()
  await button(phone, '企业').waitFor()
  // The absence of a dialog can't be awaited, so it gets half a second to appear.
  await page.waitForTimeout(500)
  expect(await confirmation.count()).toBe(0)
})
