/*
 * Drives the affair pages of the app end to end through a phone object, whose page is the app and
 * whose control method steers the server behind it. A typical test opens a to-do or a new form,
 * enters an opinion, taps 确定 and waits for the text that proves the outcome. Trouble is prepared
 * in between: faults and held requests are set up before the tap that should meet them, and
 * callServer or editPurchase changes data behind the app's back. Checks then compare what the app
 * shows with what it sent or what the server holds. Tests share only constants and helpers; each
 * opens its own phone.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import type { AffairDraft, AffairMessage, IssuedAffair } from '../src/http/groups/affair'
import type { FormDataRecord } from '../src/components/kolt-form/types'
import type { PagedReply } from '../src/http/groups/form'
import { crash, readSavedInput } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, confirmSheet, holdRequests, logIn, pause, waitForMessage, waitForMessageGone, sheet, tapOn, typeNumber } from './steps'

/**
 * The leave flow belongs to the office business, while other flows use their own name: 'leave'
 * gives /bizs/run_office/functions/leave-handle/excuter and 'purchase' gives
 * /bizs/run_purchase/functions/purchase-handle/excuter.
 */
const handlerPath = (flow: string) => ({ path: `/bizs/run_${flow === 'leave' ? 'office' : flow}/functions/${flow}-handle/excuter` })
/**
 * Spread into a fault it selects the request to break. The command is needed besides the path,
 * because the same handler path also serves other requests, such as the GET that loads the record.
 */
const saveRequest = { ...handlerPath('leave'), command: 'dataDoneFunctionSaveBpmData' }
const list = '/affair/affairs/org'
/**
 * Shared by loadTodos and the test with another enterprise, which adds its own systemid.
 */
const listQuery = { state: 0, title: '', formIds: '', level: '' }
/** Waits for a decision by 李敏; others are for information. */
const leaveRequest = /请假申请.*部门主管审批/

/** Calls the server as 李敏 from outside the app. */
const callServer = <T>(phone: Phone, path: string, fields: object = {}) =>
  phone.control<T>('act', { as: '李敏', systemid: 'velomirask', path, pageSize: 50, pageNum: 1, ...fields })
/**
 * Asks for page 1 with the default size of 50, so lengths taken from the result are right only
 * while the user has no more than 50 to-dos.
 */
const loadTodos = async (phone: Phone) => (await callServer<Required<PagedReply<AffairMessage>>>(phone, list, listQuery)).aaData

const findLeave = async (phone: Phone) => (await loadTodos(phone)).find(({ data }) => leaveRequest.test(data.bpmDefName + data.processNode))

/**
 * Opens the list anew and takes the first entry that contains the text, so with several matches
 * the topmost counts. It returns only when 申请人 is visible, that is, when the form has been loaded
 * and callers can go on with its buttons.
 */
async function openTodo(phone: Phone, flow: string | RegExp) {
  await phone.open('/pages/enterprise/affair/index')
  // Both first() calls are needed: Playwright refuses to click a locator that matches several
  // elements, and an entry may hold more than one button.
  await phone.top.getByRole('article').filter({ hasText: flow }).first().getByRole('button').first().click()
  await phone.top.getByText('申请人').waitFor()
}
/** Enters an opinion without submitting it. */
async function enterOpinion(phone: Phone, opinion = '同意') {
  await button(phone, '批准').click()
  await phone.top.getByRole('textbox', { name: '留言' }).fill(opinion)
  await pause(phone)
}

test('a decision is sent only once, despite a double tap, a lost response and another tap on 确定', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Read before the decision, because afterwards its id must be missing from the list.
  const todo = await findLeave(phone)
  await openTodo(phone, leaveRequest)
  await enterOpinion(phone)
  // Here the server carries out the save but its response is lost. The next fault takes away
  // leave-follow as well, so the app can't report success and has to say that the decision may
  // have been submitted.
  await phone.control('fault', { ...saveRequest, break: 'after' })
  await phone.control('fault', { path: '/bizs/run_office/functions/leave-follow/excuter', break: 'before' })
  let sentCount = 0
  // Counts requests when they leave the page, so one whose response is lost counts too. A request
  // without a body gives undefined, which becomes 0; true becomes 1.
  phone.page.on('request', (request) => (sentCount += Number(request.postData()?.includes(saveRequest.command) ?? 0)))
  await button(phone, '确定').dblclick()
  await waitForMessage(phone, '没有收到服务器的答复，可能已经提交成功，请到“已处理”核实')
  // By now the faults have been met. This tap must end in success by finding the earlier decision,
  // not by sending another one.
  await button(phone, '确定').click()
  await phone.top.getByText('操作成功：是否需要继续处理下一条待办事项？').waitFor()
  // Three taps, one save: the count alone would not show that the save took effect, so the to-do
  // must also be gone.
  expect([sentCount, (await loadTodos(phone)).some(({ id }) => id === todo!.id)]).toEqual([1, false])
})

test('transferring an affair needs a confirmation if input in the form would be lost', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openTodo(phone, /出差申请.*填写出差总结/)
  const report = phone.top.getByPlaceholder('返回后填写')
  await report.fill('拜访了三家客户')
  // Walks the whole way to the question about lost input and answers it with the given button. It
  // can run twice because 取消 leads back to the form, where 更多操作 is available again.
  const transfer = async (buttonName: string) => {
    await button(phone, '更多操作').click()
    await button(phone, '转交').click()
    await phone.top.getByText('王强').first().click()
    await button(phone, '确定').click()
    await phone.page.getByRole('alertdialog', { name: '提示' }).getByRole('button', { name: buttonName }).click()
  }
  await transfer('取消')
  // Read between the two runs: after 继续 the form is gone, and its input with it.
  expect(await report.inputValue()).toBe('拜访了三家客户')
  await transfer('继续')
  await phone.top.getByText('流程转交成功：是否需要继续处理下一条待办事项？').waitFor()
})

test("an approver sees the form read-only, and missing values don't block the approval", async () => {
  const phone = await openPhone({ as: '李敏' })
  // Creates the trip affair that waits for the department head, so the test doesn't depend on one
  // in the initial data.
  await phone.control('startAffair', { as: '周岚', flow: '出差申请' })
  await openTodo(phone, /出差申请.*部门主管审批/)
  // This wait gives the count below its meaning. count() doesn't wait, so on a form that isn't
  // drawn yet it would return 0 and the check would pass without proving anything.
  await phone.top.getByText('批准金额', { exact: true }).waitFor()
  expect(
    await phone.top
      .locator('.b-form')
      .getByRole('button', { name: /主管核定|清空/ })
      .count(),
  ).toBe(0)
  await enterOpinion(phone)
  await phone.top.getByText(/^卫思琪/).click()
  await button(phone, '确定').click()
  await phone.top.getByText(/^操作成功/).waitFor()
})

test('if the user leaves an affair while a decision is in flight, a message shows the result', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openTodo(phone, leaveRequest)
  await enterOpinion(phone)
  // Set up before the tap, or the save could slip through. The trailing * lets the pattern match a
  // URL with a query, and `word` limits the hold to the save among the requests to this path.
  const release = await holdRequests(phone, `**${saveRequest.path}*`, { word: saveRequest.command })
  await button(phone, '确定').click()
  await phone.page.goBack()
  // The response may be released only once the list is showing; otherwise it could arrive while
  // the affair is still open, and the test would miss the case it is about.
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
  release()
  await waitForMessage(phone, '操作成功')
  // The test doesn't reload the list itself, so the entry has to vanish through the app's own
  // update.
  await phone.top.getByRole('article').filter({ hasText: leaveRequest }).waitFor({ state: 'detached' })
})

/**
 * A prefix that ends in a hyphen: with 'list/excuter' appended it addresses purchase-list, with
 * 'edit/excuter' purchase-edit.
 */
const purchase = '/bizs/run_purchase/functions/purchase-'
/** Changes the newest purchase from another phone. */
async function editPurchase(phone: Phone, values: Record<string, string>) {
  // These fields are spread last in callServer, so pageSize 1 replaces its default of 50 and only
  // one record comes back.
  const newest = { acture: 'getFormDataList', pageSize: 1, pageNum: 1 }
  const [record] = (await callServer<Required<PagedReply<FormDataRecord>>>(phone, `${purchase}list/excuter`, newest)).aaData
  // The version has just been read from the server and goes back with the edit, so the edit is
  // based on the current record and not on the one that the app has loaded.
  const { id, version } = record!
  // Turns { inputbox1: 'x' } into { un: 'inputbox1', sv: 'x', rv: 'x' }, after a first element
  // that carries the record's id.
  const formElements = Object.entries({ id: id!, ...values }).map(([un, value]) => ({ un, sv: value, rv: value }))
  const formData = JSON.stringify({ version, formElements })
  // callServer acts as its default user here. For a phone from openPurchaseToOrder, whose user is
  // a different one, the edit therefore comes from somebody else.
  await callServer(phone, `${purchase}edit/excuter`, { method: 'POST', acture: 'dataUpdateFunctionSaveFormData', formData, proceed: true })
}

/** Opens a purchase to order and enters a contact. */
async function openPurchaseToOrder() {
  const phone = await openPhone({ as: '褚卫东' })
  const { id: affair } = await phone.control<{ id: string }>('startAffair', { as: '周岚', flow: '采购申请' })
  // Takes the new affair through two approvals before it reaches 采购下单. They run one after the
  // other, since the second can only follow the first.
  for (let approvals = 0; approvals < 2; approvals++) await phone.control('affair', { affair })
  await openTodo(phone, /采购下单/)
  const contact = phone.top.getByLabel('供应商联系人', { exact: true })
  await contact.fill('吴经理')
  // Returns locators, not values. Playwright looks the field up again at each use, so they keep
  // working after the form is redrawn or opened again from a draft.
  return { phone, contact, phoneNumber: phone.top.getByLabel('供应商电话', { exact: true }) }
}
/**
 * Goes from the form to the opinion and confirms it without typing one. The wait for 留言 comes
 * first, so that 确定 is tapped on that step. The result isn't awaited, because callers expect
 * different ones: an error, a conflict or success.
 */
const submit = async (phone: Phone) => {
  await button(phone, '提交').click()
  await phone.top.getByRole('textbox', { name: '留言' }).waitFor()
  await pause(phone)
  await button(phone, '确定').click()
}

test('submitting an affair whose record another user has changed first shows the form with the changes of both users', async () => {
  const { phone, contact, phoneNumber } = await openPurchaseToOrder()
  // Changes two fields that the phone's user hasn't touched, while the contact holds that user's
  // own input. The merged form must therefore take values from both sides.
  await editPurchase(phone, { cell_phone_number1: '13900001111', inputbox8: '周五前到货' })
  // Without the current record nothing is submitted.
  await phone.control('fault', { ...handlerPath('purchase'), method: 'GET', break: 'before' })
  await submit(phone)
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  // The opinion step is still open after the failed load, so a plain 确定 is enough. This time the
  // record arrives, and its change is noticed.
  await button(phone, '确定').click()
  await phone.top.getByText('数据已被其他人修改，单据已更新').waitFor()
  await button(phone, '知道了').click()
  await phone.top.getByText('周五前到货').waitFor()
  expect([await contact.inputValue(), await phoneNumber.inputValue()]).toEqual(['吴经理', '13900001111'])
  // The merge led back to the form, so the whole way through the opinion step is needed again.
  await submit(phone)
  await phone.top.getByText(/^操作成功/).waitFor()
})

test("the draft of a to-do opens with the record's current values, except in fields that the user has changed", async () => {
  const { phone, contact, phoneNumber } = await openPurchaseToOrder()
  // Kept so that the second edit can put the record back to this number while the draft holds
  // another.
  const before = await phoneNumber.inputValue()
  const save = async () => {
    await choose(phone, '保存草稿')
    await waitForMessage(phone, '操作成功')
  }
  // The remark is entered only by editPurchase. Waiting for it shows that the current record has
  // been loaded, so the fields can be read afterwards.
  const reopen = async (remark: string) => {
    await phone.open('/pages/enterprise/affair/index', { tabIndex: 3 })
    // There is no first() here: if saving had created a second draft, the locator would match two
    // buttons and the tap would fail.
    await phone.top.getByRole('article').getByRole('button').click()
    await phone.top.getByText(remark).waitFor()
  }
  await save()
  await editPurchase(phone, { cell_phone_number1: '13900001111', inputbox8: '周五前到货' })
  await reopen('周五前到货')
  // The contact was changed by the user and stays. The phone number was not, so it follows the
  // record instead of the older value in the draft.
  expect([await contact.inputValue(), await phoneNumber.inputValue()]).toEqual(['吴经理', '13900001111'])

  // A server may drop the unknown `changed`: then all editable fields count as changed.
  await phone.page.route(/bpmDraftss/, (call) =>
    call.continue({
      postData: call
        .request()
        .postData()
        ?.replace(/&changed=[^&]*/, ''),
    }),
  )
  // From now on `changed` is cut out of the request: 'a=1&changed=x&b=2' becomes 'a=1&b=2'. A
  // request without a body passes as it is.
  await save()
  // The number in the record differs again from the one in the draft, and the remark gets a new
  // text so that reopen can tell this version from the previous one.
  await editPurchase(phone, { cell_phone_number1: before, inputbox8: '周四前到货' })
  await reopen('周四前到货')
  await phone.top.getByText('单据中保留了您在草稿中填写的内容').waitFor()
  await button(phone, '知道了').click()
  // Unlike in the first round, the phone number now comes from the draft and not from the record,
  // because without `changed` it counts as the user's input.
  expect([await contact.inputValue(), await phoneNumber.inputValue()]).toEqual(['吴经理', '13900001111'])
  await submit(phone)
  await waitForMessage(phone, '操作成功')
})

test('if the record was changed meanwhile, approving an affair first shows the new data, and the entered opinion stays', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('startAffair', { as: '周岚', flow: '采购申请' })
  await openTodo(phone, /采购申请.*部门主管审批/)
  await enterOpinion(phone, '同意采购')
  // The affair that was just started is expected at the top of the list. Its id is taken now to
  // check after the tap on 确定 that it is still waiting.
  const [todo] = await loadTodos(phone)
  // Comes after the opinion has been entered, so the form that the user is deciding on is out of
  // date.
  await editPurchase(phone, { inputbox1: '改为进口轴承' })

  await button(phone, '确定').click()
  await waitForMessage(phone, '单据内容已有变化，请核对后再处理')
  await phone.top.getByText('改为进口轴承').first().waitFor()
  // The warning alone would not prove that nothing was approved; the to-do must still be there.
  expect((await loadTodos(phone))[0]!.id).toBe(todo!.id)
  // The warning led back to the form. 批准 opens the opinion step again, and its field must still
  // hold the text.
  await button(phone, '批准').click()
  expect(await phone.top.getByRole('textbox', { name: '留言' }).inputValue()).toBe('同意采购')
  await pause(phone)
  await button(phone, '确定').click()
  await phone.top.getByText(/^操作成功/).waitFor()
})

// Both cases share the steps up to the crash. With {} the opinion step must come back ready to
// submit; with a changed field the app must first return to the form.
test.each([
  ['an unchanged record can be approved at once', {}],
  ['a changed record is first shown again', { inputbox1: '改为进口轴承' }],
])('after a restart while the opinion is entered, %s', async (_, changes) => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('startAffair', { as: '周岚', flow: '采购申请' })
  await openTodo(phone, /采购申请.*部门主管审批/)
  await enterOpinion(phone, '同意采购')
  // Input is saved some time after it is typed. A crash before that would lose the opinion, and
  // the test would fail for the wrong reason.
  await expect.poll(() => readSavedInput(phone)).toContain('同意采购')
  const isChanged = Object.keys(changes).length > 0
  // The edit falls between the saved input and the restart, so the app can notice it only by
  // comparing the record with what it had saved.
  if (isChanged) await editPurchase(phone, changes)
  await crash(phone)
  // Only a changed record closes the opinion step, so 批准 is tapped again only in this case.
  if (isChanged) {
    await waitForMessage(phone, '单据内容已有变化，请核对后再处理')
    await phone.top.getByText('改为进口轴承').first().waitFor()
    await button(phone, '批准').click()
  }
  expect(await phone.top.getByRole('textbox', { name: '留言' }).inputValue()).toBe('同意采购')
  await pause(phone)
  await button(phone, '确定').click()
  await waitForMessage(phone, '操作成功')
})

test.each([
  ['since the list was loaded', false],
  ['since the list was loaded, even if the list is reloaded during the confirmation', true],
])('a batch approval stops if a selected to-do has changed %s', async (_, isReloaded) => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('startAffair', { as: '周岚', flow: '采购申请' })
  await phone.open('/pages/enterprise/affair/index')
  await button(phone, '批量操作').waitFor()
  // The list is reloaded when the user returns to it.
  const release = await holdRequests(phone, /affairs\/org\/\?/, { times: isReloaded ? 1 : 0 })
  // Leaving the list and returning makes it reload, and that response is held. The user therefore
  // still selects from the old entries. In the other case no reload takes place, and the hold is
  // set to 0 times.
  if (isReloaded) {
    await phone.open('/pages/bcenterbiz/setting/setting-about/index')
    await button(phone, '返回').click()
  }
  await button(phone, '批量操作').click()
  await phone.top.getByRole('checkbox').first().click()
  await button(phone, '批量处理').click()
  // The order matters: the selection and the confirmation are based on the old data, then the
  // record changes, and only then is the held reload released, which brings the new data.
  await editPurchase(phone, { inputbox1: '改为进口轴承' })
  release()
  // Behind the confirmation.
  if (isReloaded) await phone.page.getByText(/^改为进口轴承/).waitFor()
  // In the second case the list already shows the new data by now. The approval must still stop,
  // because the user made the selection before the change.
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '待办内容已有变化，请核对后再处理')
  await phone.top.getByRole('heading', { name: /^改为进口轴承/ }).waitFor()
})

test('in an affair of another enterprise, uploads, replies and the flow chart use that enterprise', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('startAffair', { as: '韦佳', flow: '请假申请' })
  // The systemid given here replaces the default of callServer, so the to-dos of the other
  // enterprise are loaded.
  const [todo] = (await callServer<Required<PagedReply<AffairMessage>>>(phone, list, { ...listQuery, systemid: 'dranokeliv' })).aaData
  // The page needs a single task, so the first key of taskMap serves as taskId, and the map itself
  // is left out of the page's parameters.
  const [taskId] = Object.keys(todo!.data.taskMap!)
  const { taskMap: _, ...keys } = todo!.data
  await phone.open('/pages/enterprise/affair/manage', { state: 0, ...keys, taskId, messageId: todo!.id, systemid: todo!.sysId })
  await phone.top.locator('.page-unit', { hasText: '杭州青禾商贸有限公司' }).waitFor()
  // Both waits start before the tap, since Playwright doesn't report events that have already
  // happened. They are awaited only after the step that triggers them.
  const upload = phone.page.waitForRequest(/\/space\/\?/)
  const chooser = phone.page.waitForEvent('filechooser')
  await button(phone, '上传附件').click()
  await (await chooser).setFiles({ name: '车票.txt', mimeType: 'text/plain', buffer: Buffer.from('车票') })
  // The URL of the upload shows which enterprise the file goes to; a file stored under the user's
  // default enterprise would look the same on the page.
  expect(new URL((await upload).url()).searchParams.get('systemid')).toBe('dranokeliv')
  await phone.top
    .getByRole('button', { name: /^回复 / })
    .first()
    .click()
  await phone.page.getByRole('textbox', { name: /^回复 / }).fill('哪天回来？')
  await button(phone, '发送').click()
  await phone.top.getByText('哪天回来？').waitFor()
  await button(phone, '删除回复').click()
  // The reply is deleted but the response is lost, and the next fault breaks the following load of
  // the opinions. The user sees an error, yet the deleted reply must disappear in the end.
  await phone.control('fault', { path: 'taksReply/deleteMessage', break: 'after' })
  await phone.control('fault', { path: 'bpmRun/taskOpinion/{0}', break: 'before' })
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  await phone.top.getByText('哪天回来？').waitFor({ state: 'detached' })
  await phone.page.getByText('没有收到服务器的答复，请重试').waitFor({ state: 'detached' })
  await button(phone, '查看流程').click()
  // The chart is in an iframe, which locators of the page don't reach into, hence frameLocator.
  // The row that opens is part of the app's own page again.
  await phone.page.frameLocator('iframe').getByRole('button', { name: '部门主管审批，处理中' }).click()
  await phone.top.getByRole('row').filter({ hasText: '李敏' }).waitFor()
})

test('if the login expires before an opinion is submitted, the opinion stays and can be submitted after the next login', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openTodo(phone, leaveRequest)
  await enterOpinion(phone, '同意，交接好手上的工作')
  // The save is answered with this code instead of being cut off, and the app must react with the
  // login page.
  await phone.control('fault', { ...saveRequest, code: 40103 })
  await button(phone, '确定').click()
  await phone.top.getByText('账号密码登录').waitFor()
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  // The login must return to the opinion step with its text, so that a second 确定 is all that is
  // left to do.
  expect(await phone.top.getByRole('textbox', { name: '留言' }).inputValue()).toBe('同意，交接好手上的工作')
  await button(phone, '确定').click()
  await phone.top.getByText(/^操作成功/).waitFor()
})

test('if an affair was already handled on another device, a tap on 批准 shows a message and closes the affair', async () => {
  const phone = await openPhone({ as: '李敏' })
  const todo = await findLeave(phone)
  await openTodo(phone, leaveRequest)
  const { bizId, bpmDefId, instanceId, taskId, taskMap, bpmDoneFunctionId } = todo!.data
  // taskId may be empty in a to-do; then the first key of taskMap is used. The to-do's own id is
  // sent as messageId and its bpmDefId as subBpmDefId.
  const task = { instanceId, taskId: taskId || Object.keys(taskMap!)[0], messageId: todo!.id, subBpmDefId: bpmDefId }
  // Handles the to-do while the app still shows it as open. The app isn't told, so it can find out
  // only through the tap on 批准.
  await callServer(phone, `/bizs/run_${bizId}/functions/${bpmDoneFunctionId}/excuter`, {
    method: 'POST',
    acture: saveRequest.command,
    ...task,
  })
  await button(phone, '批准').click()
  await phone.top.getByText(/已处理/).waitFor()
  await button(phone, '确认').click()
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
  // Takes the count from the server, so with three to-dos left the tab must read 待处理(3). This
  // shows that the list was refreshed on return.
  await phone.top.getByRole('tab', { name: `待处理(${(await loadTodos(phone)).length})` }).waitFor()
})

test('if an affair is handled elsewhere while the user enters an opinion, it closes without asking about the input', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { id } = await phone.control<{ id: string }>('startAffair', { as: '周岚', flow: '请假申请' })
  await openTodo(phone, leaveRequest)
  await enterOpinion(phone)
  // Sends the affair back while the opinion is being entered, so its task is no longer open when
  // 确定 is tapped.
  await phone.control('affair', { affair: id, does: 'back' })
  await button(phone, '确定').click()
  await phone.top.getByText(/已(处理|回退)/).waitFor()
  await button(phone, '取消').click()
  // The list must show right after 取消. A question about the unsaved opinion would still be open
  // here and keep this wait from ending.
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
})

test('after a decision, 继续 opens the next to-do on the same page, with an empty field for the opinion', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openTodo(phone, leaveRequest)
  await enterOpinion(phone, '同意')
  await button(phone, '确定').click()
  const [next] = await loadTodos(phone)
  await button(phone, '继续').click()
  await phone.top.getByRole('heading', { name: next!.data.bpmDefName }).waitFor()
  await phone.top.getByText('申请人').waitFor()
  // Which to-do comes next depends on the data, so its button can have one of several names. The
  // anchors keep longer names that contain these words from matching.
  await phone.top.getByRole('button', { name: /^(拒绝|退回|已阅)$/ }).click()
  // The page is reused for the next affair, so 同意 from the previous one could be left in the
  // field.
  expect(await phone.top.getByRole('textbox', { name: '留言' }).inputValue()).toBe('')
  await pause(phone)
  // The first 返回 leaves the opinion step, the second the affair. That the list follows directly
  // shows that 继续 has not stacked a second affair page on the first.
  await button(phone, '返回').click()
  await button(phone, '返回').click()
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
})

/** Enters an opinion, and reloads the page as soon as this input is saved. */
async function reloadWithOpinion(phone: Phone, opinion = '请核对') {
  const message = phone.top.getByRole('textbox', { name: '留言' })
  await message.fill(opinion)
  await expect.poll(() => readSavedInput(phone)).toContain(opinion)
  await phone.page.reload()
  // Polled, because the field can appear before its saved text has been put back.
  await expect.poll(() => message.inputValue()).toBe(opinion)
  await pause(phone)
}
/** Submits the open step, and returns who handles the affair next: node → persons. */
async function sendStep(phone: Phone): Promise<Record<string, string[]>> {
  // Starts to listen before the tap. Requests without a body don't match, nor do those without
  // destinationJson, so the result belongs to the submitted step.
  const request = phone.page.waitForRequest((it) => Boolean(it.postData()?.includes('destinationJson')))
  await button(phone, '确定').click()
  await waitForMessage(phone, '操作成功')
  // The body is form-encoded and the field holds JSON: {"start":["u1"]} is returned as { start:
  // ['u1'] }.
  return JSON.parse(new URLSearchParams((await request).postData()!).get('destinationJson')!)
}

test('after a reload, an affair is still sent back to the selected node', async () => {
  const phone = await openPhone({ as: '金晓燕' })
  await openTodo(phone, /会计核定/)
  await button(phone, '退回').click()
  // 上一节点 is the target shown at first; tapping it opens the sheet in which 发起节点 is chosen instead.
  // The test needs a choice that differs from the one offered.
  await phone.top.getByText('上一节点').click()
  await sheet(phone).getByText('发起节点').click()
  await confirmSheet(phone)
  // After the reload, the server offers fewer groups of nodes.
  await phone.page.route('**/excuter*', async (call) => {
    // Fetches the real response and changes only PreviousNode in it. Passing `response` on keeps
    // the status and the headers, and answers without bpmCurrentNodeVo go through with the same
    // content.
    const response = await call.fetch()
    const { data, ...envelope } = await response.json()
    if (data?.bpmCurrentNodeVo) data.bpmCurrentNodeVo.PreviousNode = null
    await call.fulfill({ response, json: { ...envelope, data } })
  })
  await reloadWithOpinion(phone)
  await phone.top.getByText('发起节点').waitFor()
  // The selected node must survive although the server no longer offers its group; falling back to
  // another node would show up as a different key.
  expect(Object.keys(await sendStep(phone))).toEqual(['start'])
})

test('after a reload, the persons selected for the next node are still selected', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('startAffair', { as: '周岚', flow: '设备维修' })
  await openTodo(phone, /安排维修/)
  await button(phone, '提交').click()
  await phone.top.getByRole('checkbox', { name: /杨雪/ }).click()
  await reloadWithOpinion(phone)
  // One node with exactly one person. The id isn't known to the test, so any string will do, but
  // an empty list or a second person would fail.
  expect(Object.values(await sendStep(phone))).toEqual([[expect.any(String)]])
})

test('submitting a decision in one of two open affairs keeps the opinion that was entered in the other affair', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openTodo(phone, leaveRequest)
  await enterOpinion(phone, '给请假的意见')
  // Opens the list again on top of the first affair, which stays open underneath with its opinion.
  await openTodo(phone, /费用报销.*(会签|审批)/)
  await enterOpinion(phone, '给出差的意见')
  await button(phone, '确定').click()
  await button(phone, '取消').click()
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
  // From the list back to the affair below it, which must still be at its opinion step.
  await button(phone, '返回').click()
  expect(await phone.top.getByRole('textbox', { name: '留言' }).inputValue()).toBe('给请假的意见')
})

/**
 * Page parameters for a new leave request. An existing to-do is opened on the same page with state
 * 0 and the keys of its task instead.
 */
const newLeave = { state: 1, bizId: 'office', functionId: 'leave-start' }
/**
 * Opens the menu and taps an action in it. The last button with this name is taken, in case the
 * page has another one.
 */
const choose = async (phone: Phone, action: string) => {
  await button(phone, '更多操作').click()
  await pause(phone)
  await button(phone, action).last().click()
}

test('while 发起 is checking the form, typing has no effect', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  const reason = phone.top.getByLabel('请假事由')
  await reason.fill('陪家人体检')
  await phone.top.getByRole('button', { name: '年假' }).click()
  // 发起 requests nextNodeInfo, so holding this request keeps the form in the checking phase for as
  // long as the test needs.
  const release = await holdRequests(phone, /nextNodeInfo/)
  await button(phone, '发起').click()
  // Uses real key strokes: fill() would wait until the field can be edited, and the test would
  // hang or type too late. The keyboard sends its keys at once, whether the field takes them or
  // not.
  await reason.focus()
  await phone.page.keyboard.type('，改期')
  release()
  await phone.top.getByRole('textbox', { name: '留言' }).fill('请批准')
  expect(await reason.inputValue()).toBe('陪家人体检')
})

test('after a lost response, an affair counts as started only if the server has an identical affair', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  await phone.top.getByLabel('请假事由').fill('陪家人体检')
  await phone.top.getByRole('button', { name: '年假' }).click()
  await button(phone, '发起').click()
  await phone.top.getByRole('textbox', { name: '留言' }).fill('请批准')
  const create = { path: 'excuter', command: 'dataCreateFunctionSaveBpmData' }
  // Nothing is stored on the server this time. The delay leaves time for the next but one step to
  // start a different leave request before the app learns that its own has failed.
  await phone.control('fault', { ...create, break: 'before', delay: 1000 })
  await pause(phone)
  await button(phone, '确定').click()
  // A newer affair of the same user and flow now exists, but with other content. The app must not
  // take it for its own and report success.
  await phone.control('startAffair', { as: '李敏', flow: '请假申请' })
  await waitForMessage(phone, '没有收到服务器的答复，可能已经提交成功，请到“已发起”核实')
  // Now the affair is stored and only the response is lost. The app finds an identical one on the
  // server, so success is the right result.
  await phone.control('fault', { ...create, break: 'after' })
  await button(phone, '确定').click()
  await phone.page.getByRole('button', { name: '再次提交' }).click()
  await waitForMessage(phone, '操作成功')
})

/** Opens a form that still lacks this field. */
async function openFormWithoutField(phone: Phone, field: string) {
  // Matches the path and the command in the URL, so other requests to this function aren't
  // changed.
  const definitionRequest = /functions\/leave-start\/excuter.*dataCreateFunctionShowBpmDef/
  await phone.page.route(definitionRequest, async (call) => {
      const response = await call.fetch()
      const body = await response.json()
      const { formDefinition } = body.data
      // Searches the whole serialized element for the text, so a field that mentions it anywhere
      // else, not just in its label, is removed as well.
      formDefinition.formElements = formDefinition.formElements.filter((it: object) => !JSON.stringify(it).includes(field))
      await call.fulfill({ response, json: body })
  }, { times: 1 }) // prettier-ignore
  await phone.open('/pages/enterprise/affair/manage', newLeave)
}

test("a refused submit adds a required field that is new on the server, and keeps the user's input", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openFormWithoutField(phone, '请假事由')
  await typeNumber(phone, '请假天数', '3')
  const kind = top.getByRole('button', { name: '年假' })
  await kind.click()
  // Set up after the form was opened, so it catches the reload of the definition that follows the
  // refusal. The error can then be closed while the form still lacks the field.
  const release = await holdRequests(phone, /dataCreateFunctionShowBpmDef/)
  await button(phone, '发起').click()
  const errorDialog = page.getByRole('dialog').filter({ hasText: '「请假事由」不能为空' })
  await errorDialog.getByRole('button').click()
  release()
  // Waits for the field to appear, which happens only after the new definition has been merged
  // into the form.
  await top.getByLabel('请假事由').fill('陪家人体检')
  // The number is shown as text and not in a native input, so innerText is read. It was typed
  // before the field was added and must still be there.
  expect(await top.getByLabel('请假天数').innerText()).toContain('3')
  await button(phone, '发起').click()
  await top.getByRole('textbox', { name: '留言' }).waitFor()
  await pause(phone)
  await button(phone, '确定').click()
  await waitForMessage(phone, '操作成功')
})

test('text that is typed while the options of a newly added selection field are loading stays unchanged', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openFormWithoutField(phone, '请假类型')
  const reason = phone.top.getByLabel('请假事由')
  await reason.fill('陪家人')
  await typeNumber(phone, '请假天数', '3')
  const release = await holdRequests(phone, /sys_enum/)
  // Created before the tap and awaited after the dialog is closed. Typing thus starts when the
  // options have been requested but can't arrive yet.
  const requestSent = phone.page.waitForRequest(/sys_enum/)
  await button(phone, '发起').click()
  await phone.page.getByRole('dialog').filter({ hasText: '「请假类型」不能为空' }).getByRole('button').click()
  await requestSent
  await tapOn(phone, reason)
  await phone.page.keyboard.type('体检')
  // Reads the value instead of assuming it: the tap decides where the cursor lands, so 体检 may end
  // up inside the earlier text.
  const valueBefore = await reason.inputValue()
  release()
  // The options have arrived once this button exists, so the comparison below looks at the text
  // after the update.
  await phone.top.getByRole('button', { name: '年假' }).click()
  expect(await reason.inputValue()).toBe(valueBefore)
  await reason.fill('陪家人体检')
})

test('after a lost response, revoking an affair is reported as successful, and the list shows the affair as revoked', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('startAffair', { as: '李敏', flow: '请假申请' })
  await phone.open('/pages/enterprise/affair/index', { tabIndex: 2 })
  // The lists of the other tabs can stay in the page, marked inactive. As a locator it is
  // evaluated again after the return to the list, so the same line also checks the refreshed
  // entry.
  const newest = phone.top.locator('.kolt-paging:not(.inactive) article').first()
  await newest.getByRole('button').click()
  const command = 'dataDoneFunctionStopBpmData'
  // Combined with the hold below: the held request gives time to see 正在撤销…, and after its release
  // the revocation takes effect but the response is lost.
  await phone.control('fault', { path: 'excuter', command, break: 'after' })
  const release = await holdRequests(phone, /excuter/, { word: command })
  await choose(phone, '撤销')
  await button(phone, '确认').click()
  await waitForMessage(phone, '正在撤销…')
  release()
  await waitForMessage(phone, '操作成功')
  await newest.getByText('已撤销').waitFor()
})

/**
 * Opens the first entry of the tab with index 1. It returns right after the tap, so callers must
 * wait for the page through their own steps.
 */
async function openFinishedAffair() {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/index', { tabIndex: 1 })
  await phone.top.locator('.kolt-paging:not(.inactive) article').first().getByRole('button').click()
  return phone
}

async function addAttachment(phone: Phone) {
  await button(phone, '上传附件').click()
  // Listens before the tap that opens the file chooser. The file is built in memory, so no file on
  // disk is needed.
  const chooser = phone.page.waitForEvent('filechooser')
  await button(phone, '选择文件').click()
  await (await chooser).setFiles({ name: '补充说明.txt', mimeType: 'text/plain', buffer: Buffer.from('说明') })
}

test('after a lost response, an attachment for a finished affair is saved only once', async () => {
  const phone = await openFinishedAffair()
  await addAttachment(phone)
  await phone.top.getByText('补充说明.txt').waitFor()
  await phone.control('fault', { path: 'saveFile', break: 'after' })
  await button(phone, '确定').click()
  // Waits for the affair to be shown again, since the count below is taken at once.
  await phone.top.getByText('紧急程度').first().waitFor()
  expect(await phone.top.getByText('补充说明.txt').count()).toBe(1)
})

test('leaving a finished affair while an attachment is uploading needs a confirmation', async () => {
  const phone = await openFinishedAffair()
  // The returned function isn't kept, so the upload stays pending until the test ends.
  await holdRequests(phone, /\/space\/\?/)
  await addAttachment(phone)
  await phone.page.getByText('上传中').first().waitFor()
  await phone.page.goBack()
  await phone.page.getByText('填写的内容还没有保存，确定要离开吗？').waitFor()
})

test('saving a draft waits for pending totals', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/manage', { state: 1, bizId: 'office', functionId: 'expense-start' })
  await button(phone, '添加').click()
  await phone.top.getByLabel('金额', { exact: true }).waitFor()
  await phone.top.getByText('费用类型').last().click()
  await confirmSheet(phone)
  await typeNumber(phone, '金额', '120')
  await button(phone, '保存').click()
  await phone.top.locator('.form-row', { hasText: '合计金额' }).getByText('120.00').waitFor()
  // Removing the only row makes the total change from 120.00 to 0.00. Holding this calculation
  // leaves the old total in the form while the draft is being saved.
  const release = await holdRequests(phone, /excuter/, { word: 'pageCalculate' })
  await phone.top.locator('tbody').getByRole('checkbox').click()
  await button(phone, '删除').click()
  await button(phone, '确认').click()
  await choose(phone, '保存草稿')
  await waitForMessage(phone, '正在保存草稿…')
  // Listens only from here on, before the release. A draft sent earlier, with the outdated total,
  // would be missed and the test would time out.
  const draft = phone.page.waitForRequest((request) => request.method() === 'POST' && request.url().includes('bpmDraftss'))
  release()
  const { formElements } = JSON.parse(new URLSearchParams((await draft).postData()!).get('formData')!)
  expect(formElements).toContainEqual({ un: 'number4', sv: '0.00', rv: '0.00' })
})

test('saving a draft twice stores only one draft, even if the draft could not be loaded after the first save', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  const draftUrl = '**/bpmDraftss/?*'
  // Lets the draft be stored but blocks reading it back, so the app can't learn its id.
  await phone.page.route(draftUrl, (route) => (route.request().method() === 'GET' ? route.abort() : route.continue()))
  for (const reason of ['陪家人体检', '陪家人体检，当天来回']) {
    await phone.top.getByLabel('请假事由').fill(reason)
    await choose(phone, '保存草稿')
    await waitForMessage(phone, '操作成功')
    // Only the first save is affected: in the second round reading works again and there is no
    // route left to remove.
    await phone.page.unroute(draftUrl)
    // The first message must be gone, or the wait in the second round would be satisfied by it
    // before anything was saved.
    await phone.page.getByText('操作成功').waitFor({ state: 'detached' })
  }
  expect((await callServer<Required<PagedReply<AffairDraft>>>(phone, '/bpm/run_drafts/bpmDraftss')).aaData).toHaveLength(1)
})

test.each([
  ['', false],
  [' whose id had not been loaded', true],
])('after a restart, saving a draft again updates the draft%s', async (_, lacksId) => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  const loadDrafts = async () => (await callServer<Required<PagedReply<AffairDraft>>>(phone, '/bpm/run_drafts/bpmDraftss')).aaData
  const reason = phone.top.getByLabel('请假事由')
  await reason.fill('陪家人体检')
  const draftUrl = '**/bpmDraftss/?*'
  if (lacksId) await phone.page.route(draftUrl, (route) => (route.request().method() === 'GET' ? route.abort() : route.continue()))
  await choose(phone, '保存草稿')
  await waitForMessage(phone, '操作成功')
  // Makes the input newer than the stored draft, so the text after the reload can come only from
  // the saved input.
  await reason.fill('陪家人体检，当天来回')
  await expect.poll(() => readSavedInput(phone)).toContain('当天来回')
  // Removed before the reload, so that the restarted app can look up the draft whose id it lacks.
  // In the first case there is nothing to remove.
  await phone.page.unroute(draftUrl)
  await phone.page.reload()
  await expect.poll(() => reason.inputValue()).toBe('陪家人体检，当天来回')
  await choose(phone, '保存草稿')
  await waitForMessage(phone, '操作成功')
  expect(await loadDrafts()).toHaveLength(1)
})

test('starting an affair deletes its draft, even if the response to the first save was lost', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  await phone.top.getByRole('button', { name: '年假' }).click()
  // The draft is stored, but the app isn't told. It still has to report success, and the second
  // save must update that draft instead of adding one.
  await phone.control('fault', { path: '/bpm/run_drafts/bpmDraftss', method: 'POST', break: 'after' })
  for (const reason of ['陪家人体检', '陪家人体检，当天来回']) {
    await phone.top.getByLabel('请假事由').fill(reason)
    await choose(phone, '保存草稿')
    await waitForMessage(phone, '操作成功')
    await waitForMessageGone(phone, '操作成功')
  }
  await button(phone, '发起').click()
  await pause(phone)
  await button(phone, '确定').click()
  await waitForMessage(phone, '操作成功')
  // An empty list covers both risks: a draft that wasn't deleted at the start and a second one
  // left over from the lost response.
  expect((await callServer<Required<PagedReply<AffairDraft>>>(phone, '/bpm/run_drafts/bpmDraftss')).aaData).toEqual([])
})

/** After a save, the app compares the newest draft with its input, to learn the id. */
const waitForDraftId = ({ page }: Phone) =>
  page.waitForResponse((response) => response.request().method() === 'GET' && /bpmDraftss\/\w/.test(response.url()))

test('after a reload, starting an affair whose first draft was deleted on another device still needs a confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  const draftsPath = '/bpm/run_drafts/bpmDraftss'
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  await phone.top.getByLabel('请假事由').fill('陪家人体检')
  await phone.top.getByRole('button', { name: '年假' }).click()
  const save = async () => {
    await choose(phone, '保存草稿')
    await waitForMessage(phone, '操作成功')
    await phone.page.getByText('操作成功').waitFor({ state: 'detached' })
  }
  // Waits for a GET with an id after the slash: bpmDraftss/a1 matches, bpmDraftss/?page doesn't.
  // It is created before the save, since the response could otherwise arrive unnoticed.
  const lookUp = waitForDraftId(phone)
  await save()
  await lookUp
  const [draft] = (await callServer<Required<PagedReply<AffairDraft>>>(phone, draftsPath)).aaData
  // A POST to the address of a draft deletes it. The app knows the id by now, so it can notice
  // that this draft is gone.
  await callServer(phone, `${draftsPath}/${draft!.id}`, { method: 'POST' })
  // Stores a new draft, but that doesn't settle the matter: the first one may have been deleted
  // because the affair was started elsewhere.
  await save()
  await button(phone, '发起').click()
  // The knowledge of the deleted draft must outlast the reload, so it can't be kept in memory
  // alone.
  await reloadWithOpinion(phone)
  await button(phone, '确定').click()
  await phone.page.getByText('草稿已不存在，可能已在其他设备上发起').waitFor()
})

test('a draft that was saved on another phone is neither submitted nor overwritten without a confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  // Leaves the result to the caller, because a save here can end in success, a conflict or an
  // error.
  const save = async (it: Phone, reason: string) => {
    await it.top.getByLabel('请假事由').fill(reason)
    await choose(it, '保存草稿')
  }
  await phone.top.getByRole('button', { name: '年假' }).click()
  await save(phone, '陪家人体检')
  await waitForMessage(phone, '操作成功')
  // Both phones must share one server, or the second would not see the draft of the first.
  const other = await openPhone({ as: '李敏', sameServerAs: phone })
  await other.open('/pages/enterprise/affair/index', { tabIndex: 3 })
  await other.top.getByRole('article').getByRole('button').click()
  await save(other, '陪家人体检，在上海')
  await waitForMessage(other, '操作成功')

  await button(phone, '发起').click()
  await pause(phone)
  await button(phone, '确定').click()
  await phone.page.getByText('您修改的内容已在别处改过，继续将以您填写的为准').waitFor()
  await phone.page.getByRole('button', { name: '暂不提交' }).click()
  // 暂不提交 leaves the opinion step open, so it has to be closed before the form can be changed.
  await button(phone, '返回').click()
  await save(phone, '陪家人体检，两天')
  await phone.page.getByText('您修改的内容已在别处改过，继续将以您填写的为准').waitFor()
  await phone.page.getByRole('button', { name: '暂不提交' }).click()
  await save(phone, '陪家人体检，三天')
  // Set only after the conflict has been shown, so it meets the save that 继续 triggers: the draft
  // is overwritten, but the response is lost.
  await phone.control('fault', { path: '/bpm/run_drafts/bpmDraftss/{0}/info', break: 'after' })
  await phone.page.getByRole('button', { name: '继续' }).click()
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  // The save whose response was lost is the phone's own, so there is no conflict.
  await save(phone, '陪家人体检，四天')
  await waitForMessage(phone, '操作成功')
})

test('a draft that was deleted on another device can be saved again, and started only after a confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  const loadDrafts = async () => (await callServer<Required<PagedReply<AffairDraft>>>(phone, '/bpm/run_drafts/bpmDraftss')).aaData
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  await phone.top.getByLabel('请假事由').fill('陪家人体检')
  await phone.top.getByRole('button', { name: '年假' }).click()
  const lookUp = waitForDraftId(phone)
  await choose(phone, '保存草稿')
  await waitForMessage(phone, '操作成功')
  await lookUp
  // Reads the id anew on each call, because the draft deleted the second time is a different one,
  // created by the save in between.
  const deleteDraft = async () => {
    const [draft] = await loadDrafts()
    await callServer(phone, `/bpm/run_drafts/bpmDraftss/${draft!.id}`, { method: 'POST' })
  }
  await deleteDraft()
  await choose(phone, '保存草稿')
  // Asks the server, since the message of the first save may still be visible and would prove
  // nothing.
  await expect.poll(async () => (await loadDrafts()).length).toBe(1)
  await phone.page.getByText('操作成功').waitFor({ state: 'detached' })

  // Collects the draft id of each start request. get() returns null if the parameter is missing,
  // so null stands for a start that names no draft.
  const sentDraftIds: (string | null)[] = []
  phone.page.on('request', (request) => {
    const data = new URLSearchParams(request.postData() ?? '')
    if (data.get('acture') === 'dataCreateFunctionSaveBpmData') sentDraftIds.push(data.get('draftId'))
  })
  await button(phone, '发起').click()
  await pause(phone)
  const start = async (buttonName: string) => {
    await button(phone, '确定').click()
    await phone.page.getByText('草稿已不存在，可能已在其他设备上发起').waitFor()
    await phone.page.getByRole('button', { name: buttonName }).click()
  }
  await start('取消')
  // Deletes the newly saved draft too, so none is left that the start could refer to.
  await deleteDraft()
  await start('再次发起')
  await waitForMessage(phone, '操作成功')
  // One entry shows that 取消 sent nothing, and null that the confirmed start doesn't refer to a
  // deleted draft.
  expect(sentDraftIds).toEqual([null])
})

test('a saved draft opens with all its input, and starting an affair from the draft deletes the draft', async () => {
  const phone = await openPhone({ as: '李敏' })
  const loadIssued = () => callServer<Required<PagedReply<IssuedAffair>>>(phone, '/bpm/run_ext/bpmRun/instances/issued_list')
  const loadDrafts = () => callServer<Required<PagedReply<AffairDraft>>>(phone, '/bpm/run_drafts/bpmDraftss')
  // The user may already have started affairs, so the test compares counts instead of expecting a
  // fixed number.
  const before = (await loadIssued()).aaData.length
  await phone.open('/pages/enterprise/affair/manage', newLeave)
  await phone.top.getByLabel('请假事由').fill('陪家人体检')
  await phone.top.getByText('紧急程度').last().click()
  await phone.page.getByRole('dialog').getByText('紧急', { exact: true }).click()
  await phone.page.getByRole('dialog').getByText('确认', { exact: true }).click()
  await button(phone, '更多操作').click()
  await button(phone, '保存草稿').click()
  await waitForMessage(phone, '操作成功')
  await phone.top.getByLabel('请假事由').fill('陪家人体检，当天来回')
  await button(phone, '更多操作').click()
  // Waits for the response of the second save instead of the message, which may still be showing
  // from the first.
  const responseReceived = phone.page.waitForResponse((response) => response.url().includes('/info?'))
  await button(phone, '保存草稿').click()
  await responseReceived
  await button(phone, '返回').click()
  expect((await loadDrafts()).aaData).toHaveLength(1)

  await phone.open('/pages/enterprise/affair/index', { tabIndex: 3 })
  await phone.top.getByRole('article').getByRole('button').click()
  expect(await phone.top.getByLabel('请假事由').inputValue()).toBe('陪家人体检，当天来回')
  await phone.top.getByText('紧急', { exact: true }).waitFor()
  // The leave type is filled in only now: the draft could be saved without it, and the affair is
  // started from a completed draft.
  await phone.top.getByRole('button', { name: '年假' }).click()
  await button(phone, '发起').click()
  await pause(phone)
  await button(phone, '确定').click()
  await waitForMessage(phone, '操作成功')
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
  expect([(await loadIssued()).aaData.length, (await loadDrafts()).aaData.length]).toEqual([before + 1, 0])
})

test('on a slow connection, a user who types and taps quickly starts only one affair, which contains all input', async () => {
  const phone = await openPhone({ as: '李敏', delaySeed: 'expense' })
  const { top, page } = phone
  // Nothing is awaited between the taps except the taps themselves, so they can overtake the app's
  // pending requests.
  const tap = (target: Locator) => tapOn(phone, target)
  const sentForms: { opinion: string | null; total?: string }[] = []
  page.on('request', (request) => {
    const data = new URLSearchParams(request.postData() ?? '')
    if (data.get('acture') !== 'dataCreateFunctionSaveBpmData') return
    const { formElements } = JSON.parse(data.get('formDataJson')!) as FormDataRecord
    // Records what was actually sent. The total stays undefined if the form has no such element,
    // so a missing total would show in the comparison.
    sentForms.push({ opinion: data.get('opinion'), total: formElements.find(({ un }) => un === 'number4')?.rv })
  })
  await phone.open('/pages/enterprise/affair/manage', { state: 1, bizId: 'office', functionId: 'expense-start' })
  await tap(top.getByLabel('报销事由'))
  await page.keyboard.type('客户拜访')
  await tap(button(phone, '添加'))
  await tap(top.getByLabel('金额', { exact: true }))
  // Enters 120 on the number pad key by key, each as a separate tap, and closes the pad with 确认.
  for (const key of ['1', '2', '0', '确认']) await tap(button(phone, key).last())
  await tap(top.getByText('费用类型').last())
  await tap(page.getByRole('dialog', { name: '费用类型' }).getByText('确认', { exact: true }))
  await tap(button(phone, '保存'))
  await tap(button(phone, '发起'))
  await tap(top.getByRole('textbox', { name: '留言' }))
  await page.keyboard.type('请审批')
  await tap(button(phone, '确定'))
  await tap(button(phone, '确定'))
  await waitForMessage(phone, '操作成功')
  // One entry means that the second 确定 had no effect. The total of 120.00 shows that the start
  // waited for the calculation, and the opinion that no typed text was lost.
  expect(sentForms).toEqual([{ opinion: '请审批', total: '120.00' }])
})
