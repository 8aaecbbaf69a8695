/*
 * Defines benchmark rows for code size, start-up, scrolling and the home page. A row pairs a name
 * and an aim with a `measure` function that receives a run: its page and the address of the app.
 * Set-up functions such as `manyApps` first bring the app into the wanted state. Where a row
 * counts from a response, `recordResponses` is called before the navigation that causes the
 * request, and `timeSinceResponse` then waits for the selector.
 */
import { enter, home, loadedUntil, openPage, scroll, measureScroll, timeSinceResponse, recordResponses } from './driving.mjs'

/** The home page with 20 plates of all kinds, when everything near the visible part is loaded and rendered. */
async function manyPlates(run) {
  // Posted before the home page opens, so that its first requests already find the plates.
  await run.page.request.post(`${run.address}kolt_rest/test/manyPlates`, { data: {} })
  await home(run)
  await run.top().locator('.portal-schedule .task').first().waitFor()
  await run.page.waitForLoadState('networkidle')
}

/** Uses small photos, like a real server: the sample pictures are SVGs, for each of which the browser creates a document. */
async function photos({ page }) {
  // Drawn in the browser, because Node.js has no canvas. Only the base64 part after the comma of
  // the data URL is returned, which `Buffer.from` decodes for the route.
  const picture = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 160, height: 160 })
    const context = canvas.getContext('2d')
    for (let i = 0; i < 40; i++) {
      context.fillStyle = `hsl(${i * 9} 60% 50%)`
      // Each strip starts 4 px further right and is 4 px shorter: for i = 10 it starts at x = 40,
      // is 120 px high and has the hue 90.
      context.fillRect(i * 4, 0, 160, 160 - i * 4)
    }
    return canvas.toDataURL('image/png').split(',')[1]
  })
  await page.route('**/kolt_rest/space/**', (route) =>
    route.fulfill({ contentType: 'image/png', headers: { 'cache-control': 'max-age=3600' }, body: Buffer.from(picture, 'base64') }),
  )
}

/**
 * The photo route must be in place before the list page opens, as it only affects requests made
 * after it.
 */
async function manyApps(run) {
  await home(run)
  await photos(run)
  await run.page.request.post(`${run.address}kolt_rest/test/manyApps`, { data: {} })
  await openPage(run, '/pages/enterprise/application-center-native/index')
}

export const rows = [
  {
    name: 'core: compressed code until the first page is rendered',
    unit: 'KB',
    aim: 100,
    runs: 1,
    measure: (run) => loadedUntil(run, '', '跳过'),
  },
  {
    name: 'core: setStore with 500 KB of lifeData',
    aim: 1,
    async measure({ page, address }) {
      await page.goto(address)
      await page.locator('.page').first().waitFor()
      return page.evaluate(async () => {
        const { $d } = window.bench
        // An entry takes about 200 characters as JSON, 180 of them the name, so 2,500 entries make
        // about 500 KB.
        $d.setStore('vIMContacts', Object.fromEntries(Array.from({ length: 2500 }, (_, i) => [`c${i}`, { name: 'x'.repeat(180) }])))
        // Lets work that the large write has started finish before the clock starts.
        await new Promise((done) => setTimeout(done, 300))
        const start = performance.now()
        // The value differs each time, so no write repeats the one before. The result is the mean
        // time of a write in milliseconds.
        for (let i = 0; i < 200; i++) $d.setStore('vWCurrentEcId', `e${i}`)
        return (performance.now() - start) / 200
      })
    },
  },
  {
    name: 'core: the cost of a call of $d.api without the network',
    aim: 1,
    async measure({ page, address }) {
      await page.goto(address)
      await page.locator('.page').first().waitFor()
      return page.evaluate(async () => {
        const { $d } = window.bench
        // Not clones of one response: each of them is read more slowly than the one before.
        window.fetch = async () => new Response('{"code":0,"msg":"","data":1}')
        const calls = Array.from({ length: 300 })
        const start = performance.now()
        // The calls overlap, so the result is the total time divided by 300, not how long one call
        // takes: 150 ms in all give 0.5.
        await Promise.all(calls.map(() => $d.api.bizs.getMenu({ a: 1 }, [], { noNeedShowLoading: true })))
        return (performance.now() - start) / calls.length
      })
    },
  },
  {
    name: 'start: compressed code until the first tab is usable',
    unit: 'KB',
    aim: 150,
    runs: 1,
    measure: (run) => loadedUntil(run, enter('/'), '量具上门校准'),
  },
  {
    name: 'start: the home page with its apps after the login response',
    aim: 1000,
    async measure(run) {
      await recordResponses(run.page, 'mobile_auth')
      await run.page.goto(run.address)
      // Playwright waits for each button before clicking it, so the names must stay in the order
      // in which the screens show them.
      for (const name of ['跳过', '企业', '立即登录']) await run.top().getByRole('button', { name, exact: true }).first().click()
      await run.top().getByLabel('手机号').fill('13800000001')
      await run.top().getByLabel('密码', { exact: true }).fill('qilan123')
      await run.top().getByRole('checkbox').click()
      await run.top().getByRole('button', { name: '登录', exact: true }).click()
      // `:not(.covered)` keeps icons on a page underneath from ending the measurement.
      return timeSinceResponse(run.page, '.page:not(.covered) main li .icon')
    },
  },
  {
    name: 'start: the record list renders its first rows after the response',
    aim: 300,
    async measure(run) {
      await recordResponses(run.page, 'getFormDataList')
      await home(run)
      await openPage(run, '/pages/enterprise/form-list/index', {
        bizId: 'crm',
        pageId: 'visit-page',
        menuId: 'visit-menu',
        functionId: 'visit-list',
      })
      return timeSinceResponse(run.page, '.page:not(.covered) article')
    },
  },
  ...[
    ['the index of 200 apps scrolls', '.side-index'],
    ['200 apps with 2,000 menus scroll', '.app-rows'],
  ].map(([what, list]) => ({
    name: `road: ${what}, longest frame`,
    aim: 32,
    measure: measureScroll(manyApps, 'text=客户管理', list),
  })),
  {
    name: 'home: the apps are rendered after the response',
    aim: 300,
    async measure(run) {
      await recordResponses(run.page, 'my_config_menus')
      await run.page.goto(run.address + enter())
      return timeSinceResponse(run.page, '.app-grid li')
    },
  },
  {
    name: 'home: 20 plates scroll, longest frame',
    aim: 32,
    measure: measureScroll(manyPlates, '.portal-schedule .task', '.page-scroll', 7000),
  },
  {
    name: 'home: the plates in view are rendered when scrolling ends',
    aim: 1000,
    async measure(run) {
      await manyPlates(run)
      await scroll(run.page, '.page:not(.covered) .page-scroll', 5000)
      return run.page.evaluate(async () => {
        // The clock starts after scrolling has ended, so only the remaining wait counts; it is
        // near 0 if no placeholder is in view.
        const start = performance.now()
        const isSeen = (element) => {
          const { top, bottom } = element.getBoundingClientRect()
          // Partly visible is enough: with a window 800 px high, a plate from 790 to 990 counts,
          // one that starts at 800 doesn't.
          return bottom > 0 && top < innerHeight
        }
        // Queries again in each frame, as rendered plates lose their placeholder and others may
        // move into view.
        while ([...document.querySelectorAll('.portal-waiting')].some(isSeen)) await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
    },
  },
]
