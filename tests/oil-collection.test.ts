/*
 * Drives the waste-oil pages from the scan of a drum's QR code to the saved order, and checks that
 * drum, weight, price and signature still belong together when something interferes. `scan` brings
 * most order tests to the drum; `phone.control` then injects server faults or acts as a colleague.
 * Many checks compare the number of orders on the server before and after, since the page alone
 * can't show a duplicate. Faults, held requests and response waiters have to be set up before the
 * tap that they concern.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import type { WasteOilDevice } from '../src/http/groups/wasteOil'
import { bindingOf } from '../src/pages/waste-oil/others/equipment-bind/binding'
import { openPhone } from './phone'
import { clickInDialog, confirmSheet, button, openModelAndWait, holdRequests, openModel, waitForMessage, sign, tapOn } from './steps'

const hallPage = '/pages/waste-oil/tabs/server-index/index'
/**
 * The whole label address is encoded into one parameter, so its own `&from` doesn't split the
 * query of the page.
 */
const qrCodeQuery = (id: string) => ({ q: encodeURIComponent(`https://waste-oil.sample.test/?qrcodeId=${id}&from=label`) })
const api = '/v2/digital/mall/wasteoil'

/**
 * Enters the model first and waits for its tab bar, then opens the hall page with the code, as a
 * scan would. The location is granted from the start, so no permission prompt interferes.
 */
async function scan(id: string, delaySeed?: string) {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.67 }, permissions: ['geolocation'], delaySeed })
  await openModel(phone, '废油回收', '废油回收')
  await phone.top.getByText('我的', { exact: true }).first().waitFor()
  await phone.open(hallPage, qrCodeQuery(id))
  // The request runs inside the page and so uses its login. One row per page is enough, as only
  // `total` is read.
  const countOrders = () =>
    phone.page.evaluate(async (path) => {
      const response = await fetch(`/kolt_rest${path}/order/getOrderList?systemid=velomirask&pageNum=1&pageSize=1`)
      return (await response.json()).data.total as number
    }, api)
  return { phone, page: phone.page, top: phone.top, countOrders }
}

test('a waste-oil drum is opened once and gets one order, despite double taps and lost responses', async () => {
  const { phone, page, top, countOrders } = await scan('qr2')
  const before = await countOrders()
  const price = top.getByLabel('回收单价(元/吨)')

  // The server opens the drum, but the page doesn't get the answer. The page still has to reach
  // the weighing step, and the double tap mustn't open the drum twice.
  await phone.control('fault', { path: `${api}/device/openDevice/drum2`, break: 'after' })
  await button(phone, '开盖').dblclick()
  await top.getByText('初始重量(kg)').waitFor()
  await button(phone, '获取重量').click()
  await waitForMessage(phone, '未检测到重量变化，请稍后重试')

  // Going back doesn't cancel anything: the drum stays open, and the order is reached again
  // through the button for opened drums.
  await page.goBack()
  await button(phone, '关闭').click()
  await button(phone, '已开盖订单').click()
  await button(phone, '获取重量').click()
  await button(phone, '手动校准').waitFor()
  await price.fill('3400')
  await top.getByText('请手写签字').click()
  await sign(phone)
  await button(phone, '确定').click()
  await top.getByRole('img', { name: '已签字，点击重签' }).waitFor()
  // Back to the signed total.
  await button(phone, '手动校准').click()
  await top.getByText('请手写签字').waitFor()
  await button(phone, '取消手动校准').click()
  await top.getByRole('img', { name: '已签字，点击重签' }).waitFor()
  // A new price gives a total that nobody has signed, so the signature is dropped. The test
  // doesn't sign again, so the order below is saved without one.
  await price.fill('3500')
  await waitForMessage(phone, '总金额已改变，请重新签字')
  await phone.control('fault', { path: `${api}/order/createOrder`, break: 'after' })
  await button(phone, '保存').dblclick()
  await waitForMessage(phone, '操作成功！')
  await button(phone, '设备管理').waitFor()
  // The button goes away once no opened drum is waiting, perhaps a moment after the message, hence
  // the poll.
  await expect.poll(() => button(phone, '已开盖订单').count()).toBe(0)
  expect(await countOrders()).toBe(before + 1)
})

test("an order can't be saved while its weight is read, nor with a signature for an outdated total", async () => {
  const { phone, top, page } = await scan('qr2')
  const weight = top.locator('.taken output')
  await button(phone, '开盖').click()
  await button(phone, '获取重量').click()
  await waitForMessage(phone, '未检测到重量变化，请稍后重试')
  await button(phone, '获取重量').click()
  // The first weighing only reported that the weight hadn't changed; this value comes from the
  // second.
  const first = await weight.innerText()
  await top.getByLabel('回收单价(元/吨)').fill('3500')

  // Holds the next weighing on its way, so the test can sign while the old weight is still
  // displayed.
  const releaseWeighing = await holdRequests(phone, /getDeviceWeight/)
  await button(phone, '获取重量').click()
  expect(await button(phone, '保存').isEnabled()).toBe(false)
  await top.getByText('请手写签字').click()
  await sign(phone)
  // The waiter has to exist before the release, or a quick response could be missed.
  const weighingResponse = page.waitForResponse(/getDeviceWeight/)
  releaseWeighing()
  await weighingResponse
  // The signature was begun for the old total. The new weight has arrived since, so confirming it
  // has to fail.
  await button(phone, '确定').click()
  await waitForMessage(phone, '总金额已改变，请重新签字')
  await top.getByText('请手写签字').waitFor()
  expect(await weight.innerText()).not.toBe(first)
  // The displayed weight is read first, then the waiter starts. Its promise isn't awaited here,
  // because the request only follows the tap below.
  const [second, created] = [await weight.innerText(), page.waitForRequest(/createOrder/)]
  await button(phone, '保存').click()
  expect((await created).postDataJSON().weight).toBe(Number(second))
  await waitForMessage(phone, '操作成功！')
})

test('fast taps on a slow connection submit one order, with the displayed values', async () => {
  const { phone, top, page, countOrders } = await scan('qr2', 'slow')
  // The taps follow each other without waiting for each response, so some reach the page while a
  // request is still under way.
  const tap = (target: Locator) => tapOn(phone, target)
  const before = await countOrders()
  const sent: { weight: number; unitPrice: number; signature: string }[] = []
  // Collects the body of each request to create an order, so the test sees duplicates even if the
  // server would discard them.
  page.on('request', (request) => void (request.url().includes('createOrder') && sent.push(request.postDataJSON())))
  await tap(button(phone, '开盖'))
  await tap(button(phone, '获取重量'))
  await waitForMessage(phone, '未检测到重量变化，请稍后重试')
  await tap(button(phone, '获取重量'))
  await tap(top.getByLabel('回收单价(元/吨)'))
  await page.keyboard.type('3500')
  // This early tap mustn't send anything, as the empty `sent` confirms further below.
  await tap(button(phone, '保存'))
  const weight = top.locator('.taken output')
  await weight.waitFor()
  await tap(top.getByText('请手写签字'))
  await top.getByRole('img', { name: '签名区' }).waitFor()
  await sign(phone)
  await tap(button(phone, '确定'))
  await top.getByRole('img', { name: '已签字，点击重签' }).waitFor()
  const shownWeight = Number(await weight.innerText())
  expect(sent).toEqual([])
  await tap(button(phone, '保存'))
  await tap(button(phone, '保存'))
  await waitForMessage(phone, '操作成功！')
  // `toMatchObject` also compares the length of an array, so the two taps have to result in
  // exactly one request. It must carry the weight that was displayed, the price as a number and a
  // signature that isn't empty.
  expect(sent).toMatchObject([{ weight: shownWeight, unitPrice: 3500, signature: expect.stringMatching(/./) }])
  expect(await countOrders()).toBe(before + 1)
})

test('if the lid of a drum fails to open, no order begins', async () => {
  const { phone, top } = await scan('qr3')
  // Here the server refuses with a message of its own, which the page has to show to the user.
  await phone.control('fault', { path: `${api}/device/openDevice/drum3`, code: 500, msg: '设备离线' })
  await button(phone, '开盖').click()
  await waitForMessage(phone, '设备离线')
  expect(await top.getByText('初始重量(kg)').count()).toBe(0)
})

test('cancelling an order asks whether the lid is closed', async () => {
  const { phone, top, page } = await scan('qr3')
  await button(phone, '开盖').click()
  await top.getByText('初始重量(kg)').waitFor()
  await button(phone, '返回').click()
  await page.getByText('您确认已关盖并取消订单吗？').waitFor()
  await clickInDialog(phone, '确认')
  await button(phone, '开盖').waitFor()
  // After the confirmation, the drum counts as closed again and can be opened anew.
  await top.getByText('未开盖').first().waitFor()
})

test('the weight and price of one drum are not used for another drum that a colleague has opened meanwhile', async () => {
  const { phone, top, page, countOrders } = await scan('qr2')
  // Calls the server as a colleague, past the page, so the page has to find out about the change
  // itself.
  const act = (method: string, path: string, data = {}) =>
    phone.control<{ id: string; gmtCreate: string }>('act', { as: '王强', systemid: 'velomirask', method, path: api + path, ...data })
  const readOpenDrum = () => act('GET', '/order/getOpenTempData')
  const price = top.getByLabel('回收单价(元/吨)')
  // The id of the opened record differs with each opening, so it is read just before the removal.
  const closeDrum = async () => act('POST', `/order/removeOpenTempData/${(await readOpenDrum()).id}`)
  const before = await countOrders()
  await act('POST', '/device/openDevice/drum2')
  // The user has done nothing yet: the page itself has to notice that the colleague has opened the
  // drum.
  await top.getByRole('dialog').getByText('已开盖').waitFor()
  await closeDrum()
  await button(phone, '开盖').click()
  await button(phone, '获取重量').click()
  await waitForMessage(phone, '未检测到重量变化，请稍后重试')
  await button(phone, '获取重量').click()
  await button(phone, '手动校准').waitFor()
  await price.fill('3500')

  // From here, the page still shows the weight and price of drum2, while drum3 is the open one on
  // the server.
  await closeDrum()
  await act('POST', '/device/openDevice/drum3')
  await button(phone, '保存').click()
  await waitForMessage(phone, '开盖订单已有变化，请核对')
  await top.getByText('暂无数据').waitFor()
  // The refused attempt has to clear the price and the weight and leave the number of orders
  // unchanged; otherwise the values of drum2 could end up in an order for drum3.
  expect([await price.inputValue(), await button(phone, '手动校准').count(), await countOrders()]).toEqual(['', 0, before])

  // Reading the weight also switches to the drum that is open now.
  await closeDrum()
  await act('POST', '/device/openDevice/drum4')
  await button(phone, '获取重量').click()
  await top.getByText('YT202600103').waitFor()

  // The colleague has created the order of this drum.
  await act('POST', '/order/createOrder', {
    deviceId: 'drum4',
    openCoverTime: (await readOpenDrum()).gmtCreate,
    weight: 5,
    unitPrice: 3500,
  })
  // The page still offers to cancel an order that is already complete. It has to report that and
  // leave the step without an error dialog.
  await button(phone, '取消').click()
  await clickInDialog(phone, '确认')
  await waitForMessage(phone, '开盖订单已处理')
  await top.getByText('没有开盖的油桶').waitFor()
  await button(phone, '返回').click()
  await top.getByText('提交订单').waitFor({ state: 'detached' })
  expect(await page.getByRole('alertdialog').count()).toBe(0)
})

test('the drum page and the drum list show the current state of the lid when the user returns', async () => {
  const { phone, top, page } = await scan('qr9')
  // Locators search anew at each use, so this one can be defined before the list is visible.
  const drum = top.locator('.equipment-item', { hasText: 'YT202600108' })
  await top.getByRole('dialog').getByRole('button', { name: '详情' }).click()
  await top.getByText('油桶油量').waitFor()
  await button(phone, '开盖').click()
  await top.getByText('初始重量(kg)').waitFor()
  // The first step back leads to the drum's own page, the second to the list; both were loaded
  // before the lid was opened and have to show the new state.
  await page.goBack()
  await top.getByText('[已开盖]').waitFor()
  await page.goBack()
  await button(phone, '关闭').click()
  await drum.getByText('[已开盖]').waitFor()
  await button(phone, '已开盖订单').click()
  await top.getByText('初始重量(kg)').waitFor()
  await button(phone, '取消').click()
  await clickInDialog(phone, '确认')
  // The cancellation began in the list, so the list has to update once more.
  await drum.getByText('[未开盖]').waitFor()
})

test("the nearest drums follow the driver's location, and stay listed when the phone no longer reports it", async () => {
  const at = (latitude: number, longitude: number) => ({ latitude, longitude })
  const phone = await openPhone({ as: '李敏', geolocation: at(31.3, 120.67), permissions: ['geolocation'] })
  const { page } = phone
  const nearest = phone.top.locator('.equipment-item').first()
  const openHall = async () => {
    await openModelAndWait(phone, '废油回收', '废油回收')
    await phone.open(hallPage)
    await nearest.waitFor()
  }
  await openHall()
  const before = await nearest.innerText()
  const returnAfterTwoMinutes = async () => {
    // Moves the page's clock forward instead of waiting. Each call wraps the previous function, so
    // the shifts add up: 2 minutes after the first, 4 after the second.
    await page.evaluate(() => {
      const now = Date.now
      Date.now = () => now() + 120_000
    })
    await phone.top.getByText('搜索', { exact: true }).click()
    await phone.top.getByPlaceholder('请输入内容').waitFor()
    // The waiter starts before the return, which triggers the new request; `finished` then waits
    // for the body as well.
    const responseReceived = page.waitForResponse(/getDeviceList/)
    await page.goBack()
    await (await responseReceived).finished()
  }
  await page.context().setGeolocation(at(31.35, 120.72))
  await returnAfterTwoMinutes()
  // The response may be there before the list is redrawn, so the changed entry is polled.
  await expect.poll(() => nearest.innerText()).not.toBe(before)
  const nearestNow = await nearest.innerText()
  // Without permission, the page gets no new position, and the list has to keep its order instead
  // of becoming empty.
  await page.context().clearPermissions()
  await returnAfterTwoMinutes()
  expect(await nearest.innerText()).toBe(nearestNow)

  await phone.restart()
  await openHall()
  // After a restart, no position is known, so the drums are listed without a distance.
  expect(await nearest.getByText('km').count()).toBe(0)
})

test('a new QR code is bound to its drum and its enterprise, although the response gets lost', async () => {
  const { phone, top, page } = await scan('qr-new')
  // Picks an entry from the sheet behind a row; the sheet needs a confirmation before the form
  // takes the value.
  const choose = async (row: string, choice: string) => {
    await top.getByText(row, { exact: true }).click()
    await page.getByText(choice).click()
    await confirmSheet(phone)
  }
  await button(phone, '绑定').click()
  // The category comes first; the prompt for the waste code is awaited before a code is chosen.
  await choose('废物类别', 'HW11')
  await top.getByText('请选择废物代码').waitFor()
  await choose('废物代码', '900-272-11')
  await choose('设备ID', 'YT202600149')
  await choose('绑定企业', '嘉兴瑞丰纺织有限公司')
  await top.getByText('油桶地址', { exact: true }).click()
  await button(phone, '确定').click()
  // The distance is only a warning: the same values can be saved below.
  await waitForMessage(phone, '该企业距离油桶地址过远，请核对')
  await top.getByLabel('储油峰值(kg)').fill('300')
  await phone.control('fault', { path: 'device/deviceBind', break: 'after' })
  await button(phone, '保存').click()
  // The bound drum has to appear even though the response to saving was lost.
  await top.getByRole('heading', { name: '设备ID：YT202600149' }).waitFor()
  await top.getByText('嘉兴瑞丰纺织有限公司').waitFor()
})

test('bindingOf keeps the id of a device if the response contains no id', () => {
  // The cast allows an object with a single field; the id then has to come from the second
  // argument.
  expect(bindingOf({ oilPeakValue: 500 } as WasteOilDevice, 'drum2')).toMatchObject({ deviceId: 'drum2', oilPeakValue: 500 })
})

test('after an expired login in the waste-oil model, going back from the login page returns to the home page', async () => {
  const phone = await openPhone({ as: '苏婉清' })
  const { top, page } = phone
  await openModel(phone, '废油回收', '废油回收')
  // Makes the request for the drum list answer as if the login had expired, which leads the user
  // to the login page.
  await phone.control('fault', { path: 'getDeviceList', code: 40103 })
  await top.getByText('企业设备').click()
  await top.getByLabel('手机号').waitFor()
  await page.goBack()
  await top.getByText('应用中心').waitFor()
})

test('if a colleague has bound a QR code to another drum meanwhile, saving a corrected 储油峰值 keeps the new drum', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/equipment-bind/index', { qrCodeId: 'qr2', deviceId: 'drum2' })
  await phone.top.getByLabel('储油峰值(kg)').fill('650')
  // Runs in the user's own page and with that login, but past the form, which therefore still
  // holds the old binding.
  const callAsColleague = async <T>(path: string, body?: object) => {
    const send = async ([address, data]: string[]) => {
      const headers = { 'Content-Type': 'application/json' }
      return (await fetch(address!, data ? { method: 'POST', headers, body: data } : {})).json()
    }
    // `evaluate` passes one argument, hence the array. Without a body, `JSON.stringify` gives
    // undefined, the fallback counts as false, and `send` makes a GET request.
    return (await phone.page.evaluate(send, [`/kolt_rest${api}${path}?systemid=velomirask`, JSON.stringify(body) ?? ''])).data as T
  }
  const { address } = await callAsColleague<WasteOilDevice>('/device/getDeviceInfo/drum2')
  // The code now belongs to drum50 with a peak of 500, while the open form still shows drum2 with
  // 650.
  await callAsColleague('/device/updateDeviceBind', { address, qrCodeId: 'qr2', deviceId: 'drum50', oilPeakValue: 500 })
  await button(phone, '保存').click()
  await waitForMessage(phone, '操作成功！')
  const { deviceId, oilPeakValue } = await callAsColleague<WasteOilDevice>('/qrcode/getScanCodeDetail/qr2')
  // Only the field that the user has changed may be written: the drum is the colleague's, the peak
  // the user's.
  expect([deviceId, oilPeakValue]).toEqual(['drum50', 650])
})

test('a filter that starts at the highest oil level has no upper limit', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page } = phone
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open(hallPage)
  await button(phone, '筛选').click()
  const filter = page.getByRole('dialog', { name: '筛选' })
  await filter.getByRole('button', { name: '起始油量' }).click()
  const wheel = page.locator('.van-popup .van-picker-column').first()
  // Turns the wheel row by row, since a tap on a row moves it to the middle and brings the next
  // ones closer.
  for (const level of ['10%', '30%', '50%', '70%', '90%', '100%']) await wheel.getByText(level, { exact: true }).click()
  await page.locator('.van-popup').getByText('确定').click()
  await filter.getByRole('button', { name: '100%' }).waitFor()
  // The button for the upper limit still shows its prompt, so no limit has been filled in.
  await filter.getByRole('button', { name: '截止油量' }).waitFor()
})
