/*
 * Drives the app in a browser page through identity verification, the application of an
 * enterprise, account switching, downloads and subscribed services, then checks the pure helpers
 * for dates, names and folders. A browser test opens its own phone as a named user and uses
 * `phone.control` to set a fault, expire the login or decide a review. A fault has to be set
 * before the request that shall meet it. Much of the checking is about what survives a failure:
 * typed input, chosen photos, and the number of submissions.
 */
import { expect, test } from 'vitest'
import { readFolder } from '../src/pages/bcenterbiz/mine/my-file/local-files'
import { maskName, nextDay, parseBack, parseFront, parseIdNumber } from '../src/pages/bcenterbiz/setting/certification/person-form'
import { readSavedInput } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, logIn, pause, verifyPhoneNumber, waitForMessage } from './steps'

const certification = '/pages/bcenterbiz/setting/certification/index'
const settlement = '/pages/bcenterbiz/enterprise-settlement/index'
/**
 * Uploads share these bytes, so the name is the only part of a file that differs between them.
 */
const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

/**
 * Returns as soon as the file is handed over, before it is stored or recognised, so callers wait
 * for a text that shows the result. `nth` counts from 0 among buttons with the same label.
 */
async function uploadPhoto(phone: Phone, label: string, name: string, nth = 0) {
  // Not awaited here: the chooser opens only through the click below, so awaiting it first would
  // hang, and listening after the click could miss it.
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByRole('button', { name: label }).nth(nth).click()
  await (await chooser).setFiles({ name: `${name}.png`, mimeType: 'image/png', buffer: picture })
}

/**
 * The returned array keeps growing as requests are made. Call this before the tap to be counted,
 * as earlier requests are not included.
 */
function recordPosts(phone: Phone, part: string): string[] {
  const sent: string[] = []
  // The event fires when a request is issued, so one whose response gets lost counts too.
  phone.page.on('request', (request) => request.method() === 'POST' && request.url().includes(part) && sent.push(request.url()))
  return sent
}

/** Uploads both sides of the identity card, and fills in the remaining fields. */
async function fillIdentity(phone: Phone) {
  await uploadPhoto(phone, '上传身份证正面', '正面')
  // The recognised text has to appear first, because no other photo can be selected while one is
  // being read.
  await phone.top.getByText('赵新 320503**********10').waitFor()
  await uploadPhoto(phone, '上传身份证反面', '反面')
  await phone.top.getByText('有效期至 2038-06-12').waitFor()
  // With a field still empty, this button names what is missing instead of going on. Recognition
  // has filled everything but 民族.
  await button(phone, '下一步').click()
  await phone.top.getByText('还需填写：民族').waitFor()
  await phone.top.getByRole('button', { name: /^民族/ }).click()
  // Nothing is chosen in the picker, so it confirms the value with which it opened.
  await phone.page.getByRole('button', { name: '确认' }).click()
  await phone.top.getByText('已全部填写').waitFor()
}

test('while a selected photo is still being read, for example from a cloud, no other photo can be selected', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(certification)
  await phone.page.evaluate(() => {
    // Taken before the replacement; otherwise the new function would call itself without end.
    const { arrayBuffer } = Blob.prototype
    Blob.prototype.arrayBuffer = async function () {
      // One second is long enough for the notice to be seen while the file is read.
      await new Promise((done) => setTimeout(done, 1000))
      return arrayBuffer.call(this)
    }
  })
  await uploadPhoto(phone, '上传身份证正面', '正面')
  await phone.page.locator('.notice-loading.mask').getByText('上传中').waitFor()
  await phone.top.getByText('赵新 320503**********10').waitFor()
  // `count` doesn't wait, so this holds only if the notice is gone by the time the recognised data
  // shows.
  expect(await phone.page.locator('.notice-loading').count()).toBe(0)
})

test("a photo that couldn't be stored or recognised doesn't count as uploaded, and can be retried or replaced", async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(certification)
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await uploadPhoto(phone, '上传身份证正面', '正面')
  await phone.top.getByText('空间已满').waitFor()
  // The photo is visible but not stored, so the page still asks for the front.
  await button(phone, '下一步').click()
  await waitForMessage(phone, '请上传身份证正面')

  // The first retry gets past the storage and fails at recognition; the second one succeeds, as
  // the fault is used up.
  await phone.control('fault', { path: '/ocr/recognitionImg4Biz', break: 'before' })
  await button(phone, '点击重试').click()
  await phone.top.getByText('发生错误，请重试').waitFor()
  await pause(phone)
  await button(phone, '点击重试').click()
  await phone.top.getByText('赵新 320503**********10').waitFor()

  await uploadPhoto(phone, '上传身份证反面', '模糊')
  await phone.top.getByText('图片模糊，请重新拍摄').waitFor()
  // The front has such a button as well; the last one belongs to the back.
  await phone.top.getByRole('button', { name: '删除' }).last().click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await uploadPhoto(phone, '上传身份证反面', '长期')
  await waitForMessage(phone, "系统无法识别截止日期，如果为'长期'，请手动选填2099年")

  // Taps the first of these buttons, which is that of the front. The blurred photo takes the tick
  // from the name but leaves the fields filled, so only 民族 and the expiry date are reported below.
  await uploadPhoto(phone, '重新上传', '模糊')
  await phone.top.getByText('图片模糊，请重新拍摄').waitFor()
  await button(phone, '下一步').click()
  await phone.top.getByText('还需填写：民族、证件有效截止日期').waitFor()
  // Only the back confirms its data.
  const tickBeside = (label: string) => phone.top.locator('.d-form-item', { hasText: label }).locator('.body > .d-icon')
  expect([await tickBeside('姓名').count(), await tickBeside('签发机关').count()]).toEqual([0, 1])
})

test('identity data is submitted only once, despite a double tap and a lost response', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open('/pages/bcenterbiz/setting/index/index')
  await phone.top.getByText('实名认证').click()
  await fillIdentity(phone)
  const sent = recordPosts(phone, '/authentication')
  // With `after`, the server handles the request and only its answer is lost. The page must find
  // out that the review has begun instead of sending the data again.
  await phone.control('fault', { path: '/bcenterorg/org/orgidentities/m003/authentication', break: 'after' })
  await button(phone, '提交').dblclick()
  await phone.top.getByText('正在审核，请耐心等待').waitFor()
  // Passes at once if the notice is absent, and fails if it stays for more than a second.
  await phone.page.getByText('没有收到服务器的答复').waitFor({ state: 'detached', timeout: 1000 })
  expect(sent).toHaveLength(1)
  await phone.top.getByRole('button', { name: '返回' }).last().click()
  await phone.top.getByText('审核中').waitFor()

  await phone.control('reviewPerson', { name: '赵新', result: '1' })
  await phone.top.getByText('实名认证').click()
  // An approved identity is shown masked: the name keeps its first character, the number its first
  // six and last two of 18.
  await phone.top.getByText('赵*').waitFor()
  await phone.top.getByText('320503**********10').waitFor()
})

test('the photos and fields of an identity verification stay after an expired login and after closing the page', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(certification)
  await fillIdentity(phone)
  await phone.control('expire')
  await button(phone, '提交').click()
  // The expired login turns the submission into a login page, whose checkbox has to be ticked
  // first.
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000003')
  await phone.top.getByText('已全部填写').waitFor()

  await phone.page.goBack()
  await phone.page.goBack()
  await phone.open(certification)
  await phone.top.getByText('有效期至 2038-06-12').waitFor()
  const sent = recordPosts(phone, '/authentication')
  // The second tap must not count as one on 提交, which appears with the next step. Hence no request
  // is expected until the separate tap further down.
  await button(phone, '下一步').dblclick()
  await button(phone, '提交').waitFor()
  expect(sent).toHaveLength(0)
  await pause(phone)
  await button(phone, '提交').click()
  await phone.top.getByText('正在审核，请耐心等待').waitFor()
})

test('if the login expires before the upload of a photo, the upload can be retried after the next login', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(certification)
  // Waits for the page to load, so that the upload is what meets the expired login.
  await phone.top.getByRole('button', { name: '上传身份证正面' }).first().waitFor()
  await phone.control('expire')
  await uploadPhoto(phone, '上传身份证正面', '正面')
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000003')
  // The chosen file is still there after the login; no chooser opens again.
  await button(phone, '点击重试').click()
  await phone.top.getByText('赵新 320503**********10').waitFor()
})

test('a photo of the business licence fills in the application, which can be repeated after a refusal', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(settlement)
  await button(phone, '提交申请').click()
  await waitForMessage(phone, '请完整填写企业信息')
  await phone.top.getByLabel('企业名称').fill('星湖')
  const code = phone.top.getByLabel('社会统一信用代码')
  await code.fill('12345')
  await button(phone, '提交申请').click()
  await waitForMessage(phone, '请输入正确的社会统一信用代码')
  // Typed with blanks and small letters; a photo without text changes nothing.
  await code.fill('')
  // Typing key by key runs the field's own correction: the blank is dropped and the letters become
  // capitals, which leaves 18 characters.
  await code.pressSequentially('91320594 ma1x7q2e63')
  await uploadPhoto(phone, '扫描证件添加', '空白')
  await phone.top.getByText('没有识别出文字').waitFor()
  expect([await phone.top.getByLabel('企业名称').inputValue(), await code.inputValue()]).toEqual(['星湖', '91320594MA1X7Q2E63'])
  const sent = recordPosts(phone, '/fastregister/')
  // Keeps the recognition pending until `release` is called, so that the next tap on 提交申请 falls
  // into that time. `force` lets Playwright tap even if something covers the button.
  const release = await holdRequests(phone, /recognitionImg4Biz/)
  await uploadPhoto(phone, '重新上传', '执照')
  // The old name is not submitted while the new one is read.
  await button(phone, '提交申请').click({ force: true })
  release()
  // Polls because `inputValue` returns the present value without waiting for the recognised one.
  await expect.poll(() => phone.top.getByLabel('企业名称').inputValue()).toBe('苏州星湖智能装备有限公司')

  await phone.control('fault', { path: '/bcenterorg/orgunits/fastregister/v20240118', break: 'before' })
  await button(phone, '提交申请').click()
  await waitForMessage(phone, '发生错误，请重试')
  await button(phone, '提交申请').dblclick()
  await phone.top.getByText('正在等待平台审核通过。。。').waitFor()
  // One request broke and one came from the double tap; the forced tap during recognition sent
  // none.
  expect(sent).toHaveLength(2)

  await phone.control('reviewEnterprise', { name: '赵新', result: 'UNPASS', replay: '执照照片不清晰' })
  await phone.page.goBack()
  await phone.open(settlement)
  await phone.top.getByText('入驻失败：执照照片不清晰').waitFor()
  // The refused data is read-only until 重新入驻 is tapped. The last `fill` waits for an editable
  // field, so it fails if the tap didn't unlock it.
  expect(await code.isEditable()).toBe(false)
  await button(phone, '重新入驻').click()
  await code.fill('91320594MA1X7Q2E63')
})

test('after a lost response, submitting a corrected application shows that the first application is under review', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(settlement)
  const name = phone.top.getByLabel('企业名称')
  await name.fill('星湖智能')
  await phone.top.getByLabel('社会统一信用代码').fill('91320594MA1X7Q2E63')
  await phone.control('fault', { path: '/bcenterorg/orgunits/fastregister/v20240118', break: 'after' })
  // The query for the state fails too, so the page can't learn that the application arrived and
  // has to ask for a retry.
  await phone.control('fault', { path: '/bcenterorg/orgunits/fastregisterState', break: 'before' })
  await button(phone, '提交申请').click()
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  await name.fill('苏州星湖智能装备有限公司')
  await button(phone, '提交申请').click()
  await waitForMessage(phone, '您的入驻申请正在审核中')
  // The message about the first application must not replace what was typed for the second.
  expect(await name.inputValue()).toBe('苏州星湖智能装备有限公司')
})

test('the data of a legal representative is checked, confirmed with an SMS code, and kept after a refusal', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(settlement)
  await uploadPhoto(phone, '扫描证件添加', '执照')
  // The licence's button has changed its label by now, so the first one left is that of the
  // identity card.
  await uploadPhoto(phone, '扫描证件添加', '身份证')
  await expect.poll(() => readSavedInput(phone)).toContain('"openChecked":true')
  // The device doesn't store the identity card, only that there is a legal representative.
  await phone.page.reload()
  await phone.top.getByText('还需填写：法人姓名、法人证件号码、法人电话').waitFor()
  // Two such buttons show that neither photo came back after the reload; index 1 is the
  // representative's.
  await phone.top.getByRole('button', { name: '扫描证件添加' }).nth(1).waitFor()
  await uploadPhoto(phone, '扫描证件添加', '身份证', 1)
  await phone.top.getByLabel('法人电话').fill('13800000003')
  await phone.top.getByLabel('法人姓名').fill('赵新2')
  await button(phone, '提交申请').click()
  await waitForMessage(phone, '法人姓名只能是中文或英文')
  await phone.top.getByLabel('法人姓名').fill('赵新')
  await button(phone, '提交申请').click()
  // Set between the tap and the SMS code, as the application is sent after the code is verified.
  // Its answer is lost, yet the page shows the review.
  await phone.control('fault', { path: '/bcenterorg/orgunits/fastregister', break: 'after' })
  await verifyPhoneNumber(phone, '13800000003')
  await phone.top.getByText('正在等待平台审核通过。。。').waitFor()

  await phone.control('reviewEnterprise', { name: '赵新', result: 'UNPASS', replay: '执照照片不清晰' })
  // Makes the page look up the review as if the app returned to the foreground. A reload would not
  // do, as it drops the representative typed here.
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await button(phone, '重新入驻').click()
  expect(await phone.top.getByLabel('法人姓名').inputValue()).toBe('赵新')
  expect(await phone.top.getByRole('switch').isChecked()).toBe(true)

  await phone.top.getByLabel('企业名称').fill('星湖智能')
  // Saving lags behind typing; reloading earlier could lose the new name.
  await expect.poll(() => readSavedInput(phone)).toContain('星湖智能')
  await phone.page.reload()
  await button(phone, '重新入驻').click()
  // The device doesn't keep this name, so after the reload it has to come from the refused
  // application.
  expect(await phone.top.getByLabel('法人姓名').inputValue()).toBe('赵新')

  // The representative of another enterprise isn't stored on the device either.
  await phone.control('reviewEnterprise', { name: '赵新', result: 'PASS' })
  await phone.top.getByLabel('法人姓名').fill('韦佳')
  await expect.poll(() => readSavedInput(phone)).toContain('"openChecked":true')
  await phone.page.reload()
  await phone.top.getByText('还需填写：法人姓名、法人证件号码、法人电话').waitFor()
})

test('switching the account by a link removes the enterprises of the previous user', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.top.getByText('苏州澄湖精密机械有限公司').first().waitFor()
  const { origin } = new URL(phone.page.url())
  // Fetched without running its scripts, so the page keeps the login and stored data of 李敏 until
  // the link is opened.
  const entry = await phone.page.request.get(`${origin}/kolt_rest/test/enter?${new URLSearchParams({ name: '赵新' })}`)
  // The token lies in nested JSON, so any run of backslashes, quotes and colons may precede it; it
  // ends at the next backslash or quote.
  const [, token] = (await entry.text()).match(/vJWT[\\":]+([^\\"]+)/)!
  await phone.page.goto(`${origin}/#${settlement}?JWT=${token}`)
  await phone.page.getByRole('button', { name: '切换账号' }).click()
  await button(phone, '提交申请').waitFor()
  const { vUserInfo, vUnits, vCurrentUnit } = await phone.page.evaluate(() => JSON.parse(localStorage.getItem('lifeData')!))
  expect([vUserInfo.accountName, vUnits, vCurrentUnit]).toEqual(['赵新', [], {}])
})

test('a failed download stays marked as failed, even if another download ends during a search', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/annex-upload' })
  const contract = '启岚机械2026年度设备维保框架合同（终稿）.pdf'
  // Holds the contract's download only; that of 报价单.xlsx fails meanwhile.
  const release = await holdRequests(phone, '**/space/pic_logo_buildings-2_5r6E5rmW57K-5a-G*')
  for (const file of [contract, '报价单.xlsx']) {
    await button(phone, file).first().click()
    await phone.top.getByText('下载', { exact: true }).click()
  }
  await phone.page.getByRole('button', { name: '取消' }).click()

  await phone.open('/pages/bcenterbiz/mine/my-file/index')
  const row = (name: string) => phone.top.getByRole('listitem').filter({ hasText: name })
  await row('报价单').getByText('下载失败').waitFor()
  await row(contract).click()
  await waitForMessage(phone, '文件正在下载，请稍候')
  await phone.top.getByPlaceholder('搜索我的文件').fill('合同')
  await phone.page.keyboard.press('Enter')
  // The download ends while the search hides the failed file. Its mark must still be there once
  // the search is cleared.
  release()
  await phone.page.getByRole('alertdialog', { name: '下载成功' }).getByRole('button').first().click()
  await row(contract)
    .getByText(/\dB|KB/)
    .waitFor()
  expect(await row('').count()).toBe(1)
  await phone.top.getByPlaceholder('搜索我的文件').fill('')
  await phone.page.keyboard.press('Enter')
  await row('报价单').getByText('下载失败').waitFor()

  await button(phone, '操作').click()
  await row('报价单').click()
  await button(phone, '删除').click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForMessage(phone, '删除成功')
  await phone.page.goBack()
  await phone.open('/pages/bcenterbiz/mine/my-file/index')
  // Reopening the page shows that the deletion lasts. The row is awaited first because `count`
  // doesn't wait for the list.
  await row(contract).waitFor()
  expect(await row('').count()).toBe(1)
})

test('subscribed services can be loaded again after a failure, without those that are offline', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.control('fault', { path: '/service_market_auth/my_services', break: 'before' })
  await phone.open('/pages/bcenterbiz/mine/my-service/index')
  await button(phone, '重新加载').click()
  // Has to come before the check for 能耗管理, which would also pass on a list that hasn't loaded.
  await phone.top.getByRole('button', { name: '物流协同 由上海明远物流有限公司提供服务' }).waitFor()
  expect(await phone.top.getByText('能耗管理').count()).toBe(0)
})

// In 18 characters, the birthday is the 7th to 14th and the sex follows the 17th: 1 is odd, so 男;
// 2 is even, so 女. The old form of 15 has a year of two digits, 90 for 1990, and ends with the
// digit for the sex. A number of 14 is incomplete and gives neither.
test.each([
  ['320503199003120510', '1990-03-12', '男'],
  ['320503199003120529', '1990-03-12', '女'],
  ['320503900312051', '1990-03-12', '男'],
  ['32050319900312', '', undefined],
])('parseIdNumber reads the birthday and the sex from %s', (code, birthday, name) => {
  const parsed = parseIdNumber(code)
  expect([parsed.birthday, parsed.sex.name]).toEqual([birthday, name])
})

test('parseFront and parseBack correct or omit invalid dates of an identity card', () => {
  expect(parseBack({ startDate: '20180612', endDate: '长期' })).toMatchObject({ licenseStartTime: '2018-06-12', licenseEndTime: '' })
  expect(parseBack({ startDate: '2018061', endDate: '2038.06.12' })).toMatchObject({ licenseStartTime: '', licenseEndTime: '2038-06-12' })
  // Month 13 doesn't exist and 勇 is no sex, so both are taken from the number: 19900312, and the
  // odd 17th digit 1.
  expect(parseFront({ num: '32050319900312 051x', birth: '19901312', sex: '勇' })).toMatchObject({
    uniqueCode: '32050319900312051X',
    birthday: '1990-03-12',
    sex: { name: '男' },
  })
})

test('nextDay returns a neighbouring day', () => {
  // 2020 is a leap year, so the day before 1 March is 29 February. An empty date stays empty.
  expect([nextDay('2020-05-01'), nextDay('2020-03-01', -1), nextDay('')]).toEqual(['2020-05-02', '2020-02-29', ''])
})

test('maskName hides a part of a name', () => {
  expect(['赵', '赵新', '欧阳小明'].map(maskName)).toEqual(['赵', '赵*', '欧**明'])
})

test('readFolder marks a download as broken only if an empty lock file belongs to the download', () => {
  const files = [
    { name: 'old.pdf', size: 3, time: 1 },
    { name: 'new.pdf', size: 3, time: 2 },
    { name: 'broken.pdf', size: 0, time: 0 },
    { name: 'broken.pdflock', size: 0, time: 0 },
    { name: 'padlock', size: 7, time: 0 },
  ]
  // The broken download comes first, the others from new to old. Its lock file isn't listed, while
  // `padlock` is an ordinary file despite its ending.
  expect(readFolder(files).map(({ fileName, state }) => [fileName, state])).toEqual([
    ['broken.pdf', 1],
    ['new.pdf', 0],
    ['old.pdf', 0],
    ['padlock', 0],
  ])
})
