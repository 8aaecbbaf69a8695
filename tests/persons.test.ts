import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, openRecord } from './steps'

test('a visit goes to a colleague found in his department, and the record keeps him', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await openRecord(phone, 'crm', 'visit-edit')
  await top.getByLabel('拜访人').click()

  await button(phone, '按部门选').click()
  await top.getByRole('button', { name: '销售部' }).click()
  await top.getByRole('checkbox', { name: '冯雅琴' }).click()
  await top.getByRole('checkbox', { name: '韩立军' }).click()
  expect(await top.getByRole('checkbox', { checked: true }).count()).toBe(1)
  await button(phone, '确定').click()

  expect(await top.getByLabel('拜访人').textContent()).toContain('韩立军')
  await button(phone, '保存').click()
  await page.getByText('数据保存成功').waitFor()
  await openRecord(phone, 'crm', 'visit-edit')
  await top.getByLabel('拜访人').click()
  await button(phone, '移除韩立军').waitFor()
})
