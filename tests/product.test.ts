/*
 * Checks the product page from its price and variant logic up to complete purchases on a phone.
 * The first tests build small products with value, sku, product and ladderPrices and call the
 * functions directly. The later ones select quantities in the browser, inject a fault where
 * needed, and compare the orders on the server with those from before. That comparison matters
 * because a purchase whose response is lost may or may not have created an order, and a repeated
 * one must not create a second.
 */
import { expect, test } from 'vitest'
import type { SkuDetailVo, SpuDetailVo } from '../src/http/groups/market'
import { arabicToChinese } from '../src/pages/market/product-detail/numerals'
import { inquiryParamsOf, pricesOf, rowPrices } from '../src/pages/market/product-detail/product'
import type { MarketOrderRow } from '../src/http/groups/order'
import { findCreatedOrder } from '../src/pages/market/product-detail/purchase'
import { SkuSearch } from '../src/pages/market/product-detail/specifications'
import { openPhone, type Phone } from './phone'
import { clickInDialog, button, waitForUnknownResult, logIn, waitForMessage } from './steps'

const value = (text: string) => ({ specificationId: text[0]!, specificationValueId: text, specificationValue: text })
/** "c1 s1": the values of a variant; each starts with the letter of its specification. */
const sku = (values: string, more: Partial<SkuDetailVo> = {}): SkuDetailVo => ({
  id: values,
  quantity: 5,
  specificationValueVoList: values.split(' ').map(value),
  ...more,
})
/**
 * The cast allows a product with just the two fields that the price functions need here.
 */
const product = (key: 'FIXED' | 'RANGE' | 'LADDER', skuDetailVoList: SkuDetailVo[]) =>
  ({ priceRuleType: { key, name: '' }, skuDetailVoList }) as SpuDetailVo
/**
 * Each tuple is one price step: first quantity, last quantity, unit price. An end of -1 means that
 * the step has no upper limit.
 */
const ladderPrices = (...prices: [start: number, end: number, price: number][]) => ({
  ladderPricingVoList: prices.map(([startQuantity, endQuantity, unitPrice]) => ({
    id: `${startQuantity}`,
    startQuantity,
    endQuantity,
    unitPrice,
  })),
})

test('pricesOf returns the price range of a product, and rowPrices the price of a variant for the selected quantity', () => {
  const ladder = product('LADDER', [sku('a', ladderPrices([1, 9, 100], [10, -1, 9.5])), sku('b', ladderPrices([5, 9, 20]))])
  // Variant b costs 20, yet the result runs from 9.50 to 100.00: with ladder prices the range
  // covers all variants, not just the one passed in.
  expect(pricesOf(ladder, ladder.skuDetailVoList[1])).toEqual(['9.50', '100.00'])
  // Quantity 0 shows the price of the first step, 9 is still in that step, and 10 starts the next.
  expect([0, 9, 10].map((chosen) => rowPrices(ladder, ladder.skuDetailVoList[0]!, chosen)[0])).toEqual(['100.00', '100.00', '9.50'])
  // The only step of b starts at 5. Quantity 0 still shows its price, but 3 lies below the step
  // and has no price, hence the dash.
  expect([0, 3].map((chosen) => rowPrices(ladder, ladder.skuDetailVoList[1]!, chosen)[0])).toEqual(['20.00', '-'])
  expect(pricesOf(product('RANGE', []), sku('a', { startPrice: 5, endPrice: 9.9 }))).toEqual(['5.00', '9.90'])
  expect(pricesOf(product('FIXED', []), undefined)).toEqual(['-'])
})

test('inquiryParamsOf returns the enterprise or the expert that offers the product', () => {
  const spu = { id: 'p', subcategoryId: 's', subcategoryName: '检测' } as SpuDetailVo
  const enterpriseVo = { id: 'm1', enterpriseId: 'u1', enterpriseName: '澄湖' }
  // enterpriseId is taken from the id of enterpriseVo, here m1, and not from its field of the same
  // name, u1.
  expect(inquiryParamsOf({ ...spu, enterpriseVo, expertVo: null })).toMatchObject({
    goodstype: 'enterprise',
    enterpriseId: 'm1',
    showName: '澄湖',
  })
  expect(inquiryParamsOf({ ...spu, enterpriseVo: null, expertVo: { id: 'e1', name: '顾明' } })).toMatchObject({
    goodstype: 'expert',
    expertId: 'e1',
  })
})

/**
 * c4 is offered as a value, but no variant below uses it, so it can never be chosen.
 */
const specifications = ['c1 c2 c3 c4', 's1 s2'].map((values) => ({
  specificationId: values[0]!,
  specificationName: values[0]!,
  specificationValueVoList: values.split(' ').map(value),
}))
/**
 * Two of the four variants can be bought, c1 s1 and c2 s2. The other two exist but are sold out,
 * which the search has to tell apart from combinations that don't exist, such as c2 s1.
 */
const skus = [sku('c1 s1', { isDefault: true }), sku('c1 s2', { quantity: 0 }), sku('c2 s2'), sku('c3 s1', { quantity: 0 })]

function createSearch(list = skus) {
  const search = new SkuSearch(list, specifications)
  // Looks the chip up again on each call, so checks after a tap read the current state. tap
  // returns the reason for a refusal, or an empty text if the tap was accepted.
  const chip = (id: string) => search.specifications.flatMap(({ chips }) => chips).find((it) => it.specificationValueId === id)!
  return { search, chip, tap: (id: string) => search.toggle(chip(id)) }
}

test('SkuSearch finds a variant by its values, and refuses unavailable values with the reason', () => {
  const { search, chip, tap } = createSearch()
  expect([search.sku?.id, search.isSelectSku]).toEqual(['c1 s1', true])
  // c2 can be bought, but not while c1 s1 is selected, so the user is asked to deselect something.
  // c4 has no variant at all and is refused for good.
  expect([tap('c2'), tap('c4')]).toEqual(['请取消选中一个', '当前商品已下架'])
  // With c1 alone, s2 is sold out.
  expect([tap('s1'), chip('s2').noGoods, tap('s2')]).toEqual(['', true, '当前商品已下架'])
  // With nothing selected, s2 is available again through c2 s2.
  expect([tap('c1'), search.isSelectSku, chip('s2').disabled]).toEqual(['', false, false])
  // s1 is available with c1; with c3 it is sold out.
  expect([tap('s1'), chip('c2').disabled, chip('c3').noGoods]).toEqual(['', true, true])
  // Deselecting s1 first is necessary, because c2 is offered only with s2.
  expect([tap('s1'), tap('s2'), tap('c2'), search.sku?.id, search.isSelectSku]).toEqual(['', '', '', 'c2 s2', true])
})

test('a sold-out default variant is shown, but not selected', () => {
  const { search, tap } = createSearch([sku('c1 s1', { quantity: 0 }), sku('c2 s2')])
  expect([search.sku?.id, search.isSelectSku]).toEqual(['c1 s1', false])
  // Although c1 s1 is displayed, c2 and s2 can be tapped directly. If the default were selected,
  // c2 would have been refused.
  expect([tap('c2'), tap('s2'), search.sku?.id]).toEqual(['', '', 'c2 s2'])
})

// 11 keeps its leading 一 while 10 is plain 十, and a gap inside a number is filled with 零, as in
// 101. Text that isn't a number gives an empty result.
test.each([
  [0, '零'],
  [1, '一'],
  [10, '十'],
  [11, '一十一'],
  [20, '二十'],
  [101, '一百零一'],
  [110, '一百一十'],
  [200, '二百'],
  ['x', ''],
])('arabicToChinese writes %s as "%s"', (number, text) => expect(arabicToChinese(number)).toBe(text))

test('findCreatedOrder recognises the order of a purchase by its variants, quantities and amount', async () => {
  const specs = (value: string) => ({ skuSpecifications: [{ value }] })
  const goodsList = [
    { num: 2, ...specs('M') },
    { num: 1, ...specs('L') },
  ]
  // The stub offers only the order details, because the quantities come from there: the row itself
  // has none. A variant is matched with its goods by the specification value, so M leads to id m
  // and quantity 2.
  const { matches } = findCreatedOrder(
    { order: { getOrderDetail: async () => ({ goodsList }) } } as unknown as HelperObject['api'],
    'GOODS',
  )
  const row = { id: 'o1', amount: 30, skuVOList: [{ id: 'm', ...specs('M') }, { id: 'l', ...specs('L') }] } as unknown as MarketOrderRow // prettier-ignore
  const purchaseOf = (m: number, l: number, amount = '30.00') => ({ amount, list: [{ skuId: 'l', quantity: l }, { skuId: 'm', quantity: m }] }) // prettier-ignore
  const results = await Promise.all(
    [purchaseOf(2, 1), purchaseOf(1, 2), purchaseOf(2, 1, '31.00')].map((purchase) => matches(row, purchase)),
  )
  // The second purchase has the same variants and amount but swapped quantities, and the third
  // differs only in the amount. The first matches although its variants are listed in another
  // order and its amount is the text 30.00.
  expect(results).toEqual([true, false, false])
})

const page = '/pages/market/product-detail/index'
const purchasePath = '/order/operation/outright/purchase'
const variantRow = (phone: Phone, name: string) => phone.top.locator('.sku-item', { hasText: name })

/**
 * The request is made inside the page, so it uses the session of the user who is logged in there.
 * It reads one page of 20 orders, so comparing lengths works only while there are fewer, and the
 * tests expect the newest order first.
 */
async function ordersOf(phone: Phone): Promise<{ name: string; amount: number }[]> {
  const list = '/kolt_rest/market/portal/order/operation/order/list?type=GOODS&pageNum=1&pageSize=20'
  return (await phone.page.evaluate((url) => fetch(url).then((response) => response.json()), list)).data.records
}

test('double taps and lost responses create one order, at the displayed price', async () => {
  const phone = await openPhone({ as: '李敏' })
  const before = (await ordersOf(phone)).length
  await phone.open(page, { id: 'mg15' })
  await button(phone, '立即购买').click()
  await variantRow(phone, 'M').getByLabel('数量').fill('100')
  await variantRow(phone, 'XL').getByLabel('增加').click()
  // The price step depends on the quantity of each variant and not on the total of 101: 100 × 9.11
  // + 1 × 13.46 = 924.46.
  await variantRow(phone, 'M').getByText('¥9.11').waitFor()
  await phone.top.getByText('合计 101 双').waitFor()
  const amount = Number((await phone.top.getByText('商品金额').innerText()).match(/[\d.]+/)![0])
  expect(amount).toBeCloseTo(100 * 9.11 + 13.46, 2)

  await phone.control('fault', { path: purchasePath, break: 'before' })
  await button(phone, '确认').dblclick()
  await waitForUnknownResult(phone)
  // The request never reached the server, so even a double tap must leave the number of orders
  // unchanged.
  expect((await ordersOf(phone)).length).toBe(before)

  // The delay keeps the request pending while the second tap of the double tap arrives.
  await phone.control('fault', { path: purchasePath, break: 'after', delay: 300 })
  await button(phone, '确认').dblclick()
  await clickInDialog(phone)
  await phone.top.getByText('订单详情').waitFor()
  const orders = await ordersOf(phone)
  // The stored amount must equal the one displayed before the purchase, and the lost response must
  // not lead to a second order.
  expect([orders.length, orders[0]!.name, orders[0]!.amount]).toEqual([before + 1, '防切割手套', amount])
})

test('if the app corrects a quantity during a tap on 确认, it shows the new total instead of ordering', async () => {
  const phone = await openPhone({ as: '李敏' })
  const before = (await ordersOf(phone)).length
  await phone.open(page, { id: 'mg15' })
  await button(phone, '立即购买').click()
  const count = variantRow(phone, 'M').getByLabel('数量')
  const sum = (pieces: number) => phone.top.getByText(`合计 ${pieces} 双`).waitFor()
  await count.tap()
  await phone.page.keyboard.type('2')
  await sum(2)
  await count.fill('99999')
  await waitForMessage(phone, '超出库存数量上限')
  await variantRow(phone, 'XL').getByLabel('增加').click()
  await count.tap()
  await phone.page.keyboard.type('0')
  // The field still has the focus, so this tap ends the input and triggers the correction at the
  // same moment as the order. The user hasn't seen the new total yet, so nothing may be sent.
  await button(phone, '确认').tap()
  await waitForMessage(phone, '数量已更改，请核对金额')
  // Only the single piece of XL remains in the total.
  await sum(1)
  expect((await ordersOf(phone)).length).toBe(before)
})

test('goods sold by weight can be ordered in fractions of a tonne', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(page, { id: 'mg44' })
  await button(phone, '立即购买').click()
  await variantRow(phone, '低密度').getByLabel('数量').fill('2.3')
  await variantRow(phone, '高密度').getByLabel('数量').fill('0.4')
  // One step down takes off a whole tonne: 2.3 becomes 1.3, and with 0.4 the total is 1.7. In
  // floating point 2.3 - 1 is 1.2999999999999998, so the quantity has to be rounded.
  await variantRow(phone, '低密度').getByLabel('减少').click()
  await phone.top.getByText('合计 1.7 吨').waitFor()
  await button(phone, '确认').click()
  await phone.top.getByText('订单详情').waitFor()
  // 1.3 × 9800 + 0.4 × 11564 = 12740 + 4625.6 = 17365.6.
  expect((await ordersOf(phone))[0]).toMatchObject({ name: '发泡聚乙烯颗粒', amount: 1.3 * 9800 + 0.4 * 11564 })
})

test('a quantity without a known price cannot be ordered', async () => {
  const phone = await openPhone({ as: '李敏' })
  const before = (await ordersOf(phone)).length
  await phone.page.route('**/market/spu/detail/**', async (route) => {
    const envelope = await (await route.fetch()).json()
    // Removes the first price step of each variant, so a quantity of 1 lies below the lowest
    // remaining step and has no price.
    for (const { ladderPricingVoList } of envelope.data.skuDetailVoList) ladderPricingVoList.shift()
    await route.fulfill({ json: envelope })
  })
  await phone.open(page, { id: 'mg15' })
  await button(phone, '立即购买').click()
  await variantRow(phone, 'M').getByLabel('增加').click()
  await button(phone, '确认').click()
  await waitForMessage(phone, '低于最少购买数')
  expect((await ordersOf(phone)).length).toBe(before)
})

test('if the page of a new order fails to load, a message still confirms the order', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Blocks whatever the app loads for the order page. The purchase itself isn't affected, so the
  // order exists although its page can't open.
  await phone.page.route(/order-detail/, (route) => route.abort())
  await phone.open(page, { id: 'mg15' })
  await button(phone, '立即购买').click()
  await variantRow(phone, 'M').getByLabel('增加').click()
  await button(phone, '确认').click()
  await waitForMessage(phone, '下单成功，可在“我的订单”中查看')
})

test('goods that a visitor has selected stay selected after the login, and also after a refused order', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/pages/bcenterbiz/setting/index/index' })
  await button(phone, '退出登录').click()
  await button(phone, '确认').click()
  await phone.top.getByText('登录/注册').waitFor()
  await phone.open(page, { id: 'mg15' })
  await button(phone, '立即购买').click()
  await variantRow(phone, 'XL').getByLabel('增加').click()
  await button(phone, '确认').click()
  // The visitor is sent to the login only by the tap on 确认, when the selection has already been
  // made.
  await logIn(phone, '13800000002')
  await button(phone, '同意并登录').click()
  await phone.top.getByText('合计 1 双').waitFor()
  await phone.control('fault', { path: purchasePath, code: 500, msg: '商品已下架' })
  await button(phone, '确认').click()
  await waitForMessage(phone, '商品已下架')
  await phone.top.getByText('合计 1 双').waitFor()
})

test('if a price has changed, the app shows the new price instead of ordering', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(page, { id: 'mg3' })
  await button(phone, '立即购买').click()
  await variantRow(phone, '1:10').getByLabel('增加').click()
  // The price changes after the page has loaded, so the page still displays the old one when 确认 is
  // tapped.
  await phone.control('reprice', { sku: 'mg3-s1', price: 600 })
  // The price check itself shows the new price: the reload after it fails here.
  await phone.control('fault', { path: '/market/spu/detail/mg3', delay: 1 })
  // Faults for the same path are used up in order: the harmless delay takes the price check, and
  // this one breaks the request after it.
  await phone.control('fault', { path: '/market/spu/detail/mg3', break: 'before' })
  await button(phone, '确认').click()
  await waitForMessage(phone, '商品价格已更新，请核对金额')
  await variantRow(phone, '1:10').getByText('¥600.00').waitFor()
  await phone.top.getByText('合计 1 ').waitFor()
})

test('repeating a purchase with an unknown result creates no second order', async () => {
  const phone = await openPhone({ as: '李敏' })
  const before = (await ordersOf(phone)).length
  // Done before the page is opened, so that 600 is the displayed price and the purchase isn't
  // stopped by a price change.
  await phone.control('reprice', { sku: 'mg3-s1', price: 600 })
  await phone.open(page, { id: 'mg3' })
  await button(phone, '立即购买').click()
  await variantRow(phone, '1:10').getByLabel('增加').click()
  // The order is created, but both its response and the look-up of the orders fail.
  await phone.control('fault', { path: '/order/operation/order/list', delay: 1 })
  // Set only after the orders have been counted above, because ordersOf requests the same list and
  // would use up one of these faults.
  await phone.control('fault', { path: '/order/operation/order/list', break: 'before' })
  await phone.control('fault', { path: purchasePath, break: 'after' })
  await button(phone, '确认').click()
  await waitForUnknownResult(phone)
  // After the restart nothing is left in the memory of the page, so the unfinished purchase must
  // be recognised from what was stored or from the orders on the server.
  await phone.restart()
  await phone.open(page, { id: 'mg3' })
  await button(phone, '立即购买').click()
  await variantRow(phone, '1:10').getByLabel('增加').click()
  await button(phone, '确认').click()
  await phone.top.getByText('订单详情').waitFor()
  const orders = await ordersOf(phone)
  // The second attempt must lead to the order that the first one created: one more than before, at
  // 600.
  expect([orders.length, orders[0]!.amount]).toEqual([before + 1, 600])
})
