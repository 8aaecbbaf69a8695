/*
 * Covers the way from a shared meeting link into the meeting. The user agent decides which phone
 * is in use and whether the page runs inside a chat app, and the phone decides which kind of
 * address opens the meeting. The first tests check these decisions alone, and the later ones open
 * the page with a sample meeting.
 */
import { expect, test } from 'vitest'
import { isInWeixinOrQQ, buildJoinAddress, detectPhone } from '../src/pages/bcenterbiz/meeting-share/joining'
import { openPhone } from './phone'
import { button } from './steps'

const android = 'Mozilla/5.0 (Linux; Android 14; M2102K1C) AppleWebKit/537.36 Chrome/120 Mobile Safari/537.36'
const iphone = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_2 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148'
const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 Chrome/120 Safari/537.36'

// On Android, QQ/ counts as inside only together with MQQBrowser, while on an iPhone it is enough.
// A computer has no phone type and isn't inside, even with MicroMessenger.
test.each([
  [android, 'android', false],
  [`${android} MicroMessenger/8.0`, 'android', true],
  [`${android} QQ/9.0`, 'android', false],
  [`${android} MQQBrowser/6.2 QQ/9.0`, 'android', true],
  [iphone, 'ios', false],
  [`${iphone} QQ/9.0`, 'ios', true],
  [`${mac} MicroMessenger/6.8`, undefined, false],
])('detectPhone and isInWeixinOrQQ recognise %s', (agent, phone, isInside) => {
  expect([detectPhone(agent), isInWeixinOrQQ(agent)]).toEqual([phone, isInside])
})

// Android gets a link with the trimmed scheme, or '' if the scheme is unusable. An iPhone gets a
// web page, on https if the server address contains /kolt_web and relative otherwise. The id is
// encoded, so '7&1' becomes '7%261'.
test.each([
  ['android', ' app-1 ', '', 'app-1://joinmeeting?id=7%261'],
  ['android', 'javascript', '', ''],
  ['android', 'a://b?', '', ''],
  ['android', undefined, '', ''],
  ['ios', '', 'http://a.cn/kolt_web/view', 'https://a.cn/app/joinmeeting.html?id=7%261'],
  ['ios', '', 'http://a.cn/web', 'app/joinmeeting.html?id=7%261'],
] as const)('buildJoinAddress returns the link for %s with the scheme "%s" and the server "%s"', (phone, product, root, address) => {
  expect(buildJoinAddress(phone, '7&1', product, root)).toBe(address)
})

test('a meeting link opens without a login, and leads to the download if no app opens', async () => {
  const phone = await openPhone({ userAgent: android, path: '#/pages/bcenterbiz/meeting-share/index?meetingId=sample' })
  const { page, top } = phone
  await top.getByText('会议进行中').waitFor()
  expect(await top.getByText(/meeting-share\/index\?meetingId=sample/).count()).toBe(1)
  // The page compares the time of the tap with the time at which its timer runs, which is late on a busy machine.
  await page.clock.install()
  await button(phone, '加入会议').click()
  // Runs two seconds of timers at once. No app has taken over by then, so the page leads to the
  // download.
  await page.clock.runFor(2000)
  await expect.poll(() => page.url()).toContain('#android')
})

test('a meeting invitation reopens after a reload, but not at the plain address of the app', async () => {
  const { page, top } = await openPhone({ path: '#/pages/bcenterbiz/meeting-share/index?meetingId=sample' })
  await top.getByText('会议进行中').waitFor()
  await page.reload()
  await top.getByText('会议进行中').waitFor()
  const address = page.url().split('#')[0]!
  // Going through a blank page makes the next step a new visit in the same tab instead of a
  // reload.
  await page.goto('about:blank')
  await page.goto(address)
  await top.getByText('跳过').waitFor()
})

test("in a chat app's browser, a meeting link only explains how to open it in another browser", async () => {
  const phone = await openPhone({
    userAgent: `${android} MicroMessenger/8.0`,
    path: '#/pages/bcenterbiz/meeting-share/index?meetingId=sample',
  })
  await phone.top.getByText('点击右上角').waitFor()
  // The browser's own record also covers requests made before this line, which a listener added
  // now would miss.
  const requestCount = await phone.page.evaluate(
    () => performance.getEntriesByType('resource').filter(({ name }) => name.includes('share_info')).length,
  )
  expect([requestCount, await phone.top.getByText('加入会议').count()]).toEqual([0, 0])
})
