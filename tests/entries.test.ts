/*
 * Drives the app in a browser to check how its features are entered: through the menus of the
 * trade models, through a terminal's scanner and lists, and through pages opened by address. Each
 * test opens a phone or terminal of its own, so no test relies on data left by another. Faults and
 * replaced responses are set up before the tap or load that should meet them. What the screen
 * doesn't show is read by scripts that import the app's own modules inside the page, as getState
 * does with the last entry of the page stack.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { openModel, openTerminal } from './steps'

const favourites = '**/aggregation/menus/my_config_menus*'

/** The current page and the state of the trade models. */
const getState = (phone: Phone) =>
  phone.page.evaluate<Record<string, unknown>>(`import('/src/shell/pages.ts').then(({ pages: { stack } }) => {
    const names = (tabs) => tabs.map(({ text }) => text).join()
    const { route, vm } = stack.at(-1)
    return { route, pages: stack.length, tabs: names(vm.vtTabbar), oilSide: vm.vWCurrentEcId, oilTabs: names(vm.vWTabbar) }
  })`)

// The tab names are joined with commas, so an expected string fixes both the tabs and their order.
// Fields that a row doesn't name, such as the number of pages, are ignored by toMatchObject. 王强 is
// permitted 订单 alone, so for this user the model starts on the order page instead of custom-index.
test.each([
  ['李敏', '委托企业', { route: 'pages/trading/custom-index/index', tabs: '找加工,生产计划,工厂库,订单' }],
  ['李敏', '加工企业', { route: 'pages/trading/server-index/index', tabs: '需求池,订单' }],
  ['王强', '委托企业', { route: 'pages/trading/order/index', tabs: '订单' }],
])('%s opens the trade model for outsourced manufacturing with the menu %s and sees the permitted tabs', async (as, side, expected) => {
  const phone = await openPhone({ as })
  await openModel(phone, side)
  await expect.poll(() => getState(phone)).toMatchObject(expected)
})

test('a trade model opens only if its menus load, and only once after a double tap', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // The fault hits one request. Nothing clears it, yet the double tap further down gets its menus.
  await phone.control('fault', { path: '/mode_64b8ae3ef8b54039438591ab/my_menu', break: 'before' })
  await openModel(phone, '委托企业')
  await page.getByText('请求出错！').waitFor()
  // The stack still has 2 pages, so the failed load opened nothing. The double tap then makes it
  // 3; if both taps counted, it would be 4.
  expect(await getState(phone)).toMatchObject({ pages: 2, tabs: '' })
  await top.getByRole('button', { name: '委托企业' }).last().dblclick()
  await top.getByRole('tab', { name: '找加工' }).waitFor()
  expect(await getState(phone)).toMatchObject({ pages: 3 })
})

test("if the enterprise isn't registered as a customer, the menu 委托企业 shows a message instead of opening the trade model", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/bcenterbiz/mine/my-org/index', { pageState: 0 })
  await top.getByRole('radio', { name: /杭州青禾/ }).click()
  await page.goBack()
  // Recording starts before the tap, so an early request can't be missed. The list is checked
  // after the message has appeared, when the app has already decided not to open the model.
  const requestedUrls: string[] = []
  page.on('request', (request) => requestedUrls.push(request.url()))
  await openModel(phone, '委托企业')
  await top.getByText('请先到PC端申请入驻"栖梭云集"交易模型的"委托企业"身份').waitFor()
  expect(requestedUrls.some((url) => url.includes('my_menu'))).toBe(false)
})

test('if a user without an enterprise taps the menu of a trade model, the app offers to join an enterprise', async () => {
  const phone = await openPhone()
  const menu = { id: '64d88ed45e7cc7169c89c620', type: 'DIGITAL_MALL', appId: '64b8ae3ef8b54039438591ab', showName: '委托企业', icon: '' }
  // The route has to exist before the login, because the favourites are replaced only in requests
  // made from then on.
  await phone.page.route(favourites, (call) => call.fulfill({ json: { code: 0, msg: '', data: [menu] } }))
  await phone.logInAs('赵新')
  await phone.top.getByText('委托企业').click()
  await phone.top.getByRole('button', { name: '加入组织' }).click()
  await phone.top.getByPlaceholder('搜索组织').waitFor()
})

test("废油回收 opens the trade model with the tabs for recyclers, but only if the user's roles load", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('fault', { path: '/getRoleList', break: 'before' })
  await openModel(phone, '废油回收', '废油回收')
  await phone.page.getByText('请求出错！').waitFor()
  // An empty oilSide shows that the failed role request left no side chosen, besides opening no
  // page.
  expect(await getState(phone)).toMatchObject({ pages: 2, oilSide: '' })
  await phone.top.getByRole('button', { name: '废油回收' }).last().click()
  await phone.top.getByText('转运订单').waitFor()
  expect(await getState(phone)).toMatchObject({ route: 'pages/waste-oil/tabs/my-index/index', oilTabs: '回收大厅,我的' })
})

test('on a terminal, each code that is scanned or typed in a list opens the matching record', async () => {
  const { phone, page, top, scan } = await openTerminal('王强')
  const stock = top.getByRole('button', { name: '库存' })
  // count() doesn't wait, so this proves that 库存 is absent until 仓储管理 has been opened.
  expect(await stock.count()).toBe(0)
  await top.getByRole('button', { name: '仓储管理' }).click()
  await phone.control('fault', { path: '/stock-page/router', break: 'before' })
  await stock.click()
  await page.getByText('请求出错！').waitFor()
  await page.waitForTimeout(450)
  await stock.dblclick()
  await top.getByText('周转箱').waitFor()
  // The command narrows the fault to one kind of request on this path. 重新加载 must then find the
  // record for the code already scanned, as the test doesn't scan it again.
  await phone.control('fault', { path: '/stock-list/excuter', command: 'getFormDataList', break: 'before' })
  await scan('6921500300114')
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByText('6921500300114').waitFor()
  await page.goBack()
  await top.getByText('周转箱').waitFor()
  await scan('000')
  await top.getByText('没有符合条件的记录').waitFor()

  // A typed code replaces the unknown one.
  const search = top.getByRole('searchbox')
  await search.tap()
  // A tap must select the whole old code, which is the 3 characters of 000. Typing before that
  // would add to the old code instead of replacing it.
  await expect.poll(() => search.evaluate((it: HTMLInputElement) => it.selectionEnd! - it.selectionStart!)).toBe(3)
  await page.keyboard.type('6921500300114')
  await page.keyboard.press('Enter')
  await top.getByText('6921500300114').waitFor()
  await page.goBack()
  await top.getByText('周转箱').waitFor()
  // A single step back from the list reaches the menu, so the double tap on 库存 opened the list
  // just once.
  await page.goBack()
  await stock.waitFor()
})

test('on a terminal, a code that is scanned in a list opened by its address opens the matching record', async () => {
  // Neither 仓储管理 nor 库存 is tapped here, so the ids in the address must be enough for the list to
  // handle a scan.
  const path = `#${listPage}?bizId=warehouse&pageId=stock-page&menuId=stock-menu&functionId=stock-list`
  const { phone, top, scan } = await openTerminal('王强', { path })
  await phone.restart()
  await top.getByText('周转箱').waitFor()
  await scan('6921500300114')
  await top.getByText('6921500300114').waitFor()
})

test('a code that the scanner reports twice at once counts once, and a repeated scan after a pause counts again', async () => {
  const { page } = await openTerminal('赵新')
  // The import yields the module instance that the running app uses, so this listener shares the
  // bus with the app. The codes are returned right after the last play, which means that a code
  // must reach the bus without delay.
  const receivedCodes = await page.evaluate(`import('/src/shell/events.ts').then(async ({ bus }) => {
    const codes = []
    bus.on('scanContent', (code) => codes.push(code))
    const { handheldScanner } = window.bridges
    for (const [code, pause] of [['a', 0], ['a', 0], ['b', 0], ['b', 200]]) {
      if (pause) await new Promise((done) => setTimeout(done, pause))
      handheldScanner.play(code)
    }
    return codes
  })`)
  // The second a follows at once and is dropped. The first b also follows at once but is a
  // different code, so it counts, and the second b counts because 200 ms have passed.
  expect(receivedCodes).toEqual(['a', 'b', 'b'])
})

test('on a terminal, apps that failed to load can be loaded again', async () => {
  const { phone, page, top } = await openTerminal('王强')
  // The fault is set before the reload, so that it meets the first request for the apps after it.
  await phone.control('fault', { path: '/accessible_pda_list', break: 'before' })
  await page.reload()
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByRole('button', { name: '仓储管理' }).waitFor()
})

test('on a terminal, the user can leave the PDA mode after a logout', async () => {
  const { top } = await openTerminal('王强')
  await top.getByRole('button', { name: '设置' }).click()
  await top.getByRole('button', { name: '退出登录' }).click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByRole('button', { name: '退出PDA模式' }).click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByRole('navigation').getByText('我的').waitFor()
})

test('requests of an enterprise page contain the current enterprise, unless the caller passes another id, even an empty one', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/testSystemId/index')
  const { top } = phone
  const [systemIdField, requestCountField] = [top.getByLabel(/^强制设置systemid/), top.getByLabel('获取门户配置列表')]
  const requestButton = top.getByRole('button', { name: '请求' })
  await requestButton.click()
  await top.getByText('"systemid":"velomirask"').waitFor()
  await expect.poll(() => requestCountField.inputValue()).toBe('2')
  // An untouched field and an emptied one look the same. Typing a and deleting it turns the value
  // into a deliberate empty string, which must be sent as it is, while the untouched field led to
  // velomirask.
  await systemIdField.fill('a')
  await systemIdField.fill('')
  await requestButton.click()
  await top.getByText('"systemid":""').waitFor()
})

/**
 * A test further up uses this constant too. That works because test bodies run after the whole
 * module has been evaluated; code outside a test couldn't read it earlier.
 */
const listPage = '/pages/enterprise/form-list/index'

test("签到 starts a customer visit with the user's location, and a double tap submits it only once", async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.58 }, permissions: ['geolocation'] })
  const { page, top } = phone
  await phone.open(listPage, { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list' })
  const card = top.locator('article').filter({ hasText: '计划中' }).first()
  await card.getByRole('checkbox').click()
  const signIn = top.getByRole('button', { name: '签到' })
  const savedBodies: string[] = []
  page.on('request', (request) => request.url().includes('visit-signIn/excuter') && savedBodies.push(request.postData()!))
  // Without a place there must be no visit, so this failure has to stop the sign-in before
  // anything is saved.
  await phone.control('fault', { path: '/getMapInstance', break: 'before' })
  await signIn.click()
  await page.getByText('请求出错！').waitFor()
  expect(savedBodies).toEqual([])

  // The card is found by 计划中, and a locator searches again at each use. After the sign-in it would
  // find another visit, so the title is kept to recognise this one.
  const title = await card.getByRole('heading').innerText()
  await signIn.dblclick()
  await page.getByText('数据保存成功').waitFor()
  expect(savedBodies).toHaveLength(1)
  // The request body is form-encoded, and its field currentMapValue holds the place as JSON, so
  // it's decoded twice.
  const savedPlace = JSON.parse(new URLSearchParams(savedBodies[0]).get('currentMapValue')!)
  expect(savedPlace).toMatchObject({ address: expect.stringMatching(/^江苏省苏州市/), tip: '当前位置', areaCode: '320500' })
  await top.locator('article').filter({ hasText: title }).filter({ hasText: '进行中' }).first().waitFor()
})

test("approving an expensive purchase on the page of the record shows the server's warning before the approval is saved", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open(listPage, { bizId: 'purchase', pageId: 'purchase-page', menuId: 'purchase-menu', functionId: 'purchase-list' })
  // Five digits must follow 元, so 元12345 matches and 元9999 doesn't.
  const expensive = top.locator('article').filter({ hasText: /元\d{5}/ })
  const ordered = expensive.filter({ hasText: '已下单' })
  // The code is noted now because the approved record no longer matches 已下单, and the same locator
  // would then find a different purchase.
  const [code] = /CG-\d+-\d+/.exec(await ordered.first().innerText())!
  await ordered.first().getByRole('button', { name: '打开' }).click()
  await top.getByLabel('更多操作').click()
  await top.getByRole('dialog').getByText('批准').click()
  await page.getByText('将由总经理审批').waitFor()
  await page.getByRole('button', { name: '继续' }).click()
  await page.getByText('数据保存成功').waitFor()
  await top.getByLabel('返回').click()
  await expensive.filter({ hasText: code }).filter({ hasText: '已批准' }).waitFor()
})

test('a drill-down can open any of many records, even from later pages or in another enterprise', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // Copies increase the few sample records of a customer to 31.
  let first: object | undefined
  await page.route(/acture=penetrate/, async (call) => {
    const query = new URL(call.request().url()).searchParams
    const response = await call.fetch()
    const { data, ...envelope } = await response.json()
    // The first record received is kept, so that the copies for later pages have the same content.
    first ??= data.aaData[0]
    // Page 1 gets the record and 29 copies, which makes 30 rows. Another page gets 1 copy, so the
    // last row is number 31.
    const copies = Array.from({ length: query.get('pageNum') === '1' ? 29 : 1 }, (_, i) => ({ ...first, id: `copy${i}` }))
    const all = { aaData: query.get('pageNum') === '1' ? [first, ...copies] : copies, iTotalRecords: 31 }
    // Requests with a context get the server's own data. Otherwise the search at the end would be
    // answered with copies and could never come out empty.
    await call.fulfill({ response, json: { ...envelope, data: query.get('context') ? data : all } })
  })
  await phone.open('/pages/bcenterbiz/mine/my-org/index', { pageState: 0 })
  await top.getByRole('radio', { name: /杭州青禾/ }).click()
  await page.goBack()
  const customers = { bizId: 'crm', pageId: 'customer-page', menuId: 'customer-menu', functionId: 'customer-list' }
  // The current enterprise is now 杭州青禾, so the systemid in the address has to take precedence over
  // it.
  await phone.open(listPage, { ...customers, systemid: 'velomirask' })
  await top.getByRole('link').first().click()
  const confirm = top.getByRole('button', { name: '确认' })
  const rows = top.locator('tbody tr')
  await rows.first().click()
  // Without Enter nothing is searched.
  await top.getByRole('textbox').fill('没有')
  // Playwright asks the route added last first. This one aborts a single request and then leaves
  // the retry to the handler above.
  await page.route(/acture=penetrate/, (call) => call.abort(), { times: 1 })
  await top.getByRole('button', { name: '下一页' }).click()
  await top.getByRole('button', { name: '加载中，点击重试' }).click()
  await top.getByRole('checkbox', { name: '选择第 31 行' }).waitFor()
  // The row chosen on page 1 must still count while page 2 is displayed; without a choice, 请选择数据
  // would appear as it does below.
  await confirm.click()
  await top.getByRole('heading', { name: '客户拜访' }).waitFor()
  await page.goBack()

  await top.getByRole('textbox').fill('没有这样的记录')
  await page.keyboard.press('Enter')
  await top.getByText('没有符合条件的数据').waitFor()
  await confirm.click()
  await page.getByText('请选择数据').waitFor()
})
