/*
 * Checks that saving a form neither loses nor duplicates input when a reply is lost, a colleague
 * changes the record, or the user leaves too early. The tests work the form as a user would, with
 * faults and held requests prepared before the click on 保存 that runs into them. The colleague acts
 * through a sandbox command and not through the page, which makes conflicts possible and shows
 * what was really stored.
 */
import { expect, test } from 'vitest'
import type { FieldValue } from '../src/components/kolt-form/types'
import type { ListReply, RecordLoadReply } from '../src/http/groups/form'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, waitForUnknownResult, openRecord, waitForMessage } from './steps'

const recordPage = '/pages/enterprise/form-page/index'
const excuter = (fn: string) => `/bizs/run_crm/functions/${fn}/excuter`
const update = { path: excuter('visit-edit'), command: 'dataUpdateFunctionSaveFormData' }
const lookUp = { path: excuter('visit-edit'), command: 'dataUpdateFunctionShowFormDef' }

/** The newest visit, as a colleague reads and changes it. */
function createColleague(phone: Phone) {
  const callAsColleague = <T>(fn: string, acture: string, more: object = {}) =>
    phone.control<T>('act', { as: '王强', systemid: 'velomirask', path: excuter(fn), acture, ...more })
  // Runs anew for every read and write, so the colleague always has the current version and
  // doesn't run into a conflict. `un` finds a field's unique name by its visible title and throws
  // if there is no such field.
  const load = async () => {
    const { aaData } = await callAsColleague<Required<ListReply>>('visit-list', 'getFormDataList', { pageSize: 1, pageNum: 1 })
    const { formDefinition, formData } = await callAsColleague<RecordLoadReply>('visit-edit', lookUp.command, { dataId: aaData[0]!.id })
    const un = (title: string) => formDefinition.formElements.find(({ showName }) => showName === title)!.uniqueName
    return { un, id: aaData[0]!.id, ...formData! }
  }
  return {
    async readValue(title: string) {
      const { un, formElements } = await load()
      return formElements.find((value: FieldValue) => value.un === un(title))!.rv
    },
    async saveValue(title: string, text: string) {
      const { un, id, version } = await load()
      // Sends just the id and the one changed field, with the version read a moment ago.
      const formElements = [
        { un: 'id', sv: id, rv: id },
        { un: un(title), sv: text, rv: text },
      ]
      await callAsColleague('visit-edit', update.command, { method: 'POST', formData: JSON.stringify({ version, formElements }) })
    },
  }
}

test("after a lost response, the user's own save isn't reported as a conflict, and later input is saved", async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'crm', 'visit-edit')
  const purpose = phone.top.getByLabel('拜访目的')
  await purpose.fill('带样机试切')
  await phone.control('fault', { ...update, break: 'after' })
  // The save is stored, but its reply is lost, and the look-up that could clear this up fails too.
  // The app therefore can't know the result.
  await phone.control('fault', { ...lookUp, break: 'before' })
  await button(phone, '保存').click()
  await waitForUnknownResult(phone)
  // The stored record is now newer than the one the form was opened with, but the change is the
  // user's own. The second save has to recognise that and still send the longer text.
  await purpose.fill('带样机试切，谈价格')
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  expect(await createColleague(phone).readValue('拜访目的')).toBe('带样机试切，谈价格')
})

test('after a lost response, a new record is found in the list and not created twice', async () => {
  const phone = await openPhone({ as: '李敏' })
  const count = () =>
    phone.control<Required<ListReply>>('act', {
      as: '李敏',
      systemid: 'velomirask',
      path: excuter('customer-list'),
      acture: 'getFormDataList',
    })
  const { iTotalRecords } = await count()
  await phone.open(recordPage, {}, { bizId: 'crm', functionId: 'customer-create', listFunctionId: 'customer-list' })
  await phone.top.getByLabel('客户名称').fill('太仓永兴液压件厂')
  await phone.top.getByRole('button', { name: 'B 类客户' }).click()
  await phone.control('fault', { path: excuter('customer-create'), command: 'dataCreateFunctionSaveFormData', break: 'after' })
  // The list can be read before the save, but not after it.
  await phone.control('fault', { path: excuter('customer-list'), delay: 1 })
  // The delay above is spent on the first list request, so this fault hits the second, made after
  // the save.
  await phone.control('fault', { path: excuter('customer-list'), break: 'before' })
  await button(phone, '保存').click()
  await waitForUnknownResult(phone)
  // The list can be read again by now, so this click has to find the record that the first click
  // created.
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  // One more record than before; a second creation would make it two.
  expect((await count()).iTotalRecords).toBe(iTotalRecords + 1)
})

test("after a conflict 继续 saves only the user's own fields, and another conflict needs another confirmation", async () => {
  const phone = await openPhone({ as: '李敏' })
  const other = createColleague(phone)
  await openRecord(phone, 'crm', 'visit-edit')
  await phone.top.getByLabel('拜访目的').fill('带样机试切')
  await other.saveValue('联系人', '周建国')
  await button(phone, '保存').click()
  await phone.top.getByText('数据已被其他人修改，继续将保存您所修改的内容').waitFor()
  // The colleague saves again while the question is on the screen, so the user's 继续 refers to a
  // state that is already out of date.
  await other.saveValue('联系人', '沈国华')
  await button(phone, '继续').click()
  await phone.top.getByText('刚才又有其他人保存了新的修改').waitFor()
  await button(phone, '继续').click()
  await waitForMessage(phone, '数据保存成功')
  // The colleague's latest contact is kept, because the user changed only the purpose of the
  // visit.
  expect([await other.readValue('联系人'), await other.readValue('拜访目的')]).toEqual(['沈国华', '带样机试切'])
})

test('leaving a form with unsaved input needs a confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Delays every animation frame callback by 500 ms, which stretches the rendering enough to act
  // during it. It must run before the form opens. The callbacks get no timestamp this way.
  await phone.page.evaluate(() => {
    const requestFrame = requestAnimationFrame
    window.requestAnimationFrame = (run) => requestFrame(() => setTimeout(run, 500))
  })
  await openRecord(phone, 'crm', 'visit-edit')
  const purpose = phone.top.getByLabel('拜访目的')
  // The form is still rendering.
  await purpose.focus()
  // `isDisabled` looks once and doesn't wait, so it needs the slowed rendering to see this state.
  expect(await button(phone, '保存').isDisabled()).toBe(true)
  await phone.top.getByRole('button', { name: '保存', disabled: false }).waitFor()
  // Types into whatever has the focus, so the focus set during rendering must have lasted until
  // now.
  await phone.page.keyboard.type('带样机试切')
  await button(phone, '返回').click()
  // Clicking the button that continues the input also proves that the confirmation appeared.
  await phone.page.getByRole('button', { name: '继续填写' }).click()
})

test('a refused save reopens a form that the user has left', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'crm', 'visit-edit')
  const purpose = phone.top.getByLabel('拜访目的')
  await purpose.fill('带样机试切')
  await phone.control('fault', { ...update, code: 500, msg: '客户已停用' })
  const release = await holdRequests(phone, `**${update.path}*`, { word: update.command })
  const saveRequest = phone.page.waitForRequest((request) => request.postData()?.includes(update.command) ?? false)
  await button(phone, '保存').click()
  // The save must be under way before the user leaves; the hold then delays the refusal until the
  // form is hidden.
  await saveRequest
  await phone.page.goBack()
  await purpose.waitFor({ state: 'hidden' })
  release()
  await phone.top.getByText('客户已停用').waitFor()
  expect(await purpose.inputValue()).toContain('带样机试切')
})

test('a form left while a conflict is loading reappears with the input and the conflict', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'crm', 'visit-edit')
  const purpose = phone.top.getByLabel('拜访目的')
  await purpose.fill('带样机试切')
  // The colleague changes the same field as the user, so the save below meets a conflict.
  await createColleague(phone).saveValue('拜访目的', '谈价格')
  // Set after the colleague's save, so it holds the request with which the app loads the
  // conflicting record.
  const release = await holdRequests(phone, /dataUpdateFunctionShowFormDef/)
  const lookUpRequest = phone.page.waitForRequest(/dataUpdateFunctionShowFormDef/)
  await button(phone, '保存').click()
  await lookUpRequest
  await phone.page.goBack()
  await purpose.waitFor({ state: 'hidden' })
  release()
  await phone.top.getByText('数据已被其他人修改').waitFor()
  expect(await purpose.inputValue()).toBe('带样机试切')
})

test("if the step after a save doesn't open, the record is reported as saved, and can't be saved again", async () => {
  const phone = await openPhone({ as: '李敏' })
  const purchases = { path: '/bizs/run_purchase/functions/purchase-source/excuter' }
  await openRecord(phone, 'purchase', 'purchase-source')
  await phone.top.getByLabel('联系人').fill('周建国')
  // The save itself succeeds; only the request for the address of the next step breaks.
  await phone.control('fault', { ...purchases, command: 'nextFuncPageUrl', break: 'before' })
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据已保存，下一步没有打开')
  expect(await button(phone, '保存').isDisabled()).toBe(true)
  await button(phone, '返回').click()
  // The form closes without a question, since its input counts as saved.
  await phone.top.getByLabel('联系人').waitFor({ state: 'detached' })
})
