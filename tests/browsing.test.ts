/*
 * Tests moving between records that were opened from a list, together with deleting, approving and
 * sharing them. browseVisits opens the newest visit and returns the codes, names and IDs of the
 * first five, with the same index for the same record, so that a test can tell which record is
 * displayed. Most tests then hold or break single requests and move on with 下一条 while something is
 * unfinished.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, waitForMessage } from './steps'

/**
 * The address of a server function, used for direct calls and faults as well as in patterns for
 * held requests.
 */
const excuter = (fn: string, biz = 'crm') => `/bizs/run_${biz}/functions/${fn}/excuter`
const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list', showName: '客户拜访' }

/** Opens the newest visit from the list. With `lists: false` the first request for its option lists fails. */
async function browseVisits({ lists = true } = {}) {
  const phone = await openPhone({ as: '李敏' })
  // The fault has to be set before the list page opens, or the first request for the option lists
  // could get through.
  if (!lists) await phone.control('fault', { path: '/sys_enum/batch', break: 'before' })
  await phone.open('/pages/enterprise/form-list/index', visits)
  const query = { as: '李敏', systemid: 'velomirask', path: excuter('visit-list'), acture: 'getFormDataList', pageSize: 5, pageNum: 1 }
  // Fetches the five records directly as well, because their IDs can't be read from the cards.
  const { aaData } = await phone.control<{ aaData: { id: string; formElements: { un: string; rv: string }[] }[] }>('act', query)
  const codes = aaData.map(({ formElements }) => formElements.find(({ un }) => un === 'auto_number1')!.rv)
  const headings = phone.top.locator('article h3')
  // Index 4 is the fifth card, so five names can be read afterwards.
  await headings.nth(4).waitFor()
  const names = await headings.allInnerTexts()
  await button(phone, '打开').first().click()
  await phone.top.getByText(codes[0]!, { exact: true }).waitFor()
  return { phone, codes, names, ids: aaData.map(({ id }) => id) }
}
const openNextRecord = (phone: Phone) => button(phone, '下一条').click()
const waitForText = (phone: Phone, code: string) => phone.top.getByText(code, { exact: true }).waitFor()

test('更多操作 is hidden until the next record has loaded, and 删除 then deletes the displayed record', async () => {
  const { phone, codes, names, ids } = await browseVisits({ lists: false })
  const more = phone.top.getByLabel('更多操作')
  const deletedIds: string[] = []
  // Collects the IDs that are really sent for deletion, whatever the page displays at that time.
  phone.page.on('request', (request) => {
    const data = new URLSearchParams(request.postData() ?? '')
    if (data.get('acture') === 'dataDeleteFunctionFormData') deletedIds.push(data.get('dataId')!)
  })
  await more.waitFor()
  const release = await holdRequests(phone, `**${excuter('visit-show')}*`)
  const releaseLists = await holdRequests(phone, '**/sys_enum/batch*')
  await openNextRecord(phone)
  await phone.page.getByText('正在重新获取数据').waitFor()
  expect(await more.count()).toBe(0)
  // The wait starts before the release, since the request for the option lists may follow the
  // record at once.
  const listsRequested = phone.page.waitForRequest('**/sys_enum/batch*')
  release()
  await listsRequested
  // The new record has arrived, but its option lists are still held. Until both are there, the old
  // record stays visible and the menu stays hidden, so 删除 can't be aimed at the wrong one.
  await waitForText(phone, codes[0]!)
  expect(await more.count()).toBe(0)
  releaseLists()
  await waitForText(phone, codes[1]!)

  // Makes the record with index 2 fail. 下一条 must still lead on from it, to index 3.
  await phone.control('fault', { path: excuter('visit-show'), break: 'before' })
  await openNextRecord(phone)
  await button(phone, '重新加载').waitFor()
  expect(await more.count()).toBe(0)
  await openNextRecord(phone)
  await waitForText(phone, codes[3]!)

  await more.click()
  await phone.top.getByRole('dialog').getByText('删除').click()
  // The confirmation has to name the record on display, not the failed one before it.
  await phone.page.getByRole('alertdialog').getByText(names[3]!).waitFor()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '删除成功')
  // After the deletion, the following record with index 4 opens by itself.
  await waitForText(phone, codes[4]!)
  expect(deletedIds).toEqual([ids[3]])
})

test('if the user taps two records before the first record has opened, only the second record opens', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Holds the script of the record page, so the first tap can't finish opening before the second
  // one comes.
  const releaseCode = await holdRequests(phone, '**/enterprise-form-page-index-*.js')
  await phone.open('/pages/enterprise/form-list/index', visits)
  const cards = phone.top.locator('article')
  const openButtons = phone.top.getByRole('button', { name: '打开' })
  await openButtons.nth(1).waitFor()
  // Taps both before the loading overlay appears, even on a busy machine.
  await openButtons.evaluateAll(([first, second]) => [second, first].forEach((openButton) => (openButton as HTMLElement).click()))
  const name = await cards.nth(0).getByRole('heading').innerText()
  releaseCode()
  await phone.top.getByLabel('更多操作').waitFor()
  await phone.top.getByText(name).first().waitFor()
})

test('a record that the user opens during a deletion stays open when the deletion ends', async () => {
  const { phone, codes } = await browseVisits()
  const release = await holdRequests(phone, `**${excuter('visit-remove')}*`)
  await phone.top.getByLabel('更多操作').click()
  await phone.top.getByRole('dialog').getByText('删除').click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  // Waits until the deletion is being sent and the page accepts taps again.
  await phone.page.locator('.page.sending:not([inert])').waitFor()
  await openNextRecord(phone)
  await waitForText(phone, codes[1]!)
  release()
  await waitForMessage(phone, '删除成功')
  // Leaves time for a late change of page after the message. Without the pause, the last check
  // could pass too early.
  await phone.page.waitForTimeout(500)
  await waitForText(phone, codes[1]!)
})

test('下一条 and 上一条 still work on a record that a colleague has deleted', async () => {
  const { phone, codes, ids } = await browseVisits()
  const colleague = { as: '李敏', systemid: 'velomirask', method: 'POST', path: excuter('visit-remove') }
  // Deletes the record behind the app's back, so the list in the app still contains its ID.
  await phone.control('act', { ...colleague, acture: 'dataDeleteFunctionFormData', dataId: ids[1], proceed: true })
  await openNextRecord(phone)
  await phone.top.getByText('数据不存在').waitFor()
  await openNextRecord(phone)
  await waitForText(phone, codes[2]!)
  // Going back from index 2 skips the deleted record at index 1 and arrives at index 0.
  await button(phone, '上一条').click()
  await waitForText(phone, codes[0]!)
})

test('after the approval of a record from a filtered list, 下一条 opens the next result', async () => {
  const phone = await openPhone({ as: '李敏' })
  const purchases = { bizId: 'purchase', pageId: 'purchase-page', menuId: 'purchase-menu', functionId: 'purchase-list' }
  await phone.open('/pages/enterprise/form-list/index', purchases)
  await button(phone, '单据状态').click()
  await phone.top.getByRole('checkbox', { name: '待审批' }).click()
  await button(phone, '确认').click()
  await phone.top.getByText('找到 2 条').waitFor()
  const reasons = await phone.top.locator('article h3').allInnerTexts()
  await button(phone, '打开').first().click()
  await waitForText(phone, reasons[0]!)
  await phone.top.getByLabel('更多操作').click()
  // Starts waiting before the tap on 批准, so that the response can't be missed.
  const approved = phone.page.waitForResponse(`**${excuter('purchase-show', 'purchase')}*`)
  await phone.top.getByRole('dialog').getByText('批准').click()
  await approved
  await openNextRecord(phone)
  // The approved record no longer matches the filter 待审批, yet 下一条 must open the second result as
  // listed before the approval.
  await waitForText(phone, reasons[1]!)
})

test('if sharing a record is refused, the reason is shown, and another expiry time can be selected', async () => {
  const { phone } = await browseVisits()
  const expiryDays: (string | null)[] = []
  // Share requests carry their data in the address, so the selected time is read from the query.
  phone.page.on('request', (request) => {
    const { searchParams } = new URL(request.url())
    if (searchParams.get('acture') === 'share') expiryDays.push(searchParams.get('activeTime'))
  })
  // The command limits the fault to sharing. Loading the record uses the same path and has to keep
  // working.
  await phone.control('fault', { path: excuter('visit-show'), command: 'share', code: 500, msg: '今日分享次数已用完' })
  await phone.top.getByLabel('更多操作').click()
  await button(phone, '分享').click()
  await phone.top.getByText('今日分享次数已用完').waitFor()
  expect(await button(phone, '复制链接').isDisabled()).toBe(true)
  await phone.top.getByText('7 天后过期').click()
  // Turns the wheel to another entry by scrolling it.
  await phone.top.getByRole('listbox').evaluate((wheel) => wheel.scrollBy(0, 360))
  await button(phone, '确认').click()
  await phone.top.getByAltText('分享海报').waitFor()
  // The first request was the refused one with 7 days, the second followed the new selection.
  expect(expiryDays).toEqual(['7', '0'])
})
