/*
 * Takes users through login, registration and password reset while sessions expire, responses get
 * lost or pages load slowly, and checks where they end up and which input survives. Many tests
 * start from expireInForm, which leaves a form with unsaved input below the login page. A login
 * can expire in two ways here: a fault makes one save report it, while the expire call ends the
 * session on the server, which the page notices at its next request. Waits for requests are
 * created before the tap that causes them, since they don't see earlier ones.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, logIn, verifyPhoneNumber, waitForMessage } from './steps'

const loginPage = '#/pages/bcenterbiz/login/index/index'
const customers = '/bizs/run_crm/functions'

/** Also waits a second: until then an expired login doesn't open the login page again. */
async function goBack(phone: Phone) {
  await button(phone, '返回').click()
  await phone.page.waitForTimeout(1100)
}

/** Edits a record whose save finds the login expired. */
async function expireInForm(storedData = {}) {
  const phone = await openPhone({ as: '李敏', path: '#/pages/bcenterbiz/login/login-protocol/index' })
  const list = { acture: 'getFormDataList', systemid: 'velomirask', as: '李敏', path: `${customers}/customer-list/excuter` }
  const { aaData } = await phone.control<{ aaData: { id: string }[] }>('act', list)
  await phone.page.evaluate((more) => {
    // Adds to the stored data instead of replacing it, because the login of the user is kept there
    // as well. Equal keys take the new value.
    localStorage.setItem('lifeData', JSON.stringify({ ...JSON.parse(localStorage.getItem('lifeData')!), ...more }))
  }, storedData)
  const record = new URLSearchParams({ bizId: 'crm', functionId: 'customer-edit', dataId: aaData[0]!.id })
  // Changing the hash opens the form without reloading the document.
  await phone.page.evaluate((query) => (location.hash = `/pages/enterprise/form-page/index?${query}`), String(record))
  await phone.top.getByLabel('联系人').fill('新联系人')
  await saveAndReachLogin(phone)
  return phone
}

async function saveWithExpiredLogin(phone: Phone) {
  // The command limits the fault to saving. Loading the record uses the same path and has to keep
  // working.
  await phone.control('fault', { path: `${customers}/customer-edit/excuter`, command: 'dataUpdateFunctionSaveFormData', code: 40103 })
  await button(phone, '保存').click()
}

async function saveAndReachLogin(phone: Phone) {
  await saveWithExpiredLogin(phone)
  await phone.top.getByText('账号密码登录').waitFor()
}

test('after a wrong password, the phone number and the accepted agreement stay', async () => {
  const phone = await openPhone({ path: loginPage })
  // Some servers start a session with an HttpOnly cookie, which the login has to keep.
  await phone.page.context().addCookies([{ url: phone.page.url(), name: 'JSESSIONID', value: 'begun', httpOnly: true }])
  const requestSent = phone.page.waitForRequest(/mobile_auth/)
  await logIn(phone, '138 0000 0001', 'wrong123')
  await button(phone, '同意并登录').click()
  // allHeaders is needed here, as headers() leaves out cookies. The cookie is HttpOnly, so scripts
  // in the page can't see whether it was lost.
  expect((await (await requestSent).allHeaders()).cookie).toContain('JSESSIONID=begun')
  await waitForMessage(phone, '账号或密码错误')
  expect(await phone.top.getByLabel('手机号').inputValue()).toBe('13800000001')
  // The agreement isn't accepted again, so this login succeeds only if the first acceptance has
  // been kept. The number above shows that blanks are removed from the input.
  await logIn(phone, '13800000001')
  await waitForMessage(phone, '登录成功')
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
})

test('if the login expires while a form is open, the input stays, with or without a new login', async () => {
  const phone = await expireInForm()
  // First without a new login: the user just returns to the form. The next save then meets another
  // expired login and covers the other case.
  await goBack(phone)
  expect(await phone.top.getByLabel('联系人').inputValue()).toBe('新联系人')
  await saveAndReachLogin(phone)
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
})

test('after a start with an expired login, the next login restores the input', async () => {
  const phone = await openPhone({ as: '李敏' })
  const purpose = phone.top.getByLabel('拜访目的')
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await purpose.fill('年度回访')
  await phone.control('expire')
  // The reload empties the page's memory, so the input can come back only from what the browser
  // has stored.
  await phone.page.reload()
  await phone.top.getByText('账号密码登录').waitFor()
  await goBack(phone)
  await button(phone, '立即登录').first().click()
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await expect.poll(() => purpose.inputValue()).toBe('年度回访')
})

test("a lost response at the start doesn't end the login", async () => {
  const phone = await openPhone({ as: '李敏' })
  const purpose = phone.top.getByLabel('拜访目的')
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await purpose.fill('年度回访')
  // No answer is not the same as an expired login. If the page confused them, it would show the
  // login instead of restoring the form.
  await phone.control('fault', { path: '/authinfo', break: 'before' })
  await phone.page.reload()
  await expect.poll(() => purpose.inputValue()).toBe('年度回访')
})

test('data that failed to load because of an expired login loads after the next login', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/pages/bcenterbiz/setting/index/index' })
  await button(phone, '退出登录').waitFor()
  await phone.control('expire')
  // The page opens, but its request for data finds the session ended. After the login, the data
  // has to appear without the user opening the page again.
  await phone.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle: '加入组织', pageState: 3 })
  await phone.top.getByText('账号密码登录').waitFor()
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await phone.top.getByText('常州华东电机').waitFor()
})

test("a second user who logs in doesn't see the form of the first user", async () => {
  const phone = await expireInForm()
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000003')
  await waitForMessage(phone, '登录成功')
  await phone.top.getByText('未加入组织').waitFor()
  // Searches the whole document, not just the top page: the first user's form must be removed,
  // since a hidden one could be reached by going back.
  expect(await phone.page.getByLabel('联系人').count()).toBe(0)
})

test('a login without a connection shows one message and can be retried, and a double tap logs in once', async () => {
  const phone = await openPhone({ path: loginPage })
  await phone.top.getByRole('checkbox').click()
  await phone.page.context().setOffline(true)
  await logIn(phone, '13800000002')
  await waitForMessage(phone, '没有网络')
  await phone.page.context().setOffline(false)
  expect(await phone.top.getByLabel('手机号').inputValue()).toBe('13800000002')
  const sentUrls: string[] = []
  // Registered after the offline attempt, so that this one isn't counted. The delay below keeps
  // the request open while the second tap of the double tap arrives.
  phone.page.on('request', (request) => request.url().includes('/mobile_auth') && sentUrls.push(request.url()))
  await phone.control('fault', { path: '/aggregation/mobile_auth', delay: 300 })
  await button(phone, '登录').dblclick()
  await waitForMessage(phone, '登录成功')
  expect(sentUrls).toHaveLength(1)
})

/** The code of 我的文件. */
const nextPageCode = /my-file-index-.*js/

/** Opens a login after which 我的文件 follows, and accepts the agreement. */
async function openLoginBeforeFiles(phone: Phone) {
  await phone.open('/pages/bcenterbiz/login/index/index', { routeAfterLogin: { url: '/pages/bcenterbiz/mine/my-file/index' } })
  await phone.top.getByRole('checkbox').click()
}

test('if the user taps the agreement box while the page after the login loads, the page still opens', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/login/login-protocol/index' })
  await openLoginBeforeFiles(phone)
  const release = await holdRequests(phone, nextPageCode)
  const requestSent = phone.page.waitForRequest(nextPageCode)
  await logIn(phone, '13800000001')
  // The login has succeeded by now, and the next page is still waiting for its code. This is the
  // moment in which a tap on the box could interfere.
  await requestSent
  // On a busy machine, the loading overlay already covers the box.
  await phone.top.getByRole('checkbox').dispatchEvent('click')
  release()
  await phone.top.getByText('我的文件').waitFor()
})

test('if the user opens the terms during the login, the login page still closes', async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/login/login-protocol/index' })
  await openLoginBeforeFiles(phone)
  const release = await holdRequests(phone, /mobile_auth/)
  await logIn(phone, '13800000001')
  await button(phone, '《隐私条款》').click()
  // The terms now cover the login page, so the login finishes while its page is not on top. It has
  // to be taken out from below, or going back from the files would lead to it.
  await phone.top.getByText('账号密码登录').waitFor({ state: 'hidden' })
  release()
  await phone.top.getByText('我的文件').waitFor()
  await phone.page.goBack()
  await phone.top.getByText('我的文件').waitFor({ state: 'hidden' })
  expect(await phone.top.getByText('账号密码登录').count()).toBe(0)
})

test("if the page after the login can't be loaded, the login page closes", async () => {
  const phone = await openPhone({ path: '#/pages/bcenterbiz/login/login-protocol/index' })
  await openLoginBeforeFiles(phone)
  await phone.page.route(nextPageCode, (call) => call.abort())
  await logIn(phone, '13800000001')
  await waitForMessage(phone, '页面打开失败，请检查网络后重试')
  await phone.top.getByText('账号密码登录').waitFor({ state: 'hidden' })
})

test("if the page after the login of another user can't be loaded, the home page opens, not the form of the first user", async () => {
  const phone = await expireInForm()
  // Puts the first user's form directly below the next login page. If a failed page merely closed
  // the login, the second user would land on that form, so the home page has to replace it.
  await goBack(phone)
  await openLoginBeforeFiles(phone)
  await phone.page.route(nextPageCode, (call) => call.abort())
  await logIn(phone, '13800000003')
  await phone.top.getByText('未加入组织').waitFor()
  expect(await phone.page.getByLabel('联系人').count()).toBe(0)
})

test('an SMS code logs in, and can be entered or sent again after an error', async () => {
  const phone = await openPhone({ path: loginPage })
  await button(phone, '更多登录方式').click()
  await button(phone, '短信验证码登录').click()
  await phone.top.getByLabel('手机号').fill('13800000002')
  await button(phone, '下一步').click()
  await button(phone, '同意并登录').click()
  await verifyPhoneNumber(phone, '13800000002', '1234')
  await waitForMessage(phone, '短信验证码错误或已过期')
  await phone.control('fault', { path: '/mobile_auth', break: 'before' })
  // The keyboard types into whatever has the focus, so the field must have it again after the
  // error. The last digit sends the code without a tap.
  await phone.top.locator('input:focus').waitFor()
  await phone.page.keyboard.type('8888')
  await waitForMessage(phone, '发生错误，请重试')
  // Sends the code already entered once more, without typing.
  await button(phone, '再次验证').click()
  await waitForMessage(phone, '登录成功')
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
})

test('a new account can log in after a password reset', async () => {
  const phone = await openPhone({ path: loginPage })
  await phone.top.getByRole('checkbox').click()
  await button(phone, '去注册').click()
  await phone.top.getByLabel('手机号').fill('13711112222')
  await phone.top.getByLabel('密码', { exact: true }).fill('first123')
  await button(phone, '下一步').click()
  await verifyPhoneNumber(phone, '13711112222')
  await waitForMessage(phone, '注册成功')

  await button(phone, '忘记密码').click()
  // The phone number isn't entered here; the page has to take it over from the registration.
  await button(phone, '下一步').click()
  await verifyPhoneNumber(phone, '13711112222')
  await phone.top.getByText('设置密码').waitFor()
  await phone.top.getByLabel('密码', { exact: true }).fill('second123')
  await phone.top.getByLabel('确认密码').fill('second12')
  await button(phone, '下一步').click()
  await waitForMessage(phone, '两次输入密码不一致，请重新输入')
  await phone.top.getByLabel('确认密码').fill('second123')
  await button(phone, '下一步').click()
  await waitForMessage(phone, '重置密码成功，请重新登录')
  // Neither number nor password is typed, so the login page must have received the new password
  // from the reset.
  await button(phone, '登录').click()
  await waitForMessage(phone, '登录成功')
})

test("if the user leaves the password reset, a late response doesn't ask for an SMS code", async () => {
  const phone = await openPhone({ path: loginPage })
  await phone.top.getByRole('checkbox').click()
  await phone.top.getByLabel('手机号').fill('13800000002')
  await button(phone, '忘记密码').click()
  const release = await holdRequests(phone, /person_check/)
  const requestSent = phone.page.waitForRequest(/person_check/)
  await button(phone, '下一步').click()
  await requestSent
  await button(phone, '返回').click()
  await phone.top.getByLabel('密码', { exact: true }).fill('qilan')
  const responseReceived = phone.page.waitForResponse(/person_check/)
  release()
  await responseReceived
  // These digits complete the password in the focused field: qilan becomes qilan123. If the late
  // response opened the SMS page, the digits would land there and the login would fail.
  await phone.page.keyboard.type('123')
  await button(phone, '登录').click()
  await waitForMessage(phone, '登录成功')
})

test('on a login page opened by a link, a new phone number creates an account and opens the linked page', async () => {
  const next = { type: 'redirect', url: '/pages/enterprise/form-page/index', params: { bizId: 'crm', functionId: 'customer-create' } }
  const query = new URLSearchParams({ fromPage: 'outer_chain', routeAfterLogin: JSON.stringify(next) })
  const phone = await openPhone({ as: '王强', path: `${loginPage}?${query}` })
  await phone.control('expire')
  await phone.top.getByRole('checkbox').click()
  // Opened by a link, the login has no page to go back to.
  expect(await button(phone, '返回').count()).toBe(0)
  await phone.top.getByLabel('手机号').fill('13711113333')
  await button(phone, '下一步').click()
  // The request of the linked form shows that this form has opened after the registration.
  const requestSent = phone.page.waitForResponse(/customer-create/)
  await verifyPhoneNumber(phone, '13711113333')
  await requestSent
  // The fetch sends the page's own cookies, so the answer names the user of the current session.
  // It must be the new account and not 王强, as whom the page was started.
  const account = await phone.page.evaluate(async () => (await fetch('/kolt_rest/authinfo?systemid=raruzovezer')).json())
  expect(account.data.attributes.phone).toBe('13711113333')
  // The cashier identifies the user by the session.
  const { vJSESSIONID, vUserInfo } = await phone.page.evaluate(() => JSON.parse(localStorage.getItem('lifeData')!))
  // The stored values have to match the server's. Leftovers of the earlier user would point the
  // cashier to the wrong person.
  expect([vJSESSIONID, vUserInfo.accountId]).toEqual([account.data.attributes.JSESSIONID, account.data.accountId])
})

test('if the response to a registration by a link was lost, the user can log in with another SMS code', async () => {
  const next = { type: 'redirect', url: '/pages/enterprise/form-page/index', params: { bizId: 'crm', functionId: 'customer-create' } }
  const query = new URLSearchParams({ fromPage: 'outer_chain', routeAfterLogin: JSON.stringify(next) })
  const phone = await openPhone({ path: `${loginPage}?${query}` })
  await phone.top.getByRole('checkbox').click()
  await phone.top.getByLabel('手机号').fill('13711114444')
  await button(phone, '下一步').click()
  // The account is created, but the page gets no answer. Registering again wouldn't help, so the
  // user is asked to verify the number once more, which now logs in to the existing account.
  await phone.control('fault', { path: '/orgidentities/fastregister_login', break: 'after' })
  await verifyPhoneNumber(phone, '13711114444')
  await waitForMessage(phone, '注册成功，请再次验证手机号登录')
  await button(phone, '下一步').click()
  const requestSent = phone.page.waitForResponse(/customer-create/)
  await verifyPhoneNumber(phone, '13711114444')
  await requestSent
})

test('biometric login works for a user who has enabled it and has logged in by password before', async () => {
  // The stored entry enables biometric login for this number. The password login that follows is
  // the other condition.
  const phone = await expireInForm({ vSoterMode: { phone: '13800000001' } })
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await button(phone, '保存').waitFor()
  await phone.page.waitForFunction('"BiometricAuth" in window')
  await phone.page.evaluate(async () => {
    const { BiometricAuth } = window as any
    await BiometricAuth.setBiometryType(2)
    await BiometricAuth.setBiometryIsEnrolled(true)
  })
  // In the browser, a dialog takes the place of the biometric prompt. The handler must be set
  // before the save that leads to the prompt, and serves one dialog: here it cancels, further down
  // it accepts.
  phone.page.once('dialog', (dialog) => dialog.dismiss())
  await saveAndReachLogin(phone)
  await waitForMessage(phone, '登录失败，用户取消授权。请用其他登录方式')
  expect(await phone.top.getByLabel('手机号').inputValue()).toBe('13800000001')
  await goBack(phone)
  phone.page.once('dialog', (dialog) => dialog.accept())
  await saveWithExpiredLogin(phone)
  await waitForMessage(phone, '登录成功')
  // The biometric login returns to the form with its input, so the save can simply be repeated.
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
})
