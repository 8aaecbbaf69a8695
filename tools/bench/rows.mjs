/*
 * Holds the table of speed measurements for the app and the helpers they are built from. A measure
 * gets a `run` with the page and the server's address, brings the app into a state with much data,
 * and answers one number in the unit of its row. Data is swollen by routes that rewrite answers or
 * by commands to the test server. Times are taken inside the page and passed between steps on
 * `window`, as with `answered`. Init scripts work only from the next load on, so they must be
 * added before the page is opened.
 */
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'

/** Packed size in KB of all scripts and styles that have arrived when the text is drawn. */
async function loadedUntil({ page, address, folder }, path, text) {
  await page.addInitScript((wanted) => {
    // Runs once per frame from before the app's own scripts until the text is found, so `drawn` is
    // set once. `innerText` leaves out text that is in the document but hidden.
    const look = () => {
      if (document.body?.innerText.includes(wanted)) window.drawn = performance.now()
      else requestAnimationFrame(look)
    }
    look()
  }, text)
  await page.goto(address + path)
  await page.waitForFunction(() => window.drawn)
  const files = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .flatMap(({ name, responseEnd }) => (responseEnd <= window.drawn ? new URL(name).pathname : [])),
  )
  // A file requested twice counts once, and the path without its query is what is found on disk.
  // The size comes from packing the files in `folder` here, so it doesn't depend on how the server
  // compresses.
  const code = [...new Set(files)].filter((file) => /\.(js|css)$/.test(file))
  return code.reduce((sum, file) => sum + gzipSync(readFileSync(folder + file)).length, 0) / 1024
}

const homePage = '/#/pages/bcenterbiz/index/index/index'
/**
 * The address is relative, for callers to put behind `address`. `URLSearchParams` escapes the `#`
 * of the path, which would otherwise cut off the query.
 */
const enter = (path = homePage) => `kolt_rest/test/enter?${new URLSearchParams({ name: '李敏', path })}`

/** From now on the page remembers when such a call was answered last, for `sinceAnswer`. */
const timeAnswers = (page, path) =>
  page.addInitScript((path) => {
    // Wraps `fetch` before the app can use it, so this must be called ahead of `home` or `goto`.
    // The moment is that of the response's headers, before its body is read. Each further matching
    // call overwrites it.
    const send = window.fetch
    window.fetch = async (...call) => {
      const answer = await send(...call)
      if (String(call[0]).includes(path)) window.answered = performance.now()
      return answer
    }
  }, path)

/** Time in ms from that answer until the next frame in which `selector` stands. */
const sinceAnswer = (page, selector) =>
  page.evaluate(async (selector) => {
    // Call this right after the step that causes the request: if the element already stands, the
    // time until this call is counted too. The selector must match nothing before the answer, and
    // without a matching answer the result is no number.
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame)
    return performance.now() - window.answered
  }, selector)

/** Opens the app as somebody who is logged in, on the home page. */
async function home({ page, address }) {
  await page.goto(address + enter())
  await page.getByText('全部应用').first().waitFor()
}

/** The home page with 20 plates of all kinds, as soon as everything near has been fetched and drawn. */
async function manyPlates(run) {
  await run.page.request.post(`${run.address}kolt_rest/test/manyPlates`, { data: {} })
  await home(run)
  // Waiting for a task of the schedule and then for a quiet network keeps the first fetches out of
  // the frames that are measured afterwards.
  await run.top().locator('.portal-schedule .task').first().waitFor()
  await run.page.waitForLoadState('networkidle')
}

const openPage = ({ page }, address, query = {}) =>
  page.evaluate(([address, query]) => window.bench.pages.open(address, query).then(() => {}), [address, query])

/** The times between the frames while the element scrolls down so many pixels, the shortest first. */
const scrollFrames = (page, selector, distance) =>
  page.evaluate(
    async ([selector, distance]) => {
      // A selector may match many elements, so the first in document order that can really scroll
      // is taken. If none overflows by more than 10 pixels, the measure fails here.
      const element = [...document.querySelectorAll(selector)].find((it) => it.scrollHeight > it.clientHeight + 10)
      const gaps = []
      let last = await new Promise(requestAnimationFrame)
      // Moves 60 pixels per frame, so a distance of 12,000 gives 200 gaps. With a negative
      // distance `scrollTop` runs from 0 downwards, as a scroller with reversed direction needs
      // it.
      for (let way = 0; way < Math.abs(distance); way += 60) {
        element.scrollTop = way * Math.sign(distance)
        const now = await new Promise(requestAnimationFrame)
        gaps.push(now - last)
        last = now
      }
      return gaps.sort((a, b) => a - b)
    },
    [selector, distance],
  )

/** The longest time between two frames while the element scrolls. */
const scroll = async (...where) => (await scrollFrames(...where)).at(-1)

/** Time in ms from a tap until the next frame in which `selector` stands. */
const tapUntil = (page, tapped, selector) =>
  page.evaluate(
    async ([tapped, selector]) => {
      const start = performance.now()
      document.querySelector(tapped).click()
      // An element that is in the document but not displayed has no rectangles, so it doesn't
      // count as open. The extra frame after the loop takes in the layout and painting of the
      // frame in which it was found.
      while (!document.querySelector(selector)?.getClientRects().length) await new Promise(requestAnimationFrame)
      await new Promise(requestAnimationFrame)
      return performance.now() - start
    },
    [tapped, selector],
  )

/** Swells the pages of records to take over until there are so many; the sandbox has some thirty goods. */
const manyQuotes = (page, total) =>
  page.route('**/excuter*', async (route) => {
    // Only the query for quotes is changed; other calls to the same address go through untouched.
    const query = new URLSearchParams(route.request().postData() ?? '')
    if (query.get('acture') !== 'manualQuote') return route.continue()
    const num = Number(query.get('pageNum'))
    // Page numbers start at 1 and go round the three pages the server can fill: 4 becomes 1, 5
    // becomes 2, 7 becomes 1. The wanted number is appended to each id further down, so that
    // repeated records stay distinct.
    query.set('pageNum', ((num - 1) % 3) + 1)
    const response = await route.fetch({ postData: query.toString() })
    const json = await response.json()
    for (const { id } of json.data.aaData) id.sv += `-${num}`
    json.data.iTotalDisplayRecords = total
    return route.fulfill({ response, json })
  })

const openKit = async ({ page, address }, name) => {
  await page.goto(`${address}#kit/${name}`)
  // The kit's page defines `window.speed` itself, so its presence tells that the measurements can
  // be called.
  await page.waitForFunction('window.speed')
}

/** Swells a list of the market: its pages come again and again under other ids. */
const manyOffers = (page, path, total) =>
  page.route(`**${path}*`, async (route) => {
    const query = route.request().postDataJSON()
    // The server is asked for its first page without a city, whatever the app wanted, so that
    // there are records to copy. Row 7 of page 3 then gets the id `3-7`. With no records at all,
    // the copies would consist of an id alone.
    const response = await route.fetch({ postData: JSON.stringify({ ...query, cityCode: '', pageNum: 1 }) })
    const { data, ...answer } = await response.json()
    const records = Array.from({ length: 20 }, (_, i) => ({ ...data.records[i % data.records.length], id: `${query.pageNum}-${i}` }))
    return route.fulfill({ response, json: { ...answer, data: { records, total } } })
  })

/** Scrolls on until so many rows are listed. */
const loadRows = (page, count) =>
  page.evaluate(async (count) => {
    const page = document.querySelector('.page:not(.covered) .page-scroll')
    // Going to the end in each frame makes the list fetch its next page. The loop has no other way
    // out, so the list must be able to reach this count.
    while (page.querySelectorAll('.rows li').length < count) {
      page.scrollTop = page.scrollHeight
      await new Promise(requestAnimationFrame)
    }
  }, count)

/** The services of the market, 500 in all. */
async function manyServices(run) {
  await manyOffers(run.page, '/market/service/page', 500)
  await home(run)
  await run.page.evaluate(async () => {
    const line = await window.bench.pages.open('/pages/market/sub-market/index')
    // The page takes its category from this event and not from the address, so it is sent once
    // `open` has resolved.
    line.emit('transParam', { categoryName: '服务', type: { key: 'service' } })
  })
}

/** The affair lists with 999 to-dos. */
async function manyAffairs(run) {
  await run.page.route('**/affair/affairs/org*', async (route) => {
    const response = await route.fetch()
    const answer = await response.json()
    const rows = answer.data.aaData
    // Every request to this address gets all 999 rows at once, whatever page it asks for. The
    // server's few rows are repeated in turn under new ids.
    const aaData = Array.from({ length: 999 }, (_, i) => ({ ...rows[i % rows.length], id: `affair${i}` }))
    await route.fulfill({ response, json: { ...answer, data: { aaData, iTotalDisplayRecords: 999 } } })
  })
  // The counters are answered without the server, so that they agree with the swollen lists.
  await run.page.route('**/aggregation/message/num*', (route) =>
    route.fulfill({ json: { code: 0, data: { todo: 999, done: 999, issued: 999, drafts: 0 } } }),
  )
  await home(run)
  await openPage(run, '/pages/enterprise/affair/index')
  await run.top().locator('article').first().waitFor()
}

/** The inbox with 5,000 mails. */
async function manyMails(run) {
  await run.page.route('**/manage/action/page*', async (route) => {
    const url = new URL(route.request().url())
    const num = url.searchParams.get('pageNum')
    // The server is asked for its first page each time, and the number the app wanted is added to
    // the ids: mail 12 on page 3 becomes `12-3`. The total of 5,000 makes the list go on fetching.
    url.searchParams.set('pageNum', '1')
    const response = await route.fetch({ url: url.href })
    const json = await response.json()
    const list = json.data.currentMailFolderMessageList
    for (const mail of list.aaData) mail.id += `-${num}`
    list.iTotalRecords = 5000
    return route.fulfill({ response, json })
  })
  await timeAnswers(run.page, 'manage/action/page')
  await home(run)
  await openPage(run, '/pages/mail/mail/index')
  await run.top().getByText('收件箱').click()
}

/** The address book with 5,000 people. */
async function manyContacts(run) {
  const contact = (_, i) => ({ mailAddressBookId: `c${i}`, note: `周建国${i}`, account: `zhou${i}@chenghu.test` })
  const data = { mailAddressBookGroupList: [], currentMailAddressBookList: { aaData: Array.from({ length: 5000 }, contact) } }
  // This answer never comes from the server, and it holds all 5,000 people at once.
  await run.page.route('**/mail/address/book/page*', (route) => route.fulfill({ json: { code: 0, msg: '', data } }))
  await timeAnswers(run.page, 'mail/address/book/page')
  await home(run)
  await openPage(run, '/pages/mail/account/index')
}

/** The company directory with 5,000 people. */
async function manyColleagues(run) {
  const person = (letter) => (_, i) => ({ name: `${letter}建国${i}`, phone: `${letter}${i}`, companyNames: ['苏州澄湖精密机械有限公司'] })
  // 22 letters with 228 people each make 5,016. The same groups serve as the people of the one
  // organisation and as those of the whole company.
  const persons = Object.fromEntries([...'ABCDEFGHJKLMNPQRSTWXYZ'].map((it) => [it, Array.from({ length: 228 }, person(it))]))
  const data = { md5: 'many', change: true, orgs: [{ name: '澄湖精密', deps: [], persons }], persons }
  await run.page.route('**/im/contacts*', (route) => route.fulfill({ json: { code: 0, msg: '', data } }))
  await timeAnswers(run.page, 'im/contacts')
  await home(run)
  await openPage(run, '/pages/im/components/addressList/index')
}

/** The tab of the app's own chat, with a conversation of 10,000 messages in it. */
async function manyMessages(run) {
  // The edition has to be set before the app's scripts run, hence an init script ahead of `home`.
  await run.page.addInitScript(() => (window.edition = { KOLT_IM: true, NO_IM: false }))
  await run.page.request.post(`${run.address}kolt_rest/test/longChat`, { data: {} })
  await home(run)
  await run.top().getByText('互动').click()
  await run.top().getByRole('button', { name: /^周岚/ }).waitFor()
  // The code of the next page arrives meanwhile, as nobody taps sooner.
  await run.page.waitForLoadState('networkidle')
}

/** What one thing of the kit's speed page takes, in ms, or as a multiple of another. */
/** A product of 200 variants, each with prices by quantity. */
async function manyVariants(run) {
  await home(run)
  await openPage(run, '/pages/market/product-detail/index', { id: 'mg8' })
  // The text confirms that all 200 variants have arrived; the quiet network afterwards keeps late
  // fetches out of the measurement.
  await run.top().getByText('共200种规格可选').waitFor()
  await run.page.waitForLoadState('networkidle')
}

const speed = (name, against) => async (run) => {
  await openKit(run, 'speed')
  const time = (it) => run.page.evaluate((it) => window.speed(it), it)
  // With `against`, the result is a ratio that hardly depends on the machine: 90 ms against 50 ms
  // gives 1.8. Without it the time is divided by 1 and stays in ms.
  return (await time(name)) / (against ? await time(against) : 1)
}

const formSpeed = (name) => async (run) => {
  await openKit(run, 'speed-form')
  return run.page.evaluate((it) => window.speed(it), name)
}

const reportSpeed = (name) => async (run) => {
  await openKit(run, 'report-data')
  return run.page.evaluate((it) => window.speed(it), name)
}

/** The frames while the 10,000 rows of a report scroll. */
async function reportFrames(run) {
  // The time answered here is dropped; the call is needed because it fills the table that is
  // scrolled next.
  await reportSpeed('first')(run)
  return scrollFrames(run.page, '.kolt-table', 20_000)
}

/** Mean time of a frame of the map with 500 markers. */
const mapSpeed = (what) => async (run) => {
  await openKit(run, 'speed-map')
  // The index starts at 0, so 499 is the last of 500 markers. `attached` is enough, as a marker
  // may lie where it can't be seen.
  await run.page.locator('.kolt-map-marker').nth(499).waitFor({ state: 'attached' })
  return run.page.evaluate((it) => window.speed(it), what)
}

/** Zooms into a chart with two fingers and pushes it aside with one; answers the longest time between two frames. */
async function moveChart() {
  // The function is carried into the browser as text, so it may use only its own variables and
  // what the page offers, none of the helpers above.
  const chart = document.querySelector('.flow-chart')
  const { left, top, width, height } = chart.getBoundingClientRect()
  const touch = (type, pointerId, x, y) =>
    chart.dispatchEvent(new PointerEvent(type, { pointerId, clientX: left + x, clientY: top + y, bubbles: true, pointerType: 'touch' }))
  // Fingers that are only played can't be captured.
  chart.setPointerCapture = () => {}
  const gaps = []
  let last = await new Promise(requestAnimationFrame)
  const frame = async () => {
    const now = await new Promise(requestAnimationFrame)
    gaps.push(now - last)
    last = now
  }
  for (let round = 0; round < 3; round++) {
    // In each round two fingers start 20 pixels apart and end at 2 × (10 + 29 × 4) = 252, a spread
    // of 12.6 times. Both move before a frame is awaited, so each gap holds one complete step of
    // the gesture.
    touch('pointerdown', 1, width / 2 - 10, height / 2)
    touch('pointerdown', 2, width / 2 + 10, height / 2)
    for (let step = 0; step < 30; step++) {
      touch('pointermove', 1, width / 2 - 10 - step * 4, height / 2)
      touch('pointermove', 2, width / 2 + 10 + step * 4, height / 2)
      await frame()
    }
    touch('pointerup', 1, 0, 0)
    touch('pointerup', 2, width, 0)
  }
  touch('pointerdown', 1, width, height / 2)
  for (let step = 0; step < 60; step++) {
    // The finger travels 59 × 12 = 708 pixels to the left. It may leave the chart, but the events
    // are sent to the chart directly and still reach it.
    touch('pointermove', 1, width - step * 12, height / 2)
    await frame()
  }
  touch('pointerup', 1, 0, 0)
  return Math.max(...gaps)
}

/**
 * Each measure opens the app or a kit page itself, so no row builds on the page another has left.
 * `aim` is missing where a row states no goal, and `runs` where it asks for no particular number
 * of repetitions.
 */
export const rows = [
  {
    name: 'ground: packed code until the first page stands',
    unit: 'KB',
    aim: 100,
    runs: 1,
    measure: (run) => loadedUntil(run, '', '跳过'),
  },
  {
    name: 'ground: setStore with 500 KB of lifeData',
    unit: 'ms',
    aim: 1,
    async measure({ page, address }) {
      await page.goto(address)
      await page.locator('.page').first().waitFor()
      return page.evaluate(async () => {
        const { $d } = window.bench
        // 2,500 names of 180 letters are 450,000 characters, with keys and quotes about 500 KB.
        // The pause lets the work caused by this large write end, so that the 200 small writes
        // show what each costs beside so much stored data.
        $d.setStore('vIMContacts', Object.fromEntries(Array.from({ length: 2500 }, (_, i) => [`c${i}`, { name: 'x'.repeat(180) }])))
        await new Promise((done) => setTimeout(done, 300))
        const start = performance.now()
        for (let i = 0; i < 200; i++) $d.setStore('vWCurrentEcId', `e${i}`)
        return (performance.now() - start) / 200
      })
    },
  },
  {
    name: 'ground: what a call of $d.api costs by itself',
    unit: 'ms',
    aim: 1,
    async measure({ page, address }) {
      await page.goto(address)
      await page.locator('.page').first().waitFor()
      return page.evaluate(async () => {
        const { $d } = window.bench
        // The body of a response can be read only once, so each call gets a clone. Replacing
        // `fetch` after the page has loaded takes network and server out of the time.
        const answer = new Response('{"code":0,"msg":"","data":1}')
        window.fetch = async () => answer.clone()
        const calls = Array.from({ length: 300 })
        const start = performance.now()
        // All 300 calls start together, and the total is divided by their number. The result is
        // therefore the share of one call, not how long a single one takes to return.
        await Promise.all(calls.map(() => $d.api.bizs.getMenu({ a: 1 }, [], { noNeedShowLoading: true })))
        return (performance.now() - start) / calls.length
      })
    },
  },
  {
    name: 'kit: 150 form rows fill the screen, against 150 bare labels with inputs',
    unit: 'x',
    aim: 2,
    measure: speed('firstRows', 'bare'),
  },
  {
    name: 'kit: the last of 150 form rows stands, against 150 bare ones',
    unit: 'x',
    measure: speed('rows', 'bare'),
  },
  {
    name: 'kit: the basic table with 10,000 rows changes its page',
    unit: 'ms',
    aim: 150,
    measure: speed('tablePage'),
  },
  {
    name: 'kit: the basic table with 10,000 rows ticks a row',
    unit: 'ms',
    aim: 50,
    measure: speed('tableTick'),
  },
  {
    name: 'kit: 500 cards scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await openKit(run, 'speed')
      // Puts the cards on the page; the time it answers isn't used.
      await run.page.evaluate(() => window.speed('cards'))
      return scroll(run.page, '.page-scroll, .kolt-paging-scroll, .kolt-paging *', 12_000)
    },
  },
  {
    name: 'kit: a popup is open after the tap',
    unit: 'ms',
    aim: 100,
    async measure(run) {
      await openKit(run, 'speed')
      return tapUntil(run.page, '#open-popup', '#popup-text')
    },
  },
  {
    name: 'form: 150 required text fields fill the screen, against 150 bare ones',
    unit: 'x',
    aim: 2,
    measure: speed('firstScreen', 'bare'),
  },
  {
    name: 'form: the last of 150 required text fields stands, against 150 bare ones',
    unit: 'x',
    measure: speed('form', 'bare'),
  },
  {
    name: 'form: a key among 150 text fields, until it is laid out',
    unit: 'ms',
    aim: 8,
    measure: speed('key'),
  },
  {
    name: 'form: 100 fields with 100 rows of 15 cells are put together for sending',
    unit: 'ms',
    aim: 50,
    measure: formSpeed('send'),
  },
  {
    name: 'form: an answer that changes 500 rows shows',
    unit: 'ms',
    aim: 200,
    measure: formSpeed('answer'),
  },
  {
    name: 'report: the first screen of 10,000 rows with 12 columns after the data',
    unit: 'ms',
    aim: 300,
    measure: reportSpeed('first'),
  },
  {
    name: 'report: 60 groups with 10,000 rows unfold',
    unit: 'ms',
    aim: 150,
    measure: reportSpeed('fold'),
  },
  {
    name: 'report: 10,000 rows are filtered',
    unit: 'ms',
    aim: 150,
    measure: reportSpeed('filter'),
  },
  {
    name: 'report: sorted rows take the place of 10,000 others',
    unit: 'ms',
    aim: 150,
    measure: reportSpeed('sort'),
  },
  {
    name: 'report: the totals of 12 columns over 10,000 rows',
    unit: 'ms',
    aim: 20,
    measure: reportSpeed('totals'),
  },
  {
    name: 'report: 50 new rows stand under 9,950 others',
    unit: 'ms',
    aim: 100,
    measure: reportSpeed('more'),
  },
  {
    name: 'report: 60 groups are opened at once, six calls at a time of 50 ms each',
    unit: 'ms',
    aim: 2000,
    measure: reportSpeed('open'),
  },
  {
    name: 'report: 10,000 rows scroll, median frame',
    unit: 'ms',
    aim: 17,
    measure: async (run) => (await reportFrames(run)).at(160),
  },
  {
    name: 'report: 10,000 rows scroll, longest frame',
    unit: 'ms',
    aim: 50,
    measure: async (run) => (await reportFrames(run)).at(-1),
  },
  {
    name: 'map: a frame while a finger moves 500 markers',
    unit: 'ms',
    aim: 20,
    measure: mapSpeed('drag'),
  },
  {
    name: 'map: a frame in which each of 500 markers drives on',
    unit: 'ms',
    measure: mapSpeed('drive'),
  },
  {
    name: 'market: 500 cards scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyServices(run)
      // All 500 cards are listed before the page returns to the top, so the frames show the cost
      // of drawing and not that of fetching.
      await loadRows(run.page, 500)
      await run.page.evaluate(() => (document.querySelector('.page:not(.covered) .page-scroll').scrollTop = 0))
      await run.page.waitForTimeout(500)
      return scroll(run.page, '.page:not(.covered) .page-scroll', 12_000)
    },
  },
  {
    name: 'market: what pages 6 to 25 of a list add to the memory',
    unit: 'MB',
    aim: 2,
    runs: 3,
    async measure(run) {
      await manyServices(run)
      const cdp = await run.page.context().newCDPSession(run.page)
      const used = async () => {
        await run.page.waitForTimeout(500)
        // Garbage is collected before each reading, so that only what the lists keep hold of
        // counts. The result is in units of 2 ** 20 bytes.
        await cdp.send('HeapProfiler.collectGarbage')
        return (await cdp.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
      }
      // With 20 rows per page, 100 rows are pages 1 to 5 and 500 rows end with page 25. The
      // difference is what the pages between them add.
      await loadRows(run.page, 100)
      const before = await used()
      await loadRows(run.page, 500)
      return (await used()) - before
    },
  },
  {
    name: 'market: back on a tab with 200 articles, at the old place',
    unit: 'ms',
    aim: 100,
    async measure(run) {
      await manyOffers(run.page, '/market/resource/page', 200)
      await home(run)
      await run.page.evaluate(() => {
        // The store gets the article type before the page is opened, so that the page finds a tab
        // for `policy`.
        window.bench.$d.setStore('vmMarketResourceType', [{ name: '政策', showName: '政策', type: 'policy' }])
        return window.bench.pages.open('/pages/market/information/index', { type: 'policy' }).then(() => {})
      })
      await loadRows(run.page, 200)
      await run.top().getByRole('tab', { name: '企业案例' }).click()
      // The other tab must have drawn its own content before the clock starts, or the tap back
      // would meet a page that is still changing.
      await run.top().getByText('案例类目').first().waitFor()
      return run.page.evaluate(async () => {
        const page = document.querySelector('.page:not(.covered)')
        const start = performance.now()
        page.querySelector('[role=tab]').click()
        while (page.querySelectorAll('.rows li').length < 200) await new Promise(requestAnimationFrame)
        await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
    },
  },
  {
    name: 'form: 500 quote cards scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyQuotes(run.page, 500)
      await home(run)
      await openPage(run, '/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
      await run.page.getByText('关闭').click()
      const cards = '.quote-main > .quote-mode-one-multi'
      await run.page.locator(`${cards} .tile`).first().scrollIntoViewIfNeeded()
      await run.page.evaluate(async (selector) => {
        const list = document.querySelector(selector)
        // Scrolls the list of quotes itself, not the page, until all 500 have been fetched; the
        // measured scrolling starts only when the network is quiet.
        while (list.querySelectorAll('.tile').length < 500) {
          list.scrollTop = list.scrollHeight
          await new Promise(requestAnimationFrame)
        }
      }, cards)
      await run.page.waitForLoadState('networkidle')
      return scroll(run.page, cards, 12_000)
    },
  },
  {
    name: 'road: packed code until the first tab is usable',
    unit: 'KB',
    aim: 150,
    runs: 1,
    measure: (run) => loadedUntil(run, enter('/'), '量具上门校准'),
  },
  {
    name: 'road: the home page with its apps after the answer to the login',
    unit: 'ms',
    aim: 1000,
    async measure(run) {
      // This row goes through the real login and not through `enter`, since the answer to the
      // login is where its time begins.
      await timeAnswers(run.page, 'mobile_auth')
      await run.page.goto(run.address)
      for (const name of ['跳过', '企业', '立即登录']) await run.top().getByRole('button', { name, exact: true }).first().click()
      await run.top().getByLabel('手机号').fill('13800000001')
      await run.top().getByLabel('密码', { exact: true }).fill('qilan123')
      await run.top().getByRole('checkbox').click()
      await run.top().getByRole('button', { name: '登录', exact: true }).click()
      return sinceAnswer(run.page, '.page:not(.covered) main li .icon')
    },
  },
  {
    name: 'road: the record list draws its first rows after their answer',
    unit: 'ms',
    aim: 300,
    async measure(run) {
      await timeAnswers(run.page, 'getFormDataList')
      await home(run)
      await openPage(run, '/pages/enterprise/form-list/index', {
        bizId: 'crm',
        pageId: 'visit-page',
        menuId: 'visit-menu',
        functionId: 'visit-list',
      })
      return sinceAnswer(run.page, '.page:not(.covered) article')
    },
  },
  {
    name: 'road: 200 apps with 2,000 menus scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await home(run)
      await run.page.request.post(`${run.address}kolt_rest/test/manyApps`, { data: {} })
      await openPage(run, '/pages/enterprise/application-center-native/index')
      await run.top().getByText('客户管理').first().waitFor()
      // Any element of the open page may be the one that scrolls; `scrollFrames` takes the first
      // that overflows.
      return scroll(run.page, '.page:not(.covered) *', 12_000)
    },
  },
  {
    name: 'affairs: 999 rows scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyAffairs(run)
      return scroll(run.page, '.page:not(.covered) .kolt-paging', 12_000)
    },
  },
  {
    name: 'affairs: a tab with 999 rows shows again after the tap',
    unit: 'ms',
    aim: 100,
    async measure(run) {
      await manyAffairs(run)
      // The fourth tab is empty, and its text shows that the switch is complete. Then the first
      // tab is tapped, and lists marked `away` don't count as shown.
      await run.top().getByRole('tab').nth(3).click()
      await run.top().getByText('暂无数据').waitFor()
      return tapUntil(run.page, '.page:not(.covered) [role=tab]', '.page:not(.covered) .kolt-paging:not(.away) article')
    },
  },
  ...[50, 200].map((steps) => ({
    name: `affairs: a flow of ${steps} steps is marked and drawn`,
    unit: 'ms',
    aim: steps === 50 ? 150 : 300,
    async measure(run) {
      await openKit(run, 'flow-chart')
      // The number is handed over as an argument because the function in the browser can't see
      // `steps` from here. `speed` is called with its name as text.
      return run.page.evaluate((steps) => window.speed(String(steps)), steps)
    },
  })),
  {
    name: 'affairs: a flow of 200 steps is moved and zoomed, longest frame',
    unit: 'ms',
    aim: 50,
    async measure(run) {
      await openKit(run, 'flow-chart')
      // Draws the flow of 200 steps first, so that its drawing isn't part of the frames in
      // `moveChart`.
      await run.page.evaluate(() => window.speed('200'))
      return run.page.evaluate(moveChart)
    },
  },
  {
    name: 'affairs: 999 people who handled a node show after their answer',
    unit: 'ms',
    aim: 500,
    async measure(run) {
      const person = { assigneeName: '王强', assigneeNamePost: '主管', completeTime: '2026-12-24 10:02', opinion: '同意，请尽快安排' }
      await run.page.route('**/def_bench/**', (route) =>
        route.fulfill({ json: { code: 0, msg: '', data: { aaData: Array.from({ length: 999 }, () => person) } } }),
      )
      await timeAnswers(run.page, 'def_bench')
      await home(run)
      await run.page.evaluate(async () => {
        // Opening alone doesn't tell the page which node to show; the event does, so the measured
        // request can only follow it.
        const line = await window.bench.pages.open('/pages/enterprise/affair/node-detail')
        const nodeDetail = { id: 'n', data: { nodeDesc: '审批', nodeType: '2', state: 2 } }
        line.emit('acceptDataFromOpenerPage', { bizId: 'crm', formId: 'visit', bpmDefId: 'bench', instanceId: 'i', nodeDetail })
      })
      return sinceAnswer(run.page, '.page:not(.covered) td')
    },
  },
  {
    name: 'affair: readable after its last answer',
    unit: 'ms',
    aim: 300,
    async measure(run) {
      // The path matches every call to the server, so `answered` moves on with each response and
      // the time counts from the latest one before the form stands. Sections hidden by an inline
      // style are passed over in the selector below.
      await timeAnswers(run.page, '/kolt_rest/')
      await home(run)
      await openPage(run, '/pages/enterprise/affair/index')
      await run.top().getByRole('article').filter({ hasText: '请假申请' }).first().getByRole('button').first().click()
      return sinceAnswer(run.page, '.affair-page .sections:not([style*="none"]) .b-form')
    },
  },
  {
    name: 'mail: the first of 5,000 mails stand after their answer',
    unit: 'ms',
    aim: 500,
    async measure(run) {
      await manyMails(run)
      return sinceAnswer(run.page, '.page:not(.covered) .mail')
    },
  },
  {
    name: 'mail: 5,000 mails scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyMails(run)
      await run.top().locator('.mail').first().waitFor()
      // Unlike the market's cards, the mails aren't loaded beforehand, so a page that arrives on
      // the way counts in the frames.
      return scroll(run.page, '.page:not(.covered) .kolt-paging', 12_000)
    },
  },
  {
    name: 'mail: an address book of 5,000 people stands after its answer',
    unit: 'ms',
    aim: 500,
    async measure(run) {
      await manyContacts(run)
      return sinceAnswer(run.page, '.page:not(.covered) .contact')
    },
  },
  {
    name: 'mail: an address book of 5,000 people scrolls, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyContacts(run)
      await run.top().locator('.contact').first().waitFor()
      // The whole address book came in one answer, so no further fetching of people disturbs the
      // scrolling.
      return scroll(run.page, '.page:not(.covered) .contact-list', 12_000)
    },
  },
  {
    name: 'chat: a company of 5,000 people is open after the answer',
    unit: 'ms',
    aim: 500,
    async measure(run) {
      await manyColleagues(run)
      return sinceAnswer(run.page, '.person')
    },
  },
  {
    name: 'chat: a company of 5,000 people scrolls, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyColleagues(run)
      await run.top().locator('.person').first().waitFor()
      return scroll(run.page, '.peo-list .scroller', 12_000)
    },
  },
  {
    name: 'market: the first cards of a known city stand after the start of its tab',
    unit: 'ms',
    aim: 1000,
    async measure(run) {
      await home(run)
      // The home page gets time to finish its own work, which would otherwise fall into the start
      // of the tab.
      await run.page.waitForTimeout(2000)
      await run.page.evaluate(() => window.bench.useStore().setStore('vmCity', { code: '320500', name: '苏州市' }))
      return run.page.evaluate(async () => {
        const start = performance.now()
        // The result of the switch isn't awaited, because the loop looks for the first card in
        // every frame from the tap on.
        void window.bench.pages.switchTab('/pages/market/index/index')
        while (!document.querySelector('.market-card')) await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
    },
  },
  {
    name: 'chat: a conversation of 10,000 messages opens',
    unit: 'ms',
    aim: 500,
    async measure(run) {
      await manyMessages(run)
      // `tapUntil` takes the first conversation in the document, so the long one has to stand at
      // the top of the list.
      return tapUntil(run.page, '.conversation', '.im-chat .bubble')
    },
  },
  {
    name: 'chat: 10,000 messages scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyMessages(run)
      await run.top().locator('.conversation').first().click()
      await run.top().locator('.bubble').first().waitFor()
      // The distance is negative because this scroller has 0 at its lower end and counts below
      // zero towards older messages; it runs from 0 to -11,940.
      return scroll(run.page, '.im-chat .scroller', -12_000)
    },
  },
  {
    name: 'home: the apps stand after their answer',
    unit: 'ms',
    aim: 300,
    async measure(run) {
      await timeAnswers(run.page, 'my_config_menus')
      // `home` isn't used here: it waits for a text of the page, and the time until it returned
      // would be added to the result.
      await run.page.goto(run.address + enter())
      return sinceAnswer(run.page, '.app-grid li')
    },
  },
  {
    name: 'home: 20 plates scroll, longest frame',
    unit: 'ms',
    aim: 32,
    async measure(run) {
      await manyPlates(run)
      return scroll(run.page, '.page:not(.covered) .page-scroll', 7000)
    },
  },
  {
    name: 'home: the plates in view are drawn when the scrolling ends',
    unit: 'ms',
    aim: 1000,
    async measure(run) {
      await manyPlates(run)
      await scroll(run.page, '.page:not(.covered) .page-scroll', 5000)
      return run.page.evaluate(async () => {
        const start = performance.now()
        const isSeen = (element) => {
          const { top, bottom } = element.getBoundingClientRect()
          // A plate that is partly in view counts. In a window 800 pixels high, one that begins at
          // 790 is waited for and one at 800 isn't. Hidden elements have a rectangle of zeros and
          // are left out by `bottom > 0`.
          return bottom > 0 && top < innerHeight
        }
        while ([...document.querySelectorAll('.portal-waiting')].some(isSeen)) await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
    },
  },
  {
    name: 'reservation: the first goods can be chosen after the login check',
    unit: 'ms',
    aim: 1000,
    async measure({ page, address }) {
      await timeAnswers(page, '/authinfo')
      await page.goto(`${address}kolt_rest/test/reservations`)
      return sinceAnswer(page, '.shop li')
    },
  },
  {
    name: 'mall: the first four goods stand after their answer',
    unit: 'ms',
    aim: 300,
    async measure({ page, address }) {
      await page.addInitScript(() => {
        const wait = window.setTimeout
        // For this page a timer of exactly 1,000 ms stands in for the server, so the moment it
        // fires is taken as the answer, just before its own function runs. The timer's id is
        // passed back, so that it can still be cancelled.
        window.setTimeout = (run, ms, ...rest) =>
          wait(() => {
            if (ms === 1000) window.answered = performance.now()
            run(...rest)
          }, ms)
      })
      await page.goto(`${address}#/pages/internal-mall/index/index`)
      // The selector asks for a second item in the second column, which in two evenly filled
      // columns is the fourth.
      return sinceAnswer(page, '.d-waterfalls-flow > div + div > div + div')
    },
  },
  {
    name: 'market: the picker of 200 variants is open after the tap',
    unit: 'ms',
    aim: 200,
    async measure(run) {
      await manyVariants(run)
      return tapUntil(run.page, '.shopping-car-tools .d-button', '.sku-item')
    },
  },
  {
    name: 'market: one more of a variant among 200, until it is laid out',
    unit: 'ms',
    aim: 20,
    async measure(run) {
      await manyVariants(run)
      // The picker is opened outside the measured time, and its button is looked up once, so it
      // must stay in the document during all nine taps.
      await tapUntil(run.page, '.shopping-car-tools .d-button', '.sku-item')
      return run.page.evaluate(async () => {
        const more = document.querySelector('.sku-item [aria-label="增加"]')
        const tap = async () => {
          const start = performance.now()
          more.click()
          // Pending updates are applied in the microtask queue, and the rectangle then forces the
          // layout, so the time ends with the finished list and not at the next frame.
          await Promise.resolve()
          document.querySelector('.sku-list').getBoundingClientRect()
          return performance.now() - start
        }
        const times = []
        for (let i = 0; i < 9; i++) {
          times.push(await tap())
          await new Promise((done) => setTimeout(done, 100))
        }
        // After sorting, index 4 of nine is the middle value, so a single slow tap doesn't change
        // the result.
        return times.sort((a, b) => a - b)[4]
      })
    },
  },
]

export { enter, home, scroll }
