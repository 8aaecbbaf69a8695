/*
 * Logs users in through links and SMS codes, and follows the login across reloads, expiry and
 * several tabs. The tests compare three places that must agree: the cookies, which all tabs of a
 * browser context share, lifeData in the local storage, and what the page shows. The path
 * /kolt_rest/test/repairs logs in 赵新, and /kolt_rest/test/enter the user in its query. When
 * another tab changes the login, a page asks to be reopened, so a test has to confirm that dialog
 * before it goes on.
 */
import { expect, test } from 'vitest'
import { readSavedInput } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, selectOption, holdRequests, verifyPhoneNumber, waitForMessage } from './steps'

const readLifeData = (phone: Phone) => phone.page.evaluate(() => JSON.parse(localStorage.getItem('lifeData')!))
/**
 * The app's confirmations have the role alertdialog, which separates them from sheets with the
 * role dialog.
 */
const findConfirmation = (phone: Phone) => phone.page.getByRole('alertdialog')
/** Reopens the tab as a phone does after it has ended the browser: without its session storage. */
async function reopenTab({ page }: Phone) {
  await page.evaluate(() => sessionStorage.clear())
  await page.reload()
}

/** The cookies that identify the logged-in user. */
const getLoginCookies = async (phone: Phone) =>
  (await phone.page.context().cookies()).filter(({ name }) => ['JWT', 'JSESSIONID', 'mobile'].includes(name))

test("a link with another user's login asks before switching the account, and hides its token from the address", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.top.getByText('客户拜访').first().waitFor()
  const { origin } = new URL(phone.page.url())
  const link = `${origin}/kolt_rest/test/repairs`

  // Taken before the link is opened, as the reference for the check that merely following the link
  // changes no login cookie.
  const before = await getLoginCookies(phone)
  await phone.page.goto(link)
  await findConfirmation(phone).getByText('此链接将登录赵新的账号，并退出当前的李敏。').waitFor()
  // Other tabs keep using this login.
  expect(await getLoginCookies(phone)).toEqual(before)
  await findConfirmation(phone).getByRole('button', { name: '不切换' }).click()
  await phone.top.getByRole('button', { name: '企业', exact: true }).click()
  await phone.top.getByText('苏州澄湖精密机械有限公司').first().waitFor()
  // After 不切换, the stored user and the mode are those of the phone's own login, not of the link.
  expect(await readLifeData(phone)).toMatchObject({ vMode: 'default', vUserInfo: { accountName: '李敏' } })

  await phone.page.goto(link)
  await findConfirmation(phone).getByRole('button', { name: '切换账号' }).click()
  const search = phone.top.getByRole('button', { name: '搜索' })
  await search.waitFor()
  // The enterprises belong to the former account, so the switch has to empty them along with
  // replacing the user.
  expect(await readLifeData(phone)).toMatchObject({ vUserInfo: { accountName: '赵新' }, vUnits: [], vCurrentUnit: {} })
  expect(phone.page.url()).not.toContain('JWT')
  // The router state in the history could keep the token even if the address no longer shows it,
  // so both are checked.
  expect(await phone.page.evaluate(() => JSON.stringify(history.state))).not.toContain('JWT')
  // The new login must survive the loss of the session storage, as the token can no longer be read
  // from the address.
  await reopenTab(phone)
  await search.waitFor()

  // Customers log in by SMS, not by password.
  await phone.control('expire')
  await phone.top.getByLabel('手机号').fill('13800000003')
  await search.click()
  await phone.top.getByRole('heading', { name: '输入手机号' }).waitFor()
  await phone.page.goBack()
  await phone.page.waitForTimeout(500)
  // Going back returns to an earlier history entry, which must not bring the token back into the
  // address.
  expect(phone.page.url()).not.toContain('JWT')
})

test('a login in one tab restarts the other tabs, and a logout removes the cookies', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { origin } = new URL(phone.page.url())
  const settingsButton = phone.top.getByRole('button', { name: '设置' })
  await phone.top.getByText('我的', { exact: true }).click()
  await settingsButton.waitFor()
  // A tab of the same context shares cookies and local storage with the first one, so a login here
  // also changes the login there.
  const otherTab = await phone.page.context().newPage()
  await otherTab.goto(`${origin}/kolt_rest/test/enter?name=王强`)
  await findConfirmation(phone).getByText('王强已在此浏览器的另一个页面登录，本页将重新打开。').waitFor()
  await findConfirmation(phone).getByRole('button').click()
  await phone.top.getByText('王强').first().waitFor()
  // One cookie for each of the three names that getLoginCookies looks for. The logout below must
  // remove all of them, not just the token.
  expect(await getLoginCookies(phone)).toHaveLength(3)

  await settingsButton.click()
  await phone.top.getByText('退出登录').click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '退出成功')
  expect(await getLoginCookies(phone)).toEqual([])
  await otherTab.getByText('已在此浏览器的另一个页面退出登录，本页将重新打开。').waitFor()

  await otherTab.goto(`${origin}/kolt_rest/test/enter?name=王强`)
  await findConfirmation(phone).getByRole('button').click()
  await phone.top.getByText('王强').first().waitFor()
})

test("a customer's input is restored after the next login, and no empty form opens above it", async () => {
  const phone = await openPhone()
  const { page, top } = phone
  const { origin } = new URL(page.url())
  // Without following the redirect, the test can read its target and change it: the link then asks
  // for the create form instead of the list. The target is joined to the origin, so it has to be a
  // path.
  const link = await page.request.get(`${origin}/kolt_rest/test/repairs`, { maxRedirects: 0 })
  await page.goto(origin + link.headers().location!.replace('outerChainMode=query', 'openCreateWindow=true'))
  const description = top.getByLabel('故障描述')
  const expectRestored = () => expect.poll(() => description.inputValue()).toBe('主轴异响')
  await description.fill('主轴异响')
  // Input is saved some time after typing. Reloading before the text is in the storage would lose
  // it and make the test fail by chance.
  await expect.poll(() => readSavedInput(phone)).toContain('主轴异响')
  await phone.control('expire')
  await reopenTab(phone)
  await top.getByRole('checkbox').click()
  await top.getByLabel('手机号').fill('13800000003')
  await button(phone, '下一步').click()
  await verifyPhoneNumber(phone, '13800000003')
  await expectRestored()

  const otherTab = await page.context().newPage()
  await otherTab.goto(`${origin}/kolt_rest/test/enter?name=赵新#/pages/bcenterbiz/setting/index/index`)
  await otherTab.getByText('退出登录').click()
  await otherTab.getByRole('button', { name: '确认' }).click()
  const dialogTypes: string[] = []
  // A browser dialog, such as the question whether to leave a page with unsaved input, would block
  // the reload. It is accepted to keep the test moving, and recorded so that the expectation below
  // fails.
  page.once('dialog', (dialog) => {
    dialogTypes.push(dialog.type())
    void dialog.accept()
  })
  await button(phone, '重新打开').click()
  await top.getByRole('heading', { name: '输入手机号' }).waitFor()
  expect(dialogTypes).toEqual([])
  // The input outlives a logout too: when the same user logs in from the other tab, the reopened
  // page shows it again.
  await otherTab.goto(`${origin}/kolt_rest/test/enter?name=赵新`)
  await button(phone, '重新打开').click()
  await expectRestored()

  await top.getByLabel('报修人').fill('赵新')
  await top.getByLabel('手机号').fill('13800000003')
  await selectOption(phone, '设备类型')
  // The returned release function is ignored on purpose of the scenario: the save stays
  // unanswered, so the reload hits it in the middle of sending.
  await holdRequests(phone, /repair-create\/excuter/, { word: 'dataCreateFunctionSaveFormData' })
  await button(phone, '保存').click()
  // The saved input notes that a save was under way. Reloading before this note is stored would
  // test an ordinary restore.
  await expect.poll(() => readSavedInput(phone)).toContain('"wasSending":true')
  // The listener must exist before the reload. Waiting for the list makes sure that the page has
  // loaded its data before 继续填写 is pressed.
  const rows = page.waitForResponse(/getFormDataList/)
  await page.reload()
  await rows
  await page.getByRole('button', { name: '继续填写' }).click()
  await expectRestored()
})

// Nobody is logged in on this phone, so there is no account to switch from: the link logs in
// without a question and just names the user.
test('a login by a link shows whose account it is', async () => {
  const phone = await openPhone()
  const { origin } = new URL(phone.page.url())
  await phone.page.goto(`${origin}/kolt_rest/test/repairs`)
  await waitForMessage(phone, '已登录赵新的账号')
})

/**
 * Both links to a record use these values, so they must lead to the same form, recognizable by
 * 拜访目的.
 */
const record = { bizId: 'crm', functionId: 'visit-create', systemid: 'velomirask' }
/**
 * The query is part of the fragment, after the # and the page path, and so isn't sent to the
 * server with the request for the page.
 */
const addressOf = (page: string, query: object) => `#${page}?${new URLSearchParams({ ...query })}`

// The first two addresses carry a token that isn't valid, the third has none. In each case the
// phone's own login should be used if there is one.
test.each([
  ['a record', addressOf('/pages/customized/vtq/index', { JWT: 'old', toPath: 'form-page', vmode: 'default', ...record }), '拜访目的'],
  ['the registration of an enterprise', addressOf('/pages/bcenterbiz/enterprise-settlement/index', { JWT: 'old' }), '提交申请'],
  ['a shared record', addressOf('/pages/enterprise/form-page/index', { fromPage: 'shared', ...record }), '拜访目的'],
])("a link to %s without a valid login uses the phone's login, otherwise an SMS login", async (_, path, expectedText) => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const { origin } = new URL(page.url())
  // Going straight to an address that differs only in its fragment wouldn't load the document
  // again. The blank page in between forces a full start, as when a link is opened from another
  // app.
  await page.goto('about:blank')
  await page.goto(`${origin}/${path}`)
  await top.getByText(expectedText).first().waitFor()
  expect(await readLifeData(phone)).toMatchObject({ vUserInfo: { accountName: '李敏' } })

  // The second phone uses the same server but has no login. After the SMS code it must arrive at
  // the page that the link named, not at a start page.
  const other = await openPhone({ path, sameServerAs: phone })
  await other.top.getByRole('heading', { name: '输入手机号' }).waitFor()
  await other.top.getByRole('checkbox').click()
  await other.top.getByLabel('手机号').fill('13800000001')
  await button(other, '下一步').click()
  await verifyPhoneNumber(other, '13800000001')
  await other.top.getByText(expectedText).first().waitFor()
})
