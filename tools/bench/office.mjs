/*
 * Times the office parts of the app: affair lists, flow charts, single affairs, mail and the
 * address book. The `many…` functions enlarge responses on their way to the app, then open the
 * page that shows them. Their rows either scroll that page or count from the moment the response
 * arrived, which `recordResponses` notes. The flow chart is measured on its kit page instead,
 * where `moveChart` plays the fingers.
 */
import {
  measureRender,
  home,
  kitSpeed,
  openKit,
  openPage,
  measureScroll,
  timeSinceResponse,
  tapUntil,
  recordResponses,
} from './driving.mjs'

/** The affair lists with 999 to-dos. */
async function manyAffairs(run) {
  await run.page.route('**/affair/affairs/org*', async (route) => {
    const response = await route.fetch()
    const body = await response.json()
    const rows = body.data.aaData
    // Repeats the sandbox's rows with ids of their own. All 999 come in one response whose total
    // is also 999, so no further page is due.
    const aaData = Array.from({ length: 999 }, (_, i) => ({ ...rows[i % rows.length], id: `affair${i}` }))
    await route.fulfill({ response, json: { ...body, data: { aaData, iTotalDisplayRecords: 999 } } })
  })
  // The counts on the tabs come from another call, so it has to be answered to match the list.
  await run.page.route('**/aggregation/message/num*', (route) =>
    route.fulfill({ json: { code: 0, data: { todo: 999, done: 999, issued: 999, drafts: 0 } } }),
  )
  await home(run)
  await openPage(run, '/pages/enterprise/affair/index')
  await run.top().locator('article').first().waitFor()
}

/** Zooms a chart with two fingers and moves it with one; returns the longest time between two frames. */
async function moveChart() {
  // This function is sent to the browser as text, so it can use only globals and what it declares
  // itself, nothing from this module.
  const chart = document.querySelector('.flow-chart')
  const { left, top, width, height } = chart.getBoundingClientRect()
  // Takes positions relative to the chart's upper left corner and turns them into those of the
  // window. The id tells the two fingers apart.
  const touch = (type, pointerId, x, y) =>
    chart.dispatchEvent(new PointerEvent(type, { pointerId, clientX: left + x, clientY: top + y, bubbles: true, pointerType: 'touch' }))
  // Simulated fingers can't be captured.
  chart.setPointerCapture = () => {}
  const gaps = []
  let last = await new Promise(requestAnimationFrame)
  // Called after each movement, so a gap covers the chart's work for that step up to the next
  // frame.
  const frame = async () => {
    const now = await new Promise(requestAnimationFrame)
    gaps.push(now - last)
    last = now
  }
  // Each round starts with the fingers 20 pixels apart and moves both outwards by 4 a step, to 252
  // pixels at the last one: 2 × (10 + 29 × 4). Lifting both lets the next round begin a new pinch.
  for (let round = 0; round < 3; round++) {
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
  // One finger alone drags the enlarged chart, from the right edge to the left by 12 pixels a
  // frame, 708 in all.
  touch('pointerdown', 1, width, height / 2)
  for (let step = 0; step < 60; step++) {
    touch('pointermove', 1, width - step * 12, height / 2)
    await frame()
  }
  touch('pointerup', 1, 0, 0)
  return Math.max(...gaps)
}

/** The inbox with 5,000 mails. */
async function manyMails(run) {
  await run.page.route('**/manage/action/page*', async (route) => {
    const url = new URL(route.request().url())
    const num = url.searchParams.get('pageNum')
    // Fetches the first page for every request and marks its ids with the requested number. A mail
    // of page 7 ends in "-7", so the repeated mails differ.
    url.searchParams.set('pageNum', '1')
    const response = await route.fetch({ url: url.href })
    const json = await response.json()
    const list = json.data.currentMailFolderMessageList
    for (const mail of list.aaData) mail.id += `-${num}`
    list.iTotalRecords = 5000
    return route.fulfill({ response, json })
  })
  // The mark moves with each further page of mails, so the time counts from the latest response
  // before the first mail is there.
  await recordResponses(run.page, 'manage/action/page')
  await home(run)
  await openPage(run, '/pages/mail/mail/index')
  // The inbox is entered by a tap, and the mails are rendered after it.
  await run.top().getByText('收件箱').tap()
}

/** The address book with 5,000 people. */
async function manyContacts(run) {
  const contact = (_, i) => ({ mailAddressBookId: `c${i}`, note: `周建国${i}`, account: `zhou${i}@chenghu.test` })
  // Unlike the mails, the people come complete in one response, so the page has to cope with 5,000
  // at once.
  const data = { mailAddressBookGroupList: [], currentMailAddressBookList: { aaData: Array.from({ length: 5000 }, contact) } }
  await run.page.route('**/mail/address/book/page*', (route) => route.fulfill({ json: { code: 0, msg: '', data } }))
  await recordResponses(run.page, 'mail/address/book/page')
  await home(run)
  await openPage(run, '/pages/mail/account/index')
}

export const rows = [
  { name: 'affairs: 999 rows scroll, longest frame', aim: 32, measure: measureScroll(manyAffairs, 'article', '.kolt-paging') },
  {
    name: 'affairs: a tab with 999 rows is shown again after the tap',
    aim: 100,
    async measure(run) {
      await manyAffairs(run)
      // Changes to the fourth tab, which is empty, and waits for its notice. Only then does the
      // tap on the first tab bring the 999 rows back.
      await run.top().getByRole('tab').nth(3).click()
      await run.top().getByText('暂无数据').waitFor()
      // The selector leaves out the inactive list, whose rows may still be in the document and
      // would end the time too early.
      return tapUntil(run.page, '.page:not(.covered) [role=tab]', '.page:not(.covered) .kolt-paging:not(.inactive) article')
    },
  },
  ...[50, 200].map((steps) => ({
    name: `affairs: a flow of ${steps} steps is marked and drawn`,
    aim: steps === 50 ? 150 : 300,
    measure: kitSpeed('flow-chart')(String(steps)),
  })),
  {
    name: 'affairs: a flow of 200 steps is moved and zoomed, longest frame',
    aim: 50,
    async measure(run) {
      await openKit(run, 'flow-chart')
      // Draws the 200 steps before the fingers start, so that the drawing isn't part of the
      // longest frame.
      await run.page.evaluate(() => window.speed('200'))
      return run.page.evaluate(moveChart)
    },
  },
  {
    name: 'affairs: 999 people who handled a node are shown after the response',
    aim: 500,
    async measure(run) {
      const person = { assigneeName: '王强', assigneeNamePost: '主管', completeTime: '2026-12-24 10:02', opinion: '同意，请尽快安排' }
      await run.page.route('**/def_bench/**', (route) =>
        route.fulfill({ json: { code: 0, msg: '', data: { aaData: Array.from({ length: 999 }, () => person) } } }),
      )
      await recordResponses(run.page, 'def_bench')
      await home(run)
      await run.page.evaluate(async () => {
        const line = await window.bench.pages.open('/pages/enterprise/affair/node-detail')
        const nodeDetail = { id: 'n', data: { nodeDesc: '审批', nodeType: '2', state: 2 } }
        // The page takes its node from the opener through this event, so it is sent after `open`
        // has returned the line to it.
        line.emit('acceptDataFromOpenerPage', { bizId: 'crm', formId: 'visit', bpmDefId: 'bench', instanceId: 'i', nodeDetail })
      })
      return timeSinceResponse(run.page, '.page:not(.covered) td')
    },
  },
  {
    name: 'affair: readable after the last response',
    aim: 300,
    async measure(run) {
      // This part of the address fits the app's calls in general, so each response moves the mark.
      // What remains is the time from the last one before the form appears.
      await recordResponses(run.page, '/kolt_rest/')
      await home(run)
      await openPage(run, '/pages/enterprise/affair/index')
      await run.top().getByRole('article').filter({ hasText: '请假申请' }).first().getByRole('button').first().click()
      // Skips sections hidden by an inline `display: none`, as a form in one of them can't be read
      // yet.
      return timeSinceResponse(run.page, '.affair-page .sections:not([style*="none"]) .b-form')
    },
  },
  { name: 'mail: the first of 5,000 mails are rendered after the response', aim: 500, measure: measureRender(manyMails, '.mail') },
  { name: 'mail: 5,000 mails scroll, longest frame', aim: 32, measure: measureScroll(manyMails, '.mail', '.kolt-paging') },
  {
    name: 'mail: an address book of 5,000 people is rendered after the response',
    aim: 500,
    measure: measureRender(manyContacts, '.person-row'),
  },
  {
    name: 'mail: an address book of 5,000 people scrolls, longest frame',
    aim: 32,
    measure: measureScroll(manyContacts, '.person-row', '.contact-list'),
  },
]
