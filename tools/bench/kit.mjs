/*
 * Times the building blocks of the app, such as forms, tables, reports, popups and the map, mostly
 * on the kit's own pages. Such a page offers `window.speed`, which runs the named task and returns
 * its figure; `openKit` waits until it exists. Some rows divide two of these times, so that the
 * result depends less on the speed of the machine. Rows about scrolling and taps drive the page
 * from outside, and the quote cards run in the real app with an extended list.
 */
import { home, kitSpeed, openKit, openPage, scroll, scrollFrames, tapUntil } from './driving.mjs'

/** The time of one task on the kit's speed page in ms, or as a multiple of another one. */
const speed = (name, against) => async (run) => {
  await openKit(run, 'speed')
  // Both tasks run one after the other on the same loaded page. A task of 30 ms against a bare one
  // of 15 ms gives 2, shown with the unit "x"; without `against`, the divisor is 1 and the time
  // stays in ms.
  const time = (it) => run.page.evaluate((it) => window.speed(it), it)
  return (await time(name)) / (against ? await time(against) : 1)
}

/**
 * Bound to its kit page here, each of these takes the name of a task and gives a measure that
 * opens the page anew.
 */
const formSpeed = kitSpeed('speed-form')
const reportSpeed = kitSpeed('report-data')
const tradingSpeed = kitSpeed('t-table')

/** Extends the list of records to quote to `total`; the sandbox has some thirty goods. */
const manyQuotes = (page, total) =>
  page.route('**/excuter*', async (route) => {
    const query = new URLSearchParams(route.request().postData() ?? '')
    // Other actures go through the same address, so they have to pass unchanged.
    if (query.get('acture') !== 'manualQuote') return route.continue()
    const num = Number(query.get('pageNum'))
    // Maps the requested page onto the first three, which the sandbox can fill: 1, 2, 3 stay, 4
    // becomes 1 and 5 becomes 2.
    query.set('pageNum', ((num - 1) % 3) + 1)
    const response = await route.fetch({ postData: query.toString() })
    const json = await response.json()
    // Page 4 brings the records of page 1 again. The requested number in the id, "-4" instead of
    // "-1", keeps them distinct.
    for (const { id } of json.data.aaData) id.sv += `-${num}`
    // The raised total tells the list that more pages follow; with the real one it could stop
    // after the sandbox's goods.
    json.data.iTotalDisplayRecords = total
    return route.fulfill({ response, json })
  })

/** The frames while the 10,000 rows of a report scroll. */
async function reportFrames(run) {
  await reportSpeed('first')(run)
  // 20,000 pixels in steps of 60 give 334 times in ascending order. The rows below read index 160,
  // close to the middle, and the last one, the longest.
  return scrollFrames(run.page, '.kolt-table', 20_000)
}

/** Mean time of a frame of the map with 500 markers. */
const mapSpeed = (what) => async (run) => {
  await openKit(run, 'speed-map')
  // `nth` counts from 0, so this is the 500th marker. It only needs to be attached, as a marker
  // outside the visible part of the map would not have to count as visible.
  await run.page.locator('.kolt-map-marker').nth(499).waitFor({ state: 'attached' })
  return run.page.evaluate((it) => window.speed(it), what)
}

export const rows = [
  {
    name: 'kit: 150 form rows fill the screen, against 150 bare labels with inputs',
    unit: 'x',
    aim: 2,
    measure: speed('firstRows', 'bare'),
  },
  { name: 'kit: the last of 150 form rows is rendered, against 150 bare ones', unit: 'x', measure: speed('rows', 'bare') },
  { name: 'kit: the basic table with 10,000 rows changes its page', aim: 150, measure: speed('tablePage') },
  { name: 'kit: the basic table with 10,000 rows selects a row', aim: 50, measure: speed('tableTick') },
  { name: 'kit: 500 technologies with 5 materials each are rendered', aim: 400, measure: tradingSpeed('rows') },
  { name: 'kit: 500 technologies are selected', aim: 50, measure: tradingSpeed('tick') },
  {
    name: 'kit: 500 cards scroll, longest frame',
    aim: 32,
    async measure(run) {
      await openKit(run, 'speed')
      // Has the page render its cards first, so that the scrolling is measured without that work.
      await run.page.evaluate(() => window.speed('cards'))
      return scroll(run.page, '.page-scroll', 12_000)
    },
  },
  {
    name: 'kit: a popup is open after the tap',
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
    name: 'form: the last of 150 required text fields is rendered, against 150 bare ones',
    unit: 'x',
    aim: 3,
    measure: speed('form', 'bare'),
  },
  { name: 'form: a key press in one of 150 text fields, until the layout', aim: 8, measure: speed('key') },
  { name: 'form: 100 fields with 100 rows of 15 cells are collected for a submit', aim: 50, measure: formSpeed('send') },
  { name: 'form: a response that changes 500 rows is rendered', aim: 200, measure: formSpeed('answer') },
  {
    name: 'form: 500 quote cards scroll, longest frame',
    aim: 32,
    async measure(run) {
      // The route has to stand before the form is opened, as its first list request must already
      // be changed.
      await manyQuotes(run.page, 500)
      await home(run)
      await openPage(run, '/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
      await run.page.getByText('关闭').tap()
      const cards = '.quote-main > .tile-list'
      await run.page.locator(`${cards} .tile`).first().scrollIntoViewIfNeeded()
      await run.page.evaluate(async (selector) => {
        const list = document.querySelector(selector)
        // Jumps to the end in every frame, so that the list keeps loading, until 500 cards exist.
        // The total given to `manyQuotes` must not be lower, or this loop would not end.
        while (list.querySelectorAll('.tile').length < 500) {
          list.scrollTop = list.scrollHeight
          await new Promise(requestAnimationFrame)
        }
      }, cards)
      // Requests still running after the last card would add their work to the measured frames.
      await run.page.waitForLoadState('networkidle')
      return scroll(run.page, cards, 12_000)
    },
  },
  { name: 'report: the first screen of 10,000 rows with 12 columns after the data', aim: 300, measure: reportSpeed('first') },
  { name: 'report: 60 groups with 10,000 rows expand', aim: 150, measure: reportSpeed('fold') },
  { name: 'report: 10,000 rows are filtered', aim: 150, measure: reportSpeed('filter') },
  { name: 'report: 10,000 rows are replaced by sorted ones', aim: 150, measure: reportSpeed('sort') },
  { name: 'report: the totals of 12 columns over 10,000 rows', aim: 20, measure: reportSpeed('totals') },
  { name: 'report: 50 new rows are added to 9,950', aim: 100, measure: reportSpeed('more') },
  { name: 'report: 60 groups are expanded at once, six requests at a time of 50 ms each', aim: 2000, measure: reportSpeed('open') },
  { name: 'report: 10,000 rows scroll, median frame', aim: 17, measure: async (run) => (await reportFrames(run)).at(160) },
  { name: 'report: 10,000 rows scroll, longest frame', aim: 50, measure: async (run) => (await reportFrames(run)).at(-1) },
  { name: 'map: a frame while a finger moves 500 markers', aim: 20, measure: mapSpeed('drag') },
  { name: 'map: a frame in which 500 markers move', measure: mapSpeed('drive') },
]
