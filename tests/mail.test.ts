/*
 * Drives the mail pages in a browser as a user would, and from the avatar cases on calls the
 * functions behind those pages directly. A browser test opens its own phone, goes into a folder,
 * taps a mail and then checks the app, the mail's iframe or what the server has stored. Routes,
 * faults and held requests are set before the tap that causes the request, since they have no
 * effect on requests that were answered earlier. Checks that something is absent come after a wait
 * for something visible, because `count()` doesn't wait and would also give 0 on a page that is
 * still loading.
 */
import type { Locator } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { pictureHosts } from '../src/components/mail/mail-document'
import { asMarkup, billShowName, chineseOf } from '../src/components/mail/texts'
import { isSafeStyle } from '../src/corvex-ui/components/d-parse/allowed'
import type { MailMessage, MailResponses } from '../src/http/groups/mail'
import { isMailAddress } from '../src/pages/mail/initPage/setup'
import { formatDate, toRow } from '../src/pages/mail/mail-list/rows'
import { toCards } from '../src/pages/mail/mail/cards'
import { parseAddresses, mergeRecipients, toRecipient, toRequest } from '../src/pages/mail/write/draft'
import { crash, readSavedInput } from './native-phone'
import { openPhone, type Phone } from './phone'
import { holdRequests, waitForMessage, tapOn } from './steps'

const home = '#/pages/mail/mail/index'
/**
 * Without `exact`, Playwright matches a part of the name, so 发送 would also find a button named
 * 已发送.
 */
const button = (phone: Phone, name: string) => phone.top.getByRole('button', { name, exact: true })
/**
 * The text may stand anywhere in the row. A click fails if more than one row matches, so callers
 * with an ambiguous text add `first()`.
 */
const mails = (phone: Phone, text: string | RegExp) => phone.top.locator('.mail').filter({ hasText: text })
/**
 * The attribute has to match completely, so 正文 (the editor) doesn't also find 邮件正文 (the opened
 * mail).
 */
const inFrame = (phone: Phone, title: string) => phone.top.frameLocator(`iframe[title="${title}"]`).locator('body')

/**
 * The name may be only a part of the button's name here. The folder must hold at least one mail,
 * otherwise the wait for the first row times out.
 */
async function openFolder(phone: Phone, name: string) {
  await phone.top.getByRole('button', { name }).click()
  await phone.top.locator('.mail').first().waitFor()
}

/** Each mail that is opened from now on has this content. */
const setContent = ({ page }: Phone, content: Partial<MailMessage>) =>
  page.route(/mail\/message\/(manage\/)?detail/, async (call) => {
    // The real request still reaches the server, so its side effects stay. Only fields named in
    // `content` are replaced, because it is spread last, and the envelope around `data` is kept.
    const response = await call.fetch()
    const { data, ...envelope } = await response.json()
    await call.fulfill({ response, json: { ...envelope, data: { ...data, ...content } } })
  })

test('a received mail runs no scripts, and loads pictures only after the user has allowed it, even in a reply', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  const { page } = phone
  const title = await page.title()
  const requestedUrls: string[] = []
  // The browser also reports requests that the frame's policy has blocked.
  await page.route(/ads\.test/, (route) => {
    requestedUrls.push(route.request().url())
    return route.abort()
  })
  await openFolder(phone, '收件箱')
  await mails(phone, '年终大促').click()
  await inFrame(phone, '邮件正文').getByText('全场包邮').waitFor()
  await button(phone, '回复').click()
  await inFrame(phone, '正文').getByText('全场包邮').waitFor()
  // Nothing signals that a request has not been made, so the test gives late ones 300 ms to show
  // up.
  await page.waitForTimeout(300)
  expect(requestedUrls).toEqual([])

  await page.goBack()
  await phone.top.getByText('显示图片').click()
  // Shows that the mail does name pictures on this host, so the empty list above was not empty for
  // lack of pictures.
  await expect.poll(() => requestedUrls.length).toBeGreaterThan(0)
  // The title is the trace that a script would leave. It is compared last, so the time after the
  // pictures were allowed is covered too.
  expect(await page.title()).toBe(title)
})

test('a mail designed to fill the window is as high as its content and not wider than the phone', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, '智造周刊').click()
  const body = inFrame(phone, '邮件正文')
  await body.getByText('最后看装夹').waitFor()
  const readSize = () =>
    body.evaluate((it) => {
      // The differences are the parts of the content that lie outside the frame's visible area.
      // [0, 0] means that the frame neither scrolls nor cuts anything off.
      const { clientWidth, clientHeight, scrollWidth, scrollHeight } = it.ownerDocument.documentElement
      return { height: clientHeight, hidden: [scrollWidth - clientWidth, scrollHeight - clientHeight] }
    })
  await expect.poll(async () => (await readSize()).hidden).toEqual([0, 0])
  const { height } = await readSize()
  // Content that fills its window can grow along with a frame that is fitted to it. A single
  // reading of [0, 0] could be one moment of such a loop, so the height must still be the same
  // after 300 ms.
  await phone.page.waitForTimeout(300)
  expect(await readSize()).toEqual({ height, hidden: [0, 0] })
})

test('a table from an office program keeps its borders and fits the width of the phone', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, '本月发货计划').click()
  const body = inFrame(phone, '邮件正文')
  const cell = body.getByText('导轨滑块')
  await cell.waitFor()
  expect(await cell.evaluate((it) => getComputedStyle(it).borderTopStyle)).toBe('solid')
  await expect.poll(() => body.evaluate((it) => it.scrollWidth - it.clientWidth)).toBe(0)
  await button(phone, '回复').click()
  const quoted = inFrame(phone, '正文').getByText('导轨滑块')
  // `evaluate` waits until the cell exists in the editor, so no separate wait is needed.
  expect(await quoted.evaluate((it) => getComputedStyle(it).borderTopStyle)).toBe('solid')
})

test('a mail for a wide window fits the phone without smaller text', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  // Each part strains a narrow page in its own way: a fixed width of 600 or 700 px, an absolute
  // position at 900 px, a left margin of 252pt (336 px) and a negative margin of -21pt (28 px
  // beyond the left edge).
  await setContent(phone, {
    htmlContent: `<style>body { position: absolute }</style><table width="600"><tr><td><img width="600" height="90" src="https://ads.test/a.png"></td></tr></table>
     <div style="width: 700px; height: 60px; padding: 30px 20px; font-size: 24px"><b style="float: left">发货通知</b></div>
     <p style="margin-left: 252pt">张工<i style="position: absolute; left: 900px">章</i></p><p style="margin-left: -21pt">收货地址不变</p>`,
  })
  await openFolder(phone, '收件箱')
  await mails(phone, '智造周刊').click()
  const body = inFrame(phone, '邮件正文')
  await body.getByText('张工').waitFor()
  const readLayout = () =>
    body.evaluate((it) => {
      const { style, clientHeight, scrollHeight } = it.ownerDocument.documentElement
      // The third number in `hidden` belongs to this box, which has a fixed height and padding:
      // text that is taller than the box makes it positive.
      const box = it.querySelector('div')!
      const [signature, outdented] = it.querySelectorAll('p')
      return {
        size: style.getPropertyValue('--size'),
        hidden: [it.scrollWidth - it.clientWidth, scrollHeight - clientHeight, box.scrollHeight - box.clientHeight],
        isSignatureOnPage: signature!.offsetLeft < it.clientWidth / 2,
        outdent: outdented!.offsetLeft,
        alt: it.querySelector('img')!.getAttribute('alt'),
      }
    })
  // On a screen 390 px wide, an unchanged margin of 336 px would put the signature right of the
  // middle (195 px), so `isSignatureOnPage` shows that the margin was reduced. An `outdent` of 0
  // means that the negative margin no longer pulls text off the page. The image has no `alt` in
  // the content, so '' instead of null shows that the attribute was added.
  await expect.poll(readLayout).toEqual({ size: '1', hidden: [0, 0, 0], isSignatureOnPage: true, outdent: 0, alt: '' })
})

test('the recipients of a mail to several people scroll sideways', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await setContent(phone, { tosPersons: Array(6).fill({ name: '周建国', email: 'sales001@dhjg.test' }) })
  await openFolder(phone, '收件箱')
  await mails(phone, '智造周刊').click()
  const recipients = phone.top.locator('dd', { hasText: '周建国' })
  // The hidden width must be well above a rounding difference, so that there really is something
  // to scroll to.
  await expect.poll(() => recipients.evaluate((it) => it.scrollWidth - it.clientWidth)).toBeGreaterThan(200)
})

test('a plain-text mail keeps its line breaks and addresses in angle brackets, also when quoted in a reply', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  const text = '您好：\n  请回复 周岚 <zhoulan@a.test>'
  await setContent(phone, { htmlContent: text })
  await openFolder(phone, '收件箱')
  await mails(phone, '智造周刊').click()
  const readText = (title: string) => inFrame(phone, title).innerText()
  await expect.poll(() => readText('邮件正文')).toBe(text)
  await button(phone, '回复').click()
  // The editor holds more than the quoted text, so this checks for a part where the opened mail
  // had to match completely.
  await expect.poll(() => readText('正文')).toContain(text)
})

test('the mail list keeps its scroll position and marks read mails', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  const last = phone.top.locator('.mail').nth(19)
  await last.scrollIntoViewIfNeeded()
  // The list is scrolled in two steps, so that it can load further rows after the twentieth (index
  // 19) before index 35 is looked for.
  await phone.top.locator('.mail').nth(35).scrollIntoViewIfNeeded()
  const unread = phone.top.locator('.mail.unread').last()
  const sender = (await unread.locator('strong').textContent())!
  await unread.click()
  await phone.top.getByText('发件时间').waitFor()
  await phone.page.goBack()
  // The row is found by its sender, because the `unread` locator is evaluated anew each time and
  // would point to another row once this mail is read.
  const row = mails(phone, sender)
  await expect.poll(() => row.getByRole('img', { name: '未读' }).count()).toBe(0)
  expect((await row.boundingBox())!.y).toBeGreaterThan(0)
  // The phone is 844 px high, so a position between 0 and 844 means that the row is on screen
  // without any new scrolling.
  expect((await row.boundingBox())!.y).toBeLessThan(844)
})

test('a mail counts as read only after it has opened, and then leaves the filter 未读', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  const subject = (await phone.top.locator('.mail.unread .subject').first().textContent())!
  // `and` needs both conditions on the same row, so this locator finds nothing as soon as the mail
  // loses its unread mark.
  const unread = mails(phone, subject).and(phone.top.locator('.unread'))
  // With the mail requests aborted, the mail can't open. The wait for `unread` after going back
  // then checks that a failed attempt leaves it unread.
  await phone.page.route(/\/kolt_rest\/.*mail/i, (call) => call.abort())
  await unread.click()
  await phone.top.getByText('重新加载').waitFor()
  await phone.page.goBack()
  await unread.waitFor()
  await button(phone, '未读').click()
  await phone.top.getByText('没有加载成功').waitFor()
  // This removes all routes set on the page, so a route that is needed later has to be set after
  // this line.
  await phone.page.unrouteAll()
  await button(phone, '未读').click()
  await unread.waitFor()
  // A read mail is removed before the list is visible, so no row moves under the finger.
  const release = await holdRequests(phone, /action\/page/)
  await unread.click()
  // The reply button becomes usable when the mail has loaded, which is the moment from which it
  // counts as read.
  await expect.poll(() => button(phone, '回复').isEnabled()).toBe(true)
  await phone.page.goBack()
  await phone.top.locator('.mail').first().waitFor()
  // The list request is still held, so the row must be gone without help from a new server answer.
  // `count()` looks once, which also catches a row that would disappear only a moment later.
  expect(await mails(phone, subject).count()).toBe(0)
  release()
})

test('a reply in the shared mailbox is sent once from the shared address, without attachments that the user has removed', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, '发票已开具').first().click()
  await button(phone, '回复').click()
  // The sender and the recipient addresses are awaited separately, because a reply without a
  // loaded sender is refused.
  await phone.top.getByText('shangwu@chenghu.test').waitFor()
  await phone.top.getByText('sales2@mywl.test').waitFor()
  // A small screen with an open keyboard.
  await phone.page.setViewportSize({ width: 360, height: 300 })
  expect((await phone.top.getByTitle('正文').boundingBox())!.height).toBeGreaterThan(80)
  await phone.page.setViewportSize({ width: 390, height: 844 })
  await phone.top.getByRole('button', { name: /^移除发票/ }).click()
  await inFrame(phone, '正文').click()
  await phone.page.keyboard.type('收到，本周付款。')

  await phone.control('fault', { path: '/mail/message/manage/behalf/reply/mm3', break: 'after' })
  // The broken request and the double tap are two ways in which one reply could be sent twice. The
  // count of 1 in 已发送 below covers both.
  await button(phone, '发送').dblclick()
  await waitForMessage(phone, '发送成功')
  await phone.top.getByText('发件时间').waitFor()
  await phone.page.goBack()
  await phone.top.locator('.mail').first().waitFor()
  await phone.page.goBack()
  await openFolder(phone, '已发送')
  // The list preview keeps only Chinese characters, so the typed 收到，本周付款。 appears there without
  // its punctuation.
  const sentMail = mails(phone, '收到本周付款')
  expect(await sentMail.count()).toBe(1)
  await sentMail.click()
  await phone.top.getByText('shangwu@chenghu.test').waitFor()
  expect(await phone.top.getByText('附件（').count()).toBe(0)
})

test("a reply isn't sent before its sender address has loaded", async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, '发票已开具').first().click()
  const loseResponse = () => phone.control('fault', { path: '/mail/account/standard/account', break: 'before' })
  await loseResponse()
  await button(phone, '回复').click()
  await phone.top.getByText('sales2@mywl.test').waitFor()
  // The fault is set a second time, because sending tries to load the sender again and this
  // attempt has to fail too.
  await loseResponse()
  await button(phone, '发送').click()
  await waitForMessage(phone, '发件人没有加载成功，请重试')
})

test("when a refused reply reopens, typing doesn't change the mail below it", async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, '发票已开具').first().click()
  await button(phone, '回复').click()
  for (const address of ['sales2@mywl.test', 'shangwu@chenghu.test']) await phone.top.getByText(address).waitFor()
  await phone.control('fault', { path: '/mail/message/manage/behalf/reply/mm3', code: 500, msg: '邮件服务器没有响应' })
  // Holding the answer lets the test open and fill a second writing page first, so that the
  // refusal arrives while another mail is being written.
  const release = await holdRequests(phone, /behalf\/reply/)
  await button(phone, '发送').click()
  await phone.page.goBack()
  await phone.open('/pages/mail/write/index')
  await inFrame(phone, '正文').click()
  await phone.page.keyboard.type('seen')
  release()
  await waitForMessage(phone, '邮件服务器没有响应')
  // Keys go to whatever has the focus. If the reopened reply left the focus in the frame below,
  // this word would end up in that mail.
  await phone.page.keyboard.type('unseen')
  const texts = await phone.page
    .locator('iframe[title="正文"]')
    .evaluateAll((frames: HTMLIFrameElement[]) => frames.map((it) => it.contentDocument!.body.innerText))
  // The frames come in document order and the last one is the mail that was typed into before the
  // refusal. The exact comparison fails for "seenunseen".
  expect(texts.at(-1)).toBe('seen')
  await phone.top.getByText('shangwu@chenghu.test').waitFor()
})

test("if the server refuses access to shared accounts and groups, a reply is sent from the user's own account", async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, '发票已开具').first().click()
  const refusal = { code: 500, msg: '没有权限', data: null }
  // `fulfill` answers with HTTP status 200, so the refusal is only in the body's `code`. Unlike a
  // lost response, which stops the reply, this answer is final and the user's own address is used.
  await phone.page.route(/standard\/account|group\/member\/list/, (call) => call.fulfill({ json: refusal }))
  await button(phone, '回复').click()
  await phone.top.getByText('sales2@mywl.test').waitFor()
  await phone.top.getByText('limin@chenghu.test').waitFor()
  await button(phone, '发送').click()
  await waitForMessage(phone, '发送成功')
})

test('a mail that failed to send keeps its text and the selected contacts', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '已发送')
  // The count is fixed before sending, so that 已发送(11) at the end proves that the two attempts
  // stored exactly one mail.
  await phone.top.getByText('已发送(10)').waitFor()
  await button(phone, '写邮件').click()
  await phone.top.getByLabel('收件人：').fill('yunying')
  await button(phone, '发送').click()
  await phone.page.getByText('邮件格式不正确').waitFor()
  // Text left in the field is checked as an address when sending, so it has to be cleared or the
  // next attempt would stop here again.
  await phone.top.getByLabel('收件人：').fill('')

  await button(phone, '选择收件人').click()
  const book = phone.page.getByRole('dialog', { name: '通讯录' })
  const first = book.getByRole('checkbox', { name: '周建国' })
  // Rounding keeps fractions of a pixel from failing the comparison.
  const getTop = async () => Math.round((await first.boundingBox())!.y)
  const before = await getTop()
  await first.click()
  // The pictures of selected contacts appear above the list without moving it.
  await book.getByRole('list', { name: '已选联系人' }).waitFor()
  await expect.poll(getTop).toBe(before)
  await first.click()
  await book.getByText('重点客户').click()
  // The same locator now finds this contact inside the group 重点客户. It was deselected before, so
  // this tap selects it again from another view of the address book.
  await first.click()
  await book.getByRole('button', { name: '通讯录' }).click()
  // The space after the name is intended: the search must still find the one contact.
  await book.getByPlaceholder('搜索联系人').fill('冯雅琴 ')
  await phone.page.keyboard.press('Enter')
  // The click below needs exactly one checkbox, so the test waits until the search result has
  // replaced the longer list.
  await expect.poll(() => book.getByRole('checkbox').count()).toBe(1)
  await book.getByRole('checkbox').click()
  await book.getByRole('button', { name: '完成' }).click()
  await book.waitFor({ state: 'hidden' })
  await phone.top.getByText('sales001@dhjg.test').waitFor()
  await phone.top.getByText('service004@rfwz.test').waitFor()

  await phone.top.getByLabel('主题：').fill('样品已寄出')
  await phone.control('fault', { path: '/mail/message/send', code: 500, msg: '邮件服务器没有响应' })
  await button(phone, '发送').click()
  await waitForMessage(phone, '邮件服务器没有响应')
  await phone.page.goBack()
  await phone.page.getByText('继续填写').click()
  expect(await phone.top.getByLabel('主题：').inputValue()).toBe('样品已寄出')
  await button(phone, '发送').click()
  // The fault applied to the first attempt only. The row must show both contacts in the order in
  // which they were selected.
  await mails(phone, '样品已寄出').filter({ hasText: 'sales001@dhjg.test,service004@rfwz.test' }).waitFor()
  await phone.top.getByText('已发送(11)').waitFor()
})

test("text in the search field of the address book doesn't filter the contacts until the user presses the search key", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  await phone.open('/pages/mail/account/index')
  const contacts = top.locator('.person-row')
  await contacts.nth(1).waitFor()
  await top.getByPlaceholder('搜索联系人').fill('冯雅琴')
  await top.getByText('重点客户').click()
  // The title and the path of the next page.
  await top.getByText('重点客户').nth(1).waitFor()
  await contacts.first().waitFor()
  // The wait has to start before going back, otherwise the request could be over before anyone
  // listens for it.
  const reload = page.waitForRequest('**/mail/address/book/page*')
  await page.goBack()
  // Chinese characters are percent-encoded in a URL. Without decoding, the name would never be
  // found and the check would always pass.
  expect(decodeURIComponent((await reload).url())).not.toContain('冯雅琴')
})

test('a reply is written above the quoted mail, and keeps its recipient when contacts are added', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, 'sales10@').click()
  await button(phone, '回复').click()
  await phone.top.getByText('yunying@chenghu.test').waitFor()
  const text = inFrame(phone, '正文')
  const { height } = (await text.boundingBox())!
  // The tap lands 10 px above the bottom of the frame, far from the place for the answer, and the
  // text must still not go into the quoted mail.
  await text.click({ position: { x: 200, y: height - 10 } })
  for (const part of ['金额', '无误', '请发货']) {
    await phone.page.keyboard.type(part)
    // Waiting for each part to be saved puts a save between the keystrokes, so typing has to
    // continue correctly after one.
    await expect.poll(() => readSavedInput(phone)).toContain(part)
  }
  expect(await text.locator('blockquote').textContent()).not.toContain('金额')

  await button(phone, '选择收件人').click()
  const book = phone.page.getByRole('dialog', { name: '通讯录' })
  await book.getByRole('checkbox', { name: '周建国' }).click()
  await book.getByRole('button', { name: '完成' }).click()
  await book.waitFor({ state: 'hidden' })
  await phone.top.getByText('sales001@dhjg.test').waitFor()
  await phone.top.getByText('sales10@').waitFor()
})

test('a reply can be sent only after its recipient has loaded, and keeps recipients that were added before', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, 'sales10@').click()
  // The recipient of the reply depends on this request, so holding it keeps the reply without its
  // original recipient while others are added.
  const release = await holdRequests(phone, /group\/member\/list/)
  await button(phone, '回复').click()
  await phone.top.getByLabel('收件人：').fill('yunying@chenghu.test')
  await phone.page.keyboard.press('Enter')
  await button(phone, '选择收件人').click()
  const book = phone.page.getByRole('dialog', { name: '通讯录' })
  await book.getByRole('checkbox', { name: '周建国' }).click()
  // Two recipients have been chosen by now, but sending must stay disabled until the original one
  // is known.
  expect(await button(phone, '发送').isDisabled()).toBe(true)
  release()
  await phone.top.getByText('sales10@').waitFor()
  await book.getByRole('button', { name: '完成' }).click()
  await button(phone, '发送').click()
  await phone.top.getByText('发件时间').waitFor()
  await phone.page.goBack()
  await phone.top.locator('.mail').first().waitFor()
  await phone.page.goBack()
  await openFolder(phone, '已发送')
  // The original recipient comes first although it loaded last, followed by the typed address and
  // the contact from the address book.
  await mails(phone, /sales10@.*yunying@chenghu.test.*sales001@dhjg.test/).waitFor()
})

test('the corrected subject of a restored reply stays when the recipient is added', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  const subject = phone.top.getByLabel('主题：')
  await openFolder(phone, '收件箱')
  await mails(phone, 'sales10@').click()
  const release = await holdRequests(phone, /group\/member\/list/)
  await button(phone, '回复').click()
  await subject.fill('样品')
  await inFrame(phone, '正文').pressSequentially('请发货')
  // A crash keeps only what was saved, so the test waits until the text is in the saved input.
  await expect.poll(() => readSavedInput(phone)).toContain('请发货')
  await crash(phone)
  await inFrame(phone, '正文').getByText('请发货').waitFor()
  await subject.fill('样品和报价')
  // The held answer arrives after the correction, which is when filling in the reply could
  // overwrite the subject with an older one.
  release()
  await phone.top.getByRole('button', { name: '发送', exact: true, disabled: false }).waitFor()
  expect(await subject.inputValue()).toBe('样品和报价')
  await phone.top.getByText('sales10@').waitFor()
})

test('a recipient that the user has removed from a reply stays removed after a restart', async () => {
  const phone = await openPhone({ path: home, as: '李敏' })
  await openFolder(phone, '收件箱')
  await mails(phone, 'sales10@').click()
  await button(phone, '回复').click()
  await phone.top.getByRole('button', { name: /^移除sales10@/ }).click()
  // The subject serves as a marker: a saved input that contains 样品 was written after the removal
  // of the recipient.
  await phone.top.getByLabel('主题：').fill('样品')
  await expect.poll(() => readSavedInput(phone)).toContain('样品')
  await crash(phone)
  await expect.poll(() => phone.top.getByLabel('主题：').inputValue()).toBe('样品')
  // Once sending is enabled, the data for the reply has loaded. Checked any earlier, the recipient
  // could be missing just because it had not arrived yet.
  await phone.top.getByRole('button', { name: '发送', exact: true, disabled: false }).waitFor()
  expect(await phone.top.getByText('sales10@').count()).toBe(0)
})

test('a reply written quickly on a slow connection reaches the sender and the added recipients once', async () => {
  const phone = await openPhone({ path: home, as: '李敏', delaySeed: 'slow' })
  const { page, top } = phone
  const tap = (target: Locator, times?: number) => tapOn(phone, target, times)
  const enabledButton = (name: string) => top.getByRole('button', { name, exact: true, disabled: false })
  await tap(top.getByRole('button', { name: '收件箱' }))
  await tap(mails(phone, 'sales10@'))
  // The recipient appears only after the first tap on 发送.
  const release = await holdRequests(phone, /group\/member\/list/)
  await tap(enabledButton('回复'))
  await tap(inFrame(phone, '正文'))
  await page.keyboard.type('金额无误，请发货。')
  // The recipient is still held back here, so this tap must neither send the reply nor lose it.
  await tap(button(phone, '发送'))
  release()
  await tap(top.getByLabel('收件人：'))
  await page.keyboard.type('yunying@chenghu.test')
  // The address was typed without Enter, so opening the address book has to turn the text into a
  // recipient. The expected order at the end, with yunying before the contact, depends on it.
  await tap(button(phone, '选择收件人'))
  const book = page.getByRole('dialog', { name: '通讯录' })
  await tap(book.getByRole('checkbox', { name: '周建国' }))
  await tap(book.getByRole('button', { name: '完成' }))
  await tap(enabledButton('发送'), 2)
  // The user leaves before the result is known, so the success message has to appear on another
  // page.
  await page.goBack()
  await waitForMessage(phone, '发送成功')
  const listQuery = {
    as: '李敏',
    systemid: 'velomirask',
    path: '/mail/message/manage/action/page',
    action: 'SEND',
    pageNum: 1,
    pageSize: 20,
  }
  const response = await phone.control<MailResponses['getPage']>('act', listQuery)
  const sentMails = response.currentMailFolderMessageList!.aaData!.filter(({ htmlContent }) => htmlContent?.includes('金额无误，请发货。'))
  const people = sentMails.map(({ addresseePerson }) => addresseePerson!.map(({ standardAccount }) => standardAccount))
  // The outer array has one entry per stored mail. A second copy from the repeated taps would add
  // another inner array and fail the comparison.
  expect(people).toEqual([[expect.stringMatching(/^sales10@/), 'yunying@chenghu.test', 'sales001@dhjg.test']])
})

test('only a user without a mail account is asked to set one up, and the password is sent encrypted', async () => {
  const phone = await openPhone({ as: '周岚' })
  // An account list that can't be loaded is not the same as an empty one: the page must offer to
  // reload and not show the setup form.
  await phone.control('fault', { path: '/mail/account/list', break: 'before' })
  await phone.top.getByRole('button', { name: '邮件管理' }).click()
  await phone.top.getByText('邮箱没有加载成功').waitFor()
  expect(await phone.top.getByLabel('imap域名').count()).toBe(0)
  await button(phone, '重新加载').click()

  await button(phone, '添加邮箱账号').click()
  await phone.top.getByText('请输入smtp端口').waitFor()
  const values = ['imap.chenghu.test', '993', 'smtp.chenghu.test', '465', 'zhoulan@chenghu.test', 'Xiao-mi 88']
  // Labels and values are paired by index, so both lists must keep the same order.
  for (const [i, label] of ['imap域名', 'imap端口', 'smtp域名', 'smtp端口', '邮箱账号', '密码'].entries())
    await phone.top.getByLabel(label, { exact: true }).fill(values[i]!)
  const request = phone.page.waitForRequest(/mail\/account\/add/)
  await button(phone, '添加邮箱账号').click()
  expect((await request).postData()).not.toContain('mi 88')
  await phone.top.getByText('收件箱').waitFor()
  await phone.page.goBack()
  // Going back from the new mailbox has to lead to the start page and not to the setup form again.
  await phone.top.getByRole('button', { name: '邮件管理' }).waitFor()
})

// Chinese names give their last two characters and other names their first one, after an address
// or a note in brackets is cut off. A blank name gives an empty text, but an empty name gives
// undefined.
test.each([
  ['张伟', '张伟'],
  ['欧阳 建国', '建国'],
  ['Anna', 'A'],
  ['3号仓库', '3'],
  ['王建国<wang@a.cn>', '建国'],
  ['李敏（采购）', '李敏'],
  ['  ', ''],
  ['', undefined],
])('the avatar of "%s" shows %s', (name, text) => expect(billShowName(name)).toBe(text))

// `asMarkup` returns HTML unchanged and alters plain text, so comparing the result with the input
// shows which way it went. A colon doesn't decide it: <o:p> is a tag, <tel:05128> is not.
test.each([
  ['<h3>报价</h3>', true],
  ['第一行<br/>第二行', true],
  ['<!DOCTYPE html>\n您好', true],
  ['好<o:p></o:p>', true],
  ['<img\nsrc="a.png">', true],
  ['王强 <qiang@a.cn>', false],
  ['见 <https://a.cn/b>，电话 0512-8<tel:05128>', false],
  ['1<2，a<b，c > d', false],
])('asMarkup treats %j as HTML: %s', (text, expected) => expect(asMarkup(text) === text).toBe(expected))

// The last part of the domain can be too short (c) or too long (company). The final case shows
// that the whole text has to match, including a line break at its end.
test.each([
  ['li.min@mail.chenghu.cn', true],
  ['limin', false],
  ['li min@chenghu.cn', false],
  ['limin@chenghu.c', false],
  ['limin@chenghu.company', false],
  ['limin@chenghu.cn\n', false],
])('%j is a mail address: %s', (text, expected) => expect(isMailAddress(text)).toBe(expected))

test('the inbox and the sent mails have one card each, in the order of the server', () => {
  const stat = (key: string, totalCount: number, part?: string) => ({
    action: { key, name: key },
    totalCount,
    ...(part && { statisticsLatitude: { key: part } }),
  })
  // LABEL and DRAFTS get no card. The two INBOX entries become one card with two children, and its
  // total is the 7 of OWN, not the sum of 10.
  const cards = toCards([stat('SEND', 4), stat('LABEL', 1), stat('INBOX', 7, 'OWN'), stat('DRAFTS', 2), stat('INBOX', 3, 'SHARED')])
  expect(cards.map(({ menuiD, totalCount, children }) => [menuiD, totalCount, children?.length])).toEqual([
    ['SEND', 4, undefined],
    ['INBOX', 7, 2],
  ])
})

test("a row of the mail list shows the sender or recipients, a short time, and the text's Chinese characters", () => {
  const mail = {
    id: '1',
    htmlContent: '<style>p { font: 宋体 }</style><p style="font-family: 微软雅黑">订单 PO-7 已发出，<100 元</p>',
    receiveDate: '2026-12-25 09:30:12',
    sendDate: '2025-03-05 10:00:00',
    formPerson: { name: '周建国', email: 'zhou@a.cn' },
    addresseePerson: [{ standardAccount: 'a@a.cn' }, { standardAccount: 'b@b.cn' }],
    status: { key: 'READ', name: '' },
    mailType: { key: 'INBOX', name: '' },
    isOwn: true,
  } as const
  // `as const` makes the array readonly, so it is copied to fit the mutable type that `toRow`
  // takes.
  const row = (folder: string) => toRow({ ...mail, addresseePerson: [...mail.addresseePerson] }, folder)
  // The font names in the style element and the attribute are Chinese too, but must not reach the
  // preview. "<100" is not a tag, so the 元 after it is kept.
  expect(row('INBOX')).toMatchObject({ displayAddress: '周建国<zhou@a.cn>', preview: '订单已发出元' })
  expect(row('SEND')).toMatchObject({ displayName: 'a@a.cn,b@b.cn' })
  const today = new Date(2026, 11, 25, 8).getTime()
  // INBOX uses the receipt date, which is on the same day as `today` and gives a time, although
  // 09:30 is later than 08:00. SEND uses the sending date, where another day gives month and day
  // without the year.
  expect(['INBOX', 'SEND'].map((folder) => formatDate(row(folder).time, today))).toEqual(['09:30', '03月05日'])
})

test('pictures load only from hosts that the mail names, never from the platform itself', async () => {
  vi.stubGlobal('server', 'https://app.cn')
  vi.stubGlobal('__SETTINGS__', { ...__SETTINGS__, rootServer: 'https://root.cn:82' })
  // The module imported at the top has already been evaluated with the real globals. Resetting the
  // cache makes the import below evaluate a new copy with the stubs, which can be removed before
  // the call because the values are read on loading.
  vi.resetModules()
  const { pictureHosts } = await import('../src/components/mail/mail-document')
  vi.unstubAllGlobals()
  // The platform's hosts must be recognised without a protocol, in capitals, and without the port
  // 82 that the setting has.
  const ownPictures = ['https://app.cn/kolt_rest/logout', '//app.cn/kolt_rest/logout', 'https://ROOT.cn/root/logout'].map(
    (address) => `<img src='${address}'>`,
  )
  const html = `<img src="https://img.a.cn/x.png"><img src="http://192.168.1.300/a.png">${ownPictures.join('')}<p style="background:url(http://b.cn:81/y)">
    <img src="//c.cn/x.png"><p style="background: url(&quot;//d.cn/y&quot;)">`
  // An address that starts with // gets http, a port stays part of the host, and &quot; is decoded
  // before the URL is read.
  expect(pictureHosts(html)).toEqual(['https://img.a.cn', 'http://b.cn:81', 'http://c.cn', 'http://d.cn'])
})

test('texts designed to block the app are parsed quickly', () => {
  const start = performance.now()
  // The tags never end, so a pattern that starts over at every space would take about 100,000 ×
  // 100,000 steps. All calls together have to stay below one second.
  for (const beginning of ['<img src=', '<p style="background:url(']) pictureHosts(beginning + ' '.repeat(100_000))
  for (const word of ['<', '<p ', '<style', '<style></']) for (const read of [chineseOf, asMarkup]) read(word.repeat(100_000))
  isSafeStyle('x'.repeat(100_000))
  expect(performance.now() - start).toBeLessThan(1000)
})

// An empty text gives an empty list, but one part without an address makes the whole result
// undefined, so no recipient is dropped silently. A comma inside quotes belongs to the name, and
// invisible characters and full-width signs are accepted.
test.each([
  [' a@a.cn；b@b.cn、c@c.cn ', ['a@a.cn', 'b@b.cn', 'c@c.cn']],
  ['张伟<wei@a.cn>', ['wei@a.cn']],
  ['"Zhang, Wei" <wei@a.cn>; 王 强 ＜qiang＠a.cn＞', ['wei@a.cn', 'qiang@a.cn']],
  ['a@a.cn 王强<b@b.cn>', ['a@a.cn', 'b@b.cn']],
  ['mailto:a@a.cn', ['a@a.cn']],
  ['\u200ba@a.cn。b@b.cn。', ['a@a.cn', 'b@b.cn']],
  ['邮箱：a@a.cn', undefined],
  ['', []],
  ['a@a.cn 王强', undefined],
  ['王强，李敏<b@b.cn>', undefined],
  ['王强<>', undefined],
])('parseAddresses finds the addresses in "%s"', (text, addresses) => expect(parseAddresses(text)).toEqual(addresses))

test('a recipient is added only once', () => {
  const wei = { mailAddressBookId: 'c1', account: 'Wei@a.cn', note: '张伟' }
  const typed = ['wei@a.cn', 'b@b.cn', 'B@b.cn'].map(toRecipient)
  // Upper and lower case don't make addresses different, and the first spelling is the one that
  // stays.
  expect(mergeRecipients([wei], typed).map(({ account }) => account)).toEqual(['Wei@a.cn', 'b@b.cn'])
  // The repeated contact is dropped, but c2 stays: its account is empty, so it differs from the
  // first contact by its id.
  expect(mergeRecipients([wei], [wei, { ...wei, mailAddressBookId: 'c2', account: '' }])).toHaveLength(2)
})

test('a mail goes to the current address of a contact', () => {
  const tos = [
    { mailAddressBookId: 'c1', account: 'old@a.cn' },
    { mailAddressBookId: 'b@b.cn', account: 'b@b.cn', isInput: true },
  ]
  const members = [{ mailAddressBookId: 'c1', standardAccount: 'new@a.cn' }]
  const request = toRequest({ tos, css: [], subject: '', files: [] }, '<p>ok</p>', 'm1', members)
  // c1 takes its address from `members`, and the typed recipient, who isn't listed there, keeps
  // its own.
  expect(request).toMatchObject({ tos: ['new@a.cn', 'b@b.cn'], files: [] })
  // `toMatchObject` ignores additional properties, so the absence of this one needs its own check.
  expect(request).not.toHaveProperty('textContent')
})
