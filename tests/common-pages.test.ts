/*
 * Opens the shared pages for previews, external links, agreements, messages and signatures, and
 * checks how they behave when a download fails, the connection drops or the phone is rotated. Most
 * tests open a page through `phone.open` on top of the component page, so text from the page below
 * shows that the upper one has closed. Faults and offline phases are set up before the action that
 * should meet them.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { isUpload, pause, waitForMessage, sign } from './steps'

const button = (phone: Phone, name: string) => phone.top.getByRole('button', { name, exact: true })

/** The ids of two pictures. */
async function loadPictureIds(phone: Phone) {
  // Runs inside the page, so the relative address goes to the app's own server.
  const splash = await phone.page.evaluate(() => fetch('/kolt_rest/mobileStartPage/get/splash').then((response) => response.json()))
  return splash.data.splashPages as string[]
}

test('a picture can be downloaded from the preview, and a failed download is reported', async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  const fileId = await loadPictureIds(phone)
  await phone.open('/pages/common/preview', {}, { type: 'image', fileId, current: 1, canDown: true })
  // `current` counts from 0, so 1 is the second picture, and the fault below has to name the same
  // id.
  const picture = phone.top.locator('.van-swipe-item').nth(1).locator('img')
  // An image has a natural width above 0 only after it has been decoded.
  await expect.poll(() => picture.evaluate((it: HTMLImageElement) => it.naturalWidth)).toBeGreaterThan(0)
  await phone.control('fault', { path: `/space/${fileId[1]}`, status: 502 })
  await button(phone, '下载').click()
  await waitForMessage(phone, '保存失败，请稍后重试')
  await phone.page.waitForTimeout(1000)
  // The wait for the download starts before the tap, since the event could otherwise fire before
  // anyone listens.
  const [download] = await Promise.all([phone.page.waitForEvent('download'), button(phone, '下载').click()])
  // The suggested name needs an extension and must not contain a query string.
  expect(download.suggestedFilename()).toMatch(/^[^?]+\.\w+$/)
  await waitForMessage(phone, '图片已开始下载')
})

test("a second tap on 查看原图 doesn't close the picture viewer, but a tap elsewhere does", async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  // The button is taller in the large-text mode.
  await button(phone, 'large').click()
  const [first, second] = (await loadPictureIds(phone)).map((id) => ({ url: `/kolt_rest/space/${id}?imageShowType=thumb` }))
  // Three bytes that aren't a PNG. The entry makes the list three long, hence "2/3" below.
  const brokenPicture = { url: 'data:image/png;base64,AAAA', response: { code: 500 } }
  await phone.open('/pages/common/preview-image', { current: 1, imgList: JSON.stringify([first, second, brokenPicture]) })
  await phone.top.getByText('2/3').waitFor()
  const picture = phone.top.locator('.van-swipe-item').nth(1).locator('img')
  // The position is measured once, before the first tap, so the second tap hits the same spot even
  // if the button has gone by then. Two pixels below the top edge is still inside the button.
  const { x, y } = (await button(phone, '查看原图').boundingBox())!
  await phone.page.touchscreen.tap(x + 20, y + 2)
  // The original picture has the same address without the query that asks for a thumbnail.
  await expect.poll(() => picture.getAttribute('src')).toBe(second!.url.split('?')[0])
  await pause(phone)
  await phone.page.touchscreen.tap(x + 20, y + 2)
  // Works only while the viewer is still open, which proves that the second tap didn't close it.
  await button(phone, '旋转').click()
  await expect.poll(() => picture.evaluate((it) => getComputedStyle(it).rotate)).toBe('90deg')
  // About the middle of a screen of 390 × 844, away from the buttons.
  await phone.page.touchscreen.tap(195, 420)
  await phone.top.getByText('组件').waitFor()
})

test("an address with `data:` isn't opened", async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  await phone.open('/pages/common/external-link', { iframeUrl: 'data:text/html,secret' })
  await phone.top.getByText('无法打开此链接').waitFor()
})

test('a web page or agreement that was opened offline loads when the connection is back', async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  const notice = { iframeUrl: `${new URL(phone.page.url()).origin}/kolt_web/view/notice.html` }
  // Loads the code of the page.
  await phone.open('/pages/common/external-link', notice)
  await phone.page.context().setOffline(true)
  // The page is closed and opened again while offline, so its code is available but the notice
  // itself can't be loaded.
  await button(phone, '返回').click()
  await phone.open('/pages/common/external-link', notice)
  await phone.top.getByText('网络已中断').waitFor()
  await phone.page.context().setOffline(false)
  await phone.top.frameLocator('iframe').getByText('年度体检开始预约').waitFor()

  const openAgreement = () => phone.open('/pages/bcenterbiz/login/login-protocol/index', { mode: 'protocol' })
  // As above, the first visit loads the page's code while there is still a connection.
  await openAgreement()
  await phone.top.getByText('服务协议', { exact: true }).waitFor()
  await button(phone, '返回').click()
  await phone.page.context().setOffline(true)
  await openAgreement()
  await phone.top.getByText('网络已中断，恢复后自动打开').waitFor()
  await phone.page.context().setOffline(false)
  await phone.top.frameLocator('iframe').getByText('欢迎使用本应用').waitFor()
})

test('a message page closes automatically only if requested', async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  await phone.open('/pages/common/tips', { msg: '没有权限', autoBack: false, time: 10 })
  // Twenty times the `time` of 10 milliseconds, so a page that ignored `autoBack: false` would
  // have closed by now.
  await phone.page.waitForTimeout(200)
  await phone.top.getByText('没有权限').waitFor()
  // Here `autoBack` is a string and has to count as well. Once this page has closed, the earlier
  // message is visible again.
  await phone.open('/pages/common/tips', { msg: '竖屏切换中', mode: 'approvaling', autoBack: 'true', time: 10 })
  await phone.top.getByText('没有权限').waitFor()
})

test('a signature is saved completely and in the right orientation, even if the phone is rotated before saving', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page } = phone
  const getSignatureSize = async (beforeUpload: () => Promise<void>) => {
    await phone.open('/pages/waste-oil/others/sign/index')
    await sign(phone)
    await beforeUpload()
    // Listens before the tap, so a fast upload isn't missed.
    const uploadResponse = page.waitForResponse((response) => isUpload(response.request()))
    await button(phone, '确定').click()
    const { data } = await (await uploadResponse).json()
    // Measures the stored file and not the canvas, by decoding what the server returns for the new
    // id.
    const size = await page.evaluate(async (id) => {
      const picture = await createImageBitmap(await (await fetch(`/kolt_rest/space/${id}`)).blob())
      return [picture.width, picture.height]
    }, data[0].id as string)
    // Back to upright, so that the next call starts from the same orientation.
    await page.setViewportSize({ width: 390, height: 844 })
    return size
  }
  const uprightSize = await getSignatureSize(async () => {})
  // Written from top to bottom.
  expect(uprightSize[0]).toBeGreaterThan(1.5 * uprightSize[1]!)
  const rotatedSize = await getSignatureSize(async () => {
    await page.setViewportSize({ width: 844, height: 390 })
    await phone.top.locator('.area.wide').waitFor()
  })
  // With -1 digits, `toBeCloseTo` accepts a difference of less than 5 pixels.
  for (const side of [0, 1]) expect(rotatedSize[side]).toBeCloseTo(uprightSize[side]!, -1)
})
