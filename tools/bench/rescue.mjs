import { home, openPage } from './driving.mjs'

/** 200 packages of three items each, all listed. */
async function manyPackages(run) {
  await run.page.route('**/getPassSkuByUnitId*', async (route) => {
    const response = await route.fetch()
    const { data, ...answer } = await response.json()
    const from = Number(new URL(route.request().url()).searchParams.get('pageNum')) * 20
    const members = data.records.flatMap(({ mealSkuInfos }) => mealSkuInfos).filter(({ stock }) => stock > 1)
    const records = Array.from({ length: 20 }, (_, i) => ({
      ...data.records[i % data.records.length],
      mealItemId: `meal${from + i}`,
      mealSkuInfos: members.slice(0, 3),
    }))
    return route.fulfill({ response, json: { ...answer, data: { records, total: 200 } } })
  })
  await home(run)
  await openPage(run, '/pages/rescue/sku/index', { id: 'unit' })
  await run.page.evaluate(async () => {
    const list = document.querySelector('.page:not(.covered) .kolt-paging')
    while (list.querySelectorAll('.rows li').length < 200) {
      list.scrollTop = list.scrollHeight
      await new Promise(requestAnimationFrame)
    }
    list.scrollTop = 0
  })
  await run.page.waitForTimeout(500)
}

/** From a tap on the first package until the page is laid out, the median of nine. */
const tapped = (selector) => async (run) => {
  await manyPackages(run)
  return run.page.evaluate(async (selector) => {
    const page = document.querySelector('.page:not(.covered)')
    const times = []
    for (let i = 0; i < 9; i++) {
      const start = performance.now()
      page.querySelector(selector).click()
      await Promise.resolve()
      page.querySelector('.kolt-paging').getBoundingClientRect()
      times.push(performance.now() - start)
      await new Promise((done) => setTimeout(done, 100))
    }
    return times.sort((a, b) => a - b)[4]
  }, selector)
}

export const rows = [
  { name: 'rescue: one of 200 packages is ticked, until it is laid out', aim: 50, measure: tapped('.sku-row .van-checkbox') },
  { name: 'rescue: one more of a package among 200, until it is laid out', aim: 50, measure: tapped('.sku-row [aria-label="增加"]') },
]
