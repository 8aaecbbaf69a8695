/*
 * Drives the whole app in a browser, through Playwright, and checks its home page and what is
 * reached from there: the start, the apps, logo, banners, enterprise switches, the app centre and
 * recovery from failed loads. A test opens its own phone, acts on it like a user, and changes the
 * server through phone.control or the network through routes and holdRequests. What the app keeps
 * in localStorage survives a reload or restart, so some tests first wait for an entry or remove
 * it. Routes and waits for responses have to be set up before the step that sends the request.
 */
import { expect, test } from 'vitest'
import { loadedUntil } from '../tools/bench/driving.mjs'
import { folder } from '../tools/built-app.mjs'
import { openPhone, type Phone } from './phone'
import { address } from './test-servers'
import { holdRequests, waitForMessage } from './steps'

const favourites = '/aggregation/menus/my_config_menus'

/**
 * The function runs in the browser, which can't see this file's variables, so the key is passed as
 * an argument. A missing key gives null, which lets callers poll until the app has stored
 * something.
 */
const readStorage = (phone: Phone, key: string) => phone.page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? 'null'), key)

/**
 * Returns only when the heading is visible, so callers can use the app centre at once.
 */
async function openAppCentre({ top }: Phone) {
  await top.getByRole('button', { name: '第2页' }).first().click()
  await top.getByRole('button', { name: '全部应用' }).click()
  await top.getByRole('heading', { name: '应用中心' }).waitFor()
}

test('the first start shows the guide, the second shows a picture loaded meanwhile, and the third shows the first tab', async () => {
  const phone = await openPhone({ serviceWorkers: 'allow' })
  const firstTab = phone.top.getByRole('tab', { name: '找服务' })
  await phone.top.getByRole('button', { name: '跳过' }).waitFor()
  // The picture has to be stored before the reload, or the second start would have none to show.
  await expect.poll(() => readStorage(phone, 'judge_image_kolt_1026'), { timeout: 8000 }).toBeTruthy()
  await phone.top.getByRole('button', { name: '跳过' }).click()
  const offer = phone.top.getByText('量具上门校准')
  await offer.waitFor()

  // The data of the first tab is loaded behind the picture, and only once.
  const requestedUrls: string[] = []
  // Added after the offer has appeared, so that requests of the first start don't count, and
  // before the reload, so that none of the second is missed.
  phone.page.on(
    'request',
    (request) => void (/market\/(service\/page|index\/category)/.test(request.url()) && requestedUrls.push(request.url())),
  )
  await phone.page.reload()
  // The digit counts down, so the pattern accepts any, such as 跳过 3 S. It doesn't match the plain
  // 跳过 of the guide.
  const skip = phone.top.getByRole('button', { name: /跳过 \d S/ })
  await skip.waitFor()
  expect(await readStorage(phone, 'cache_img_ids')).toHaveLength(1)
  // Both requests must be sent while the picture is still shown. The same check after the skip
  // would find a repeated one.
  await expect.poll(() => requestedUrls).toHaveLength(2)
  await skip.click()
  await offer.waitFor()
  expect(requestedUrls).toHaveLength(2)

  // Nobody taps 跳过 this time: the tab has to appear by itself, and the list of pictures mustn't
  // grow.
  await phone.page.reload()
  await firstTab.waitFor()
  expect(await readStorage(phone, 'cache_img_ids')).toHaveLength(1)
})

test("with the app's own chat, less than 125 KB of code are loaded before the first page appears", async () => {
  const { page } = await openPhone({ edition: { KOLT_IM: true, NO_IM: false } })
  // Without a user the app starts with the guide, so its 跳过 button marks the end of the
  // measurement.
  expect(await loadedUntil({ page, address, folder }, '', '跳过')).toBeLessThan(125)
})

test('the apps are shown before the mail app has loaded', async () => {
  const phone = await openPhone({ as: '李敏' })
  const release = await holdRequests(phone, '**/purview/datas/tree*')
  // Without the stored list, the restarted page has to get the apps from the server.
  await phone.page.evaluate(() => localStorage.removeItem('frequentApps'))
  await phone.restart()
  await phone.top.getByText('客户档案').waitFor()
  // count() doesn't wait, so this checks the very moment at which the other apps are visible and
  // the request for the mail app is still held.
  expect(await phone.top.getByText('邮件管理').count()).toBe(0)
  release()
  await phone.top.getByRole('button', { name: '邮件管理' }).waitFor()

  await phone.top.getByText('客户档案').click()
  await phone.top.getByRole('button', { name: '新增客户' }).waitFor()
})

test("returning to the home page doesn't render the apps again if nothing has changed", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await top.getByRole('button', { name: '邮件管理' }).waitFor()
  // Unread mails and to-dos.
  await top.locator('.app-grid .d-badge').nth(1).waitFor()
  // Starts only after the second badge is there, because a badge that arrives late would count as
  // a change. The list is put on window so that a later evaluate can read it by name.
  await page.evaluate(() => {
    const globals = Object.assign(window, { mutations: [] as string[] })
    const options = { subtree: true, childList: true, attributes: true, characterData: true }
    new MutationObserver((changes) => globals.mutations.push(...changes.map(({ type }) => type))).observe(
      document.querySelector('.app-grid .track')!,
      options,
    )
  })
  // waitForResponse only notices responses that arrive after its call, so the three waits start
  // before the page is left.
  const responses = [favourites, '/mail/mobile/getCornerMark', '/aggregation/message/num'].map((path) =>
    page.waitForResponse((response) => response.url().includes(path)),
  )
  await top.getByRole('button', { name: '服务大厅' }).click()
  await top.getByText('财税代办').waitFor()
  await page.goBack()
  await Promise.all(responses)
  // Nothing signals that no rendering will follow, so the page gets half a second to show a change
  // after the last response.
  await page.waitForTimeout(500)
  expect(await page.evaluate('mutations')).toEqual([])
})

test('apps that fail to load show a reload button in their place', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // The last asterisk also covers a query string after the path.
  const blockRequests = () => page.route(`**${favourites}*`, (call) => call.abort())
  const apps = top.getByRole('main').locator('section').first()
  const retryButton = apps.getByRole('button', { name: '重新加载' })
  await blockRequests()
  await page.evaluate(() => localStorage.removeItem('frequentApps'))
  await phone.restart()
  await retryButton.waitFor()
  // Has to come before the tap, or the new request would be aborted as well.
  await page.unroute(`**${favourites}*`)
  await retryButton.click()
  await apps.getByText('客户档案').waitFor()

  // Loaded apps stay if a reload fails.
  await blockRequests()
  await openAppCentre(phone)
  // Proves that the page did try to reload and failed. Without it, the checks below could pass
  // before any request was made.
  const failed = page.waitForEvent('requestfailed')
  await page.goBack()
  await failed
  // 'attached' only asks for the element to be in the DOM, whether it is visible or not.
  await apps.getByText('客户档案').waitFor({ state: 'attached' })
  expect(await retryButton.count()).toBe(0)
})

test('a new enterprise logo replaces the cached one', async () => {
  const phone = await openPhone({ as: '李敏', serviceWorkers: 'allow' })
  const getLogo = () => readStorage(phone, 'KOLT_CACHE_u1001_00000')
  const loadPicture = (address: string) => phone.page.evaluate(async (it) => (await fetch(it)).text(), address)
  await expect.poll(getLogo).toBeTruthy()
  // The wait and the restart begin together, so that a quick response isn't missed.
  await Promise.all([phone.page.waitForResponse(/myunits/), phone.restart()])
  const oldLogo = await getLogo()
  const picture = await loadPicture(oldLogo)
  await phone.control('newLogo', { unit: 'velomirask' })
  await phone.restart()
  // The entry may be missing for a while, so null doesn't count as a new logo, and neither does
  // the old value.
  await expect.poll(async () => ![null, oldLogo].includes(await getLogo())).toBe(true)
  // A new address alone could still lead to the old picture, so the contents are compared. The old
  // address must no longer give any content.
  expect(await loadPicture(await getLogo())).not.toBe(picture)
  expect(await loadPicture(oldLogo)).toBe('')
})

test.each([
  ['that were removed on the platform', []],
  ['whose pictures are missing', [{ ext: 'gone' }]],
])("banners %s are replaced by the app's built-in banners", async (_, banners) => {
  const phone = await openPhone({ as: '李敏' })
  // Banners have to be stored first, so that the test shows them being replaced and not just an
  // empty start.
  await expect.poll(() => readStorage(phone, 'homeBanners')).toHaveLength(4)
  // Code 0 makes this a successful response, so the built-in banners can't be explained by a
  // failed request.
  await phone.page.route('**/sys_config/sys_configs/**', (call) => call.fulfill({ json: { code: 0, msg: '', data: { data: banners } } }))
  await phone.restart()
  await phone.top.locator('img[src*="/banner_1"]').first().waitFor({ state: 'attached' })
})

test("a late response doesn't show the apps of the previous enterprise", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  // Returns when the button on the home page bears the new name, so the next step starts in the
  // chosen enterprise.
  const switchTo = async (name: string) => {
    await top.getByRole('button', { name: '切换组织' }).click()
    await top.getByText(name).click()
    await phone.page.goBack()
    await top.getByRole('button', { name: '切换组织' }).filter({ hasText: name }).waitFor()
  }
  await top.getByText('客户档案').waitFor()
  // Both requests: at the switch, and when the page is shown again.
  const release = await holdRequests(phone, `**${favourites}*`, { times: 2 })
  await switchTo('青禾')
  // The old apps must be gone while the new ones are still on their way.
  expect(await top.getByText('客户档案').count()).toBe(0)
  // The two held requests belong to 青禾, so those for 澄湖 pass and its apps appear first.
  await switchTo('澄湖')
  await top.getByText('客户档案').waitFor()
  release()
  // Gives the late responses time to arrive. The app must then be there exactly once, neither
  // replaced nor doubled.
  await phone.page.waitForTimeout(1000)
  expect(await top.getByText('客户档案').count()).toBe(1)
})

test('after a switch to another enterprise, the first response is shown, even if a second request is still pending', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await top.getByText('客户档案').waitFor()
  await holdRequests(phone, `**${favourites}*`)
  // Playwright asks the route added last first. This one lets a single request through and then
  // expires, so that later ones are held until the test ends.
  await phone.page.route(`**${favourites}*`, (call) => call.continue(), { times: 1 })
  await top.getByRole('button', { name: '切换组织' }).click()
  await top.getByText('青禾').click()
  await phone.page.goBack()
  await top.getByRole('button', { name: '事务处理' }).waitFor()
})

test('frequently used apps are selected in the app centre and shown on the home page', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  // Asks the server and not the page, so the names compared below are those that were really
  // saved.
  const loadFavourites = () =>
    phone.control<{ id: string; showName: string }[]>('act', { as: '李敏', path: favourites, systemid: 'velomirask' })
  await openAppCentre(phone)
  await top.getByRole('button', { name: '编辑' }).click()
  const count = async () => Number(await top.locator('.count').innerText())
  const [before, tileBox] = [await count(), (await top.getByRole('button', { name: /^移除/ }).first().boundingBox())!]
  // After the first tap the second app has moved to the same spot.
  for (let tap = 0; tap < 2; tap++) await phone.page.touchscreen.tap(tileBox.x + 40, tileBox.y + 40)
  // Both taps hit the same point, measured once before the first, so each must remove a different
  // app.
  expect(await count()).toBe(before - 2)
  await phone.page.goBack()
  await top.getByText('编辑内容还未保存，是否需要保存').waitFor()
  // Discards the two removals, so the next edit starts from the saved apps.
  await top.getByText('不保存').click()
  await top.getByRole('button', { name: '编辑' }).click()
  await top.getByRole('button', { name: '移除客户拜访' }).first().click()

  // Set before the tap on 完成, so that the save fails with this message.
  await phone.control('fault', { path: '/portal_fast_menu/my_menu', code: 500, msg: '保存失败' })
  await top.getByRole('button', { name: '完成' }).click()
  await phone.page.getByText('保存失败').waitFor()
  // Another phone removes an app, too.
  const [first, ...rest] = await loadFavourites()
  // Leaves out the first app: ids a, b and c become "b,c".
  const menuIds = rest.map(({ id }) => id).join()
  // Happens between the failed save and the retry, so the selection on this phone is based on a
  // list that is no longer current.
  await phone.control('act', { as: '李敏', systemid: 'velomirask', method: 'POST', path: '/portal_fast_menu/my_menu', menuIds })
  // The selection stays for a retry, whose response is lost.
  await top.getByRole('button', { name: '添加客户拜访' }).waitFor()
  await top.getByRole('button', { name: '添加库存结存' }).click()
  await phone.control('fault', { path: '/portal_fast_menu/my_menu', break: 'after' })
  await top.getByRole('button', { name: '完成' }).click()
  await phone.page.getByText('操作成功').waitFor()
  // The retry must combine both changes: the app removed here and the one removed on the other
  // phone are gone, and the one added here is last. It also shows that the save counted although
  // its response was lost.
  const names = (await loadFavourites()).map(({ showName }) => showName)
  expect(names).not.toContain('客户拜访')
  expect(names).not.toContain(first!.showName)
  expect(names.at(-1)).toBe('库存结存')
  await top.getByRole('button', { name: '返回' }).click()
  const apps = top.getByRole('main').locator('section').first()
  await apps.getByText('库存结存').waitFor({ state: 'attached' })
  expect(await apps.getByText('客户拜访').count()).toBe(0)

  // The change appears even if the page opens before the response.
  await top.getByRole('button', { name: '全部应用' }).click()
  await top.getByRole('button', { name: '编辑' }).click()
  await top.getByRole('button', { name: '添加客户拜访' }).click()
  // The pattern doesn't match my_config_menus, so the home page can still load its apps while the
  // save is held.
  const release = await holdRequests(phone, /my_menu/)
  await top.getByRole('button', { name: '完成' }).click()
  const favouritesLoaded = phone.page.waitForResponse(/my_config_menus/)
  await phone.page.goBack()
  // This response was sent before the save got through, so it can't contain 客户拜访 yet. The app has
  // to appear after the release.
  await favouritesLoaded
  release()
  await apps.getByText('客户拜访').waitFor({ state: 'attached' })
})

test('an app centre with two thousand menus renders only the visible menus, and its index leads to any app', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Has to precede the opening of the app centre, which then gets the long list.
  await phone.control('manyApps')
  await openAppCentre(phone)
  const index = phone.top.getByRole('navigation', { name: '应用' })
  await index.getByText('嘉兴能源管理').click()
  await phone.top.getByRole('heading', { name: '嘉兴能源管理' }).waitFor()
  // count() includes elements outside the visible area, so fewer than 100 means that the rest of
  // the menus aren't in the DOM at all.
  expect(await phone.top.locator('.menu-tile').count()).toBeLessThan(100)
})

test('a user without an enterprise is offered to create or join one', async () => {
  const { top } = await openPhone({ as: '赵新' })
  await top.getByRole('button', { name: '全部应用' }).waitFor()
  await top.getByRole('button', { name: '创建/加入' }).click()
  await top.getByText('企业入驻').click()
  await top.getByText('入驻前，您需要准备以下材料').waitFor()
})

test('the large-text mode has its own home page, with a button that ends the mode', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.top.getByText('客户档案').waitFor()
  // Only vMode changes. The other fields of lifeData are copied, so that the reload finds them as
  // they were.
  await phone.page.evaluate(() => {
    const lifeData = JSON.parse(localStorage.getItem('lifeData')!)
    localStorage.setItem('lifeData', JSON.stringify({ ...lifeData, vMode: 'large' }))
  })
  await phone.page.reload()
  // Without exact, Playwright also accepts names that merely contain 企业.
  await phone.top.getByRole('button', { name: '企业', exact: true }).click()
  await phone.top.getByRole('button', { name: /事务处理/ }).waitFor()
  expect(await phone.page.locator('.page').count()).toBe(2)
  await phone.top.getByText('采购申请').click()
  await phone.top.getByRole('heading', { name: '采购申请' }).waitFor()
  await phone.page.goBack()
  await phone.top.getByRole('button', { name: '退出关怀模式' }).click()
  await phone.top.getByText('确认').click()
  await phone.top.getByRole('button', { name: '切换组织' }).waitFor()
})

test('if the app fails to start, a button opens it again', async () => {
  const phone = await openPhone({ as: '李敏' })
  // The reload below starts with this tab again, so the app needs the code of the market right at
  // the start.
  await phone.top.getByRole('button', { name: '市场', exact: true }).click()
  await phone.top.getByRole('tab', { name: '找服务' }).waitFor()
  const firstTab = '**/assets/market-*.js'
  await phone.page.route(firstTab, (call) => call.abort())
  await phone.page.reload()
  const retryButton = phone.top.getByRole('button', { name: '重新打开' })
  await retryButton.waitFor()
  await phone.page.unroute(firstTab)
  await retryButton.click()
  await phone.top.getByRole('tab', { name: '找服务' }).waitFor()
})

test('a page requested by the chat host opens only once, not again when the home page is reopened', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.top.getByText('客户档案').waitFor()
  // The code is sent as text and runs in the page, where the import gives the module that the app
  // itself uses, with its current stack of pages.
  const evaluateInApp = (code: string) => phone.page.evaluate(`import('/src/shell/pages.ts').then(({ pages }) => { ${code} })`)
  // The inner stringify produces the JSON text that the method receives, the outer one turns this
  // text into a string literal that fits into the code.
  const receiveMessage = (message: object) =>
    evaluateInApp(`pages.stack[0].vm.$appCallUniTestEvent(${JSON.stringify(JSON.stringify(message))})`)
  await receiveMessage({ action: 'goComplaint', entity: { id: '1' } })
  await phone.top.getByRole('heading', { name: '投诉' }).waitFor()
  // The home page is created anew here, which is when a request that was kept would be carried out
  // a second time.
  await evaluateInApp(`pages.relaunch(pages.home())`)
  await phone.top.getByText('客户档案').waitFor()
  await phone.page.waitForTimeout(500)
  expect(await phone.top.getByRole('heading', { name: '投诉' }).count()).toBe(0)

  await receiveMessage({ action: 'toLogin', subAction: 'dropped' })
  const confirmation = phone.page.getByRole('alertdialog')
  await confirmation.getByText('您的账号已在其它设备登录，请重新登录').waitFor()
  // Playwright refuses to click if several elements match, so this also checks that the dialog has
  // a single button.
  await confirmation.getByRole('button').click()
  await phone.top.getByPlaceholder('请输入手机号').waitFor()
})

test('a page or component whose code fails to load shows an error, and loads at a later tap', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await top.getByText('客户档案').waitFor()
  // The asterisk stands for the rest of the file name, which differs between builds.
  const blockRequests = (file: string) => page.route(`**/${file}*.js`, (call) => call.abort())
  await blockRequests('portal-layout-')
  await blockRequests('bcenterbiz-mine-index-index-')
  await phone.restart()
  const retryButton = top.getByText('点击重试')
  await retryButton.waitFor()
  const profileTab = top.getByRole('button', { name: '我的', exact: true })
  await profileTab.click()
  await waitForMessage(phone, '页面打开失败，请检查网络后重试')
  // The server has a newer version.
  await page.route(
    ({ pathname }) => pathname === '/',
    (call) => call.fulfill({ body: '<script type="module" src="/new.js"></script>' }),
  )
  // The same tap fails as before, but the start page now names another script, so the app must
  // report an update and not a network problem.
  await profileTab.click()
  await page.getByRole('alertdialog').getByText('应用已更新，重新打开后可继续使用。').waitFor()
  // Declines to reopen the app, so the steps below continue in the same document.
  await page.getByRole('button', { name: '以后再说' }).click()

  // Removes the blocked files and the changed start page together. As the document isn't reloaded,
  // both loads succeed only if the app doesn't hold on to the earlier failures.
  await page.unrouteAll()
  await retryButton.click()
  await top.getByText('销售走势').waitFor()
  await profileTab.click()
  await top.getByRole('button', { name: '设置' }).waitFor()
})
