/*
 * Holds back server responses while the user goes on working, and checks that a late quote, total
 * or search result doesn't overwrite newer input or interrupt it. The held tests share one order:
 * open a form, install the hold, trigger the request, act as the user, then release the response.
 * A hold that is installed after the trigger could miss the request. Results are read from the
 * fields on the screen, and for the slow connection also from the record that the server stored.
 */
import { expect, test } from 'vitest'
import type { FieldValue } from '../src/components/kolt-form/types'
import type { ListReply } from '../src/http/groups/form'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, openRecord, waitForMessage, tapOn, typeNumber } from './steps'

/**
 * The exact match is needed because one label can contain another: 单价 is also a part of 含税单价, and
 * a loose match would find both fields.
 */
const field = (phone: Phone, label: string) => phone.top.getByLabel(label, { exact: true })

/** Delays the responses to a command. The returned function releases them, and resolves after the app has handled the first one. */
async function holdResponse(phone: Phone, command: string) {
  // Commands share the same address pattern, so the hold picks its requests by a word in them. The
  // caller must do this before the step that sends the command.
  const release = await holdRequests(phone, '**/excuter*', { word: command })
  return async () => {
    // The listener is registered before the release, otherwise a quick response could pass
    // unnoticed. A request without a body counts as no match.
    const responseReceived = phone.page.waitForResponse((it) => it.request().postData()?.includes(command) ?? false)
    release()
    // A response object exists as soon as the headers arrive. Waiting for the end of the body,
    // plus 200 ms, gives the page time to apply the values before a test looks at them.
    await (await responseReceived).finished()
    await phone.page.waitForTimeout(200)
  }
}

test.for([
  ['before the first letter', '', '王经理'],
  ['while the user types', '王经', '理'],
  ['after the last letter', '王经理', ''],
])('a contact that is entered right after the customer stays, even if a quote arrives %s', async ([, before, after]) => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-edit')
  const contact = field(phone, '客户联系人')
  const deliverResponse = await holdResponse(phone, 'autoQuote')
  await field(phone, '客户（自动引用）').fill('台州永固阀门有限公司')
  // Pressing a key in the contact field moves the focus there from the customer field, and selects
  // the old name so that typing replaces it.
  await contact.press('ControlOrMeta+a')
  await phone.page.keyboard.type(before!)
  await deliverResponse()
  // As long as nothing has been typed, the quote may fill in its own contact. The text typed next
  // must replace that name and not be added to it, or the final value would contain both.
  if (!before) expect(await contact.inputValue()).toBe('戚薇')
  await phone.page.keyboard.type(after!)
  expect(await contact.inputValue()).toBe('王经理')
})

test('text of an unfinished IME composition stays when a total arrives', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'purchase', 'purchase-edit', 3)
  const reason = field(phone, '申请事由')
  // Playwright's keyboard can't leave a composition unfinished, so the test talks to the browser
  // through the DevTools protocol, which ties it to Chromium.
  const devTools = await phone.page.context().newCDPSession(phone.page)
  const deliverResponse = await holdResponse(phone, 'pageCalculate')
  await phone.top.locator('tbody tr').first().click()
  // Deleting a row makes the app request a new total, and that response is the one held back
  // during the composition.
  await phone.page.getByRole('button', { name: '删除行' }).click()
  await reason.press('ControlOrMeta+a')
  await phone.page.keyboard.insertText('补')
  // 补 is already committed, while "huo" is still being composed. If the arriving total rewrote the
  // field, the composition would break and the final 货 couldn't replace "huo".
  await devTools.send('Input.imeSetComposition', { text: 'huo', selectionStart: 3, selectionEnd: 3 })
  await deliverResponse()
  expect(await reason.inputValue()).toBe('补huo')
  await devTools.send('Input.insertText', { text: '货' })
  expect(await reason.inputValue()).toBe('补货')
})

test('a price that the user is entering stays when the quote for the goods arrives', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '添加').click()
  const deliverResponse = await holdResponse(phone, 'autoQuote')
  await field(phone, '条码').fill('6921500300156')
  await field(phone, '单价').click()
  // The price is split around the response: the 1 is typed before the quote arrives, the 2 and 5
  // after it. A quote that replaced or reset the open input would spoil 125.00.
  await button(phone, '1').click()
  await deliverResponse()
  for (const key of ['2', '5', '确认']) await button(phone, key).click()
  const readPrices = () => Promise.all(['单价', '含税单价'].map((label) => field(phone, label).innerText()))
  // The gross price follows from the entered net price, here 125.00 × 1.13 = 141.25.
  await expect.poll(readPrices).toEqual(['125.00', '141.25'])
  // The name of the goods comes with the quote. Its presence shows that the quote was applied to
  // the rest of the row and not dropped as a whole.
  await phone.top.getByText('同步带').waitFor()
})

test("a net price that was computed from the entered gross price isn't replaced by a late quote", async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '添加').click()
  const deliverResponse = await holdResponse(phone, 'autoQuote')
  await field(phone, '条码').fill('6921500300100')
  const requestSent = phone.page.waitForRequest((request) => request.postData()?.includes('autoQuote') ?? false)
  await field(phone, '条码').blur()
  await requestSent
  // The quote for the corrected code waits for the first one.
  await field(phone, '条码').fill('6921500300156')
  // The net price is derived from the gross price: 7.35 / 1.13 is about 6.504, shown as 6.50. A
  // late quote must treat this computed price like an entered one.
  await typeNumber(phone, '含税单价', '7.35')
  await deliverResponse()
  // deliverResponse waits for the first quote only. 同步带 belongs to the second code, so its
  // appearance tells that the second quote has arrived too.
  await phone.top.getByText('同步带').waitFor()
  expect(await Promise.all(['单价', '含税单价'].map((label) => field(phone, label).innerText()))).toEqual(['6.50', '7.35'])
})

test('if the user fills in another field during a search, only a hint offers similar customers', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  const release = await holdRequests(phone, '**/excuter*fuzzyQuery*')
  const [customer, contact] = [field(phone, '客户名称'), field(phone, '联系人')]
  const sheet = phone.page.getByRole('dialog', { name: '选择客户名称' })
  const hint = phone.top.getByText('找到 2 个相近客户')
  await customer.fill('机械')
  await customer.blur()
  // A pending search doesn't block other fields.
  await phone.page.waitForTimeout(1000)
  await contact.click()
  await phone.page.keyboard.type('王')
  release()
  await hint.waitFor()
  // The user is already typing in the contact field, so the result must not open a sheet over it.
  expect(await sheet.count()).toBe(0)

  // A new text in the customer field starts a new search.
  await customer.fill('机械有限')
  // The hint belonged to the old text, so it has to go before the next search has a result.
  await expect.poll(() => hint.count()).toBe(0)
  await contact.fill('王经理')
  await hint.waitFor()
  await field(phone, '拜访目的').fill('回访')
  // Saving needs a definite customer, so now the sheet does open. The back key closes the sheet
  // alone, and the hint can open it again.
  await button(phone, '保存').click()
  await sheet.waitFor()
  await phone.page.goBack()
  await hint.click()
  await sheet.getByText('徐州云龙工程机械有限公司').click()
  // The telephone number is filled in from the chosen customer, but the contact that the user
  // typed stays.
  await expect.poll(() => field(phone, '联系电话').inputValue()).not.toBe('')
  expect([await customer.inputValue(), await contact.inputValue()]).toEqual(['徐州云龙工程机械有限公司', '王经理'])
  // One form page in the document means that opening and closing the sheet neither left the form
  // nor stacked another one on it.
  expect(await phone.page.locator('.form-page').count()).toBe(1)
})

test('a form filled in quickly on a slow connection saves the input and correct totals', async () => {
  const phone = await openPhone({ as: '李敏', delaySeed: 'slow' })
  const { page, top } = phone
  await openRecord(phone, 'showcase', 'everything-edit')
  const type = async (label: string, text: string) => {
    await tapOn(phone, field(phone, label))
    await page.keyboard.press('ControlOrMeta+a')
    await page.keyboard.type(text, { delay: 50 })
  }
  const enter = async (label: string, number: string) => {
    await tapOn(phone, field(phone, label))
    // A number field opens a dialog with the name of its label. The keys are looked up inside it,
    // so that equal texts on the page can't be hit.
    const keys = page.getByRole('dialog', { name: label })
    for (const key of [...number, '确认']) await tapOn(phone, keys.getByRole('button', { name: key, exact: true }))
  }
  await type('客户（自动引用）', '台州永固阀门有限公司')
  await type('客户联系人', '王经理')
  await tapOn(phone, button(phone, '添加'))
  await type('条码', '6921500300163')
  await enter('单价', '125')
  await enter('数量', '12')
  await tapOn(phone, button(phone, '保存'))
  // The first 保存 stores the new row in the table, the second one the whole form. Without the wait
  // for the third row, the second tap could come too early.
  await top.locator('tbody tr').nth(2).waitFor()
  await tapOn(phone, button(phone, '保存'))
  await waitForMessage(phone, '数据保存成功')

  const list = { as: '李敏', systemid: 'velomirask', path: '/bizs/run_showcase/functions/everything-list/excuter' }
  // The stored record is fetched from the server, since the screen could show correct totals that
  // were never saved. With a page size of 1, the test relies on the list returning the saved
  // record first.
  const { aaData } = await phone.control<Required<ListReply>>('act', { ...list, acture: 'getFormDataList', pageSize: 1, pageNum: 1 })
  const readValues = (values: FieldValue[], ...names: string[]) => names.map((un) => values.find((value) => value.un === un)!.rv)
  const [customer, contact, total, table] = readValues(aaData[0]!.formElements, 'inputbox7', 'inputbox8', 'number10', 'subform1')
  expect([customer, contact, total]).toEqual(['台州永固阀门有限公司', '王经理', '2041.60'])
  const rows: { formElements: FieldValue[] }[] = table.selectDatas
  // The row is checked for consistency as well: 125.00 × 12 = 1500.00, and 125.00 × 1.13 = 141.25.
  expect(readValues(rows[2]!.formElements, 'inputbox15', 'number6', 'number7', 'number8', 'number9')).toEqual([
    '气缸',
    '125.00',
    '12',
    '1500.00',
    '141.25',
  ])
})

test('leaving a row while 保存 waits for its total discards the changes', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'purchase', 'purchase-edit', 3)
  // The locator is resolved anew at each use, so after leaving it finds the row as it is then
  // displayed. The earlier text must be read now, before the edit.
  const row = phone.top.locator('tbody tr').first()
  const before = await row.innerText()
  await row.click()
  await phone.page.getByRole('button', { name: '编辑行' }).click()
  const deliverResponse = await holdResponse(phone, 'pageCalculate')
  await typeNumber(phone, '数量', '7')
  // The save can't finish while the total is held, and the user goes back meanwhile. When the
  // total arrives, the waiting save must not store the 7 after all.
  await button(phone, '保存').click()
  await phone.page.goBack()
  await deliverResponse()
  await phone.page.getByRole('button', { name: '离开' }).click()
  await row.waitFor()
  expect(await row.innerText()).toBe(before)
})

test('引用数据 asks the user to select a customer if the entered name has several matches', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  const release = await holdRequests(phone, '**/excuter*fuzzyQuery*')
  await field(phone, '客户名称').fill('机械')
  // The customer field is not blurred first: tapping 引用数据 right after typing has to wait for the
  // search, and then ask which match is meant.
  await button(phone, '引用数据').click()
  release()
  await phone.page.getByRole('dialog', { name: '选择客户名称' }).getByText('宁波东海精工机械有限公司').click()
  await expect.poll(() => field(phone, '联系人').inputValue()).not.toBe('')
})
