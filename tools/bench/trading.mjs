/*
 * Defines the benchmark rows for orders and the factory map. The set-up functions install their
 * routes, recorders or geolocation wrapper before `home` loads the app, then open the page in
 * question. `measureRender` combines such a function with the selector to wait for, while the two
 * map rows call `factoryMap` themselves.
 */
import { measureRender, home, openPage, timeSinceResponse, tapUntil, recordResponses } from './driving.mjs'

const list = '/v2/digital/mall/order/operation/getOrderList'

/** Finds 999 orders. */
async function manyOrders(run) {
  await run.page.route(`**${list}*`, async (route) => {
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    // Repeats the sample orders under new ids: with 10 samples, order 25 is a copy of sample 5
    // with the id WW25. At least one sample is needed, as the index is a remainder of their
    // number.
    const aaData = Array.from({ length: 999 }, (_, i) => ({ ...data.aaData[i % data.aaData.length], id: `WW${i}` }))
    return route.fulfill({ response, json: { ...envelope, data: { aaData, iTotalRecords: 999 } } })
  })
  await recordResponses(run.page, list)
  await home(run)
  await openPage(run, '/pages/trading/order/order-search')
  await run.top().getByPlaceholder('请输入搜索关键词').press('Enter')
}

/** An order with deliveries. */
async function oneOrder(run) {
  await recordResponses(run.page, '/v2/digital/mall/order/operation/getOrderDetail/')
  await home(run)
  await openPage(run, '/pages/trading/order/index')
  await run.top().locator('.list-item', { hasText: '待收货' }).first().click()
}

/**
 * Matches single pins and clusters, as either may be the first to appear.
 */
const pins = '.page:not(.covered) :is(.factory, .kolt-map-cluster)'

/** The customer's map; the time starts when the phone reports its position. */
async function factoryMap(run) {
  const { page } = run
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 31.3012, longitude: 120.6708 })
  // Runs before the scripts of the page, so the app only meets the wrapped function. `bind` is
  // needed because the browser rejects a call without its geolocation object.
  await page.addInitScript(() => {
    const { geolocation } = navigator
    const locate = geolocation.getCurrentPosition.bind(geolocation)
    geolocation.getCurrentPosition = (take, ...more) =>
      locate(
        (position) => {
          // Takes the place of a recorded response. It is set before `take`, so that the app's own
          // work with the position is included.
          window.respondedAt = performance.now()
          take(position)
        },
        ...more,
      )
  })
  await home(run)
  await page.waitForLoadState('networkidle')
  await openPage(run, '/pages/trading/custom-index/index')
}

export const rows = [
  { name: 'trading: 999 orders found by a search', aim: 500, measure: measureRender(manyOrders, '.list-item') },
  { name: 'trading: an order is rendered after the responses', aim: 200, measure: measureRender(oneOrder, '.order-detail .delivery') },
  {
    name: 'trading: the first factories stand on the map after the position',
    aim: 1500,
    async measure(run) {
      await factoryMap(run)
      return timeSinceResponse(run.page, pins)
    },
  },
  {
    name: 'trading: the card of a factory after the tap on its pin',
    aim: 400,
    async measure(run) {
      await factoryMap(run)
      await run.top().locator('.factory').first().waitFor()
      // Waits for loading to end, so that it doesn't slow the measured tap.
      await run.page.waitForLoadState('networkidle')
      return tapUntil(run.page, '.page:not(.covered) .factory', '.page:not(.covered) .shop-card')
    },
  },
]
