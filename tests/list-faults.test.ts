/*
 * Checks what the list tells the user when a response is lost or somebody else changes the same
 * records, and which records stay selected. The user acts through taps in the page, while act
 * calls go to the server past the page, which doesn't know of the change until its next request.
 * Fault calls prepare a failure and so have to precede the tap that meets it. With break set to
 * before, the data stays unchanged; with after, the server carries out the request and the
 * response is lost.
 */
import { expect, test } from 'vitest'
import type { SubformRowValue } from '../src/components/kolt-form/types'
import type { ListRecord } from '../src/http/groups/form'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, omitResponseField, waitForMessage, waitForMessageGone } from './steps'

const list = '/pages/enterprise/form-list/index'
const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list' }
const excuter = (fn: string) => `/bizs/run_crm/functions/${fn}/excuter`

async function openVisits() {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(list, visits)
  const cards = phone.top.locator('article')
  // Counts and positions read right afterwards need a loaded list. Both cards and tick search the
  // page again at each use: tick(1) means the second card at that moment, not a certain record.
  await cards.first().waitFor()
  return { phone, cards, tick: (index: number) => cards.nth(index).getByRole('checkbox').click() }
}

/** Copies a visit as a colleague. */
async function addVisits(phone: Phone, count: number) {
  const colleague = { as: '王强', systemid: 'velomirask' }
  const query = { ...colleague, path: excuter('visit-list'), acture: 'getFormDataList', pageSize: 1, pageNum: 1 }
  const { aaData } = await phone.control<{ aaData: { id: string }[] }>('act', query)
  // copyData returns a form that isn't saved yet; the create request below makes the record. The
  // list needs at least one visit, as its first row is the one copied.
  const copyRequest = { ...colleague, path: excuter('visit-copy'), acture: 'copyData', copyDataId: aaData[0]!.id }
  const { formData } = await phone.control<{ formData: object }>('act', copyRequest)
  const createRequest = { path: excuter('visit-create'), acture: 'dataCreateFunctionSaveFormData', proceed: true }
  const create = () => phone.control('act', { ...colleague, method: 'POST', ...createRequest, formData: JSON.stringify(formData) })
  await Promise.all(Array.from({ length: count }, create))
}

test('deleting several records names one that no longer exists, and keeps the others selected', async () => {
  const { phone, cards, tick } = await openVisits()
  await button(phone, '批量操作').click()
  // This tick must be gone after the back key. If it survived, the count further down would be 3
  // instead of 2.
  await tick(2)
  // The back key ends the selection first.
  await phone.page.goBack()
  await button(phone, '批量操作').click()
  // The second selection is cards 0, 1 and 3, because the tap on the name in card 3 selects it.
  // Once card 1 turns out to be missing, 2 are left.
  for (const index of [0, 1]) await tick(index)
  // During a selection, names aren't links.
  await cards.nth(3).getByRole('link').first().click()
  const missingTitle = await cards.nth(1).getByRole('heading').innerText()
  const colleague = { as: '李敏', systemid: 'velomirask' }
  const query = { ...colleague, path: excuter('visit-list'), acture: 'getFormDataList', pageSize: 2, pageNum: 1 }
  // Relies on the server returning rows in the order of the list: of the two rows, aaData[1]
  // belongs to the second card.
  const { aaData } = await phone.control<{ aaData: { id: string }[] }>('act', query)
  const removal = { path: excuter('visit-remove'), acture: 'dataDeleteFunctionFormData', dataId: aaData[1]!.id, proceed: true }
  await phone.control('act', { ...colleague, method: 'POST', ...removal })

  const remove = async () => {
    await button(phone, '删除').click()
    await phone.page.getByRole('button', { name: '确认' }).click()
  }
  await remove()
  await phone.page.getByText(`已不在列表中：${missingTitle}`).waitFor()
  await phone.page.getByRole('button', { name: '知道了' }).click()
  await phone.top.getByText('已选择2个文件').waitFor()

  await phone.control('fault', { path: excuter('visit-removeMany'), break: 'before' })
  await remove()
  await waitForMessage(phone, '发生错误，请重试')
  await phone.top.getByText('已选择2个文件').waitFor()

  // The missing record has left the list by now. With cards A, C, D and the selection A and D, the
  // second title is C, which becomes the first one when A and D are deleted.
  const nextTitle = await cards.nth(1).getByRole('heading').innerText()
  // The server now deletes the records, but its answer is lost. To report success, the page has to
  // find out by itself that they are gone.
  await phone.control('fault', { path: excuter('visit-removeMany'), break: 'after' })
  await remove()
  await waitForMessage(phone, '删除成功')
  await expect.poll(() => cards.first().getByRole('heading').innerText()).toBe(nextTitle)
})

test("records that were deleted despite a lost response aren't reported as missing when the user tries again", async () => {
  const { phone, tick } = await openVisits()
  await button(phone, '批量操作').click()
  for (const index of [0, 1]) await tick(index)
  const remove = async () => {
    await button(phone, '删除').click()
    await phone.page.getByRole('button', { name: '确认' }).click()
  }
  /** Sets the next responses: "x" fails, "." arrives. */
  const setResponses = async (fn: string, responses: string) => {
    // Awaited one by one, because the failures have to take effect in this order. The short delay
    // stands for a response that arrives and uses up one place: ".x" lets the first request pass
    // and fails the second.
    for (const response of responses)
      await phone.control('fault', { path: excuter(fn), ...(response === 'x' ? { break: 'before' } : { delay: 1 }) })
  }
  await phone.control('fault', { path: excuter('visit-removeMany'), break: 'after' })
  // The records are also read before they are deleted.
  await setResponses('visit-list', '.x')
  await setResponses('visit-show', 'xx')
  await remove()
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  // The checks at the next try fail, too.
  await setResponses('visit-list', 'xxx')
  await setResponses('visit-show', 'xxxxxx')
  await remove()
  // Shows that the second try has used up the prepared failures. Without this wait, the equal
  // message of the first try could pass for the new one, and leftover failures would hit the third
  // try.
  await expect.poll(() => phone.control('waitingFaults')).toEqual([])
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  await remove()
  await waitForMessage(phone, '删除成功')
})

test('deleting a record that a colleague has changed shows the change first', async () => {
  const { phone, cards, tick } = await openVisits()
  const title = await cards.first().getByRole('heading').innerText()
  const colleague = { as: '王强', systemid: 'velomirask' }
  const query = { ...colleague, path: excuter('visit-list'), acture: 'getFormDataList', pageSize: 1, pageNum: 1 }
  const { aaData } = await phone.control<{ aaData: ListRecord[] }>('act', query)
  const { id, version } = aaData[0]!
  const change = { path: excuter('visit-signIn'), acture: 'dataUpdateFunctionSaveFormData', proceed: true }
  const formData = JSON.stringify({ formElements: [{ un: 'id', sv: id }], version })
  await phone.control('act', { ...colleague, method: 'POST', ...change, formData })

  await tick(0)
  const remove = async () => {
    await button(phone, '删除').click()
    await phone.page.getByRole('button', { name: '确认' }).click()
  }
  await remove()
  await phone.page.getByText('单据内容已有变化，请核对后再处理').waitFor()
  await phone.page.getByRole('button', { name: '知道了' }).click()
  // Closing the message must not delete anything, so the same record is still first. The next try
  // succeeds, since the user has now been told.
  expect(await cards.first().getByRole('heading').innerText()).toBe(title)
  await remove()
  await waitForMessage(phone, '删除成功')
})

test("after a lost response, a record that is no longer among the loaded rows isn't reported as deleted", async () => {
  const { phone, cards } = await openVisits()
  await cards.last().getByRole('checkbox').click()
  // More than fit on a page.
  await addVisits(phone, 60)
  // The record still exists but has been pushed out of the rows that a reload brings. Its absence
  // there doesn't prove a deletion, so an error is expected, not success.
  await phone.control('fault', { path: excuter('visit-remove'), break: 'before' })
  await button(phone, '删除').click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '发生错误，请重试')
})

test("a tap on the first record doesn't hit a new record that has just appeared in its place", async () => {
  const { phone, cards } = await openVisits()
  const release = await holdRequests(phone, `**${excuter('visit-list')}*`)
  await button(phone, '打开').first().click()
  await phone.top.getByLabel('更多操作').waitFor()
  await addVisits(phone, 1)
  await phone.page.goBack()
  // An element handle stays with this very card. The locator would find the new card as soon as
  // that one is first.
  const first = await cards.first().elementHandle()
  const { y } = (await first!.boundingBox())!
  // As soon as the card has moved, the new one is at its old position.
  const isNewCardHit = first!.evaluate((card, top) => {
    const list = card.closest('.rows')!
    return new Promise<boolean>((done) => {
      new MutationObserver(() => {
        // The new card pushes the old one down by more than 50 pixels. The timeout lets the
        // current update finish before the point is tested. elementFromPoint skips elements that
        // ignore taps, so a result outside the list means that a tap there misses the new card.
        if (card.getBoundingClientRect().top > top + 50) setTimeout(() => done(list.contains(document.elementFromPoint(200, top + 50))))
      }).observe(list, { attributes: true })
    })
  }, y)
  // isNewCardHit must not be awaited before this: it settles when the card moves, and the card
  // moves after the held reload.
  release()
  expect(await isNewCardHit).toBe(false)
  await cards.first().getByRole('checkbox').click()
})

test("after a lost response, the user's own change isn't reported as a colleague's, even outside the filtered list", async () => {
  const { phone, cards } = await openVisits()
  const planned = cards.filter({ hasText: '计划中' })
  const signIn = async () => {
    await planned.first().getByRole('checkbox').click()
    await phone.control('fault', { path: excuter('visit-signIn'), break: 'after' })
    await button(phone, '签到').click()
    await waitForMessage(phone, '数据已更新，请核对')
  }
  await signIn()
  await cards.filter({ hasText: '进行中' }).first().waitFor()

  // With this filter, the changed record leaves the list.
  await button(phone, '拜访状态').click()
  await phone.top.getByRole('checkbox', { name: '计划中' }).click()
  await button(phone, '确认').click()
  await expect.poll(async () => (await cards.count()) - (await planned.count())).toBe(0)
  // Otherwise the message of the first sign-in could satisfy the wait in the second.
  await waitForMessageGone(phone, '数据已更新，请核对')
  await signIn()
})

/** Opens a list with a purchase; `changeCount` changes its quantity as a colleague. */
async function openPurchase() {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(list, { bizId: 'purchase', pageId: 'purchase-page', menuId: 'purchase-menu', functionId: 'purchase-list' })
  const card = phone.top.locator('article').filter({ hasText: '待审批' }).filter({ hasText: '600.60' })
  await card.getByRole('checkbox').click()

  const colleague = { as: '王强', systemid: 'velomirask' }
  const pathOf = (fn: string) => `/bizs/run_purchase/functions/purchase-${fn}/excuter`
  const query = { ...colleague, path: pathOf('list'), acture: 'getFormDataList', pageSize: 30, pageNum: 1 }
  const { aaData } = await phone.control<{ aaData: ListRecord[] }>('act', query)
  const { id, version, formElements } = aaData.find((record) => record.formElements!.some(({ rv }) => rv === '600.60'))!
  const [row] = formElements!.find(({ un }) => un === 'subform1')!.rv.selectDatas as SubformRowValue[]
  // The version is read once, when the purchase is opened, so a second change has to add the step
  // made by the first: changeCount(10_000) sends version, changeCount(20_000, 1) sends version +
  // 1.
  const changeCount = (count: number, versionOffset = 0) => {
    const value = { un: 'number2', sv: count, rv: String(count) }
    const updateDatas = [{ formElements: [...row!.formElements.filter(({ un }) => un !== value.un), value] }]
    const record = {
      version: version + versionOffset,
      formElements: [
        { un: 'id', sv: id, rv: id },
        { un: 'subform1', rv: { updateDatas } },
      ],
    }
    const update = { path: pathOf('edit'), acture: 'dataUpdateFunctionSaveFormData', proceed: true, formData: JSON.stringify(record) }
    return phone.control('act', { ...colleague, method: 'POST', ...update })
  }
  return { phone, changeCount }
}

test("approving a purchase first shows the amount that a colleague has changed, and the server's warning", async () => {
  const { phone, changeCount } = await openPurchase()
  // At a price of 28.60, 10,000 pieces come to 286000.00 and 20,000 to 572000.00. The amounts
  // below tell which state the page shows.
  await changeCount(10_000)
  await button(phone, '批准').click()
  await phone.page.getByText('单据内容已有变化，请核对后再处理').waitFor()
  await phone.page.getByRole('button', { name: '知道了' }).click()
  await phone.top.getByText('286000.00').waitFor()

  // The record is newer than its card.
  await changeCount(20_000, 1)
  await phone.top.locator('article').filter({ hasText: '286000.00' }).getByRole('button', { name: '打开' }).click()
  await phone.top.getByText('572000.00').first().waitFor()
  await phone.top.getByLabel('更多操作').click()
  await phone.top.getByRole('dialog').getByText('批准').click()
  await phone.page.getByText('将由总经理审批').waitFor()
  await phone.page.getByRole('button', { name: '继续' }).click()
  await waitForMessage(phone, '数据保存成功')
})

test('a record whose rows have changed since the list was loaded can be saved, also repeatedly', async () => {
  const { phone, changeCount } = await openPurchase()
  await changeCount(30)
  await button(phone, '编辑').click()
  for (const remark of ['急用', '不急']) {
    // Waits until the form has loaded or, in the second round, has finished its first save. The
    // second round fails if the form still sends the version from before its own save.
    await expect.poll(() => button(phone, '保存').isEnabled()).toBe(true)
    await phone.top.getByLabel('备注').fill(remark)
    await button(phone, '保存').click()
    await waitForMessage(phone, '数据保存成功')
  }
})

test("other actions are disabled during 签到, and 签到 succeeds even if the phone can't be located", async () => {
  const { phone, cards } = await openVisits()
  await omitResponseField(phone, /getMapInstance/, 'gdmap_instance')
  await cards.filter({ hasText: '计划中' }).first().getByRole('checkbox').click()
  const release = await holdRequests(phone, `**${excuter('visit-signIn')}*`)
  await button(phone, '签到').click()
  await expect.poll(() => button(phone, '编辑').isDisabled()).toBe(true)
  release()
  await waitForMessage(phone, '数据已保存，但没有获取到您的位置')
  expect(await phone.page.getByText('正在定位').count()).toBe(0)
  await cards.filter({ hasText: '进行中' }).first().waitFor()
})

test('a list is reloaded when the user returns from the page that confirms a submit', async () => {
  const { phone, cards } = await openVisits()
  const before = await cards.first().getByRole('heading').innerText()
  const parameters = { outPageAlert: '拜访已提交', bizId: 'crm', functionId: 'visit-create' }
  await phone.open('/pages/enterprise/form-interim/index', parameters)
  await phone.top.getByText('拜访已提交').waitFor()
  const colleague = { as: '李敏', systemid: 'velomirask' }
  const query = { ...colleague, path: excuter('visit-list'), acture: 'getFormDataList', pageSize: 1, pageNum: 1 }
  const { aaData } = await phone.control<{ aaData: { id: string }[] }>('act', query)
  const removal = { path: excuter('visit-remove'), acture: 'dataDeleteFunctionFormData', dataId: aaData[0]!.id, proceed: true }
  // The deletion bypasses the page, so the old title disappears only if the return loads the list
  // again.
  await phone.control('act', { ...colleague, method: 'POST', ...removal })
  await button(phone, '返回').last().click()
  await expect.poll(() => cards.first().getByRole('heading').innerText()).not.toBe(before)
})

test('the offline notice covers nothing of the page', async () => {
  const { phone } = await openVisits()
  await phone.page.context().setOffline(true)
  const bar = await phone.top.getByRole('button', { name: '网络已中断，请检查您的网络' }).boundingBox()
  const back = await button(phone, '返回').boundingBox()
  expect(bar!.height).toBeGreaterThan(40)
  // The button has to start at or below the lower edge of the notice: with a notice from 0 to 44,
  // at 44 or more.
  expect(back!.y).toBeGreaterThanOrEqual(bar!.y + bar!.height)
})
