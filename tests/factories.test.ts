import { expect, test } from 'vitest'
import { kilometres } from '@/components/trading/factory'
import type { OutsourceScore } from '@/http/groups/trading'
import { firstRatings, roughCount } from '@/pages/trading/factory-details/components/ratings'
import { openPhone } from './phone'
import { button, logIn, openModel, says } from './steps'

const here = { geolocation: { latitude: 31.3012, longitude: 120.6708 }, permissions: ['geolocation'] }
const detail = '/factory/getServiceEnterpriseDetailById'

test('ratings are counted roughly, and one of several categories is shown once', () => {
  expect([0, 99, 100, 101, 250, 900, 999, 1234].map(roughCount)).toEqual(['0', '99', '100', '100+', '200+', '900', '900+', '100+'])
  const [a, b, c] = ['a', 'b', 'c'].map((id) => ({ id }) as OutsourceScore) as [OutsourceScore, OutsourceScore, OutsourceScore]
  expect(firstRatings({ 车削: [a, b], 铣削: [a, c] })).toEqual([a, b])
  expect([3, '2.345', undefined, null].map(kilometres)).toEqual(['3.00km', '2.35km', 'km', 'km'])
})

test('the card on the map acts on the factory that it shows, however late an earlier one answers', async () => {
  const phone = await openPhone({ as: '李敏', ...here })
  const { page, top } = phone
  await phone.open('/pages/trading/custom-index/index')
  await top.locator('.factory, .kolt-map-cluster').first().waitFor()
  // Where a marker lies on the map is up to its crowd.
  const tap = (enterpriseId: string, enterpriseName: string) => {
    const extData = JSON.stringify({ enterpriseId, enterpriseName, enterpriseAddress: '', distance: 1 })
    return page.evaluate(`import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).vm.shopCardFn({ extData: ${extData} }))`)
  }
  await page.route(`**${detail}/**/s-f002/*`, async (route) => {
    await new Promise((done) => setTimeout(done, 1200))
    await route.continue()
  })
  const card = top.locator('.shop-card')
  const late = page.waitForResponse((answer) => answer.url().includes('s-f002'))
  await tap('s-f002', '甲厂')
  await card.getByText('甲厂').waitFor()
  expect(await button(phone, '派单').isDisabled()).toBe(true)
  await tap('s-f003', '乙厂')
  await expect.poll(() => button(phone, '派单').isDisabled()).toBe(false)
  const name = await card.locator('strong').textContent()
  await late
  await page.waitForTimeout(200)
  expect(await card.locator('strong').textContent()).toBe(name)

  const collected = page.waitForRequest(/add\/collect/)
  await button(phone, '收藏').click()
  expect((await collected).url()).toContain('/s-f003/1')
  await says(phone, '收藏成功')
  await button(phone, '派单').click()
  await expect
    .poll(() => page.evaluate(`import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).query.serverId)`))
    .toBe('s-f003')
})

test('a shared factory opens without a login; who then logs in collects it, and a lost answer is looked up', async () => {
  const phone = await openPhone({ path: 'kolt_mobile/view/h5/#/pages/trading/factory-details/index?enterpriseId=s-f003', ...here })
  const { page, top } = phone
  await top.getByRole('heading', { level: 1 }).waitFor()
  await button(phone, '收藏').click()
  await logIn(phone, '13800000001')
  await button(phone, '同意并登录').click()
  await top.locator('.factory-details').waitFor()
  await phone.control('fault', { path: '/collect/c-u1001/s-f003/1', break: 'after' })
  await button(phone, '收藏').click()
  await says(phone, '收藏成功')

  await phone.control('fault', { path: '/cancelCollect/c-u1001/s-f003/1', code: 500, msg: '暂时无法取消' })
  await page.waitForTimeout(500)
  await button(phone, '收藏').click()
  await says(phone, '暂时无法取消')
  expect(await button(phone, '收藏').getAttribute('aria-pressed')).toBe('true')
})

test('whoever was there as a factory, or for another enterprise, collects a linked factory for the one he is in', async () => {
  const phone = await openPhone({ as: '李敏', ...here })
  const { page, top } = phone
  await openModel(phone, '加工企业')
  await top.getByRole('heading', { name: '需求池' }).waitFor()
  const collect = async () => {
    await phone.open('/pages/trading/factory-details/index', { enterpriseId: 's-f003' })
    await button(phone, '收藏').click()
    await says(phone, '收藏成功')
    await page.goBack()
  }
  await collect()
  await phone.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle: '切换组织', pageState: 0 })
  await top.getByRole('radio', { name: /杭州青禾/ }).click()
  await says(phone, '已切换')
  await collect()
})
