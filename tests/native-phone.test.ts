/*
 * Runs the app as it behaves inside the native shell, with `NativePhone` in the place of the real
 * device. It is attached when the phone is opened, and from then on it provides files, events and
 * uploads and records what the app has done with them. The tests steer the app through the page
 * and then check those records. They cover the login of requests, the consent to the terms and the
 * upload of large files.
 */
import { expect, test } from 'vitest'
import { rescuer } from '../src/components/rescue/roles'
import type { ListReply } from '../src/http/groups/form'
import { NativePhone } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, logIn, waitForMessage } from './steps'

const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
const form = '/pages/enterprise/form-page/index'

async function chooseFile(phone: Phone, name: string, file: { name: string; mimeType: string; buffer: Buffer }) {
  // The wait starts before the taps, because the event would be missed if the chooser opened
  // first. It is awaited only after the tap that opens it.
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText(name).click()
  await phone.page.getByText('从相册选择').click()
  await (await chooser).setFiles(file)
}

/**
 * Requests a list with a page size of 1 and opens its first record. This relies on the server
 * listing the newest record first and on at least one existing.
 */
async function openNewest(phone: Phone, biz: string, fn: string) {
  const list = { as: '李敏', systemid: 'velomirask', path: `/bizs/run_${biz}/functions/${fn}-list/excuter` }
  const { aaData } = await phone.control<Required<ListReply>>('act', { ...list, acture: 'getFormDataList', pageSize: 1, pageNum: 1 })
  await phone.open(form, { bizId: biz, functionId: `${fn}-show`, dataId: aaData[0]!.id })
}

/** Waits until a picture from this address is displayed. */
const expectPictureLoaded = (phone: Phone, address: string) =>
  expect
    .poll(() => phone.top.locator(`img[src*="${address}"]`).evaluateAll((all) => all.some((it) => (it as HTMLImageElement).naturalWidth)))
    .toBe(true)

async function openLoggedIn(native: NativePhone, number: string) {
  const phone = await openPhone({ attach: native.attach, path: '#/pages/bcenterbiz/login/index/index' })
  // The terms have to be accepted before the login.
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, number)
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
  return phone
}

test('in the native app, every request carries the login and succeeds without CORS headers', async () => {
  const native = new NativePhone()
  // A file in a folder named after the phone number, put there before the login. The test later
  // expects it to be listed and its folder to be empty.
  native.files.set('file:///DATA/saved/_downloads/appFileManager/13800000001/工资条.pdf', Buffer.from('3月'))
  const phone = await openLoggedIn(native, '13800000001')
  const { page, top } = phone
  await phone.control('guardFiles')

  await phone.open(form, { bizId: 'crm', functionId: 'visit-create' })
  await top.getByLabel('拜访目的').fill('初次拜访')
  // This text fits several customers, so saving first asks which one is meant.
  await top.getByLabel('客户名称').fill('有限公司')
  await button(phone, '保存').click()
  await page.getByRole('button', { name: '昆山恒泰模具有限公司' }).click()
  // The phone uploads it outside the page, where the test can't hold requests.
  await phone.control('fault', { path: '/space', delay: 2000 })
  await chooseFile(phone, '上传图片', { name: '门头.png', mimeType: 'image/png', buffer: picture })
  await top.getByRole('progressbar').waitFor()
  // Saving has to wait for the end of the upload, since the record needs the uploaded picture.
  await top.getByRole('progressbar').waitFor({ state: 'detached' })
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  await openNewest(phone, 'crm', 'visit')
  await expectPictureLoaded(phone, '/space/')

  await openNewest(phone, 'showcase', 'everything')
  await button(phone, '选择支付方式').click()
  // The request is sent by the second of the two payment buttons, the one inside the frame.
  // Waiting starts before both taps so that it can't be missed.
  const paymentRequest = page.waitForRequest(/cashier\/.*\/pay/)
  await top.getByRole('dialog').getByRole('button', { name: '立即支付' }).click()
  await top.frameLocator('iframe').getByRole('button', { name: '立即支付' }).click()
  // `allHeaders` is needed here, because Playwright's `headers()` leaves out cookies.
  expect((await (await paymentRequest).allHeaders()).cookie).toMatch(/JWT=\w+/)
  await top.getByText('支付成功').waitFor()

  await phone.open('/pages/enterprise/affair/index')
  await top.getByRole('article').filter({ hasText: '采购申请' }).first().getByRole('button').first().click()
  await top.getByRole('button', { name: '更多操作' }).click()
  await top.getByText('查看流程').last().click()
  await page
    .frameLocator('iframe')
    .getByRole('button', { name: /，处理中$/ })
    .waitFor()

  // The name has 90 Chinese characters, which are 270 bytes in UTF-8 and more than the 255 that
  // many file systems allow. The pattern below therefore accepts any number of repetitions.
  const contract = { fileRefId: 'pic_logo_buildings-2_5r6E5rmW57K-5a-G', fileName: `${'合同'.repeat(45)}.pdf` }
  await phone.open('/pages/enterprise/download-file/index', {}, [contract])
  await top.getByRole('button', { name: '全选' }).click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByText('已下载（点击预览）').click()
  await expect.poll(() => native.openedFiles).toEqual([expect.stringMatching(/^file:.*\/(合同)+\.pdf$/)])

  // Earlier versions stored files under phone numbers.
  await phone.open('/pages/bcenterbiz/mine/my-file/index')
  await top.getByRole('listitem').filter({ hasText: '合同合同' }).waitFor()
  await top.getByText('工资条.pdf').click()
  await expect.poll(() => native.openedFiles.at(-1)).toMatch(/工资条\.pdf$/)
  // Nothing may remain under the phone number after the file has been opened.
  expect([...native.files.keys()].filter((file) => file.includes('/13800000001/'))).toEqual([])

  await phone.open('/pages/common/preview', {}, { type: 'image', canDown: true, fileId: [contract.fileRefId] })
  await button(phone, '下载').click()
  await waitForMessage(phone, '图片已保存到相册')
  expect([...native.album]).toEqual([[expect.stringContaining(contract.fileRefId), expect.any(Buffer)]])

  // The dispatch centre sends tasks over a WebSocket.
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await button(phone, '接单').first().waitFor()
  await phone.control('rescueTask', { as: '李敏' })
  // The badge must appear without a reload, as the task arrives while the list is open.
  await top.getByRole('tab', { name: '新任务' }).locator('.d-badge').waitFor()

  // Declining the login of a link keeps the current user, although the phone has stored the other cookie.
  const { port } = new URL(page.url())
  // Without redirects, the response still has the `location` header, which contains the address
  // that the app is opened with below.
  const link = await page.request.get(`http://localhost:${port}/kolt_rest/test/repairs`, { maxRedirects: 0 })
  // Imitates a phone that stores the cookie of the other login as soon as the response arrives,
  // before the user has decided.
  native.onResponse = (url) => {
    if (url.includes('/auth?'))
      void page.context().addCookies([{ url: new URL(url).origin, name: 'JWT', value: 'other', sameSite: 'Strict' }])
  }
  await native.sendEvent('App', 'appUrlOpen', { url: `https://server.test${link.headers().location}` })
  await page.getByRole('alertdialog').getByRole('button', { name: '不切换' }).click()
  await phone.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle: '加入组织', pageState: 3 })
  await top.getByText('常州华东电机').waitFor()

  // A phone deletes session cookies when the app ends.
  const app = page.url()
  // Leaving the page ends the running app, so the next start has neither its memory nor its
  // cookies and must restore the login itself.
  await page.goto('about:blank')
  await page.context().clearCookies()
  await page.goto(app)
  await top.getByText('跳过').click()
  await top.getByRole('navigation').getByText('企业').click()
  await expectPictureLoaded(phone, '/_capacitor_file_/')
  await phone.open('/pages/bcenterbiz/setting/index/index')
  await button(phone, '退出登录').click()
  await page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '退出成功')
  await expect.poll(() => page.context().cookies()).toEqual([])

  // The market was denied the location at the last start, and must not request it again.
  await page.addInitScript(() => {
    // An init script only applies to pages loaded later, hence the reload. A call leaves a mark on
    // the window instead of asking for the location.
    navigator.geolocation.getCurrentPosition = () => void Object.assign(window, { isAsked: true })
  })
  await page.reload()
  // This message shows that the app has dealt with the location. Checking the mark earlier would
  // prove nothing.
  await page.getByText('当前位置获取失败').waitFor()
  expect(await page.evaluate(() => 'isAsked' in window)).toBe(false)
  await top.getByRole('button', { name: /^切换城市/ }).waitFor()
  await native.sendEvent('App', 'backButton', { canGoBack: false })
  // The back button on the first page puts the app in the background; it must not end it.
  await expect.poll(() => [native.isMinimized, native.hasExited]).toEqual([true, false])
  // Comes last so that it covers the requests of the whole test.
  expect(native.strayRequests).toEqual([])
})

test('until the user has accepted the terms, the app shows them at every start and loads nothing except their text', async () => {
  const native = new NativePhone()
  native.hasAgreed = false
  // The app is started through a link to a certain page. The terms must come first, and that page
  // must open after they are accepted.
  native.launchUrl = 'https://server.test/kolt_mobile/view/h5/#/pages/trading/factory-details/index?enterpriseId=s-f003'
  const requestedPaths = new Set<string>()
  // Paths are collected from two sources: here from what the native side answers, below from the
  // requests of the browser.
  native.onResponse = (url) => requestedPaths.add(new URL(url).pathname)
  const phone = await openPhone({
    attach(context, address) {
      context.on('request', (request) => {
        const { pathname } = new URL(request.url())
        // Keeps paths such as "/kolt_web/…" and "/_capacitor_file_/…" and ignores the files of the
        // app itself, which have to load before anything can be shown.
        if (/^\/_?(kolt|capacitor)_/.test(pathname)) requestedPaths.add(pathname)
      })
      return native.attach(context, address)
    },
  })
  const { page, top } = phone
  const pressBack = () => native.sendEvent('App', 'backButton', { canGoBack: false })
  await button(phone, '《隐私政策》').click()
  const documentFrame = top.frameLocator('iframe').frameLocator('iframe')
  await documentFrame.getByRole('heading', { name: '隐私政策' }).waitFor()
  // While a document is open, the back button only closes it. On the terms themselves it ends the
  // app, which the second press checks.
  await pressBack()
  await button(phone, '《服务协议》').click()
  await documentFrame.getByRole('heading', { name: '服务协议' }).waitFor()
  await button(phone, '返回').click()
  await button(phone, '不同意').waitFor()
  expect(native.hasExited).toBe(false)
  await pressBack()
  await expect.poll(() => native.hasExited).toBe(true)
  await page.reload()
  await button(phone, '同意').waitFor()
  // A fixed pause, because there is no event to wait for when nothing is supposed to happen.
  await page.waitForTimeout(500)
  expect([...requestedPaths]).toEqual(['/kolt_web/view/bcenterbiz/copyright-description-uni/index.html'])
  await button(phone, '同意').click()
  await button(phone, '返回').waitFor()
  expect(requestedPaths.size).toBeGreaterThan(1)
  await page.reload()
  // The back button of the linked page shows that the app has started, so the count below can't be
  // 0 just because it is still loading.
  await button(phone, '返回').waitFor()
  expect(await button(phone, '同意').count()).toBe(0)
})

test('the upload of a large video shows its progress, has no time limit, and can be retried or cancelled', async () => {
  const native = new NativePhone()
  const phone = await openLoggedIn(native, '13800000001')
  const { page, top } = phone
  await page.evaluate(() => void (location.hash = 'kit/d-upload-video'))
  await top.getByText('上传视频', { exact: true }).waitFor()
  // Installed before the uploads start, so that a time limit set for them would be triggered by
  // the jump of 300 seconds below.
  await page.clock.install()
  // As base64, 2,200,000 bytes are about 2.9 million characters. The limit of 1.5 million per
  // message checked below can therefore only be met in parts. The name adds a space, a "#" and 90
  // Chinese characters, which are hard to handle in addresses and file names.
  const video = { name: `现场 1#${'和周围'.repeat(30)}.mp4`, mimeType: 'video/mp4', buffer: Buffer.alloc(2_200_000, 1) }
  await phone.control('fault', { path: '/space', status: 502 })
  await chooseFile(phone, '上传视频', video)
  await button(phone, '点击重试').waitFor()
  let finishUpload = () => {}
  // The upload stays open until `finishUpload` is called, so the progress of 25% can be observed
  // for as long as needed.
  native.uploadResult = new Promise<void>((done) => (finishUpload = done))
  await button(phone, '点击重试').click()
  await top.getByText('25%').waitFor()
  // Deleting the video during its upload cancels it, and the same file can then be selected again.
  await button(phone, '删除视频').click()
  await page.getByRole('button', { name: '确认' }).click()
  await chooseFile(phone, '上传视频', video)
  await top.getByText('25%').waitFor()
  await page.clock.fastForward(300_000)
  finishUpload()
  await top.locator('iframe[src*="/player?id="]').waitFor()
  expect(native.maxMessageLength).toBeLessThan(1_500_000)
  const temporaryFiles = () => [...native.files.keys()].filter((name) => !name.includes('/saved/'))
  // Polled because the temporary copies may be deleted only after the player has appeared. Files
  // under "/saved/" are meant to stay.
  await expect.poll(temporaryFiles).toEqual([])

  // Some phones find no file with a Chinese name.
  native.uploadResult = Promise.reject(Object.assign(new Error(), { code: 'OS-PLUG-FLTR-0007' }))
  // The promise is rejected before any upload uses it. Without this handler, Node would report an
  // unhandled rejection and the run would fail.
  native.uploadResult.catch(() => {})
  await button(phone, '删除视频').click()
  await page.getByRole('button', { name: '确认' }).click()
  await chooseFile(phone, '上传视频', video)
  // Although the native upload has failed with this code, the video must still arrive, so the app
  // needs another way to send it.
  await top.locator('iframe[src*="/player?id="]').waitFor()
})
