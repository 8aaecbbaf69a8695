/*
 * Tests what happens when two users edit the same purchase: merging on save, conflict dialogs,
 * deleted rows and records, lost responses and a restored app. One user works through the page,
 * while the colleague saves by direct requests through the same phone's control call. openPurchase
 * has to finish before the colleague changes anything, because a conflict arises only if the page
 * holds the older state. Results are mostly checked by reading the stored record back through the
 * colleague. The last test uses two phones with a shared server instead.
 */
import { expect, test } from 'vitest'
import type { FieldValue, SubformRowValue, SubformValue } from '../src/components/kolt-form/types'
import type { ListReply, RecordLoadReply } from '../src/http/groups/form'
import { endApp, openNativePhone } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, openRecord, waitForMessage, typeNumber } from './steps'

const excuter = (fn: string) => `/bizs/run_purchase/functions/${fn}/excuter`
/**
 * Faults are chosen by path and command together, so a test can break saving and reading
 * separately although both use this path.
 */
const save = { path: excuter('purchase-edit'), command: 'dataUpdateFunctionSaveFormData' }
/** The purchase with three lines: steel 89 × 5.85, gloves 72 × 84, bearings 11 × 18.5. */
const purchaseIndex = 7
const subform = 'subform1'
const un = { count: 'number2', total: 'number4', remark: 'inputbox8', files: 'annex_upload1' }

/**
 * The text differs from the value for files: 'f1' is sent with the name 图纸.pdf, which readValue
 * returns later.
 */
const fieldValue = (name: string, value: string, text = value): FieldValue => ({ un: name, sv: value, rv: text })
/**
 * The result can be undefined in spite of the exclamation mark. The first test relies on this to
 * check that an unchanged field isn't sent.
 */
const valueOf = (values: FieldValue[], name: string) => values.find((value) => value.un === name)!

/** The same purchase, as a colleague reads and changes it. */
async function createColleague(phone: Phone) {
  const callAsColleague = <T>(fn: string, acture: string, more: object = {}) =>
    phone.control<T>('act', { as: '朱明辉', systemid: 'velomirask', path: excuter(fn), acture, ...more })
  const { aaData } = await callAsColleague<Required<ListReply>>('purchase-list', 'getFormDataList', { pageSize: 30, pageNum: 1 })
  const { id } = aaData[purchaseIndex]!
  // Nothing is cached, so the colleague works with the version and rows stored at that moment,
  // including those the page has just saved.
  const load = async () =>
    (await callAsColleague<RecordLoadReply>('purchase-edit', 'dataUpdateFunctionShowFormDef', { dataId: id })).formData!
  const rows = async () => valueOf((await load()).formElements, subform).rv.selectDatas as SubformRowValue[]
  return {
    id,
    /** Stored values: one of the record, or those of a column. */
    readValue: async (name: string) => valueOf((await load()).formElements, name).rv,
    readColumn: async (name: string) => (await rows()).map((row) => valueOf(row.formElements, name).rv),
    // The callback gets the rows as they are stored now. Its default returns no row changes, so
    // only values of the record itself are sent.
    async saveChanges(values: FieldValue[], change: (rows: SubformRowValue[]) => Partial<SubformValue> = () => ({})) {
      const { version } = await load()
      const formElements = [fieldValue('id', id), ...values, { un: subform, rv: change(await rows()) }]
      await callAsColleague('purchase-edit', save.command, {
        method: 'POST',
        proceed: true,
        formData: JSON.stringify({ version, formElements }),
      })
    },
    remove: () => callAsColleague('purchase-remove', 'dataDeleteFunctionFormData', { method: 'POST', proceed: true, dataId: id }),
  }
}
/**
 * The index counts the rows stored at the time of the save: after deleteRow(1), the former row 2
 * is row 1.
 */
const deleteRow = (at: number) => (rows: SubformRowValue[]) => ({ deleteDatas: [rows[at]!] })
/**
 * Sends the row's other values as they were read, and no new total for the record. A total that
 * fits both users' counts therefore can't come from the colleague.
 */
const changeCount = (at: number, count: string) => (rows: SubformRowValue[]) => {
  const { formElements, version } = rows[at]!
  return {
    updateDatas: [{ version, formElements: [...formElements.filter((value) => value.un !== un.count), fieldValue(un.count, count)] }],
  }
}

async function openPurchase(phone?: Phone) {
  phone ??= await openPhone({ as: '李敏' })
  const other = await createColleague(phone)
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-edit', dataId: other.id })
  // The page must have loaded the purchase before the colleague changes it. Otherwise it would
  // start from the changed record, without a conflict.
  await phone.top.locator('tbody tr').first().waitFor()
  return { phone, other }
}
/**
 * The 保存 in here only ends the editing of the row; tests click 保存 again to save the record. The
 * number must not occur in a second cell, since waitFor fails if several elements match.
 */
async function enterCount(phone: Phone, goods: string, number: string) {
  await phone.top.locator('tbody tr', { hasText: goods }).click()
  await phone.page.getByText('编辑行', { exact: true }).click()
  await typeNumber(phone, '数量', number)
  await button(phone, '保存').click()
  await phone.top.locator('tbody').getByText(number, { exact: true }).waitFor()
}

test('if two users have changed a record, 继续 saves the changes of both users and the new total', async () => {
  const { phone, other } = await openPurchase()
  await enterCount(phone, '冷轧钢板', '100')
  // 100 × 5.85 + 72 × 84 + 11 × 18.5, still with the old count of gloves.
  await phone.top.getByText('6836.50').waitFor()
  // Waiting starts before the click, because a chooser that opened earlier would be missed. The
  // same goes for the request awaited below.
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText('上传附件').click()
  await (await chooser).setFiles({ name: '询价单.txt', mimeType: 'text/plain', buffer: Buffer.from('询价') })
  await phone.top.getByText('询价单.txt').waitFor()
  await other.saveChanges([fieldValue(un.remark, '周五前到货'), fieldValue(un.files, 'f1', '图纸.pdf')], changeCount(1, '10'))
  // A record that can't be read doesn't count as unchanged.
  await phone.control('fault', { path: save.path, command: 'dataUpdateFunctionShowFormDef', break: 'before' })
  // This save stops at the broken read. The next one can read the record and finds the conflict.
  await button(phone, '保存').click()
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  await button(phone, '保存').click()
  const sent = phone.page.waitForRequest((request) => request.postData()?.includes(save.command) ?? false)
  await button(phone, '继续').click()
  const { formElements } = JSON.parse(new URLSearchParams((await sent).postData()!).get('formData')!)
  await waitForMessage(phone, '数据保存成功')
  // 585 + 10 × 84 + 203.50: the page has calculated the total from both users' counts before
  // sending it.
  expect(valueOf(formElements, un.total).rv).toBe('1628.50')
  // The user hasn't touched the remark, and sending the old one would overwrite the colleague's.
  expect(valueOf(formElements, un.remark)).toBeUndefined()
  expect(await other.readColumn(un.count)).toEqual(['100', '10', '11'])
  expect([await other.readValue(un.remark), await other.readValue(un.files)]).toEqual(['周五前到货', '询价单.txt,图纸.pdf'])
})

test('a conflict lists the values of the other user that 继续 would replace', async () => {
  const { phone, other } = await openPurchase()
  await phone.top.getByLabel('备注').fill('请与上月的订单合并')
  await enterCount(phone, '冷轧钢板', '92')
  // Both rows go into one save. The user changes only the steel, so the 10 for gloves must be kept
  // and must not be listed as a loss.
  const changeTwoRows = (rows: SubformRowValue[]) => ({
    updateDatas: [changeCount(0, '93'), changeCount(1, '10')].flatMap((it) => it(rows).updateDatas),
  })
  await other.saveChanges([fieldValue(un.remark, '周五前到货')], changeTwoRows)
  await button(phone, '保存').click()
  const confirmationText = await phone.top.getByText('数据已被其他人修改').innerText()
  expect(confirmationText.split('\n').slice(1)).toEqual([
    '其他人填写的以下内容将不会保留：',
    '「备注」：周五前到货',
    '采购明细“冷轧钢板”「数量」：93',
  ])
  await button(phone, '继续').click()
  await waitForMessage(phone, '数据保存成功')
  expect(await other.readColumn(un.count)).toEqual(['92', '10', '11'])
})

test('rows that another user has deleted disappear at the next save, unless the user has changed them', async () => {
  const { phone, other } = await openPurchase()
  await other.saveChanges([], deleteRow(1))
  await enterCount(phone, '冷轧钢板', '100')
  await button(phone, '保存').click()
  // The user hadn't changed the deleted gloves, so the page drops them without offering a choice.
  // The record still needs another 保存.
  await phone.top.getByText('数据已被其他人修改，单据已更新').waitFor()
  await button(phone, '知道了').click()
  await phone.top.getByText('788.50').waitFor()
  // Row 0 is the steel, which the user has changed, so this time the page asks before it saves the
  // row again.
  await other.saveChanges([], deleteRow(0))
  await button(phone, '保存').click()
  await phone.top.getByText('“冷轧钢板”已被其他人删除').waitFor()
  await button(phone, '继续').click()
  await waitForMessage(phone, '数据保存成功')
  expect([await other.readColumn(un.count), await other.readValue(un.total)]).toEqual([['100', '11'], '788.50'])
})

test('if another user deletes the row that is being edited, the row is saved as a new row', async () => {
  const { phone, other } = await openPurchase()
  const readMessages = () => phone.page.getByRole('status').allInnerTexts()
  await phone.top.locator('tbody tr', { hasText: '冷轧钢板' }).click()
  await phone.page.getByText('编辑行', { exact: true }).click()
  await other.saveChanges([], deleteRow(0))
  await typeNumber(phone, '数量', '100')
  await phone.page.getByRole('status').getByText('“冷轧钢板”已被其他人删除，您修改的内容将作为新行保存').waitFor()
  const calculation = phone.page.waitForResponse((response) => response.request().postData()?.includes('pageCalculate') ?? false)
  await typeNumber(phone, '数量', '120')
  // The messages are read only after the calculation has ended and its hint is shown. Read
  // earlier, the check that 刷新 is absent could pass before such a message had a chance to appear.
  await (await calculation).finished()
  await phone.top.getByText('可能没有随「数量」更新').waitFor()
  expect((await readMessages()).join()).not.toContain('刷新')
  await button(phone, '保存').click()
  await phone.top.locator('tbody').getByText('120', { exact: true }).waitFor()
  await button(phone, '保存').click()
  await phone.top.getByText('“冷轧钢板”已被其他人删除').waitFor()
  await button(phone, '知道了').click()
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  // The new row takes the place of the deleted one at the top instead of going to the end.
  expect(await other.readColumn(un.count)).toEqual(['120', '72', '11'])
})

test('if another user deletes the record that is being edited, the input stays on the page', async () => {
  const { phone, other } = await openPurchase()
  const remark = phone.top.getByLabel('备注')
  await remark.fill('请与上月的订单合并')
  await other.remove()
  await button(phone, '保存').click()
  await phone.top.getByText('您填写的内容仍在页面上').waitFor()
  await button(phone, '知道了').click()
  // The click succeeds only if no dialog covers the field any more.
  await remark.click()
  expect([await remark.inputValue(), await button(phone, '保存').isDisabled()]).toEqual(['请与上月的订单合并', true])
})

test('after a lost response, the next save updates a new row instead of adding it again', async () => {
  const { phone, other } = await openPurchase()
  await phone.top.locator('tbody tr', { hasText: '深沟球轴承' }).click()
  await phone.page.getByText('复制行', { exact: true }).click()
  await phone.top.getByLabel('规格型号').fill('6205-2RS')
  await button(phone, '保存').click()
  await phone.top.getByText('6205-2RS').waitFor()
  // The server stores the copied row, but the page gets no answer. As the read is broken too, the
  // page can't find out right away whether the row has arrived.
  await phone.control('fault', { ...save, break: 'after' })
  await phone.control('fault', { path: save.path, command: 'dataUpdateFunctionShowFormDef', break: 'before' })
  await button(phone, '保存').click()
  await phone.page.getByRole('status').getByText('没有收到服务器的答复').waitFor()
  await enterCount(phone, '6205-2RS', '12')
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  // If the row were added again, the copy's 11 would remain beside the 12, making five rows.
  expect(await other.readColumn(un.count)).toEqual(['89', '72', '11', '12'])
})

test('after the phone has ended the app, saving restored rows keeps the changes that another user has saved meanwhile', async () => {
  const { phone, other } = await openPurchase((await openNativePhone()).phone)
  await enterCount(phone, '冷轧钢板', '100')
  await phone.top.locator('tbody tr', { hasText: '深沟球轴承' }).getByRole('checkbox').click()
  await endApp(phone)
  await other.saveChanges([], changeCount(1, '10'))
  await phone.page.getByRole('button', { name: '继续填写' }).click()
  // The colleague's 10 isn't included yet. It comes in with the save, which lowers the total to
  // 1628.50.
  await phone.top.getByText('6836.50').waitFor()
  // The selection is restored, too.
  await phone.top.locator('.kolt-subform').getByRole('button', { name: '删除' }).click()
  await phone.top.getByText('确认批量删除1条明细表数据吗?').waitFor()
  await button(phone, '取消').click()
  await button(phone, '保存').click()
  await button(phone, '继续').click()
  await waitForMessage(phone, '数据保存成功')
  expect([await other.readColumn(un.count), await other.readValue(un.total)]).toEqual([['100', '10', '11'], '1628.50'])
})

test('after a colleague has inserted a row, a quote still fills the edited row with the right values', async () => {
  const phone = await openPhone({ as: '李敏' })
  const other = await openPhone({ as: '王强', sameServerAs: phone })
  // Both phones load the record before either changes it, so the first page doesn't know of the
  // inserted row when it asks for its quote.
  for (const it of [phone, other]) await openRecord(it, 'showcase', 'everything-edit')
  const changeRow = async (it: Phone, goods: string, action: string, code: string, number: string) => {
    await it.top.locator('tbody tr', { hasText: goods }).click()
    await it.page.getByText(action, { exact: true }).click()
    await typeNumber(it, '数量', number)
    await it.top.getByLabel('条码', { exact: true }).fill(code)
    await it.top.getByLabel('条码', { exact: true }).blur()
  }
  // The copy goes in above the row 同步带, whose position then differs between the first user's page
  // and the server.
  await changeRow(other, '深沟球轴承', '复制行', '6921500300163', '7')
  await other.top.getByText('气缸').waitFor()
  await button(other, '保存').click()
  await other.top.locator('tbody').getByText('气缸').waitFor()
  await button(other, '保存').click()
  await waitForMessage(other, '数据保存成功')

  await changeRow(phone, '同步带', '编辑行', '6921500300170', '63')
  await phone.page.getByRole('status').getByText('引用的内容没有填入').waitFor()
  await button(phone, '保存').click()
  await phone.top.locator('tbody').getByText('63', { exact: true }).waitFor()
  await button(phone, '保存').click()
  await phone.top.getByText('数据已被其他人修改，单据已更新').waitFor()
  await button(phone, '知道了').click()
  // The quote was requested again, for the right row.
  const rows = (await phone.top.locator('tbody tr').allInnerTexts()).map((text) => text.split('\t').filter((_, i) => [3, 6].includes(i)))
  // Columns 3 and 6 are the goods and the count. The new barcode has turned 同步带 into 电磁阀 in the
  // third row; a quote applied by the old position would have hit 气缸 in the second.
  expect(rows).toEqual([['深沟球轴承', '20'], ['气缸', '7'], ['电磁阀', '63']]) // prettier-ignore
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
})
