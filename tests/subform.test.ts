/*
 * Drives the app in a phone-sized browser and checks tables within records from the user's side:
 * editing, copying and deleting rows, scrolling, full screen, and numbers that depend on each
 * other. Each test opens its own phone, goes to a record or a new form, and works through visible
 * labels. Totals arrive after a delay, so the tests poll for them or wait for a text before the
 * next step. Several tests open the record again after saving, which shows that the server has the
 * same values as the screen.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, confirmSheet, openRecord, pause, typeNumber } from './steps'

/** Opens the purchase with three lines: a motor, a coupling and a controller. */
async function openPurchase(phone: Phone) {
  await openRecord(phone, 'purchase', 'purchase-edit', 3)
  // Waits for a row of the table, so that the counts and totals read next don't come from a page
  // that is still loading.
  await phone.top.getByText('联轴器').waitFor()
}
const readTotal = (phone: Phone) => phone.top.locator('.form-row', { hasText: '合计金额' }).locator('.field-value').innerText()
/**
 * Counts at once, without waiting. After an action that changes the rows, it has to be polled.
 */
const countRows = (phone: Phone) => phone.top.locator('tbody tr').count()

async function chooseRowAction(phone: Phone, rowText: string, action: string) {
  // The text may occur more than once, so the first match is clicked. The menu is looked up in the
  // whole page, not only in the top view.
  await phone.top.getByText(rowText).first().click()
  await phone.page.getByText(action, { exact: true }).click()
}
test('table rows can be edited, copied and deleted, and the total is updated and saved', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openPurchase(phone)
  expect([await readTotal(phone), await countRows(phone)]).toEqual(['11908.00', 3])
  // The names stay visible beside the amounts.
  const table = phone.top.locator('.table-scroll')
  // Scrolls to the far right. The name must still begin to the right of the table's left edge, so
  // that its distance stays above 0.
  await table.evaluate((it) => it.scrollTo(it.scrollWidth, 0))
  const readLeft = async (part: Locator) => (await part.boundingBox())!.x
  await expect.poll(async () => (await readLeft(phone.top.getByText('联轴器'))) - (await readLeft(table))).toBeGreaterThan(0)

  await chooseRowAction(phone, '联轴器', '编辑行')
  await typeNumber(phone, '数量', '10')
  // 10 pieces at 76.00 each; the total of the table drops from 11908.00 to 7880.00 with it.
  await phone.top.getByText('760.00').waitFor()
  await button(phone, '保存').click()
  await phone.top.getByText('7880.00').waitFor()

  // A copy is included in the total at once, until the user leaves it without saving.
  await chooseRowAction(phone, '三相异步电动机', '复制行')
  // 100 * 1180.00 = 118000.00. Leaving without saving must remove both the copied row and its
  // share of the total.
  await typeNumber(phone, '数量', '100')
  await phone.top.getByText('118000.00').waitFor()
  await phone.page.goBack()
  await phone.page.getByText('离开', { exact: true }).click()
  await expect.poll(() => countRows(phone)).toBe(3)
  await expect.poll(() => readTotal(phone)).toBe('7880.00')

  // Opens the row menu by keyboard instead of a tap. Without the controller, 1180.00 + 760.00 =
  // 1940.00 remain.
  await phone.top.getByRole('row', { name: '可编程控制器' }).press('Enter')
  await phone.page.getByText('删除行', { exact: true }).click()
  await expect.poll(() => readTotal(phone)).toBe('1940.00')
  await button(phone, '保存').click()
  await phone.page.getByText('数据保存成功').waitFor()
  await openPurchase(phone)
  expect([await readTotal(phone), await countRows(phone)]).toEqual(['1940.00', 2])
})

test('a row added to a long table is visible after the save, and the form keeps its scroll position', async () => {
  const phone = await openPhone({ as: '李敏', viewport: { width: 390, height: 600 } })
  const { top, page } = phone
  // Fills the table with 29 copies of its first row. The first added row is then number 30, the
  // second number 31. Responses without rows pass unchanged.
  await page.route(/piece-edit\/excuter/, async (call) => {
    const response = await call.fetch()
    const json = await response.json()
    const rows = json.data.formData?.formElements.find(({ rv }: any) => rv?.selectDatas)?.rv
    if (rows) rows.selectDatas = Array(29).fill(rows.selectDatas[0])
    await call.fulfill({ response, json })
  })
  await openRecord(phone, 'terminal', 'piece-edit')
  const readHeadingTop = async () => (await top.getByRole('heading', { name: '序列号', exact: true }).boundingBox())!.y
  await button(phone, '添加').scrollIntoViewIfNeeded()
  const before = await readHeadingTop()
  // The second one starts a new page.
  for (const serial of ['SN-0030', 'SN-0031']) {
    await button(phone, '添加').click()
    await top.getByLabel('序列号').fill(serial)
    await top.getByLabel('箱号').fill('BX-1')
    await button(phone, '保存').click()
    // Being in the document isn't enough: the point near the cell's left edge must belong to the
    // cell. That fails if the cell is outside the viewport, where elementFromPoint returns null,
    // or covered by something else.
    const isVisible = (cell: Element) => {
      const { x, y, height } = cell.getBoundingClientRect()
      return cell.contains(document.elementFromPoint(x + 1, y + height / 2))
    }
    await expect.poll(() => top.locator('tbody').getByText(serial).evaluate(isVisible)).toBe(true)
    // The position is compared only for the first row, since the second one switches the page of
    // the table.
    if (serial === 'SN-0030') expect(await readHeadingTop()).toBe(before)
  }
})

test('a table can be shown in full screen, and its rows can be opened there', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'purchase', 'purchase-show', 3)
  await button(phone, '全屏').click()
  // The phone is rotated.
  await phone.page.setViewportSize({ width: 844, height: 390 })
  await expect.poll(async () => (await phone.top.locator('.kolt-table-basic').boundingBox())!.width).toBeGreaterThan(800)
  await phone.top.getByRole('switch', { name: '合计' }).click()
  await phone.top.locator('tfoot').getByText('11908.00').waitFor()
  await phone.top.getByText('联轴器').click()
  await expect.poll(() => phone.top.locator('.field-value').first().innerText()).toBe('联轴器')
  // Going back must close only the row. The button for leaving full screen is still needed
  // afterwards.
  await phone.page.goBack()
  await button(phone, '退出全屏').click()
  await phone.top.getByText('申请事由').waitFor()
})

test('if a formula links two prices, the last entered one determines the other, and a copied row keeps both', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await openRecord(phone, 'showcase', 'everything-edit')
  const field = (label: string) => top.getByLabel(label, { exact: true })
  const readPrices = async () => [await field('单价').innerText(), await field('含税单价').innerText()]
  const readSum = () => top.locator('.form-row', { hasText: '明细合计' }).first().locator('.field-value').innerText()
  const save = async (after: string) => {
    await button(phone, '保存').click()
    await expect.poll(readSum).toBe(after)
  }
  await chooseRowAction(phone, '深沟球轴承', '编辑行')
  await typeNumber(phone, '含税单价', '5')
  // The net price follows from the entered one: 5 / 1.13 = 4.42.
  await expect.poll(readPrices).toEqual(['4.42', '5.00'])
  await save('260.00')

  // Quoted goods bring their own price; the response contains the old values of the other fields.
  await chooseRowAction(phone, '深沟球轴承', '编辑行')
  await top.locator('.form-row', { hasText: '商品' }).first().getByRole('button', { name: '引用数据' }).click()
  await top.locator('tr', { hasText: '三相异步电动机' }).getByRole('checkbox').click()
  await button(phone, '确定').click()
  await expect.poll(readPrices).toEqual(['1180.00', '1333.40'])
  // Corrects the quoted price. The total must return to 260.00, so neither 1180.00 nor 1333.40 may
  // survive.
  await typeNumber(phone, '含税单价', '5')
  await save('260.00')

  // The code of a copied row is quoted again, but must not replace the corrected values.
  const quoteResponse = phone.page.waitForResponse((response) => response.request().postData()?.includes('autoQuote') ?? false)
  await chooseRowAction(phone, '三相异步电动机', '复制行')
  await quoteResponse
  // The copy adds 88.40. If the repeated quote restored the price 1180.00, the total would be far
  // higher.
  await save('348.40')
  await expect.poll(() => top.locator('tbody tr', { hasText: '元4.42' }).count()).toBe(2)
})

test('a new exchange rate in the form updates the amounts that were calculated in the rows, and the stored total', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'office', functionId: 'expense-create' })
  await top.getByLabel('报销事由').fill('德国展会')
  // One row gets a foreign amount and the other an amount in yuan, so the two later have to be
  // calculated in opposite directions.
  for (const [label, amount] of [
    ['外币金额', '100'],
    ['金额', '50'],
  ] as const) {
    await button(phone, '添加').click()
    await top.getByLabel('费用类型').click()
    await confirmSheet(phone)
    await typeNumber(phone, label, amount)
    await button(phone, '保存').click()
    await top.locator('tbody').getByText(`${amount}.00`).first().waitFor()
  }
  // At first, 100 in foreign currency counts as 100 yuan, which makes 150.00 with the other row.
  await expect.poll(() => readTotal(phone)).toBe('150.00')
  await typeNumber(phone, '汇率', '7.8')
  await button(phone, '保存').click()
  await page.getByText('数据保存成功').waitFor()
  await openRecord(phone, 'office', 'expense-show')
  // Amounts entered in yuan stay.
  await expect.poll(() => readTotal(phone)).toBe('830.00')
  // Takes the last number that is followed by exactly two more cells, together with the cell after
  // it: the foreign amount and the amount in yuan. The result is 100 * 7.8 = 780.00 for one row
  // and 50 / 7.8 = 6.41 for the other.
  const amounts = (await top.locator('tbody tr').allInnerTexts()).map((row) => row.match(/[\d.]+\t[^\t]*(?=\t[^\t]*$)/)![0])
  expect(amounts).toEqual(['100.00\t元780.00', '6.41\t元50.00'])
})

test('input during the calculation of a total is kept, even if the response contains the whole record', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openPurchase(phone)
  const reason = phone.top.getByLabel('申请事由')
  await phone.page.route('**/excuter*', async (route) => {
    const sent = new URLSearchParams(route.request().postData() ?? '')
    // Only the calculation of totals is held back; other requests go on as usual.
    if (sent.get('acture') !== 'pageCalculate') return route.fallback()
    const fields = JSON.parse(sent.get('formData')!).formElements.filter(({ sv }: { sv?: unknown }) => sv)
    const response = await route.fetch()
    const json = await response.json()
    // Adds the fields as they were sent, so the response contains the old reason. The new text is
    // typed before the response is delivered and must not be overwritten by it.
    json.data.formData.formElements.unshift(...fields)
    await reason.pressSequentially('，加急')
    await route.fulfill({ response, json })
  })
  await chooseRowAction(phone, '联轴器', '删除行')
  await reason.focus()
  await expect.poll(() => readTotal(phone)).toBe('7120.00')
  expect(await reason.inputValue()).toContain('，加急')
})

test('after a new exchange rate in a draft, the user decides whether the entered amounts are recalculated', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await phone.open('/pages/enterprise/affair/manage', { state: 1, bizId: 'office', functionId: 'expense-start' })
  await button(phone, '添加').click()
  await top.getByLabel('费用类型').click()
  await confirmSheet(phone)
  await typeNumber(phone, '金额', '50')
  await button(phone, '保存').click()
  await expect.poll(() => readTotal(phone)).toBe('50.00')
  await button(phone, '更多操作').click()
  await pause(phone)
  await button(phone, '保存草稿').last().click()
  await page.getByText('操作成功').waitFor()

  await phone.open('/pages/enterprise/affair/index', { tabIndex: 3 })
  await top.getByRole('article').getByRole('button').click()
  await expect.poll(() => readTotal(phone)).toBe('50.00')
  // After the draft has been reopened, the form can't tell whether the amount was entered or
  // calculated, so it has to ask.
  const confirmation = page.getByText('「汇率」已变，是否重新计算各行的「金额」？')
  await top.locator('.form-row', { hasText: '汇率' }).getByRole('button', { name: '清空' }).click()
  await typeNumber(phone, '汇率', '7.8')
  await confirmation.waitFor()
  await page.getByRole('button', { name: '保持不变' }).click()
  expect(await readTotal(phone)).toBe('50.00')
  // Declining applies only to that one change. The next rate leads to the same question, and
  // agreeing gives 50 * 7.9 = 395.00.
  await typeNumber(phone, '汇率', '7.9')
  await confirmation.waitFor()
  await page.getByRole('button', { name: '重新计算' }).click()
  await expect.poll(() => readTotal(phone)).toBe('395.00')
})

test('in a new quotation, taxes and freight shares follow the entered rate and freight, and a cleared freight sets the shares to 0', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'quotation-create' })
  await top.getByLabel('客户名称').fill('常州华东电机有限公司')
  await button(phone, '添加').click()
  await top.locator('.form-row', { hasText: '商品名称' }).getByRole('button', { name: '引用数据' }).click()
  for (const name of ['三相异步电动机', '联轴器']) await top.locator('tr', { hasText: name }).getByRole('checkbox').click()
  await button(phone, '确定').click()
  // The tax of the motor, 13 % of 1180.00, shows that the quoted goods have arrived and were
  // calculated.
  await top.getByText('153.40').waitFor()
  await button(phone, '保存').click()
  await typeNumber(phone, '税率', '9')
  await typeNumber(phone, '运费', '60')
  await button(phone, '保存').click()
  await page.getByText('数据保存成功').waitFor()

  await openRecord(phone, 'crm', 'quotation-edit')
  const readTaxesAndShares = async () => (await top.locator('tbody tr').allInnerTexts()).map((row) => row.match(/[\d.]+/g)!.slice(-2))
  // The taxes are 9 % of 1180.00 and 76.00. The freight of 60 is divided in proportion to these
  // prices: 1180 / 1256 * 60 = 56.37, which leaves 3.63.
  const stored = [
    ['106.20', '56.37'],
    ['6.84', '3.63'],
  ]
  await expect.poll(readTaxesAndShares).toEqual(stored)
  await top.locator('.form-row', { hasText: '运费' }).first().getByRole('button', { name: '清空' }).click()
  await page.getByRole('button', { name: '重新计算' }).click()
  // A cleared freight counts as 0 and affects only the shares; the taxes must stay as stored.
  await expect.poll(readTaxesAndShares).toEqual(stored.map(([tax]) => [tax, '0.00']))
})
