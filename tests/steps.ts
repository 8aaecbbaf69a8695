import type { Locator, Request } from 'playwright-core'
import { expect } from 'vitest'
import { openPhone, type Phone } from './phone'

export const button = (phone: Phone, name: string) => phone.top.getByRole('button', { name, exact: true })
/** Waits until a message is shown, or was shown since the last tap. */
export const waitForMessage = ({ page }: Phone, text: string) => page.waitForFunction((it) => (globalThis as any).wasMessageShown(it), text)
/** Needed before the same message is expected again. */
export const waitForMessageGone = ({ page }: Phone, text: string) =>
  expect.poll(() => page.evaluate((it) => (globalThis as any).isMessageShown(it), text)).toBe(false)

/** Waits for the message that the result is unknown. */
export const waitForUnknownResult = (phone: Phone) => phone.page.getByRole('status').getByText('没有收到服务器的答复').waitFor()
/** Clicks a button of a dialog, by default the one that submits again. */
export const clickInDialog = (phone: Phone, name = '再次提交') => phone.page.getByRole('alertdialog').getByRole('button', { name }).click()

/**
 * Holds requests until the returned function is called: only those with `word` in their body, without the first `skip`, at most `times`.
 */
export async function holdRequests(
  { page }: Phone,
  calls: string | RegExp,
  { word = '', skip = 0, times = Infinity } = {},
): Promise<() => void> {
  let release = () => {}
  const released = new Promise<void>((done) => (release = done))
  await page.route(calls, async (call) => {
    const isMatch = !word || call.request().postData()?.includes(word)
    if (isMatch && skip-- <= 0 && times-- > 0) await released
    await call.fallback()
  })
  return release
}

/** Resolves when a page has connected to the dispatch centre of the road rescue, which then reports changed tasks. */
export const waitForDispatchConnection = ({ page }: Phone) =>
  new Promise<void>((done) =>
    page.on('websocket', (socket) => socket.url().includes('bizChannelId') && socket.once('framesent', () => done())),
  )

/** The next response to these calls has `null` for a field. */
export const omitResponseField = ({ page }: Phone, calls: string | RegExp, name: string) =>
  page.route(
    calls,
    async (call) => {
      const response = await call.fetch()
      const { data, ...envelope } = await response.json()
      await call.fulfill({ response, json: { ...envelope, data: { ...data, [name]: null } } })
    },
    { times: 1 },
  )

/** Taps whatever covers the target; `click` would wait until nothing does. */
export async function tapOn({ page }: Phone, target: Locator, times = 1): Promise<void> {
  await target.waitFor()
  await target.scrollIntoViewIfNeeded()
  const { x, y, width, height } = (await target.boundingBox())!
  for (let i = 0; i < times; i++) await page.touchscreen.tap(x + width / 2, y + height / 2)
}

/** Needed before the next control in the same place: two quick taps on one spot count as one. */
export const pause = (phone: Phone) => phone.page.waitForTimeout(400)

export async function logIn(phone: Phone, number: string, password = 'qilan123') {
  await phone.top.getByLabel('手机号').fill(number)
  await phone.top.getByLabel('密码', { exact: true }).fill(password)
  await button(phone, '登录').click()
}

/** Enters the picture code and the SMS code. */
export async function verifyPhoneNumber(phone: Phone, number: string, code = '8888') {
  await phone.top.getByRole('img', { name: '图片验证码' }).waitFor()
  await phone.top.getByPlaceholder('输入图片验证码').fill(await phone.control('pictureCode'))
  await phone.page.keyboard.press('Enter')
  await phone.top.getByText(`请输入发送至${number}的4位验证码`).waitFor()
  await phone.top.getByLabel('验证码').fill(code)
}

/** Opens a stored record of a form, counted from the newest. */
export async function openRecord(phone: Phone, biz: string, fn: string, index = 0) {
  const list = `/kolt_rest/bizs/run_${biz}/functions/${fn.split('-')[0]}-list/excuter`
  const query = '?acture=getFormDataList&pageSize=30&pageNum=1&systemid=velomirask'
  const { data } = await phone.page.evaluate((url) => fetch(url).then((response) => response.json()), list + query)
  await phone.open('/pages/enterprise/form-page/index', { bizId: biz, functionId: fn, dataId: data.aaData[index].id })
}

/** Enters a number on the app's own number keys. */
export async function typeNumber(phone: Phone, label: string, number: string) {
  await phone.top.getByLabel(label, { exact: true }).click()
  for (const key of ['清空', ...number]) await button(phone, key).last().click()
  await button(phone, '确认').click()
  await phone.top.locator(`.d-popup-panel[aria-label="${label}"]`).waitFor({ state: 'hidden' })
}

/** Displayed pictures are loaded from the same address. */
export const isUpload = (request: Request) => request.method() === 'POST' && request.url().includes('/space')

/** Waits until a selected picture is resized and uploaded: its tile then has no cover. */
export const waitForUpload = ({ top }: Phone) => top.locator('.upload-tile:not(:has(.upload-cover, .upload-progress))').waitFor()

/** Opens the app in the mode for handheld terminals; `scan` presses the trigger. */
export async function openTerminal(as: string, more: Parameters<typeof openPhone>[0] = {}) {
  const phone = await openPhone({ as, ...more })
  await phone.open('/pages/bcenterbiz/setting/setting-mode/index')
  await phone.top.getByRole('radio', { name: /PDA模式/ }).click()
  await phone.top.getByRole('button', { name: '确认' }).click()
  await phone.top.getByRole('heading', { name: '工作' }).waitFor()
  const scan = async (code: string) => {
    await phone.page.evaluate(`window.bridges.handheldScanner.play('${code}')`)
    // A faster scan of the same code would be ignored.
    await phone.page.waitForTimeout(160)
  }
  return { phone, page: phone.page, top: phone.top, scan }
}

/** Opens one side of a trade model from the home page. */
export async function openModel({ top }: Phone, name: string, model = '栖梭云集') {
  await top.getByRole('button', { name: '全部应用' }).click()
  await top.getByRole('navigation', { name: '应用' }).getByText(model).click()
  await top.locator('.tiles').getByRole('button', { name }).last().click()
}

/** Needed before a page opens without a tap: it would open below a model that is still loading. */
export async function openModelAndWait(phone: Phone, ...names: [string, string?]) {
  await openModel(phone, ...names)
  await phone.top.locator('.tiles').first().waitFor({ state: 'detached' })
}

/** A closed sheet stays in the page for a moment, where its texts would be found as well as those of the page or the next sheet. */
export const waitForClosedSheets = ({ page }: Phone) => expect.poll(() => page.getByRole('dialog').count()).toBe(0)

/** The sheet of a field, with a wheel or a list. */
export const sheet = ({ page }: Phone) => page.getByRole('dialog').filter({ has: page.getByText('确认', { exact: true }) })
export async function confirmSheet(phone: Phone) {
  await sheet(phone).getByText('确认', { exact: true }).click()
  await sheet(phone).waitFor({ state: 'detached' })
}

/** Selects the first option of a field's sheet, or the one with this text. */
export async function selectOption(phone: Phone, field: string, text?: string | RegExp) {
  await phone.top.getByText(field, { exact: true }).first().click()
  if (text) await sheet(phone).getByText(text, { exact: true }).first().click()
  await confirmSheet(phone)
}

/** Offers the first hour of some days for the picking of materials; 0 is today. */
export async function offerHours(phone: Phone, from = 1, to = 2) {
  const { page, top } = phone
  await top.getByText('请选择').first().click()
  const days = page.locator('.van-calendar__day:not(.van-calendar__day--disabled)')
  await days.nth(from).click()
  await days.nth(to).click()
  await page.locator('.van-calendar__confirm').click()
  await page.locator('.van-calendar').waitFor({ state: 'hidden' })
  await top.getByText('未设置').click()
  await top.getByText('全部', { exact: true }).waitFor()
  await selectOption(phone, '请选择')
  await button(phone, '确认').last().click()
  await top.getByText('已设置').waitFor()
}

/** Draws a stroke on the signature field. */
export async function sign({ page, top }: Phone) {
  const { x, y } = (await top.getByRole('img', { name: '签名区' }).boundingBox())!
  await page.mouse.move(x + 80, y + 80)
  await page.mouse.down()
  await page.mouse.move(x + 160, y + 300, { steps: 6 })
  await page.mouse.up()
}
