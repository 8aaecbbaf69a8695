/*
 * Makes chosen requests fail while a user fills in forms on a phone, and checks what the form then
 * keeps, marks as outdated, asks and finally saves. Faults are armed through phone.control or a
 * page route before the action that sends the request. Their number matters: one is armed for each
 * request that should fail, so that the attempt after them succeeds. Results are read from fields,
 * notes and dialogs, except in the first test, which also reads the body of the save request.
 */
import { expect, test } from 'vitest'
import type { FieldValue, SavedFormRecord } from '../src/components/kolt-form/types'
import { openPhone } from './phone'
import { button, confirmSheet, holdRequests, logIn, openRecord, waitForMessage, typeNumber } from './steps'

test('after a failed quote, a save loads the quoted fields again, except those that the user has filled in', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await top.getByLabel('拜访目的').fill('年度回访')
  const field = (label: string) => top.getByLabel(label, { exact: true })
  const choose = async (customer: string) => {
    await field('客户名称').fill(customer)
    await field('客户名称').blur()
  }
  await choose('昆山恒泰模具有限公司')
  // A filled contact shows that the first quote has arrived. Only then is the phone number read,
  // as the old value that must not be saved later.
  await expect.poll(() => field('联系人').inputValue()).not.toBe('')
  const before = await field('联系电话').inputValue()

  // One fault hits the quote for the new customer, the other hits the new attempt made by the
  // first save. With only one, that save would get its data and the confirmation would not appear.
  for (const _ of [1, 2]) await phone.control('fault', { path: '/excuter', command: 'autoQuote', break: 'before' })
  await choose('宁波东海精工机械有限公司')
  await top.getByText('没有随「客户名称」更新').first().waitFor()
  await button(phone, '保存').click()
  await page.getByText('「联系人」、「联系电话」没有随「客户名称」更新').waitFor()
  await page.getByText('返回填写').click()

  // A contact entered by hand is no longer outdated. The phone number still is, so the next save
  // has to request the quote again.
  await field('联系人').fill('周工')
  await field('联系人').blur()
  // The wait starts before the click, or a fast request could be missed. A request without a body
  // has null as its post data and counts as no match.
  const saveRequest = page.waitForRequest((request) => request.postData()?.includes('dataCreateFunctionSaveFormData') ?? false)
  await button(phone, '保存').click()
  const record: SavedFormRecord = JSON.parse(new URLSearchParams((await saveRequest).postData()!).get('formData')!)
  const values = (record.formElements as FieldValue[]).map(({ rv }) => rv)
  expect(values).toContain('周工')
  // The old number must be gone from the record, which proves that the quote was loaded before the
  // save and not after it.
  expect(values).not.toContain(before)
  await page.getByText('数据保存成功').waitFor()
})

test('saving an unknown customer offers to clear the previous contact, but not a phone number that the user has entered', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  const field = (label: string) => top.getByLabel(label, { exact: true })
  await top.getByLabel('拜访目的').fill('年度回访')
  await field('客户名称').fill('昆山恒泰模具有限公司')
  await field('客户名称').blur()
  await expect.poll(() => field('联系人').inputValue()).not.toBe('')
  await field('联系电话').fill('13900001111')
  // The field is not left here. The click on the save button does that, so the save itself has to
  // deal with the customer that was just typed.
  await field('客户名称').fill('路边小店')
  await button(phone, '保存').click()
  // The user has entered this number.
  await page.getByText('「联系人」没有随「客户名称」更新').waitFor()
  await page.getByText('清空并保存').click()
  await expect.poll(() => field('联系人').inputValue()).toBe('')
  expect(await field('联系电话').inputValue()).toBe('13900001111')
})

test('replacing the barcode of a row by an unknown one marks 商品, 单位 and 单价 as not updated', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  const code = top.getByRole('textbox', { name: '条码', exact: true })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
  await button(phone, '关闭').click()
  await button(phone, '添加').click()
  await code.fill('6921500300114')
  await button(phone, '保存').click()
  // The row is found by the product name, which the barcode brought in, so the later replacement
  // starts from a row with quoted values.
  await top.locator('tbody').getByText('三相异步电动机').click()
  await page.getByText('编辑行', { exact: true }).click()
  await code.fill('404')
  await code.blur()
  // Collects the labels of the rows that carry the note. Comparing the whole list also proves that
  // no other field is marked.
  const notes = top.locator('.form-row', { hasText: '没有随「条码」更新' }).locator('label')
  // The amount has no note, because it is computed.
  await expect.poll(() => notes.allInnerTexts()).toEqual(['商品', '单位', '单价'])
})

test('totals that failed to update are marked, and the user can save anyway after a confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await openRecord(phone, 'showcase', 'everything-edit')
  await top.locator('tbody tr', { hasText: '同步带' }).click()
  await phone.page.getByText('编辑行').click()
  // The form requests them again when it appears.
  for (const _ of [1, 2]) await phone.control('fault', { path: '/excuter', command: 'pageCalculate', break: 'before' })
  await typeNumber(phone, '数量', '7')
  const text = '可能没有随「数量」更新'
  const outdatedNote = top.getByText(text)
  await outdatedNote.waitFor()
  // This saves the row, not the record. The second fault then hits the totals of the form, so the
  // note has to appear there too.
  await button(phone, '保存').click()
  await top.getByText('行计算的数据没有更新').waitFor()
  await top.locator('.form-row', { hasText: '明细合计' }).filter({ hasText: text }).waitFor()

  // Unlike a broken connection, this fault is an answer from the server with an error code and a
  // message, which the form can show.
  const failCommand = (command: string) => phone.control('fault', { path: '/excuter', command, code: 500, msg: '除数不能为零' })
  const confirmation = phone.page.getByRole('alertdialog').filter({ hasText: '由「数量」计算的数据没有更新，请核对。' })
  await failCommand('pageCalculate')
  await button(phone, '保存').click()
  await confirmation.getByRole('button', { name: '返回核对' }).click()
  // The total is requested once more before the old one is saved.
  for (const command of ['pageCalculate', 'pageCalculate', 'dataUpdateFunctionSaveFormData']) await failCommand(command)
  // The three faults are used in order: the first calculation fails and leads to the confirmation,
  // the second fails after 仍然保存, and the third refuses the save itself.
  await button(phone, '保存').click()
  await confirmation.getByRole('button', { name: '仍然保存' }).click()
  await phone.page.getByRole('dialog').filter({ hasText: '除数不能为零' }).getByRole('button').click()
  // A refused save must not remove the mark, because the total is still the old one.
  await outdatedNote.waitFor()
  // No fault is left, so the calculation succeeds, the note goes away and the record is saved
  // without a confirmation.
  await button(phone, '保存').click()
  await outdatedNote.waitFor({ state: 'detached' })
  await phone.page.getByText('数据保存成功').waitFor()
})

test('if the login has expired, a save that requests a quote only asks for a login', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await openRecord(phone, 'crm', 'visit-edit')
  const customer = top.getByLabel('客户名称', { exact: true })
  await customer.waitFor()
  // The login expires only after the form has loaded, so that the quote and the save are the first
  // to notice it.
  await phone.control('expire')
  await customer.fill('宁波东海精工机械有限公司')
  await button(phone, '保存').click()
  await button(phone, '登录').waitFor()
  // An expired login must not be treated as a failed quote, which would ask the user to confirm
  // outdated fields.
  expect(await page.getByRole('alertdialog').count()).toBe(0)
  await top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await expect.poll(() => customer.inputValue()).toBe('宁波东海精工机械有限公司')
  await button(phone, '保存').click()
  await page.getByText('数据保存成功').waitFor()
})

test('a selection field whose options failed to load keeps its value, and loads the options on a tap', async () => {
  const phone = await openPhone({ as: '李敏' })
  const lists = ['/sys_enum/batch', '/sys_enum/batch/tree']
  // An editable form loads them early, and once more after a failure.
  for (const path of [...lists, ...lists]) await phone.control('fault', { path, break: 'before' })
  await openRecord(phone, 'showcase', 'everything-edit')
  const { top } = phone
  await top.getByText('选项没有加载成功').first().waitFor()
  const region = top.getByLabel('级联选择', { exact: true })
  // The options are not loaded yet, so this text has to come from the record and not from the
  // list.
  expect(await region.innerText()).toBe('江苏省/苏州市/工业园区')
  await region.click()
  await top.getByRole('option', { name: '工业园区' }).waitFor()
  // Confirming without a choice must keep the value, which shows that the loaded options were
  // matched with it.
  await confirmSheet(phone)
  expect(await region.innerText()).toBe('江苏省/苏州市/工业园区')
  expect(await button(phone, '大号').getAttribute('aria-pressed')).toBe('true')
})

test('a form whose field components fail to load shows an error and opens at the next try', async () => {
  const phone = await openPhone({ as: '李敏' })
  const openForm = () => phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'parcel-create' })
  // Aborts requests with this name in their address, so the form cannot get one of its field
  // components.
  await phone.page.route(/b-map-pickup/, (call) => call.abort())
  await openForm()
  await waitForMessage(phone, '表单加载失败，请检查网络后重新打开')
  await phone.page.unroute(/b-map-pickup/)
  await button(phone, '返回').click()
  await openForm()
  await phone.top.locator('.b-form').waitFor()
})

test("a refused save adds a required field that is new on the server, and keeps the user's input", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await phone.control('longForm', { fields: 2 })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'inspection', functionId: 'inspection-create' })
  const field = top.locator('.b-form').getByRole('textbox')
  await field.nth(0).fill('正常')
  await field.nth(1).fill('有异响')
  // The server now expects three fields while the open form still has two, so the save is refused
  // for the missing one.
  await phone.control('longForm', { fields: 3 })
  // Holding back the new definition keeps the page between the refusal and the new form, long
  // enough to check the save button.
  const release = await holdRequests(phone, /dataCreateFunctionShowFormDef/)
  await button(phone, '保存').click()
  const errorDialog = page.getByRole('dialog').filter({ hasText: '不能为空' })
  await errorDialog.getByRole('button').click()
  // A row or photo added now would be lost with the old form.
  expect(await button(phone, '保存').isDisabled()).toBe(true)
  release()
  // The third field exists only in the new form, so filling it waits for the replacement. The
  // second field is read afterwards to prove that its input was carried over.
  await field.nth(2).fill('已更换')
  expect(await field.nth(1).inputValue()).toBe('有异响')
  await button(phone, '保存').click()
  await page.getByText('数据保存成功').waitFor()
})
