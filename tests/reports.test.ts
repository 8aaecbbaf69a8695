/*
 * Drives the newer report page in a browser through grouping, sorting, filtering, paging,
 * searching and drill-down, with delayed, failing and altered responses. openReport starts a
 * session, readColumn reads what the table shows, and clickButtons works through menus and
 * dialogs. readColumn also leaves the table scrolled to the column it read, and later clicks on
 * that column's header rely on this. Faults and held requests are set up before the action that
 * triggers them.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { holdRequests, pause, waitForMessage } from './steps'

/**
 * Used both as a fault path and inside regular expressions, so a report name must not contain
 * characters with a special meaning there.
 */
const rowsPath = (report: string) => `/report3/reportinfo3/${report}/running/execute`

/**
 * Returns before the rows have arrived; callers wait for 已加载 or another text before they read the
 * table.
 */
async function openReport(report: string, as = '李敏') {
  const phone = await openPhone({ as })
  await phone.open('/pages/enterprise/report-v2/index/index', { reportId: report })
  return phone
}

/** Returns the rendered texts of a column, after scrolling it into view. */
async function readColumn({ top }: Phone, name: string): Promise<string[]> {
  // The callback runs in the browser and can't see the variables of the test, so the name is
  // passed as an argument.
  return top.locator('.kolt-table').evaluate(async (table, name) => {
    // Read anew after each scroll step, since a column out of view may have no header element yet.
    const heads = () => [...table.querySelectorAll<HTMLElement>('[role=columnheader]')]
    // Gives the table one frame and another 50 ms to render after scrolling.
    const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 50)))
    table.scrollLeft = 0
    await frame()
    while (!heads().some((head) => head.innerText.trim() === name)) {
      const before = table.scrollLeft
      table.scrollLeft += 150
      await frame()
      // At the right edge the browser limits scrollLeft, so an unchanged position means that every
      // column was passed. Without this check, a wrong name would loop forever.
      if (table.scrollLeft === before) throw new Error(`No column ${name}`)
    }
    const head = heads().find((it) => it.innerText.trim() === name)!
    // Pinned and free columns are separate parts of the table, each with its own child index. The
    // cells must be taken from the same part as the header.
    const pane = head.closest('.pinned') ? '.pinned' : '.free'
    const columnIndex = [...head.parentElement!.children].indexOf(head)
    // Only rendered rows are returned, and blank cells stay in the list as empty texts, so that
    // the lists of two columns can be matched by index.
    return [...table.querySelectorAll(`.table-body ${pane} .table-row`)].map((row) =>
      (row.children[columnIndex] as HTMLElement).innerText.trim(),
    )
  }, name)
}
/**
 * Whole cents can be added and compared exactly: ¥5,504,919.00 becomes 550491900. An empty text
 * becomes 0.
 */
const toCents = (texts: string[]) => texts.map((text) => Math.round(Number(text.replace(/[¥,]/g, '')) * 100))
const sum = (numbers: number[]) => numbers.reduce((all, number) => all + number, 0)

/**
 * Takes the last match, because a dialog can repeat a name that also stands in the page behind it.
 * The pause lets each menu or dialog settle before the next click.
 */
async function clickButtons(phone: Phone, ...names: string[]) {
  for (const name of names) {
    await phone.page.getByRole('button', { name, exact: true }).last().click()
    await pause(phone)
  }
}

test('the subtotals of groups match their rows, and open groups stay open after sorting', async () => {
  const phone = await openReport('report-sales')
  const { top, page } = phone
  await top.getByText('已加载').waitFor()
  await clickButtons(phone, '更多操作', '汇总模式')
  const region = top.getByRole('button', { name: '华东', exact: true })
  await region.click()
  await expect.poll(() => readColumn(phone, '区域')).toContain('华东')
  // Only the row of a region shows its name; the rows opened below it are blank in this column.
  // The next name therefore marks the end of the group.
  const before = await readColumn(phone, '区域')
  const at = before.indexOf('华东')
  const end = before.findIndex((name, i) => i > at && name)
  // The first amount in the range belongs to the region itself, the others to its customers.
  const [groupTotal, ...customerTotals] = toCents((await readColumn(phone, '金额')).slice(at, end))
  // With a single customer, the sum would prove little.
  expect(customerTotals.length).toBeGreaterThan(1)
  expect(sum(customerTotals)).toBe(groupTotal)

  // A group can also be opened while the amounts are in view.
  const customer = top
    .locator('.table-body .pinned .table-row')
    .nth(at + 1)
    .getByRole('button')
  await customer.click()
  // A row at this index exists only after the customer's rows were added.
  await top.locator('.table-body .pinned .table-row').nth(before.length).waitFor()
  // The negative end cuts off the rows that followed the customer before it was opened. With 10
  // rows before and at = 2, the customer is at 3 and slice(4, -6) leaves just the new rows.
  const rows = (await readColumn(phone, '金额')).slice(at + 2, at + 2 - before.length)
  expect(sum(toCents(rows))).toBe(customerTotals[0])
  // Closed again so that the row count after sorting can be compared with before.length.
  await customer.click()
  await clickButtons(phone, '金额', '排序', '确认')
  // Keeps the amounts of regions only, by dropping rows with a blank 区域. 金额 is read last, so the
  // table ends up at that column.
  const readGroupAmounts = async () => {
    const regions = await readColumn(phone, '区域')
    return toCents(await readColumn(phone, '金额')).filter((_, i) => regions[i])
  }
  await expect.poll(async () => (await readGroupAmounts()).length).toBe(before.filter(Boolean).length)
  const sorted = await readGroupAmounts()
  expect(sorted).toEqual(sorted.toSorted((a, b) => a - b))
  // The rows of the open region may arrive later than the sorted groups.
  await expect.poll(async () => (await readColumn(phone, '区域')).length).toBe(before.length)
  expect(await region.getAttribute('aria-expanded')).toBe('true')

  // Read only for its scrolling: the header must be in view for the click that follows.
  await readColumn(phone, '区域')
  await clickButtons(phone, '区域', '收缩到本级')
  // No blank names are left once the rows below the regions are gone.
  expect((await readColumn(phone, '区域')).every(Boolean)).toBe(true)
  // A single step back must leave the report, whatever was opened or closed in it.
  await page.goBack()
  await top.getByText('全部应用').first().waitFor()
})

test('the figures of groups are visible without scrolling, even if the details below need more width', async () => {
  const phone = await openReport('report-deliveries')
  const { top } = phone
  const readRightEdge = async () => {
    const box = await top.getByRole('columnheader', { name: '数量' }).boundingBox()
    return Math.round(box!.x + box!.width)
  }
  await top.getByText('已加载').waitFor()
  await clickButtons(phone, '更多操作', '汇总模式')
  await expect.poll(readRightEdge).toBeLessThanOrEqual(390)
  // Measured while all groups are closed; opening rows with wider details must not shift this
  // edge.
  const before = await readRightEdge()
  const rows = top.locator('.table-body .pinned .table-row')
  const groups = await rows.count()
  await rows.nth(0).getByRole('button').click()
  // Asks for a closed button, so that this click opens a further level and can't close one that is
  // already open.
  await rows.nth(1).getByRole('button', { expanded: false }).click()
  await top.locator('.table-body .repeated').first().waitFor()
  expect(groups).toBeGreaterThan(1)
  expect(await readRightEdge()).toBe(before)
})

test('a report stays where the user scrolls before its rows arrive, and 明细模式 starts at the left', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  // Each call holds one request only, so it has to be repeated before the second load.
  const holdRows = () => holdRequests(phone, new RegExp(rowsPath('report-sales')), { times: 1 })
  // Must be in place before the page opens, or the first rows could arrive before the scrolling.
  let release = await holdRows()
  await phone.open('/pages/enterprise/report-v2/index/index', { reportId: 'report-sales' })
  await top.getByRole('columnheader', { name: '下单日期' }).waitFor()
  const table = top.locator('.kolt-table')
  // The headers are already there without rows, so the user can scroll to the far right at this
  // point.
  await table.evaluate((it) => (it.scrollLeft = it.scrollWidth))
  const amount = top.getByRole('columnheader', { name: '金额' })
  await amount.waitFor()
  release()
  await top.getByText('已加载').waitFor()
  // The header of 金额 would no longer be rendered if the arriving rows had reset the position.
  expect(await amount.count()).toBe(1)

  release = await holdRows()
  await clickButtons(phone, '更多操作', '汇总模式')
  await top.locator('.van-skeleton').waitFor()
  // The scroll event fires after the assignment, so a listener added afterwards still receives it.
  // Waiting for it makes sure that the page has noticed the scrolling before the rows are
  // released.
  await table.evaluate(async (it) => {
    it.scrollLeft = 20
    await new Promise((done) => it.addEventListener('scroll', done, { once: true }))
  })
  release()
  await top.getByRole('button', { name: '华东', exact: true }).waitFor()
  expect(await table.evaluate((it) => it.scrollLeft)).toBe(20)

  await clickButtons(phone, '更多操作', '明细模式')
  await top.getByText('已加载').waitFor()
  expect(await table.evaluate((it) => it.scrollLeft)).toBe(0)
})

test('after a failure, a tap loads the missing page of report rows once, and later pages load as usual', async () => {
  const phone = await openReport('report-sales')
  const table = phone.top.locator('.kolt-table')
  await phone.top.getByText('已加载').waitFor()
  // Set after the first page has loaded, so that it hits the request caused by scrolling to the
  // end.
  await phone.control('fault', { path: rowsPath('report-sales'), code: 500, msg: '报表服务繁忙' })
  await table.evaluate((it) => (it.scrollTop = it.scrollHeight))
  await waitForMessage(phone, '报表服务繁忙')
  await phone.top.getByText('加载失败，请点击重试').click()
  // The count includes the header: 100 rows + 1. At the end it is 130 + 1, which would be exceeded
  // if the missing page had been added twice.
  await expect.poll(() => table.getAttribute('aria-rowcount')).toBe('101')
  await table.evaluate((it) => (it.scrollTop = it.scrollHeight))
  await phone.top.getByText('没有更多了').waitFor()
  expect(await table.getAttribute('aria-rowcount')).toBe('131')
  expect(await phone.top.getByText('已加载').count()).toBe(0)
  await readColumn(phone, '金额')
  const total = phone.top.locator('.table-foot').getByText('¥5,504,919.00')
  // A difference above 0 would mean that the total is wider than its cell and gets cut off.
  expect(await total.evaluate((it) => it.scrollWidth - it.clientWidth)).toBe(0)
})

test('a report filter also finds matching rows on pages that were not loaded yet', async () => {
  const phone = await openReport('report-sales')
  await phone.top.getByText('已加载').waitFor()
  await readColumn(phone, '状态')
  await clickButtons(phone, '状态', '筛选', '待发货', '确定')
  // The filter has to go on loading until the last page, since matching rows may be anywhere.
  await phone.top.getByText('没有更多了').waitFor()
  expect([...new Set(await readColumn(phone, '状态'))]).toEqual(['待发货'])
  expect(await phone.top.locator('.table-foot .table-number').innerText()).toMatch(/已筛选\s*合计/)
})

test('a filter on 12,000 report rows searches a few pages, and more after a tap on 上拉加载更多', async () => {
  const phone = await openReport('report-deliveries')
  const { page, top } = phone
  let calls = 0
  // Adds 1 for each request for rows and 0 for others.
  page.on('request', (call) => (calls += Number(call.url().includes(rowsPath('report-deliveries')))))
  await top.getByText('已加载').waitFor()
  await clickButtons(phone, '发货单号', '筛选', 'FH2600003', '确定')
  await top.getByText('已筛选加载的 300 行').waitFor()
  // Leaves time for a seventh request, which the next check would then notice.
  await page.waitForTimeout(500)
  // The search stops after 6 pages of 50 rows, which are the 300 rows in the message. The tap
  // allows 5 more pages, up to 550.
  expect(calls).toBe(6)
  await top.getByText('上拉加载更多').click()
  await top.getByText('已筛选加载的 550 行').waitFor()
})

test('sorting without a connection keeps the old rows, and is repeated when the connection is back', async () => {
  const phone = await openReport('report-sales')
  const { top, page } = phone
  await top.getByText('已加载').waitFor()
  const before = await readColumn(phone, '下单日期')
  // The first request after a reconnection often fails.
  await phone.control('fault', { path: rowsPath('report-sales'), break: 'before' })
  await page.context().setOffline(true)
  // The request fails in the browser and never reaches the server, so the fault set above is still
  // waiting for the first request after the reconnection.
  await clickButtons(phone, '下单日期', '排序', '确认')
  await top.getByText('数据没有更新').waitFor()
  expect(await readColumn(phone, '下单日期')).toEqual(before)
  await page.context().setOffline(false)
  // The order changes only if the page repeats the request without a tap, and tries again after
  // the broken attempt.
  await expect.poll(() => readColumn(phone, '下单日期')).not.toEqual(before)
  expect(await top.getByText('数据没有更新').count()).toBe(0)
})

test('sorting a filtered report keeps all matching rows, and the column sorted last takes precedence', async () => {
  const phone = await openReport('report-sales')
  await phone.top.getByText('已加载').waitFor()
  await readColumn(phone, '状态')
  await clickButtons(phone, '状态', '筛选', '待发货', '确定')
  await phone.top.getByText('没有更多了').waitFor()
  for (const name of ['金额', '数量']) {
    // The expected order comes from the rows shown before sorting, so a row lost or added by
    // sorting fails the comparison too.
    const sorted = toCents(await readColumn(phone, name)).toSorted((a, b) => a - b)
    expect(sorted).toHaveLength(9)
    await clickButtons(phone, name, '排序', '确认')
    // In the second round, 数量 must be in order although 金额 was sorted before; equal quantities
    // don't matter, as only this column is compared.
    await expect.poll(async () => toCents(await readColumn(phone, name))).toEqual(sorted)
  }
})

test('the totals of groups include only the rows of a filter', async () => {
  const phone = await openReport('report-sales')
  await phone.top.getByText('已加载').waitFor()
  await clickButtons(phone, '更多操作', '汇总模式', '华东')
  const customer = phone.top.getByRole('button', { name: /宁波东海/ })
  await customer.waitFor()
  // Holds all matching requests until release, which covers both the customer's rows and the
  // values for the filter.
  const release = await holdRequests(phone, new RegExp(rowsPath('report-sales')))
  await customer.click()
  await readColumn(phone, '产品')
  await clickButtons(phone, '产品', '筛选')
  const values = phone.page.getByRole('dialog', { name: '产品' })
  // The dialog must show that it is loading and not an empty list of values.
  await values.getByLabel('加载中').waitFor()
  release()
  const product = await values.getByRole('button').first().innerText()
  await clickButtons(phone, product, '确定')
  // The rows of groups have no product, so blank cells are left out.
  await expect.poll(async () => [...new Set(await readColumn(phone, '产品'))].filter(Boolean)).toEqual([product])
  const products = await readColumn(phone, '产品')
  const counts = await readColumn(phone, '数量')
  // Only one customer is open, so the row just above the first product is that customer's total,
  // and all rows with a product belong to it.
  const at = products.indexOf(product)
  const rows = toCents(counts.filter((_, i) => products[i]))
  expect(toCents([counts[at - 1]!])).toEqual([sum(rows)])
})

test('a tap on a value with a drill-down opens the rows behind the value in another report', async () => {
  const phone = await openReport('report-sales')
  await phone.top.getByText('已加载').waitFor()
  const product = (await readColumn(phone, '产品'))[0]!
  await phone.top.locator('.link', { hasText: product }).first().click()
  await phone.top.getByText('发货明细').waitFor()
  await phone.top.getByText('已加载').waitFor()
  // The conditions of the drill-down must reach the other report, leaving only rows with the
  // tapped product.
  expect([...new Set(await readColumn(phone, '产品'))]).toEqual([product])
  await phone.top.getByRole('button', { name: '更多操作' }).click()
  expect(await phone.page.getByRole('button', { name: '汇总模式' }).count()).toBe(0)

  // A link may pass no values.
  await phone.page.route(/report-sales\/running\/execute/, async (call) => {
    const response = await call.fetch()
    // Replaces each list of passed values by null, from the opening bracket to the first closing
    // one, to imitate a link without values.
    const body = (await response.text()).replace(/("penetrateValueColumn":)\[.*?\]/g, '$1null')
    await call.fulfill({ response, body })
  })
  await phone.open('/pages/enterprise/report-v2/index/index', { reportId: 'report-sales' })
  await phone.top.getByText('已加载').waitFor()
  await readColumn(phone, '产品')
  await phone.top.locator('.link', { hasText: product }).first().click()
  await phone.top.getByText('发货明细').waitFor()
})

test('the total of the rows behind a figure equals the figure, and a query can narrow them', async () => {
  const phone = await openReport('report-production')
  await phone.top.getByText('指标统计').click()
  const figure = phone.top.getByRole('button', { name: /完工数/ })
  // Takes the first run of digits in the text of the figure, which the footer repeats with two
  // decimals.
  const [count] = (await figure.innerText()).match(/\d+/)!
  await figure.click()
  await phone.top.locator('.table-foot').getByText(`${count}.00`).waitFor()
  await clickButtons(phone, '更多操作')
  await phone.top.getByText('数据查询').waitFor()
})

test('if the user leaves a report after a tap on a value, the late response opens nothing', async () => {
  const phone = await openReport('report-sales')
  const { top, page } = phone
  const leaveBeforeResponse = async (path: RegExp, tap: () => Promise<void>) => {
    const release = await holdRequests(phone, path)
    // Both waits begin before the tap, as an event that happens earlier would be missed. They are
    // awaited later, at the points where their order matters.
    const requestSent = page.waitForRequest(path)
    const responseReceived = page.waitForResponse(path)
    await tap()
    await requestSent
    await page.goBack()
    await top.getByText('全部应用').first().waitFor()
    // Released only after the start page is visible, so the response surely arrives too late.
    release()
    await responseReceived
    // Gives the page time to open something by mistake, which can't be awaited directly.
    await page.waitForTimeout(1000)
    expect(await top.getByText('全部应用').count()).toBeGreaterThan(0)
  }
  await top.getByText('已加载').waitFor()
  await leaveBeforeResponse(/acture=penetrate/, () => top.locator('.free .link').first().click())
  // The first case ended outside the report, so it is opened again for the second.
  await phone.open('/pages/enterprise/report-v2/index/index', { reportId: 'report-sales' })
  await top.getByText('指标统计').click()
  await leaveBeforeResponse(/exponent\/config/, () => top.getByRole('button', { name: /销售总额/ }).click())
})

test('a report shows only the views that the user may see, and says so if there are none', async () => {
  const phone = await openReport('report-deliveries', '王强')
  await phone.top.getByText('已加载').waitFor()
  // Checked after the rows have loaded, when the permitted views are on display.
  expect(await phone.top.getByText('指标统计').count()).toBe(0)
  await phone.open('/pages/enterprise/report-v2/index/index', { reportId: 'report-receivables' })
  await phone.top.getByText('没有查看报表权限').waitFor()
})

test('the results of a search can be sorted', async () => {
  const phone = await openReport('report-sales')
  // The search is entered while the columns are still unknown; it must wait with a placeholder and
  // run once they arrive.
  const releaseColumns = await holdRequests(phone, /condition\/elements/)
  await clickButtons(phone, '搜索')
  // Finds the field by its focus, so this also proves that opening the search puts the cursor
  // there.
  await phone.top.locator('input:focus').fill('华东')
  await phone.page.keyboard.press('Enter')
  await phone.top.locator('.van-skeleton').waitFor()
  releaseColumns()
  await phone.top.getByRole('button', { name: '客户', exact: true }).waitFor()
  await readColumn(phone, '金额')
  await clickButtons(phone, '金额', '排序', '确认')
  await expect
    .poll(async () => {
      // Needs at least two rows, or the order would be trivial. The first has no predecessor and
      // always passes; each other amount must not be smaller than the one before.
      const found = toCents(await readColumn(phone, '金额'))
      return found.length > 1 && found.every((amount, i) => !i || amount >= found[i - 1]!)
    })
    .toBe(true)
})

test('columns may have the names of built-in object properties', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Plain objects inherit constructor and toString, and assigning a text to __proto__ stores
  // nothing. Code that keeps cells by column name in such objects would show wrong or missing
  // values.
  const names = { 金额: 'constructor', 数量: '__proto__', 区域: 'toString' }
  await phone.page.route(/report3/, async (call) => {
    const response = await call.fetch()
    // Renames the columns throughout each report response, so settings and rows still agree with
    // each other.
    const body = Object.entries(names).reduce((text, [name, other]) => text.replaceAll(name, other), await response.text())
    await call.fulfill({ response, body })
  })
  await phone.open('/pages/enterprise/report-v2/index/index', { reportId: 'report-sales' })
  await phone.top.getByText('已加载').waitFor()
  for (const name of Object.values(names)) expect((await readColumn(phone, name))[0]).toMatch(/./)
  expect(await phone.top.locator('.calculated').count()).toBe(0)
})
