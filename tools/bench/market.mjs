/*
 * Times the market, the mall and the reservation page: scrolling, memory, tabs, the variant picker
 * and first rendering. The market's long lists come from `manyOffers`, which answers each page
 * request with repeated sandbox records, while `loadRows` scrolls until enough of them are listed.
 * Rows that start inside the app go through `home` first and then steer it with `window.bench`.
 * The mall and the reservation page are loaded directly, as their start itself is measured.
 */
import { home, loadRows, openPage, measureRowScroll, timeSinceResponse, tapUntil, recordResponses } from './driving.mjs'

/** Extends a list of the market by repeating its records with other ids. */
const manyOffers = (page, path, total) =>
  page.route(`**${path}*`, async (route) => {
    const query = route.request().postDataJSON()
    // Asks for the first page without a city whatever the app wanted, so that there are records to
    // repeat even for high page numbers.
    const response = await route.fetch({ postData: JSON.stringify({ ...query, cityCode: '', pageNum: 1 }) })
    const { data, ...envelope } = await response.json()
    // Fills 20 places by starting over at the end of the records: with 8 of them, place 8 shows
    // record 0 again. Ids such as "3-0" to "3-19" for page 3 stay unique across pages.
    const records = Array.from({ length: 20 }, (_, i) => ({ ...data.records[i % data.records.length], id: `${query.pageNum}-${i}` }))
    return route.fulfill({ response, json: { ...envelope, data: { records, total } } })
  })

/** The services of the market, 500 in all. */
async function manyServices(run) {
  await manyOffers(run.page, '/market/service/page', 500)
  await home(run)
  await run.page.evaluate(async () => {
    const line = await window.bench.pages.open('/pages/market/sub-market/index')
    // The page gets its category through this event rather than its address, so it has to be open
    // before the event is sent.
    line.emit('transParam', { categoryName: '服务', type: { key: 'service' } })
  })
}

/** A product of 200 variants, each with prices by quantity. */
async function manyVariants(run) {
  await home(run)
  await openPage(run, '/pages/market/product-detail/index', { id: 'mg8' })
  await run.top().getByText('共200种规格可选').waitFor()
  // Late responses could otherwise render during the measured tap.
  await run.page.waitForLoadState('networkidle')
}

export const rows = [
  {
    name: 'market: 500 cards scroll, longest frame',
    aim: 32,
    measure: measureRowScroll(manyServices, 500),
  },
  {
    name: 'market: memory for pages 6 to 25 of a list',
    unit: 'MB',
    aim: 2,
    runs: 3,
    async measure(run) {
      await manyServices(run)
      const cdp = await run.page.context().newCDPSession(run.page)
      const measureMemory = async () => {
        // Gives pending rendering and timers half a second to finish. The collection after it
        // removes what is no longer reachable, so the figure counts what the page really holds.
        await run.page.waitForTimeout(500)
        await cdp.send('HeapProfiler.collectGarbage')
        return (await cdp.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
      }
      // With 20 records a page, 100 rows are pages 1 to 5 and 500 rows reach page 25. Measuring
      // only the difference leaves out the app itself and what the first pages set up.
      await loadRows(run.page, 100)
      const before = await measureMemory()
      await loadRows(run.page, 500)
      return (await measureMemory()) - before
    },
  },
  {
    name: 'market: a tab with 200 articles is shown again at its scroll position',
    aim: 100,
    async measure(run) {
      await manyOffers(run.page, '/market/resource/page', 200)
      await home(run)
      await run.page.evaluate(() => {
        // The store needs its article type before the page opens, as the tabs are built from it.
        window.bench.$d.setStore('vmMarketResourceType', [{ name: '政策', showName: '政策', type: 'policy' }])
        return window.bench.pages.open('/pages/market/information/index', { type: 'policy' }).then(() => {})
      })
      await loadRows(run.page, 200)
      // Leaves the filled tab and waits for content of the other one, so that the click below is a
      // real return.
      await run.top().getByRole('tab', { name: '企业案例' }).click()
      await run.top().getByText('案例类目').first().waitFor()
      return run.page.evaluate(async () => {
        const page = document.querySelector('.page:not(.covered)')
        const start = performance.now()
        // `querySelector` takes the first tab, the one with the 200 articles. The time ends one
        // frame after its rows are all in the document again.
        page.querySelector('[role=tab]').click()
        while (page.querySelectorAll('.rows li').length < 200) await new Promise(requestAnimationFrame)
        await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
    },
  },
  {
    name: 'market: the first cards of a known city are rendered after the start of its tab',
    aim: 1000,
    async measure(run) {
      await home(run)
      // Lets the home page finish its start, so that its work doesn't count towards the tab.
      await run.page.waitForTimeout(2000)
      await run.page.evaluate(() => window.bench.useStore().setStore('vmCity', { code: '320500', name: '苏州市' }))
      return run.page.evaluate(async () => {
        const start = performance.now()
        // The promise is not awaited, because the time should end with the first card and not with
        // the end of the navigation.
        void window.bench.pages.switchTab('/pages/market/index/index')
        while (!document.querySelector('.market-card')) await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
    },
  },
  {
    name: 'market: the picker of 200 variants is open after the tap',
    aim: 200,
    async measure(run) {
      await manyVariants(run)
      return tapUntil(run.page, '.shopping-car-tools .d-button', '.sku-item')
    },
  },
  {
    name: 'market: one more of a variant among 200, until the layout',
    aim: 20,
    async measure(run) {
      await manyVariants(run)
      await tapUntil(run.page, '.shopping-car-tools .d-button', '.sku-item')
      return run.page.evaluate(async () => {
        const more = document.querySelector('.sku-item [aria-label="增加"]')
        const tap = async () => {
          const start = performance.now()
          more.click()
          // Lets updates that are queued as microtasks change the document first. Reading the
          // rectangle then forces the layout, so the time covers both without waiting for a frame.
          await Promise.resolve()
          document.querySelector('.sku-list').getBoundingClientRect()
          return performance.now() - start
        }
        const times = []
        for (let i = 0; i < 9; i++) {
          times.push(await tap())
          await new Promise((done) => setTimeout(done, 100))
        }
        // Index 4 of nine sorted times is their median, so a single slow tap doesn't decide the
        // figure.
        return times.sort((a, b) => a - b)[4]
      })
    },
  },
  {
    name: 'mall: the first four goods are rendered after the response',
    aim: 300,
    async measure({ page, address }) {
      await page.addInitScript(() => {
        const wait = window.setTimeout
        // The mall's data arrives through a timer of 1,000 ms here and not through `fetch`, so
        // `recordResponses` can't see it. The mark is set just before the callback runs; timers
        // with other delays work as usual and leave no mark.
        window.setTimeout = (run, ms, ...rest) =>
          wait(() => {
            if (ms === 1000) window.respondedAt = performance.now()
            run(...rest)
          }, ms)
      })
      await page.goto(`${address}#/pages/internal-mall/index/index`)
      return timeSinceResponse(page, '.d-waterfalls-flow > div + div > div + div')
    },
  },
  {
    name: 'reservation: the first goods can be chosen after the login check',
    aim: 1000,
    async measure({ page, address }) {
      // The end of the login check is the starting point, so this has to be registered before the
      // page loads and sends it.
      await recordResponses(page, '/authinfo')
      await page.goto(`${address}kolt_rest/test/reservations`)
      return timeSinceResponse(page, '.shop li')
    },
  },
]
