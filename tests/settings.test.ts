/*
 * Tests the settings that change an account or the way the app works: password, phone number,
 * closing the account, login by face and large text. The tests use up one-time faults to lose a
 * request or its response, and check that the app reports what really happened on the server.
 * After a change of credentials, they log in with the new ones, as this alone proves that the
 * change was stored.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { clickInDialog, button, holdRequests, waitForUnknownResult, logIn, pause, verifyPhoneNumber, waitForMessage } from './steps'

const settings = '#/pages/bcenterbiz/setting/index/index'
/** Opens the page of a setting by its name, which may also be on a button of that page. */
async function openSetting(phone: Phone, name: string) {
  const pages = phone.page.locator('.page')
  const count = await pages.count()
  await phone.top.getByText(name, { exact: true }).click()
  await pages.nth(count).waitFor()
}

/** The server handles the next call of the path, but the response gets lost. */
const loseResponse = (phone: Phone, path: string) => phone.control('fault', { path, break: 'after' })

async function agreeAndLogIn(phone: Phone, number: string, password: string) {
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, number, password)
  await waitForMessage(phone, '登录成功')
}

test('a new password is accepted only after two equal entries, and is needed for the next login', async () => {
  const phone = await openPhone({ as: '李敏', path: settings })
  await openSetting(phone, '修改密码')
  await button(phone, '修改密码').click()
  await verifyPhoneNumber(phone, '13800000001')
  await phone.top.getByLabel('新密码').fill('qilan456')
  await phone.top.getByLabel('再次输入').fill('qilan457')
  await button(phone, '确认').click()
  await waitForMessage(phone, '两次输入密码不一致，请重新输入')
  await phone.top.getByLabel('再次输入').fill('qilan456')
  // This request never reaches the server, so the old password still holds and the same input can
  // be sent again.
  await phone.control('fault', { path: '/account/sst_10000_retrieve', break: 'before' })
  await button(phone, '确认').click()
  await waitForMessage(phone, '发生错误，请重试')
  await loseResponse(phone, '/account/sst_10000_retrieve')
  // The result can't be checked, either. By then the code is used up, so the next attempt is refused.
  for (let i = 0; i < 2; i++) await phone.control('fault', { path: '/valid_credentials', break: 'before' })
  await button(phone, '确认').dblclick()
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  await pause(phone)
  // The server refuses this attempt, because the code is used up, but the check of the new
  // password now gets through. It shows that the earlier attempt had worked, so the app has to
  // report success.
  await button(phone, '确认').dblclick()
  await waitForMessage(phone, '密码修改成功，请重新登录')
  const account = await phone.page.evaluate(async () => (await fetch('/kolt_rest/authinfo?systemid=velomirask')).json())
  // The page sends its cookies with this request, so a code other than 0 shows that the old login
  // has ended.
  expect(account.code).not.toBe(0)
  await agreeAndLogIn(phone, '13800000001', 'qilan456')
  await phone.top.getByText('138******01').waitFor()
})

test('a new phone number is accepted only if the number is free and verified and the old password is right', async () => {
  const phone = await openPhone({ as: '李敏', path: settings })
  await openSetting(phone, '手机号')
  await button(phone, '更换手机号码').click()
  await phone.top.getByLabel('新密码').fill('qilan456')
  // Each entry breaks one condition: the first number has only 10 digits, the second belongs to
  // another account, and the third is free but comes with a wrong old password. The third number
  // stays in the field for the valid attempt below.
  for (const [number, password, fault] of [
    ['1380000000', 'qilan123', '手机号格式错误，请输入正确的11位手机号'],
    ['13800000002', 'qilan123', '新手机号已被注册'],
    ['13711112222', 'qilan124', '原密码错误'],
  ] as const) {
    await phone.top.getByLabel('新手机号').fill(number)
    await phone.top.getByLabel('原密码').fill(password)
    await button(phone, '下一步').click()
    await waitForMessage(phone, fault)
  }
  await phone.top.getByLabel('原密码').fill('qilan123')
  await button(phone, '下一步').click()
  await loseResponse(phone, '/bcenterorg/org/orgidentities/phone_info')
  await verifyPhoneNumber(phone, '13711112222')
  await waitForMessage(phone, '手机号修改成功，请重新登录')
  await agreeAndLogIn(phone, '13711112222', 'qilan456')
  await phone.top.getByText('我的工作').waitFor()
})

test('after leaving a change of phone number, a refusal reopens the page, and a success opens the login', async () => {
  const phone = await openPhone({ as: '李敏', path: settings })
  await openSetting(phone, '手机号')
  await button(phone, '更换手机号码').click()
  // A country code, spaces and a hyphen are accepted. The number that gets verified is the plain
  // 13711112222.
  await phone.top.getByLabel('新手机号').fill('+86 137 1111-2222')
  await phone.top.getByLabel('原密码').fill('qilan123')
  await phone.top.getByLabel('新密码').fill('qilan456')
  await button(phone, '下一步').click()
  const path = '/bcenterorg/org/orgidentities/phone_info'
  await phone.control('fault', { path, code: 500, msg: '暂不能修改' })
  // Holds the refusal back until the user has left the verification. The wait for 下一步 makes sure
  // of this before the release, or the response could arrive while that page is still open.
  const releaseRefusal = await holdRequests(phone, `**${path}*`)
  await verifyPhoneNumber(phone, '13711112222')
  await phone.page.goBack()
  await button(phone, '下一步').waitFor()
  releaseRefusal()
  await waitForMessage(phone, '暂不能修改')
  // The second attempt has no fault, so the same early return now ends with a success, which has
  // to open the login page from here.
  const release = await holdRequests(phone, `**${path}*`)
  await button(phone, '再次验证').click()
  await phone.page.goBack()
  await button(phone, '下一步').waitFor()
  release()
  await waitForMessage(phone, '手机号修改成功，请重新登录')
  await phone.top.getByText('账号密码登录').waitFor()
})

test('closing an account removes its login from the phone, and a refusal shows the reason', async () => {
  const phone = await openPhone({ as: '赵新', path: settings })
  // The handle points to the store inside the running page. It would become invalid with a reload,
  // so the test must not reload the page before its last line.
  const store = await phone.page.evaluateHandle<any>(`import('/src/store/index.ts').then(({ useStore }) => useStore())`)
  // Plants the data of a quick login, so that the end of the test can show that closing the
  // account clears it.
  await store.evaluate((it) => it.setStore('vSoterMode', { phone: '13800000003' }))
  await openSetting(phone, '注销账号')
  expect(await button(phone, '注销账号').isDisabled()).toBe(true)
  await phone.top.getByText('《平台账号注销须知》').click()
  await phone.page.goBack()
  await phone.top.getByRole('checkbox').click()
  const close = async () => {
    await button(phone, '注销账号').click()
    await button(phone, '注销').click()
  }
  await phone.control('fault', { path: '/bcenterorg/org/orgidentities/blocking', code: 500, msg: '您有未结清的款项' })
  await close()
  await waitForMessage(phone, '您有未结清的款项')
  // A request that gets lost must not count as a closed account: the app says that the result is
  // unknown, and the user can try again.
  await phone.control('fault', { path: '/bcenterorg/org/orgidentities/blocking', break: 'before' })
  await close()
  await waitForUnknownResult(phone)
  await loseResponse(phone, '/bcenterorg/org/orgidentities/blocking')
  await close()
  await clickInDialog(phone)
  await waitForMessage(phone, '注销成功')
  // The app leaves the page automatically.
  await button(phone, '注销账号').waitFor({ state: 'detached' })
  await phone.open('/pages/bcenterbiz/mine/index/index')
  await phone.top.getByText('登录/注册').waitFor()
  expect(await store.evaluate((it) => it.vSoterMode)).toEqual({})
})

test('the login by face can be enabled only with the password, and the switch stays off after a failure', async () => {
  const phone = await openPhone({ as: '李敏', path: settings })
  await button(phone, '退出登录').waitFor()
  // The global appears only once its module has loaded, so the test waits for it before setting
  // the state of the simulated device.
  await phone.page.waitForFunction('"BiometricAuth" in window')
  await phone.page.evaluate(async () => {
    const { BiometricAuth } = window as any
    await BiometricAuth.setBiometryType(2)
    await BiometricAuth.setBiometryIsEnrolled(false)
  })
  // phone.open takes the path without the leading #, which slice(1) removes. The page is opened
  // again after the biometry has changed.
  await phone.open(settings.slice(1))
  const faceSwitch = phone.top.getByRole('switch', { name: '面部识别' })
  await faceSwitch.click()
  await waitForMessage(phone, '请在系统设置中开启面部识别')
  // The page stays open here, so the switch has to ask for the enrolment at each tap instead of
  // remembering the first answer.
  await phone.page.evaluate(() => (window as any).BiometricAuth.setBiometryIsEnrolled(true))
  // Has to be called before the tap that opens the dialog. Without a listener, Playwright
  // dismisses dialogs by itself.
  const handleNextDialog = (accepts: boolean) => phone.page.once('dialog', (dialog) => (accepts ? dialog.accept() : dialog.dismiss()))
  await faceSwitch.click()
  const password = phone.top.getByPlaceholder('请输入密码')
  await expect.poll(() => password.evaluate((it) => it === document.activeElement)).toBe(true)
  await password.fill('qilan124')
  await button(phone, '确认').click()
  await waitForMessage(phone, '密码错误')
  await password.fill('qilan123')
  handleNextDialog(false)
  await button(phone, '确认').click()
  await waitForMessage(phone, '开启失败')
  expect(await faceSwitch.getAttribute('aria-checked')).toBe('false')
  handleNextDialog(true)
  // The password was right, and only the face check failed. The test doesn't enter it again, so
  // the switch must lead straight to the next check.
  await faceSwitch.click()
  await waitForMessage(phone, '开启成功')
  expect(await faceSwitch.getAttribute('aria-checked')).toBe('true')
})

test('the large-text mode needs a confirmation, survives a restart, and can be switched off', async () => {
  const phone = await openPhone({ as: '李敏', path: settings })
  const modes = '/pages/bcenterbiz/setting/setting-mode/index'
  const readFontSize = () => phone.page.evaluate(() => parseFloat(getComputedStyle(document.body).fontSize))
  const before = await readFontSize()
  const switchMode = async (name: string, buttonName: string) => {
    await phone.open(modes)
    await phone.top.getByRole('radio', { name }).click()
    await phone.top.getByText(`是否将APP切换到"${name}"？`).waitFor()
    await button(phone, buttonName).click()
  }
  await switchMode('关怀模式', '取消')
  expect(await readFontSize()).toBe(before)
  await switchMode('关怀模式', '确认')
  await waitForMessage(phone, '已切换')
  // The address without its hash loads the app anew, so the larger text can only come from a
  // stored setting.
  await phone.page.goto(phone.page.url().split('#')[0]!)
  await button(phone, '企业').click()
  await phone.top.getByText('应用中心').waitFor()
  // With a normal size of 16 pixels, the text would have to be larger than 20.
  expect(await readFontSize()).toBeGreaterThan(before * 1.25)
  await switchMode('标准模式', '确认')
  await phone.top.getByRole('button', { name: '切换组织' }).waitFor()
  expect(await readFontSize()).toBe(before)
})
