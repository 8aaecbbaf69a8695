import { drawn, home, openPage, timeAnswers } from './driving.mjs'

const list = '/v2/digital/mall/order/operation/getOrderList'

/** Finds 999 orders. */
async function manyOrders(run) {
  await run.page.route(`**${list}*`, async (route) => {
    const response = await route.fetch()
    const { data, ...answer } = await response.json()
    const aaData = Array.from({ length: 999 }, (_, i) => ({ ...data.aaData[i % data.aaData.length], id: `WW${i}` }))
    return route.fulfill({ response, json: { ...answer, data: { aaData, iTotalRecords: 999 } } })
  })
  await timeAnswers(run.page, list)
  await home(run)
  await openPage(run, '/pages/trading/order/order-search')
  await run.top().getByPlaceholder('请输入搜索关键词').press('Enter')
}

/** An order with deliveries. */
async function oneOrder(run) {
  await timeAnswers(run.page, '/v2/digital/mall/order/operation/getOrderDetail/')
  await home(run)
  await openPage(run, '/pages/trading/order/index')
  await run.top().locator('.list-item', { hasText: '待收货' }).first().click()
}

export const rows = [
  { name: 'trading: 999 orders found by a search', aim: 500, measure: drawn(manyOrders, '.list-item') },
  { name: 'trading: an order stands after its answers', aim: 200, measure: drawn(oneOrder, '.order-detail .delivery') },
]
