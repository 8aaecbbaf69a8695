/*
 * Checks the portal at two levels: the first tests call pure helpers with small hand-made inputs,
 * and the later ones drive a phone in a browser, with faults injected through phone.control. In
 * the browser tests a fault, a held request or a listener has to be in place before the action
 * that sends the request it is meant for. The tests then wait for visible text or poll the plate
 * titles, because the portal changes only after a round trip to the server. Where two phones must
 * work on the same data, sameServerAs joins them.
 */
import { expect, test } from 'vitest'
import { hasDetails, plateSort } from '@/components/portal/plates'
import { getChartData } from '@/components/portal/portal-charts/perspective'
import { toFigure } from '@/components/portal/portal-norm/figures'
import type { PerspectiveRecord, PlateConfig } from '@/http/groups/portal'
import { openPhone, type Phone } from './phone'
import { holdRequests, pause, waitForMessage } from './steps'

test.each([
  [10_000, '10000', ''],
  [10_000.5, '1.00', '万'],
  [12_345, '1.23', '万'],
  ['15000', '1.5', '万'],
  [20_000, '2.00', '万'],
  [99_999_999, '10.00', '千万'],
  [123_456_789, '1.23', '亿'],
  [5e15, '5,000.00', '万亿'],
  [-50_000, '-50000', ''],
  [0, '0', ''],
  ['待审核', '待审核', ''],
  ['12345678901234567890', '12345678901234567890', ''],
])('toFigure formats %s as %s%s', (value, num, unit) => expect(toFigure(value)).toEqual({ num, unit }))

// Of the three data rows, null and the empty one must vanish, so aaData has a single entry. The
// colour and canPenetrate go only to the title whose name equals penetrateColumn.columnName.
test('getChartData returns rows as objects with column names as keys, and marks the column with a drill-down', () => {
  const cell = (columnName: string, columnValue: unknown) => ({ columnName, columnValue })
  const perspective: PerspectiveRecord = {
    id: 'p',
    name: '产量',
    selectColumn: [
      { columnName: '车间', columnType: 'TEXT' },
      { columnName: '数量', columnType: 'NUMBER' },
    ],
    coordinateVO: { horizontalCoordinate: ['车间'], verticalCoordinate: ['数量'] },
    data: [[cell('车间', '装配'), cell('数量', 7)], null, []],
    canPenetrate: true,
    penetrateColumn: { columnName: '车间' },
  }
  expect(getChartData(perspective, '#123456')).toEqual({
    id: 'p',
    name: '产量',
    xAxis: ['车间'],
    yAxis: ['数量'],
    aaData: [{ 车间: '装配', 数量: 7 }],
    tableTitles: [
      { title: '车间', key: '车间', color: '#123456', canPenetrate: true },
      { title: '数量', key: '数量' },
    ],
  })
  // The cast gets past the type checker, because selectColumn and coordinateVO are absent here.
  // The function must then return empty arrays instead of throwing.
  const incompletePerspective = { id: 'p', name: '', data: [] } as unknown as PerspectiveRecord
  expect(getChartData(incompletePerspective, '')).toMatchObject({ xAxis: [], yAxis: [], tableTitles: [] })
})

/**
 * When sort is omitted it is undefined, so such a plate can get its position only from the layout.
 */
const plate = (id: string, type = 'NormPortalet', extProps: PlateConfig['extProps'] = {}, sort?: number): PlateConfig => ({
  id,
  name: id,
  type,
  extProps,
  isInitPortallet: 0,
  sort,
})

// The positions are 3 for a and 1 for b from the layout, and 2 for c from its own sort, which
// gives b, c, a. The input is in a different order, so an unsorted result would fail.
test("plateSort sorts plates by their position in the layout, or by their own if they aren't in it", () => {
  const layout = [
    { portaletConfId: 'a', sort: 3, portaletType: '' },
    { portaletConfId: 'b', sort: 1, portaletType: '' },
  ]
  expect(plateSort(layout, [plate('a'), plate('b'), plate('c', '', {}, 2)]).map(({ id }) => id)).toEqual(['b', 'c', 'a'])
})

/**
 * The entry is keyed by its own id, so that several can be spread into one extProps. Their ids
 * must differ, or the later one replaces the earlier.
 */
const item = (id: string, fields = {}) => ({ [id]: { id, ...fields } })
// A detailId alone doesn't decide: the first row has one, but a plate of mere figures has no
// details. In a plate that mixes figures and a chart, items of type norm don't count, so item 2
// makes the difference between true and false. A web page needs no settings at all.
test.each([
  ['false for figures', plate('a', 'NormPortalet', item('1', { detailId: 'x' })), false],
  ['true for a chart', plate('a', 'PieChartPortalet', item('1', { type: 'pieChart', detailId: 'x' })), true],
  ['false for a chart that is not configured', plate('a', 'PieChartPortalet', item('1', { type: 'pieChart' })), false],
  [
    'true for figures above a chart',
    plate('a', 'PieChartNormPortalet', { ...item('1', { type: 'norm' }), ...item('2', { detailId: 'x' }) }),
    true,
  ],
  [
    'false for figures without a chart',
    plate('a', 'PieChartNormPortalet', { ...item('1', { type: 'norm' }), ...item('2', { type: 'norm' }) }),
    false,
  ],
  ['true for a table', plate('a', 'TablePortalet', item('1', { reportId: 'x' })), true],
  ['true for a web page', plate('a', 'IframePortalet'), true],
])('hasDetails (查看更多) returns %s', (_, conf, expected) => expect(hasDetails(conf)).toBe(expected))

/**
 * expect.poll gives up after one second by default, which is too short for a change that needs a
 * save and a reload.
 */
const longTimeout = { timeout: 8000 }
const plateData = '/portalV3/person/conf/portal-i103/portalet/data/info'

/**
 * The locator is evaluated again at each use, so it survives a reload of the portal, but after a
 * plate is renamed it has to be built with the new name. The exact match keeps a name from also
 * finding plates whose names merely contain it.
 */
const plateOf = ({ top }: Phone, name: string) =>
  top.locator('.portal-plate').filter({ has: top.page().getByRole('button', { name, exact: true }) })

/**
 * The entry is searched in the whole top page and not inside the plate, so it doesn't matter where
 * the open menu is rendered. The exact name avoids other buttons that contain the same word.
 */
async function chooseInMenu(phone: Phone, name: string, entry: string) {
  await plateOf(phone, name)
    .getByRole('button', { name: `${name}：更多` })
    .click()
  await phone.top.getByRole('button', { name: entry, exact: true }).click()
}

/**
 * Returns the titles in displayed order, without waiting: while the portal is still loading the
 * list may be empty or old. Callers therefore wait for a plate first, or poll.
 */
const readTitles = ({ top }: Phone) => top.locator('.portal-plate > header .title').allInnerTexts()

test('a portal plate loads when it is near the visible area, and its failure affects no other plate', async () => {
  const phone = await openPhone()
  const requestedPlates: string[] = []
  // Registered before the login, because the first plates are requested as soon as the portal
  // appears.
  phone.page.on('request', (request) => {
    const plate = new URL(request.url()).searchParams.get('portaletConfIds')
    if (plate) requestedPlates.push(plate)
  })
  // The fault hits a single request. One of the two plates that show 550.49 fails with this
  // message, while the other must load normally.
  await phone.control('fault', { path: plateData, code: 500, msg: '报表正在维护' })
  await phone.logInAs('李敏')

  const retry = phone.top.getByRole('alert').filter({ hasText: '报表正在维护' })
  await retry.waitFor()
  await phone.top.getByText('550.49').first().waitFor()
  // Sorted because the two requests may go out in either order. The check has to come before the
  // retry, which requests one of these plates again and would add a duplicate.
  expect(requestedPlates.sort()).toEqual(['i103-plate2', 'i103-plate3'])
  await retry.click()
  await expect.poll(() => phone.top.getByText('550.49').count(), longTimeout).toBe(2)

  // Scrolling is what makes this plate load, so its content can be awaited only afterwards.
  await plateOf(phone, '库存结存').scrollIntoViewIfNeeded()
  await phone.top.getByText('半成品库').first().waitFor()
})

test('fast scrolling through a long portal loads only the plates near the visible area', async () => {
  const phone = await openPhone()
  const requestedPlates = new Set<number>()
  // A set of numbers, so that repeated requests don't matter and ranges can be compared:
  // 'i103-plate12' becomes 12.
  phone.page.on('request', (request) => {
    const plate = new URL(request.url()).searchParams.get('portaletConfIds')
    if (plate) requestedPlates.add(Number(plate.replace('i103-plate', '')))
  })
  await phone.control('manyPlates')
  await phone.logInAs('李敏')
  await phone.top.getByRole('figure').first().waitFor()
  await phone.top.locator('.portal-plate').last().scrollIntoViewIfNeeded()
  // While the set is empty, Math.max returns -Infinity, so the poll simply goes on. A plate above
  // 15 proves that the end of the portal has started to load.
  await expect.poll(() => Math.max(...requestedPlates), longTimeout).toBeGreaterThan(15)
  // That a request isn't sent can't be awaited, so this leaves a second in which a delayed one
  // would show up. Plates 8 to 13 are the ones scrolled past; those up to 7 and from 14 may load
  // because they are near the start or the end.
  await phone.page.waitForTimeout(1000)
  expect([...requestedPlates].filter((plate) => plate > 7 && plate < 14)).toEqual([])
})

test('after a lost response, a new portal plate is added only once, and it can be configured, moved and deleted', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  const button = (name: string) => top.getByRole('button', { name, exact: true })

  await button('添加模块').click()
  await button('饼图').click()
  // The plate itself wasn't sent yet, so it can't have been stored.
  await phone.control('fault', { path: '/portalConfTemp/addPortalTemp', break: 'before' })
  // This first attempt must end in an error message and leave the form usable, since the same
  // button is tapped again below.
  await button('保存').click()
  await waitForMessage(phone, '发生错误，请重试')
  // The plate is stored, but the response is lost.
  await phone.control('fault', { path: '/portalV3/conf/addPortal', break: 'after' })
  await button('保存').click()
  // Success has to be reported without another tap, although the app never received the response
  // to its request.
  await page.getByText('添加成功').waitFor()
  await expect.poll(() => readTitles(phone).then((all) => all.at(-1)), longTimeout).toBe('新模块')
  // Counts the plates with this name, because a plate sent twice would also satisfy the check of
  // the last title.
  expect((await readTitles(phone)).filter((name) => name === '新模块')).toHaveLength(1)

  await plateOf(phone, '新模块').scrollIntoViewIfNeeded()
  await plateOf(phone, '新模块').getByRole('button', { name: '立即配置' }).click()
  await top.getByLabel('模块名称设置').fill('区域分布')
  await top.getByLabel('图形参数').click()
  await button('确认').click()
  await phone.control('fault', { path: '/portalV3/conf/portal-i103/portalet/info', break: 'before' })
  await button('保存').click()
  await page.getByText('发生错误，请重试').waitFor()
  // Nothing is filled in again before this second tap, so the settings must have survived the
  // failed request.
  await button('保存').click()
  await plateOf(phone, '区域分布').getByRole('figure').waitFor()

  await chooseInMenu(phone, '区域分布', '自定义布局')
  await button('区域分布：上移').click()
  await button('保存').click()
  // The new plate was last, so one step up puts it just before 生产看板, the former last but one.
  await expect.poll(() => readTitles(phone).then((all) => all.slice(-2)), longTimeout).toEqual(['区域分布', '生产看板'])

  await chooseInMenu(phone, '区域分布', '删除')
  // The question includes the new name, which shows that the renamed plate is the one about to be
  // deleted.
  await page.getByText('是否删除选中的板块？ 区域分布').waitFor()
  await button('确认').click()
  await expect.poll(() => readTitles(phone), longTimeout).not.toContain('区域分布')
})

test('a new portal plate appears even if the server stores it after the user has gone back', async () => {
  const phone = await openPhone({ as: '李敏' })
  // The question mark in the pattern matters: it leaves the addPortalTemp request alone, so only
  // the request that adds the plate is held.
  const release = await holdRequests(phone, /addPortal\?/)
  await phone.top.getByRole('button', { name: '添加模块' }).click()
  await phone.top.getByRole('button', { name: '饼图', exact: true }).click()
  await phone.top.getByRole('button', { name: '保存' }).click()
  // The wait starts before going back, or a quick response could be missed. It is awaited only
  // after the navigation that causes the request.
  const responseReceived = phone.page.waitForResponse(/person\/conf\?/)
  await phone.page.goBack()
  await responseReceived
  // Released only now, so the list that the portal has just received can't contain the new plate.
  // The plate can appear only if the portal learns of it later.
  release()
  await plateOf(phone, '新模块').waitFor()
})

test('a new sequence of portal plates can be saved again after a lost request, but not after a refusal', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await chooseInMenu(phone, '经营概览', '自定义布局')
  expect(await top.getByText('快捷入口').count()).toBe(0)
  await top.getByRole('button', { name: '经营概览：下移' }).click()
  await phone.control('fault', { path: '/portalV3/conf/portal/changeSort', break: 'before' })
  // Going back with an unsaved sequence opens a dialog, and this save is started from there rather
  // than from the page.
  await page.goBack()
  await page.getByRole('alertdialog').getByRole('button', { name: '保存', exact: true }).click()
  await page.getByText('发生错误，请重试').waitFor()
  // This time the server answers and refuses. Unlike a lost request, that is final: the portal is
  // shown again, with the plate back in first place.
  await phone.control('fault', { path: '/portalV3/conf/portal/changeSort', code: 500, msg: '门户已被锁定' })
  await top.getByRole('button', { name: '保存' }).first().click()
  await page.getByText('门户已被锁定').waitFor()
  await plateOf(phone, '经营概览').waitFor()
  expect((await readTitles(phone))[0]).toBe('经营概览')
})

test('the layout page lists portal plates in the displayed sequence, even if the response contains them in another sequence', async () => {
  const phone = await openPhone()
  // Only the array is reversed; the entries keep their sort values, so the right sequence can
  // still be derived from them. The phone is opened without a user so that this route exists
  // before the login loads the portal.
  await phone.page.route('**/portalV3/person/conf?*', async (call) => {
    const answer = await (await call.fetch()).json()
    answer.data.portalLayOut.reverse()
    await call.fulfill({ json: answer })
  })
  await phone.logInAs('李敏')
  await chooseInMenu(phone, '经营概览', '自定义布局')
  await phone.top.getByRole('heading', { name: '自定义布局' }).waitFor()
  expect((await phone.top.locator('ol p').allInnerTexts())[0]).toBe('经营概览')
})

test('after a lost response, a new sequence of portal plates is recognised as saved', async () => {
  const phone = await openPhone({ as: '李敏' })
  await chooseInMenu(phone, '经营概览', '自定义布局')
  await phone.top.getByRole('button', { name: '经营概览：下移' }).click()
  await phone.control('fault', { path: '/portalV3/conf/portal/changeSort', break: 'after' })
  await phone.top.getByRole('button', { name: '保存' }).click()
  await waitForMessage(phone, '保存成功')
  // Index 1 is one place below the top, where the plate stood before the single tap on 下移.
  await expect.poll(async () => (await readTitles(phone))[1], longTimeout).toBe('经营概览')
})

// The first phone opens its layout page before the second one adds and deletes plates, so it saves
// from an outdated list.
test('sorting portal plates keeps a plate that was added on another phone meanwhile, and does not restore a deleted plate', async () => {
  const phone = await openPhone({ as: '李敏' })
  const other = await openPhone({ as: '李敏', sameServerAs: phone })
  await chooseInMenu(phone, '经营概览', '自定义布局')
  await phone.top.getByRole('button', { name: '经营概览：下移' }).click()

  await other.top.getByRole('button', { name: '添加模块' }).click()
  await other.top.getByRole('button', { name: '饼图', exact: true }).click()
  await other.top.getByRole('button', { name: '保存' }).click()
  await plateOf(other, '新模块').waitFor()
  await chooseInMenu(other, '车间产量', '删除')
  await other.top.getByRole('button', { name: '确认', exact: true }).click()
  await expect.poll(() => readTitles(other), longTimeout).not.toContain('车间产量')

  // The wait is set up before the tap, since the request may leave immediately.
  const sent = phone.page.waitForRequest('**/changeSort*')
  await phone.top.getByRole('button', { name: '保存' }).click()
  await waitForMessage(phone, '保存成功')
  // The request body is form data whose portalLayout field holds JSON, hence the two decoding
  // steps.
  const layout = JSON.parse(new URLSearchParams((await sent).postData()!).get('portalLayout')!) as { portaletType: string }[]
  // The added pie chart comes before the quick-access entry. That entry isn't among the displayed
  // titles below, but must not get lost from the saved layout.
  expect(layout.slice(-2).map(({ portaletType }) => portaletType)).toEqual(['PieChartPortalet', 'FastAccessPortalet'])
  // 经营概览 has moved one place down, 车间产量 stays deleted, and the plate added on the other phone
  // comes last.
  const all = ['销售走势', '经营概览', '我的日程', '费用构成', '库存结存', '已办结流程', '生产看板', '新模块']
  await expect.poll(() => readTitles(phone), longTimeout).toEqual(all)
})

test('a portal plate that is edited on two phones keeps both changes', async () => {
  const phone = await openPhone({ as: '李敏' })
  const other = await openPhone({ as: '李敏', sameServerAs: phone })
  // Both forms are opened before either is saved, so the second save starts from values that don't
  // include the first change.
  for (const it of [phone, other]) await chooseInMenu(it, '经营概览', '编辑')
  const save = ({ top }: Phone) => top.getByRole('button', { name: '保存' }).click()
  await other.top.getByLabel('指标名称').first().fill('本月销售')
  await save(other)
  await plateOf(other, '经营概览').getByText('本月销售').waitFor()
  await phone.top.getByLabel('指标名称').last().fill('本月费用')
  await save(phone)
  await plateOf(phone, '经营概览').getByText('本月费用').waitFor()
  // The phone that saved last must also show the other phone's caption. If it had sent its whole
  // old form, that caption would be back to its former text.
  await plateOf(phone, '经营概览').getByText('本月销售').waitFor()
})

test('selecting a figure for a portal plate fills in its name, unless the user has entered one', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  const release = await holdRequests(phone, '**/getReportNormList*')
  await chooseInMenu(phone, '经营概览', '编辑')
  // The picker opens before its options have loaded.
  await top.getByLabel('指标数据').first().click()
  await page.getByRole('dialog').getByLabel('加载中').waitFor()
  release()
  await page.getByRole('dialog').getByRole('listbox').first().waitFor()
  await page.getByRole('button', { name: '取消', exact: true }).click()
  await pause(phone)
  const captions = top.getByLabel('指标名称')
  // Only the caption at index 1 is typed by the user; the one at index 2 is left alone for
  // comparison.
  await captions.nth(1).fill('本月订单')
  // Confirming without choosing takes the option that the picker has preselected. Both rows go
  // through the same steps, so the different results come only from the typed caption.
  for (const index of [1, 2]) {
    await top.getByLabel('指标数据').nth(index).click()
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await pause(phone)
  }
  expect([await captions.nth(1).inputValue(), await captions.nth(2).inputValue()]).toEqual(['本月订单', '销售总额'])
})

test('a menu entry opens its page, even if the phone is busy when the response to an earlier tap arrives', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await plateOf(phone, '经营概览').getByRole('button', { name: '经营概览：更多' }).click()
  // This runs inside the page and makes the body of each response wait until release is called. A
  // response can thus arrive early, yet be processed at a precise moment after the tap.
  await page.evaluate(() => {
    const readText = Response.prototype.text
    let release = () => {}
    const released = new Promise<void>((done) => (release = done))
    // A normal function, not an arrow function, because the original method needs the response as
    // its this value.
    Response.prototype.text = async function () {
      const text = await readText.call(this)
      await released
      return text
    }
    // Blocks the page's only script thread for 70 ms, so timers that fall due meanwhile run one
    // after another as soon as it ends.
    const beBusy = () => {
      const end = performance.now() + 70
      while (performance.now() < end);
    }
    const delayResponses = () => {
      // The original method is restored first, so that only responses read before the tap are held
      // back. The busy phase then lasts from about 60 to 130 ms after the tap, and the release due
      // at 100 ms falls into it.
      Response.prototype.text = readText
      setTimeout(beBusy, 60)
      // Just before the timer with which the menu runs its entry: both wait until the phone is no longer busy.
      setTimeout(release, 100)
    }
    // Fires once, for the next click, which is the tap on the menu entry below. It must be
    // registered after the menu has been opened, or that click would use it up.
    addEventListener('click', delayResponses, { once: true })
  })
  const responseReceived = page.waitForResponse('**/portalet/data/info*')
  // Brings a plate into view while the menu is open, which triggers the request whose response is
  // held.
  await plateOf(phone, '库存结存').evaluate((plate) => plate.scrollIntoView())
  await responseReceived
  await top.getByRole('button', { name: '自定义布局', exact: true }).click()
  await top.getByRole('heading', { name: '自定义布局' }).waitFor()
})

test('after a switch to another enterprise, a late response never shows the portal plates of the previous enterprise', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await plateOf(phone, '经营概览').waitFor()
  await top.getByRole('button', { name: '切换组织' }).click()
  // Holds just the first request for the list, the one that follows the switch, so later ones
  // pass.
  const release = await holdRequests(phone, '**/portalV3/person/conf*', { times: 1 })
  await top.getByText('青禾').click()
  await page.goBack()
  await top.getByRole('button', { name: '切换组织' }).filter({ hasText: '青禾' }).waitFor()
  // While the new list is outstanding, the old plates must already be gone, not merely replaced
  // later.
  expect(await readTitles(phone)).not.toContain('经营概览')
  release()
  await plateOf(phone, '本月贸易').waitFor()
  // Leaves time for any other late response, so the comparison of the complete list also notices
  // plates that come back.
  await page.waitForTimeout(1000)
  expect(await readTitles(phone)).toEqual(['本月贸易', '各月费用', '我的日程'])
})

test('a deleted portal plate does not reappear when the response to an earlier request arrives', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await plateOf(phone, '经营概览').waitFor()
  let release = () => {}
  const released = new Promise<void>((done) => (release = done))
  // Unlike a request that is held before it is sent, this one reaches the server at once and only
  // its response waits. The response therefore still contains the plate that is deleted below.
  const requestReceived = new Promise<void>((done) => {
    void page.route(
      '**/portalV3/person/conf*',
      async (call) => {
        const response = await call.fetch()
        done()
        await released
        await call.fulfill({ response })
      },
      { times: 1 },
    )
  })
  await top.getByRole('button', { name: '全部应用' }).click()
  await top.getByRole('navigation', { name: '应用' }).waitFor()
  await page.goBack()
  // Without this wait, the deletion could come before the server has answered, and the response
  // would no longer be outdated.
  await requestReceived
  // Requests made from here on are held and never released, so no newer list can arrive and hide
  // the effect of the old one.
  await holdRequests(phone, '**/portalV3/person/conf*')
  await chooseInMenu(phone, '经营概览', '删除')
  await top.getByRole('button', { name: '确认', exact: true }).click()
  await waitForMessage(phone, '删除成功')
  release()
  // A plate that stays away gives nothing to wait for, so the old response gets half a second to
  // take effect.
  await page.waitForTimeout(500)
  expect(await readTitles(phone)).not.toContain('经营概览')
})

test('a collapsed portal plate stays collapsed after a restart', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  const isOpen = (name: string) => top.getByRole('button', { name, exact: true }).getAttribute('aria-expanded')
  await top.getByRole('button', { name: '经营概览', exact: true }).click()
  await phone.restart()
  // The attribute is text, hence 'false' in quotes. The second plate shows that the stored state
  // belongs to one plate and not to the whole portal.
  expect(await isOpen('经营概览')).toBe('false')
  expect(await isOpen('销售走势')).toBe('true')
})

test('查看更多 opens the details of a collapsed chart', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await top.getByRole('button', { name: '销售走势', exact: true }).click()
  await chooseInMenu(phone, '销售走势', '查看更多')
  // The disappearance of the portal's heading is enough to show that another page has opened.
  await top.getByRole('heading', { name: '我的门户' }).waitFor({ state: 'hidden' })
})

test('three quick taps on 下移 move a plate down three places', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await chooseInMenu(phone, '经营概览', '自定义布局')
  // The position is measured once, because the taps below hit a fixed point on the screen like a
  // finger. After the first move another row may lie under that point, but the taps must still
  // move the same plate.
  const down = (await top.getByRole('button', { name: '经营概览：下移' }).boundingBox())!
  await page.evaluate('tapsAt = performance.now()')
  for (let i = 0; i < 3; i++) {
    await page.touchscreen.tap(down.x + 20, down.y + 20)
    await page.waitForTimeout(120)
  }
  // Three taps, 120 ms apart, take the plate from index 0 to 3. A lost tap would leave it at 2.
  await expect.poll(async () => (await top.locator('ol p').allInnerTexts()).indexOf('经营概览')).toBe(3)
})

test('a portal plate lists finished affairs only of the selected forms', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await phone.page.route('**/finished_list*', async (call) => {
    const response = await call.fetch()
    const { data, ...answer } = await response.json()
    // Removes the state from each affair but keeps the rest of the response, so the app can't rely
    // on that field when an affair is opened.
    const aaData = data.aaData.map((flow: object) => ({ ...flow, state: null }))
    await call.fulfill({ response, json: { ...answer, data: { ...data, aaData } } })
  })
  await plateOf(phone, '已办结流程').scrollIntoViewIfNeeded()
  await chooseInMenu(phone, '已办结流程', '编辑')
  await top.getByLabel('流程表单选择').click()
  // These taps take five forms out of the selection and leave 请假申请, whose affair must stay while
  // the one for a seal disappears.
  for (const name of ['采购申请', '费用报销', '用章申请', '出差申请', '设备维修']) await top.getByText(name, { exact: true }).click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '请假申请' }).waitFor()
  await pause(phone)
  await top.getByRole('button', { name: '保存' }).click()
  await plateOf(phone, '已办结流程').getByText('产检假 1 天').waitFor()
  expect(await plateOf(phone, '已办结流程').getByText('年度框架合同用章').count()).toBe(0)
  // The affair is finished, even if the server returns no state.
  await plateOf(phone, '已办结流程').getByText('产检假 1 天').click()
  await top.getByText('发起', { exact: true }).first().waitFor()
  // count doesn't wait, so the line before it first makes sure that the affair is displayed.
  // Otherwise 0 would prove nothing.
  expect(await top.getByRole('button', { name: '退回', exact: true }).count()).toBe(0)
})

test('a tap on a figure opens its details', async () => {
  const { top } = await openPhone({ as: '李敏' })
  await top.getByRole('button', { name: '550.49' }).first().click()
  await top.getByRole('heading', { name: '我的门户' }).waitFor({ state: 'hidden' })
})

test('after a tap on a link in an embedded web page, the back key still closes later pages', async () => {
  // Motion is switched on because the test checks whether a page slides out.
  const phone = await openPhone({ as: '李敏', reducedMotion: 'no-preference' })
  const webFrame = phone.top.frameLocator('iframe')
  await plateOf(phone, '生产看板').scrollIntoViewIfNeeded()
  // The tap on this link navigates inside the frame, which adds an entry to the browser history
  // that the app didn't create itself.
  await webFrame.locator('body').evaluate((body) => body.insertAdjacentHTML('afterbegin', '<a href="notice.html">公告</a>'))
  await webFrame.getByRole('link').click()
  // The inserted link exists only in the first document, so its disappearance shows that the frame
  // has moved on.
  await webFrame.getByRole('link').waitFor({ state: 'detached' })
  await phone.top.getByText('我的', { exact: true }).click()
  // After a swipe the browser has already moved the page away.
  for (const isSwipe of [false, true]) {
    await phone.top.getByRole('button', { name: '设置' }).click()
    await phone.top.getByText('退出登录').waitFor()
    const slides = phone.page.evaluate(async (isSwipe) => {
      // Makes the coming popstate event claim, or deny, that the browser has already animated the
      // change. It must be configurable, because the second pass defines it again.
      Object.defineProperty(PopStateEvent.prototype, 'hasUAVisualTransition', { configurable: true, value: isSwipe })
      history.back()
      // history.back() works asynchronously, so a listener added after it still gets the event.
      // The timer that follows lets the page's own handlers run before the search for a page that
      // slides out.
      await new Promise((done) => addEventListener('popstate', done, { once: true }))
      await new Promise((done) => setTimeout(done))
      return Boolean(document.querySelector('.page-out'))
    }, isSwipe)
    expect(await slides).toBe(!isSwipe)
  }
  await phone.top.getByRole('button', { name: '设置' }).waitFor()
})
