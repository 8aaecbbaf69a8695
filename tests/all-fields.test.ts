/*
 * Fills in the form of the showcase app with awkward input, saves it, and opens the record to
 * compare what is shown. The first test runs through the fields in one go, so later steps rely on
 * the values entered earlier, and one save is refused on purpose before the final one. The second
 * test changes the server's responses to get a field that the user can see but not edit.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, openRecord, typeNumber, waitForClosedSheets } from './steps'

test('the input of every type of field is saved, and shown when the record is opened again', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await openRecord(phone, 'showcase', 'everything-edit')
  // Waits until the sheet has closed, because an open sheet could take the tap meant for the next
  // field.
  const pick = async (label: string, tap: () => Promise<void>) => {
    await top.getByLabel(label, { exact: true }).click()
    await tap()
    await waitForClosedSheets(phone)
  }

  await top.getByLabel('单行文本').fill(' 月底盘点  ')
  await top.getByLabel('金额大写').fill('1,205.30')
  await typeNumber(phone, '不含税金额', '0')
  // A cancelled number is discarded, and a zero stays until another number is typed.
  for (const [number, end] of [
    ['5', '取消'],
    ['', '确认'],
    ['200', '确认'],
  ] as const) {
    await top.getByLabel('不含税金额', { exact: true }).click()
    for (const key of number) await button(phone, key).last().click()
    await button(phone, end).last().click()
    await waitForClosedSheets(phone)
    if (!number) await expect.poll(() => top.getByLabel('不含税金额', { exact: true }).innerText()).toBe('0.00')
  }
  await button(phone, '小号').click()
  await pick('下拉单选', async () => {
    await top.getByRole('listbox').getByText('黄色').click()
    await button(phone, '确认').click()
  })
  await pick('多选', async () => {
    // Tapping toggles a colour. The record shows 绿色,紫色 at the end, so 红色 was selected before and
    // is removed here, while 绿色 stays untouched.
    for (const colour of ['红色', '紫色']) await top.getByText(colour, { exact: true }).click()
    await button(phone, '确定').click()
  })
  // Options no longer offered can be deselected; without a maximum any number can be selected.
  await top.getByRole('button', { name: /电气部分/ }).click()
  await top.getByRole('button', { name: /传动部分/ }).click()
  await top.getByRole('button', { name: '其他原因已停用' }).click()
  await top.getByLabel('手机号码').fill('12')
  // The message about the phone number moves the next field under the finger.
  await pick('证件有效期至', () => page.getByRole('dialog').getByText('取消', { exact: true }).click())
  await pick('证件有效期至', async () => {
    // An unlimited validity is entered as the last year.
    const year = top.getByRole('listbox', { name: '年' })
    const last = year.getByText('2099年')
    // The wheel adds further years when it is scrolled to its end, so this repeats until 2099
    // exists.
    while (!(await last.count())) await year.evaluate((wheel) => (wheel.scrollTop = wheel.scrollHeight))
    await last.click()
    await button(phone, '确认').click()
  })
  await button(phone, '保存').click()
  await top.getByText('请输入正确的手机号码').waitFor()
  // Separators, full-width brackets and a small x are accepted as typed. The saved record shows
  // 13912345678 and 32050119900307104X.
  await top.getByLabel('手机号码').fill('139-1234 5678')
  await top.getByLabel('座机号码').fill('（0512）62881234')
  await top.getByLabel('身份证号').fill('320501 19900307 104x')
  await button(phone, '保存').click()
  await page.getByText('数据保存成功').waitFor()

  await openRecord(phone, 'showcase', 'everything-show')
  const readField = async (label: string) => {
    const row = top.locator('.form-row').filter({ has: page.getByText(label, { exact: true }) })
    return (await row.locator('.field-value').innerText()).trim()
  }
  await top.getByText('月底盘点').waitFor()
  expect(await readField('证件有效期至')).toMatch(/^2099-/)
  const labels = ['单行文本', '金额大写', '不含税金额', '含税金额', '下拉单选', '多选', '手机号码', '身份证号']
  // 含税金额 isn't typed anywhere in this test: its 226.00 follows from the 200.00 entered above.
  expect(await Promise.all(labels.map(readField))).toEqual([
    '月底盘点',
    '壹仟贰佰零伍元叁角',
    '200.00',
    '226.00',
    '黄色',
    '绿色,紫色',
    '13912345678',
    '32050119900307104X',
  ])
  const chosen = await top.locator('.b-options .on').allInnerTexts()
  // The last four characters are enough to identify an option, whatever precedes its name; a
  // shorter name such as 小号 stays whole.
  expect(chosen.map((text) => text.slice(-4))).toEqual(['小号', '已完成', '电气部分', '传动部分'])
  // The steps scroll to the current one without scrolling the page.
  expect(await top.locator('.page-scroll').evaluate(({ scrollTop }) => scrollTop)).toBe(0)
})

test("a masked phone number that the user may not edit doesn't block saving", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.page.route(/functions\/everything-edit\/(info|excuter)/, async (route) => {
    const originalResponse = await route.fetch()
    // Masks the number and takes the field out of the list of editable ones. The pattern stops at
    // a closing brace, so it can't reach into a later object. Saving must then accept 138****0001,
    // which isn't a valid number.
    const body = (await originalResponse.text())
      .replaceAll('13800000001', '138****0001')
      .replace(/(editable[^}]*?)cell_phone_number1,/, '$1')
    await route.fulfill({ response: originalResponse, body })
  })
  await openRecord(phone, 'showcase', 'everything-edit')
  await phone.top.getByText('138****0001').waitFor()
  await phone.top.getByLabel('单行文本').fill('月底盘点')
  await button(phone, '保存').click()
  await phone.page.getByText('数据保存成功').waitFor()
})
