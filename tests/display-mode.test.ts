import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('the large mode enlarges text everywhere, and its tabs wait for a login', async () => {
  const phone = await openPhone({ path: '#kit/kolt-tabbar' })
  const tabs = phone.top.getByRole('navigation').filter({ hasText: '我的' })
  await tabs.getByText('企业').waitFor()
  const size = () => phone.top.evaluate((page) => parseFloat(getComputedStyle(page).fontSize))
  const before = await size()
  await phone.top.getByRole('button', { name: 'large' }).click()
  await tabs.waitFor({ state: 'detached' })
  expect(await size()).toBeGreaterThan(before * 1.25)
  await phone.page.reload()
  await expect.poll(size).toBeGreaterThan(before * 1.25)
})
