/*
 * Checks that a table row inside a form keeps or drops the right values when it is edited,
 * scanned, saved or closed while requests are under way. A test opens its own phone or terminal,
 * usually loads the same showcase record, and creates the awkward moment by holding a request
 * until the user has moved on. Holds, faults and event waits are set up before the action that
 * triggers them, or the request would slip past. Results are mostly polled, since the app reacts
 * some time after the reply.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, openRecord, openTerminal, waitForMessage, typeNumber } from './steps'

/**
 * The match must be exact, because the scan panel has fields such as `数量：` beside `数量`, and a
 * partial match would find both.
 */
const field = (phone: Phone, label: string) => phone.top.getByLabel(label, { exact: true })

/**
 * The row's own field must be visible before going back; otherwise the step back could leave the
 * form instead of the row.
 */
async function leaveRow(phone: Phone, label: string) {
  await field(phone, label).waitFor()
  await phone.page.goBack()
  await phone.top.locator('.kolt-subform').waitFor()
}

test('closing an unchanged row keeps uploads and quoted data that the form has received meanwhile', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-edit')
  await expect.poll(() => field(phone, '客户联系人').inputValue()).toBe('吴晓梅')
  const releaseUpload = await holdRequests(phone, /\/space\/\?/)
  // The wait for the file chooser starts before the click, because the event would be missed if it
  // fired first. It is awaited only after the click.
  const chooser = phone.page.waitForEvent('filechooser')
  const photos = phone.top.locator('.form-row', { has: phone.page.getByText('图片', { exact: true }) }).first()
  await photos.getByRole('button', { name: '上传图片' }).click()
  await (
    await chooser
  ).setFiles({ name: '新.svg', mimeType: 'image/svg+xml', buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>') })

  // The contact person is quoted from the customer, so this change makes the form fetch a new
  // contact while the table row is being opened.
  await field(phone, '客户（自动引用）').fill('昆山恒泰模具有限公司')
  await button(phone, '添加').click()
  await field(phone, '条码').waitFor()
  releaseUpload()
  // Gives the upload and the quote time to reach the form while the row is still open. If they
  // arrived after the row was closed, the test would pass without covering the case.
  await phone.page.waitForTimeout(500)
  await leaveRow(phone, '条码')
  expect(await field(phone, '客户（自动引用）').inputValue()).toBe('昆山恒泰模具有限公司')
  // The old contact would be back if closing the row restored the whole form to its state at
  // opening.
  expect(await field(phone, '客户联系人').inputValue()).not.toBe('吴晓梅')
  await expect.poll(() => photos.getByRole('button', { name: '删除' }).count()).toBe(3)
})

test('a table row that is closed without saving gets its previous values back, even if requests are pending', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openRecord(phone, 'showcase', 'everything-edit')
  const row = top.locator('tbody tr', { hasText: '深沟球轴承' })
  const edit = async () => {
    await row.click()
    await page.getByText('编辑行').click()
  }
  // The user's own price replaces the quoted one.
  await edit()
  await typeNumber(phone, '单价', '99')
  // The row has a quantity of 20, so 99 × 20 = 1980.00 shows that the amount follows the new price
  // before the row is saved.
  await top.getByText('1980.00').waitFor()
  await button(phone, '保存').click()
  await row.getByText('99.00').waitFor()

  await edit()
  // The next calculation fails before it reaches the server, so the quantity 7 leaves a warning
  // that dependent values may be out of date.
  await phone.control('fault', { path: '/excuter', command: 'pageCalculate', break: 'before' })
  await typeNumber(phone, '数量', '7')
  await top.getByText('可能没有随「数量」更新').waitFor()
  // Only one quote request is held. It is still open when the row is closed, and its reply comes
  // after the row's values have been put back.
  const release = await holdRequests(phone, '**/excuter*', { word: 'autoQuote', times: 1 })
  const requestSent = page.waitForRequest((request) => request.postData()?.includes('autoQuote') ?? false)
  await field(phone, '条码').fill('6921500300114')
  // Leaving the field is what sends the quote request, so the wait for it had to be set up
  // earlier.
  await field(phone, '条码').blur()
  await requestSent
  await page.goBack()
  await page.getByRole('alertdialog').getByRole('button', { name: '离开' }).click()
  await row.waitFor()
  // The warning belongs to the discarded quantity, so it has to disappear together with it.
  expect(await top.getByText(/没有.*更新/).count()).toBe(0)
  // The late quote now arrives for a row that is no longer open and must not write the other
  // article into it.
  release()
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  // Loads the record again, so that the check sees what was stored and not just what the table
  // displayed.
  await openRecord(phone, 'showcase', 'everything-edit')
  await row.waitFor()
  // `innerText` separates table cells with tabs. The saved price 99.00 has survived, while the
  // quantity is 20 again instead of 7, with the matching amount.
  expect((await row.innerText()).split('\t')).toEqual(expect.arrayContaining(['元99.00', '20', '元1980.00']))
})

test('saving a table row waits for the quote that the last changed field has triggered', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '添加').click()
  await field(phone, '条码').fill('6921500300114')
  // The click follows the barcode at once, with no wait for the quote. The article name expected
  // below is never typed, so it can only be there if saving waited for the quote.
  await button(phone, '保存').click()
  await phone.top.locator('.kolt-subform').getByText('三相异步电动机').waitFor()
})

test('a location that a form has found while a table row was open stays after the row is closed', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] })
  // The hold has to be in place before the form opens, because the form starts to look up its
  // location by itself.
  const release = await holdRequests(phone, '**/geocode/regeo*')
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'delivery-create' })
  await phone.top.getByText('正在定位').waitFor()
  await button(phone, '添加').click()
  await field(phone, '收货单位').waitFor()
  // Makes sure that the address arrives while the row is still open, which is the case under test.
  const responseReceived = phone.page.waitForResponse('**/geocode/regeo*')
  release()
  await responseReceived
  await leaveRow(phone, '收货单位')
  // If closing the row brought back the form's earlier state, the locating message would return
  // and stay, as no further reply is due.
  await expect.poll(() => phone.top.getByText('正在定位').count()).toBe(0)
})

test('a location found automatically does not count as user input, and the form closes without a confirmation', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] })
  const release = await holdRequests(phone, '**/geocode/regeo*')
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'delivery-create' })
  await phone.top.getByText('正在定位').waitFor()
  await phone.top.getByRole('heading', { name: '配送点' }).click()
  release()
  await expect.poll(() => phone.top.getByText('正在定位').count()).toBe(0)
  await phone.page.goBack()
  // A confirmation would keep the form on the screen, and the count would never reach 0.
  await expect.poll(() => phone.page.locator('.form-page').count()).toBe(0)
})

test('the last scanned code counts even if the user closes the scan panel at once', async () => {
  const { phone, top, page, scan } = await openTerminal('李敏')
  await openRecord(phone, 'showcase', 'everything-edit')
  const row = top.locator('tbody tr', { hasText: '同步带' })
  // The seventh cell of a row contains its quantity.
  const count = async () => (await row.getByRole('cell').allInnerTexts())[6]
  await row.waitFor()
  const before = Number(await count())
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  // Keeps the scan unfinished while the panel is closed. The code belongs to the second row, and
  // the panel is showing the first.
  const release = await holdRequests(phone, '**/pda/checkFieldFormula*')
  await scan('6921500300156')
  // Closes the panel before the reply is released, so the count has to reach the table without the
  // panel.
  await page.goBack()
  release()
  await row.waitFor()
  await expect.poll(count).toBe(String(before + 1))
})

test('a code counts once if the scanner sends Enter twice', async () => {
  const { phone, top, scan } = await openTerminal('李敏')
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  const count = () => field(phone, '数量：').inputValue()
  const more = String(Number(await count()) + 1)
  const input = top.getByPlaceholder('点击此处，开始扫描')
  // Uses the code of the row on display, so a correct scan raises this row's count by one and does
  // not change the row.
  await input.fill(await field(phone, '条码：').inputValue())
  // At once, even on a busy machine.
  await input.evaluate((it) => {
    // Both events are dispatched in one synchronous loop, so the page can't finish handling the
    // first code before the second Enter arrives.
    for (const _ of [1, 2]) it.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))
  })
  await expect.poll(count).toBe(more)
  // Codes are handled one after the other.
  await scan('1234')
  await waitForMessage(phone, '1234没有录入：列表中没有该数据')
  // The poll above would also pass if a second count were still on its way. The message for `1234`
  // comes after the earlier codes are done, so the count is final here.
  expect(await count()).toBe(more)
})

test('a code that is typed while a previous scan moves the panel to another row is counted in its own row', async () => {
  const { phone, page, top, scan } = await openTerminal('李敏')
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  const [code, count] = [field(phone, '条码：'), field(phone, '数量：')]
  const [first, before] = [await code.inputValue(), Number(await count.inputValue())]
  // The scan of the second row's code can't finish now, which leaves time to go back and start
  // typing.
  const release = await holdRequests(phone, '**/pda/**')
  await scan('6921500300156')
  await page.getByRole('status').getByText('努力加载中').waitFor()
  // The user goes back to the previous row.
  await button(phone, '上一行').click()
  await code.tap()
  // The code is split in two: six characters are typed before the held scan moves the panel, and
  // the rest afterwards. The typed text has to survive the move.
  await page.keyboard.type(first.slice(0, 6))
  release()
  await top.getByText('明细表 2/2').waitFor()
  await page.keyboard.type(first.slice(6))
  // Although the code is complete now, the panel must not announce a move to the previous row
  // until Enter is pressed.
  expect(await page.getByText('正在显示上一条数据').count()).toBe(0)
  await page.keyboard.press('Enter')
  await top.getByText('明细表 1/2').waitFor()
  // The count goes up in the first row, whose code was typed, and not in the second row, which was
  // on display at Enter.
  await expect.poll(async () => [await code.inputValue(), await count.inputValue()]).toEqual([first, String(before + 1)])
})

test('each scan of an article counts, even while its data is loading, and a typed count stays with its code', async () => {
  const { phone, page, top, scan } = await openTerminal('李敏')
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  const [code, count] = [field(phone, '条码：'), field(phone, '数量：')]
  const first = await code.inputValue()
  const expectRow = (text: string, number: string) =>
    expect.poll(async () => [await code.inputValue(), await count.inputValue()]).toEqual([text, number])

  // With this switch on, a code that no row has is added as a new row instead of being refused.
  await top.getByRole('switch', { name: '追加' }).click()
  const release = await holdRequests(phone, '**/excuter*', { word: 'autoQuote' })
  const requestSent = page.waitForRequest((request) => request.postData()?.includes('autoQuote') ?? false)
  await scan('6921500300114')
  // The second scan comes only after the quote request has gone out, so it falls into the time
  // when the article's data is loading.
  await requestSent
  await scan('6921500300114')
  await expectRow('6921500300114', '2')
  release()
  // A digit in the price shows that the quote has arrived. Only then does the next check prove
  // that the quote hasn't reset the count of 2.
  await expect.poll(() => field(phone, '单价').innerText()).toMatch(/\d/)
  expect(await field(phone, '数量').innerText()).toBe('2')

  await count.click()
  await page.keyboard.type('9')
  await scan(first)
  await top.getByText('明细表 1/3').waitFor()
  // The code is filled in without Enter, and the count follows directly. The 12 must go to the row
  // of this code, the third, although the first was on display.
  await code.fill('6921500300114')
  await count.click()
  await page.keyboard.type('12')
  await button(phone, '上一行').click()
  // The previous row being 2 of 3 shows that the panel was on row 3 while 12 was typed.
  await top.getByText('明细表 2/3').waitFor()
  await button(phone, '完成').click()
  await expect.poll(() => top.locator('tbody tr').last().getByRole('cell').nth(6).innerText()).toBe('12')
})

test('a scanned code does not open another table row until the picture in the current row is uploaded', async () => {
  const { phone, top, scan } = await openTerminal('李敏')
  await openRecord(phone, 'showcase', 'everything-edit')
  const codes = top.locator('tbody tr td:nth-child(3)')
  await codes.nth(1).waitFor()
  const [ownCode, otherCode] = await codes.allInnerTexts()
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  const row = top.locator('.kolt-subform')
  const before = await field(phone, '数量：').inputValue()

  // This fault hits the upload once the hold below lets it through, so the picture first hangs and
  // then fails.
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  const releaseUpload = await holdRequests(phone, /\/space\/\?/)
  const chooser = phone.page.waitForEvent('filechooser')
  await row.getByRole('button', { name: '上传图片' }).click()
  await (
    await chooser
  ).setFiles({ name: '新.svg', mimeType: 'image/svg+xml', buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>') })
  await row.getByRole('progressbar').waitFor()
  await scan(otherCode!)
  // While the upload is running, the code is refused with a request to scan again later. It isn't
  // queued.
  await waitForMessage(phone, `${otherCode}没有录入：上传中，请稍后重新扫描`)
  releaseUpload()
  const retry = row.getByRole('button', { name: '点击重试' })
  await retry.waitFor()

  await scan(otherCode!)
  await waitForMessage(phone, '有文件没有上传成功，请重试或删除')
  // Neither refused scan may change the current row: its own code and its count are as they were
  // before.
  expect([await field(phone, '条码：').inputValue(), await field(phone, '数量：').inputValue()]).toEqual([ownCode, before])
  // The panel must stay open here while a file has failed, since the retry button in it is used
  // next.
  await button(phone, '完成').click()

  // The fault was used up by the first attempt, so the retry succeeds.
  await retry.click()
  await retry.waitFor({ state: 'detached' })
  await row.getByRole('progressbar').waitFor({ state: 'detached' })
  // Counted only after the progress bar has gone, so the new picture is included. The same number
  // must be there after leaving the row and coming back.
  const pictures = await row.getByRole('button', { name: '删除' }).count()
  await scan(otherCode!)
  await top.getByText('明细表 2/2').waitFor()
  await button(phone, '上一行').click()
  await top.getByText('明细表 1/2').waitFor()
  await expect.poll(() => row.getByRole('button', { name: '删除' }).count()).toBe(pictures)
})

test("a new row that can't be edited later is removed if it is closed without saving", async () => {
  const phone = await openPhone({ as: '李敏' })
  // Changes the form's settings on their way to the page: the `subform` keys are taken out of the
  // editable ones, and the rest passes through. `config` is JSON text inside the JSON body, so it
  // is parsed and written back separately. The route must be set before the form is opened.
  await phone.page.route(/functions\/everything-edit\/info/, async (route) => {
    const originalResponse = await route.fetch()
    const body = await originalResponse.json()
    const config = JSON.parse(body.data.config)
    const editable = config.editable.split(',').filter((key: string) => !key.startsWith('subform'))
    body.data.config = JSON.stringify({ ...config, editable: editable.join() })
    await route.fulfill({ response: originalResponse, json: body })
  })
  await openRecord(phone, 'showcase', 'everything-edit')
  await phone.top.locator('tbody tr').nth(1).waitFor()
  await button(phone, '添加').click()
  await phone.top.locator('.subform-page').getByText('保存', { exact: true }).waitFor()
  await phone.page.goBack()
  // The two rows of the record remain, and the unsaved third is gone.
  await expect.poll(() => phone.top.locator('tbody tr').count()).toBe(2)
})

test('a selected card stays selected when another field changes the offered cards', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
  await button(phone, '关闭').click()
  const goods = phone.top.locator('.form-row', { hasText: '商品（图文引用）' })
  await goods.getByText('600×400×280 蓝色').click()
  await expect.poll(() => goods.locator('.form-row-body').innerText()).toContain('周转箱')
  await field(phone, '下拉单选').click()
  await phone.top.getByRole('option', { name: '红色' }).click()
  await button(phone, '确认').click()
  await button(phone, '下拉单选 红色').waitFor()
  // A poll would pass at once, since the card is selected already. The fixed pause gives a late
  // update of the offered cards time to remove it.
  await phone.page.waitForTimeout(1500)
  expect(await goods.locator('.form-row-body').innerText()).toContain('周转箱')
})

test('quoted data of a row can be copied to other rows only after the row was saved', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openRecord(phone, 'showcase', 'everything-edit')
  const goods = top.locator('tbody tr td:nth-child(4)')
  const quoteGoods = async () => {
    await goods.first().click()
    await page.getByText('编辑行', { exact: true }).click()
    const goodsField = top.locator('.form-row', { hasText: '商品' }).first()
    await goodsField.getByRole('button', { name: '引用数据' }).click()
    await top.locator('tr', { hasText: '周转箱' }).getByRole('checkbox').click()
    await button(phone, '确定').click()
    await goodsField.getByText('周转箱').waitFor()
  }
  const reuseRow = async () => {
    await goods.first().click()
    await page.getByText('复用', { exact: true }).click()
  }
  await quoteGoods()
  await page.goBack()
  await page.getByRole('alertdialog').getByRole('button', { name: '离开' }).click()
  await reuseRow()
  // The quote went with the discarded edit, so copying is refused, and both rows keep their goods.
  await waitForMessage(phone, '该字段已绑定引用功能，请先引用后再使用复用操作')
  expect(await goods.allInnerTexts()).toEqual(['深沟球轴承', '同步带'])

  await quoteGoods()
  await button(phone, '保存').click()
  await reuseRow()
  // The same steps with a save instead of leaving make the quote part of the row, and copying puts
  // it into the other row too.
  await expect.poll(() => goods.allInnerTexts()).toEqual(['周转箱', '周转箱'])
})
