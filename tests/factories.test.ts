/*
 * Checks how factories, orders and demands of the trade models are displayed and changed, with a
 * few direct calls of formatting functions and otherwise through the app in a browser. A browser
 * test opens its own phone, prepares delayed, altered or failing responses, and then acts as a
 * user would. Many of these tests are about timing: a response is held back or delayed while the
 * user goes on, and the page must neither lose the newer state nor wait for a reload. Locators
 * search again at each use, so texts that identify a row are read before the row changes.
 */
import { expect, test } from 'vitest'
import { formatKilometres } from '@/components/trading/factory'
import type { OutsourceScore } from '@/http/groups/trading'
import { firstRatings, roughCount } from '@/pages/trading/factory-details/components/ratings'
import { openPhone } from './phone'
import { button, holdRequests, waitForUnknownResult, omitResponseField, logIn, openModel, waitForMessage } from './steps'

/**
 * Both parts are needed, since the browser gives the page no coordinates without the permission.
 * Tests that leave these options out run without a location.
 */
const geolocationOptions = { geolocation: { latitude: 31.3012, longitude: 120.6708 }, permissions: ['geolocation'] }
const detail = '/factory/getServiceEnterpriseDetailById'

test('large numbers of ratings are rounded down, such as to 100+ or 200+', () => {
  // An exact hundred has no plus sign, so 100 stays 100 while 101 becomes 100+. Note that map also
  // passes the index, which would end up in a second parameter if roughCount were given one.
  expect([0, 99, 100, 101, 250, 900, 999, 1234].map(roughCount)).toEqual(['0', '99', '100', '100+', '200+', '900', '900+', '100+'])
})

test('a rating that belongs to several categories is shown once', () => {
  const [a, b, c] = ['a', 'b', 'c'].map((id) => ({ id }) as OutsourceScore) as [OutsourceScore, OutsourceScore, OutsourceScore]
  // Both categories contain a, but it takes up one place, so b comes next. The third distinct
  // rating, c, isn't part of the result.
  expect(firstRatings({ 车削: [a, b], 铣削: [a, c] })).toEqual([a, b])
})

test('distances have two decimals', () => {
  // Numbers and numeric strings are both accepted. A missing distance leaves the bare unit, so a
  // caller that wants to show nothing has to check for that itself.
  expect([3, '2.345', undefined, null].map(formatKilometres)).toEqual(['3.00km', '2.35km', 'km', 'km'])
})

test('buttons on the map card act on the displayed factory, even if the response for an earlier factory arrives late', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  await phone.open('/pages/trading/custom-index/index')
  await top.locator('.factory, .kolt-map-cluster').first().waitFor()
  // A marker's position depends on its neighbours.
  const tapMarker = (enterpriseId: string, enterpriseName: string) => {
    // JSON is also valid as a literal in a script, so the marker's data can be inserted into the
    // code below as it is.
    const extData = JSON.stringify({ enterpriseId, enterpriseName, enterpriseAddress: '', distance: 1 })
    return page.evaluate(`import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).vm.selectFactory({ extData: ${extData} }))`)
  }
  // The delay of 1200 ms lets the user choose s-f003 while the details of s-f002 are still on
  // their way.
  await page.route(`**${detail}/**/s-f002/*`, async (route) => {
    await new Promise((done) => setTimeout(done, 1200))
    await route.continue()
  })
  // Without this field in the response, the buttons can take the id only from the marker that was
  // tapped.
  await omitResponseField(phone, `**${detail}/**/s-f003/*`, 'enterpriseId')
  const card = top.locator('.shop-card')
  // The wait begins before the tap, because a response that arrived earlier wouldn't be noticed.
  const lateResponse = page.waitForResponse((response) => response.url().includes('s-f002'))
  await tapMarker('s-f002', '甲厂')
  await card.getByText('甲厂').waitFor()
  // The name comes from the marker and is there at once, but 派单 stays disabled until the details
  // have arrived.
  expect(await button(phone, '派单').isDisabled()).toBe(true)
  await tapMarker('s-f003', '乙厂')
  await expect.poll(() => button(phone, '派单').isDisabled()).toBe(false)
  const name = await card.locator('strong').textContent()
  await lateResponse
  // The page gets a moment to process the late response; an immediate check would pass even if the
  // card were overwritten afterwards.
  await page.waitForTimeout(200)
  expect(await card.locator('strong').textContent()).toBe(name)

  const collected = page.waitForRequest(/add\/collect/)
  await button(phone, '收藏').click()
  expect((await collected).url()).toContain('/s-f003/1')
  await waitForMessage(phone, '收藏成功')
  await button(phone, '派单').click()
  await expect
    .poll(() => page.evaluate(`import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).query.serverId)`))
    .toBe('s-f003')
})

test('a shared link opens a factory without a login, and 收藏 asks for one', async () => {
  const phone = await openPhone({
    path: 'kolt_mobile/view/h5/#/pages/trading/factory-details/index?enterpriseId=s-f003',
    ...geolocationOptions,
  })
  const { top } = phone
  await top.getByRole('heading', { level: 1 }).waitFor()
  await button(phone, '收藏').click()
  await logIn(phone, '13800000001')
  // The login continues only once the user has accepted the terms with this button. Afterwards the
  // factory must be displayed again, not the start page.
  await button(phone, '同意并登录').click()
  await top.locator('.factory-details').waitFor()
})

test('收藏 succeeds despite a lost response, and stays selected if its removal is refused', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  await phone.open('/pages/trading/factory-details/index', { enterpriseId: 's-f003' })
  // Here the server handles the request and only its answer is lost. The app must therefore report
  // success, as the factory has in fact been added.
  await phone.control('fault', { path: '/collect/c-u1001/s-f003/1', break: 'after' })
  await button(phone, '收藏').click()
  await waitForMessage(phone, '收藏成功')

  await phone.control('fault', { path: '/cancelCollect/c-u1001/s-f003/1', code: 500, msg: '暂时无法取消' })
  await phone.page.waitForTimeout(500)
  // The same button adds and removes, so this second tap sends cancelCollect. The refusal must
  // show the server's own text and leave the button pressed.
  await button(phone, '收藏').click()
  await waitForMessage(phone, '暂时无法取消')
  expect(await button(phone, '收藏').getAttribute('aria-pressed')).toBe('true')
})

test('a factory without data shows a message, and can be loaded again', async () => {
  const phone = await openPhone({ as: '李敏' })
  // The code 0 reports success although the data is null, so the page has to check the data too.
  // The route applies once, which lets 重新加载 reach the server.
  await phone.page.route(`**${detail}/**`, (call) => call.fulfill({ json: { code: 0, msg: '', data: null } }), { times: 1 })
  await phone.open('/pages/trading/factory-details/index', { enterpriseId: 's-f003' })
  await phone.top.getByText('数据不存在').waitFor()
  await button(phone, '重新加载').click()
  await phone.top.getByRole('heading', { level: 1 }).waitFor()
})

test("without the phone's location, the page of a factory shows no distance", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/trading/factory-details/index', { enterpriseId: 's-f003' })
  // As formatKilometres returns km even without a number, this fails if the page formats a missing
  // distance instead of leaving it out.
  expect(await phone.top.getByRole('heading', { level: 1 }).innerText()).not.toContain('km')
})

test('each enterprise can add a factory to its favourites, even on the factory side of the trade model', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  await openModel(phone, '加工企业')
  await top.getByRole('heading', { name: '需求池' }).waitFor()
  const addToFavourites = async () => {
    await phone.open('/pages/trading/factory-details/index', { enterpriseId: 's-f003' })
    await button(phone, '收藏').click()
    await waitForMessage(phone, '收藏成功')
    await page.goBack()
  }
  await addToFavourites()
  await phone.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle: '切换组织', pageState: 0 })
  await top.getByRole('radio', { name: /杭州青禾/ }).click()
  // The switch must be complete before the next step, or the request could still be made for the
  // previous enterprise.
  await waitForMessage(phone, '已切换')
  // The same factory is added again. If the enterprises shared their favourites, 收藏 would already
  // be selected and this tap would remove the factory.
  await addToFavourites()
})

test("a tab whose page fails to load or loads late doesn't replace the open tab", async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  const tab = (name: string) => top.locator('.d-tabbar').getByRole('button', { name })
  const expectActive = (name: string) => expect.poll(() => tab(name).getAttribute('aria-current')).toBe('page')
  // Aborting the script of the page makes the tab fail while the rest of the app keeps working.
  await page.route('**/trading-factory-factory-*.js', (call) => call.abort())
  await openModel(phone, '委托企业')
  await tab('工厂库').click()
  await waitForMessage(phone, '页面打开失败，请检查网络后重试')
  await expectActive('找加工')

  await page.unrouteAll()
  // The script is now held back instead of refused, so that 订单 can be opened while 工厂库 is still
  // loading.
  const release = await holdRequests(phone, '**/trading-factory-factory-*.js')
  await tab('工厂库').click()
  await tab('订单').click()
  await top.getByRole('heading', { name: '订单' }).waitFor()
  release()
  // A late switch to 工厂库 would happen within this pause. Without it, the check could pass too
  // early.
  await page.waitForTimeout(500)
  await expectActive('订单')
  await tab('工厂库').click()
  await top.getByRole('heading', { name: '工厂库' }).waitFor()
  // Several tabs were opened, yet one step back leaves the trade model, so changing tabs must not
  // add pages to the history.
  await page.goBack()
  await top.locator('.tiles').first().waitFor()
})

test('a factory can open an order that has no pictures and unknown payment terms', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  await page.route('**/getDispatchOrderInfo/**', async (route) => {
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    // The app doesn't know the key 3, so it has to display the name from the response. The null
    // stands for an order without pictures.
    const unusualValues = { technologyCriterion: null, payType: [{ key: 3, name: '预付三成' }] }
    await route.fulfill({ response, json: { ...envelope, data: { ...data, ...unusualValues } } })
  })
  await openModel(phone, '加工企业')
  await top.locator('.d-tabbar').getByRole('button', { name: '订单' }).click()
  await top.locator('.list-item', { hasText: '待接单' }).first().click()
  await top.getByText('预付三成').waitFor()
  await button(phone, '下一步').click()
  await top.locator('tbody').first().waitFor()
  // isVisible() answers at once, so the table is awaited first; otherwise the text might be
  // missing just because the page isn't ready.
  expect(await top.getByText('工艺说明').isVisible()).toBe(false)
})

test('a demand that a colleague has withdrawn disappears when the user tries to dispatch or open it', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  await openModel(phone, '委托企业')
  await top.getByRole('tab', { name: '需求池' }).click()
  const demand = top.locator('.requirement-item', { hasText: '派单' }).first()
  const title = await demand.locator('strong').innerText()
  const confirm = () => page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
  // Both phones use the same server, so what the colleague withdraws is also gone for the first
  // user.
  const colleague = await openPhone({ as: '姜涛', sameServerAs: phone, ...geolocationOptions })
  await colleague.open('/pages/trading/custom-index/index')
  await colleague.top.getByRole('tab', { name: '需求池' }).click()
  const withdraw = async (name: string) => {
    await colleague.top.locator('.requirement-item', { hasText: name }).first().getByRole('button', { name: '取消' }).click()
    await colleague.page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
    await waitForMessage(colleague, '取消成功')
  }
  await page.route(
    '**/dispatchOrder**',
    async (route) => {
      // The colleague withdraws the demand in the middle of the user's request, which then fails
      // without an answer. The app can't know the result and has to load the list again to find
      // out.
      await withdraw(title)
      await route.abort()
    },
    { times: 1 },
  )
  await demand.getByRole('button', { name: '派单' }).first().click()
  await confirm()
  await waitForUnknownResult(phone)

  await top.locator('.requirement-item', { hasText: title }).waitFor({ state: 'detached' })
  const otherTitle = await top.locator('.requirement-item strong').first().innerText()
  // This time the user's list is out of date, and the tap opens a demand that no longer exists.
  await withdraw(otherTitle)
  await top.getByText(otherTitle, { exact: true }).click()
  await top.getByText('需求已撤回或已派单').waitFor()
  await page.goBack()
  await top.locator('.requirement-item').first().waitFor()
  await expect.poll(() => top.getByText(otherTitle, { exact: true }).count()).toBe(0)
})

test('after a confirmation with its details, a demand that is withdrawn or dispatched disappears at once', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  await openModel(phone, '委托企业')
  await top.getByRole('tab', { name: '需求池' }).click()
  const demands = top.locator('.requirement-item')
  await demands.first().waitFor()
  const before = await demands.count()
  // These requests are never released, so a demand can disappear only if the page removes it
  // itself.
  await holdRequests(phone, '**/getRequirementPoolList/**')
  const confirmation = page.getByRole('alertdialog')
  const confirm = (...names: string[]) =>
    Promise.all(names.map((name) => confirmation.getByText(name).waitFor())).then(() =>
      confirmation.getByRole('button', { name: '确认' }).click(),
    )

  const name = await demands.first().locator('strong').innerText()
  await demands.first().getByRole('button', { name: '取消' }).click()
  await confirm(name)
  await waitForMessage(phone, '取消成功')
  // count() doesn't wait, so the row must be gone as soon as the message is displayed.
  expect(await demands.count()).toBe(before - 1)

  // Only demands with list items have a factory and a price that can be compared with the
  // confirmation.
  const demand = demands.filter({ has: page.locator('li') }).first()
  const [factory, price] = await Promise.all(['.factory', '.price'].map((part) => demand.locator(part).first().innerText()))
  await demand.getByRole('button', { name: '派单' }).first().click()
  await confirm(factory!, price!.trim())
  await waitForMessage(phone, '派单成功')
  expect(await demands.count()).toBe(before - 2)

  // A list opened before the response shows the order later.
  const release = await holdRequests(phone, /dispatchOrder/)
  // The previous demand has left the list, so the same locator now finds the next one.
  const last = (await demand.locator('.factory').first().innerText()).trim()
  await demand.getByRole('button', { name: '派单' }).first().click()
  await confirm(last)
  await top.locator('.d-tabbar').getByRole('button', { name: '订单' }).click()
  const newest = top.locator('.list-item').first()
  await newest.waitFor()
  expect(await newest.innerText()).not.toContain(last)
  release()
  // Nobody reloads or taps here: the open list must add the order itself once the response
  // arrives.
  await newest.getByText(last).waitFor()
})

test('after a reload, a restored quotation can be submitted, and the demand then shows the quotation', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  await openModel(phone, '加工企业')
  await button(phone, '报价').first().click()
  await top.getByPlaceholder('请输入单价').fill('12.5')
  await page.reload()
  await expect.poll(() => top.getByPlaceholder('请输入单价').inputValue()).toBe('12.5')
  await button(phone, '报价').click()
  // The colon distinguishes the displayed quotation from the button 报价.
  await top.locator('.requirement-item').getByText('报价：').waitFor()
})

test('new demands that arrive after a quotation appear only after a tap on 1条新需求', async () => {
  const phone = await openPhone({ as: '李敏', ...geolocationOptions })
  const { page, top } = phone
  await openModel(phone, '加工企业')
  const demands = top.locator('.requirement-item')
  const names = () => demands.locator('strong').allInnerTexts()
  // The rows below the screen are rendered one by one.
  await top.getByText('没有更多了').waitFor()
  const before = await names()
  await demands.getByRole('button', { name: '报价' }).first().click()
  await top.getByPlaceholder('请输入单价').fill('12.5')
  let reloads = 0
  // The route is added after the first load, so it affects only the reload that follows the
  // quotation.
  await page.route('**/getRequirementPoolList/**', async (route) => {
    reloads++
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    // The new demand is a copy of the first one with its own orderId and name, so the page can
    // tell it from the demands it already shows.
    await route.fulfill({ response, json: { ...envelope, data: [{ ...data[0], orderId: 'XQ1', productName: '轴承端盖' }, ...data] } })
  })
  await button(phone, '报价').click()
  await top.getByRole('button', { name: '1条新需求' }).waitFor()
  expect(await names()).toEqual(before)
  // A single request is enough: its result is kept back, and the tap on 1条新需求 puts 轴承端盖 above the
  // unchanged rows.
  expect(reloads).toBe(1)
  await top.getByRole('button', { name: '1条新需求' }).click()
  await expect.poll(names).toEqual(['轴承端盖', ...before])
})
