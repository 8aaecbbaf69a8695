/*
 * Uses the list in its special modes: as a search for visitors without a login, as a picker for a
 * chat, with a code scanner, and as the start of a further step. The parameters given when the
 * page opens choose the mode, and the tests then check which page or message follows. Where
 * something must happen once or not at all, they look at the requests sent, the server's data or
 * the number of open pages, because the screen alone wouldn't show it.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, confirmSheet, waitForUnknownResult, openTerminal, waitForMessage } from './steps'

const list = '/pages/enterprise/form-list/index'

test('users who open a list by a link see only records that match the details they enter', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/repairs' })
  const { page, top } = phone
  const cards = top.locator('article')
  // Has to listen before the first search. The array is still empty after two rejected searches,
  // which proves that the page checks the input without asking the server.
  const requestedUrls: string[] = []
  page.on('request', (request) => request.url().includes('getFormDataList') && requestedUrls.push(request.url()))

  const number = top.getByLabel('手机号')
  await number.fill('1390')
  await button(phone, '搜索').click()
  await top.locator('form').getByText('请输入正确的手机号码').waitFor()
  await button(phone, '重置').click()
  await button(phone, '搜索').click()
  await waitForMessage(phone, '请至少填写一个查询条件')
  expect(requestedUrls).toEqual([])
  // Stored times have no seconds.
  const visitTime = top.getByRole('button', { name: '上门时间' })
  await visitTime.click()
  await confirmSheet(phone)
  await expect.poll(() => visitTime.innerText()).toMatch(/ 00:00:00$/)
  await button(phone, '重置').click()

  await top.getByLabel('报修人').fill('周建国')
  await top.getByRole('button', { name: '设备类型' }).click()
  for (const name of ['空压机', '数控机床']) await top.getByText(name).click()
  await button(phone, '确定').click()
  await top.getByText('数控机床,空压机').waitFor()
  // The country code, blank and hyphens pass the check that refused 1390. The number matches no
  // record together with the name, so the search ends with a message instead of a list.
  await number.fill('+86 139-0000-0000')
  await button(phone, '搜索').click()
  await waitForMessage(phone, '没有查询到符合条件数据')
  await number.fill('')
  await button(phone, '搜索').click()
  await top.getByText('找到 2 条').waitFor()
  await top.locator('.filter-box').getByRole('button', { name: '设备类型' }).click()
  await top.getByRole('checkbox', { name: '叉车' }).click()
  await button(phone, '确认').click()
  await top.getByText('没有符合条件的记录').waitFor()

  await button(phone, '点击进入搜索').click()
  await phone.control('fault', { path: '/bizs/run_platform/functions/repair-list/excuter', command: 'getFormDataList', status: 502 })
  await button(phone, '搜索').click()
  await page.getByText('请求出错！').waitFor()
  expect(await top.getByLabel('报修人').inputValue()).toBe('周建国')
  await button(phone, '搜索').click()
  // Two records again: the forklift filter, which had emptied the results, doesn't carry over into
  // a new search from the form.
  await expect.poll(() => cards.count()).toBe(2)

  await button(phone, '返回').click()
  await top.getByLabel('维修工时').fill('2')
  await page.keyboard.press('Enter')
  await expect.poll(() => cards.count()).toBe(1)
})

test('a record is shared once with the chat that requested it, and the user returns to the chat', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list', showName: '客户拜访' }
  await phone.open(list, { ...visits, fromPage: 'IM', systemid: 'velomirask' })
  await top.getByRole('checkbox').nth(1).click()
  await button(phone, '确认').click()
  await waitForMessage(phone, '关联业务参数不足，无法发送')

  // The import runs in the page and yields the module that the app itself has loaded, so this is
  // the app's own store. As a string, the code isn't transformed by the test runner. The handle
  // refers to the live array, so actions recorded later are still seen when jsonValue reads it.
  const sentActions = await page.evaluateHandle(`import('/src/store/index.ts').then(({ useStore }) => {
    const store = useStore()
    const actions = []
    store.vImCacheParams = JSON.stringify({ action: 'chat', id: 'wang', subAction: 'C2C' })
    store.$onAction(({ args: [name, value] }) => name === 'vImUniToAppData' && actions.push(value.action))
    return actions
  })`)
  await phone.control('fault', { path: '/im/shareBusinessMsg', break: 'before' })
  await button(phone, '确认').click()
  await waitForUnknownResult(phone)
  await button(phone, '确认').click()
  // After an unknown result, the page asks before it sends again. The double tap would share the
  // record twice if the button accepted both taps.
  await page.getByRole('button', { name: '再次提交' }).dblclick()
  await waitForMessage(phone, '发送成功')
  // An array in toMatchObject has to match in length too, so a second share would fail here.
  expect(await phone.control('sharedRecords')).toMatchObject([{ toAccount: 'wang', toGroup: 'false', title: '客户拜访' }])
  await expect.poll(() => sentActions.jsonValue()).toContain('backToApp')
})

test('on a terminal, a repeated code increases the count in its row, and a new code adds a row', async () => {
  const { phone, page, top, scan } = await openTerminal('李敏')
  const field = (label: string) => top.getByLabel(`${label}：`)
  const expectValue = (label: string, value: string) => expect.poll(() => field(label).inputValue()).toBe(value)
  await phone.open(list, { bizId: 'showcase', pageId: 'everything-page', menuId: 'everything-menu', functionId: 'everything-list' })
  await top.locator('article').first().waitFor()
  // The blanks around the code have to be gone when it reaches the form, where the field shows
  // 6900.
  await scan(' 6900 ')
  await button(phone, '关闭').click()
  await button(phone, '开始扫码').click()
  await expectValue('商品条码', '6900')
  await scan('6900')
  await top.getByText('追加').waitFor()

  const [crate, gauge] = ['6921500300317', '6921500300303']
  await scan(crate)
  await waitForMessage(phone, `${crate}没有录入：列表中没有该数据`)
  await top.getByRole('switch', { name: '追加' }).click()
  await scan('1234')
  await waitForMessage(phone, '条码 1234 不在库存中')
  // The switch is on now, so unknown codes add rows. The crate makes row 1, the gauge row 2, and
  // the second crate scan goes back to row 1 and raises its count to 2; hence 1/2 below.
  for (const code of [crate, gauge, crate]) {
    await scan(code)
    await expectValue('条码', code)
  }
  await top.getByLabel('商品', { exact: true }).filter({ hasText: '周转箱' }).waitFor()
  await expectValue('数量', '2')
  await top.getByText('明细表 1/2').waitFor()
  await button(phone, '上一行').click()
  await waitForMessage(phone, '当前已经是第一页')
  await page.goBack()
  await top.locator('tbody tr').nth(1).waitFor()
  const rows = await top.locator('tbody tr').allInnerTexts()
  // Splits each row's text at white space and keeps the third and fourth parts, code and name.
  // This works as long as no earlier cell contains a blank.
  expect(rows.map((text) => text.split(/\s+/).slice(2, 4))).toEqual([
    [crate, '周转箱'],
    [gauge, '压力表'],
  ])
  expect(await top.locator('.form-row', { hasText: '扫码次数' }).innerText()).toContain('2')
})

test('after a scan has opened a new record, saving the record returns to the list and opens no second form', async () => {
  const { phone, top, scan } = await openTerminal('李敏')
  await phone.open(list, { bizId: 'showcase', pageId: 'everything-page', menuId: 'everything-menu', functionId: 'everything-list' })
  await top.locator('article').first().waitFor()
  await scan('6900777')
  await button(phone, '关闭').click()
  await top.getByLabel('单行文本').fill('扫码新增')
  await button(phone, '添加').click()
  await top.getByLabel('条码', { exact: true }).fill('6921500300156')
  await top.getByLabel('条码', { exact: true }).blur()
  await top.getByLabel('商品', { exact: true }).filter({ hasText: '同步带' }).waitFor()
  await top.locator('.subform-page').getByText('保存', { exact: true }).click()
  await top.locator('tbody tr').waitFor()
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  await expect.poll(() => phone.page.locator('.form-page').count()).toBe(0)
  await expect.poll(() => top.locator('article').count()).toBeGreaterThan(1)
  // Checked again once the list has its records, because a form opened by the leftover scan could
  // appear as late as that.
  expect(await phone.page.locator('.form-page').count()).toBe(0)
})

test('if the next step of a list has no form, a tap on a record opens the record', async () => {
  const phone = await openPhone({ as: '李敏' })
  const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list' }
  await phone.open(list, { ...visits, executeFuncId: 'visit-signIn' })
  await phone.top.locator('article').first().click()
  await button(phone, '保存').waitFor()
})

test('a list opens its next step after a tap on a record, or at once if the step creates one', async () => {
  const phone = await openPhone({ as: '李敏' })
  const purchases = { bizId: 'purchase', pageId: 'purchase-page', menuId: 'purchase-menu', functionId: 'purchase-list' }
  await phone.open(list, { ...purchases, executeFuncId: 'purchase-emit' })
  await phone.top.locator('article').first().click()
  await expect.poll(() => phone.page.locator('.page').count()).toBe(3)
  const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list' }
  await phone.open(list, { ...visits, executeFuncId: 'visit-create' })
  await button(phone, '保存').waitFor()
})

test('a user whose only right is to delete several records at once can still select records', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  // Has to be in place before the list asks for the rights. It passes on the real answer with
  // fewer entries: a name with DataBatchDeleteFunction stays, one with DataDeleteFunction is
  // dropped.
  await page.route(/\/purview\?/, async (route) => {
    const originalResponse = await route.fetch()
    const body = await originalResponse.json()
    body.data = body.data.filter(({ handlerName }: { handlerName: string }) => /Data(List|BatchDelete)Function/.test(handlerName))
    await route.fulfill({ response: originalResponse, json: body })
  })
  await phone.open(list, { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list' })
  await button(phone, '批量操作').click()
  await top.locator('article').nth(1).click()
  await top.getByText('已选择1个文件').waitFor()
  await button(phone, '删除').waitFor()
})

test('a list that opens a new record at the start also does so after a switch to another tab', async () => {
  const phone = await openPhone({ as: '李敏' })
  const stock = { bizId: 'warehouse', pageId: 'stock-page', menuId: 'stock-menu', functionId: 'stock-list' }
  await phone.open(list, { ...stock, openCreateWindow: true })
  await button(phone, '保存').waitFor()
  // Leaves the first form, so that the save button found after the tab switch must belong to a
  // second one.
  await button(phone, '返回').click()
  await phone.top.getByRole('tab', { name: '待补货' }).click()
  await button(phone, '保存').waitFor()
})
