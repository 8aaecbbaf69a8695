/*
 * Checks that a wheel's sheet returns the displayed values, for linked wheels and for a long list.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('确认 selects the value that a wheel shows, even while the wheel is turning', async () => {
  const { top } = await openPhone({ path: '#kit/d-select' })
  const sheet = top.getByRole('dialog')
  // Picks the labels out of the JSON that the page prints, in order.
  const readChoice = async () => (await top.locator('pre').innerText()).match(/(?<="label": ").*(?=")/g)

  await top.getByRole('button', { name: '级联' }).click()
  await sheet.getByText('耗材').click()
  await sheet.getByText('切削液').click()
  await sheet.getByText('确认').click()
  await sheet.waitFor({ state: 'detached' })
  expect(await readChoice()).toEqual(['耗材', '切削液'])

  await top.getByRole('button', { name: '长列表' }).click()
  await sheet.getByText('第 261 号仓库').waitFor({ state: 'attached' })
  // 确认 follows at once, without waiting for the wheel to come to rest.
  await sheet.getByRole('listbox').evaluate((wheel) => wheel.scrollBy(0, 360))
  await sheet.getByText('确认').click()
  await sheet.waitFor({ state: 'detached' })
  expect(await readChoice()).toEqual(['第 261 号仓库'])
})
