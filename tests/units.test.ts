/*
 * Checks that what is typed for one enterprise is saved there and nowhere else, even if the user
 * switches, is removed from it or ends the app meanwhile. Often a form is filled and saved, the
 * user goes back and switches, and `hold` keeps a request waiting until the function it returns is
 * called, so that the answer comes at a chosen moment. `phone.control` acts on the server's side.
 * `counts` then reads the lists from the server, not from the screen.
 */
import { expect, test } from 'vitest'
import type { ListReply } from '../src/http/groups/form'
import { endApp } from './native-phone'
import { openPhone, type Phone } from './phone'
import { again, button, hold, isUnsure, openModel, says } from './steps'

const at = (fn: string) => `/bizs/run_crm/functions/${fn}/excuter`
/**
 * Serves twice: to hold the request of the save, and to let the same request fail.
 */
const save = { path: at('customer-create'), command: 'dataCreateFunctionSaveFormData' }
const name = '昆山恒力紧固件有限公司'

/** Where 李敏 keeps the books, and a colleague of hers there. */
const units = {
  澄湖: ['velomirask', '王强'],
  青禾: ['dranokeliv', '韦佳'],
  宁波东海: ['partner001', '钱立新'],
}

/** How often the customer stands in the list of each enterprise, as one of its people sees it. */
const counts = (phone: Phone, among = ['澄湖', '青禾']) =>
  Promise.all(
    among.map(async (unit) => {
      // A colleague asks, since 李敏 herself may have lost access by then.
      const [systemid, as] = units[unit as keyof typeof units]
      const list = { as, systemid, path: at('customer-list'), acture: 'getFormDataList', pageSize: 99 }
      const { aaData } = await phone.control<Required<ListReply>>('act', list)
      // Searches the whole row as text, so the column doesn't matter, and a row counts once even
      // if the name occurs in it twice.
      return aaData.filter((row) => JSON.stringify(row).includes(name)).length
    }),
  )

async function fill(phone: Phone) {
  await phone.open(
    '/pages/enterprise/form-page/index',
    {},
    { bizId: 'crm', functionId: 'customer-create', listFunctionId: 'customer-list' },
  )
  await phone.top.getByLabel('客户名称').fill(name)
  await phone.top.getByRole('button', { name: 'B 类客户' }).click()
}

async function switchTo(phone: Phone, unit: string) {
  // Needs a page with the switch button in front and returns to it. The last wait, for the button
  // with the new name, keeps the next step from starting in the old enterprise.
  await phone.top.getByRole('button', { name: '切换组织' }).click()
  await phone.top.getByRole('radio', { name: unit }).click()
  await says(phone, '已切换')
  await phone.page.goBack()
  await phone.top.getByRole('button', { name: '切换组织' }).filter({ hasText: unit }).waitFor()
}

test('what a bookkeeper saves in one enterprise after the other on a slow line stands in the one in which it was written', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Comes before the restart, so that the app starts with the third enterprise among hers.
  await phone.control('hire', { name: '李敏', unit: 'partner001' })
  await phone.restart()
  // The save itself goes out only after it.
  const answer = await hold(phone, `**${at('customer-list')}*`)
  const all = Object.keys(units)
  for (const unit of all) {
    await switchTo(phone, unit)
    await fill(phone)
    await button(phone, '保存').click()
    await phone.page.goBack()
  }
  // By now three saves wait, and the phone is in the last enterprise. If they went to the current
  // one, the counts would be 0, 0 and 3.
  answer()
  await expect.poll(() => counts(phone, all)).toEqual([1, 1, 1])
})

test('the same customer in another enterprise is no proof of a save that never arrived; the form comes back, names its own, and goes there', async () => {
  const phone = await openPhone({ as: '李敏' })
  await fill(phone)
  await button(phone, '保存').click()
  await says(phone, '数据保存成功')
  await phone.top.getByRole('button', { name: '切换组织' }).waitFor()
  await switchTo(phone, '青禾')
  await fill(phone)
  const goOn = await hold(phone, `**${save.path}*`, { word: save.command })
  await button(phone, '保存').click()
  await phone.page.goBack()
  await switchTo(phone, '澄湖')
  // The fault is set while the save is held, and 'before' breaks it before the server stores
  // anything.
  await phone.control('fault', { ...save, break: 'before' })
  goOn()
  await isUnsure(phone)
  // The form names the company of 青禾 although the phone is back in 澄湖. The same customer stands
  // there already, so a look into the current list would wrongly report success.
  await phone.top.getByText('杭州青禾商贸有限公司').waitFor()
  expect(await counts(phone)).toEqual([1, 0])
  await button(phone, '保存').click()
  await again(phone)
  await says(phone, '数据保存成功')
  expect(await counts(phone)).toEqual([1, 1])
})

test('whoever is removed from an enterprise while he types hears so, and what he has typed goes to no other one', async () => {
  const phone = await openPhone({ as: '李敏' })
  // The clock must be there before the app starts, or the app's timers would run in real time and
  // fastForward wouldn't move them.
  await phone.page.clock.install()
  await phone.restart()
  await phone.top.getByRole('button', { name: '切换组织' }).waitFor()
  await fill(phone)
  await phone.control('expel', { name: '李敏', unit: 'velomirask' })
  await phone.page.clock.fastForward(31_000)
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
  await button(phone, '保存').click()
  await phone.page.getByText('您没有访问该企业的权限').waitFor()
  expect(await phone.top.getByLabel('客户名称').inputValue()).toBe(name)
  expect(await counts(phone)).toEqual([0, 0])
})

test('whoever was removed while the phone was off hears so where he wants to go on, loses nothing if he is let in again, and can leave', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const isRefused = top.getByText('您没有访问该企业的权限')
  const goOn = async () => {
    await endApp(phone)
    await page.getByRole('button', { name: '继续填写' }).click()
    await isRefused.waitFor()
  }
  await fill(phone)
  await phone.control('expel', { name: '李敏', unit: 'velomirask' })
  await goOn()
  // Once more, because a refusal must not use up what was typed.
  await goOn()
  await phone.control('hire', { name: '李敏', unit: 'velomirask' })
  await button(phone, '重新加载').click()
  await expect.poll(() => top.getByLabel('客户名称').inputValue()).toBe(name)

  await phone.control('expel', { name: '李敏', unit: 'velomirask' })
  // The server names it to another phone of his.
  await phone.control('act', { as: '李敏', method: 'POST', path: '/heartBeat/getTheLatestChanges' })
  await goOn()
  await button(phone, '返回').click()
  await page.getByRole('alertdialog').getByRole('button', { name: '离开' }).click()
  await button(phone, '企业').click()
  await top.getByText('杭州青禾商贸有限公司').waitFor()
})

test('a form that was on its way when the app ended comes back for its own enterprise, also above one of another', async () => {
  const phone = await openPhone({ as: '李敏' })
  const answer = await hold(phone, `**${at('customer-list')}*`)
  await fill(phone)
  await button(phone, '保存').click()
  await phone.page.goBack()
  await switchTo(phone, '青禾')
  await fill(phone)
  await endApp(phone)
  // Released only after the app has ended, so the save that waits for this answer was never sent.
  answer()
  await phone.page.getByRole('button', { name: '继续填写' }).click()
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
  await button(phone, '保存').click()
  await again(phone)
  await says(phone, '数据保存成功')
  expect(await counts(phone)).toEqual([1, 0])
})

test('a price is that of the factory for which it was typed, whichever side one has looked at since, and after the phone has ended the app', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const path = '/v2/digital/mall/order/operation/quotedPrice'
  // Makes the server refuse the price, so that the form can be sent again, and returns the
  // enterprise id from the request. It waits for the request, not for the answer, so it also works
  // while the request is held.
  const send = async (msg: string) => {
    await phone.control('fault', { path, code: 500, msg })
    const [call] = await Promise.all([page.waitForRequest(`**${path}*`), button(phone, '报价').click()])
    return call.postDataJSON().quotationEnterpriseId
  }
  await openModel(phone, '加工企业')
  await button(phone, '报价').first().click()
  await top.getByPlaceholder('请输入单价').fill('12')
  const answer = await hold(phone, `**${path}*`)
  const factory = await send('报价服务忙')
  await page.goBack()
  await top.getByRole('heading', { name: '需求池' }).waitFor()
  await page.goBack()
  await top.locator('.tiles').getByRole('button', { name: '委托企业' }).click()
  await top.getByRole('tab', { name: '需求池' }).waitFor()
  await phone.open('/pages/trading/production-plan/edit', { status: -1 })
  await top.getByPlaceholder('请输入产品名称').fill('传动轴')
  // By now the other side and an unfinished plan are in front; the refusal must bring the price
  // form back over them.
  answer()
  await says(phone, '报价服务忙')
  expect(await send('报价服务还在忙')).toBe(factory)
  await says(phone, '报价服务还在忙')

  await endApp(phone)
  await page.getByRole('button', { name: '继续填写' }).click()
  expect(await send('明天再试')).toBe(factory)
  await says(phone, '明天再试')
})

test('a page of a trade model that comes back over the other side has its own tabs, which lead on there', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const tabs = top.getByRole('navigation').last().getByRole('button')
  await openModel(phone, '委托企业')
  await top.getByRole('tab', { name: '需求池' }).click()
  // The fault takes the path with placeholders, while the hold needs a pattern that matches the
  // real address.
  const path = '/v2/digital/mall/order/operation/cancelDispatchOrder/{0}/{1}'
  await phone.control('fault', { path, code: 500, msg: '需求已派单' })
  const answer = await hold(phone, /cancelDispatchOrder/)
  await button(phone, '取消').first().click()
  await again(phone, '确认')
  await page.goBack()
  await top.locator('.tiles').getByRole('button', { name: '加工企业' }).last().click()
  await button(phone, '报价').first().waitFor()
  await button(phone, '订单').click()
  await top.getByRole('tab', { name: '待收款' }).waitFor()
  answer()
  await says(phone, '需求已派单')
  // These are the tabs of 委托企业, although 加工企业 was in front when the refusal came. The last
  // expectation shows that the page below has kept its own.
  expect(await tabs.allInnerTexts()).toEqual(['找加工', '生产计划', '工厂库', '订单'])
  await top.getByRole('button', { name: '找加工', exact: true }).and(top.locator('[aria-current=page]')).waitFor()
  await button(phone, '订单').click()
  await top.getByRole('tab', { name: '待支付' }).waitFor()
  await page.goBack()
  await top.getByRole('tab', { name: '待收款' }).waitFor()
  expect(await tabs.allInnerTexts()).toEqual(['需求池', '订单', ''])
})
