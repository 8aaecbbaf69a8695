/*
 * Tests the search for apps and menus, first as a function on a small tree, then in the app. The
 * tree is written with short helpers, and toText turns a result back into one line, so nesting and
 * order are compared at once. The later tests share openSearch, which returns a function that
 * submits a text.
 */
import { expect, test } from 'vitest'
import type { BizApp, BizMenu } from '../src/http/groups/bizs'
import { findApps } from '../src/pages/enterprise/application-center-search/find-apps'
import { openPhone, type Phone } from './phone'

const menu = (showName: string, ...children: BizMenu[]) =>
  ({ id: showName, showName, menuType: children.length ? 'Directory' : 'Menu', children }) as BizMenu
const app = (showName: string, ...menuList: BizMenu[]) => ({ id: showName, showName, menuList }) as BizApp
/**
 * An app keeps its entries in menuList and a menu in children, so the default lets one function
 * walk both.
 */
const toText = ({ showName, menuList = [], children = menuList }: Partial<BizApp & BizMenu>): string =>
  showName + (children.length ? `(${children.map(toText).join(' ')})` : '')

const apps = [
  app('仓库', menu('入库'), menu('报表', menu('库存'), menu('出库')), menu('盘点')),
  app('生产', menu('管理', menu('车间', menu('巡检'), menu('点检')), menu('排产'))),
  app('CRM', menu('客户'), menu('客户报表', menu('拜访'), menu('跟进')), menu('历史', menu('老客户'), menu('线索'))),
]
// A name that matches keeps everything below it; otherwise only the matching branches stay, with
// their parents. For 客户, the directory 客户报表 keeps both its menus, while 历史 keeps only 老客户. Upper
// and lower case are treated alike.
test.each([
  ['仓', '仓库(入库 报表(库存 出库) 盘点)'],
  ['客户', 'CRM(客户 客户报表(拜访 跟进) 历史(老客户))'],
  ['报表', '仓库(报表(库存 出库)) CRM(客户报表(拜访 跟进))'],
  ['库存', '仓库(报表(库存))'],
  ['巡检', '生产(管理(车间(巡检)))'],
  ['crm', 'CRM(客户 客户报表(拜访 跟进) 历史(老客户 线索))'],
])('a search for "%s" finds the apps, directories and menus %s', (text, expected) => {
  expect(findApps(apps, text).map(toText).join(' ')).toBe(expected)
})

async function openSearch(phone: Phone) {
  await phone.open('/pages/enterprise/application-center-native/index')
  await phone.top.getByRole('button', { name: '搜索' }).click()
  const field = phone.top.getByPlaceholder('请输入搜索内容')
  await field.waitFor()
  return async (text: string) => {
    await field.fill(text)
    await field.press('Enter')
  }
}

test('one of two thousand menus can be found and opened', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('manyApps')
  const search = await openSearch(phone)
  const { top } = phone
  await search('嘉兴能源')
  await top.getByRole('heading', { name: '嘉兴能源管理' }).waitFor()
  await search('客户拜访')
  await top.getByRole('button', { name: '客户拜访' }).first().click()
  await top.getByRole('heading', { name: '客户拜访' }).waitFor()
})

test('a search without results shows a message with the searched text', async () => {
  const phone = await openPhone({ as: '李敏' })
  const search = await openSearch(phone)
  const { top } = phone
  await search('没有的')
  // The new text isn't submitted, so the message must still name the text that was searched.
  await top.getByPlaceholder('请输入搜索内容').fill('客户拜访')
  await top.getByText('暂无检索到与“没有的”相关的信息').waitFor()
})

test('the app remembers the last ten searches until the user clears them', async () => {
  const phone = await openPhone({ as: '李敏' })
  const search = await openSearch(phone)
  const { top } = phone
  const reopen = async () => {
    await phone.page.goBack()
    await top.getByRole('button', { name: '搜索' }).click()
    await top.getByPlaceholder('请输入搜索内容').waitFor()
  }
  // Twelve searches of one letter each, with a repeated. The second a moves to the front instead
  // of appearing twice, and b, the oldest of the eleven different texts, drops out.
  for (const text of 'abcdefghijka') await search(text)
  await reopen()
  const texts = top.locator('.chip')
  expect((await texts.allInnerTexts()).join('')).toBe('akjihgfedc')
  // Tapping a remembered text searches for it again and moves it to the front, so c goes from last
  // to first.
  await texts.last().click()
  await top.getByText('暂无检索到与“c”相关的信息').waitFor()
  await top.getByPlaceholder('请输入搜索内容').fill('')
  expect((await texts.allInnerTexts()).join('')).toBe('cakjihgfed')

  await top.getByRole('button', { name: '清空历史记录' }).click()
  await top.getByText('确认', { exact: true }).click()
  await texts.first().waitFor({ state: 'detached' })
  // Opening the search again shows that the history was really deleted and not just hidden.
  await reopen()
  expect(await texts.count()).toBe(0)
})

test('the menu of a trade model can be opened from the search results', async () => {
  const phone = await openPhone({ as: '李敏' })
  const search = await openSearch(phone)
  await search('加工企业')
  await phone.top.getByRole('button', { name: '加工企业' }).click()
  await phone.top.getByPlaceholder('请输入搜索内容').waitFor({ state: 'detached' })
})
