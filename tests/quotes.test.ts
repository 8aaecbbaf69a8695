/*
 * These tests check how a form is filled with data quoted from other records. The first ones call
 * the helpers for columns, cards and chosen entries directly, on small rows built from shared
 * fixtures. The others drive a phone page in a browser: they open a form, select rows or cards,
 * and poll until the form shows the result. Many make the server fail by setting a fault through
 * `phone.control`, which must happen before the step that sends the request. In the same way, a
 * wait for a request or response is created before the action that causes it and awaited
 * afterwards, or a quick answer would be missed.
 */
import { expect, test } from 'vitest'
import type { FormElementDefinition } from '../src/components/kolt-form/types'
import type { QuoteRow, QuoteSource } from '../src/http/groups/form'
import { chosenEntries, toSourceRow } from '../src/components/quote/entries'
import { columnsByKey, toTile } from '../src/components/quote/tiles'
import { columnsOfSource } from '../src/pages/enterprise/form-quote/source-columns'
import { cellText, type TableColumn } from '../src/static/mixins/table'
import { readSavedInput } from './native-phone'
import { openPhone } from './phone'
import { button, holdRequests, openRecord, waitForMessage, waitForMessageGone, typeNumber } from './steps'

/**
 * The element type is the unique name without its trailing digits: `cell_phone_number1` becomes
 * `cell_phone_number`, while `id` and `row_no` stay as they are. `config` is spread last, so it
 * can replace the default title.
 */
const element = (uniqueName: string, config: object = {}): FormElementDefinition => ({
  uniqueName,
  elementName: uniqueName.replace(/\d+$/, ''),
  showName: uniqueName,
  elementConfigJson: JSON.stringify({ title: uniqueName, ...config }),
})
/**
 * Builds a row in flat form, where the fields of the nested row carry the prefix `subform1.`.
 * Spread together with `order`, it gives one row holding both the record and one of its lines.
 */
const orderLine = (id: string, count: number): QuoteRow => ({
  'subform1.id': { sv: id, rv: id },
  'subform1.number1': { sv: count, rv: count },
  'subform1.number2': { sv: 1, rv: 1 },
})
/**
 * `sv` and `rv` differ on purpose in `inputbox1`: an expected text of 甲 proves that the helpers
 * display `rv`, not `sv`.
 */
const order = { id: { sv: 'r1', rv: 'r1' }, inputbox1: { sv: 'A', rv: '甲' } }
const [first, second] = [orderLine('l1', 5), orderLine('l2', 7)]
/**
 * Flat rows in mode 2 and a whole record with nested rows in mode 3 must both produce these
 * entries, one for each line, with the id of the record repeated.
 */
const bothLines = [
  { id: 'r1', 'subform1.id': 'l1' },
  { id: 'r1', 'subform1.id': 'l2' },
]

/**
 * The fields of the nested table are a JSON string inside the config, which `element` stringifies
 * once more, so a reader has to parse twice. `id` and `row_no` are included to show that they get
 * no column of their own.
 */
const formContent = JSON.stringify({ formElements: ['id', 'row_no', 'number1', 'number2'].map((name) => element(name)) })
/**
 * `sortElement` names two fields in an order that differs from the definition. The expected
 * columns begin with these two in that order, and the remaining `number1` follows. `segment_line1`
 * and `video_play1` are there because they must not become columns.
 */
const sourceOf = (selectMode: number): QuoteSource => ({
  selectMode,
  secondFilter: [],
  formDefinition: {
    uniqueName: '',
    showName: '',
    formElements: [
      element('id'),
      element('subform1', { formContent }),
      ...['inputbox1', 'segment_line1', 'video_play1'].map((name) => element(name)),
    ],
  },
  sortElement: ['subform1.number2', 'inputbox1'],
})

// Each case gives the select mode, the raw rows, the expected `uniId` of each row and the expected
// entries. A flat row is identified by its line id, a nested record by its own id. If a flat row
// has a null line id, as in the last case, `uniId` falls back to the record id, but the entry
// keeps the null; a mode 3 record without rows yields an entry with just `id`.
test.each([
  [
    'single rows',
    2,
    [
      { ...order, ...first },
      { ...order, ...second },
    ],
    ['l1', 'l2'],
    bothLines,
  ],
  ['a record with its rows', 3, [{ ...order, subform1: { sv: null, rv: [first, second] } }], ['r1'], bothLines],
  ['a record without rows', 3, [{ ...order, subform1: { sv: null, rv: [] } }], ['r1'], [{ id: 'r1' }]],
  [
    'records without rows in a list of rows',
    2,
    ['r1', 'r2'].map((id) => ({ ...order, id: { sv: id, rv: id }, 'subform1.id': { sv: null, rv: null } })),
    ['r1', 'r2'],
    ['r1', 'r2'].map((id) => ({ id, 'subform1.id': null })),
  ],
])('chosenEntries returns the ids of %s', (_, selectMode, rows, ids, entries) => {
  // The map stands for the current selection and has the single key `l2`. A row is checked if its
  // `uniId` is a key there, so one row is checked in the first case and none in the others.
  const sourceRows = rows.map((row) => toSourceRow(row, new Map([['l2', row]])))
  expect(sourceRows.map(({ uniId }) => uniId)).toEqual(ids)
  expect(sourceRows.filter(({ checked }) => checked).map(({ uniId }) => uniId)).toEqual(ids.filter((id) => id === 'l2'))
  // The rows are passed twice, yet each entry is expected once: duplicates in the selection must
  // not be quoted twice.
  expect(chosenEntries([...sourceRows, ...sourceRows], { selectMode })).toEqual(entries)
})

test('columnsOfSource returns a separate column for each field of the rows, or one column with all rows of a record', () => {
  const row = toSourceRow({ ...order, ...first }, new Map())
  const texts = (columns: TableColumn[]) => columns.map((column) => [column.title, cellText(row, column)])
  expect(texts(columnsOfSource(sourceOf(2)))).toEqual([
    ['subform1-number2', '1'],
    ['inputbox1', '甲'],
    ['subform1-number1', '5'],
  ])
  const [name, details] = columnsOfSource(sourceOf(3))
  expect(texts([name!, details!])).toEqual([
    ['inputbox1', '甲'],
    ['subform1', '详情'],
  ])
  // Inside the details the titles lose the `subform1-` prefix, but `number2` still comes before
  // `number1`, so `sortElement` also orders the nested columns.
  expect(texts(details!.lines as TableColumn[])).toEqual([
    ['number2', '1'],
    ['number1', '5'],
  ])
})

test('toTile fills a card with the configured fields, and formats each value by the type of its field', () => {
  const names = ['picture_upload1', 'inputbox1', 'map_pickup1', 'number1', 'cell_phone_number1', 'checkbox1']
  const rating = { range_star_data: true }
  const formElements = names.map((name) => element(name, name === 'number1' ? rating : {}))
  // The keys of the column map start with the unique name of the form, here `f`. A plain field is
  // `f.number1`, a field of the nested table is `f[]subform1[]subform1.number1`.
  const columns = columnsByKey({
    formDefinition: { uniqueName: 'f', showName: '', formElements: [...formElements, element('subform1', { formContent })] },
  })
  // The distance is in metres and ends up in `ext`, apart from the place name in `txt`: 1234 is
  // shown as 1.23km.
  const mapPlace = { sv: { lat: 1, lng: 2, distance: 1234 }, rv: '星湖街' }
  const values: QuoteRow = {
    ...order,
    ...first,
    picture_upload1: { sv: 'p1,p2', rv: 'a.jpg,b.jpg' },
    map_pickup1: mapPlace,
    checkbox1: { sv: '1,2', rv: '常备,进口' },
  }
  // Card slots are numbered from 1, so the first argument becomes `keyMap[1]`. As the assertions
  // show, slots 1 to 6 are image, title, content, score, phone and category. The category slot
  // takes a list of fields.
  const tileOf = (...parts: (string | string[])[]) => {
    const keyMap = Object.fromEntries(parts.map((value, i) => [i + 1, { value }]))
    return toTile(toSourceRow(values, new Map()), { mode: 'quote-mode-one', keyMap }, columns)
  }
  const tile = tileOf('f.picture_upload1', 'f.checkbox1', 'f.map_pickup1', 'f.number1', 'f[]subform1[]subform1.number1', [
    'f.checkbox1',
    'f.inputbox1',
  ])
  // The field stores two ids, `p1,p2`, and the card shows the picture of the first.
  expect(tile.imgsrc).toContain('/space/p1?')
  // The score is empty because `values` has `subform1.number1` but no plain `number1`. The phone
  // slot points to the nested field and therefore shows 5.
  expect([tile.title, tile.content, tile.score, tile.phone].map(({ txt, ext }) => [txt, ext])).toEqual([
    ['常备、进口', undefined],
    ['星湖街', '1.23km'],
    ['', undefined],
    ['5', undefined],
  ])
  // The config of the field reaches the card even though the value is missing.
  expect(tile.score.elementConfig).toMatchObject(rating)
  // The same checkbox value that is joined with 、 in the title is split into separate labels here,
  // followed by the value of the second field.
  expect(tile.category).toEqual(['常备', '进口', '甲'])
  // Slots that are empty or not configured give empty texts and an empty list, not undefined.
  expect(tileOf('', 'f.inputbox1')).toMatchObject({ imgsrc: '', title: { txt: '甲' }, phone: { txt: '' }, category: [] })
})

test('a new purchase request is filled with goods selected from the stock', async () => {
  const phone = await openPhone({ as: '李敏' })
  const checkboxOf = (name: string) => phone.top.locator('tr', { hasText: name }).getByRole('checkbox')
  // This path picks out one source, the stock. It serves both for the faults and, between
  // wildcards, for the request that is held back.
  const excuter = '/bizs/run_purchase/functions/purchase-quote11/excuter'
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  await phone.top.getByLabel('申请事由').fill('仓库补货')
  await button(phone, '添加').click()

  const product = phone.top.locator('.form-row', { hasText: '商品名称' })
  // The fault hits the conversion after 确定, not the loading of the list. It is used up by one
  // call: the second 确定 further down succeeds without any reset.
  await phone.control('fault', { path: excuter, command: 'convert', code: 500, msg: '正在盘点' })
  await product.getByRole('button', { name: '引用数据' }).click()
  await checkboxOf('周转箱').click()
  await button(phone, '确定').click()
  await waitForMessage(phone, '库存：正在盘点')
  await product.getByText('请选择商品').click()

  // The selection survives paging and searches; a page that fails to load leaves the old one.
  await phone.top.locator('tbody').getByText('周转箱').click()
  // The second page fails to load, so the first page has to stay on screen, which the wait for 周转箱
  // confirms.
  await phone.control('fault', { path: excuter, command: 'manualQuote', code: 500, msg: '请稍候再试' })
  await phone.top.getByText('下一页').click()
  await waitForMessage(phone, '请稍候再试')
  await checkboxOf('周转箱').waitFor()

  // A search that overtakes a pending page starts with the first page.
  const search = phone.top.getByLabel('搜索', { exact: true })
  // With `times: 1` just the page request is held, and the search that follows goes through.
  // Releasing it after the search result has appeared makes the older response arrive last.
  // Clearing the search must then show 周转箱, which is on the first page.
  const release = await holdRequests(phone, `**${excuter}*`, { word: 'manualQuote', times: 1 })
  await phone.top.getByText('下一页').click()
  await search.fill('工业风扇')
  await checkboxOf('工业风扇').waitFor()
  release()
  await search.fill('')
  await checkboxOf('周转箱').waitFor()

  await phone.top.getByText('下一页').click()
  await checkboxOf('深沟球轴承').waitFor()
  await search.fill('工业风扇')
  await expect.poll(() => phone.top.locator('tbody tr').count()).toBe(1)
  await checkboxOf('工业风扇').click()
  await phone.top.getByText('已选择').click()
  // The two rows are 周转箱, selected by a tap on its text, and 工业风扇, found by the search. `:visible`
  // restricts the count to the table on show.
  await expect.poll(() => phone.top.locator('tbody:visible tr').count()).toBe(2)
  const chosen = phone.top.locator('tbody:visible tr', { hasText: '工业风扇' }).getByRole('checkbox')
  // The first click unticks the row and the second ticks it again, so the count goes from 2 to 1
  // and back. The unticked row must therefore stay in this list, or the second click would have no
  // target.
  for (const count of ['1', '2']) {
    await chosen.click()
    await phone.top.getByRole('button', { name: `已选择： ${count}` }).waitFor()
  }
  await button(phone, '确定').click()

  // The first one fills the open row, the other one a new row.
  await phone.top.getByText('周转箱').waitFor()
  // The amount is calculated after the number is typed. Waiting for it ensures that the row is
  // saved with the finished result.
  await typeNumber(phone, '数量', '300')
  await phone.top.getByText('11700.00').waitFor()
  await button(phone, '保存').click()
  await phone.top.getByText('工业风扇').waitFor()
  await expect.poll(() => phone.top.locator('tbody tr').count()).toBe(2)

  // The slider can also be operated from the keyboard: Enter on the focused input submits, with no
  // drag.
  await phone.top.getByLabel('滑动提交').focus()
  await phone.page.keyboard.press('Enter')
  await phone.page.getByText('将由总经理审批').waitFor()
  await phone.page.getByRole('button', { name: '继续' }).click()
  await phone.page.getByText('采购申请已提交').waitFor()
})

test('a form is submitted by sliding the handle to the end, not by a tap', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  // Until the slider is enabled, the checks below that nothing gets submitted would pass without
  // proving anything.
  await expect.poll(() => top.getByLabel('滑动提交').isEnabled()).toBe(true)
  const { x, y, width, height } = (await top.locator('.slide-button').boundingBox())!
  // Start and end lie half the height inside the edges. For a slider at x = 10 that is 300 wide
  // and 40 high, a drag runs from 30 to 290.
  const [start, end, middle] = [x + height / 2, x + width - height / 2, y + height / 2]
  const slide = async (from: number) => {
    await page.mouse.move(from, middle)
    await page.mouse.down()
    await page.mouse.move(end, middle, { steps: 4 })
    await page.mouse.up()
  }
  await page.touchscreen.tap(end, middle)
  await slide(x + width / 2)
  // The form is empty, so an attempt to submit it shows this message. The test uses it as the sign
  // that a submission was triggered.
  const validationMessage = top.getByText('请输入内容', { exact: true })
  // The absence of a message can't be polled for, so the test gives it a fixed time to appear
  // before checking.
  await page.waitForTimeout(300)
  expect(await validationMessage.isVisible()).toBe(false)
  // The phone cancels the touch, for example when a call comes in.
  const devTools = await page.context().newCDPSession(page)
  // Playwright's touchscreen can tap but not cancel a touch, so the events go through the DevTools
  // protocol. That protocol expects an empty list of points for `touchCancel`, which is what the
  // call without points sends.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchCancel', ...touchPoints: { x: number; y: number }[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: start, y: middle })
  await touch('touchMove', { x: end, y: middle })
  await touch('touchCancel')
  await expect.poll(() => top.locator('.slide-button input').inputValue()).toBe('0')
  expect(await validationMessage.isVisible()).toBe(false)
  await slide(start)
  await validationMessage.waitFor()
})

test('a purchase request can be filled from an earlier request, including the goods', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  await phone.top.locator('.form-row', { hasText: '参考申请单' }).getByRole('button', { name: '引用数据' }).click()

  const rows = phone.top.locator('tbody tr')
  // `rows` is a lazy locator, looked up again at each use. The same variable therefore covers the
  // source list, then the details and finally the rows of the form, where the goods are in the
  // third column instead of the first.
  const readCodes = async () => (await rows.locator('td:nth-child(4)').allTextContents()).map((text) => text.trim())
  const header = phone.top.getByRole('columnheader', { name: '申请单号' })
  await rows.first().waitFor()
  const newestFirst = await readCodes()
  const responseReceived = phone.page.waitForResponse((response) => Boolean(response.request().postData()?.includes('manualQuote')))
  await header.click()
  await responseReceived
  // After a failed sort, no row of the old order can be selected.
  await phone.control('fault', { path: 'excuter', command: 'manualQuote', break: 'before' })
  await header.click()
  const retryButton = button(phone, '重新加载')
  await retryButton.waitFor()
  expect(await rows.locator('visible=true').count()).toBe(0)
  // The first retry gets this error and shows its message, and the second one succeeds. The failed
  // sort must be remembered through both, because the list finally has to be the exact reverse of
  // the initial one.
  await phone.control('fault', { path: 'excuter', command: 'manualQuote', code: 500, msg: '请先选择采购部门' })
  await retryButton.click()
  await phone.top.getByText('请先选择采购部门').waitFor()
  await retryButton.click()
  await expect.poll(readCodes).toEqual(newestFirst.toReversed())
  // Read after sorting, so that the code belongs to the row at index 3 that is opened and selected
  // below.
  const code = (await readCodes())[3]!
  await rows.nth(3).getByText('详情').click()
  await phone.top.getByText('商品名称').waitFor()
  const goods = await rows.locator('td:first-child').allTextContents()
  await phone.page.goBack()

  // Only one whole record can be selected: the next one replaces it.
  await rows.nth(0).getByRole('checkbox').click()
  await rows.nth(3).getByRole('checkbox').click()
  await button(phone, '确定').click()
  await phone.top.getByText(code).waitFor()
  await expect.poll(() => rows.locator('td:nth-child(3)').allTextContents()).toEqual(goods)

  // Even if the quoted field itself is empty, the other quoted values can be removed.
  await phone.page.route(/excuter/, async (call) => {
    // Other calls to the same address, such as loading the list, pass through unchanged.
    if (!call.request().postData()?.includes('acture=convert')) return call.fallback()
    const response = await call.fetch()
    const json = await response.json()
    const { formElements } = JSON.parse(json.data.formDataJson)
    // The form data is a JSON string inside the JSON response, so it is parsed and stringified
    // separately. Dropping the first element leaves the quoted field without a value while the
    // others still arrive.
    json.data.formDataJson = JSON.stringify({ formElements: formElements.slice(1) })
    await call.fulfill({ response, json })
  })
  // The exact match keeps the row of 供应商联系人 from being found as well.
  const supplier = phone.top.locator('.form-row', { has: phone.page.getByText('供应商', { exact: true }) })
  const contact = phone.top.getByLabel('供应商联系人')
  await supplier.getByRole('button', { name: '引用数据' }).click()
  await phone.top.locator('.quote-source:visible tbody').getByRole('checkbox').first().click()
  await button(phone, '确定').click()
  await expect.poll(() => contact.inputValue()).not.toBe('')
  await supplier.getByRole('button', { name: '清除引用' }).click()
  await expect.poll(() => contact.inputValue()).toBe('')
  expect(await supplier.getByRole('button', { name: '清除引用' }).count()).toBe(0)
})

test('ticking a card below a field adds its data to the form, and unticking removes it', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
  await phone.page.getByText('关闭').click()
  const row = (title: string) => phone.top.locator('.form-row', { hasText: title })
  const multiSelectField = row('多件商品')
  const card = (name: string) => multiSelectField.getByRole('checkbox', { name })
  const goods = phone.top.locator('.kolt-subform tbody tr')

  await card('周转箱').click()
  await expect.poll(() => goods.allTextContents()).toEqual([expect.stringContaining('周转箱')])
  await card('压力表').click()
  await expect.poll(() => goods.count()).toBe(2)
  // If the conversion fails, the card must lose its tick again, since its data never reached the
  // form.
  await phone.control('fault', { path: '/excuter', command: 'convert', code: 500, msg: '正在盘点' })
  await card('工业风扇').click()
  await waitForMessage(phone, '正在盘点')
  await expect.poll(() => card('工业风扇').isChecked()).toBe(false)

  // The selection survives a search.
  await multiSelectField.getByLabel('搜索', { exact: true }).fill('轴承')
  await card('深沟球轴承').waitFor()
  await multiSelectField.getByText('已选择：2').click()
  // The search has narrowed the cards, so 周转箱 is unticked in the dialog that lists the selection.
  // Its row must leave the form, and the row of 压力表 must stay.
  await phone.page.getByRole('dialog', { name: '已选择' }).getByRole('checkbox', { name: '周转箱' }).click()
  await expect.poll(() => goods.allTextContents()).toEqual([expect.stringContaining('压力表')])
  await phone.page.goBack()

  // Another colour may mean other goods: the card resets, but the form keeps its content.
  const single = row('商品（图文引用）')
  await single.getByRole('checkbox').click()
  await single.getByText('周转箱').nth(1).waitFor()
  await expect.poll(() => single.getByRole('checkbox').isChecked()).toBe(true)
  await phone.top.getByLabel('下拉单选').click()
  await phone.page.getByRole('dialog').getByText('确认').click()
  await expect.poll(() => single.getByRole('checkbox').isChecked()).toBe(false)
  // The prompt would return if the field had been emptied, so its absence shows that the content
  // is kept although the card is no longer ticked.
  expect(await single.getByText('请选择').count()).toBe(0)

  // A restored form shows the cards for its colour, and keeps the selection.
  await expect.poll(() => readSavedInput(phone)).toContain('红色')
  // The body is URL-encoded and has to be decoded before the colour can be matched. The wait for
  // the saved input above is needed too: a reload before it would restore a state without the
  // colour.
  const cardsRequested = phone.page.waitForRequest((request) => /manualQuote.*红色/.test(decodeURIComponent(request.postData() ?? '')))
  await phone.page.reload()
  await phone.page.getByText('关闭').click()
  await cardsRequested
  await expect.poll(() => card('压力表').isChecked()).toBe(true)

  // A tap beside the front card turns to the next one. More cards load while the user swipes, and the current one stays in front.
  const seenNames = new Set<string>()
  // The first turn uses a tap, the others the arrow key. A name seen before fails the test, so
  // twelve different cards must come to the front even while more are being loaded.
  for (let turn = 0; turn < 12; turn++) {
    const name = (await single.getByRole('checkbox').textContent())!
    expect(seenNames).not.toContain(name)
    seenNames.add(name)
    const carousel = single.getByRole('group')
    if (turn) await carousel.press('ArrowRight')
    else await carousel.click({ position: { x: 300, y: 60 } })
    await expect.poll(() => single.getByRole('checkbox').textContent()).not.toBe(name)
  }

  // After a failed search, the retry begins with the first card.
  await phone.control('fault', { path: '/excuter', command: 'manualQuote', code: 500, msg: '正在盘点' })
  await single.getByLabel('搜索', { exact: true }).fill('周转箱')
  await single.getByRole('button', { name: '重新加载' }).click()
  await single.getByRole('checkbox', { name: '周转箱' }).waitFor()
})

test('a card that has filled in a place stays, and shows the distance from this place', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] })
  const { top } = phone
  // The cards are requested as soon as the form opens, so the fault has to be set before that.
  await phone.control('fault', { path: 'excuter', command: 'manualQuote', code: 500, msg: '请先选择采购部门' })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'parcel-create' })
  await top.getByText('请先选择采购部门').waitFor()
  await button(phone, '重新加载').click()
  const card = top.locator('.tile-carousel .front')
  // Takes the number directly before `km` out of the card text, for example 1.23 from 1.23km.
  const readDistance = async () => parseFloat((await card.innerText()).match(/[\d.]+(?=km)/)![0])
  const unsortedDistance = await readDistance()
  await top.getByRole('navigation', { name: '排序' }).getByText('地址').click()
  await expect.poll(readDistance).toBeLessThan(unsortedDistance)
  const first = await card.innerText()
  await card.click()
  // The distance is now measured from the selected place.
  await expect.poll(() => card.innerText()).toBe(first.replace(/[\d.]+km/, '0.00km'))
  // If the card had shown 0.00km from the start, the comparison above would hold without any
  // change in the distance.
  expect(first).not.toContain('0.00km')
  expect(await card.getAttribute('aria-checked')).toBe('true')
  const { x, width } = (await top.locator('.quote-main').boundingBox())!
  expect(x + width).toBeLessThanOrEqual(390)
})

test('a star rating is calculated as a number', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] })
  const { top } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'parcel-create' })
  await top
    .getByRole('radio')
    .nth(3)
    .click({ position: { x: 26, y: 14 } })
  // The result appears in a different row from the stars, so this wait shows that the chosen
  // rating reached the calculation.
  await top.locator('.form-row', { hasText: '服务奖励' }).getByText('40.00').waitFor()
})

test('cards above a field for the current position load only after the phone is located', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] })
  // Changes the default of 提货地点 from 无 to 当前位置 in the form definition on its way to the page. The
  // pattern allows backslashes and quotes before the value because the definition is escaped JSON,
  // and `$1` puts the matched text back.
  await phone.page.route(/everything-create.*FormDef/, async (call) => {
    const response = await call.fetch()
    const body = (await response.text()).replace(/(提货地点.*?defaultv[\\":]+)无/, '$1当前位置')
    await call.fulfill({ response, body })
  })
  const cardsRequested = phone.page.waitForRequest((request) => request.postData()?.includes('manualQuote') ?? false)
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
  // This is the first request for cards. Had it been sent before the phone was located, the form
  // data in it would not contain the address yet.
  const formData = new URLSearchParams((await cardsRequested).postData()!).get('formDataJson')
  expect(formData).toContain('江苏省苏州市')
})

test('ticking a card asks for a confirmation before it replaces rows that the card has not added', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'showcase', 'everything-edit')
  const card = phone.top.locator('.form-row', { hasText: '多件商品' }).getByRole('checkbox', { name: '工业风扇' })
  const goods = phone.top.locator('.kolt-subform tbody tr')
  await expect.poll(() => goods.count()).toBe(2)
  const stored = await goods.allTextContents()

  await card.click()
  await phone.page.getByText('「明细表」中已填写的 2 行将被替换。').waitFor()
  await phone.page.getByText('保留', { exact: true }).click()
  // Declining has to undo the tick as well, so that the card matches the unchanged rows.
  await expect.poll(() => card.isChecked()).toBe(false)
  expect(await goods.allTextContents()).toEqual(stored)

  await card.click()
  await phone.page.getByText('替换', { exact: true }).click()
  await expect.poll(() => goods.allTextContents()).toEqual([expect.stringContaining('工业风扇')])
  // Its own row is removed without a confirmation.
  await card.click()
  await expect.poll(() => goods.count()).toBe(0)
})

test('data quoted from two sources is added to rows, but replaces the value of a single field', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  const field = (title: string) => top.locator('.form-row', { hasText: title })
  const sourceRows = top.locator('.quote-source:visible tbody tr')
  // `tab` 0 means the tab that is already open; a higher index switches tabs first.
  const choose = async (index: number, tab = 0) => {
    if (tab) await top.getByRole('tab').nth(tab).click()
    await sourceRows.nth(index).getByRole('checkbox').click()
  }
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'purchase', functionId: 'purchase-create' })
  await button(phone, '添加').click()
  const goods = top.locator('.kolt-subform tbody td:nth-child(3)')
  const sources = ['库存', '采购申请']
  /** Selects two goods from the stock and one from another request. */
  const chooseGoods = async (...from: string[]) => {
    await field('商品名称').getByRole('button', { name: '引用数据' }).click()
    for (const source of from) {
      await top.getByRole('tab', { name: source }).click()
      // The stock gives the goods at index 0 and 1, the other source just the one at index 0, so a
      // complete choice adds three rows.
      for (const index of source === '库存' ? [0, 1] : [0]) await sourceRows.nth(index).getByRole('checkbox').click()
    }
    await button(phone, '确定').click()
  }
  const failQuote = (quote: string) =>
    phone.control('fault', { path: `/functions/${quote}/excuter`, command: 'convert', code: 500, msg: '正在盘点' })
  // A failed source adds no empty row, and selecting everything again, in any order, duplicates nothing.
  for (const orderedSources of [sources, sources.toReversed()]) {
    await failQuote('purchase-quote15')
    await chooseGoods(...orderedSources)
    await waitForMessage(phone, '采购申请：正在盘点')
    await waitForMessageGone(phone, '采购申请：正在盘点')
  }
  await chooseGoods(...sources.toReversed())
  await button(phone, '保存').click()
  await expect.poll(() => goods.allInnerTexts()).toEqual(['周转箱', '温度变送器', '接近开关'])

  await button(phone, '添加').click()
  await failQuote('purchase-quote11')
  await chooseGoods(...sources)
  await waitForMessage(phone, '库存：正在盘点')
  await chooseGoods(...sources)
  await button(phone, '保存').click()
  // Rows are appended as their source succeeds. Here the stock failed first, so 接近开关 comes before
  // the two stock goods. The same goods in the three earlier rows don't count as duplicates of
  // this new batch.
  await expect.poll(() => goods.allInnerTexts()).toEqual(['周转箱', '温度变送器', '接近开关', '接近开关', '周转箱', '温度变送器'])

  await openRecord(phone, 'showcase', 'everything-edit')
  const certificates = field('供应商资质')
  // Each pair is the row to choose and the number of files afterwards. Row 3 raises the count from
  // 2 to 4, and choosing row 0 again leaves it at 4.
  for (const [index, count] of [
    [0, 2],
    [3, 4],
    [0, 4],
  ] as const) {
    await certificates.getByRole('button', { name: '手动引用' }).click()
    await choose(index)
    await button(phone, '确定').click()
    await expect.poll(() => certificates.getByText('.jpg').count()).toBe(count)
  }
  await field('供应商（手动引用）').getByRole('button', { name: '引用数据' }).click()
  await choose(0)
  await choose(0, 1)
  // One row was ticked in each of two tabs, but the field holds a single value, so the second
  // choice replaces the first and the count stays at 1.
  await top.getByRole('button', { name: '已选择： 1' }).waitFor()
})

test('a copied record keeps quoted fields that the user has corrected', async () => {
  const phone = await openPhone({ as: '李敏' })
  const field = (label: string) => phone.top.getByLabel(label, { exact: true })
  await openRecord(phone, 'showcase', 'everything-edit')
  await field('客户联系人').fill('吴晓明')
  const requestSent = phone.page.waitForRequest((request) => request.postData()?.includes('SaveFormData') ?? false)
  await button(phone, '保存').click()
  // The id of the saved record is taken from the request itself: the first form element in the
  // URL-encoded `formData` holds it. It is then passed on as `copyDataId`.
  const dataId = JSON.parse(new URLSearchParams((await requestSent).postData()!).get('formData')!).formElements[0].sv
  await waitForMessage(phone, '数据保存成功')

  const quoteResponse = phone.page.waitForResponse((response) => response.request().postData()?.includes('autoQuote') ?? false)
  const copy = { bizId: 'showcase', functionId: 'everything-create', copyDataId: dataId, copyFuncId: 'everything-copy' }
  await phone.open('/pages/enterprise/form-page/index', {}, copy)
  // The automatic quote runs when the copy opens. Checking before its response could pass even if
  // the quote then overwrote the corrected contact.
  await quoteResponse
  await field('客户（自动引用）').fill('路边小店')
  expect(await field('客户联系人').inputValue()).toBe('吴晓明')
})

test('引用数据 shows a message if nothing matches', async () => {
  const phone = await openPhone({ as: '李敏' })
  const customer = phone.top.getByLabel('客户（自动引用）', { exact: true })
  await openRecord(phone, 'showcase', 'everything-edit')
  await customer.fill('路边小店')
  const arrow = phone.top.locator('.form-row', { hasText: '客户（自动引用）' }).getByRole('button', { name: '引用数据' })
  await arrow.click()
  await waitForMessage(phone, '没有找到匹配的数据')
  // An empty field is a case of its own: the button asks for input instead of reporting that
  // nothing matches.
  await customer.fill('')
  await arrow.click()
  await waitForMessage(phone, '请先填写要查找的内容')
})
