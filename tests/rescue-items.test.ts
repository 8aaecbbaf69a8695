/*
 * Covers the choice of items for a rescue bill: the stock limits, the Choice class that holds the
 * selection, and the page that receives one selection and returns another. Choice keeps the chosen
 * entry objects themselves, so a tick or quantity set on an entry shows up in its price and lists.
 * A freshly loaded list passes through withChosenEntries, which puts the kept objects in the place
 * of their new copies.
 */
import { expect, test } from 'vitest'
import { stockOf } from '../src/components/rescue/sku-list/skus'
import type { RescueSku, SkuRecord } from '../src/http/groups/rescue'
import { Choice, withInitialCount } from '../src/pages/rescue/sku/choice'
import { openPhone } from './phone'
import { button, pause } from './steps'

const record = (skuId: string, more: Partial<SkuRecord> = {}): SkuRecord => ({
  skuId,
  skuName: skuId,
  skuType: 'GOODS',
  stock: 9,
  amount: 19.9,
  ...more,
})
const good = (id: string) => withInitialCount({ single: record(id) })
const meal = (mealItemId: string) => withInitialCount({ mealItemId, mealItemAmount: 100 })
const goods = (...stocks: number[]): RescueSku => ({ mealSkuInfos: stocks.map((stock, i) => record(`${i}`, { stock })) })

// The scarcest item limits a package: stocks of 5, 2 and 9 allow two packages, and a single 0
// allows none. Services and property have no limit, even if their stock is 0.
test.each([
  ['a package of goods', goods(5, 2, 9), 2],
  ['a package with a sold-out item', goods(5, 0), 0],
  ['a package of services', { mealSkuInfos: [record('a', { skuType: 'SERVICE', stock: 0 })] }, Infinity],
  ['an asset', { single: record('a', { skuType: 'PROPERTY', stock: 0 }) }, Infinity],
])('stockOf returns the available quantity of %s', (_, entry, maxCount) => expect(stockOf(entry)).toBe(maxCount))

test('selected items keep their tick and quantity when the list is loaded again', () => {
  const choice = new Choice()
  // Both have the id '1', so the selection must tell a package from a single item and not go by
  // the id alone.
  const [a, b] = [good('1'), meal('1')]
  choice.setChecked(b, true)
  choice.setChecked(a, true)
  a.single!.number = 3
  // Three items at 19.9 make 59.7, plus 100 for the package.
  expect(choice.price).toBe(159.7)

  const [package1, good1, good2] = choice.withChosenEntries([meal('1'), good('1'), good('2')])
  expect([package1, good1]).toEqual([b, a])
  expect(good2).toMatchObject({ single: { number: 1 } })
  // Changes the entry that came back from the list. The price of 39.8, twice 19.9, shows that the
  // selection sees this change.
  good1!.single!.number = 2
  choice.setChecked(package1!, false)
  expect([choice.price, choice.checkedEntries]).toEqual([39.8, [a]])
})

test('prices with more than two decimals are rounded only in the total', () => {
  const choice = new Choice()
  // Two times 0.125 is 0.25. Rounding each price first would give 0.13 twice, and thus 0.26.
  for (const id of ['1', '2']) choice.setChecked(withInitialCount({ single: record(id, { amount: 0.125 }) }), true)
  expect(choice.price).toBe(0.25)
})

test('an item that is unticked in the sheet 已选 stays there until the sheet is opened again', () => {
  const choice = new Choice()
  const entry = good('1')
  choice.setChecked(entry, true)
  // Set on the entry and not through setChecked, so the entry stays in the list but no longer
  // counts towards the price.
  entry.checked = false
  expect([choice.entries.length, choice.price]).toEqual([1, 0])
  // Ticking the item again in a reloaded list must revive the kept entry and not add a second one.
  choice.setChecked(choice.withChosenEntries([good('1')])[0]!, true)
  expect([choice.entries.length, choice.price]).toEqual([1, 19.9])
  entry.checked = false
  choice.removeUnchecked()
  expect(choice.entries).toEqual([])
})

test('selected items are returned to the bill, even after a switch to another list, a search or a failure', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // Three at 20 give the 60 that the bar must show at the start.
  const previousChoice = { single: record('service0-0', { skuName: '拖车服务', skuType: 'SERVICE', amount: 20, number: 3 }), checked: true }
  // Like the bill: passes the previous selection, and waits for the new one.
  await page.evaluate(`import('/src/shell/pages.ts').then(async ({ pages }) => {
    while ((pages.stack.at(-1)?.route ?? 'judge').endsWith('judge')) await new Promise(requestAnimationFrame)
    const port = await pages.open('/pages/rescue/sku/index', { id: 'unit', placeType: 'highway' })
    port.on('pageConfirm', (chosen) => (window.chosen = chosen))
    port.emit('addNewSku', [${JSON.stringify(previousChoice)}])
  })`)
  const checkboxOf = (name: string) => top.getByRole('checkbox', { name, exact: true })
  const bar = top.locator('.choice-bar')
  const waitForBarText = (text: string) => bar.getByText(text).waitFor()
  await waitForBarText('已选 1 件')
  await waitForBarText('60')

  await checkboxOf('标准拖车套餐').click()
  await button(phone, '单品').click()
  // This item is sold out, so the tap brings a message and no tick. The final selection does not
  // contain it.
  await checkboxOf('冷却液').click()
  await page.getByText('当前商品已售罄').waitFor()
  await checkboxOf('轮胎').click()
  await top.getByRole('button', { name: '增加' }).first().click()
  await waitForBarText('1000')
  // Must be in place before the scroll, because reaching the last row loads the next page.
  await phone.control('fault', { path: 'getPassSkuByUnitId', break: 'before' })
  await top.locator('.rows li').last().scrollIntoViewIfNeeded()
  await button(phone, '加载失败，点击重试').click()
  await checkboxOf('玻璃水').waitFor()

  await top.getByRole('tab', { name: '服务' }).click()
  await top.getByPlaceholder('请输入').fill('拖车')
  // Until the search result has replaced the list, the first quantity field could belong to
  // another item.
  await checkboxOf('搭电启动').waitFor({ state: 'detached' })
  const count = top.getByLabel('数量').first()
  expect(await count.inputValue()).toBe('3')
  await count.click()
  // The digit replaces the 3 instead of being appended, as the returned quantity is 5 and not 35.
  await page.keyboard.press('5')
  await waitForBarText('已选 3 件')

  await bar.getByText('已选').click()
  const chosen = page.getByRole('dialog', { name: '已选' })
  await chosen.getByRole('checkbox', { name: '拖车服务' }).click()
  await chosen.getByText('已选 2 件').waitFor()
  await page.goBack()
  await chosen.waitFor({ state: 'detached' })
  // Ticked again after it was unticked in the sheet, the item must still have its quantity of 5
  // and its first place in the result.
  await checkboxOf('拖车服务').click()
  await waitForBarText('已选 3 件')
  await pause(phone)
  await button(phone, '确定').click()
  // The page closes once it has handed over the selection, so window.chosen is read after that.
  await top.locator('.category-list').waitFor({ state: 'detached' })
  expect(await page.evaluate('window.chosen')).toMatchObject([
    { single: { skuId: 'service0-0', number: 5 } },
    { mealItemId: 'meal1', number: 1 },
    { single: { skuId: 'goods0-0', number: 2 } },
  ])
})
