/*
 * Follows files in a browser from their selection to the stored result, including refusals,
 * retries, deletions, limits and lost connections. Each test opens a page with `openPhone` and
 * reads the outcome from the texts and buttons on it. Faults and held requests are set up before
 * the files are selected, because an upload can start as soon as the chooser closes. Several
 * faults for one path apply to successive requests, so their order decides which file fails.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { holdRequests, waitForUpload, waitForMessage } from './steps'

/**
 * The same bytes serve for each file that `chooseFiles` selects, even for a video, so those tests
 * tell files apart by their names.
 */
const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

/**
 * Selects files through the button with this exact text. The first name decides the type of all
 * the files, so pictures and videos can't be mixed in one call.
 */
async function chooseFiles(phone: Phone, button: string, ...names: string[]) {
  // Listening starts before the click, as the event could otherwise fire unnoticed. The promise is
  // awaited later for the same reason.
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText(button, { exact: true }).click()
  const mimeType = names[0]!.endsWith('.mp4') ? 'video/mp4' : 'image/png'
  await (await chooser).setFiles(names.map((name) => ({ name, mimeType, buffer: picture })))
}

test('a photo is resized, but a long screenshot keeps its size', async () => {
  const { page, top } = await openPhone({ as: '李敏', path: '#kit/u-upload' })
  // Keeps each file that the page puts into a form, so that the test can measure what is really
  // sent. The number at the start of the file name becomes the key: `2250.png` is kept as `sent
  // 2250`. The original `append` still runs, so the upload goes on as usual.
  await page.evaluate(() => {
    const { append } = FormData.prototype
    FormData.prototype.append = function (this: FormData, ...entry: [string, string | Blob, string?]) {
      Object.assign(window, { [`sent ${parseInt(entry[2] ?? '')}`]: entry[1] })
      append.apply(this, entry as [string, Blob])
    }
  })
  /** The uploaded size of a picture with this size. */
  const sizeOf = async (width: number, height: number) => {
    const chooser = page.waitForEvent('filechooser')
    await top.getByText('现场照片').click()
    // The picture is drawn inside the page and given to the input there, instead of being passed
    // through `setFiles`.
    await (await chooser).element().evaluate(
      async (input: HTMLInputElement, [width, height]) => {
        const canvas = new OffscreenCanvas(width!, height!)
        // Noise, which a PNG can't compress well.
        const noise = new ImageData(width!, 300)
        // Each 32-bit value is one pixel, and 0xff000000 makes it opaque. The noise covers the top
        // 300 rows, which for a width of 3000 is about 2.7 MB of random colour data; the rest
        // stays transparent.
        new Uint32Array(noise.data.buffer).forEach((_, i, all) => (all[i] = 0xff000000 + Math.random() * 0xffffff))
        canvas.getContext('2d')!.putImageData(noise, 0, 0)
        // A list of files can't be constructed directly, so a `DataTransfer` supplies it. Setting
        // `files` fires no event, hence the `change` event below.
        const files = new DataTransfer()
        files.items.add(new File([await canvas.convertToBlob()], `${height}.png`, { type: 'image/png' }))
        input.files = files.files
        input.dispatchEvent(new Event('change'))
      },
      [width, height],
    )
    // The height identifies the picture, so the calls of `sizeOf` need different heights.
    // Otherwise a call could get the file of an earlier one.
    const sent = await page.waitForFunction((name) => window[name as keyof Window] as Blob, `sent ${height}`)
    return sent.evaluate(async (file) => {
      const { width, height } = await createImageBitmap(file)
      return [width, height]
    })
  }
  // The longer side shrinks to 2560, and the other by the same factor: 2250 × 2560 / 3000 = 1920.
  expect(await sizeOf(3000, 2250)).toEqual([2560, 1920])
  expect(await sizeOf(1080, 6000)).toEqual([1080, 6000])
  expect(await sizeOf(1080, 17_000)).toEqual([1080, 17_000])
})

test('refused pictures can be retried, and all pictures keep the order in which they were selected', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/d-upload-image' })
  const value = phone.top.locator('output')
  // The first picture is only slow, the second gets a 502, and the third is refused with a
  // message. The delay lets the first finish after the others have failed.
  await phone.control('fault', { path: '/space', delay: 100 })
  await phone.control('fault', { path: '/space', status: 502 })
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await chooseFiles(phone, '上传图片', '一.png', '二.png', '三.png')

  await phone.page.getByText('空间已满').waitFor()
  const retry = phone.top.getByRole('button', { name: '点击重试' })
  await expect.poll(() => retry.count()).toBe(2)
  // The page starts with one stored picture, and failed ones don't appear in the value.
  expect(await value.textContent()).toBe('现场.png 一.png')

  // The third picture is retried before the second, so that the final order can't come from the
  // order in which uploads finish.
  await retry.last().click()
  await expect.poll(() => value.textContent()).toBe('现场.png 一.png 三.png')
  await retry.click()
  await expect.poll(() => value.textContent()).toBe('现场.png 一.png 二.png 三.png')
})

test('a picture deleted during its upload does not return', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/d-upload-image' })
  await phone.control('fault', { path: '/space', delay: 600 })
  await chooseFiles(phone, '上传图片', '一.png', '二.png')
  // Index 1 is the first new picture, since index 0 belongs to the picture already on the page.
  // Its upload is still delayed at this point.
  await phone.top.getByRole('button', { name: '删除' }).nth(1).click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => phone.top.locator('output').textContent()).toBe('现场.png 二.png')
})

test('a refused video shows the reason and can be retried', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/d-upload-video' })
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await chooseFiles(phone, '上传视频', '现场.mp4')
  await phone.page.getByText('空间已满').waitFor()
  // No player may appear for a video that wasn't stored.
  expect(await phone.top.locator('iframe').count()).toBe(0)
  await phone.top.getByRole('button', { name: '点击重试' }).click()
  await phone.top.locator('iframe[src*="/player?id="]').waitFor()

  await phone.top.getByRole('button', { name: '删除视频' }).click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  // Once the video is deleted, the upload button is back and another one can be selected.
  await phone.top.getByText('上传视频').waitFor()
})

test('leaving the page during an upload shows no error', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/d-upload-video' })
  // The function that releases the requests is ignored, so the upload is still pending when the
  // page is left.
  await holdRequests(phone, /\/space\/\?/)
  await chooseFiles(phone, '上传视频', '现场.mp4')
  await phone.top.getByText('上传中').waitFor()
  await phone.top.getByRole('button', { name: '返回' }).click()
  await phone.top.getByRole('button', { name: 'd-upload-video' }).waitFor()
  // Gives a late error message time to appear before its absence is checked.
  await phone.page.waitForTimeout(300)
  expect(await phone.page.getByText('上传失败').count()).toBe(0)
})

test('a complaint can be submitted only after the selected pictures are uploaded', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/bcenterbiz/mine/im-complaint/index', { type: 'C2C', targetId: '13800000002' })
  await phone.top.getByPlaceholder('请输入内容').fill('多次辱骂')
  await phone.control('fault', { path: '/space', status: 502 })
  await chooseFiles(phone, '最多上传9张', '截图.png')
  await phone.top.getByRole('button', { name: '点击重试' }).waitFor()
  const submit = phone.top.getByRole('button', { name: '提交' })
  await submit.click()
  // A failed picture blocks the submission until it is retried or deleted.
  await phone.page.getByText('有文件没有上传成功，请重试或删除').waitFor()

  await phone.top.getByRole('button', { name: '点击重试' }).click()
  await waitForUpload(phone)
  // Listening starts before the click, so the request can't be missed. Its body shows whether the
  // picture's value was really sent.
  const sent = phone.page.waitForRequest(/im\/complaint/)
  await submit.click()
  await phone.page.getByText('提交成功').waitFor()
  expect(new URLSearchParams((await sent).postData()!).get('picture')).toBeTruthy()
})

test('if the user selects too many pictures, a message says how many were not added', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/d-upload-image' })
  await chooseFiles(phone, '上传图片', ...Array.from({ length: 10 }, (_, i) => `${i}.png`))
  // One picture is already there and four more fit, so 6 of the 10 are left out. The first four of
  // the selection are kept.
  await phone.page.getByText('最多还能选 4 张，后面 6 张没有添加').waitFor()
  await expect.poll(() => phone.top.locator('output').textContent()).toBe('现场.png 0.png 1.png 2.png 3.png')
})

test("a message names the pictures that the browser can't display, and only the others are added", async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/d-upload-image' })
  // The start of a HEIC file. It is used under two names, one of them with a JPEG type, so neither
  // the extension nor the type can reveal that the picture won't display.
  const heic = Buffer.from('\0\0\0\x18ftypheic\0\0\0\0mif1heic')
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText('上传图片', { exact: true }).click()
  await (
    await chooser
  ).setFiles([
    { name: '一.heic', mimeType: 'image/heic', buffer: heic },
    { name: '二.png', mimeType: 'image/png', buffer: picture },
    { name: '三.jpg', mimeType: 'image/jpeg', buffer: heic },
    { name: '四.svg', mimeType: 'image/svg+xml', buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>') },
  ])
  await waitForMessage(phone, '「一.heic、三.jpg」无法显示，请改选 JPG 图片或它的截图')
  await expect.poll(() => phone.top.locator('output').textContent()).toBe('现场.png 二.png 四.svg')
})

test('if a file is refused, the other files are uploaded, and the user can add another one instead', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/shared-parts' })
  // Applies to the first picture. The second still uploads, and the refused one doesn't take up
  // one of the three places.
  await phone.control('fault', { path: '/space', code: 1, msg: '空间已满' })
  await chooseFiles(phone, '附件(0/3)', '一.png', '二.png')
  await phone.page.getByText('空间已满').waitFor()
  await phone.top.getByText('二.png').waitFor()
  // One file is stored, so two of these three fit and the last one is left out.
  await chooseFiles(phone, '附件(0/3)', '三.png', '四.png', '五.png')
  await phone.page.getByText('最多上传 3 个文件').waitFor()
  await phone.top.getByText('二.png三.png四.png').waitFor()
  // The list is full, so a plain click is used: `chooseFiles` would also wait for a file chooser.
  await phone.top.getByText('附件(0/3)').click()
  await phone.page.getByText('最多上传 3 个文件').waitFor()
})

test('a component that uploads pictures automatically returns only stored pictures, and refused pictures can be retried', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/u-upload' })
  await phone.control('fault', { path: '/space', delay: 100 })
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await chooseFiles(phone, '现场照片', '一.png', '二.png', '三.png')
  await phone.top.getByText('已保存 2 张').waitFor()
  // The retry button carries the server's message as its name.
  await phone.top.getByRole('button', { name: '空间已满' }).click()
  await phone.top.getByText('已保存 3 张').waitFor()
})

test.each([
  ['u-upload', '现场照片', '上传失败，请重试', '已保存 2 张'],
  ['d-upload-image', '上传图片', '点击重试', '现场.png 一.png 二.png'],
])(
  'photos added to the component %s without a connection are uploaded automatically when the connection is back',
  async (name, label, failed, stored) => {
    const phone = await openPhone({ as: '李敏', path: `#kit/${name}` })
    await phone.page.context().setOffline(true)
    await chooseFiles(phone, label, '一.png', '二.png')
    // Both uploads must have failed before the connection returns, or the automatic retry wouldn't
    // be tested. No retry button is clicked afterwards.
    await expect.poll(() => phone.top.getByRole('button', { name: failed }).count()).toBe(2)
    await phone.page.context().setOffline(false)
    await phone.top.getByText(stored).waitFor()
  },
)

test('a submit page asks for missing fields and waits for uploads before it submits', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/submit-page' })
  const { top } = phone
  const confirm = top.getByRole('button', { name: '确认', exact: true })
  await confirm.click()
  await waitForMessage(phone, '请评分')
  // Keeps the upload unfinished, so that the next click on the confirm button meets a file still
  // on its way.
  const releaseUpload = await holdRequests(phone, /\/space\/\?/)
  await chooseFiles(phone, '上传照片', '一.png')
  await confirm.click()
  // Looks in the notice alone, so the same words elsewhere on the page don't count.
  await phone.page.locator('.notice-box').getByText('上传中').waitFor()
  releaseUpload()
  // Neither stars nor files report their change to the row.
  await top.getByText('请上传照片', { exact: true }).waitFor({ state: 'detached' })
  // The fourth star, as indexes start at 0.
  await top.getByRole('radio').nth(3).click()
  await top.getByText('请评分', { exact: true }).waitFor({ state: 'detached' })
  // A second click right after the first must not keep the success message from appearing.
  await confirm.dblclick()
  await waitForMessage(phone, '提交成功')
})
