/*
 * Checks the lists of affairs on two levels. The first tests call the row helpers directly with
 * small literals; the later ones drive the app on a phone opened as 李敏. Those prepare affairs and
 * faults on the server through phone.control, act on the page, and then poll the counters in the
 * tab labels, because the lists reload asynchronously. holdRequests returns a function that lets
 * the held requests go, so a test can act between a request and its response. It must be called
 * before the tap that triggers the request.
 */
import { expect, test } from 'vitest'
import {
  splitTags,
  countText,
  draftRow,
  issuedRow,
  messageRow,
  openParams,
  formatRelativeTime,
} from '../src/pages/enterprise/affair/lists/rows'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, waitForUnknownResult, waitForMessage, tapOn } from './steps'

// The ids passed to messageRow are ranked, with the user's own first. In the third case t2 wins
// although t1 comes first in the map, because 'friend' stands before 'late' in the list. The
// second case holds the number 7 against the string '7', so the comparison must not depend on the
// type.
test.each([
  ['the task whose id the to-do contains', { taskId: 't0', taskMap: { t1: 'me' } }, 't0'],
  ["the user's own task if the to-do also has a delegated task", { taskMap: { t1: 'friend', t2: 7 } }, 't2'],
  ['the task of the colleague who comes first in the list of delegators', { taskMap: { t1: 'late', t2: 'friend' } }, 't2'],
  ['no task if all tasks belong to other users', { taskMap: { t1: 'stranger' } }, undefined],
])('a to-do opens with %s', (_, data, taskId) => {
  expect(messageRow({ id: 'm1', data: data as never }, ['7', 'friend', 'late']).affairParams).toMatchObject({ taskId, taskMap: {} })
})

// The state is not the index of the tab: a draft has the state 4 here, while the drafts are opened
// with tabIndex 3 further down. A to-do brings its level as an object, whose key 3 becomes the
// parameter. The other two rows have no level and get 1.
test.each([
  [
    'a to-do',
    messageRow({ id: 'm1', level: { key: 3, name: '' }, data: { bizId: 'b', taskId: 't' } as never }, []),
    0,
    { messageId: 'm1', level: 3, taskId: 't' },
  ],
  ['an affair that the user has started', issuedRow({ id: 'i1', bizId: 'b' }), 3, { messageId: 'i1', level: 1, bizId: 'b' }],
  ['a draft', draftRow({ id: 'd1', biz: 'b', ext: { messageId: 'm' } }), 4, { id: 'd1', bizId: 'b', level: 1, ext: '{"messageId":"m"}' }],
] as const)('openParams returns the parameters of the affair page for %s', (_, row, state, params) => {
  expect(openParams(state, row, true)).toMatchObject({ state, beFrom: 'flow', hasMoreTodo: true, ...params })
})

test('selected filters are converted to request parameters', () => {
  // The levels are sorted, so '2' and '1' become '1,2', while the form ids keep the order in which
  // they were selected, f9 before f3.
  expect(splitTags(['2', 'f9', '1', 'f3'])).toEqual({ formIds: 'f9,f3', level: '1,2' })
})

test('a counter above 99 is shown as 99+', () => {
  // An unknown count gives no text at all, whereas a known count of zero is shown as (0).
  expect([undefined, 0, 99, 100].map(countText)).toEqual(['', '(0)', '(99)', '(99+)'])
})

test('the time of an affair is shown with 今天 or 昨天, or as a date', () => {
  // Half past midnight separates calendar days from elapsed hours: 23:59 is only 31 minutes
  // earlier, but already counts as 昨天. None of the times names a time zone, so the result doesn't
  // depend on where the test runs.
  const now = new Date('2026-01-01T00:30:00')
  const times = ['2026-01-01 00:10:00', '2025-12-31 23:59:00', '2025-12-30 08:00:00', '']
  expect(times.map((time) => formatRelativeTime(time, now))).toEqual(['今天 00:10', '昨天 23:59', '2025-12-30', ''])
})

const affairList = '/affair/affairs/org'
const tab = (phone: Phone, name: string) => phone.top.getByRole('tab', { name })
/**
 * Restricting the search to the list that isn't inactive keeps cards of other tabs out of the
 * counts and titles.
 */
const cards = (phone: Phone) => phone.top.locator('.kolt-paging:not(.inactive) article')
const readTitles = (phone: Phone) => cards(phone).getByRole('heading').allTextContents()
/**
 * Reads the digits after the opening bracket, so '(12)' gives 12. '(99+)' gives 99, which means
 * that comparisons such as before + 1 need counts below that limit. A label without a counter
 * gives NaN, and a poll for a certain number then goes on.
 */
const countIn = async (phone: Phone, name: string) => Number(/\((\d+)/.exec(await tab(phone, name).innerText())?.[1])

/**
 * Waits for the first card, so the chosen tab must have at least one affair, or the wait times
 * out.
 */
async function openAffairs(tabIndex = 0) {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/enterprise/affair/index', { tabIndex })
  await cards(phone).first().waitFor()
  return phone
}

test('a search filters only its own tab, even if the user switches tabs before the response arrives', async () => {
  const phone = await openAffairs()
  // The list is complete once it has as many titles as the counter says. Reading allTitles earlier
  // could give a partial list, and the comparison at the end of the test would fail.
  await expect.poll(async () => (await readTitles(phone)).length).toBe(await countIn(phone, '待处理'))
  const allTitles = await readTitles(phone)
  await phone.top.getByLabel('搜索').fill('合同。')
  // An empty list also passes this check, so the wait for a card on the next line proves that the
  // search has results. The titles contain 合同 without the full stop that was typed.
  await expect.poll(async () => (await readTitles(phone)).every((title) => title.includes('合同'))).toBe(true)
  await cards(phone).first().waitFor()
  expect(await countIn(phone, '待处理')).toBe((await readTitles(phone)).length)

  // The search text is percent-encoded in the address. Including it in the pattern holds back only
  // this search, so the list of 已发起 can still load.
  const call = new RegExp(`${affairList}.*${encodeURIComponent('用章')}`)
  const release = await holdRequests(phone, call)
  // Both waits start before the text is filled in, because they only notice traffic that comes
  // after them.
  const [requestSent, responseReceived] = [phone.page.waitForRequest(call), phone.page.waitForResponse(call)]
  await phone.top.getByLabel('搜索').fill('用章')
  await requestSent
  await tab(phone, '已发起').click()
  await cards(phone).first().waitFor()
  expect(await phone.top.getByLabel('搜索').inputValue()).toBe('')
  release()
  // The response arrives while 已发起 is shown. Going back must then show the full list, so neither
  // the old search text nor its late result may remain.
  await responseReceived
  await tab(phone, '待处理').click()
  await expect.poll(() => readTitles(phone)).toEqual(allTitles)
})

test('the filter panel closes if its options fail to load', async () => {
  const phone = await openAffairs(1)
  const drawer = phone.page.getByRole('dialog', { name: '流程筛选' })
  await phone.control('fault', { path: 'app_form_info', break: 'before' })
  // The hold keeps the panel in its loading state long enough to be seen. Without it, the request
  // could fail and the drawer close before 加载中 is found.
  const release = await holdRequests(phone, /app_form_info/, { times: 1 })
  await button(phone, '筛选').click()
  await drawer.getByLabel('加载中').waitFor()
  release()
  await drawer.waitFor({ state: 'hidden' })
})

test('filtering by urgency updates the counter of the tab', async () => {
  const phone = await openAffairs(1)
  const totalCount = await countIn(phone, '已处理')
  // One of the apps has no process forms.
  await phone.page.route(/app_form_info/, async (call) => {
    // The real response is passed on with one change: the first app gets null as its list. The
    // panel has to cope with that next to apps that do have forms.
    const response = await call.fetch()
    const { data, ...envelope } = await response.json()
    await call.fulfill({ response, json: { ...envelope, data: [{ ...data[0], list: null }, ...data.slice(1)] } })
  })
  await button(phone, '筛选').click()
  // Names match as substrings by default, so without exact 紧急 could also find a button with a
  // longer name such as 紧急程度.
  for (const tag of ['重要', '紧急']) await phone.page.getByRole('button', { name: tag, exact: true }).click()
  await phone.page.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => countIn(phone, '已处理')).toBeLessThan(totalCount)
  expect(await cards(phone).filter({ hasText: '紧急程度：一般' }).count()).toBe(0)
})

test('a list of affairs that fails to load offers a reload', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('fault', { path: affairList, break: 'before' })
  await phone.open('/pages/enterprise/affair/index')
  await button(phone, '重新加载').click()
  await cards(phone).first().waitFor()
})

test('after a lost response, a batch still reports how many to-dos were handled, and lists a revoked to-do as failed', async () => {
  const phone = await openPhone({ as: '李敏' })
  for (const flow of ['用章申请', '费用报销', '请假申请']) await phone.control('startAffair', { as: '周岚', flow })
  await phone.open('/pages/enterprise/affair/index')
  await cards(phone).first().waitFor()
  const before = await countIn(phone, '已处理')
  await button(phone, '批量操作').click()
  // The three taps land on different parts of a card, an icon, the avatar and a label, and each
  // has to tick its card. The message about 3 selected rows confirms it.
  await tapOn(phone, cards(phone).nth(0).getByRole('heading').locator('.d-icon'))
  await tapOn(phone, cards(phone).nth(1).locator('.d-avatar'))
  await tapOn(phone, cards(phone).nth(2).getByText('流程名称'))
  await phone.top.getByText('已选择3条数据').waitFor()
  // The title is read while the card is still in the list, since it serves twice: to revoke the
  // affair, and to recognise the failed card in the result.
  const revokedTitle = await cards(phone).filter({ hasText: '请假申请' }).first().getByRole('heading').innerText()
  await phone.control('affair', { affair: revokedTitle, does: 'revoke' })
  // With 'after', the server carries out the command and only the response is lost. The app must
  // find out the result by itself: of three to-dos one is revoked, so two are handled and the
  // counter ends at before + 2.
  await phone.control('fault', { path: 'excuter', command: 'batchDataDoneFunctionSaveBpmData', break: 'after' })
  // The batch goes on if the server refuses such a large page.
  await phone.control('fault', { path: affairList, code: 500, msg: '每页最多100条' })
  await button(phone, '批量处理').click()
  await phone.page.getByRole('button', { name: '确认' }).click()

  await waitForMessage(phone, '已成功处理2条，未成功1条')
  const failedCard = phone.top.locator('article').filter({ hasText: '需要人工干预' })
  expect(await failedCard.getByRole('heading').innerText()).toBe(revokedTitle)
  await button(phone, '返回').click()
  await expect.poll(() => countIn(phone, '已处理')).toBe(before + 2)
  expect(await phone.top.getByRole('checkbox').count()).toBe(0)
})

test("if the result of 批量处理 can't be read, a message says so, and the counter 已处理 is updated", async () => {
  const phone = await openPhone({ as: '李敏' })
  const started = await phone.control<{ id: string }>('startAffair', { as: '周岚', flow: '请假申请' })
  expect(started).toBeTruthy()
  await phone.open('/pages/enterprise/affair/index')
  await cards(phone).first().waitFor()
  const handledCount = await countIn(phone, '已处理')
  await button(phone, '批量操作').click()
  await phone.top.getByRole('checkbox').first().click()
  await phone.control('fault', { path: 'excuter', command: 'batchDataDoneFunctionSaveBpmData', break: 'after' })
  // The first request compares the cards, the second one reads the result.
  for (const fault of [{ delay: 1 }, { break: 'before' }]) await phone.control('fault', { path: affairList, ...fault })
  await button(phone, '批量处理').click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForUnknownResult(phone)
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
  // The batch was carried out even though its result couldn't be read, so the counter still has to
  // rise by one.
  await expect.poll(() => countIn(phone, '已处理')).toBe(handledCount + 1)
})

test('if the user leaves 批量处理, a message shows the result, and the list marks the failed to-dos', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.page.route(/excuter/, async (call) => {
    // Other commands share this address, so they are handed on unchanged. The batch itself reaches
    // the server, but the app receives null as data and can't read from the response which to-dos
    // succeeded.
    if (!call.request().postData()?.includes('batchDataDone')) return call.fallback()
    await call.fetch()
    await call.fulfill({ json: { code: 0, msg: '', data: null } })
  })
  for (const flow of ['请假申请', '设备维修']) await phone.control('startAffair', { as: '周岚', flow })
  await phone.open('/pages/enterprise/affair/index')
  await button(phone, '批量操作').click()
  for (const index of [0, 1]) await phone.top.getByRole('checkbox').nth(index).click()
  // Holding the batch command gives the user time to leave the result page. The message must
  // therefore appear on the list, after release.
  const release = await holdRequests(phone, /excuter/, { word: 'batchDataDoneFunctionSaveBpmData' })
  await button(phone, '批量处理').click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await phone.top.getByRole('heading', { name: '批量处理' }).waitFor()
  await button(phone, '返回').click()
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
  release()
  await waitForMessage(phone, '已成功处理1条，未成功1条')

  await tapOn(phone, phone.top.getByText('需要人工干预').locator('.d-icon'))
  await phone.top.getByRole('heading', { name: '设备维修' }).waitFor()
})

test('opening a revoked affair removes it from the list', async () => {
  const phone = await openPhone({ as: '李敏' })
  const revoked = await phone.control<{ id: string }>('startAffair', { as: '周岚', flow: '请假申请' })
  await phone.open('/pages/enterprise/affair/index')
  await cards(phone).first().waitFor()
  const todoCount = await countIn(phone, '待处理')

  await phone.control('affair', { affair: revoked.id, does: 'revoke' })
  // The list was loaded before the affair was revoked, so its card is still there to be opened.
  await cards(phone).first().getByRole('button').click()
  await phone.page.getByRole('dialog').getByText('流程已被发起人撤销').waitFor()
  // A revoked affair is a final answer, so the page must not offer to load it again.
  expect(await phone.top.getByText('重新加载').count()).toBe(0)
  await phone.page.getByRole('button', { name: '确认', exact: true }).click()
  await expect.poll(() => countIn(phone, '待处理')).toBe(todoCount - 1)
})

test('after a decision, 继续 opens the next affair, and the counters are updated', async () => {
  const phone = await openPhone({ as: '李敏' })
  const startAs = (applicant: string) => phone.control<{ id: string }>('startAffair', { as: applicant, flow: '请假申请' })
  await phone.open('/pages/enterprise/affair/index')
  await cards(phone).first().waitFor()
  const [todoCount, doneCount] = [await countIn(phone, '待处理'), await countIn(phone, '已处理')]
  // Read before the new affairs are started, because they come first in the list. Once both are
  // decided, 继续 has to arrive at this one.
  const [nextTitle = ''] = await cards(phone).getByText('流程名称').locator('+ dd').allInnerTexts()
  await startAs('周岚')
  await tab(phone, '已发起').click()
  await expect.poll(() => countIn(phone, '待处理')).toBe(todoCount + 1)
  await tab(phone, '待处理').click()
  await cards(phone).first().getByText('部门主管审批').waitFor()
  await cards(phone).first().getByRole('button').click()
  // The manager of 杨雪 has delegated all tasks to 李敏.
  await startAs('杨雪')
  for (const applicant of ['周岚', '杨雪']) {
    await phone.top.getByText(applicant).first().waitFor()
    await button(phone, '批准').click()
    await button(phone, '确定').click()
    await phone.page.getByRole('button', { name: '继续', exact: true }).click()
  }
  await phone.top.getByRole('heading', { name: nextTitle }).waitFor()
  await button(phone, '返回').click()
  await expect.poll(() => countIn(phone, '待处理')).toBe(todoCount)
  await expect.poll(() => countIn(phone, '已处理')).toBe(doneCount + 2)
})

test('returning from an affair reloads the list, and a to-do that the user ticks during the reload stays ticked', async () => {
  const phone = await openAffairs()
  const before = await countIn(phone, '待处理')
  await cards(phone).first().getByRole('button').click()
  await tab(phone, '紧急程度').waitFor()
  await phone.control('startAffair', { as: '周岚', flow: '请假申请' })
  // Held back so that the tick is set on the old rows. The reload then adds the new affair, and
  // the selection must still count 1.
  const release = await holdRequests(phone, /\/affair\/affairs\/org/)
  await button(phone, '返回').click()
  await button(phone, '批量操作').click()
  await phone.top.getByRole('checkbox').first().click()
  release()
  await expect.poll(() => countIn(phone, '待处理')).toBe(before + 1)
  await phone.top.getByText('已选择1条数据').waitFor()
})

test("after a decision, the list starts at the top, and its reload doesn't move the visible rows", async () => {
  const phone = await openAffairs()
  const before = await countIn(phone, '待处理')
  // Opening the last matching card scrolls the list down if it is long, so a scrollTop of 0
  // afterwards means that the position was reset.
  await cards(phone).filter({ hasText: '部门主管审批' }).last().getByRole('button').click()
  await button(phone, '批准').click()
  const release = await holdRequests(phone, /\/affair\/affairs\/org/)
  await button(phone, '确定').click()
  await button(phone, '取消').click()
  await phone.top.getByRole('heading', { name: '事务处理' }).waitFor()
  const scroller = phone.top.locator('.kolt-paging:not(.inactive)')
  expect(await scroller.evaluate((it) => it.scrollTop)).toBe(0)

  await scroller.evaluate((it) => (it.scrollTop = 300))
  // The card is found by its text, because its index changes when the reload adds a row above it.
  const card = phone.top.locator('article', { hasText: (await readTitles(phone))[2] }).first()
  const getTop = async () => (await card.boundingBox())!.y
  const topBefore = await getTop()
  await phone.control('startAffair', { as: '周岚', flow: '请假申请' })
  release()
  await expect.poll(() => countIn(phone, '待处理')).toBeGreaterThanOrEqual(before)
  // A precision of 0 accepts a shift of less than half a pixel.
  expect(await getTop()).toBeCloseTo(topBefore, 0)
})

test('deleting several drafts reports one that no longer exists, and keeps the others selected', async () => {
  const phone = await openPhone({ as: '李敏' })
  const draft = { biz: 'office', functionId: 'leave-start', formData: '{"formElements":[]}' }
  // Calls the draft interface of the server as the same user, past the app, so the open page
  // doesn't learn of the change.
  const callDraftApi = <T>(path: string, fields: object) =>
    phone.control<T>('act', { as: '李敏', systemid: 'velomirask', path: `/bpm/run_drafts/bpmDraftss${path}`, ...fields })
  for (let i = 0; i < 4; i++) await callDraftApi('', { method: 'POST', ...draft })
  await phone.open('/pages/enterprise/affair/index', { tabIndex: 3 })
  await button(phone, '批量操作').click()
  for (const index of [0, 1, 3]) await phone.top.getByRole('checkbox').nth(index).click()
  const remove = async () => {
    await button(phone, '删除').click()
    await phone.page.getByRole('button', { name: '确认' }).click()
  }
  const { aaData } = await callDraftApi<{ aaData: { id: string }[] }>('', { pageSize: 9, pageNum: 1 })
  // The first draft is one of the three ticked ones, and it disappears behind the app's back. The
  // first attempt then reports it and leaves 2 selected. The second deletes those, although its
  // response is lost, and of 4 drafts the unticked one remains.
  await callDraftApi('/batch/del', { method: 'POST', ids: aaData[0]!.id })
  await remove()
  await waitForMessage(phone, '草稿不存在')
  await phone.top.getByText('已选择2条数据').waitFor()
  await phone.control('fault', { path: '/bpm/run_drafts/bpmDraftss/batch/del', break: 'after' })
  await remove()
  await waitForMessage(phone, '删除成功')
  await expect.poll(() => countIn(phone, '草稿')).toBe(1)
  await button(phone, '批量操作').waitFor()
})
