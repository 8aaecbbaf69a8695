/*
 * Checks how scanned codes get into the fields and table rows of a form on a handheld terminal.
 * The first tests call the classes directly that choose a row, decide whether a value may be
 * replaced and recognise typed codes. The others drive the app in a browser: they open a record,
 * start scanning, often hold or abort the server's checks, and scan meanwhile. They then let the
 * answers through, close the panel with 完成 and compare the table with the expected counts.
 * Requests have to be held before the scan that causes them, or the answer could arrive first.
 */
import { expect, test } from 'vitest'
import { InputLog } from '../src/components/kolt-form/input-log'
import { noteQuoted } from '../src/components/kolt-form/quotes'
import { findRowFor, newRow, type Cell } from '../src/components/kolt-form/b-pda/find-row'
import { ScanPlace } from '../src/components/kolt-form/b-pda/scan-place'
import { TypedCode } from '../src/components/kolt-form/b-pda/typed-code'
import { endApp } from './native-phone'
import type { Phone } from './phone'
import { openForm } from './record-form'
import {
  button,
  clickInDialog,
  confirmSheet,
  holdRequests,
  logIn,
  openRecord,
  openTerminal,
  pause,
  waitForMessage,
  waitForMessageGone,
  sheet,
  typeNumber,
  waitForClosedSheets,
} from './steps'

const list = '/pages/enterprise/form-list/index'
/**
 * The ids of a list follow from one name: 'receipt' gives 'receipt-page', 'receipt-menu' and
 * 'receipt-list'.
 */
const listOf = (id: string) => ({ bizId: 'terminal', pageId: `${id}-page`, menuId: `${id}-menu`, functionId: `${id}-list` })
const page = '/pages/enterprise/form-page/index'
/**
 * The exact match matters because the panel's labels end with a colon: '数量：' is the field of the
 * scanning panel, and '数量' is the one in the form or its row.
 */
const field = ({ top }: Phone, label: string) => top.getByLabel(label, { exact: true })
const readInput = (phone: Phone, label: string) => field(phone, label).inputValue()
const [crate, gauge] = ['6921500300317', '6921500300303']

/** Closes the panel, and returns the values of the form's fields. */
async function finishScanning(phone: Phone, ...labels: string[]) {
  await button(phone, '完成').click()
  // 保存 is awaited as the sign that the panel has gone and the form's own fields can be read.
  await button(phone, '保存').waitFor()
  // Elements without a `value`, such as plain text, yield undefined, and their text is read
  // instead. An empty input yields '', which `??` keeps.
  return Promise.all(labels.map((label) => field(phone, label).evaluate((it: HTMLInputElement) => it.value ?? it.textContent!.trim())))
}

/** Types a code like a terminal that acts as a keyboard, with a pause of 0.3 s before the `rest`. */
async function typeCode({ page }: Phone, code: string, rest = '') {
  // `keysAt` sets the time that the page sees for the keys. The first part shares one moment, the
  // rest follows 300 ms later, and 0 ends this, so a slow machine adds no pauses that would make
  // the code look typed by hand.
  await page.evaluate('keysAt = performance.now()')
  await page.keyboard.type(code)
  if (rest) await page.evaluate('keysAt += 300')
  await page.keyboard.type(rest)
  await page.keyboard.press('Enter')
  await page.evaluate('keysAt = 0')
}

/** Opens a receipt with one line, ready for scanning. */
async function openReceipt() {
  const terminal = await openTerminal('李敏')
  const { phone, top } = terminal
  await openRecord(phone, 'terminal', 'receipt-edit')
  await button(phone, '开始扫码').click()
  // Waits until the stored row is open; a code scanned earlier could arrive before the panel has a
  // row for it.
  await top.getByText('收货明细 1/1').waitFor()
  return terminal
}

/** Opens a new record; its first code stays unchecked until `release` is called. */
async function openMove() {
  const terminal = await openTerminal('李敏')
  const { phone, scan } = terminal
  await phone.open(page, { bizId: 'terminal', functionId: 'move-create' })
  await button(phone, '开始扫码').click()
  await field(phone, '商品条码：').waitFor()
  // The hold has to be in place before the scan, so that the first check can't be answered early.
  // The caller decides when to release it.
  const release = await holdRequests(phone, '**/pda/**')
  await scan(crate)
  return { ...terminal, release }
}

/**
 * This returns at once if the notice isn't there, so it needs codes whose checks have already
 * begun.
 */
const waitUntilChecked = ({ top }: Phone) => top.getByText('待核对').waitFor({ state: 'detached' })
/** The codes of the table, with their counts. */
async function readCounts({ top }: Phone) {
  const rows = top.locator('tbody tr')
  await rows.first().waitFor()
  // Takes the last two cells of each row, the code and its count. An empty count stays '' because
  // the separator before it still splits the text. Two rows with the same code would collapse into
  // one entry, the later one.
  return Object.fromEntries((await rows.allInnerTexts()).map((row) => row.split(/\s+/).slice(-2)))
}

/** A stored row with the code A is open. */
const storedRow: Cell = {
  title: '条码',
  isUnique: false,
  isFirstField: true,
  hasNextField: false,
  appends: false,
  codes: ['A', 'B', 'A'],
  openRow: 2,
  isFree: false,
  isReplaceable: false,
}
const later = { isFirstField: false, title: '箱号' }
const unique = { isUnique: true }
const empty = { codes: [], openRow: -1, isFree: true }
/**
 * The refusals for an occupied field share this ending, which tells the user how to replace the
 * value on purpose.
 */
const occupied = (text: string) => `${text}；要更正，先点一下输入框`
// Each case overrides a few properties of the stored row and names the result: the index of the
// row that counts the code, `newRow`, or the text of a refusal. With the codes A, B, A and row 2
// open, A belongs to row 2 although row 0 has it too, and a unique B belongs to row 1.
test.each<[string, string, Partial<Cell>, number | string]>([
  ['is counted in the open row if it is unique and is already there', 'A', { ...unique, appends: true }, 2],
  ['is counted in another row if it is unique and is already there', 'B', { ...unique, appends: true }, 1],
  ['is counted in another row instead of replacing the box of the open row', 'B', { ...unique, ...later }, 1],
  [
    'is refused if it belongs to another row and the open row still lacks one',
    'B',
    { ...unique, ...later, isFree: true },
    '列表中已有该数据',
  ],
  ['starts a row with 追加, even if the user has selected the article', 'C', { appends: true, isReplaceable: true }, newRow],
  ['starts another row for the same article if it is not unique', 'A', { appends: true }, newRow],
  ['of a box stays in the open row with 追加', 'C', { ...later, appends: true, isFree: true }, 2],
  ['of a box starts a row with 追加 if there is none', 'C', { ...later, ...empty, appends: true }, newRow],
  ['is refused if it is unique, but not in the table', 'C', { ...unique, isFree: true, isReplaceable: true }, '列表中没有该数据'],
  ['is refused if there is no row', 'C', { ...empty }, '列表没有数据且未开启追加'],
  ['is counted in the open row if it is not unique and is already there', 'A', {}, 2],
  ['replaces a value that the user has not entered', 'C', { isFree: true }, 2],
  ['replaces a selected value', 'C', { isReplaceable: true }, 2],
  ['does not replace another article', 'C', {}, occupied('条码已有内容，请换一行或打开追加')],
  ['does not replace an article before a box', 'C', { hasNextField: true }, occupied('条码已有内容，请点下一个')],
  ['does not replace a box', 'C', { ...later, appends: true }, occupied('箱号已有内容，已经是最后一个')],
])('a scanned code %s', (_, code, situation, result) => {
  expect(findRowFor(code, { ...storedRow, ...situation })).toBe(result)
})

test('a scanned code stays in a copied record if it is equal to the copied one', () => {
  const value = { un: 'place', sv: 'A-01', rv: 'A-01' }
  const form = openForm([{ un: 'place', formElements: value }], { extParam: { isEdit: 'New', isCopy: true } })
  form.begin()
  const place = new ScanPlace([{ un: 'place', content: form.listMap.place } as never], form, 'scan')
  // The copied location may be replaced by a scan. After the scan has written the same 'A-01', it
  // may not, so the decision can't rest on comparing the two values; it has to know that a scan
  // has entered it.
  expect(place.cell(false).isFree).toBe(true)
  form.updateVal('place', 'A-01', 'A-01', 'pda')
  expect(place.cell(false).isFree).toBe(false)
})

const [typed, quoted, start] = ['typed', 'quoted', 'start'].map((rv) => ({ un: 'box', sv: rv, rv }))
// Only this object is registered as quoted. The cases below reuse the same object, once in an
// ordinary row and once in a row that the quote has created.
noteQuoted(quoted!)
test.each([
  ['the default of a new row', true, { formElements: start, default: start, wasChanged: true }],
  ['a quoted value', true, { formElements: quoted }],
  ['a value of a row that a quote has created', false, { formElements: quoted, isRowQuoted: true }],
  ['a typed value', false, { formElements: typed, wasChanged: true }],
  ['the value of a stored row, even if it is the default', false, { formElements: start, default: start, wasChanged: false }],
])('whether a scanned box may replace %s: %s', (_, isFree, item) => {
  // The log holds an entry for the typed value alone. Its key joins the row's key and the field,
  // 'row-1 box', and must match `openKey` below.
  const inputLog = new InputLog(item.formElements === typed ? [['row-1 box', 1, false]] : [])
  const openForm = () => ({ listMap: { box: item } })
  const inline = { openAt: 0, openKey: 'row-1', isQuoted: 'isRowQuoted' in item, openForm, textsOf: () => [] }
  const form = { tables: new Map([['rows', { inline }]]), inputLog, copiedAt: 0 }
  const fields = ['code', 'box'].map((un) => ({ un: `rows.${un}`, subform: 'rows', content: { un, title: un } }))
  const place = new ScanPlace(fields as never, form as never, 'scan')
  // Index 0 is the code and index 1 the box. Choosing the box makes `isFirstField` false, and the
  // rules for a later field apply.
  place.curIndex4ScanFieldList = 1
  expect(place.cell(false)).toMatchObject({ isFree, isFirstField: false })
})

// Speed and length decide together. Eight digits pass with 90 ms between the keys but not with
// 110, three digits fail with 60, and two digits fail even with 2 ms, because a user may type a
// count like 24 quickly. The space after BX1 is dropped.
test.each([
  ['6921500300317', 2, '6921500300317'],
  ['BX1 ', 40, 'BX1'],
  ['120', 60, ''],
  ['24', 2, ''],
  ['69215003', 90, '69215003'],
  ['69215003', 110, ''],
])('the text "%s", typed with %d ms between the keys, is recognised as the code "%s"', (text, interval, code) => {
  const typed = new TypedCode()
  // The index of a key gives its time: with 40 ms, F8 comes at 0, B at 40 and X at 80. F8 stands
  // for a key that adds no character and must not become part of the code.
  const press = (key: string, i: number) => typed.press({ key, timeStamp: i * interval } as KeyboardEvent, () => () => {})
  expect(['F8', ...text, 'Enter'].map(press).at(-1)).toBe(code)
})

test('a code whose first key was typed into a form field stays there, even if the panel moves meanwhile', () => {
  const typed = new TypedCode()
  // The callback yields nothing for the first key and a function for the later ones, as if the
  // panel had changed under the typing. The first key decides, so even Enter returns no code.
  const press = (key: string, i: number) => typed.press({ key, timeStamp: i * 2 } as KeyboardEvent, () => (i ? () => {} : undefined))
  expect([...'BX-2', 'Enter'].map(press).join('')).toBe('')
})

test('codes that are scanned during the check of the first one fill the next fields', async () => {
  const { phone, top, scan, page: screen, release } = await openMove()
  // The count is typed while the first code is still being checked. The two locations scanned
  // after it must still go to the next fields, and the 7 must survive until the end.
  await field(phone, '数量：').click()
  await screen.keyboard.type('7')
  await scan('A-01-01')
  await scan('B-02-02')
  release()
  await waitForMessage(phone, '已经是最后一个')
  expect(await readInput(phone, '新货位：')).toBe('B-02-02')
  // The old message has to go first, so that the next wait can't be satisfied by it.
  await waitForMessageGone(phone, '已经是最后一个')

  await scan(gauge)
  await waitForMessage(phone, `${gauge}没有录入：${occupied('新货位已有内容，已经是最后一个')}`)
  expect(await readInput(phone, '新货位：')).toBe('B-02-02')
  // Tapping the field allows the next scan to replace its value. Without the tap, the code just
  // before was refused and B-02-02 stayed.
  await field(phone, '新货位：').click()
  await scan('B-02-03')
  await expect.poll(() => readInput(phone, '新货位：')).toBe('B-02-03')
  await button(phone, '上一个').click()
  await field(phone, '原货位：').waitFor()
  expect(await finishScanning(phone, '商品条码', '原货位', '新货位')).toEqual([crate, 'A-01-01', 'B-02-03'])
  await top.locator('.form-row', { hasText: '数量' }).getByText('7', { exact: true }).waitFor()
})

test('tapping 下一个 twice while a code is being checked does not skip a field', async () => {
  const { phone, scan, release } = await openMove()
  await button(phone, '下一个').click()
  // The first code is unchecked, so the panel will move on by itself once it is accepted. Two taps
  // must not add further steps: A-01-01 has to land in 原货位, and 新货位 stays empty.
  await button(phone, '下一个').click()
  await scan('A-01-01')
  release()
  await waitUntilChecked(phone)
  expect(await finishScanning(phone, '商品条码', '原货位', '新货位')).toEqual([crate, 'A-01-01', ''])
})

test('after 上一个 at the first field, the next scan replaces its code, even during the check of this code', async () => {
  const { phone, scan, release } = await openMove()
  // There is no field before the first one, but the tap still means that the user wants to correct
  // this code. The next scan therefore replaces it, although the server hasn't answered for the
  // old one.
  await button(phone, '上一个').click()
  await waitForMessage(phone, '已经是第一个')
  await scan(gauge)
  release()
  await waitUntilChecked(phone)
  expect(await finishScanning(phone, '商品条码', '原货位')).toEqual([gauge, ''])
})

test('after 上一个 and 下一个, the next scan fills the code field, not the order number', async () => {
  const { phone, top, scan } = await openReceipt()
  const code = '6921500300100'
  const release = await holdRequests(phone, '**/pda/**', { times: 1 })
  // The first hold takes one request and this one takes those after it, so the test can answer the
  // first check while the second one stays open.
  const releaseNext = await holdRequests(phone, '**/pda/**', { skip: 1 })
  await scan(code)
  await button(phone, '上一个').click()
  await button(phone, '下一个').click()
  await scan(code)
  await button(phone, '上一个').click()
  release()
  await top.getByText('还有1个待核对').waitFor()
  await button(phone, '下一个').click()
  await scan(code)
  releaseNext()
  await waitUntilChecked(phone)
  await button(phone, '完成').click()
  // The stored row has 12 pieces, and the three scans make 15. Had one scan gone to the field
  // before, the order number would have changed instead.
  expect(await readCounts(phone)).toEqual({ [code]: '15' })
  expect(await readInput(phone, '采购单号')).toBe('CG-20261201-0001')
})

test('a stored transfer is scanned again without a tap', async () => {
  const { phone, scan } = await openTerminal('李敏')
  await openRecord(phone, 'terminal', 'move-edit')
  await button(phone, '开始扫码').click()
  // The fields already have values, but these belong to the stored record and not to this round of
  // scanning, so three scans replace them one after another.
  for (const code of [crate, 'A-09-01', 'B-09-01']) await scan(code)
  await waitUntilChecked(phone)
  expect(await finishScanning(phone, '商品条码', '原货位', '新货位')).toEqual([crate, 'A-09-01', 'B-09-01'])
})

test("a piece's serial number and box share a row, and each scan uses 追加 as it was set then", async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await phone.open(page, { bizId: 'terminal', functionId: 'piece-create' })
  await button(phone, '开始扫码').click()
  const append = top.getByRole('switch', { name: '追加' })
  // Two quick taps must both count, so the switch ends where it started, which is on.
  await append.dblclick()
  expect(await append.getAttribute('aria-checked')).toBe('true')
  // The user begins to type the code, then scans it.
  await field(phone, '序列号：').tap()
  await screen.keyboard.type('SN')
  // The pause makes the two letters count as typed by hand. The scanned SN-1 then replaces them
  // instead of being appended.
  await screen.waitForTimeout(1000)
  await scan('SN-1')
  await field(phone, '箱号：').click()
  await scan('BX-1')
  await waitForMessage(phone, '已经是最后一个')
  await waitForMessageGone(phone, '已经是最后一个')
  // The panel is still at the box, which already holds BX-1 and is the last field. SN-2 is refused
  // there and has to be scanned again at the serial number.
  await scan('SN-2')
  await waitForMessage(phone, `SN-2没有录入：${occupied('箱号已有内容，已经是最后一个')}`)
  await button(phone, '上一个').click()
  await field(phone, '序列号：').waitFor()
  await scan('SN-2')
  // 追加 is turned off right after SN-2 was scanned. SN-2 must still start its own row, because the
  // switch was on at that moment.
  await append.click()
  await scan('BX-1')
  await top.getByText('序列号 2/2').waitFor()
  // Types into a field that the user has tapped.
  await button(phone, '上一个').click()
  await field(phone, '序列号：').waitFor()
  await top.locator('.form-row').getByLabel('箱号', { exact: true }).fill('')
  await screen.keyboard.type('BX-2')
  await screen.keyboard.press('Enter')
  // The user types the code of a damaged label without Enter, then scans the box.
  await append.click()
  await field(phone, '序列号：').tap()
  await screen.keyboard.type('SN-3')
  // After 1.1 s, the keys of BX-3 can't be taken for a continuation of SN-3, so the row gets both
  // values although Enter was never pressed for the first.
  await screen.waitForTimeout(1100)
  await typeCode(phone, 'BX-3')
  await button(phone, '完成').click()
  const rows = top.locator('tbody tr')
  await rows.nth(2).waitFor()
  expect((await rows.allInnerTexts()).map((row) => row.split(/\s+/).slice(-2))).toEqual([
    ['SN-1', 'BX-1'],
    ['SN-2', 'BX-2'],
    ['SN-3', 'BX-3'],
  ])
})

test('a receipt counts scanned and typed goods, and after the save the next scanned order number opens a new receipt', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏', { delaySeed: 'slow' })
  await phone.open(list, listOf('receipt'))
  await top.locator('article').first().waitFor()
  // In the list, a scanned order number opens a new receipt that already contains it.
  await scan('CG-1')
  await button(phone, '开始扫码').click()
  const append = top.getByRole('switch', { name: '追加' })
  await append.click()
  await scan(crate)
  await scan(gauge)
  await pause(phone)
  // The switch goes off again after both articles have been scanned, so the later scans have to
  // find their existing rows.
  await append.click()
  await top.getByText('收货明细 2/2').waitFor()
  // On the row's own number keys, without 确认.
  await field(phone, '数量').click()
  // The user sets 5 and doesn't confirm. The next scan of the same article must first keep this
  // value and then add its piece: 5 + 1 = 6.
  await button(phone, '5').last().click()
  await scan(gauge)
  await expect.poll(() => readInput(phone, '数量：')).toBe('6')
  // The user types the code of a damaged label.
  await field(phone, '条码：').tap()
  await screen.keyboard.type(crate)
  // The terminal's own report of a typed code would arrive at once.
  await screen.waitForTimeout(1000)
  // The first scan, the typed code and this scan make 3 for this article. The second before it
  // keeps the last two apart; closer together, they would count as one code reported twice.
  await scan(crate)
  await button(phone, '完成').click()
  const rows = top.locator('tbody tr')
  await rows.nth(1).waitFor()
  expect((await rows.allInnerTexts()).map((row) => row.split(/\s+/).slice(-2))).toEqual([
    [crate, '3'],
    [gauge, '6'],
  ])
  expect(await readInput(phone, '采购单号')).toBe('CG-1')

  await button(phone, '保存').click()
  // The first CG-2 opens the next receipt, and its repetition is dropped without a message. CG-3
  // is a different code that nothing can take, so the user has to be told.
  for (const code of ['CG-2', 'CG-2', 'CG-3']) await scan(code)
  await waitForMessage(phone, '这里没有开始扫码，CG-3没有录入')
  expect(await screen.evaluate(`wasMessageShown('这里没有开始扫码，CG-2没有录入')`)).toBe(false)
  await expect.poll(() => readInput(phone, '采购单号')).toBe('CG-2')
  // Sorting the list must not open a third one.
  await screen.goBack()
  await top.locator('article', { hasText: 'CG-1' }).first().waitFor()
  await top.getByRole('navigation', { name: '排序' }).getByText('收货日期').click()
  // Gives a wrongly opened form time to appear; without the pause, the count of 0 could be read
  // too early.
  await screen.waitForTimeout(500)
  expect(await screen.locator('.form-page').count()).toBe(0)
})

test('a code scanned during a save, or before the next empty form has loaded, is reported as not entered', async () => {
  const { phone, scan } = await openTerminal('李敏')
  await phone.open(page, { bizId: 'terminal', functionId: 'piece-create' })
  const saveBatch = async () => {
    await field(phone, '批次').fill('2026-13')
    await button(phone, '保存').click()
  }
  // An empty 批次 is the sign that the saved form has been replaced by a new one.
  const expectNewForm = () => expect.poll(() => readInput(phone, '批次')).toBe('')
  await field(phone, '批次').waitFor()
  // Holds the definition of the next form, so the save has succeeded but there is no new form yet
  // when the code is scanned.
  const release = await holdRequests(phone, /dataCreateFunctionShowFormDef/)
  await saveBatch()
  await waitForMessage(phone, '数据保存成功')
  await scan(crate)
  await waitForMessage(phone, `这里没有开始扫码，${crate}没有录入`)
  release()
  await expectNewForm()
  await saveBatch()
  await expectNewForm()

  // Several commands share this address, so the hold looks for the word of the save in the request
  // and lets the others pass.
  const releaseSave = await holdRequests(phone, /piece-create\/excuter/, { word: 'dataCreateFunctionSaveFormData' })
  await saveBatch()
  await scan(gauge)
  await waitForMessage(phone, `这里没有开始扫码，${gauge}没有录入`)
  releaseSave()
  await expectNewForm()
})

test('a code scanned while the page after a save is loading opens the next receipt', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await screen.route('**/receipt-create/excuter*', async (call) => {
    // The same address serves other commands too. Only the answer to the save gets the additional
    // text that the page after it displays.
    if (!call.request().postData()?.includes('dataCreateFunctionSaveFormData')) return call.fallback()
    const response = await call.fetch()
    const { data, ...envelope } = await response.json()
    await call.fulfill({ response, json: { ...envelope, data: { ...data, outPageAlert: '收货已提交' } } })
  })
  await phone.open(list, listOf('receipt'))
  await top.locator('article').first().waitFor()
  await scan('CG-1')
  await expect.poll(() => readInput(phone, '采购单号')).toBe('CG-1')
  const release = await holdRequests(phone, /form-interim/)
  // The wait starts before the tap, because the request could otherwise be over before anyone
  // listens. Once it has been sent, CG-2 is scanned between the save and its page.
  const nextPage = screen.waitForRequest(/form-interim/)
  await button(phone, '保存').click()
  await nextPage
  await scan('CG-2')
  release()
  await top.getByText('收货已提交').waitFor()
  // The receipt for CG-2 lies below the page with the message, so going back reveals it.
  await screen.goBack()
  await expect.poll(() => readInput(phone, '采购单号')).toBe('CG-2')
})

test('if the user leaves a receipt that the server then refuses, the next scanned order number opens only one receipt', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await phone.open(list, listOf('receipt'))
  await top.locator('article').first().waitFor()
  const expectOrder = (order: string) => expect.poll(() => readInput(phone, '采购单号')).toBe(order)
  const openReceiptFor = (order: string) => scan(order).then(() => expectOrder(order))
  await openReceiptFor('CG-1')
  const command = 'dataCreateFunctionSaveFormData'
  await phone.control('fault', { path: 'receipt-create/excuter', command, code: 500, msg: '采购单已关闭' })
  // The refusal is prepared first and then held back, so the user can leave the receipt and open
  // CG-2 before the server's answer arrives.
  const release = await holdRequests(phone, /receipt-create\/excuter/, { word: command, times: 1 })
  await button(phone, '保存').click()
  await screen.goBack()
  await top.locator('article').first().waitFor()
  await openReceiptFor('CG-2')
  release()
  await button(phone, '取消').click()
  // The refused receipt has returned above the one for CG-2. After its second save, CG-2 appears
  // again, and no further receipt may open for it.
  await expectOrder('CG-1')
  await button(phone, '保存').click()
  await expectOrder('CG-2')

  const searches: string[] = []
  screen.on('request', (request) => void searches.push(request.url()))
  await screen.goBack()
  await top.locator('article', { hasText: 'CG-1' }).waitFor()
  await openReceiptFor('CG-3')
  // Records the requests from here on. If CG-2 were still waiting somewhere, the return to the
  // list would look it up again.
  expect(searches.filter((url) => url.includes('CG-2'))).toEqual([])
})

test('goods that are scanned into an existing receipt add no rows if the user may not add any', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await screen.route('**/functions/receipt-edit/info*', async (call) => {
    // Removes the permission to add rows. The list of permissions is JSON inside a JSON string, so
    // the quotes in the text carry backslashes.
    const response = await call.fetch()
    await call.fulfill({ response, body: (await response.text()).replace('\\"NEW\\",', '') })
  })
  await openRecord(phone, 'terminal', 'receipt-edit')
  await button(phone, '开始扫码').click()
  await scan('6921500300100')
  // The existing row has 12 pieces, and the scan adds one. A known article still counts without
  // the permission; the unknown one is refused below.
  await expect.poll(() => readInput(phone, '数量：')).toBe('13')
  await scan(gauge)
  await waitForMessage(phone, `${gauge}没有录入：列表中没有该数据`)
  expect(await top.getByRole('switch', { name: '追加' }).count()).toBe(0)
  await button(phone, '完成').click()
  await expect.poll(() => readInput(phone, '采购单号')).toBe('CG-20261201-0001')
})

/** An order number in a receipt replaces the goods with those of the order. */
async function quoteOrders(screen: Phone['page']) {
  const quote = { id: 'order-quote', srcFormName: '采购单', config: JSON.stringify({ bindElement: 'inputbox1', logicModel: 'Auto' }) }
  await screen.route('**/quotefuncsearchlist*', (call) => call.fulfill({ json: { code: 0, data: [quote] } }))
  const orders: Record<string, string[]> = { 'CG-1': [crate, '6921500300100'], 'CG-2': [gauge, crate] }
  await screen.route('**/order-quote/**', (call) => {
    // The request is an encoded form whose `formDataJson` field is JSON text, so it is decoded
    // twice to reach the order number in inputbox1.
    const { formElements } = JSON.parse(new URLSearchParams(call.request().postData()!).get('formDataJson')!)
    const codes = orders[formElements.find(({ un }: { un: string }) => un === 'inputbox1').sv]!
    const selectDatas = codes.map((code) => ({ formElements: [{ un: 'inputbox2', sv: code, rv: code }] }))
    const formDataJson = JSON.stringify({ formElements: [{ un: 'subform1', rv: { selectDatas } }] })
    // The answer nests JSON text as well. [0, 1] marks both rows of subform1 as new, which fits
    // because each order here has two articles.
    return call.fulfill({ json: { code: 0, data: { formDataJson, insertSubDatas: { subform1: [0, 1] } } } })
  })
}

test('after another order number is scanned into a receipt, goods are counted in the rows of the new order', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  // The routes have to exist before the form opens, as it asks for its quotes while loading.
  await quoteOrders(screen)
  await phone.open(list, listOf('receipt'))
  await top.locator('article').first().waitFor()
  await scan('CG-1')
  await top.locator('tbody tr', { hasText: crate }).waitFor()
  await button(phone, '开始扫码').click()
  await top.getByText('收货明细 1/2').waitFor()
  const scanAfterOrder = async (order: string) => {
    await button(phone, '上一个').click()
    await field(phone, '采购单号：').waitFor()
    for (const code of [order, crate]) await scan(code)
  }
  // Holds the rows of CG-2, so the article is first counted in a row of the old order. That row is
  // what the question about replacing refers to.
  let release = await holdRequests(phone, '**/order-quote/**')
  await scanAfterOrder('CG-2')
  await expect.poll(() => readInput(phone, '数量：')).toBe('1')
  release()
  await screen.getByText('「收货明细」中已填写的 1 行将被替换').waitFor()
  // Scanned while the question is open. Now two rows have counts instead of one, so the first
  // consent no longer covers them, and the app asks again with the new number.
  await scan('6921500300100')
  await top.getByText('收货明细 2/2').waitFor()
  await clickInDialog(phone, '替换')
  await screen.getByText('「收货明细」中已填写的 2 行将被替换').waitFor()
  await clickInDialog(phone, '替换')
  await top.locator('tbody tr', { hasText: gauge }).waitFor()

  // This time the order's rows arrive before the check of the article. The article must then be
  // counted in the new row: this scan and the one below make 2, and the other article keeps an
  // empty count.
  release = await holdRequests(phone, '**/pda/**')
  await scanAfterOrder('CG-1')
  await top.locator('tbody tr', { hasText: '6921500300100' }).waitFor()
  release()
  await top.getByText('收货明细 1/2').waitFor()
  await scan(crate)
  await button(phone, '完成').click()
  expect(await readCounts(phone)).toEqual({ [crate]: '2', '6921500300100': '' })
})

/** Scans an order into a new receipt, where codes may repeat: its two rows appear after the panel has moved on to the goods. */
async function scanOrder() {
  const terminal = await openTerminal('李敏')
  const { phone, top, page: screen, scan } = terminal
  await quoteOrders(screen)
  await screen.route(/dataCreateFunctionShowFormDef/, async (call) => {
    const response = await call.fetch()
    // Makes the code field accept repetitions. The definition is JSON text nested in JSON, so the
    // pattern allows for one or more backslashes before the quote.
    await call.fulfill({ response, body: (await response.text()).replace(/(isSole\\+":)true/, '$1false') })
  })
  await phone.open(page, { bizId: 'terminal', functionId: 'receipt-create' })
  await button(phone, '开始扫码').click()
  // Delays the rows of the order until the panel shows 条码, which gives the sequence that the
  // callers of this function need.
  const release = await holdRequests(phone, '**/order-quote/**')
  await scan('CG-1')
  await field(phone, '条码：').waitFor()
  release()
  await top.locator('tbody tr', { hasText: crate }).waitFor()
  return terminal
}

test('if codes may repeat, scanned goods of the order are counted in their rows, and other goods are refused', async () => {
  const { phone, top, scan } = await scanOrder()
  await scan(crate)
  await top.getByText('收货明细 1/2').waitFor()
  await expect.poll(() => readInput(phone, '数量：')).toBe('1')

  // 追加 is off in this test. The user moves to the second row by hand, enters 5, and returns to it
  // after a look at the first, so this row is open when the unknown article is scanned.
  await button(phone, '下一行').click()
  await typeNumber(phone, '数量', '5')
  await button(phone, '上一行').click()
  await top.getByText('收货明细 1/2').waitFor()
  await button(phone, '下一行').click()
  await top.getByText('收货明细 2/2').waitFor()
  await scan(gauge)
  // The open row already has an article, and the code isn't in the table. It must neither
  // overwrite the article nor start a row.
  await waitForMessage(phone, `${gauge}没有录入：${occupied('条码已有内容，请换一行或打开追加')}`)
  await button(phone, '完成').click()
  expect(await readCounts(phone)).toEqual({ [crate]: '1', '6921500300100': '5' })
})

test('a code that is scanned after 下一行 belongs to the next row, even if the previous code is still being checked', async () => {
  const { phone, top, scan } = await scanOrder()
  const release = await holdRequests(phone, '**/pda/**')
  await scan(crate)
  // The first code is still unchecked. Its row was fixed when it was scanned, so moving on must
  // not carry it along to the second row.
  await button(phone, '下一行').click()
  await scan('6921500300100')
  // The switch is turned on after both scans, so it must not make either of them start a row. Two
  // rows with one piece each prove this.
  await top.getByRole('switch', { name: '追加' }).click()
  release()
  await top.getByText('收货明细 2/2').waitFor()
  await button(phone, '完成').click()
  expect(await readCounts(phone)).toEqual({ [crate]: '1', '6921500300100': '1' })
})

test('without a response, scanned codes are counted later, or listed as missing after 完成', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await openRecord(phone, 'terminal', 'receipt-edit')
  await button(phone, '开始扫码').waitFor()
  await scan(crate)
  await waitForMessage(phone, `这里没有开始扫码，${crate}没有录入`)
  // The connection is lost: scripts that the app hasn't loaded yet can't load any more.
  await screen.route(/\.js(\?|$)/, (call) => call.abort())
  await button(phone, '开始扫码').click()
  await top.getByText('收货明细 1/1').waitFor()
  await top.getByRole('switch', { name: '追加' }).click()
  // Breaks the connection before a check reaches the server. Both codes still have to be counted
  // once the app repeats it, which gives three rows with the stored one.
  await phone.control('fault', { path: '/pda/checkFieldFormula', break: 'before' })
  await scan(crate)
  await scan(gauge)
  await top.getByText('收货明细 3/3').waitFor()
  await waitUntilChecked(phone)

  await screen.route('**/pda/**', (call) => call.abort())
  await field(phone, '数量：').click()
  // The count of the open row, the one for the second article, becomes 0. The message below lists
  // this entry too, as it was made while the server couldn't be reached.
  await screen.keyboard.type('0')
  for (const code of [crate, crate, 'X-1', 'X-2']) await scan(code)
  await button(phone, '完成').click()
  const confirmation = screen.getByRole('alertdialog')
  // Repeated codes are listed once with their number, in the order of the first scan. The line
  // with 数量0 stands for the count that the user has typed.
  const missing = `${gauge}，数量0\n${crate} × 2\nX-1\nX-2`
  expect(await confirmation.getByRole('paragraph').innerText()).toBe(`没有收到服务器的答复，以下条码没有录入：\n${missing}`)
  await screen.unroute('**/pda/**')
  await confirmation.getByRole('button', { name: '继续等待' }).click()
  // With the connection back, the waiting codes are checked. The first article gets 1 + 2 = 3
  // pieces, and the two unknown codes are refused by name.
  await waitForMessage(phone, '条码 X-1 不在库存中；条码 X-2 不在库存中')
  await button(phone, '完成').click()
  expect(await readCounts(phone)).toEqual({ '6921500300100': '12', [crate]: '3', [gauge]: '0' })
})

test('codes scanned after the login has expired, even on the login page, are counted after the next login', async () => {
  const { phone, top, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  // Ends the login on the server, so the check of the next code fails and the app opens the login
  // page while this code is still waiting.
  await phone.control('expire')
  await scan(crate)
  await top.getByText('账号密码登录').waitFor()
  await top.getByLabel('手机号').fill('138')
  await scan(gauge)
  await phone.page.keyboard.type('0000')
  // The scan in between has left no characters in the phone number, although the cursor was in
  // that field: 138 and 0000 make 1380000.
  expect(await top.getByLabel('手机号').inputValue()).toBe('1380000')
  await button(phone, '返回').click()
  await scan(crate)
  await button(phone, '完成').click()
  await button(phone, '重新登录').click()
  await top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await top.getByText('收货明细 2/3').waitFor()
  await button(phone, '完成').click()
  // The first article was scanned once before the login page and once after leaving it, and the
  // second one on the login page itself. None of the three is lost or counted twice.
  expect(await readCounts(phone)).toEqual({ '6921500300100': '12', [crate]: '2', [gauge]: '1' })
})

test('if the user discards a code without a response, only codes scanned during the confirmation count, even if the connection is back', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  await screen.route('**/pda/**', (call) => call.abort())
  await scan(crate)
  await button(phone, '完成').click()
  const skipButton = screen.getByRole('alertdialog').getByRole('button', { name: '不录入' })
  await skipButton.waitFor()
  await scan(gauge)
  // Starts to wait before the connection returns, so the answer can't be missed. The app repeats
  // the check by itself while the user still has the question open.
  const response = screen.waitForResponse('**/pda/**')
  await screen.unroute('**/pda/**')
  await response
  // The user discards the first article although the server could check it by now. The second one
  // was scanned after the question had appeared, so it isn't part of that decision and still
  // counts.
  await skipButton.click()
  await top.getByText('收货明细 2/2').waitFor()
  await button(phone, '完成').click()
  expect(await readCounts(phone)).toEqual({ '6921500300100': '12', [gauge]: '1' })
})

test('scanned codes that the server has not checked yet are counted after a restart of the app', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  await screen.route('**/pda/**', (call) => call.abort())
  for (const code of [crate, gauge, crate]) await scan(code)
  // The app ends with three unchecked codes. They must have been stored when they were scanned, as
  // the end leaves no time for the answers.
  await endApp(phone)
  await screen.unroute('**/pda/**')
  await button(phone, '继续填写').click()
  await top.getByText('收货明细 2/3').waitFor()
  await scan(gauge)
  await button(phone, '完成').click()
  // Two scans of the first article were waiting, and the second one has one waiting and one new
  // scan. Both give 2, so no code is lost or repeated.
  expect(await readCounts(phone)).toEqual({ '6921500300100': '12', [crate]: '2', [gauge]: '2' })
})

test('after a second restart of the app, a new article still gets its own row', async () => {
  const { phone, top, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  await scan(crate)
  await top.getByText('收货明细 2/2').waitFor()
  // The second round restores what the first one has restored. An error in the keys of the rows
  // might not show before that, when a new row could meet one that already exists.
  for (let i = 0; i < 2; i++) {
    await endApp(phone)
    await button(phone, '继续填写').click()
    // Unlike in the previous test, no codes are waiting after the restart, so the test opens the
    // panel itself.
    await button(phone, '开始扫码').click()
    await top.getByText('收货明细 2/2').waitFor()
  }
  await scan(gauge)
  await top.getByText('收货明细 3/3').waitFor()
  await button(phone, '完成').click()
  expect(await readCounts(phone)).toEqual({ '6921500300100': '12', [crate]: '1', [gauge]: '1' })
})

test('after a restart while the user types a count, the next scan fills the next field', async () => {
  const { phone, top, page: screen, scan, release } = await openMove()
  await field(phone, '数量：').click()
  await screen.keyboard.type('7')
  release()
  await expect.poll(() => readInput(phone, '商品条码')).toBe(crate)
  // The app ends while the cursor is in the count. The restored panel must continue at 原货位, the
  // field after the checked code, and must keep the 7.
  await endApp(phone)
  await button(phone, '继续填写').click()
  await field(phone, '原货位：').waitFor()
  await scan('A-01-01')
  expect(await finishScanning(phone, '商品条码', '原货位')).toEqual([crate, 'A-01-01'])
  await top.locator('.form-row', { hasText: '数量' }).getByText('7', { exact: true }).waitFor()
})

test('a scan still replaces the selected value after a restart of the app', async () => {
  const { phone, scan } = await openTerminal('李敏')
  await phone.open(page, { bizId: 'terminal', functionId: 'move-create' })
  await button(phone, '开始扫码').click()
  for (const code of [crate, 'A-01-01', 'B-02-02']) await scan(code)
  await waitForMessage(phone, '已经是最后一个')
  // The tap marks the value as one that the next scan may replace. This mark has to survive the
  // restart, or B-02-03 would be refused because the field is occupied.
  await field(phone, '新货位：').click()
  await endApp(phone)
  await button(phone, '继续填写').click()
  await button(phone, '开始扫码').click()
  await scan('B-02-03')
  expect(await finishScanning(phone, '新货位')).toEqual(['B-02-03'])
})

test('the scanned code that has opened a record is not counted again when the record is restored after a restart', async () => {
  const { phone, top, scan } = await openTerminal('李敏')
  const ids = { bizId: 'showcase', pageId: 'everything-page', menuId: 'everything-menu', functionId: 'everything-list' }
  await phone.open(list, ids)
  await top.locator('article').first().waitFor()
  await scan(crate)
  await button(phone, '关闭').click()
  // Sets the number of scans to 5 by hand. If the code that opened the record were applied again
  // after the restart, the number would no longer be 5.
  await typeNumber(phone, '扫码次数', '5')
  await endApp(phone)
  await button(phone, '继续填写').click()
  await button(phone, '关闭').click()
  await expect.poll(() => field(phone, '扫码次数').innerText()).toBe('5')
})

test('a count that the user enters includes all pieces scanned before, even if their codes are still being checked', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  const code = '6921500300100'
  const count = field(phone, '数量：')
  const scanUnchecked = async () => {
    // Each round needs its own hold, because the test releases the previous one. The three scans
    // stay unchecked until then.
    const release = await holdRequests(phone, '**/pda/**')
    for (let i = 0; i < 3; i++) await scan(code)
    return release
  }
  let release = await scanUnchecked()
  await top.getByText('还有3个待核对').waitFor()
  await count.click()
  release()
  await waitUntilChecked(phone)
  // The stored 12 and the three scans make 15. The user has already tapped the field but not typed
  // yet, so the scans must still be added.
  expect(await count.inputValue()).toBe('15')
  await screen.keyboard.type('20')

  release = await scanUnchecked()
  await count.click()
  // The user has seen all three pieces when typing 30, so their late answers must not raise it.
  // Only the piece scanned afterwards counts: 30 + 1 = 31.
  await screen.keyboard.type('30')
  await scan(code)
  release()
  await waitUntilChecked(phone)
  expect(await count.inputValue()).toBe('31')

  release = await scanUnchecked()
  // The same rule holds for the app's own number keys: 40 includes the three unchecked pieces, and
  // the next scan makes 41.
  await typeNumber(phone, '数量', '40')
  await expect.poll(() => count.inputValue()).toBe('40')
  await scan(code)
  release()
  await waitUntilChecked(phone)
  expect(await count.inputValue()).toBe('41')

  release = await scanUnchecked()
  await typeNumber(phone, '数量', '50')
  await expect.poll(() => count.inputValue()).toBe('50')
  // The order of scans and typed count must be stored too. After the restart the three codes are
  // checked again, but 50 was entered after them and has to stay.
  await endApp(phone)
  release()
  await button(phone, '继续填写').click()
  await top.getByText('收货明细 1/1').waitFor()
  await waitUntilChecked(phone)
  expect(await count.inputValue()).toBe('50')
})

test('a scanned code closes a project after a confirmation, and the list ignores codes while the confirmation is open', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await phone.open(list, listOf('project'))
  const second = top.locator('article', { hasText: 'XM-2' })
  await second.waitFor()
  await scan('XM-2')
  const confirmation = screen.getByRole('alertdialog')
  await confirmation.getByText('确认关闭项目').waitFor()
  // The question is open, so this code must neither change the pending action nor wait for its
  // turn. XM-3 stays 进行中, and no second question appears.
  await scan('XM-3')
  await confirmation.getByRole('button', { name: '确认' }).click()
  await second.getByText('已关闭').waitFor()
  expect(await confirmation.count()).toBe(0)
  expect(await top.locator('article', { hasText: 'XM-3' }).innerText()).toContain('进行中')
})

test('a project code in the search field of a list has no effect until the user presses the search key', async () => {
  const { phone, top, page: screen } = await openTerminal('李敏')
  await phone.open(list, listOf('project'))
  const project = top.locator('article', { hasText: 'XM-2' })
  await project.waitFor()
  await top.getByRole('searchbox').fill('XM-2')
  // With the code, the list would find only this project, and ask whether to close it.
  const expectFullReload = async (act: () => Promise<unknown>) => {
    // Listens before the action, so a quick request isn't missed. Its address must not contain the
    // typed code, which has not been confirmed with the search key.
    const reload = screen.waitForRequest(/getFormDataList/)
    await act()
    expect((await reload).url()).not.toContain('XM-2')
  }
  await expectFullReload(() => top.getByRole('navigation', { name: '排序' }).getByText('状态').click())
  await project.getByRole('button', { name: '打开' }).click()
  await top.locator('.form-page').getByText('XM-2').waitFor()
  // Returning from a record reloads the list as well, and the code is still in the search field
  // then.
  await expectFullReload(() => screen.goBack())
})

test('codes that a terminal types like a keyboard count once, even if it also reports them as scans', async () => {
  const { phone, top, page: screen } = await openReceipt()
  const typeWithScanner = (code: string) => typeCode(phone, code)
  const expectCount = (count: string) => expect.poll(() => readInput(phone, '数量：')).toBe(count)
  const code = '6921500300100'
  await typeWithScanner(code)
  await expectCount('13')
  await typeWithScanner(code)
  await expectCount('14')
  // All keys have the same time, however slow the machine is.
  const typeAtOnce = (text: string, isReported = false) =>
    screen.evaluate(
      ([keys, reportedCode]) => {
        const { handheldScanner } = (window as unknown as { bridges: { handheldScanner: { play(text: string): void } } }).bridges
        const input = document.activeElement as HTMLInputElement
        // Plays the terminal's own report just before the same code arrives as keys. Both belong
        // to one scan, so the count may rise by one piece only.
        if (reportedCode) handheldScanner.play(reportedCode)
        for (const key of [...keys!, 'Enter']) {
          input.dispatchEvent(new KeyboardEvent('keydown', { key }))
          if (key === 'Enter') continue
          // A dispatched key event doesn't insert text, so the script writes each character at the
          // cursor and then announces it. Enter adds nothing and is skipped.
          input.setRangeText(key, input.selectionStart!, input.selectionEnd!, 'end')
          input.dispatchEvent(new Event('input'))
        }
      },
      [text, isReported ? text : ''],
    )
  await typeAtOnce(code, true)
  await expectCount('15')

  // Wherever the user has tapped the page, it is read as a code.
  await top.getByRole('heading', { name: /收货明细/ }).click()
  await typeWithScanner(code)
  await expectCount('16')
  await top.getByText('条码：').click()
  await typeWithScanner(code)
  await expectCount('17')
  // Two taps leave 追加 as it was, but the switch now has the focus. The typed code must be
  // recognised there, and its Enter must not change the count in another way.
  await top.getByRole('switch', { name: '追加' }).dblclick()
  await typeWithScanner(code)
  await expectCount('18')
  await typeNumber(phone, '数量', '20')
  await typeWithScanner(code)
  await expectCount('21')
  await field(phone, '数量').click()
  // The 7 isn't confirmed when the code arrives. It is kept as the new count, and the code adds
  // one piece: 7 + 1 = 8.
  await button(phone, '7').last().click()
  await typeWithScanner(code)
  await expectCount('8')
  await field(phone, '数量：').click()
  await screen.keyboard.type('24')
  // The pause separates the count typed by hand from the code. Without it, 24 could be read as the
  // beginning of the code.
  await screen.waitForTimeout(300)
  await typeAtOnce(code)
  await expectCount('25')
  await waitForClosedSheets(phone)

  // On the terminal's own keys, while the number keys of the app are open.
  await field(phone, '数量').click()
  // With 150 ms between them, the two digits are typing by hand, so Enter confirms a count of 24
  // and doesn't report a code.
  await screen.keyboard.type('24', { delay: 150 })
  await screen.keyboard.press('Enter')
  await expectCount('24')
  expect(await readInput(phone, '条码：')).toBe(code)
  await top.locator('.form-row').getByLabel('条码', { exact: true }).click()
  await typeAtOnce(code)
  await expectCount('25')
  expect(await readInput(phone, '条码：')).toBe(code)
  // The terminal pauses for 300 ms after six characters. The two parts must still form one code
  // and raise the count from 25 to 26.
  await typeCode(phone, code.slice(0, 6), code.slice(6))
  await expectCount('26')
})

test('each scanned article gets the count that the user has entered after its scan, however late the server responds', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏', { delaySeed: 'slow' })
  await openRecord(phone, 'terminal', 'receipt-edit')
  await button(phone, '开始扫码').click()
  await top.getByText('收货明细 1/1').waitFor()
  await top.getByRole('switch', { name: '追加' }).click()
  // The codes are too large to be array indices, so Object.entries keeps the order in which they
  // are written here, and the scans follow it.
  const boxes = { [gauge]: '8', '6921500300114': '24', [crate]: '6' }
  for (const [code, count] of Object.entries(boxes)) {
    await scan(code)
    await field(phone, '数量：').click()
    // The count is typed without waiting for the check of the article. It belongs to the code
    // scanned last, even if the row for that code doesn't exist yet.
    await screen.keyboard.type(count)
  }
  await button(phone, '完成').click()
  expect(await readCounts(phone)).toEqual({ '6921500300100': '12', ...boxes })
})

test("a row stays open while a terminal types a code into it, and doesn't keep this code", async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  // However late the response is, there is no pause between the keys.
  await screen.evaluate('keysAt = 1e9')
  await top.getByRole('switch', { name: '追加' }).click()
  const release = await holdRequests(phone, '**/pda/**')
  await scan(crate)
  await top.locator('.form-row').getByLabel('条码', { exact: true }).click()
  // The terminal has typed six of the thirteen digits into the open row when the answer for the
  // other article arrives. Opening the new row now would split the code between two fields.
  await screen.keyboard.type(gauge.slice(0, 6))
  const responseReceived = screen.waitForResponse('**/pda/**')
  release()
  await (await responseReceived).finished()
  // Gives the app time to act on the answer, so a premature change of the row would show in the
  // result.
  await screen.waitForTimeout(100)
  await screen.keyboard.type(gauge.slice(6))
  await screen.keyboard.press('Enter')
  await button(phone, '完成').click()
  // The stored row has its own article again, not the typed digits, and the typed code got a row
  // like any scan.
  expect(await readCounts(phone)).toEqual({ '6921500300100': '12', [crate]: '1', [gauge]: '1' })
})

/** Opens a record whose rows start with the current location. */
async function openLocatedRows() {
  const terminal = await openTerminal('李敏', { geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] })
  await terminal.page.route(/dataUpdateFunctionShowFormDef/, async (call) => {
    const response = await call.fetch()
    // The default lies three levels deep in JSON strings. Each level doubles the backslashes and
    // adds one for the quote, 1, 3, 7, so the pattern looks for exactly seven before each quote.
    await call.fulfill({ response, body: (await response.text()).replace(/(defaultv\\{7}":\\{7}")无/, '$1当前位置') })
  })
  await openRecord(terminal.phone, 'showcase', 'everything-edit')
  return terminal
}

test('rows that are scanned one after another share a position until the user taps 定位', async () => {
  const { phone, top, page: screen, scan } = await openLocatedRows()
  // Replaces the browser's function by one that answers at once and records how old a position may
  // be. The test can then see when the app accepts an earlier one.
  await screen.evaluate(`
    maximumAges = []
    navigator.geolocation.getCurrentPosition = (done, fail, { maximumAge }) => {
      maximumAges.push(maximumAge)
      done({ coords: { latitude: 31.3, longitude: 120.63 } })
    }`)
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  await top.getByRole('switch', { name: '追加' }).click()
  for (const code of [crate, gauge]) await scan(code)
  await top.getByText('明细表 4/4').waitFor()
  await button(phone, '定位').click()
  // The first three requests accept a position of up to 30,000 ms, so rows scanned in quick
  // succession can share it. Tapping 定位 passes 0, which asks for a fresh one.
  await expect.poll(() => screen.evaluate('maximumAges')).toEqual([30_000, 30_000, 30_000, 0])
})

test('scanned articles wait until the open row is located, but only briefly after locating has failed', async () => {
  const { phone, top, page: screen, scan } = await openLocatedRows()
  let release = await holdRequests(phone, '**/geocode/regeo*')
  // The requests are released only after 完成 was tapped, so closing has to wait for the address.
  // The number is that of the rows with an address in the whole table.
  const finishWhileLocating = async (located = 3) => {
    await button(phone, '完成').click()
    release()
    await expect.poll(() => top.locator('tbody tr').getByText('江苏省').count()).toBe(located)
  }
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  await top.getByRole('switch', { name: '追加' }).click()
  for (const code of [crate, gauge]) await scan(code)
  await finishWhileLocating()

  release = await holdRequests(phone, '**/geocode/regeo*')
  await button(phone, '开始扫码').click()
  await button(phone, '定位').click()
  await button(phone, '上一个').click()
  // The row can't be left while it is being located, but its count can still be edited, and the
  // address must arrive in this same row.
  await waitForMessage(phone, '地图正在定位中，请稍等。')
  await field(phone, '数量：').click()
  await screen.keyboard.type('8')
  await finishWhileLocating()
  expect(await readInput(phone, '商品条码')).toBe('6921500300100')

  // The map service refuses one request, and never answers the next one, which the app would cancel after ten seconds.
  const timeout = 8000
  release = await holdRequests(phone, '**/geocode/regeo*')
  let refuse = () => {}
  const refused = new Promise<void>((done) => (refuse = done))
  // Playwright asks the route added last first, and this one serves a single request. So the first
  // request fails when `refuse` is called, and the next one is caught by the hold above.
  await screen.route('**/geocode/regeo*', (call) => refused.then(() => call.abort()), { times: 1 })
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  for (const code of ['6921500300114', '6921500300114']) await scan(code)
  await expect.poll(() => readInput(phone, '数量：'), { timeout }).toBe('2')
  for (const code of ['6921500300121', '6921500300128']) await scan(code)
  refuse()
  // Four rows exist, and three new articles make seven. The limit of 8 s is shorter than the ten
  // seconds after which the app would cancel, so a pass shows that it didn't wait that long.
  await top.getByText('明细表 7/7').waitFor({ timeout })
  await scan('6921500300135')
  release()
  await finishWhileLocating(5)
})

test('after a failed address request, the next scanned rows still get their places', async () => {
  const { phone, top, page: screen, scan } = await openLocatedRows()
  let requests = 0
  await screen.route('**/geocode/regeo*', async (call) => {
    // The first request fails after 1.5 s, and the others are passed on after 1.2 s. The failure
    // therefore falls into the time when several scanned codes are waiting for their rows.
    const isFirst = !requests++
    await new Promise((done) => setTimeout(done, isFirst ? 1500 : 1200))
    await (isFirst ? call.abort() : call.fallback())
  })
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await top.getByText('明细表 1/2').waitFor()
  await top.getByRole('switch', { name: '追加' }).click()
  for (const code of [crate, gauge, '6921500300114', '6921500300121']) await scan(code)
  await button(phone, '完成').click()
  await expect.poll(() => top.locator('tbody tr').getByText('江苏省').count()).toBe(4)
})

test('while the user is editing a row by hand, a pending scan does not open another row', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  const release = await holdRequests(phone, '**/pda/**')
  await scan(crate)
  const code = top.locator('.form-row').getByLabel('条码', { exact: true })
  // Changes the code of the open row by hand, without Enter. The row is now being edited, so the
  // answer for the scanned article must not open another one.
  await code.fill(gauge.slice(0, 6))
  release()
  await top.getByText('还有1个待核对').waitFor()
  // The notice already shows that the code is waiting. The additional half second would reveal a
  // row that opens late, before the remaining digits are typed.
  await screen.waitForTimeout(500)
  await screen.keyboard.type(gauge.slice(6))
  await button(phone, '完成').click()
  // The edited row keeps its 12 pieces under the new code. The waiting article gets its own row
  // after 完成.
  expect(await readCounts(phone)).toEqual({ [gauge]: '12', [crate]: '1' })
})

test('a code that a terminal types while a selection list is open is counted, and the list stays open', async () => {
  const { phone, top } = await openTerminal('李敏')
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await expect.poll(() => readInput(phone, '数量：')).toBe('20')
  // Opens the list of units, so the keys of the terminal meet a sheet instead of an input field.
  await top.getByText('只', { exact: true }).click()
  await sheet(phone).waitFor()
  await typeCode(phone, '6921500300100')
  await expect.poll(() => readInput(phone, '数量：')).toBe('21')
  // Confirming works only if the sheet is still open, so this step also proves that the Enter
  // after the code hasn't closed it.
  await confirmSheet(phone)
})
