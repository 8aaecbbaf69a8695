import { expect, test } from 'vitest'
import { openPhone } from './phone'

const recordPage = '/pages/enterprise/form-page/index'
const excuter = (fn: string) => `/bizs/run_crm/functions/${fn}/excuter`

test('a save without a connection says so once, keeps everything, and the next tap sends once', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(recordPage, { bizId: 'crm', functionId: 'customer-create' })
  const name = phone.top.getByLabel('客户名称')
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.top.getByText('请输入内容').first().waitFor()

  await name.fill('太仓永兴液压件厂')
  await phone.top.getByRole('button', { name: 'B 类客户' }).click()
  await phone.control('fault', { path: excuter('customer-create'), command: 'dataCreateFunctionSaveFormData', break: 'before' })
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.page.getByText('请求出错！').waitFor()
  expect(await name.inputValue()).toBe('太仓永兴液压件厂')

  const sent: string[] = []
  phone.page.on('request', (request) => request.postData()?.includes('dataCreateFunctionSaveFormData') && sent.push(request.url()))
  await phone.top.getByRole('button', { name: '保存' }).dblclick()
  await phone.page.getByText('数据保存成功').waitFor()
  expect(sent).toHaveLength(1)
})
