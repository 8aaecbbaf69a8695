import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'

const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

async function choose(phone: Phone, button: string, ...names: string[]) {
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText(button, { exact: true }).click()
  await (await chooser).setFiles(names.map((name) => ({ name, mimeType: 'image/png', buffer: picture })))
}

test('a refused picture stays with a way to retry, and no tile takes the file of another', async () => {
  const phone = await openPhone({ path: '#kit/d-upload-image' })
  const value = phone.top.locator('output')
  await phone.control('fault', { path: '/space', delay: 100 })
  await phone.control('fault', { path: '/space', status: 502 })
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await choose(phone, '上传图片', '一.png', '二.png', '三.png')

  await phone.page.getByText('空间已满').waitFor()
  const retry = phone.top.getByRole('button', { name: '点击重试' })
  await expect.poll(() => retry.count()).toBe(2)
  expect(await value.textContent()).toBe('现场.png 一.png')

  await retry.last().click()
  await expect.poll(() => value.textContent()).toBe('现场.png 一.png 三.png')
  await retry.click()
  await expect.poll(() => value.textContent()).toBe('现场.png 一.png 二.png 三.png')
})

test('a picture deleted while it is sent never comes back', async () => {
  const phone = await openPhone({ path: '#kit/d-upload-image' })
  await phone.control('fault', { path: '/space', delay: 600 })
  await choose(phone, '上传图片', '一.png', '二.png')
  await phone.top.getByRole('button', { name: '删除' }).nth(1).click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => phone.top.locator('output').textContent()).toBe('现场.png 二.png')
})
