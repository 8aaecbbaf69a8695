/*
 * Checks what users see when colleagues work on the same orders and production plans at once, when
 * a response is lost, and when a button is tapped twice. A second phone opened with `sameServerAs`
 * shares the stored data of the first, while a route set on one page leaves the other phone's
 * requests alone. The helpers build on each other: `openRow` prepares for `setPrice`, and
 * `fillOrder` for `dispatch` or 发布. The order of steps matters, since one side must have read the
 * old data before the other changes it.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ProductionPlan } from '../src/http/groups/trading'
import { crash, readSavedInput } from './native-phone'
import { openPhone, type Phone } from './phone'
import {
  clickInDialog,
  button,
  selectOption,
  openModelAndWait,
  holdRequests,
  waitForUnknownResult,
  pause,
  waitForMessage,
  sheet,
  tapOn,
  waitForClosedSheets,
} from './steps'

const plan = { id: 'JH20261000', status: 3 }

async function openRow(phone: Phone) {
  await phone.open('/pages/trading/production-plan/edit', plan)
  await button(phone, '编辑').click()
  await phone.top.getByText('减速机齿轮毛坯半成品').click()
  await phone.top.getByRole('heading', { name: '工艺清单' }).waitFor()
}

/**
 * Taps the number one character at a time: '99' becomes 清空, 9, 9, 确认. 清空 comes first so that the
 * number replaces the old value. The final wait keeps a closing sheet from catching the next tap.
 */
async function typeKeys(phone: Phone, field: string, number: string) {
  await phone.top.getByText(field, { exact: true }).click()
  for (const key of ['清空', ...number, '确认']) await phone.page.getByRole('button', { name: key, exact: true }).last().click()
  await waitForClosedSheets(phone)
}

/**
 * Needs a row that is open for editing. 保存 keeps the price in the plan on this phone; callers then
 * tap 保存 again to send the whole plan.
 */
async function setPrice(phone: Phone, price: string) {
  await typeKeys(phone, '单价', price)
  await button(phone, '保存').click()
  await button(phone, '编辑').waitFor({ state: 'hidden' })
}

/** Fills in the wizard up to its last button. `orderType`: 1 sends rows of the plans to a factory, 3 publishes them. */
async function fillOrder(phone: Phone, orderType: 1 | 3, ...rows: number[]) {
  const { page, top } = phone
  // A test that came through `beginDemand` must stay in the wizard it has open, as going back from
  // that one leads to the demand pool.
  if (!(await top.locator('.wizard').count())) await phone.open('/pages/trading/dispatch-process/index', { orderType, serverId: 's-f002' })
  const fields = orderType === 1 ? ['请选择账期', '请选择加工类型'] : ['请选择支付模式', '请选择账期', '请选择加工类型', '请选择发布模式']
  for (const field of fields) {
    await top.getByText(field, { exact: true }).click()
    await page.getByRole('dialog').getByText('确认', { exact: true }).click()
  }
  await button(phone, '下一步').click()
  await top.getByText('新增').click()
  for (const row of rows) await top.getByRole('checkbox').nth(row).click()
  await button(phone, '确定').click()
  await top.locator('tbody').first().waitFor()
  if (orderType === 1) await button(phone, '下一步').click()
}

/**
 * Gives the consent asked for at the first attempt. The tests repeat an attempt with a plain tap
 * on 去派单, since the consent isn't asked for again.
 */
async function dispatch(phone: Phone) {
  await button(phone, '去派单').click()
  await phone.page.getByRole('button', { name: '同意并继续' }).click()
}

test('an order is not sent at a price that the customer has not seen', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  const colleague = await openPhone({ as: '姜涛', sameServerAs: phone })
  await openRow(colleague)

  await fillOrder(phone, 1, 1)

  // The wizard has already read the row, so this change makes its price out of date. The new total
  // is 99 × 2000 = 198000, which the user must see before a second attempt succeeds.
  await setPrice(colleague, '99')
  await button(colleague, '保存').click()
  await waitForMessage(colleague, '操作成功')

  await dispatch(phone)
  await waitForMessage(phone, '所选工艺已有变化，请核对后再提交')
  await top.getByText('198000').waitFor()
  await button(phone, '下一步').click()
  await button(phone, '去派单').click()
  await waitForMessage(phone, '提交成功')
  await phone.open('/pages/trading/order/index')
  await top.locator('.list-item').first().getByText('198000').waitFor()
})

test('if a colleague has used the order number, the user reads this, and the next attempt creates the order', async () => {
  const phone = await openPhone({ as: '李敏' })
  const colleague = await openPhone({ as: '姜涛', sameServerAs: phone })
  // Both wizards are filled in before either order is sent, so both hold the same order number.
  // The rows differ, so the conflict is about the number alone.
  await fillOrder(phone, 1, 1)
  await fillOrder(colleague, 1, 2)
  await dispatch(colleague)
  await waitForMessage(colleague, '提交成功')

  // With `before`, the request fails unprocessed; with `after`, the server stores the data and the
  // answer is lost. The app can't tell these apart and reports an unknown result. The confirmed
  // retry then meets the number used by the colleague, and the next attempt gets a new one.
  await phone.control('fault', { path: '/v2/digital/mall/order/operation/createOrder', break: 'before' })
  await dispatch(phone)
  await waitForUnknownResult(phone)
  await button(phone, '去派单').click()
  await clickInDialog(phone)
  await waitForMessage(phone, '订单编号已失效，请重新派单')
  await button(phone, '去派单').click()
  await waitForMessage(phone, '提交成功')
})

test("after a lost response, a published demand is recognised by its rows and not confused with a colleague's", async () => {
  const phone = await openPhone({ as: '李敏' })
  const colleague = await openPhone({ as: '姜涛', sameServerAs: phone })
  await fillOrder(colleague, 3, 2)
  await fillOrder(phone, 3, 1)
  // Holds the first submit while the colleague publishes, then drops it. At the retry the server
  // has one new demand, but with row 2 instead of row 1, so it must not pass for this user's own.
  await phone.page.route(
    '**/createOrder**',
    async (route) => {
      await button(colleague, '发布').click()
      await waitForMessage(colleague, '提交成功')
      await route.abort()
    },
    { times: 1 },
  )
  await button(phone, '发布').click()
  await waitForUnknownResult(phone)
  // Now the demand is stored but its answer is lost. The app has to find it by its row and report
  // success, with no second unknown result.
  await phone.control('fault', { path: '/v2/digital/mall/order/operation/createOrder', break: 'after' })
  await button(phone, '发布').click()
  await clickInDialog(phone)
  await waitForMessage(phone, '提交成功')
})

/** Opens the wizard from the demand pool, and counts the demands there. */
async function beginDemand(phone: Phone) {
  const { top } = phone
  await openModelAndWait(phone, '委托企业')
  await top.getByRole('tab', { name: '需求池' }).click()
  const demands = top.locator('.requirement-item')
  await demands.first().waitFor()
  // Counted before the wizard opens, as the base for later checks. `demands` is a locator and is
  // evaluated at each use, so the tests can count the pool again after coming back.
  const before = await demands.count()
  await top.locator('.float-add').click()
  await top.locator('.wizard').waitFor()
  return { demands, before }
}

test('each technology is published as a separate demand, and after a refusal only the remaining demands are submitted again', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const { demands, before } = await beginDemand(phone)
  await fillOrder(phone, 3, 1, 3, 4)
  // Three rows need three calls. The first succeeds and the second is refused, which leaves two
  // rows. The next tap sends these, so the count ends at 4; sending the stored demand again would
  // make it 5.
  let calls = 0
  await page.route('**/createOrder**', (call) =>
    ++calls === 2 ? call.fulfill({ json: { code: 500, msg: '需求服务忙' } }) : call.fallback(),
  )
  await button(phone, '发布').click()
  await waitForMessage(phone, '需求服务忙')
  expect(await top.locator('.wizard tbody').count()).toBe(2)
  await button(phone, '发布').click()
  await waitForMessage(phone, '提交成功')
  await expect.poll(() => demands.count()).toBe(before + 3)
  expect(calls).toBe(4)
})

test('on a slow connection, a double tap on 发布 or 取消 creates or withdraws only one demand', async () => {
  const phone = await openPhone({ as: '李敏', delaySeed: 'slow' })
  const { page, top } = phone
  const { demands, before } = await beginDemand(phone)
  const tap = async (target: Locator) => {
    await target.waitFor()
    await tapOn(phone, target)
  }
  const confirm = () => tap(sheet(phone).getByText('确认', { exact: true }))
  await tap(top.getByText('请选择发布模式', { exact: true }))
  await tap(sheet(phone).getByText('指定派单'))
  await confirm()
  for (const field of ['支付模式', '账期', '加工类型']) {
    await tap(top.getByText(`请选择${field}`, { exact: true }))
    await confirm()
  }
  await tap(top.getByRole('button', { name: '指定企业' }))
  await tap(top.getByRole('checkbox').first())
  await tap(button(phone, '确认'))
  await tap(button(phone, '下一步'))
  await tap(top.getByText('新增'))
  await tap(top.getByRole('checkbox').nth(1))
  await tap(button(phone, '确定'))
  await pause(phone)
  await tap(button(phone, '发布'))
  // The second tap and the way back both come before the success message is awaited. The submit
  // must survive leaving the page and add one demand, not two.
  await tap(button(phone, '发布'))
  await page.goBack()
  await waitForMessage(phone, '提交成功')
  await expect.poll(() => demands.count()).toBe(before + 1)

  const names = await demands.locator('strong').allInnerTexts()
  await tap(demands.first().getByRole('button', { name: '取消' }))
  await tap(page.getByRole('alertdialog').getByRole('button', { name: '确认' }))
  // `first()` is looked up again here, so this tap may land on the next demand if the list has
  // already changed. Just the first name may be gone afterwards.
  await tap(demands.first().getByRole('button', { name: '取消' }))
  await waitForMessage(phone, '取消成功')
  expect(await demands.locator('strong').allInnerTexts()).toEqual(names.slice(1))
})

test('after a submit with an unknown result, the stored demand appears in the demand pool', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { demands, before } = await beginDemand(phone)
  await fillOrder(phone, 3, 1)
  await phone.control('fault', { path: '/v2/digital/mall/order/operation/createOrder', break: 'after' })
  // Without this detail the app can't look up whether the demand was stored, so the result stays
  // unknown until the user leaves.
  await phone.page.route('**/getRequirementPoolDetail/**', (call) => call.abort())
  await button(phone, '发布').click()
  await waitForUnknownResult(phone)
  await phone.page.goBack()
  await clickInDialog(phone, '离开')
  await expect.poll(() => demands.count()).toBe(before + 1)
})

test("if a colleague is already paying two deliveries, paying one of these deliveries does not open the colleague's bill", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/trading/order/index')
  await phone.top.locator('.list-item').first().waitFor()
  await phone.top.getByRole('tab', { name: '待支付' }).click()
  await phone.top.locator('.list-item', { hasText: '待支付' }).first().click()
  const orderId = await button(phone, '复制订单号').innerText()
  const colleague = await openPhone({ as: '金晓燕', sameServerAs: phone })
  await colleague.open('/pages/trading/order/order-detail', { orderId })
  // `all()` doesn't wait, so the second checkbox must be there first; otherwise the colleague
  // might select fewer than two deliveries.
  await colleague.top.getByRole('checkbox').nth(1).waitFor()
  for (const box of await colleague.top.getByRole('checkbox').all()) await box.click()

  // While this user's request is held, the colleague starts to pay both deliveries; then the
  // request is dropped. The pending bill now covers more than this user selected, so the app must
  // show 未支付订单 and not 立即支付.
  await phone.page.route('**/sendTradeOrder**', async (route) => {
    await button(colleague, '支付').click()
    await colleague.top.getByText('立即支付').waitFor()
    await route.abort()
  })
  await phone.top.getByRole('checkbox').first().click()
  await button(phone, '支付').click()
  await waitForUnknownResult(phone)
  await phone.top.getByText('未支付订单', { exact: true }).waitFor()
  expect(await phone.top.getByText('立即支付').count()).toBe(0)
})

test('if two colleagues edit a production plan at once, conflicting changes need a confirmation, and other changes are merged', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const colleague = await openPhone({ as: '姜涛', sameServerAs: phone })
  await openRow(colleague)
  await phone.open('/pages/trading/production-plan/edit', plan)
  await button(phone, '编辑').click()
  // This user alone changes the note, the colleague alone the price, and both the specification:
  // φ85 here, φ90 there. Just the last is a conflict, and φ85 wins once the user confirms.
  await top.getByPlaceholder('请输入注意事项').fill('轻放')
  await top.getByPlaceholder('请输入产品规格').fill('φ85')
  await setPrice(colleague, '99')
  await colleague.top.getByPlaceholder('请输入产品规格').fill('φ90')
  await button(colleague, '保存').click()
  await waitForMessage(colleague, '操作成功')

  const release = await holdRequests(phone, '**/getProcessPlanDetailById/**', { times: 1 })
  // Waiting starts before the tap, so a fast request can't be missed. The user then leaves while
  // the plan is being read, yet the question must still appear, and 暂不提交 must bring the input
  // back.
  await Promise.all([page.waitForRequest(/getProcessPlanDetailById/), button(phone, '保存').click()])
  await page.goBack()
  await top.getByPlaceholder('请输入注意事项').waitFor({ state: 'detached' })
  release()
  const confirmation = page.getByRole('alertdialog').filter({ hasText: '您修改的内容已在别处改过' })
  await confirmation.getByRole('button', { name: '暂不提交' }).click()
  expect(await top.getByPlaceholder('请输入注意事项').inputValue()).toBe('轻放')
  await button(phone, '保存').click()
  await confirmation.getByRole('button', { name: '继续' }).click()
  await waitForMessage(phone, '操作成功')
  await phone.open('/pages/trading/production-plan/edit', plan)
  await top.getByText('198000').waitFor()
  const fields = ['请输入注意事项', '请输入产品规格'].map((hint) => top.getByPlaceholder(hint).inputValue())
  expect(await Promise.all(fields)).toEqual(['轻放', 'φ85'])
})

/** Adds a complete row to the edited production plan. */
async function addTechnology(phone: Phone, name: string) {
  const { top } = phone
  await button(phone, '新增').click()
  await selectOption(phone, '请选择工艺名称')
  await top.getByPlaceholder('请输入半成品名称').fill(name)
  await typeKeys(phone, '半成品数量', '40')
  await typeKeys(phone, '单价', '10')
  await selectOption(phone, '请选择交货日期')
  // From here on the fields belong to a material. The first 保存 puts the material into the row, the
  // second puts the row into the plan; the caller still has to send the plan.
  await button(phone, '新增').click()
  for (const field of ['物料名称', '物料规格', '单位']) await top.getByPlaceholder(`请输入${field}`).fill('40Cr')
  for (const field of ['物料数量', '单耗']) await typeKeys(phone, field, '1')
  await button(phone, '保存').click()
  await top.getByPlaceholder('请输入半成品名称').waitFor()
  await button(phone, '保存').click()
  await button(phone, '编辑').waitFor({ state: 'hidden' })
}

test("after a restart, changing a plan's row that was saved without a response doesn't add it again", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/trading/production-plan/edit', plan)
  await button(phone, '编辑').click()
  await addTechnology(phone, '主轴毛坯')
  let isStored = false
  // `call.fetch()` lets the server store the plan, but the answer is never handed to the page, so
  // the app is still waiting when it is restarted.
  await page.route('**/update/processPlan/**', async (call) => void (isStored = (await call.fetch()).ok()), { times: 1 })
  await button(phone, '保存').click()
  await expect.poll(() => isStored).toBe(true)
  await expect.poll(() => readSavedInput(phone)).toContain('"wasSending":true')
  await crash(phone)
  await page.getByRole('button', { name: '继续填写' }).click()
  await top.getByText('主轴毛坯').click()
  await top.getByPlaceholder('请输入半成品名称').waitFor()
  await setPrice(phone, '12')
  await top.getByPlaceholder('请输入注意事项').waitFor()
  // The connection is still bad: the first attempt fails before anything is sent.
  await page.route('**/getProcessPlanDetailById/**', (call) => call.abort(), { times: 2 })
  await button(phone, '保存').click()
  await waitForMessage(phone, '发生错误，请重试')
  await button(phone, '保存').click()
  await waitForMessage(phone, '操作成功')
  const path = `/v2/digital/mall/outsource/find/factory/getProcessPlanDetailById/${plan.id}`
  const { technologyVoS } = await phone.control<ProductionPlan>('act', { as: '李敏', systemid: 'velomirask', path })
  // The row was stored at price 10 and changed to 12 after the restart, so it no longer equals the
  // stored one. It must still be updated in place: two rows, not three.
  expect(technologyVoS!.map((row) => [row.semiFinishedProductsName, row.unitPrice])).toEqual([
    ['减速机齿轮毛坯半成品', expect.anything()],
    ['主轴毛坯', 12],
  ])
})

// The cases differ in labels, messages and submit path, but share the quantities. Of 240 the
// colleague uses 20, so this user's 240 first brings the warning and then, judged against 220, is
// too many. After a corrected 20, 200 remain.
test.each([
  ['加工反馈', '剩余完成数量已有变化，请核对后再提交', '本次完成数量不能大于剩余完成数量', '保存', '/outsource/feedback/add/information'],
  ['交货', '剩余交货数量已有变化：钻孔还剩220件。请核对后再提交', '数量不能大于剩余交货数量', '申请交货', '/outsource/delivery/apply'],
])(
  'for %s, a remaining quantity is shown before the submit only if a colleague has changed it',
  async (step, warning, tooMany, send, path) => {
    const phone = await openPhone({ as: '李敏' })
    const { page, top } = phone
    const colleague = await openPhone({ as: '李敏', sameServerAs: phone })
    // Hides the helper of the same name above. It also checks the remaining quantity shown in the
    // row, so calling it is an assertion as well.
    const openRow = async (it: Phone, remaining: string) => {
      await button(it, send).waitFor()
      await it.top.locator('tbody').first().click()
      await button(it, '下一条').waitFor()
      await it.top.getByText(remaining, { exact: true }).waitFor()
    }
    const saveRow = async (it: Phone, quantity: string) => {
      if (step === '交货') await it.top.getByPlaceholder('请输入本次交货数量').fill(quantity)
      else await typeKeys(it, '本次完成数量', quantity)
      await button(it, '保存').click()
      await button(it, '下一条').waitFor({ state: 'detached' })
    }
    const fillIn = async (it: Phone, quantity: string) => {
      await openModelAndWait(it, '加工企业')
      await it.open('/pages/trading/order/index')
      await it.top.locator('.list-item').first().waitFor()
      await it.top.getByRole('tab', { name: '生产中' }).click()
      await it.top.locator('.list-item', { hasText: '40%' }).first().click()
      await button(it, step).click()
      if (step === '交货') for (let field = 0; field < 2; field++) await selectOption(it, '请选择')
      await openRow(it, '240')
      await saveRow(it, quantity)
    }
    await Promise.all([fillIn(phone, '240'), fillIn(colleague, '20')])
    await button(colleague, send).click()
    await colleague.top.getByText('委外进度').waitFor()

    await button(phone, send).click()
    await waitForMessage(phone, warning)
    await button(phone, send).click()
    await waitForMessage(phone, tooMany)
    await openRow(phone, '220')
    await saveRow(phone, '20')

    let isOffline = false
    // Once the submit has gone out, reading the order fails too, so the app can't find out that
    // the submit was stored. `||=` keeps the flag set until the test clears it.
    page.on('request', (call) => (isOffline ||= call.url().includes(path)))
    await page.route('**/getOrderDetail/**', (call) => (isOffline ? call.abort() : call.fallback()))
    await phone.control('fault', { path, break: 'after' })
    await button(phone, send).click()
    await waitForUnknownResult(phone)
    await button(phone, send).click()
    await page.getByRole('alertdialog').waitFor()
    // Cleared before the confirmation, so that the app can read the order and find its submit
    // there. The final 200 shows that nothing was sent twice; a repeat would leave 180.
    isOffline = false
    await clickInDialog(phone)
    await top.getByText('委外进度').waitFor()
    await button(phone, step).click()
    await openRow(phone, '200')
  },
)
