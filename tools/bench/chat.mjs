/*
 * Times the opening and scrolling of two chat screens: a huge company directory and a very long
 * conversation. One function prepares each screen, the directory with a made-up response and the
 * messages with a request to the test server. A row runs one of them and then takes its time
 * through the shared helpers. Routes and page scripts have to be registered before `home` loads
 * the app, or they would miss its first requests.
 */
import { measureRender, home, openPage, scroll, measureScroll, tapUntil, recordResponses } from './driving.mjs'

/** The company directory with 5,000 people. */
async function manyColleagues(run) {
  const person = (letter) => (_, i) => ({ name: `${letter}建国${i}`, phone: `${letter}${i}`, companyNames: ['苏州澄湖精密机械有限公司'] })
  // 22 letters with 228 people each give 5,016 people, grouped by the letter that also starts
  // their names.
  const persons = Object.fromEntries([...'ABCDEFGHJKLMNPQRSTWXYZ'].map((it) => [it, Array.from({ length: 228 }, person(it))]))
  const data = { md5: 'many', change: true, orgs: [{ name: '澄湖精密', deps: [], persons }], persons }
  await run.page.route('**/im/contacts*', (route) => route.fulfill({ json: { code: 0, msg: '', data } }))
  await recordResponses(run.page, 'im/contacts')
  await home(run)
  await openPage(run, '/pages/im/components/addressList/index')
}

/** The tab of the app's own chat, with a conversation of 10,000 messages in it. */
async function manyMessages(run) {
  await run.page.addInitScript(() => (window.edition = { KOLT_IM: true, NO_IM: false }))
  await run.page.request.post(`${run.address}kolt_rest/test/longChat`, { data: {} })
  await home(run)
  await run.top().getByText('互动').tap()
  await run.top().getByRole('button', { name: /^周岚/ }).waitFor()
  // Waits for the code of the next page, as no user taps sooner.
  await run.page.waitForLoadState('networkidle')
}

export const rows = [
  { name: 'chat: a company of 5,000 people is open after the response', aim: 500, measure: measureRender(manyColleagues, '.person') },
  {
    name: 'chat: a company of 5,000 people scrolls, longest frame',
    aim: 32,
    measure: measureScroll(manyColleagues, '.person', '.peo-list .scroller'),
  },
  {
    name: 'chat: a conversation of 10,000 messages opens',
    aim: 500,
    async measure(run) {
      await manyMessages(run)
      return tapUntil(run.page, '.conversation', '.im-chat .bubble')
    },
  },
  {
    name: 'chat: 10,000 messages scroll, longest frame',
    aim: 32,
    async measure(run) {
      await manyMessages(run)
      await run.top().locator('.conversation').first().tap()
      await run.top().locator('.bubble').first().waitFor()
      // The distance is negative, so `scrollTop` goes from 0 down to -11,940 in steps of 60, which
      // suits a list whose start lies at the bottom.
      return scroll(run.page, '.im-chat .scroller', -12_000)
    },
  },
]
