/*
 * Checks that forms and orders stay with the enterprise, or the side of the trade, in which they
 * were begun, even if the user switches, is removed or the app ends. Most tests hold a request
 * back, change the situation on the phone and then release it, so that the answer arrives when
 * something else is current. The results are counted on the server through a colleague in each
 * enterprise, not read from the page.
 */
import { expect, test } from 'vitest'
import type { ListReply } from '../src/http/groups/form'
import { endApp } from './native-phone'
import { openPhone, type Phone } from './phone'
import { clickInDialog, button, holdRequests, waitForUnknownResult, openModel, waitForMessage } from './steps'

const excuterPath = (fn: string) => `/bizs/run_crm/functions/${fn}/excuter`
/**
 * The command is needed besides the path to single out the save, as a function's path can serve
 * other commands too.
 */
const save = { path: excuterPath('customer-create'), command: 'dataCreateFunctionSaveFormData' }
const name = '昆山恒力紧固件有限公司'

/** The enterprises in which 李敏 works, with their ids and a colleague in each. */
const units = {
  澄湖: ['velomirask', '王强'],
  青禾: ['dranokeliv', '韦佳'],
  宁波东海: ['partner001', '钱立新'],
}

/** How often the customer is in the list of each enterprise, as a colleague there sees it. */
const countCustomers = (phone: Phone, unitNames = ['澄湖', '青禾']) =>
  Promise.all(
    unitNames.map(async (unit) => {
      // A colleague asks instead of 李敏, so the count works even while 李敏 is removed, and doesn't
      // depend on the enterprise chosen on the phone.
      const [systemid, as] = units[unit as keyof typeof units]
      const list = { as, systemid, path: excuterPath('customer-list'), acture: 'getFormDataList', pageSize: 99 }
      const { aaData } = await phone.control<Required<ListReply>>('act', list)
      // Searches the JSON of the whole row, so it doesn't matter which column holds the name.
      return aaData.filter((row) => JSON.stringify(row).includes(name)).length
    }),
  )

/**
 * Leaves the form unsaved, so that each test decides when the save starts and what happens
 * meanwhile.
 */
async function fillCustomer(phone: Phone) {
  await phone.open(
    '/pages/enterprise/form-page/index',
    {},
    { bizId: 'crm', functionId: 'customer-create', listFunctionId: 'customer-list' },
  )
  await phone.top.getByLabel('客户名称').fill(name)
  await phone.top.getByRole('button', { name: 'B 类客户' }).click()
}

/**
 * Has to start on a page with the 切换组织 button. The last wait makes sure that the button shows the
 * new enterprise, as a form opened earlier could still belong to the old one.
 */
async function switchTo(phone: Phone, unit: string) {
  await phone.top.getByRole('button', { name: '切换组织' }).click()
  await phone.top.getByRole('radio', { name: unit }).click()
  await waitForMessage(phone, '已切换')
  await phone.page.goBack()
  await phone.top.getByRole('button', { name: '切换组织' }).filter({ hasText: unit }).waitFor()
}

test('on a slow connection, each form is saved in its own enterprise, even after a switch to another one', async () => {
  const phone = await openPhone({ as: '李敏' })
  // 李敏 has to be added to 宁波东海 first; after the restart the app can offer all three enterprises.
  await phone.control('hire', { name: '李敏', unit: 'partner001' })
  await phone.restart()
  // The save is sent only after this request.
  const release = await holdRequests(phone, `**${excuterPath('customer-list')}*`)
  const all = Object.keys(units)
  for (const unit of all) {
    await switchTo(phone, unit)
    await fillCustomer(phone)
    await button(phone, '保存').click()
    await phone.page.goBack()
  }
  // Three saves are waiting now, each begun in another enterprise, while the last one is current.
  // If they used the current enterprise, the counts would be 0, 0 and 3.
  release()
  await expect.poll(() => countCustomers(phone, all)).toEqual([1, 1, 1])
})

test('if a save fails after a switch to another enterprise, the form reopens in its own enterprise', async () => {
  const phone = await openPhone({ as: '李敏' })
  await fillCustomer(phone)
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  await phone.top.getByRole('button', { name: '切换组织' }).waitFor()
  await switchTo(phone, '青禾')
  await fillCustomer(phone)
  const release = await holdRequests(phone, `**${save.path}*`, { word: save.command })
  await button(phone, '保存').click()
  await phone.page.goBack()
  await switchTo(phone, '澄湖')
  // Set while the save is still held, so the fault hits exactly that save, after the switch back
  // to 澄湖.
  await phone.control('fault', { ...save, break: 'before' })
  release()
  await waitForUnknownResult(phone)
  await phone.top.getByText('杭州青禾商贸有限公司').waitFor()
  // The 1 is the customer saved at the start in 澄湖. The failed save stored nothing in 青禾, and it
  // wasn't stored in 澄湖 by mistake either.
  expect(await countCustomers(phone)).toEqual([1, 0])
  await button(phone, '保存').click()
  // The app doesn't know how the first attempt ended, so saving again has to be confirmed.
  await clickInDialog(phone)
  await waitForMessage(phone, '数据保存成功')
  expect(await countCustomers(phone)).toEqual([1, 1])
})

test("if the user is removed from an enterprise, an open form isn't saved in another one, and stays open", async () => {
  const phone = await openPhone({ as: '李敏' })
  // The fake clock is installed before the restart, so the app's timers run on it and the test can
  // jump 31 seconds ahead instead of waiting.
  await phone.page.clock.install()
  await phone.restart()
  await phone.top.getByRole('button', { name: '切换组织' }).waitFor()
  await fillCustomer(phone)
  await phone.control('expel', { name: '李敏', unit: 'velomirask' })
  await phone.page.clock.fastForward(31_000)
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
  await button(phone, '保存').click()
  await phone.page.getByText('您没有访问该企业的权限').waitFor()
  expect(await phone.top.getByLabel('客户名称').inputValue()).toBe(name)
  // The refused save wasn't redirected to 青禾, where 李敏 still works.
  expect(await countCustomers(phone)).toEqual([0, 0])
})

test('if the user was removed from the enterprise, a restored form shows an error until they are added again', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const isRefused = top.getByText('您没有访问该企业的权限')
  const endAndResume = async () => {
    await endApp(phone)
    await page.getByRole('button', { name: '继续填写' }).click()
    await isRefused.waitFor()
  }
  await fillCustomer(phone)
  await phone.control('expel', { name: '李敏', unit: 'velomirask' })
  await endAndResume()
  // The second round proves that a refused restore doesn't discard the saved form.
  await endAndResume()
  await phone.control('hire', { name: '李敏', unit: 'velomirask' })
  await button(phone, '重新加载').click()
  // The name wasn't typed again, so it must come from the form kept through both restarts.
  await expect.poll(() => top.getByLabel('客户名称').inputValue()).toBe(name)

  await phone.control('expel', { name: '李敏', unit: 'velomirask' })
  // Another phone of the user has already received the notice.
  await phone.control('act', { as: '李敏', method: 'POST', path: '/heartBeat/getTheLatestChanges' })
  await endAndResume()
  await button(phone, '返回').click()
  await page.getByRole('alertdialog').getByRole('button', { name: '离开' }).click()
  await button(phone, '企业').click()
  await top.getByText('杭州青禾商贸有限公司').waitFor()
})

test('if the app ends during a submit, the form is restored in its own enterprise, not in the current one', async () => {
  const phone = await openPhone({ as: '李敏' })
  const release = await holdRequests(phone, `**${excuterPath('customer-list')}*`)
  await fillCustomer(phone)
  await button(phone, '保存').click()
  await phone.page.goBack()
  await switchTo(phone, '青禾')
  await fillCustomer(phone)
  // Two forms exist at this point: the one for 澄湖, whose submit is still waiting, and an unsaved
  // one for 青禾, the current enterprise. The waiting one has to be offered.
  await endApp(phone)
  release()
  await phone.page.getByRole('button', { name: '继续填写' }).click()
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
  await button(phone, '保存').click()
  await clickInDialog(phone)
  await waitForMessage(phone, '数据保存成功')
  expect(await countCustomers(phone)).toEqual([1, 0])
})

test('a refused quotation can be submitted again for the same factory, even after a switch to the customer side', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const path = '/v2/digital/mall/order/operation/quotedPrice'
  // Makes the quotation fail with the given message and returns the factory id that the request
  // carried. The wait starts before the click, as a request sent earlier would be missed.
  const sendQuote = async (msg: string) => {
    await phone.control('fault', { path, code: 500, msg })
    const [call] = await Promise.all([page.waitForRequest(`**${path}*`), button(phone, '报价').click()])
    return call.postDataJSON().quotationEnterpriseId
  }
  await openModel(phone, '加工企业')
  await button(phone, '报价').first().click()
  await top.getByPlaceholder('请输入单价').fill('12')
  const release = await holdRequests(phone, `**${path}*`)
  // The request is noticed as soon as the page issues it, so this returns although the answer is
  // held back until release.
  const factory = await sendQuote('报价服务忙')
  await page.goBack()
  await top.getByRole('heading', { name: '需求池' }).waitFor()
  await page.goBack()
  await top.locator('.tiles').getByRole('button', { name: '委托企业' }).click()
  await top.getByRole('tab', { name: '需求池' }).waitFor()
  await phone.open('/pages/trading/production-plan/edit', { status: -1 })
  await top.getByPlaceholder('请输入产品名称').fill('传动轴')
  // The refusal arrives while another form is open on the customer side. The quotation must come
  // back with its own factory.
  release()
  await waitForMessage(phone, '报价服务忙')
  expect(await sendQuote('报价服务还在忙')).toBe(factory)
  await waitForMessage(phone, '报价服务还在忙')

  await endApp(phone)
  await page.getByRole('button', { name: '继续填写' }).click()
  // After a restart nothing is left in memory, so the factory id has to be kept together with the
  // form.
  expect(await sendQuote('明天再试')).toBe(factory)
  await waitForMessage(phone, '明天再试')
})

test("after a switch to the factory side, a refused cancellation reopens its page with the customer's tabs", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const tabs = top.getByRole('navigation').last().getByRole('button')
  await openModel(phone, '委托企业')
  await top.getByRole('tab', { name: '需求池' }).click()
  const path = '/v2/digital/mall/order/operation/cancelDispatchOrder/{0}/{1}'
  await phone.control('fault', { path, code: 500, msg: '需求已派单' })
  // The fault names the endpoint with its placeholders, but the browser sees the filled-in
  // address, so a pattern is used here.
  const release = await holdRequests(phone, /cancelDispatchOrder/)
  await button(phone, '取消').first().click()
  await clickInDialog(phone, '确认')
  await page.goBack()
  await top.locator('.tiles').getByRole('button', { name: '加工企业' }).last().click()
  await button(phone, '报价').first().waitFor()
  await button(phone, '订单').click()
  await top.getByRole('tab', { name: '待收款' }).waitFor()
  release()
  await waitForMessage(phone, '需求已派单')
  expect(await tabs.allInnerTexts()).toEqual(['找加工', '生产计划', '工厂库', '订单'])
  // Both locators must match the same button: it is named 找加工 and marked as the current page.
  await top.getByRole('button', { name: '找加工', exact: true }).and(top.locator('[aria-current=page]')).waitFor()
  await button(phone, '订单').click()
  await top.getByRole('tab', { name: '待支付' }).waitFor()
  await page.goBack()
  await top.getByRole('tab', { name: '待收款' }).waitFor()
  // Going back returns to the factory side with its own tabs, so reopening the customer's page
  // didn't change the pages below it.
  expect(await tabs.allInnerTexts()).toEqual(['需求池', '订单', ''])
})
