/*
 * Drives the scanner dialog in a browser and checks how it ends: with the text of a code on the
 * page below, or with 已取消. The camera, the code reader and their failures are replaced inside the
 * page, which has to happen before openScanner, because the dialog needs them as it opens. Codes
 * arrive through the faked camera, a selected picture or the terminal's scanner.
 */
import { toDataURL } from 'qrcode'
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, pause, waitForMessage } from './steps'

const text = '{"tag":"outsourceOrder","orderId":"8847"}'

/**
 * Returns a locator, which is resolved at each use. It therefore finds the dialog again after a
 * close and a second opening, as the last test needs.
 */
async function openScanner(phone: Phone) {
  await pause(phone)
  await button(phone, '扫一扫').click()
  return phone.page.getByRole('dialog', { name: '扫一扫' })
}

async function choosePicture(phone: Phone, url: string) {
  // The wait has to begin before the click, or the event could be missed. It is awaited only after
  // the click that causes it.
  const chooser = phone.page.waitForEvent('filechooser')
  await pause(phone)
  await phone.page.getByRole('button', { name: '选择图片' }).click()
  await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer: Buffer.from(url.split(',')[1]!, 'base64') })
}

/** Sets the picture that the phone's camera sees. */
const setCameraImage = (phone: Phone, code: string) =>
  phone.page.evaluate(async (url) => {
    const picture = Object.assign(new Image(), { src: url })
    await picture.decode()
    const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 })
    const context = canvas.getContext('2d')!
    // A canvas stream delivers a frame only when the canvas is painted, so the same picture is
    // drawn again for each frame.
    const draw = () => {
      context.fillStyle = '#8a97a3'
      context.fillRect(0, 0, 1280, 720)
      context.drawImage(picture, 520, 200, 260, 260)
      requestAnimationFrame(draw)
    }
    draw()
    const stream = canvas.captureStream()
    navigator.mediaDevices.getUserMedia = async () => stream
    // The first test reads the state of the track from this global. Returning nothing spares
    // Playwright from serializing the window.
    return void Object.assign(window, { stream })
  }, code)

test('the camera stops after it has read a code', async () => {
  const phone = await openPhone({ path: '#kit/code-scanner' })
  await setCameraImage(phone, await toDataURL(text))
  await openScanner(phone)
  await phone.top.getByText(text).waitFor()
  expect(await phone.page.evaluate('stream.getTracks()[0].readyState')).toBe('ended')
})

test("the back key or a code from the terminal's own scanner closes the camera view", async () => {
  const phone = await openPhone({ path: '#kit/code-scanner' })
  // This promise never settles, so the dialog stays open, waiting for the camera, until something
  // else closes it.
  await phone.page.evaluate(() => void (navigator.mediaDevices.getUserMedia = () => new Promise(() => {})))
  const scanner = await openScanner(phone)
  await scanner.waitFor()
  await phone.page.goBack()
  await phone.top.getByText('已取消').waitFor()

  await (await openScanner(phone)).waitFor()
  await phone.page.evaluate(`bridges.handheldScanner.play('A-1')`)
  await phone.top.getByText('A-1').waitFor()
})

test('without the camera permission, the user can select a picture of a code', async () => {
  const phone = await openPhone({ path: '#kit/code-scanner' })
  await phone.page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      throw new DOMException('', 'NotAllowedError')
    }
  })
  const scanner = await openScanner(phone)
  await scanner.getByRole('alert').getByText('没有使用相机的权限').waitFor()
  await choosePicture(
    phone,
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  )
  await waitForMessage(phone, '图片中没有找到二维码')
  await choosePicture(phone, await toDataURL(text))
  await phone.top.getByText(text).waitFor()
})

test('while the code reader is loading, the user can close the scanner or select a picture', async () => {
  const phone = await openPhone({ path: '#kit/code-scanner' })
  // Browsers on a Mac have their own reader.
  await phone.page.evaluate('delete globalThis.BarcodeDetector')
  const reader = /\.wasm$/
  // Only the first request fails. The one after 重试 gets through to the handler that holds it.
  await phone.page.route(reader, (call) => call.abort(), { times: 1 })
  const scanner = await openScanner(phone)
  await scanner.getByRole('alert').getByText('扫码功能没有加载成功').waitFor()

  const release = await holdRequests(phone, reader)
  await scanner.getByRole('button', { name: '重试' }).click()
  await scanner.getByText('努力加载中~').waitFor()
  await scanner.getByRole('button', { name: '关闭' }).click()
  await phone.top.getByText('已取消').waitFor()

  await openScanner(phone)
  await scanner.getByText('努力加载中~').waitFor()
  // The picture is selected while the reader is still held back, so the app has to keep it until
  // the reader is there.
  await choosePicture(phone, await toDataURL(text))
  release()
  await phone.top.getByText(text).waitFor()
})
