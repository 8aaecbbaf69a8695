/*
 * Drives the picking pages in a browser and checks what the user sees when hours are offered,
 * booked or past, and when a document is viewed. A test opens its own phone and acts through the
 * visible Chinese labels, so a change of wording in the app breaks the steps. Trouble is arranged
 * from outside the app, with faults, held requests, aborted routes and a shifted clock. Counts and
 * attributes are read at once, so a wait that proves the screen is ready comes before them.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, selectOption, confirmSheet, holdRequests, openModelAndWait, offerHours, pause, waitForMessage, sheet } from './steps'

test('a picker reopens at the selected value', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await phone.open('/pages/trading/picking/picking-init', {}, { orderId: 'WW1', address: '苏州市星湖街 468 号' })
  await top.getByText('联系人', { exact: true }).click()
  await sheet(phone).getByText('王强').click()
  // The first pass confirms the sheet in which 王强 was just tapped. The second opens it again and
  // confirms without choosing, so a picker that started at another entry would replace 王强.
  for (const isReopened of [false, true]) {
    if (isReopened) await top.getByText('联系人', { exact: true }).click()
    await pause(phone)
    await confirmSheet(phone)
    await top.getByText('王强', { exact: true }).waitFor()
  }
})

test('no more hours can be added to a day whose hours are all offered', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/trading/picking/picking-init', {}, { orderId: 'WW1', address: '苏州市星湖街 468 号' })
  await top.getByText('领料日期', { exact: true }).click()
  const days = page.locator('.van-calendar__day:not(.van-calendar__day--disabled)')
  await days.nth(1).click()
  await days.nth(2).click()
  await page.locator('.van-calendar__confirm').click()
  await top.getByText('未设置').click()
  await button(phone, '增加时间区间').waitFor()
  await top.getByText('请选择').click()
  // The event goes straight to the element, without the scrolling and hit checks of a normal
  // `click`, so an entry outside the visible part of the list can be chosen too.
  await sheet(phone).getByLabel('结束时间').getByText('24:00').dispatchEvent('click')
  await confirmSheet(phone)
  await top.getByText('00:00-24:00').waitFor()
  // The first interval already covers 00:00 to 24:00. Another one can still be added, but tapping
  // its hours must give the message and open no sheet.
  await button(phone, '增加时间区间').click()
  await top.getByText('请选择').click()
  await waitForMessage(phone, '这一天的时间已全部设置')
  expect(await sheet(phone).count()).toBe(0)
})

test('hours that have passed cannot be offered', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/trading/picking/picking-init', {}, { orderId: 'WW1', address: '苏州市星湖街 468 号' })
  await offerHours(phone, 0, 0)
  await selectOption(phone, '请选择')
  await button(phone, '确认').click()
  await waitForMessage(phone, '所选的领料时间已过，请重新设置')
})

test('the customer can offer new days after the first offered days have passed without a booking', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/trading/order/index')
  await top.locator('.list-item').first().waitFor()
  await top.getByRole('tab', { name: '待领料' }).click()
  await top.locator('.kolt-paging [aria-busy=false]').waitFor()
  await top.locator('.list-item').nth(3).click()
  const orderId = (await button(phone, '复制订单号').textContent())!.trim()
  const day = '2020-01-06'
  const hours = [{ resStartPickingTime: '08:00', resEndPickingTime: '12:00' }]
  const pastOffer = {
    orderId,
    address: '苏州市旧库房',
    contactsName: '王强',
    resStartPickingDate: day,
    resEndPickingDate: day,
    resPickingDate: [{ resPickingDate: day, pickingTimeList: hours }],
  }
  // Posts the offer from inside the page, past the form, because the form refuses hours that have
  // passed. The response isn't checked here; the wait for the old address shows that the offer was
  // stored.
  await page.evaluate((body) => {
    const path = '/kolt_rest/v2/digital/mall/outsource/schedule/picking/initiate?systemid=velomirask'
    return fetch(path, { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) })
  }, pastOffer)
  // As a string, the `import()` is left to the browser, which takes the module from the app's own
  // server. The event then makes the open order show the offer that was posted behind its back.
  await page.evaluate(`import('/src/shell/events.ts').then(({ bus }) => bus.emit('refreshTradeDetail'))`)
  await top.getByText(pastOffer.address).waitFor()

  await button(phone, '发起领料').click()
  await offerHours(phone)
  await selectOption(phone, '请选择')
  await button(phone, '确认').click()
  await waitForMessage(phone, '提交成功')
  await button(phone, '发起领料').waitFor({ state: 'detached' })
  expect(await phone.control('tradeStep', { id: orderId })).toMatchObject({ did: '预约领料' })
})

test('a selected picking hour stays selected after a refusal, until the hour has passed', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openModelAndWait(phone, '加工企业')
  await phone.open('/pages/trading/order/index')
  await top.locator('.list-item').first().waitFor()
  await top.getByRole('tab', { name: '待领料' }).click()
  await top.locator('.kolt-paging [aria-busy=false]').waitFor()
  await top.locator('.list-item').last().click()
  const path = '/v2/digital/mall/outsource/schedule/picking/schedule'
  // With two path parts added, the fault hits the reading of the schedule. The later fault on the
  // bare `path` hits the booking itself, after an hour was selected.
  await phone.control('fault', { path: `${path}/{0}/{1}`, code: 500, msg: '排期服务忙' })
  await button(phone, '预约领料').click()
  await waitForMessage(phone, '排期服务忙')

  const release = await holdRequests(phone, /picking\/schedule\/c-/)
  await top.getByText('领料预约时间').click()
  await waitForMessage(phone, '加载中')
  release()
  await page.getByRole('button', { name: /空闲/ }).nth(2).click()
  await page.getByRole('dialog').getByText('确定').click()
  await top.getByText('领料人', { exact: true }).click()
  await confirmSheet(phone)
  await phone.control('fault', { path, code: 500, msg: '预约服务忙' })
  await button(phone, '确定').click()
  await waitForMessage(phone, '预约服务忙')
  await top.getByText('领料预约时间').click()
  await page.locator('.hours [aria-pressed=true]').waitFor()
  await page.getByRole('dialog').getByText('确定').click()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  // From now on the app can't read the platform's time.
  await page.route('**/kolt_rest/**', (call) => call.abort())
  // The clock is replaced in the browser alone, so the server's time stays behind. `fastForward`
  // then jumps forty hours, which puts the selected hour in the past.
  await page.clock.install()
  await page.clock.fastForward('40:00:00')
  await button(phone, '确定').click()
  await top.getByText('所选的预约时间已过，请重新选择').waitFor()
  await top.getByText('领料预约时间').click()
  await page.locator('.hours').waitFor()
  expect(await page.locator('.hours [aria-pressed=true]').count()).toBe(0)
})

test('the picture of a picking list can be dragged, but not off the screen', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/trading/picking/picking-bill', {}, { voucher: [], defaultArguments: true })
  const paper = top.locator('.papers img')
  await paper.waitFor()
  // One drag of 700 pixels could leave the top edge above 800 if the picture starts near the top.
  // Two make 1400, which would carry an unrestricted picture past that mark.
  for (let i = 0; i < 2; i++) {
    await page.mouse.move(200, 100)
    await page.mouse.down()
    await page.mouse.move(200, 800)
    await page.mouse.up()
  }
  expect((await paper.boundingBox())!.y).toBeLessThan(800)
})

test('a document can be downloaded only after it has loaded', async () => {
  const phone = await openPhone({ as: '李敏' })
  const release = await holdRequests(phone, /space\/agreement/)
  await phone.open('/pages/trading/picking/picking-bill', {}, { voucher: ['agreement'] })
  const download = button(phone, '下载')
  await download.waitFor()
  expect(await download.getAttribute('aria-busy')).toBe('true')
  release()
  await button(phone, '打开文件').waitFor()
  expect(await download.getAttribute('aria-busy')).toBeNull()
})
