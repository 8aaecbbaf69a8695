/*
 * Checks in the browser that a failed save of a visit loses nothing: the typed purpose stays, and
 * the same button stores it later.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('a broken save says so, keeps what was typed, and works at the next tap', async () => {
  const phone = await openPhone({ path: '#/pages/visit/list' })
  await phone.top.getByRole('button', { name: '华东电机' }).click()
  await phone.top.getByLabel('目的').fill('交付新样机')
  // Meets the first save only, so the second tap succeeds.
  await phone.control('fault', { path: '/visits/v2', status: 502 })
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.page.getByText('请求出错！').waitFor()
  expect(await phone.top.getByLabel('目的').inputValue()).toBe('交付新样机')
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.top.getByRole('button', { name: '华东电机 已完成 交付新样机' }).waitFor()
})
