/*
 * Drives forms on a simulated phone through the parts that need pictures: recognition of
 * photographed documents, uploads and barcodes. The tests open a record of `showcase`, act through
 * visible labels and roles, and read the results back from the page. An upload goes through the
 * file chooser with one tiny picture kept in memory, so no file on disk is needed.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, openRecord, pause, waitForMessage } from './steps'

const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

/**
 * `page` counts both the upload buttons and the delete buttons in the panel. Page 1 therefore has
 * to follow page 0: the wait for the second delete button would never end with one picture.
 */
async function photograph(phone: Phone, page: number, name: string) {
  // The listener has to exist before the click, or the event could be missed.
  const chooser = phone.page.waitForEvent('filechooser')
  await button(phone, '点击上传').nth(page).click()
  await (await chooser).setFiles({ name, mimeType: 'image/png', buffer: picture })
  const panel = phone.top.getByRole('dialog')
  await panel.getByRole('button', { name: '删除' }).nth(page).waitFor()
  await expect.poll(() => panel.getByRole('progressbar').count()).toBe(0)
}

test("a photographed driving licence fills the form, even if one of its pages can't be recognised", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await openRecord(phone, 'showcase', 'everything-edit')
  const field = (label: string) => top.getByLabel(label, { exact: true })
  // Emptied first, so that the number checked below can only come from the recognition.
  await field('身份证号').fill('')
  await top.locator('.form-row', { hasText: '身份证号' }).getByRole('button', { name: '拍照识别' }).click()
  // Two kinds of documents can fill this field.
  await top.getByRole('option', { name: '驾驶证' }).click()
  await button(phone, '确认').click()
  await page.getByText('驾驶证主页').waitFor()
  await pause(phone)
  await button(phone, '确认').last().click()
  await waitForMessage(phone, '没有图像信息')

  await photograph(phone, 0, '主页.png')
  // Both pages get the same bytes. Just the file name and the page differ, so the picture itself
  // can't be the reason for the failure.
  await photograph(phone, 1, '模糊.png')
  await button(phone, '确认').last().click()
  await waitForMessage(phone, '驾驶证副页识别失败')
  expect([await field('证件姓名').inputValue(), await field('身份证号').inputValue()]).toEqual(['魏国强', '320502198501013017'])
  await page.getByText('驾驶证副页', { exact: true }).waitFor()
})

test('closing the panel for photos of documents cancels a running upload, and the form can be saved at once', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-edit')
  await phone.top.locator('.form-row', { hasText: '证件有效期至' }).getByRole('button', { name: '拍照识别' }).click()
  // Held before a file is chosen, so that the progress bar is still there when the panel is
  // cancelled.
  await holdRequests(phone, /\/space\//)
  const chooser = phone.page.waitForEvent('filechooser')
  await button(phone, '点击上传').first().click()
  await (await chooser).setFiles({ name: '正面.png', mimeType: 'image/png', buffer: picture })
  await phone.top.getByRole('dialog').getByRole('progressbar').waitFor()
  await button(phone, '取消').click()
  await phone.top.getByRole('dialog').waitFor({ state: 'hidden' })
  // Nothing here releases the held request, so a save that waited for the upload wouldn't reach
  // the message.
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
})

test('a saved record shows its number as a barcode, and a new record shows a sample barcode', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-show')
  const code = phone.top.getByRole('img', { name: /^条码 / })
  const number = await phone.top.locator('.form-row', { hasText: '自动编号' }).locator('.field-value').innerText()
  expect(await code.getAttribute('aria-label')).toBe(`条码 ${number}`)
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
  await phone.top.getByRole('img', { name: '条码 1234567890' }).waitFor()
})
