/*
 * Covers how a buyer creates requirements, compares offers and accepts them. The first tests call
 * pure functions with literal input; the later ones drive a phone page that each test opens for
 * itself. Those flows steer the server through phone.control, which must run before the tap whose
 * request it should affect. They judge the result by what the page shows, so waits for visible
 * text also keep the steps in order. Phones opened with sameServerAs share one server, which is
 * how a change from another device is produced.
 */
import { expect, test } from 'vitest'
import type { CooperationRecord, DemandDetail } from '../src/http/groups/market'
import { asksExpert, isSameDemand, newDemand, toDemandRequest, type DemandForm } from '../src/pages/bcenterbiz/mine/add-requirement/demand'
import type { QuickAskParams } from '../src/pages/bcenterbiz/mine/add-requirement/open'
import { pageAfter } from '../src/pages/bcenterbiz/mine/my-requirement-info/paging'
import { sortOffers, termsOf } from '../src/pages/bcenterbiz/mine/programme/offers'
import { openPhone, type Phone } from './phone'
import { holdRequests, waitForUnknownResult, pause, waitForClosedSheets, waitForMessage, typeNumber } from './steps'

// Each row pairs the parameters of the page with the ids expected in the request. For goods, the
// id is the product, and the provider comes from enterpriseId or expertId, depending on goodstype.
// The type 'home' carries an id as well, but it must reach none of the three fields.
test.each<[QuickAskParams, { merchant?: string; expert?: string; product?: string }]>([
  [{}, {}],
  [{ type: 'home', id: 'x' }, {}],
  [{ type: 'enterprise', id: 'e1' }, { merchant: 'e1' }],
  [{ type: 'expert', id: 'x1' }, { expert: 'x1' }],
  [
    { type: 'goods', id: 'p1', goodstype: 'enterprise', enterpriseId: 'e1' },
    { product: 'p1', merchant: 'e1' },
  ],
  [
    { type: 'goods', id: 'p1', goodstype: 'expert', expertId: 'x1' },
    { product: 'p1', expert: 'x1' },
  ],
])(
  'toDemandRequest addresses a requirement with the parameters %j to the provider %j',
  (params, { merchant = '', expert = '', product = '' }) => {
    const form = newDemand({ cityCode: '320500', cityName: '苏州市', buyerPhone: '138' })
    // Ids that a row leaves out take the defaults of the destructuring above, so the request must
    // contain all three fields even if no provider is addressed.
    expect(toDemandRequest(form, params)).toMatchObject({
      cityCode: '320500',
      consultingMerchantId: merchant,
      consultingExpertId: expert,
      consultingSpuId: product,
    })
    // True in two rows: for an expert, and for goods that an expert offers.
    expect(asksExpert(params)).toBe(Boolean(expert))
  },
)

// After the title, a row gives the change to the form, the expected result, and optionally a
// change to the stored requirement.
test.each<[string, Partial<DemandForm>, boolean, Partial<DemandDetail>?]>([
  ['true if all values are equal', {}, true],
  ['true if neither the input nor the stored requirement has a budget', { buyerBudget: '' }, true, { buyerBudget: undefined }],
  ['false for another budget', { buyerBudget: '800.00' }, false],
  ['false for another service type', { subcategoryNames: ['工业设计_外观设计'] }, false],
  ['false if the user has entered a description, because the server returns none to compare', { buyerDescribe: '两套图纸' }, false],
])('isSameDemand returns %s', (_, change, isSame, other) => {
  // The form holds the budget as '500.00' and the stored requirement as '500'. The first row
  // therefore passes only if budgets are compared as amounts and not as text.
  const form = { ...newDemand({ cityCode: '', cityName: '', buyerPhone: '' }), buyerEnterpriseName: '甲', buyerBudget: '500.00' }
  const types = [{ treeName: '工业设计_结构设计' }]
  const storedDemand = {
    buyerEnterpriseName: '甲',
    buyerBudget: '500',
    demandSubcategoryVoList: types,
    nicheProviders: [{ providerName: '乙' }],
  }
  // The change is spread last, so it replaces the defaults before it. The same holds for the
  // stored requirement below, where an explicit undefined removes the budget of '500', because a
  // spread copies undefined values too.
  const sent = { ...form, subcategoryNames: ['工业设计_结构设计'], ...change }
  expect(isSameDemand({ ...storedDemand, ...other } as DemandDetail, sent, '乙')).toBe(isSame)
})

test('sortOffers puts offers that wait for the buyer first, the newest on top', () => {
  const offer = (key: string, gmtCreate: string) => ({ status: { key, name: '' }, gmtCreate })
  // The two statuses that start with BUYER_ form the first group, in which '4' is newer than '1'.
  // ENDED and TO_BE_PAY follow as '5' and '2', so a payment that is due does not move an offer to
  // the top.
  const offers = [offer('ENDED', '5'), offer('BUYER_TO_BE_SIGN', '1'), offer('TO_BE_PAY', '2'), offer('BUYER_TO_BE_ALLOCATED', '4')]
  expect(sortOffers(offers).map(({ gmtCreate }) => gmtCreate)).toEqual(['4', '1', '5', '2'])
})

test('termsOf returns only the fields of an offer that the buyer sees', () => {
  const offer = { id: 'o1', amount: 500, fileName: '合作协议.pdf', gmtCreate: '1' } as CooperationRecord
  // A different gmtCreate and an added readAt must not count as changed terms, or the buyer would
  // have to confirm an offer again that looks the same. A different amount must count.
  const readOffer = { ...offer, gmtCreate: '2', readAt: 7 }
  expect(termsOf(readOffer)).toEqual(termsOf(offer))
  expect(termsOf({ ...readOffer, amount: 600 })).not.toEqual(termsOf(offer))
})

test('after the last page, pageAfter returns the first one again', () => {
  // Ten entries at four per page fill three pages, so page 3 leads back to page 1.
  expect([1, 2, 3].map((page) => pageAfter(page, 4, 10))).toEqual([2, 3, 1])
  // Four entries fill exactly one page. An off-by-one error in the page count would ask for an
  // empty page 2 here.
  expect(pageAfter(1, 4, 4)).toBe(1)
})

/**
 * Searches phone.top, while buttons of sheets and dialogs are looked up through phone.page. A
 * string matches any part of the name, so pass a name that is specific enough.
 */
const button = (phone: Phone, name: string | RegExp) => phone.top.getByRole('button', { name })
async function confirm(phone: Phone) {
  // Without exact, the name would also match 确认合作 and 确认签署 on the page behind the dialog, and
  // Playwright refuses to click if several elements match.
  await phone.page.getByRole('button', { name: '确认', exact: true }).click()
  // A sheet that is still closing could take the next tap, so the helper returns only when the
  // sheets are gone.
  await waitForClosedSheets(phone)
}
/**
 * The text may occur anywhere in a card, so callers pass a service type, a status or a requirement
 * number.
 */
const cards = (phone: Phone, type: string) => phone.top.locator('.requirement-item').filter({ hasText: type })

/** The checkbox stays disabled until everything that it accepts has loaded. */
async function tickAgreement(phone: Phone) {
  // Polls the button and not the checkbox, because the button too is disabled while the payment
  // stages are missing. The click below toggles, so the box must be unticked when this is called.
  await expect.poll(() => button(phone, '确认合作').isEnabled()).toBe(true)
  await phone.top.getByRole('checkbox').click()
}

/** Confirms the dialog, and signs on the page that opens outside the app. */
async function signContract(phone: Phone) {
  // Starts to listen before the dialog is confirmed. The page may open during that step, and a
  // later listener would miss the event.
  const pageOpened = phone.page.context().waitForEvent('page')
  await confirm(phone)
  const contract = await pageOpened
  await contract.getByRole('checkbox').check()
  await contract.getByRole('button', { name: '确认签署' }).click()
  await contract.getByText('合同已签署').waitFor()
  await contract.close()
  // Sent by hand to stand for the user's return to the app. Callers then wait for a button that
  // follows the signing, such as 立即前往.
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
}

async function attachFile(phone: Phone, name: string) {
  // As with a new page, the wait must exist before the click that triggers the event.
  const chooser = phone.page.waitForEvent('filechooser')
  // The label goes on with a count such as 0/6, so only its start is matched.
  await phone.top.getByText('附件(', { exact: false }).click()
  await (await chooser).setFiles([{ name, mimeType: 'text/plain', buffer: Buffer.from('a') }])
}

test('after the user has scrolled the list of one status, the list of another status starts at the top', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  await cards(phone, '').nth(12).scrollIntoViewIfNeeded()
  const tab = phone.top.getByRole('tab', { name: '已取消' })
  await tab.click()
  // The cards of the old status must be gone before anything is measured, or the position could
  // belong to the previous list.
  await cards(phone, '待分配').first().waitFor({ state: 'detached' })
  const [bar, first] = await Promise.all([tab.boundingBox(), cards(phone, '').first().boundingBox()])
  // If the scroll position were kept, the first card would lie above the lower edge of the tab
  // bar.
  expect(first!.y).toBeGreaterThanOrEqual(bar!.y + bar!.height)
})

test('leaving during an upload needs a confirmation, but does not wait for the upload', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  await button(phone, '新增需求').click()
  // The returned release function is not used, so the upload stays pending until the test ends.
  // Leaving can therefore succeed only without it.
  await holdRequests(phone, '**/market/file/upload/batch/file*')
  await attachFile(phone, '图纸.txt')
  await phone.page.getByText('上传中').waitFor()
  await phone.page.goBack()
  await phone.page.getByRole('button', { name: '离开' }).click()
  // A tap that opens the details shows that the list is back and usable, not merely visible.
  await cards(phone, '设备维修').click()
  await phone.top.getByText('需求详情').waitFor()
})

test('the city picker shows that it is loading, closes after a failure, and retries at the next tap', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  const { page } = phone
  const sheet = page.getByRole('dialog', { name: '服务地址' })
  await phone.control('fault', { path: '/market/open/city', code: 500, msg: '城市服务忙' })
  // Holds the first request only, so that the loading state can be observed. With times: 1, the
  // retry further down passes through.
  const release = await holdRequests(phone, '**/market/open/city*', { times: 1 })
  await button(phone, '新增需求').click()
  await button(phone, '服务地址').click()
  await sheet.getByLabel('加载中').waitFor()
  // count() does not wait, which is fine here because the loading sign is already visible.
  expect(await sheet.getByRole('button', { name: '确认' }).count()).toBe(0)
  // The held request now reaches the server and gets the fault that was prepared above.
  release()
  await waitForMessage(phone, '城市服务忙')
  await sheet.waitFor({ state: 'detached' })
  await button(phone, '服务地址').click()
  await sheet.getByText('苏州市').click()
  await confirm(phone)
  await button(phone, '服务地址').getByText('苏州市').waitFor()
})

test('after a lost response, a requirement is submitted again only after a confirmation', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  await button(phone, '新增需求').click()
  await button(phone, '选择企业').click()
  await phone.page.getByRole('radio', { name: '苏州澄湖精密机械有限公司' }).click()
  await confirm(phone)
  await button(phone, '服务地址').click()
  await phone.page.getByText('苏州市', { exact: true }).click()
  await confirm(phone)
  await button(phone, '服务类型').click()
  await phone.page.getByText('工业设计').click()
  await phone.page.getByRole('button', { name: '结构设计' }).click()
  await confirm(phone)
  // A deleted budget is not submitted.
  for (const budget of ['800', '']) await typeNumber(phone, '预算（元）', budget)

  // The broken file must not use up one of the six places, so the count stays at 0/6. The fault
  // hits one upload, and the next file brings the count to 1/6.
  await phone.control('fault', { path: '/market/file/upload/batch/file', code: 500, msg: '文件损坏' })
  await attachFile(phone, '坏图纸.txt')
  await phone.page.getByText('文件损坏').waitFor()
  await phone.top.getByText('附件(0/6)').waitFor()
  await attachFile(phone, '图纸.txt')
  await phone.top.getByText('附件(1/6)').waitFor()

  // With 'after', the server stores the requirement and only the response is lost. With 'before',
  // as used in other tests, the request has no effect.
  await phone.control('fault', { path: '/market/portal/demand/create', break: 'after' })
  await button(phone, '发送').click()
  // The server returns no file to compare, so the app can't identify the stored requirement.
  await waitForUnknownResult(phone)
  // This tap must open a question instead of sending the form again. Cancelling it leaves the
  // single requirement that the first tap stored.
  await button(phone, '发送').click()
  await phone.page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click()
  await phone.page.goBack()
  await phone.page.getByRole('button', { name: '离开' }).click()
  await cards(phone, '结构设计').waitFor()
  // A second card would mean that the repeated tap had created a duplicate. The wait above is
  // needed because count() reads the list as it is at that moment.
  expect(await cards(phone, '结构设计').count()).toBe(1)
  expect(await cards(phone, '结构设计').innerText()).toMatch(/服务预算：\s*-/)
})

test('a changed offer is shown before it can be accepted', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  // The id of the new offer is needed for the path of the fault below.
  const { offer } = await phone.control<{ offer: string }>('makeOffer')
  await cards(phone, '设备维修').click()
  await phone.top.getByText('咨询中_已报价').waitFor()
  // An offer can't be accepted before its payment stages have loaded.
  await phone.control('fault', { path: `/market/link/biz/stage/list/${offer}`, break: 'before' })
  await button(phone, '详情').first().click()
  await phone.top.getByText('付款阶段没有加载成功').waitFor()
  expect(await button(phone, '确认合作').isDisabled()).toBe(true)
  await button(phone, '重新加载').click()
  await tickAgreement(phone)
  // The change happens on the server while the page still shows the old terms, so the next tap
  // sends terms that are out of date.
  const { amount } = await phone.control<{ amount: number }>('changeOffer')
  await button(phone, '确认合作').click()
  await phone.page.getByText('合作信息已更新，请重新确认').waitFor()
  await phone.top.getByText(amount.toFixed(2), { exact: true }).first().waitFor()
  // The tick belonged to the old terms and must not carry over to the new amount.
  expect(await phone.top.getByRole('checkbox').isChecked()).toBe(false)

  await tickAgreement(phone)
  // The request fails before it has an effect, so the same tap works the second time. The tick
  // stays, because the terms are unchanged.
  await phone.control('fault', { path: '/operation/confirm/agreement/{0}', break: 'before' })
  await button(phone, '确认合作').click()
  await phone.page.getByText('发生错误，请重试').waitFor()
  await button(phone, '确认合作').click()
  await phone.page.getByRole('button', { name: '立即前往' }).click()
  await phone.top.getByText('订单详情').waitFor()
  await button(phone, '返回').click()
  await phone.top.getByText('已合作_已报价').waitFor()
})

test('after a cancelled consultation, the user can consult the provider again, and a failed request is not reported as done', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  await cards(phone, '设备维修').click()
  await button(phone, '取消咨询').first().click()
  await confirm(phone)
  await phone.top.locator('.result-list').getByText('苏州迅修').click()
  await phone.control('fault', { path: '/create/provider/niche', break: 'before' })
  await button(phone, '添加咨询').click()
  await phone.page.getByText('发生错误，请重试').waitFor()
  await button(phone, '添加咨询').click()
  await phone.page.getByText('添加成功').waitFor()
  // nth(1) is the second match, so the wait ends only when two consultations are in this state.
  await phone.top.getByText('待咨询').nth(1).waitFor()
})

test('an offer without an agreement is accepted after a confirmation', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  // With bare, the offer has no agreement and thus no checkbox to tick. The dialog takes over as
  // the deliberate second step.
  await phone.control('makeOffer', { bare: true })
  await cards(phone, '设备维修').click()
  await button(phone, '详情').first().click()
  await button(phone, '确认合作').click()
  await confirm(phone)
  await phone.page.getByRole('button', { name: '立即前往' }).waitFor()
})

test('a contract is signed outside the app, and switching to another offer removes the tick for the agreement', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  await cards(phone, '设备维修').click()
  await button(phone, '详情').first().click()
  // Offer 合作信息2 is accepted with a tick and 确认合作, offer 合作信息1 with a contract and 确认签署. The button
  // on the page thus tells which of the two is displayed.
  const choose = async (offer: string) => {
    await button(phone, '切换合作信息').click()
    await phone.page.getByText(offer, { exact: true }).click()
    await confirm(phone)
  }
  await choose('合作信息2')
  await tickAgreement(phone)
  await choose('合作信息1')
  // Makes sure that the other offer has really been displayed before the switch back; otherwise
  // the check of the tick would prove little.
  await button(phone, '确认签署').waitFor()
  await choose('合作信息2')
  expect(await phone.top.getByRole('checkbox').isChecked()).toBe(false)

  // The provider changes the offer while the user reads another one, and again during the confirmation.
  await phone.control('changeOffer')
  await choose('合作信息1')
  await phone.top.getByText('1900.00').waitFor()
  await button(phone, '确认签署').click()
  // The dialog is already open, so the user confirms terms that have just changed. The app must
  // refuse them and show 1805.00 in place of 1900.00.
  await phone.control('changeOffer')
  await confirm(phone)
  await waitForMessage(phone, '合作信息已更新，请重新确认')
  await phone.top.getByText('1805.00').waitFor()
  await pause(phone)
  await button(phone, '确认签署').click()
  // signContract confirms the dialog itself, so only the tap that opens it comes before.
  await signContract(phone)
  await phone.page.getByRole('button', { name: '立即前往' }).click()
  await phone.top.getByText('甲方待支付').waitFor()
})

test('accepting a second offer of the same provider needs a confirmation, even if the agreement is ticked', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  await cards(phone, '设备维修').click()
  await button(phone, '详情').first().click()
  await button(phone, '确认签署').click()
  await signContract(phone)
  // Closing the dialog instead of following it to the order leads back to the offers of the same
  // provider.
  await phone.page.getByRole('button', { name: '关闭' }).click()
  await phone.page.goBack()
  await button(phone, '详情').first().click()

  const confirmation = phone.page.getByText('该服务商的另一份合作信息已成为订单，您确定要再次合作吗？')
  await tickAgreement(phone)
  await button(phone, '确认合作').click()
  await confirmation.waitFor()
  await phone.page.getByRole('button', { name: '取消', exact: true }).click()
  // Without this wait, the next wait for the same text could be satisfied by the old dialog while
  // it is closing.
  await confirmation.waitFor({ state: 'detached' })
  await button(phone, '确认合作').click()
  await confirmation.waitFor()
  await confirm(phone)
  await phone.page.getByRole('button', { name: '立即前往' }).waitFor()
})

test('accepting an offer that was accepted on another phone leads to the payment, if it is still due', async () => {
  const path = '#/pages/bcenterbiz/mine/my-requirement/index'
  const phone = await openPhone({ path, as: '李敏' })
  const [other, third] = [
    await openPhone({ path, as: '李敏', sameServerAs: phone }),
    await openPhone({ path, as: '李敏', sameServerAs: phone }),
  ]
  // All three phones tick the agreement before any of them accepts, so the later two act on a page
  // that is out of date.
  for (const it of [phone, other, third]) {
    await cards(it, '设备维修').click()
    await button(it, '详情').first().click()
    await button(it, '切换合作信息').click()
    await it.page.getByText('合作信息2', { exact: true }).click()
    await confirm(it)
    await tickAgreement(it)
  }
  const accept = (it: Phone) => button(it, '确认合作').click()
  await accept(other)
  await other.page.getByText('合作已建立').first().waitFor()
  // The offer is already an order but not paid, so this phone is led to that order instead of
  // getting an error.
  await accept(phone)
  await phone.page.getByRole('button', { name: '立即前往' }).click()
  await phone.top.getByText('甲方待支付').waitFor()
  await button(phone, '支付').click()
  await phone.top.frameLocator('iframe').getByRole('button', { name: '立即支付' }).click()
  await phone.top.getByText('乙方待提交成果').waitFor()
  // The payment is done by now, so nothing is left to do for this phone: it gets a message, and
  // the button disappears.
  await accept(third)
  await waitForMessage(third, '合作信息已更新')
  await button(third, '确认合作').waitFor({ state: 'detached' })
})

test('accepting an offer shows a warning if another offer of the same provider has become an order on another phone', async () => {
  const path = '#/pages/bcenterbiz/mine/my-requirement/index'
  const phone = await openPhone({ path, as: '李敏' })
  const other = await openPhone({ path, as: '李敏', sameServerAs: phone })
  // Both phones load the details before the other one accepts, so this phone can't know about the
  // order yet.
  for (const it of [phone, other]) {
    await cards(it, '设备维修').click()
    await button(it, '详情').first().click()
  }
  await button(other, '切换合作信息').click()
  await other.page.getByText('合作信息2', { exact: true }).click()
  await confirm(other)
  await tickAgreement(other)
  await button(other, '确认合作').click()
  await other.page.getByText('合作已建立').first().waitFor()

  // The text of the dialog is a parameter because it changes: the first attempt asks the usual
  // question, and the one after the warning asks about a repeated cooperation.
  const sign = async (confirmation: string) => {
    await button(phone, '确认签署').click()
    await phone.page.getByText(confirmation).waitFor()
    await confirm(phone)
  }
  await sign('您确定要与此服务商合作吗？')
  await waitForMessage(phone, '该服务商的另一份合作信息已成为订单，如仍需合作请再次确认')
  await pause(phone)
  // On a slow connection the link arrives when the browser opens no window without another tap.
  await phone.page.evaluate('Object.defineProperty(navigator, "userActivation", { value: { isActive: false } })')
  await sign('您确定要再次合作吗？')
  // No page opens by itself now. The extra tap on 打开 opens it, and the listener is again set up
  // first.
  const pageOpened = phone.page.context().waitForEvent('page')
  await button(phone, '打开').click()
  await pageOpened
})

test.each(['全部', '待分配'])('the list %s updates or removes a cancelled requirement before the list has reloaded', async (name) => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/mine/my-requirement/index', as: '李敏' })
  const tab = phone.top.getByRole('tab', { name })
  await cards(phone, '待分配').first().waitFor()
  await tab.click()
  // Tells that the list has switched: 全部 contains cancelled requirements, while 待分配 must contain
  // none.
  await cards(phone, '已取消')
    .first()
    .waitFor({ state: name === '全部' ? 'visible' : 'detached' })
  const card = cards(phone, '待分配').first()
  // The status is about to change, so the card is found again by its number.
  const number = (await card.innerText()).match(/编号：(\S+)/)![1]!
  await card.click()
  await button(phone, '取消需求').click()
  // These requests are never released. Whatever the list shows after the return must come from the
  // app's own update.
  await holdRequests(phone, /demand\/(page|detail)/)
  await phone.page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
  await button(phone, '取消需求').waitFor({ state: 'detached' })
  await phone.page.goBack()
  await tab.waitFor()
  // The unfiltered list keeps the card with its new status; the filtered one must drop it.
  if (name === '全部') await cards(phone, number).getByText('已取消').waitFor()
  else await cards(phone, number).waitFor({ state: 'detached' })
})
