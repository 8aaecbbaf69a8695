/*
 * Tests lists of records at two levels. The first tests call the functions that turn form
 * definitions, records and search conditions into columns, rows, buttons and queries. The others
 * operate a list page on a phone from openPhone, and some of them make requests fail with
 * control('fault') or delay them with holdRequests. Faults, held requests and listeners are set up
 * before the action that triggers the request. Checks after an action mostly poll, because the
 * page updates asynchronously.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import type { FormElementDefinition, FunctionRecord } from '../src/components/kolt-form/types'
import type { ListRecord, SearchField } from '../src/http/groups/form'
import { defaultRows, rowFor, toSearch } from '../src/pages/enterprise/advanced-search/condition-rows'
import { columnsOf, moveOwnFieldsFirst } from '../src/components/records/list-columns'
import { layOutButtons, toAllowedFunctions } from '../src/pages/enterprise/form-list/functions'
import { toListRow } from '../src/components/records/list-row'
import { searchSelected } from '../src/utils/conditions'
import { openPhone, type Phone } from './phone'
import { confirmSheet, holdRequests } from './steps'

/**
 * The element name is the unique name without its trailing digits, so 'inputbox1' becomes an
 * 'inputbox'. The config is passed as a JSON string, and a title in it would override the default
 * one.
 */
const element = (uniqueName: string, config: object = {}): FormElementDefinition => ({
  uniqueName,
  elementName: uniqueName.replace(/\d+$/, ''),
  showName: uniqueName,
  elementConfigJson: JSON.stringify({ title: uniqueName, ...config }),
})
/**
 * The fields of a sub-form are JSON inside the JSON of its config. Each sub-form also gets id and
 * row_no, which must not become columns.
 */
const subform = (uniqueName: string, ...fields: string[]) =>
  element(uniqueName, { formContent: JSON.stringify({ formElements: ['id', 'row_no', ...fields].map((name) => element(name)) }) })

/**
 * inputbox5 is skipped, and inputbox6 is in none of the form definitions below, so it can stand
 * for a field that no longer exists.
 */
const [a, b, c, d, , f] = ['inputbox1', 'inputbox2', 'inputbox3', 'inputbox4', 'inputbox5', 'inputbox6']
/**
 * The first two are neighbours in one sub-form, the third is alone in another. The tests of tables
 * and single lines depend on this.
 */
const [x, y, z] = ['subform1.number1', 'subform1.number2', 'subform2.number1']

// The expected orders come from swaps, not from shifting the columns. In the third case, the
// sub-form fields at the second and third place change places with inputbox3 and inputbox4, while
// inputbox2 stays fourth because it is already among the first four. In the fourth case, only one
// field of the record is left to swap, so two sub-form fields remain among the first four.
test.each([
  ['the title is a field of the record, not of a sub-form', [x, y, a, b], [a, y, x, b]],
  ['four columns keep their order', [a, x, b, y], [a, x, b, y]],
  ['if there are more than four columns, the first four are fields of the record', [a, x, y, b, c, d], [a, c, d, b, x, y]],
  ['if the record has fewer than four fields, they come first', [a, x, y, z, b], [a, b, y, z, x]],
  ['columns keep their order if all belong to a sub-form', [x, y], [x, y]],
])('moveOwnFieldsFirst: %s', (_, rule, expected) => {
  expect(moveOwnFieldsFirst(rule as string[])).toEqual(expected)
})

test('adjacent fields of a sub-form become a table in a list, and a single one becomes a line', () => {
  const formElements = [
    element('id'),
    ...[a, b, c, 'video_play1'].map((name) => element(name!)),
    subform('subform1', 'number1', 'video_play1', 'number2'),
    subform('subform2', 'number1'),
  ]
  const definition = { uniqueName: 'form', showName: '', formElements }
  const shapeOf = (sortRule: string[]) =>
    columnsOf({ formDefinition: definition, sortRule }).map(
      ({ uniqueName, table }) => table?.map((column) => column.uniqueName) ?? uniqueName,
    )
  // Without a sort rule, the columns follow the form definition. The id and the video element get
  // no column, neither in the record nor in a sub-form.
  expect(shapeOf([])).toEqual([a, b, c, [x, y], z])
  // Another column between two fields of the same sub-form prevents a table, so each becomes a
  // line.
  expect(shapeOf([a!, x!, b!, y!])).toEqual([a, x, b, y])
  expect(shapeOf([x!, y!])).toEqual([[x, y]])
  // Names in the sort rule that the definition doesn't contain are skipped instead of causing an
  // error.
  expect(shapeOf([a!, 'gone', f!])).toEqual([a])
})

test('toListRow adds units to the values, and lists the rows of all sub-forms', () => {
  const formElements = [
    element(a!),
    element('number1', { number_units: '元' }),
    element('number2', { number_units: '%' }),
    element('number3', { number_units: '无' }),
    element(b!),
    subform('subform1', 'number1', 'number2'),
    subform('subform2', 'number1'),
  ]
  // This gives seven columns, but the record below has no element for inputbox2. Its column gets
  // no cell, so six cells are expected, and the table of the first sub-form is at index 4. A null
  // value is different: number3 still gets its cell.
  const columns = columnsOf({ formDefinition: { uniqueName: '', showName: '', formElements }, sortRule: [] })
  const rowsOf = (...numbers: string[]) => ({
    selectDatas: numbers.map((number) => ({ formElements: [{ un: 'number1', sv: number, rv: number }] })),
  })
  const record: ListRecord = {
    id: 'r1',
    version: 3,
    lock: true,
    subFormRowNoVersion: {},
    formElements: [
      { un: a!, sv: 'A', rv: '甲' },
      { un: 'number1', sv: 100, rv: 100 },
      { un: 'number2', sv: 5, rv: '5' },
      { un: 'number3', sv: null, rv: null },
      { un: 'subform1', sv: null, rv: rowsOf('1', '', '3') },
      { un: 'subform2', sv: null, rv: rowsOf('7', '', '', '8') },
    ],
  }
  // The text comes from rv, not from sv: the first cell shows 甲 instead of A. The unit 无 means
  // that there is none, and only % is placed to the right of the number.
  const { cells } = toListRow(record, { columns, penetrates: {} })
  expect(cells.map(({ text, column }) => [text, column.units, column.unitsPosition])).toEqual([
    ['甲', undefined, undefined],
    ['100', '元', undefined],
    ['5', '%', 'right'],
    ['', undefined, undefined],
    ['', undefined, undefined],
    ['7,8', undefined, undefined],
  ])
  // The fourth row exists only in the other sub-form.
  expect(cells[4]!.rows!.map((row) => row[x!])).toEqual(['1', '', '3'])
})

/**
 * All functions of the same kind share an id here, so the repeated Update functions differ in
 * nothing. The kind is also part of the handler name.
 */
const functionOf = (kind: string, config = {}): FunctionRecord => ({
  id: kind,
  handlerName: `BizFunction-form-BizFormData${kind}FunctionHandlerImpl`,
  showName: kind,
  config: JSON.stringify(config),
})

test.each([
  ['up to five buttons', 5, {}, [5, 0]],
  ['four buttons and a menu if there are more than five', 7, {}, [4, 3]],
  ['two buttons and a menu on a handheld terminal', 7, { isPda: true }, [2, 5]],
  ['three buttons and a menu on a card with a picture', 7, { isTile: true }, [3, 4]],
])('layOutButtons shows %s', (_, count, mode, expected) => {
  // List and Create are added to each case but don't count as buttons: the expected numbers add up
  // to the Update functions alone, such as 4 + 3 = 7.
  const { buttons } = toAllowedFunctions([
    functionOf('List'),
    functionOf('Create'),
    ...Array.from({ length: count }, () => functionOf('Update')),
  ])
  const { showBtns, popMenuList } = layOutButtons(buttons, { isTile: false, isPda: false, ...mode })
  // The limits differ by mode, but in each case with a menu the buttons and the menu together must
  // contain all functions, so that none gets lost.
  expect([showBtns.length, popMenuList.length]).toEqual(expected)
})

const field = (type: string, uniqueName = type): SearchField => ({
  uniqueName,
  aliasName: type,
  elementName: '',
  type,
  conditionOperators: [],
})

test('searchSelected and toSearch write search conditions in the format of the server', () => {
  const options = (...keys: string[]) => keys.map((key) => ({ key, value: key }))
  // The options of one filter are alternatives, so each is joined to the next with 或者, and the
  // last one ends with 并且 to connect the next filter. A filter without selected options, like g,
  // must not appear as a key.
  expect(
    searchSelected(
      new Map([
        ['f', options('2', '3')],
        ['g', []],
        ['h', options('1')],
      ]),
    ),
  ).toBe('{"f":["等于|2|ENUM|或者","等于|3|ENUM|并且"],"h":["等于|1|ENUM|并且"]}')
  expect(searchSelected(new Map([['f', []]]))).toBe('')

  // The same staff row is copied twice below, once with people and once with the condition 为空,
  // which needs no value.
  const staff = rowFor(field('STAFF'), '包含')
  const day = field('DATE')
  const rows = [
    { ...rowFor(day, '大于等于'), value: '2026-01-01' },
    { ...staff, value: '王强,李敏', valueId: 's1,s2' },
    { ...rowFor(day, '小于等于'), value: '2026-01-31', operator: '或者' as const },
    { ...staff, condition: '为空' },
    { ...rowFor(field('STRING'), '等于'), value: 'a|b。' },
    { ...rowFor(field('STRING')), value: 'no word' },
    rowFor(field('ENUM'), '等于'),
  ]
  // Conditions are grouped by field, though the two dates are not adjacent in the rows. For staff,
  // the ids take the place of the value, and the names follow as a fifth part. Two rows are left
  // out: the text row without a condition, and the ENUM row without a value.
  expect(JSON.parse(toSearch(rows))).toEqual({
    DATE: ['大于等于|2026-01-01|DATE|并且', '小于等于|2026-01-31|DATE|或者'],
    STAFF: ['包含|s1,s2|STAFF|并且|王强,李敏', '为空||STAFF|并且|'],
    STRING: ['等于|a|b。|STRING|并且'],
  })
  expect(toSearch([rowFor(day, '等于')])).toBe('')
  // A date gets two default rows, one for each end of a period, so three fields result in four
  // rows.
  expect(defaultRows(['STRING', 'DATE', 'POST'].map((type) => field(type))).map(({ condition }) => condition)).toEqual([
    '等于',
    '大于等于',
    '小于等于',
    '包含',
  ])
})

const listPage = '/pages/enterprise/form-list/index'
const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list', showName: '客户拜访' }
/**
 * Matches the requests for the rows of the visit list, so that a fault affects these and not the
 * other requests of the page. The bizId crm appears as run_crm in paths.
 */
const rowsPath = { path: '/bizs/run_crm/functions/visit-list/excuter', command: 'getFormDataList' }

/**
 * Returns only after the first card is visible, so that tests can count or read cards without
 * waiting for the first page of the list themselves.
 */
async function openVisits(as = '李敏', more = {}) {
  const phone = await openPhone({ as })
  await phone.open(listPage, { ...visits, ...more })
  const cards = phone.top.locator('article')
  await cards.first().waitFor()
  return { phone, cards, search: phone.top.getByRole('searchbox') }
}
const tickCard = (card: Locator) => card.getByRole('checkbox').click()
const openCard = (card: Locator) => card.getByRole('button', { name: '打开' }).click()
/**
 * innerText waits for the heading to exist, but not for it to change. After an action that reloads
 * the list, callers have to poll.
 */
const readTitle = (phone: Phone, index = 0) => phone.top.locator('article h3').nth(index).innerText()

/** The value that an open record shows for a label. */
const readField = (phone: Phone, label: string) =>
  phone.top
    .locator('[id^="kolt-form-item-"]')
    .filter({ has: phone.page.getByText(label, { exact: true }) })
    .locator('.field-value')
    .innerText()

test('search, filter and sorting of a list can be combined, and stay when a record is edited', async () => {
  const { phone, cards, search } = await openVisits()
  await search.fill('宁波')
  // The filter is added after the search has shown its result, so that both are combined in a
  // known order.
  await phone.top.getByText('找到').waitFor()
  await phone.top.getByRole('button', { name: '拜访状态' }).click()
  await phone.top.getByRole('checkbox', { name: '已完成' }).click()
  await phone.top.getByRole('button', { name: '确认' }).click()
  // A set ignores how many cards there are, and fails if even one card has another status.
  await expect.poll(async () => new Set(await phone.top.locator('article header .d-tag').allInnerTexts())).toEqual(new Set(['已完成']))

  // Times in this format sort as text in the same order as by date, so a plain toSorted is enough:
  // '2026-01-09 18:00' comes before '2026-01-10 08:00'.
  const readTimes = async () => (await cards.allInnerTexts()).map((text) => /\d{4}-\d\d-\d\d \d\d:\d\d/.exec(text)![0])
  const newestFirst = await readTimes()
  const byTime = phone.top.getByRole('tab', { name: '拜访时间' })
  // The first tap sorts from old to new, the second from new to old.
  await byTime.click()
  await expect.poll(readTimes).toEqual(newestFirst.toSorted())
  await byTime.click()
  await expect.poll(readTimes).toEqual(newestFirst.toSorted().reverse())

  await openCard(cards.first())
  await phone.top.getByLabel('更多操作').click()
  await phone.top.getByRole('dialog').getByText('编辑').click()
  await phone.top.getByRole('button', { name: '保存' }).waitFor()
  // The new name still contains 宁波, so the record matches the search after the change and can stay
  // in the list.
  await phone.top.getByLabel('客户名称').fill('宁波新港重工')
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.top.getByText('下一条').waitFor()
  await expect.poll(() => readField(phone, '客户名称')).toBe('宁波新港重工')
  await phone.top.getByLabel('返回').click()
  // The record is still the first card, now with its new name, so search, filter and sorting have
  // survived the edit.
  await expect.poll(() => readTitle(phone)).toBe('宁波新港重工')

  // The button that removes the filter would be missing if the filter had been lost. More cards
  // than before show that the filter had still been limiting the list.
  await phone.top.getByRole('button', { name: '取消拜访状态' }).click()
  await expect.poll(() => cards.count()).toBeGreaterThan(newestFirst.length)
})

test('an expanded record in a list shows the rows of its sub-form with their units', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(listPage, { bizId: 'purchase', pageId: 'purchase-page', menuId: 'purchase-menu', functionId: 'purchase-list' })
  await phone.top.getByRole('button', { name: '展开' }).first().click()
  const cells = phone.top.locator('article').first().getByRole('cell')
  // Only the second and third cell are compared: a whole number, and an amount with two decimals
  // after its unit, such as 元12.50. The poll covers the time in which the rows appear.
  await expect
    .poll(async () => (await cells.allInnerTexts()).slice(1, 3))
    .toEqual([expect.stringMatching(/^\d+$/), expect.stringMatching(/^元\d+\.\d\d$/)])
})

const customers = { bizId: 'crm', pageId: 'customer-page', menuId: 'customer-menu', functionId: 'customer-list' }
const links = { path: '/bizs/run_crm/resources/{0}/func_{1}/list' }

test('if the request for the links of a list is lost, the list offers a reload', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  // The fault has to be set before the page opens, because the links are requested while the list
  // loads. Nothing removes it later, so the test relies on the reload not being affected.
  await phone.control('fault', { ...links, break: 'before' })
  await phone.open(listPage, customers)
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByRole('link').first().waitFor()
})

test('if the server refuses the drill-down links of a list, it opens without links', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  // Here the server gives a clear answer, unlike in the previous test. A repeated request wouldn't
  // help, so the list opens without links instead of offering a reload.
  await phone.control('fault', { ...links, code: 500, msg: '您没有权限' })
  await phone.open(listPage, customers)
  // count() doesn't wait, so without a visible card it would return 0 even for a list that is
  // still loading.
  await top.locator('article').first().waitFor()
  expect(await top.getByRole('link').count()).toBe(0)
})

test("a filter stays active on a tab that doesn't offer it, and can be removed there", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  const cards = top.locator('article')
  await phone.open(listPage, { bizId: 'warehouse', pageId: 'stock-page', menuId: 'stock-menu', functionId: 'stock-list' })
  // Waits for a fourth card, so that fewer than four cards later prove that the filter works.
  await cards.nth(3).waitFor()
  await top.locator('.filter-box').getByRole('button', { name: '标签' }).click()
  await top.getByRole('checkbox', { name: '危化品' }).click()
  await top.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => cards.count()).toBeLessThan(4)
  await top.getByRole('tab', { name: '待补货' }).click()
  const filteredCount = await cards.count()
  // This tab has no button to choose the filter, but it must have one to remove it. Otherwise the
  // user couldn't see why records are absent.
  await top.getByRole('button', { name: '取消标签' }).click()
  await expect.poll(() => cards.count()).toBeGreaterThan(filteredCount)
  // The filter must also be gone on the tab where it was set, so more than three cards are
  // expected again.
  await top.getByRole('tab', { name: '全部商品' }).click()
  await expect.poll(() => cards.count()).toBeGreaterThan(3)
})

test('an advanced search on a tab of a list shows only matching records, and is cancelled with one tap', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(listPage, { bizId: 'warehouse', pageId: 'stock-page', menuId: 'stock-menu', functionId: 'stock-list' })
  const cards = phone.top.locator('article')
  const conditions = phone.top.getByRole('button', { name: '高级搜索' })
  const orders = phone.top.getByRole('navigation', { name: '排序' }).getByRole('tab')
  await orders.first().waitFor()
  // Holding the definition of the new tab makes the short state before its arrival last long
  // enough to be checked: no sort options, and a disabled advanced search.
  const releaseFields = await holdRequests(phone, /getListDef/)
  await phone.top.getByRole('tab', { name: '待补货' }).click()
  // The sort options of the previous tab may not exist here.
  await expect.poll(() => orders.count()).toBe(0)
  expect(await conditions.isDisabled()).toBe(true)
  releaseFields()
  // Returns NaN for an empty list, because every comparison with NaN fails and the poll continues.
  // Math.max without arguments is -Infinity, which would pass as less than 60 before any card has
  // loaded.
  const readMaxStock = async () => {
    const counts = await cards.locator('.detail b').allTextContents()
    return counts.length ? Math.max(...counts.map(Number)) : NaN
  }
  await expect.poll(readMaxStock).toBeLessThan(60)
  // The number of records on this tab without conditions. Cancelling the search has to bring back
  // exactly this number.
  const all = await cards.count()

  await conditions.click()
  // A search without any value is refused with a message, and the conditions stay open for input.
  await phone.top.getByRole('button', { name: '搜索', exact: true }).click()
  await phone.page.getByText('配置参数不能为空').waitFor()
  const condition = phone.top.locator('li').filter({ hasText: '库存数量' })
  await condition.getByRole('button', { name: '等于' }).click()
  await phone.top.getByRole('button', { name: '小于等于' }).click()
  await condition.getByRole('textbox').fill('20')
  // The button accepts one tap a second.
  await phone.page.getByText('配置参数不能为空').waitFor({ state: 'hidden' })
  await phone.top.getByRole('button', { name: '搜索', exact: true }).click()
  await expect.poll(readMaxStock).toBeLessThanOrEqual(20)

  const requestedUrls: string[] = []
  // Listens only from here on, after the advanced search has finished, so that a request in the
  // list can only come from typing.
  phone.page.on('request', (request) => request.url().includes('getFormDataList') && requestedUrls.push(request.url()))
  await phone.top.getByRole('searchbox').fill('刀')
  // Typing alone doesn't search, because a search removes the conditions.
  await phone.page.waitForTimeout(400)
  expect(requestedUrls).toEqual([])
  // The text is removed first, so that cancelling the conditions returns to the full list and not
  // to a search for the text.
  await phone.top.getByRole('searchbox').fill('')
  await phone.top.getByRole('button', { name: '取消高级搜索' }).click()
  await expect.poll(() => cards.count()).toBe(all)
})

test('a search for one day covers the whole day', async () => {
  const { phone } = await openVisits()
  await phone.top.getByRole('button', { name: '高级搜索' }).click()
  const bounds = phone.top.locator('li', { hasText: '拜访时间' })
  // A date field has two rows, the start at index 0 and the end at index 1. Both sheets are
  // confirmed without a change.
  for (const index of [0, 1]) {
    await bounds.nth(index).getByRole('button', { name: '选择内容' }).click()
    await confirmSheet(phone)
  }
  // The end has to be the last second of the day. With 00:00:00 at both ends, records from later
  // that day would be excluded.
  expect(await bounds.locator('.value').allTextContents()).toEqual([
    expect.stringMatching(/ 00:00:00$/),
    expect.stringMatching(/ 23:59:59$/),
  ])
})

test('a list shows only the results of the latest search, and offers a reload if a search fails', async () => {
  const { phone, search } = await openVisits()
  // The search text is percent-encoded in the URL, so the pattern must be encoded too.
  const release = await holdRequests(phone, new RegExp(encodeURIComponent('嘉兴')))
  const lateResponse = phone.page.waitForResponse((response) => response.url().includes(encodeURIComponent('嘉兴')))
  const requestSent = phone.page.waitForRequest((request) => request.url().includes(encodeURIComponent('嘉兴')))
  await search.fill('嘉兴')
  // Without this wait, the second text could replace the first one before its request is sent, and
  // there would be no late response to test.
  await requestSent
  await search.fill('宁波')
  await expect.poll(() => readTitle(phone)).toContain('宁波')
  release()
  await lateResponse
  // The late response for 嘉兴 has arrived by now and must not replace the newer result.
  expect(await readTitle(phone)).toContain('宁波')

  await phone.control('fault', { ...rowsPath, status: 502 })
  await search.fill('昆山')
  await phone.top.getByRole('button', { name: '重新加载' }).click()
  await expect.poll(() => readTitle(phone)).toContain('昆山')
  // A search without results offers to clear the conditions, and the list then shows its first
  // page of 20 records again.
  await search.fill('没有这样的客户')
  await phone.top.getByRole('button', { name: '清除条件' }).click()
  await expect.poll(() => phone.top.locator('article').count()).toBe(20)
})

test('rows that the server refuses to delete stay, and the reason is shown', async () => {
  const { phone, cards } = await openVisits()
  // Each page of the list has 20 records, so the titles are read only after the first page is
  // complete.
  await phone.top.getByRole('button', { name: '批量操作' }).click()
  await expect.poll(() => phone.top.locator('article').count()).toBe(20)
  const titles = await phone.top.locator('article h3').allTextContents()
  for (const index of [0, 1, 2]) await tickCard(cards.nth(index))
  const remove = async () => {
    await phone.top.getByRole('button', { name: '删除' }).click()
    await phone.page.getByRole('button', { name: '确认' }).click()
  }
  // The third record is locked by a colleague. The server refuses the whole request, so the first
  // two records must stay as well.
  await remove()
  await phone.page.getByText('数据已被王强锁定，请稍后再试').waitFor()
  await phone.page.getByText(`已锁定：${titles[2]}`).waitFor()
  await phone.page.getByRole('button', { name: '知道了' }).click()
  expect(await phone.top.locator('article h3').allTextContents()).toEqual(titles)

  // Removes the tick from the locked record. The first two stay selected and can now be deleted.
  await tickCard(cards.nth(2))
  // Scrolling to the end loads the second page, which ends at index 39. The card at index 20 is
  // then moved to the top, so that both selected cards are above the visible part.
  await cards.nth(19).scrollIntoViewIfNeeded()
  await cards.nth(39).waitFor({ state: 'attached' })
  await cards.nth(20).evaluate((card) => card.scrollIntoView())
  // Rows above it are deleted, but the visible ones don't move.
  const visibleText = phone.top.getByText(/\d{4}-\d\d-\d\d \d\d:\d\d/.exec(await cards.nth(20).innerText())![0])
  // The position is taken from the time text of the card and not from its index, because the index
  // falls from 20 to 18 when two cards above are deleted.
  const { y } = (await visibleText.boundingBox())!
  await remove()
  await phone.page.getByText('删除成功').waitFor()
  await expect.poll(() => readTitle(phone)).toBe(titles[2])
  // A precision of -1 allows a difference of less than 5 pixels.
  expect((await visibleText.boundingBox())!.y).toBeCloseTo(y, -1)
})

test('a record locked by a colleague can be read and copied, but not changed', async () => {
  const { phone, cards } = await openVisits()
  // A click needs exactly one match, so only one locked card may be in the list at this point.
  const locked = cards.filter({ hasText: '已锁定' })
  await tickCard(locked)
  await phone.top.getByRole('button', { name: '编辑' }).click()
  await phone.page.getByText('数据已锁定，「编辑」不可使用').waitFor()
  await openCard(locked)
  await phone.top.getByLabel('更多操作').click()
  const menuButtons = phone.top.getByRole('dialog').getByRole('button')
  // allInnerTexts doesn't wait, so the menu has to be open before it is read.
  await menuButtons.first().waitFor()
  // Neither 编辑 nor 删除 is offered for the locked record, while copying and sharing remain.
  expect(await menuButtons.allInnerTexts()).toEqual(['新增拜访', '复制', '讨论', '会议', '分享', '取消'])
  const requestSent = phone.page.waitForRequest(/acture=copyData/)
  await menuButtons.getByText('复制').click()
  const query = new URL((await requestSent).url()).searchParams
  // get returns null for an absent parameter, and two absent ones would be equal. So the first
  // check makes sure that there is an id.
  expect(query.get('dataId')).toBeTruthy()
  expect(query.get('dataId')).toBe(query.get('copyDataId'))

  // A list whose records open for a change.
  await phone.open(listPage, { ...visits, executeFuncId: 'visit-signIn' })
  await locked.click()
  await phone.page.getByText('数据已锁定，「签到」不可使用').waitFor()
})

test('after a copy is saved, its source is no longer selected', async () => {
  const { phone, cards } = await openVisits()
  await tickCard(cards.first())
  await phone.top.getByRole('button', { name: '复制' }).click()
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.page.getByText('数据保存成功').waitFor()
  // This button shows that the list is back. Only then does the absence of 删除 mean that no record
  // is selected.
  await phone.top.getByRole('button', { name: '新增拜访' }).waitFor()
  expect(await phone.top.getByRole('button', { name: '删除' }).count()).toBe(0)
})

test('deleting a record opens the next record', async () => {
  const { phone, cards } = await openVisits()
  const readCode = () => readField(phone, '拜访编号')
  // The twentieth record is the last one on the first page, so the next one has to come from the
  // second page.
  await cards.nth(19).getByRole('button', { name: '打开' }).click()
  const code = await readCode()
  await phone.top.getByText('下一条').click()
  await expect.poll(readCode).not.toBe(code)
  // The code of the next record is read in advance, to compare it with the record that opens after
  // the deletion.
  const next = await readCode()
  await phone.top.getByText('上一条').click()
  await expect.poll(readCode).toBe(code)
  const remove = async () => {
    await phone.top.getByLabel('更多操作').click()
    await phone.top.getByRole('dialog').getByText('删除').click()
    await phone.page.getByRole('button', { name: '确认' }).click()
  }
  await remove()
  await expect.poll(readCode).toBe(next)
  await remove()
  // This visit is completed, so the server asks once more before it is deleted. The next record
  // may open only after this second confirmation.
  await phone.page.getByText('的拜访已完成，删除后不可恢复').waitFor()
  // A faster tap would count as the second half of a double tap.
  await phone.page.waitForTimeout(450)
  await phone.page.getByRole('button', { name: '继续' }).click()
  await expect.poll(readCode).not.toBe(next)
})

test('下一条 and 上一条 also reach and select records on other pages of the list', async () => {
  const { phone, cards } = await openVisits()
  const readCode = () => readField(phone, '拜访编号')
  // A double tap must open the record only once. Otherwise a single 返回 below would lead to the
  // same record again and not to the list.
  await cards.nth(19).getByRole('button', { name: '打开' }).dblclick()
  const twentieth = await readCode()
  await phone.top.getByText('下一条').click()
  await expect.poll(readCode).not.toBe(twentieth)
  await phone.top.getByText('上一条').click()
  await expect.poll(readCode).toBe(twentieth)

  await phone.top.getByLabel('返回').click()
  await openCard(cards.first())
  // The first record has no previous one, so a message appears and the record stays open.
  await phone.top.getByText('上一条').click()
  await phone.page.getByText('这是第一条').waitFor()

  await phone.top.getByLabel('返回').click()
  const [, second] = await phone.top.locator('article h3').allTextContents()
  // The record is opened by selection this time, so moving to the next record has to move the
  // selection with it.
  await tickCard(cards.first())
  await phone.top.getByRole('button', { name: '查看' }).click()
  await phone.top.getByText('下一条').click()
  await expect.poll(() => readField(phone, '客户名称')).toBe(second)
  // If the user leaves before the third record has loaded, the second one stays selected.
  const third = /acture=dataShowFunctionFormDef/
  const release = await holdRequests(phone, third)
  const requestSent = phone.page.waitForRequest(third)
  const lateResponse = phone.page.waitForResponse(third)
  await phone.top.getByText('下一条').click()
  await requestSent
  await phone.top.getByLabel('返回').click()
  await phone.top.getByRole('button', { name: '编辑' }).waitFor()
  release()
  await lateResponse
  // Gives the page time to process the late response, which could wrongly select the third record.
  await phone.page.waitForTimeout(100)
  await phone.top.getByRole('button', { name: '编辑' }).click()
  await phone.top.getByRole('button', { name: '保存' }).waitFor()
  // 编辑 opens the selected record, so its customer name shows which record is selected.
  expect(await phone.top.getByLabel('客户名称').inputValue()).toBe(second)
})

test('if a list has two functions that delete records, 删除 uses the first function for a single selected record', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Adds a second function for deleting to the answer of the server. The copy goes to the end, so
  // visit-remove remains the first one. The route must exist before the list opens and requests
  // its functions.
  await phone.page.route(/visit-page\/purview/, async (call) => {
    const response = await call.fetch()
    const answer = await response.json()
    const remove = answer.data.find(({ id }: FunctionRecord) => id === 'visit-remove')
    // Passing the real response keeps its status and headers, and only the body is replaced.
    await call.fulfill({ response, json: { ...answer, data: [...answer.data, { ...remove, id: 'visit-withdraw' }] } })
  })
  await phone.open(listPage, visits)
  await phone.top.getByRole('button', { name: '批量操作' }).click()
  await tickCard(phone.top.locator('article').first())
  await phone.top.getByRole('button', { name: '删除' }).click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await phone.page.getByText('删除成功').waitFor()
})
