/*
 * Drives the app in a browser and checks how it copes with what a phone does to it: incoming
 * links, the back key, a stay in the background, an ended app, the keyboard and a closed tab.
 * Tests that need native events attach a `NativePhone` when they open the app and send plugin
 * events through it; the others act on the browser page alone. A long absence is simulated in a
 * fixed order: hide the app, move `Date.now` forward, then show the app again. Each test opens a
 * phone of its own, so none depends on what another leaves behind.
 */
import { expect, test } from 'vitest'
import { NativePhone } from './native-phone'
import { openPhone, type Phone } from './phone'
import { logIn } from './steps'

/** Moves the app to the background, or back to the front. */
const setInBackground = ({ page }: Phone, isCovered: boolean) =>
  page.evaluate((hidden) => {
    // The own property hides the getter that `document` inherits. It has to be configurable,
    // because a second call with another value would otherwise throw. `visibilityState` keeps its
    // real value.
    Object.defineProperty(document, 'hidden', { configurable: true, value: hidden })
    // Listeners run during this call, so `hidden` must already have its new value.
    document.dispatchEvent(new Event('visibilitychange'))
  }, isCovered)

test('links open only permitted pages, which the back key closes, even before the first tap in the app', async () => {
  const native = new NativePhone()
  const phone = await openPhone({ attach: native.attach, path: '#/pages/market/index/index' })
  const open = (page: string) => native.sendEvent('App', 'appUrlOpen', { url: `https://server.test/kolt_mobile/view/h5/#${page}` })
  const pressBack = () => native.sendEvent('App', 'backButton', { canGoBack: false })
  const market = phone.top.getByRole('navigation').getByText('市场')
  await market.waitFor()
  // Links may not open this page. If it had opened, it would lie between the market and the
  // factory page, and the first press of the back key wouldn't lead to the market.
  await open('/pages/bcenterbiz/setting/index/index')
  await open('/pages/trading/factory-details/index?enterpriseId=s-f003')
  await market.waitFor({ state: 'detached' })
  await pressBack()
  await market.waitFor()
  // The first press was used up by closing the page. Only the next one, with no page left to
  // close, minimizes the app.
  expect(native.isMinimized).toBe(false)
  await pressBack()
  await expect.poll(() => native.isMinimized).toBe(true)
})

test('a link that starts the app opens its page once', async () => {
  const native = new NativePhone()
  // Set before `openPhone`, because the app can ask for the address as soon as it starts.
  native.launchUrl = 'https://server.test/kolt_mobile/view/h5/#/pages/trading/factory-details/index?enterpriseId=s-f003'
  const phone = await openPhone({ attach: native.attach })
  await phone.top.getByRole('button', { name: '返回' }).waitFor()
  // Gives a second opening of the same link time to happen. A duplicate page would still cover the
  // navigation after the single press of the back key below.
  await phone.page.waitForTimeout(500)
  await native.sendEvent('App', 'backButton', { canGoBack: false })
  await phone.top.getByRole('navigation').getByText('市场').waitFor()
})

test('input is restored after the phone has ended the app while the user was taking a photo', async () => {
  const native = new NativePhone()
  const phone = await openPhone({ attach: native.attach, path: '#/pages/bcenterbiz/login/index/index' })
  const { page, top } = phone
  await top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await top.getByText('苏州澄湖精密机械有限公司').waitFor()
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await top.getByLabel('拜访目的').fill('初次拜访')

  await top.getByText('上传图片').click()
  await page.getByText('从相册选择').waitFor()
  // The back key must close only the choice of sources: the next tap on 上传图片 needs the form to be
  // still open.
  await native.sendEvent('App', 'backButton', { canGoBack: false })
  await page.getByText('从相册选择').waitFor({ state: 'detached' })
  await top.getByText('上传图片').click()
  // The wait starts before the tap that causes the event, and is awaited only afterwards.
  // Otherwise a quick chooser would be missed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('拍照', { exact: true }).click()
  expect(await (await chooser).element().getAttribute('capture')).toBe('environment')

  await setInBackground(phone, true)
  // A reload discards everything in memory, so only what the app has stored by now can come back.
  // The `top` locator stays usable, as it searches the document anew for each action.
  await page.reload()
  await top.getByText('跳过').click()
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => top.getByLabel('拜访目的').inputValue()).toBe('初次拜访')
})

test('a list reloads when the user returns after an hour, but not after a moment', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/form-list/index', {
    bizId: 'crm',
    pageId: 'visit-page',
    menuId: 'visit-menu',
    functionId: 'visit-list',
  })
  const requestedUrls: string[] = []
  phone.page.on('request', (request) => requestedUrls.push(request.url()))
  const countListRequests = () => requestedUrls.filter((url) => url.includes('/visit-list/excuter')).length
  await phone.top.getByRole('button', { name: '打开' }).first().waitFor()
  // Read when a row is visible, so the first load is over. The test compares with this count and
  // not with 1, since the first request may precede the listener.
  const before = countListRequests()
  await setInBackground(phone, true)
  await setInBackground(phone, false)
  // That no request follows can't be awaited, so the test allows a fixed time for one.
  await phone.page.waitForTimeout(500)
  expect(countListRequests()).toBe(before)
  await setInBackground(phone, true)
  await phone.page.evaluate(() => {
    // Keeps the original function; calling `Date.now()` in the replacement would recurse
    // endlessly. The clock moves while the app is hidden, so the hour counts as absence.
    const { now } = Date
    Date.now = () => now() + 3600_000
  })
  await setInBackground(phone, false)
  await expect.poll(countListRequests).toBeGreaterThan(before)
})

test('a report that was open overnight reloads and keeps its scroll position', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/report-v2/index/index', { reportId: 'report-sales' })
  const table = phone.top.getByRole('table')
  const readScrollTop = () => table.evaluate(({ scrollTop }) => scrollTop)
  await table.getByRole('cell').first().waitFor()
  await table.evaluate((it) => void (it.scrollTop = 600))
  await setInBackground(phone, true)
  await phone.page.evaluate(() => {
    const { now } = Date
    Date.now = () => now() + 10 * 3600_000
  })
  // Listens before the app returns, because the response could arrive before a later wait begins.
  const response = phone.page.waitForResponse(/report-sales\/running\/execute/)
  await setInBackground(phone, false)
  await response
  // Gives the new rows time to be drawn; a lost scroll position would show only then.
  await phone.page.waitForTimeout(300)
  expect(await readScrollTop()).toBe(600)
})

test('calling a number does not warn about unsaved input, but closing the tab does', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3012, longitude: 120.6708 }, permissions: ['geolocation'] })
  const { page, top } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await top.getByLabel('拜访目的').fill('年度回访')
  await phone.open('/pages/trading/factory-details/index', { enterpriseId: 's-f003' })
  const dialogTypes: string[] = []
  // With a listener, Playwright no longer dismisses dialogs itself, and an unanswered one would
  // block the page.
  page.on('dialog', (dialog) => {
    dialogTypes.push(dialog.type())
    void dialog.dismiss()
  })
  await top.getByRole('button', { name: '电话', exact: true }).click()
  await page.waitForTimeout(500)
  expect(dialogTypes).toEqual([])
  // By default `close` skips the `beforeunload` handlers. With this option it also doesn't wait
  // for the page to close, hence the poll below.
  await page.close({ runBeforeUnload: true })
  await expect.poll(() => dialogTypes).toEqual(['beforeunload'])
})

test('a long text at the end of a page stays above the buttons while the user types', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/bcenterbiz/mine/add-requirement/index')
  const field = phone.top.getByLabel('需求描述')
  await field.tap()
  // The keyboard covers the lower part of the window.
  await phone.page.setViewportSize({ width: 390, height: 480 })
  for (let line = 0; line < 12; line++) {
    await phone.page.keyboard.type('数控机床')
    await phone.page.keyboard.press('Enter')
  }
  // Both boxes are relative to the window. With the bar's top at 420, a field that ends at 435
  // passes and one that ends at 436 fails.
  const [text, send] = await Promise.all([field.boundingBox(), phone.top.locator('.kolt-bottom-bar').boundingBox()])
  // The padding below the last line may be covered.
  expect(text!.y + text!.height).toBeLessThan(send!.y + 16)
})
