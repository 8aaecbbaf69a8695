import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'

async function act(phone: Phone, file: string, action: string) {
  await phone.top.getByRole('button', { name: file, exact: true }).first().click()
  await phone.top.getByText(action, { exact: true }).click()
}

test('a file that cannot be downloaded ends alone, and may be tried again', async () => {
  const phone = await openPhone({ path: '#kit/annex-upload' })
  const contract = '启岚机械2026年度设备维保框架合同（终稿）.pdf'
  await phone.control('fault', { path: '/space/pic_logo_buildings-2_5r6E5rmW57K-5a-G', delay: 1500 })
  await act(phone, contract, '下载')
  await act(phone, '报价单.xlsx', '下载')
  await phone.page.getByText('报价单.xlsx下载失败').waitFor()
  await phone.page.getByRole('button', { name: '重新下载' }).click()
  await phone.page.getByText('报价单.xlsx下载失败').waitFor()
  await phone.page.getByRole('button', { name: '取消' }).click()
  await phone.page.getByText(`${contract}下载完成`).waitFor()
})

test('a refused file does not join the attachments', async () => {
  const phone = await openPhone({ path: '#kit/annex-upload' })
  const add = async () => {
    const chooser = phone.page.waitForEvent('filechooser')
    await phone.top.getByText('上传附件').click()
    await (await chooser).setFiles({ name: '说明.txt', mimeType: 'text/plain', buffer: Buffer.from('说明') })
  }
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await add()
  await phone.page.getByText('空间已满').waitFor()
  expect(await phone.top.locator('output').textContent()).toBe('2 个附件')
  await add()
  await phone.top.getByText('3 个附件').waitFor()
})
