/*
 * Covers the market's start page, from the choice of city to banner, trade models, filters, logins
 * and inquiries. The first tests call plain functions with small hand-made data; the others drive
 * a page from `openPhone` and find elements by their visible text. The page tests share a pattern:
 * prepare a failure, a held request or a new location, restart or act, then wait for the text that
 * proves the result. Routes, init scripts and faults must be in place before the step they are
 * meant to affect. Offers serve as markers of the city: 量具上门校准 stands for 苏州市 and 电商人才招聘 for 杭州市.
 */
import { expect, test } from 'vitest'
import type { DigitalModel, MarketCity, MarketHome } from '@/http/groups/market'
import { cityCodeOf, cityFor } from '@/components/market/city'
import { toShownModels } from '@/pages/market/index/digital-models'
import { toSwiperItems } from '@/pages/market/index/swiper-items'
import { factoryModel, rescueModel, wasteOilModel } from '@/utils/models'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, logIn, waitForMessage } from './steps'

/**
 * The name doubles as the code, so the expected values can be written as city names. A city is not
 * the default unless 1 is passed.
 */
const city = (name: string, defaultCity = 0): MarketCity => ({ code: name, name, defaultCity })

test.each([
  ['the city of the device', '杭州市', '杭州市'],
  ["the default city if the location isn't served", '拉萨市', '苏州市'],
  ['the default city if the location has no name', undefined, '苏州市'],
])('the market opens in %s', (_, name, expected) => {
  // 苏州市 is neither in the first group nor first in its own, so a fallback that merely took the
  // first city would fail here.
  expect(cityFor({ H: [city('杭州市')], S: [city('上海市'), city('苏州市', 1)] }, name)?.name).toBe(expected)
})

test('the default city is recognised even if the server marks it with a string', () => {
  // The double cast is needed because the type declares a number, while this case is about the
  // string '1'.
  const preset = { ...city('苏州市'), defaultCity: '1' as unknown as number }
  expect(cityFor({ H: [city('杭州市')], S: [preset] })?.name).toBe('苏州市')
})

test.each([
  ['the city of the page', { cityCode: 'own', vmCity: { code: 'chosen' } }, 'own'],
  ['the selected city', { vmCity: { code: 'chosen' } }, 'chosen'],
  ['the default city', { vmCity: {} }, '苏州市'],
])('cityCodeOf returns %s', async (_, page, expected) => {
  // The last case has neither a page code nor a selected code, so its answer has to come from this
  // list. The first case has both, which shows that the page's own code wins.
  const cityList = async () => ({ cityMap: { H: [city('杭州市')], S: [city('苏州市', 1)] } })
  const $d = { api: { market: { cityList } } } as unknown as HelperObject
  expect(await cityCodeOf({ $d, ...page })).toBe(expected)
})

test('the banner shows at most two articles of each kind, and may be empty', () => {
  // One id fills title, name and image, so the result can be traced back to its record whichever
  // of these fields is read.
  const records = (...ids: string[]) => ids.map((id) => ({ id, title: id, name: id, image: id }))
  const home = {
    policy: records('p1'),
    document: [{ name: '标准', resourceVoList: records('d1', 'd2', 'd3') }],
    enterpriseCase: records('c1', 'c2', 'c3'),
  } as unknown as MarketHome
  // The order is policies, documents, cases. Of three documents and three cases, d3 and c3 are
  // cut, while the single policy stays alone. Documents take their tag from the name of their
  // group.
  expect(toSwiperItems(home).map(({ id, tag, type }) => `${id} ${tag} ${type}`)).toEqual([
    'p1 政策 policy',
    'd1 标准 news',
    'd2 标准 news',
    'c1 案例 case',
    'c2 案例 case',
  ])
  expect(toSwiperItems(null)).toEqual([])
})

test('a trade model offers only menus that exist on the phone', () => {
  const model = (id: string, ...menuList: DigitalModel['menuList']): DigitalModel => ({ id, showName: `模型${id}`, icon: '', menuList })
  const menu = (id: string, ...children: string[]) => ({ id, showName: id, children: children.map((child) => ({ id: child })) })
  // The four models cover the separate outcomes. The unknown model is dropped, and the factory
  // model loses its second menu. The rescue model stays although its list ends up empty. The waste
  // oil menu is shown under the name of the model instead of its own.
  const models = toShownModels([
    model(wasteOilModel, menu('655ec035aedc182e5a662530', '655ec627ca849c67f33b4186')),
    model('unknown', menu('x')),
    model(factoryModel, menu('64d88ed45e7cc7169c89c620', '64b8ae3ef8b54039438591b4'), menu('64d88ed45e7cc7169c89c621', 'only on a desk')),
    model(rescueModel, menu('only on a desk')),
  ])
  expect(models.map(({ id, menuList }) => [id, menuList.map(({ showName }) => showName)])).toEqual([
    [wasteOilModel, [`模型${wasteOilModel}`]],
    [factoryModel, ['委托企业']],
    [rescueModel, []],
  ])
})

const market = '#/pages/market/index/index'
/**
 * The first button is matched by a pattern because its label ends with the current city. Selecting
 * a name is followed by 确定, which confirms the choice.
 */
const chooseCity = async ({ top }: Phone, name: string) => {
  await top.getByRole('button', { name: /^切换城市/ }).click()
  await top.getByRole('button', { name }).click()
  await top.getByRole('button', { name: '确定' }).click()
}

test('the market opens in the default city if the phone never returns a location', async () => {
  const phone = await openPhone({ path: market })
  await phone.page.addInitScript(() => {
    localStorage.clear()
    // This replacement calls neither the success nor the error callback, so the page gets no
    // answer at all and has to stop waiting by itself.
    navigator.geolocation.getCurrentPosition = () => {}
  })
  // Init scripts run when a document loads, so the cleared storage and the silent geolocation take
  // effect with this restart.
  await phone.restart()
  await phone.page.getByText('当前位置获取失败').waitFor()
  await phone.top.getByRole('button', { name: '切换城市，苏州市' }).waitFor()
  await phone.top.getByText('量具上门校准').waitFor()
})

test('a user who has just joined a first enterprise can open its trade models from the market', async () => {
  const phone = await openPhone({ as: '赵新', path: market })
  const model = phone.top.getByRole('button', { name: /栖梭云集/ })
  await model.click()
  await waitForMessage(phone, '请先加入组织')
  // The application and its acceptance are sent through the control channel, not through the page
  // that is still open.
  await phone.control('act', { as: '赵新', method: 'POST', path: '/bcenterorg/orgunits/u1001/applyjoin' })
  await phone.control('letIn', { name: '赵新' })
  await button(phone, '返回').click()
  // Tapping the model before the new unit is stored could bring up the message about joining an
  // organisation again, so the test waits for the id.
  await phone.page.waitForFunction(() => JSON.parse(localStorage.getItem('lifeData')!).vCurrentUnit?.id)
  await model.click()
  await phone.top.getByText('订单创建时间').first().waitFor()
})

test('the market tab appears once there is a connection', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/index/index/index' })
  const { page, top } = phone
  // With the storage cleared, the tab can't come from state saved by the first start.
  await page.addInitScript(() => localStorage.clear())
  await page.route('**/market/model/status*', (call) => call.abort())
  await phone.restart()
  await page.getByText('请求出错！').waitFor()
  await page.unrouteAll()
  // The browser itself was never offline; just the status request was aborted. The event is
  // therefore dispatched by hand, after the route is gone, so that a new request can succeed.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await top.getByRole('button', { name: '市场' }).waitFor()
})

/** On a busy machine the location may take longer than the app waits. */
const extendPositionTimeout = ({ page }: Phone) =>
  page.addInitScript(() => {
    // The original is kept in a variable because the replacement has to call it; calling
    // `setTimeout` there would call the replacement itself without end.
    const originalSetTimeout = setTimeout
    // Timers of exactly 5000 ms become 60 seconds, and others keep their time: 5000 turns into
    // 60000, but 300 stays 300. The change applies from the next page load, so callers restart the
    // phone afterwards.
    window.setTimeout = ((work: () => void, time = 0) => originalSetTimeout(work, time === 5000 ? 60_000 : time)) as typeof setTimeout
  })

test('after the user has switched the city, late offers of the previous city are ignored', async () => {
  const phone = await openPhone({ path: market, geolocation: { latitude: 30.27, longitude: 120.15 }, permissions: ['geolocation'] })
  const { top } = phone
  const offer = top.getByText('电商人才招聘')
  await offer.waitFor()
  // The single hold is used up by the request for 苏州市, so the later one for 杭州市 is answered first.
  // Releasing it then delivers the outdated offers last.
  const release = await holdRequests(phone, '**/market/service/page*', { times: 1 })
  await chooseCity(phone, '苏州市')
  await chooseCity(phone, '杭州市')
  await offer.waitFor()
  release()
  // There is no event to wait for when nothing should change, so the late response gets a second
  // to do damage.
  await phone.page.waitForTimeout(1000)
  expect(await top.getByText('量具上门校准').count()).toBe(0)

  // If the list of cities fails to load, the last city stays.
  await phone.control('fault', { path: '/market/open/city', break: 'before' })
  await phone.restart()
  await offer.waitFor()
})

test("if the map service can't name the city of a new location, the current city stays", async () => {
  const phone = await openPhone({ path: market, geolocation: { latitude: 30.27, longitude: 120.15 }, permissions: ['geolocation'] })
  const { page, top } = phone
  const city = top.getByRole('button', { name: '切换城市，杭州市' })
  // If nothing is stored yet, this returns undefined instead of throwing, so it can be polled from
  // the start.
  const readLatitude = () => page.evaluate(() => JSON.parse(localStorage.getItem('lifeData') ?? '{}').vmCity?.lat)
  await city.waitFor()
  // A first latitude must be stored before it is remembered. Otherwise the comparison after the
  // restart could succeed with a value from the first location.
  await expect.poll(readLatitude).toBeTruthy()
  const before = await readLatitude()

  await page.route('**/geocode/regeo*', (call) => call.fulfill({ json: { status: '0', info: 'DAILY_QUERY_OVER_LIMIT' } }))
  await page.context().setGeolocation({ latitude: 30.28, longitude: 120.15 })
  await extendPositionTimeout(phone)
  await phone.restart()
  // The label of the city is the same before and after, so it can't show that the new position was
  // processed. The changed latitude does.
  await expect.poll(readLatitude).not.toBe(before)
  await city.waitFor()
})

/** The phone has moved from 苏州 to 杭州; `release` delivers the cities, which reveal it. */
async function restartInOtherCity() {
  const phone = await openPhone({ path: market, geolocation: { latitude: 31.3, longitude: 120.58 }, permissions: ['geolocation'] })
  const { page, top } = phone
  await top.getByText('量具上门校准').waitFor()
  await page.context().setGeolocation({ latitude: 30.27, longitude: 120.15 })
  // The hold has to exist before the restart, or the list of cities would arrive at once and
  // reveal the move before the caller has opened anything.
  const release = await holdRequests(phone, '**/market/open/city*')
  await extendPositionTimeout(phone)
  await phone.restart()
  return { page, top, release }
}

test('if the phone has moved to another city, open pages keep the previous city until they are closed', async () => {
  const { page, top, release } = await restartInOtherCity()
  // This page is opened while the cities are still held, so it starts with 苏州市. After the release
  // its tabs still load offers of that city, and the home page shows 杭州市 once the user goes back.
  await top.getByRole('button', { name: '企业服务' }).click()
  await top.getByText('企业服务 · 苏州市').waitFor()
  release()
  await page.waitForResponse('**/market/open/city*')
  await top.getByRole('tab', { name: '财税服务' }).click()
  await top.getByText('一般纳税人代理记账').waitFor()
  await page.goBack()
  await top.getByText('电商人才招聘').waitFor()
})

test('offers of a new city can be scrolled, even if the filter was open when they arrived', async () => {
  const { top, release } = await restartInOtherCity()
  await top.locator('.multi-level-category .categories button').first().click()
  // The reset button proves that the filter is open before the cities arrive.
  await top.getByRole('button', { name: '重置' }).waitFor()
  release()
  await top.getByText('电商人才招聘').waitFor()
  // The offers can be visible while the list is still locked, so the computed overflow is checked
  // as well.
  await expect.poll(() => top.locator('.page-scroll').evaluate((list) => getComputedStyle(list).overflowY)).not.toBe('hidden')
})

test('the filter buttons stay above the tab bar when the user switches to a category with more entries', async () => {
  // The low viewport leaves little room between the filter and the tab bar, which is where an
  // overlap would show.
  const { top } = await openPhone({ path: market, viewport: { width: 390, height: 664 } })
  await top.getByRole('button', { name: '设备维保' }).click()
  const resetButton = top.getByRole('button', { name: '重置' })
  const isVisible = () =>
    resetButton.evaluate((it) => {
      const { left, width, bottom } = it.getBoundingClientRect()
      // The probe lies 2 pixels above the lower edge: with a bottom of 600 it is at 598. If the
      // tab bar covers the button, another element is found there; outside the viewport the result
      // is null, and `contains` returns false.
      return it.contains(document.elementFromPoint(left + width / 2, bottom - 2))
    })
  await expect.poll(isVisible).toBe(true)
  await top.getByRole('button', { name: '数字化' }).click()
  // Until the new category is expanded, the check could pass on the layout of the previous one.
  await top.getByRole('button', { name: '数字化', expanded: true }).waitFor()
  await expect.poll(isVisible).toBe(true)
})

test('a trade model requires a login, and the login returns to the market', async () => {
  const phone = await openPhone({ path: market })
  const model = phone.top.getByRole('button', { name: /道路救援/ })
  await model.click()
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  // The login leads back to the market and not into the model, so the model has to be tapped a
  // second time.
  await model.click()
  await phone.page.getByText('接单员').click()
  await phone.top.getByRole('heading', { name: '应急救援' }).waitFor()
})

test('content that failed to load appears after a reload', async () => {
  const phone = await openPhone({ path: market })
  await phone.top.getByText('量具上门校准').waitFor()
  const calls = /kolt_rest\/(market|license|aggregation)\//
  await phone.page.route(calls, (call) => call.abort())
  await phone.restart()
  const retryButton = phone.top.getByRole('button', { name: '重新加载' })
  await retryButton.waitFor()
  // The requests must get through again before the button is tapped. One tap then has to bring
  // back all the sections awaited below.
  await phone.page.unroute(calls)
  await retryButton.click()
  await phone.top.getByText('量具上门校准').waitFor()
  await phone.top.getByText('工业物资').waitFor()
  await phone.top.getByText('启岚通').waitFor()
  await phone.top.getByText('道路救援').waitFor()
  await phone.top.getByRole('button', { name: '企业案例' }).waitFor()
})

test('if the categories of the market fail to load, they are loaded again when the user returns to the market', async () => {
  const phone = await openPhone({ as: '李敏', path: market })
  const { page, top } = phone
  await top.getByText('工业物资').waitFor()
  const categories = '**/market/index/category*'
  await page.route(categories, (call) => call.abort())
  // Playwright tries the route registered last first. Registered in this order, the requests meet
  // the hold before the abort; the other way round they would fail immediately, not after the
  // offers are shown.
  const release = await holdRequests(phone, categories)
  await phone.restart()
  const offer = top.getByText('量具上门校准')
  await offer.waitFor()
  release()
  await offer.click()
  await button(phone, '立即购买').waitFor()
  // The route is removed before going back, so that the load triggered by the return can succeed.
  await page.unroute(categories)
  await page.goBack()
  await top.getByText('工业物资').waitFor()
})

test('an expert is asked about a requirement once, even if the response is lost', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  const { top } = phone
  await top.locator('.requirement-item').filter({ hasText: '待分配' }).first().click()
  const expert = top.locator('.recommended').last().locator('.market-card').first()
  const name = await expert.locator('strong').first().innerText()
  const inquiryCard = top.locator('.niche-card').filter({ hasText: name })
  // No card may exist beforehand, or the one found at the end could stem from an earlier inquiry.
  expect(await inquiryCard.count()).toBe(0)
  await expert.click()
  // The break comes after the request was handled, so the inquiry exists although the page
  // receives no answer.
  await phone.control('fault', { path: '/create/provider/niche', break: 'after' })
  await top.getByRole('button', { name: '添加咨询' }).click()
  await phone.page.getByText('添加成功').waitFor()
  // `waitFor` accepts a single match, so two cards for the same expert would make it fail.
  await inquiryCard.waitFor()
})

test('the page of an enterprise shows all its lists in the end, even if some failed to load at first', async () => {
  const phone = await openPhone({ path: market })
  const { top } = phone
  await top.getByRole('tab', { name: '找企业' }).click()
  await phone.page.route('**/market/*/page*', (call) => call.abort())
  // A single `*` doesn't match a slash, so the pattern above misses the longer path of the cases.
  await phone.page.route('**/market/merchant/case/page*', (call) => call.abort())
  await top.locator('.market-card').first().click()
  const retryButton = top.getByRole('button', { name: '重新加载' })
  await retryButton.waitFor()
  await phone.page.unrouteAll()
  await retryButton.click()
  await top.getByRole('tab', { name: '企业服务' }).waitFor()
  await top.locator('.market-card').first().waitFor()

  // A missing list loads with the next one.
  await phone.page.goBack()
  await phone.control('fault', { path: '/market/merchant/case/page', break: 'before' })
  await top.getByText('苏州迅修设备服务有限公司').click()
  await top.getByRole('tab', { name: '企业案例' }).waitFor()
})

test('if an inquiry to a provider requires a login, the inquiry to the same provider opens after the login', async () => {
  const phone = await openPhone({ path: market })
  const { top } = phone
  await top.getByRole('tab', { name: '找专家' }).click()
  await top.locator('.market-card').first().click()
  // The name is read before the login, so that the last check can tell the same provider from
  // another one.
  const name = await top.locator('.provider-head strong').innerText()
  await top.getByText('立即咨询').click()
  await logIn(phone, '13800000001')
  await top.getByRole('button', { name: '同意并登录' }).click()
  await top.getByText(`向 ${name} 发起咨询`).waitFor()
})

test('pulling the page down on the banner opens no article, but a tap does', async () => {
  const { page, top } = await openPhone({ path: market })
  const picture = top.locator('.d-swiper')
  const { x, y } = (await picture.boundingBox())!
  // Playwright's touchscreen offers a tap but no drag, so the touch events are sent through the
  // DevTools protocol.
  const devTools = await page.context().newCDPSession(page)
  // The points are vertical offsets from the start of the touch, so 40 lies at y + 60. Without
  // points the list is empty, as `touchEnd` requires.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: number[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: points.map((moved) => ({ x: x + 100, y: y + 20 + moved })) })
  await send('touchStart', 0)
  for (const moved of [10, 25, 40]) await send('touchMove', moved)
  await send('touchEnd')
  await page.waitForTimeout(500)
  expect(await top.locator('.d-swiper').count()).toBe(1)
  // The tap hits the same spot where the drag began, so the movement is what makes the difference.
  await picture.tap({ position: { x: 100, y: 20 } })
  await top.getByText('发布时间').waitFor()
})

test('declining the consent for an inquiry returns to the inquiry, and the input stays', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/market-parts' })
  const { top } = phone
  await top.getByText('quick-counsel').click()
  await top.getByText('请选择').first().click()
  await top.getByText('杭州青禾商贸有限公司').click()
  await button(phone, '确认').click()
  await button(phone, '发送').click()
  await button(phone, '不同意').click()
  // The search is limited to the dialog, because the name could also appear elsewhere on the page.
  await top.getByRole('dialog', { name: '快速咨询' }).getByText('杭州青禾商贸有限公司').waitFor()
})
