import { expect, test } from 'vitest'
import { InputLog } from '../src/components/kolt-form/input-log'
import { ScanPlace } from '../src/components/kolt-form/b-pda/scan-place'
import { TypedCode } from '../src/components/kolt-form/b-pda/typed-code'
import { endApp } from './native-phone'
import type { Phone } from './phone'
import { button, confirmSheet, hold, logIn, openRecord, openTerminal, pause, says, saysNoMore, sheet, typeNumber } from './steps'

const list = '/pages/enterprise/form-list/index'
const listOf = (id: string) => ({ bizId: 'terminal', pageId: `${id}-page`, menuId: `${id}-menu`, functionId: `${id}-list` })
const page = '/pages/enterprise/form-page/index'
const field = ({ top }: Phone, label: string) => top.getByLabel(label, { exact: true })
const value = (phone: Phone, label: string) => field(phone, label).inputValue()
const [crate, gauge] = ['6921500300317', '6921500300303']

/** Closes the panel and reads what the fields of the form hold. */
async function finish(phone: Phone, ...labels: string[]) {
  await button(phone, '完成').click()
  await button(phone, '保存').waitFor()
  return Promise.all(labels.map((label) => field(phone, label).evaluate((it: HTMLInputElement) => it.value ?? it.textContent!.trim())))
}

/** As a terminal does that is a keyboard. */
async function typeCode({ page }: Phone, code: string) {
  await page.evaluate('keysAt = performance.now()')
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await page.evaluate('keysAt = 0')
}

/** A receipt with one line, ready for scans. */
async function openReceipt() {
  const terminal = await openTerminal('李敏')
  const { phone, top } = terminal
  await openRecord(phone, 'terminal', 'receipt-edit')
  await button(phone, '开始扫码').click()
  await top.getByText('收货明细 1/1').waitFor()
  return terminal
}

/** A new record whose first code is checked until the test lets it go. */
async function openMove() {
  const terminal = await openTerminal('李敏')
  const { phone, scan } = terminal
  await phone.open(page, { bizId: 'terminal', functionId: 'move-create' })
  await button(phone, '开始扫码').click()
  await field(phone, '商品条码：').waitFor()
  const letGo = await hold(phone, '**/pda/**')
  await scan(crate)
  return { ...terminal, letGo }
}

const isChecked = ({ top }: Phone) => top.getByText('待核对').waitFor({ state: 'detached' })
/** The codes of the table, with their counts. */
async function countsIn({ top }: Phone) {
  const rows = top.locator('tbody tr')
  await rows.first().waitFor()
  return Object.fromEntries((await rows.allInnerTexts()).map((row) => row.split(/\s+/).slice(-2)))
}

/** Three rows of a table, or so many, of which the first is open. Codes go to the field "code", one of `fields`. */
function placeInRows(isSole: boolean, codes = ['A', 'B', 'B'], fields = ['code']) {
  const table = {
    openAt: codes.length ? 0 : -1,
    openKey: codes[0],
    openForm: () => ({ values: () => [{ un: 'code', rv: codes[0] }] }),
    findRow: (_: string, code: string) => codes.indexOf(code),
  }
  const form = {
    tables: new Map([['lines', { inline: table }]]),
    visibleWhileScanning: {},
    listMap: {},
    inputLog: new InputLog([['A code', 1, false]]),
  }
  const scanFields = fields.map((un) => ({ un: `lines.${un}`, subform: 'lines', content: { un, title: '条码' }, isSole }))
  const place = new ScanPlace(scanFields as never, form as never, 'scan')
  place.curIndex4ScanFieldList = fields.indexOf('code')
  return place
}

test.each([
  [true, 'A', false, 0],
  [true, 'B', true, 1],
  [true, 'C', true, -1],
  [true, 'C', false, '列表中没有该数据'],
  [false, 'C', false, 0],
  [false, 'A', true, -1],
])('in rows with one code each: %s, %s goes, with 追加 %s, to %s', (isSole, code, appends, place) => {
  expect(placeInRows(isSole).find(code, appends)).toBe(place)
})

const fullRow = '这一行已有内容，请换一行或打开追加；要更正，先点一下输入框'
test.each([
  [['code'], ['moveOn'], fullRow, -1],
  [['code'], ['stay'], fullRow, -1],
  [['code', 'box'], ['stay'], '条码已有内容，请点下一个；要更正，先点一下输入框', -1],
  [['box', 'code'], ['stay'], '条码已有内容；要更正，先点一下输入框', -1],
  [['box', 'code'], ['moveOn', 'stay'], '已经是最后一个', '已经是最后一个'],
] as const)(
  'in a row with the fields %j, a code keeps its field after %j until the input is tapped',
  async (fields, steps, refusal, appended) => {
    const place = placeInRows(false, undefined, [...fields])
    for (const step of steps) await place[step]()
    expect(['B', 'A'].map((code) => place.find(code, false))).toEqual([refusal, 0])
    expect(place.find('B', true)).toBe(appended)
    place.choose(place.curIndex4ScanFieldList)
    expect(place.find('B', false)).toBe(0)
  },
)

test('a table without rows takes codes only with 追加', () => {
  expect([false, true].map((appends) => placeInRows(false, []).find('A', appends))).toEqual(['列表没有数据且未开启追加', -1])
})

test('a field that was come to by itself keeps what was given there, until the user chooses it', async () => {
  const inputLog = new InputLog()
  const fieldOf = (un: string, rv = '') => ({ un, title: un, formElements: { un, rv } })
  const listMap = { 货位: fieldOf('货位'), 商品: fieldOf('商品', 'A'), 备注: fieldOf('备注') }
  const fields = Object.values(listMap).map((content) => ({ un: content.un, content }))
  const place = new ScanPlace(fields as never, { tables: new Map(), visibleWhileScanning: {}, listMap, inputLog } as never, 'scan')
  await place.moveOn()
  expect(place.find('B', false)).toBe(0)
  inputLog.note('商品')
  expect([place.find('B', false), place.find('A', false)]).toEqual(['商品已有内容，请点下一个；要更正，先点一下输入框', 0])
  place.choose(1)
  expect(place.find('B', false)).toBe(0)
})

test.each([
  ['takes the next code', undefined, 0],
  ['keeps an article that it has counted', { un: '数量' }, '已经是最后一个'],
])('the only field %s', async (_, counter, at) => {
  const inputLog = new InputLog()
  const content = { un: '商品', title: '商品', formElements: { un: '商品', rv: 'A' } }
  const form = { tables: new Map(), visibleWhileScanning: {}, listMap: { 商品: content }, inputLog }
  const place = new ScanPlace([{ un: '商品', content, counter }] as never, form as never, 'scan')
  inputLog.note('商品')
  await place.moveOn()
  expect(place.find('B', false)).toBe(at)
})

test.each([
  ['6921500300317', 2, '6921500300317'],
  ['BX1 ', 40, 'BX1'],
  ['120', 60, ''],
  ['24', 2, ''],
  ['69215003', 90, '69215003'],
  ['69215003', 110, ''],
])('%s with %d ms between its keys is the code %s', (text, pace, code) => {
  const typed = new TypedCode()
  const press = (key: string, i: number) => typed.press({ key, timeStamp: i * pace } as KeyboardEvent, () => () => {})
  expect(['F8', ...text, 'Enter'].map(press).at(-1)).toBe(code)
})

test('a code that began in a field of its own stays there, also when an answer has moved the panel on to that field', () => {
  const typed = new TypedCode()
  const press = (key: string, i: number) => typed.press({ key, timeStamp: i * 2 } as KeyboardEvent, () => (i ? () => {} : undefined))
  expect([...'BX-2', 'Enter'].map(press).join('')).toBe('')
})

test('codes that are scanned while the first is checked go where they belong; what is full is written over only by choice', async () => {
  const { phone, top, scan, page: screen, letGo } = await openMove()
  await field(phone, '数量：').click()
  await screen.keyboard.type('7')
  await scan('A-01-01')
  await scan('B-02-02')
  letGo()
  await says(phone, '已经是最后一个')
  expect(await value(phone, '新货位：')).toBe('B-02-02')
  await saysNoMore(phone, '已经是最后一个')

  await scan(gauge)
  await says(phone, `${gauge}没有录入：已经是最后一个`)
  expect(await value(phone, '新货位：')).toBe('B-02-02')
  await field(phone, '新货位：').click()
  await scan('B-02-03')
  await expect.poll(() => value(phone, '新货位：')).toBe('B-02-03')
  await button(phone, '上一个').click()
  await field(phone, '原货位：').waitFor()
  expect(await finish(phone, '商品条码', '原货位', '新货位')).toEqual([crate, 'A-01-01', 'B-02-03'])
  await top.locator('.form-row', { hasText: '数量' }).getByText('7', { exact: true }).waitFor()
})

test('下一个, tapped again while a code is still checked, leaves no field out', async () => {
  const { phone, scan, letGo } = await openMove()
  await button(phone, '下一个').click()
  await button(phone, '下一个').click()
  await scan('A-01-01')
  letGo()
  await isChecked(phone)
  expect(await finish(phone, '商品条码', '原货位', '新货位')).toEqual([crate, 'A-01-01', ''])
})

test('上一个 at the first field stays there, also when the code before it is checked only then', async () => {
  const { phone, scan, letGo } = await openMove()
  await button(phone, '上一个').click()
  await says(phone, '已经是第一个')
  await scan(gauge)
  letGo()
  await isChecked(phone)
  expect(await finish(phone, '商品条码', '原货位')).toEqual([gauge, ''])
})

test('下一个 takes 上一个 back while a code is still checked: what is scanned then is no order number', async () => {
  const { phone, top, scan } = await openReceipt()
  const code = '6921500300100'
  const letGo = await hold(phone, '**/pda/**', { times: 1 })
  const letNextGo = await hold(phone, '**/pda/**', { skip: 1 })
  await scan(code)
  await button(phone, '上一个').click()
  await button(phone, '下一个').click()
  await scan(code)
  await button(phone, '上一个').click()
  letGo()
  await top.getByText('还有1个待核对').waitFor()
  await button(phone, '下一个').click()
  await scan(code)
  letNextGo()
  await isChecked(phone)
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ [code]: '15' })
  expect(await value(phone, '采购单号')).toBe('CG-20261201-0001')
})

test('a piece has its number and its box in one row, and 追加 counts as it stood at the scan', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await phone.open(page, { bizId: 'terminal', functionId: 'piece-create' })
  await button(phone, '开始扫码').click()
  const append = top.getByRole('switch', { name: '追加' })
  await append.dblclick()
  expect(await append.getAttribute('aria-checked')).toBe('true')
  await scan('SN-1')
  await scan('BX-1')
  await says(phone, '已经是最后一个')
  await saysNoMore(phone, '已经是最后一个')
  await scan('SN-2')
  await says(phone, 'SN-2没有录入：已经是最后一个')
  await button(phone, '上一个').click()
  await field(phone, '序列号：').waitFor()
  await scan('SN-2')
  await append.click()
  await scan('BX-1')
  await top.getByText('序列号 2/2').waitFor()
  // Into a field that he has touched himself.
  await button(phone, '上一个').click()
  await field(phone, '序列号：').waitFor()
  await top.locator('.form-row').getByLabel('箱号', { exact: true }).fill('')
  await screen.keyboard.type('BX-2')
  await screen.keyboard.press('Enter')
  await button(phone, '完成').click()
  const rows = top.locator('tbody tr')
  await rows.nth(1).waitFor()
  expect((await rows.allInnerTexts()).map((row) => row.split(/\s+/).slice(-2))).toEqual([
    ['SN-1', 'BX-1'],
    ['SN-2', 'BX-2'],
  ])
})

test('a receipt goes on with its goods, counts what is typed, and gives way to the next order', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏', { line: 'slow' })
  await phone.open(list, listOf('receipt'))
  await top.locator('article').first().waitFor()
  await scan('CG-1')
  await button(phone, '开始扫码').click()
  const append = top.getByRole('switch', { name: '追加' })
  await append.click()
  await scan(crate)
  await scan(gauge)
  await pause(phone)
  await append.click()
  await top.getByText('收货明细 2/2').waitFor()
  // On the row's own keys, without 确认.
  await field(phone, '数量').click()
  await button(phone, '5').last().click()
  await scan(gauge)
  await expect.poll(() => value(phone, '数量：')).toBe('6')
  // Of a damaged label.
  await field(phone, '条码：').tap()
  await screen.keyboard.type(crate)
  await button(phone, '完成').click()
  const rows = top.locator('tbody tr')
  await rows.nth(1).waitFor()
  expect((await rows.allInnerTexts()).map((row) => row.split(/\s+/).slice(-2))).toEqual([
    [crate, '2'],
    [gauge, '6'],
  ])
  expect(await value(phone, '采购单号')).toBe('CG-1')

  await button(phone, '保存').click()
  for (const code of ['CG-2', 'CG-2', 'CG-3']) await scan(code)
  await says(phone, '这里没有开始扫码，CG-3没有录入')
  expect(await screen.evaluate(`hasSaid('这里没有开始扫码，CG-2没有录入')`)).toBe(false)
  await expect.poll(() => value(phone, '采购单号')).toBe('CG-2')
  // Nobody asks for a third one by looking through the list.
  await screen.goBack()
  await top.locator('article', { hasText: 'CG-1' }).first().waitFor()
  await top.getByRole('navigation', { name: '排序' }).getByText('收货日期').click()
  await screen.waitForTimeout(500)
  expect(await screen.locator('.form-page').count()).toBe(0)
})

test('goods that are scanned into a receipt from yesterday leave its order alone', async () => {
  const { phone, scan } = await openReceipt()
  await scan('6921500300100')
  await expect.poll(() => value(phone, '数量：')).toBe('13')
  await button(phone, '完成').click()
  await expect.poll(() => value(phone, '采购单号')).toBe('CG-20261201-0001')
})

test('a piece without an answer is counted later, or named by 完成, and a count may be corrected to none', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await openRecord(phone, 'terminal', 'receipt-edit')
  await button(phone, '开始扫码').waitFor()
  await scan(crate)
  await says(phone, `这里没有开始扫码，${crate}没有录入`)
  // The line is gone, and with it what the app has not fetched yet.
  await screen.route(/\.js(\?|$)/, (call) => call.abort())
  await button(phone, '开始扫码').click()
  await top.getByText('收货明细 1/1').waitFor()
  await top.getByRole('switch', { name: '追加' }).click()
  await phone.control('fault', { path: '/pda/checkFieldFormula', break: 'before' })
  await scan(crate)
  await scan(gauge)
  await top.getByText('收货明细 3/3').waitFor()
  await isChecked(phone)

  await screen.route('**/pda/**', (call) => call.abort())
  await field(phone, '数量：').click()
  await screen.keyboard.type('0')
  for (const code of [crate, crate, 'X-1', 'X-2']) await scan(code)
  await button(phone, '完成').click()
  const question = screen.getByRole('alertdialog')
  const missing = `${gauge}，数量0\n${crate} × 2\nX-1\nX-2`
  expect(await question.getByRole('paragraph').innerText()).toBe(`没有收到服务器的答复，以下条码没有录入：\n${missing}`)
  await screen.unroute('**/pda/**')
  await question.getByRole('button', { name: '继续等待' }).click()
  await says(phone, '条码 X-1 不在库存中；条码 X-2 不在库存中')
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ '6921500300100': '12', [crate]: '3', [gauge]: '0' })
})

test('what is scanned as the login ends is counted after the next one', async () => {
  const { phone, top, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  await phone.control('expire')
  for (const code of [crate, gauge]) await scan(code)
  await top.getByText('账号密码登录').waitFor()
  await button(phone, '返回').click()
  await scan(crate)
  await button(phone, '完成').click()
  await button(phone, '重新登录').click()
  await top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await top.getByText('收货明细 2/3').waitFor()
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ '6921500300100': '12', [crate]: '2', [gauge]: '1' })
})

test('whoever does without what has no answer keeps what he has scanned over the question', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  await screen.route('**/pda/**', (call) => call.abort())
  await scan(crate)
  await button(phone, '完成').click()
  const without = screen.getByRole('alertdialog').getByRole('button', { name: '不录入' })
  await without.waitFor()
  await scan(gauge)
  await screen.unroute('**/pda/**')
  await without.click()
  await top.getByText('收货明细 2/2').waitFor()
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ '6921500300100': '12', [gauge]: '1' })
})

test('what waits for its check outlives the app', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  await screen.route('**/pda/**', (call) => call.abort())
  for (const code of [crate, gauge, crate]) await scan(code)
  await endApp(phone)
  await screen.unroute('**/pda/**')
  await button(phone, '继续填写').click()
  await top.getByText('收货明细 2/3').waitFor()
  await scan(gauge)
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ '6921500300100': '12', [crate]: '2', [gauge]: '2' })
})

test('the code that has opened a record is not counted once more when that comes back', async () => {
  const { phone, top, scan } = await openTerminal('李敏')
  const ids = { bizId: 'showcase', pageId: 'everything-page', menuId: 'everything-menu', functionId: 'everything-list' }
  await phone.open(list, ids)
  await top.locator('article').first().waitFor()
  await scan(crate)
  await button(phone, '关闭').click()
  await typeNumber(phone, '扫码次数', '5')
  await endApp(phone)
  await button(phone, '继续填写').click()
  await button(phone, '关闭').click()
  await expect.poll(() => field(phone, '扫码次数').innerText()).toBe('5')
})

test('a count covers the pieces that were scanned before it, in the panel and on the keys of the row', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  const code = '6921500300100'
  const count = field(phone, '数量：')
  const scanUnchecked = async () => {
    const letGo = await hold(phone, '**/pda/**')
    for (let i = 0; i < 3; i++) await scan(code)
    return letGo
  }
  let letGo = await scanUnchecked()
  await top.getByText('还有3个待核对').waitFor()
  await count.click()
  letGo()
  await isChecked(phone)
  expect(await count.inputValue()).toBe('15')
  await screen.keyboard.type('20')

  letGo = await scanUnchecked()
  await count.click()
  await screen.keyboard.type('30')
  await scan(code)
  letGo()
  await isChecked(phone)
  expect(await count.inputValue()).toBe('31')

  letGo = await scanUnchecked()
  await typeNumber(phone, '数量', '40')
  await expect.poll(() => count.inputValue()).toBe('40')
  await scan(code)
  letGo()
  await isChecked(phone)
  expect(await count.inputValue()).toBe('41')
})

test('a scanned code closes a project once that is confirmed; a question keeps the list as it is', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏')
  await phone.open(list, listOf('project'))
  const second = top.locator('article', { hasText: 'XM-2' })
  await second.waitFor()
  await scan('XM-2')
  const question = screen.getByRole('alertdialog')
  await question.getByText('确认关闭项目').waitFor()
  await scan('XM-3')
  await question.getByRole('button', { name: '确认' }).click()
  await second.getByText('已关闭').waitFor()
  expect(await question.count()).toBe(0)
  expect(await top.locator('article', { hasText: 'XM-3' }).innerText()).toContain('进行中')
})

test('a terminal that types its codes is heard without a tap, and once where it tells them as well', async () => {
  const { phone, top, page: screen } = await openReceipt()
  const types = (code: string) => typeCode(phone, code)
  const counts = (count: string) => expect.poll(() => value(phone, '数量：')).toBe(count)
  const code = '6921500300100'
  await types(code)
  await counts('13')
  await types(code)
  await counts('14')
  // All within one moment, however busy the machine is.
  const typesAtOnce = (text: string, tells = false) =>
    screen.evaluate(
      ([keys, told]) => {
        const { handheldScanner } = (window as unknown as { bridges: { handheldScanner: { play(text: string): void } } }).bridges
        const input = document.activeElement as HTMLInputElement
        if (told) handheldScanner.play(told)
        for (const key of [...keys!, 'Enter']) {
          input.dispatchEvent(new KeyboardEvent('keydown', { key }))
          if (key === 'Enter') continue
          input.setRangeText(key, input.selectionStart!, input.selectionEnd!, 'end')
          input.dispatchEvent(new Event('input'))
        }
      },
      [text, tells ? text : ''],
    )
  await typesAtOnce(code, true)
  await counts('15')

  // Wherever somebody has touched the page, it is a code.
  await top.getByRole('heading', { name: /收货明细/ }).click()
  await types(code)
  await counts('16')
  await top.getByText('条码：').click()
  await types(code)
  await counts('17')
  await top.getByRole('switch', { name: '追加' }).dblclick()
  await types(code)
  await counts('18')
  await typeNumber(phone, '数量', '20')
  await types(code)
  await counts('21')
  await field(phone, '数量').click()
  await button(phone, '7').last().click()
  await types(code)
  await counts('8')
  await field(phone, '数量：').click()
  await screen.keyboard.type('24')
  await screen.waitForTimeout(300)
  await typesAtOnce(code)
  await counts('25')

  // On the terminal's own keys, above those of the app.
  await field(phone, '数量').click()
  await screen.keyboard.type('24', { delay: 150 })
  await screen.keyboard.press('Enter')
  await counts('24')
  expect(await value(phone, '条码：')).toBe(code)
  await top.locator('.form-row').getByLabel('条码', { exact: true }).click()
  await typesAtOnce(code)
  await counts('25')
  expect(await value(phone, '条码：')).toBe(code)
})

test('boxes get the counts that were typed for them, however late the server answers', async () => {
  const { phone, top, page: screen, scan } = await openTerminal('李敏', { line: 'slow' })
  await openRecord(phone, 'terminal', 'receipt-edit')
  await button(phone, '开始扫码').click()
  await top.getByText('收货明细 1/1').waitFor()
  await top.getByRole('switch', { name: '追加' }).click()
  const boxes = { [gauge]: '8', '6921500300114': '24', [crate]: '6' }
  for (const [code, count] of Object.entries(boxes)) {
    await scan(code)
    await field(phone, '数量：').click()
    await screen.keyboard.type(count)
  }
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ '6921500300100': '12', ...boxes })
})

test('a row stays open while a code is typed into it, which leaves no trace there', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  // As long as the answer takes, there is no pause between the keys.
  await screen.evaluate('keysAt = 1e9')
  await top.getByRole('switch', { name: '追加' }).click()
  const letGo = await hold(phone, '**/pda/**')
  await scan(crate)
  await top.locator('.form-row').getByLabel('条码', { exact: true }).click()
  await screen.keyboard.type(gauge.slice(0, 6))
  const answer = screen.waitForResponse('**/pda/**')
  letGo()
  await (await answer).finished()
  await screen.waitForTimeout(100)
  await screen.keyboard.type(gauge.slice(6))
  await screen.keyboard.press('Enter')
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ '6921500300100': '12', [crate]: '1', [gauge]: '1' })
})

test('a row that is corrected by hand stays open until he is done with it', async () => {
  const { phone, top, page: screen, scan } = await openReceipt()
  await top.getByRole('switch', { name: '追加' }).click()
  const letGo = await hold(phone, '**/pda/**')
  await scan(crate)
  const code = top.locator('.form-row').getByLabel('条码', { exact: true })
  await code.fill(gauge.slice(0, 6))
  letGo()
  await top.getByText('还有1个待核对').waitFor()
  await screen.waitForTimeout(500)
  await screen.keyboard.type(gauge.slice(6))
  await button(phone, '完成').click()
  expect(await countsIn(phone)).toEqual({ [gauge]: '12', [crate]: '1' })
})

test('a code that is typed above an open list is counted, and leaves that open', async () => {
  const { phone, top } = await openTerminal('李敏')
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '开始扫码').click()
  await button(phone, '下一个').click()
  await expect.poll(() => value(phone, '数量：')).toBe('20')
  await top.getByText('只', { exact: true }).click()
  await sheet(phone).waitFor()
  await typeCode(phone, '6921500300100')
  await expect.poll(() => value(phone, '数量：')).toBe('21')
  await confirmSheet(phone)
})
