/*
 * Times the waste oil pages: the hall of drums, the search for a waste code, the ledger, the
 * signature and the price trend. Large lists are faked with routes, and rows about responses note
 * their arrival before the app loads. Where no helper fits, a row runs its own loop in the
 * browser, so that the clock and the document are read in the same place without the delay of a
 * remote call.
 */
import { measureRender, home, openPage, measureRowScroll, recordResponses } from './driving.mjs'

const api = '/v2/digital/mall/wasteoil'

/** The recycler's hall with 500 drums near by. */
async function manyDrums(run) {
  const { page } = run
  // Without the permission and a position, the app could not find out what is near by. Both belong
  // to the context and are set before the app loads.
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 31.3012, longitude: 120.6708 })
  await page.route(`**${api}/device/getDeviceList*`, async (route) => {
    const url = new URL(route.request().url())
    const num = url.searchParams.get('pageNum')
    // The sandbox is asked for its first page each time, as later ones could be empty.
    url.searchParams.set('pageNum', '1')
    const response = await route.fetch({ url: url.href })
    const { data, ...envelope } = await response.json()
    // Builds a full page of 20 from the records there are. The page number in the id, such as
    // "2-0", keeps repeated drums apart, and 500 drums make 25 pages.
    const records = Array.from({ length: 20 }, (_, i) => ({ ...data.records[i % data.records.length], id: `${num}-${i}` }))
    return route.fulfill({ response, json: { ...envelope, data: { records, total: 500 } } })
  })
  await home(run)
  await run.top().getByRole('button', { name: '全部应用' }).tap()
  await run.top().getByRole('navigation', { name: '应用' }).getByText('栖梭云集').tap()
  await run.top().locator('.tiles').getByRole('button', { name: '废油回收' }).last().tap()
  await run.top().getByText('回收大厅').tap()
  await run.top().locator('.equipment-item').first().waitFor()
}

/** The binding of a drum, with 5,000 waste codes to select from. */
async function manyCodes(run) {
  // The codes run from 900-1000-08 to 900-5999-08, so each one is different and the search below
  // can aim at the last.
  const code = (_, i) => ({ category: 'HW08', code: `900-${1000 + i}-08`, name: '废矿物油', characteristic: 'T，I' })
  const data = Array.from({ length: 5000 }, code)
  await run.page.route(`**${api}/device/getOptionalHazardousWaste*`, (route) => route.fulfill({ json: { code: 0, msg: '', data } }))
  await home(run)
  await openPage(run, '/pages/waste-oil/others/equipment-bind/index', { qrCodeId: 'qr-new' })
  await run.top().getByText('废物代码').tap()
  // The sheet with its codes has to be open before a row may type into its search field.
  await run.top().getByRole('radio').first().waitFor()
}

/** The time from the tap on "确定" until the upload of the picture starts. */
async function sendSignature() {
  const { send } = XMLHttpRequest.prototype
  // A promise settles once, so the first request sent after the tap decides and later ones change
  // nothing. The original `send` still runs with its own request as `this`, and the upload goes on
  // normally.
  const sent = new Promise((done) => {
    XMLHttpRequest.prototype.send = function (...body) {
      done(performance.now())
      return send.apply(this, body)
    }
  })
  const start = performance.now()
  // The function runs inside the page, where covered pages may stay in the document; their buttons
  // must not be found.
  const buttons = [...document.querySelectorAll('.page:not(.covered) .signature button')]
  buttons.find((button) => button.textContent.includes('确定')).click()
  return (await sent) - start
}

export const rows = [
  {
    name: 'oil: 500 drums scroll, longest frame',
    aim: 32,
    measure: measureRowScroll(manyDrums, 500),
  },
  {
    name: 'oil: a search among 5,000 waste codes shows its result',
    aim: 200,
    async measure(run) {
      await manyCodes(run)
      return run.page.evaluate(async () => {
        // Several pickers can exist in the document, and only one that is displayed has client
        // rectangles.
        const sheet = [...document.querySelectorAll('.kolt-picker-search')].find((it) => it.getClientRects().length)
        const field = sheet.querySelector('input')
        const start = performance.now()
        // "5999" occurs in the last code only, so the whole list has to be searched. Setting the
        // value alone tells the app nothing; the event does.
        field.value = '5999'
        field.dispatchEvent(new Event('input', { bubbles: true }))
        // The field is cleared of doubt by the first radio: once it shows 5999, the filtered list
        // has replaced the old one.
        while (!sheet.querySelector('[role=radio]')?.textContent.includes('5999')) await new Promise(requestAnimationFrame)
        await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
    },
  },
  {
    name: 'oil: the last 20 rows of a ledger of 500 are rendered after the response',
    aim: 50,
    async measure(run) {
      await recordResponses(run.page, 'getLedgerDetail')
      await home(run)
      await openPage(run, '/pages/waste-oil/others/ledger-detail/index', { info: JSON.stringify({ id: 'ld5' }) })
      return run.page.evaluate(async () => {
        const rows = () => document.querySelectorAll('.t-table tbody tr').length
        while (rows() < 500) {
          const table = document.querySelector('.t-table')
          // The table may not exist yet in the first frames. Later, each jump to its end makes it
          // load more.
          if (table) table.scrollTop = table.scrollHeight
          await new Promise(requestAnimationFrame)
        }
        // Each response of the ledger moves the mark, so with all 500 rows present this is the
        // time since the latest one, not the time for the whole ledger.
        return performance.now() - window.respondedAt
      })
    },
  },
  {
    name: 'oil: a signature is being uploaded after the tap',
    aim: 500,
    async measure(run) {
      const { page } = run
      await home(run)
      await openPage(run, '/pages/waste-oil/others/sign/index')
      const { x, y, width, height } = await run.top().locator('.signature canvas').boundingBox()
      await page.mouse.move(x + width / 2, y + 40)
      await page.mouse.down()
      // Draws a wavy line from 40 pixels below the upper edge to 40 above the lower one. The sine
      // keeps it between 20 % and 80 % of the width, so the stroke stays on the canvas.
      for (let way = 0; way <= 1; way += 0.05)
        await page.mouse.move(x + width * (0.5 + 0.3 * Math.sin(way * 20)), y + 40 + (height - 80) * way)
      await page.mouse.up()
      // The button to undo a stroke shows that the app has taken the drawing, so the confirming
      // tap has something to send.
      await run.top().getByRole('button', { name: '撤销上一笔' }).waitFor()
      return page.evaluate(sendSignature)
    },
  },
  {
    name: 'oil: the price trend of 90 days is rendered after the response',
    aim: 200,
    measure: measureRender(async (run) => {
      // Has to come before `home`, as a page script takes effect only from the next load on.
      await recordResponses(run.page, 'getNinetyDayOrderStatistics')
      await home(run)
      await openPage(run, '/wasteOilPages/pages/stastic/index')
    }, '.chart path'),
  },
]
