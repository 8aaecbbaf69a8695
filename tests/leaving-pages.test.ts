/*
 * Checks what happens to work that is still running when the user goes back or leaves: loading the
 * next step, saving a form, loading options and uploading a signature. The tests hold or delay a
 * request, press the back key or move on, let the response through and then look at which page is
 * on top. The waits before the last check matter, because a page that opens by mistake would do so
 * only some time after the response.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, holdRequests, isUpload, openRecord, pause, waitForMessage, sign } from './steps'

/**
 * The first three tests open this page at the bottom of the stack. Its 退出登录 button then shows that
 * the user is back here and that nothing has opened above it.
 */
const settings = '/pages/bcenterbiz/setting/index/index'

test("if the user goes back while the next step is loading, the next step doesn't open", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(settings)
  await openRecord(phone, 'purchase', 'purchase-source')
  await phone.top.getByLabel('联系人').fill('周建国')
  const release = await holdRequests(phone, /nextFuncPageUrl/)
  // The listener is created before the click so that it can't miss the request. Going back before
  // the request was sent would test a different moment.
  const requestSent = phone.page.waitForRequest(/nextFuncPageUrl/)
  await button(phone, '保存').click()
  await requestSent
  await phone.page.goBack()
  await button(phone, '退出登录').waitFor()
  release()
  await waitForMessage(phone, '数据保存成功')
  // The button was visible before the release too. It is checked again after the success message,
  // when a next step that wrongly opened would cover it.
  await button(phone, '退出登录').waitFor()
})

test('a logout is refused while a form that the user has left is being saved', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(settings)
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await phone.top.getByLabel('客户名称').fill('昆山恒泰模具有限公司')
  await phone.top.getByLabel('拜访目的').fill('年度回访')
  const release = await holdRequests(phone, /visit-create\/excuter/, { word: 'dataCreateFunctionSaveFormData' })
  await button(phone, '保存').click()
  // The back key must come after the save has started. The selector finds the page that is sending
  // and still active, so a click that hasn't taken effect yet isn't enough.
  await phone.page.locator('.page.sending:not([inert])').waitFor()
  await phone.page.goBack()
  await button(phone, '退出登录').click()
  // The form is gone from the screen, but its save still blocks the logout. After the success
  // message, the same button asks for confirmation as usual.
  await waitForMessage(phone, '正在提交，请稍候')
  release()
  await waitForMessage(phone, '数据保存成功')
  await button(phone, '退出登录').click()
  await phone.page.getByText('确定要退出吗？').waitFor()
})

test('a selection whose options load slowly opens once, unless the user has gone on to something else', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(settings)
  await phone.open('/pages/trading/dispatch-process/index', { orderType: 3 })
  await phone.top.getByText('请选择发布模式').click()
  const sheet = phone.page.getByRole('dialog')
  await sheet.getByText('指定派单').click()
  await sheet.getByText('确认', { exact: true }).click()
  const field = phone.top.getByText('请指定企业').first()
  // Installs the hold before the first tap and returns the function that releases it, so the
  // caller decides what the user does in between.
  const tapField = async (times: number) => {
    const release = await holdRequests(phone, /getCollectEnterpriseList/)
    for (let i = 0; i < times; i++) {
      // At the second tap a loading overlay may cover the field.
      await field.click({ force: i > 0 })
      await pause(phone)
    }
    return release
  }
  // Both taps happen while the list is held. If each opened a page, going back once would uncover
  // the second one instead of the field.
  const releaseList = await tapField(2)
  // Moving only the focus doesn't count as using another field.
  for (const key of ['Tab', 'Tab', 'Shift']) await phone.page.keyboard.press(key)
  releaseList()
  await phone.top.getByRole('heading', { name: '指定企业' }).waitFor()
  await phone.page.waitForTimeout(1500)
  await phone.page.goBack()
  await field.waitFor()

  const releaseLate = await holdRequests(phone, /getCollectEnterpriseList/)
  await field.click()
  // Using another field cancels the pending selection. Its own sheet must still work after the
  // late list arrives, which the choice of 包工包料 confirms.
  await phone.top.getByText('请选择加工类型').click()
  releaseLate()
  await phone.page.waitForTimeout(1000)
  await sheet.getByText('包工包料').click()
  await sheet.getByText('确认', { exact: true }).click()

  const releaseAfterLeaving = await tapField(1)
  await phone.page.goBack()
  await phone.page.getByRole('button', { name: '离开' }).click()
  await button(phone, '退出登录').waitFor()
  releaseAfterLeaving()
  await phone.page.waitForTimeout(1000)
  await button(phone, '退出登录').waitFor()
})

test('the back key cancels the upload of a signature, and leaving the page then returns no signature', async () => {
  const phone = await openPhone({ as: '李敏' })
  // The code is passed as a string, so the browser resolves the import and gets the app's own
  // pages module. The page is opened through it because the test needs the returned line to hear
  // successSend.
  await phone.page.evaluate(`import('/src/shell/pages.ts').then(async ({ pages }) => {
    const line = await pages.open('/pages/waste-oil/others/sign/index')
    line.on('successSend', () => (window.signed = true))
  })`)
  const field = phone.top.getByRole('img', { name: '签名区' })
  await sign(phone)
  const uploadSent = phone.page.waitForRequest(isUpload)
  // The delay keeps the upload running when the back key is pressed.
  await phone.control('fault', { path: '/space', delay: 1500 })
  await button(phone, '确定').click()
  await uploadSent
  await phone.page.goBack()
  // This pause is longer than the delay of 1500 ms, so an upload that wasn't cancelled would have
  // finished and closed the page or returned a signature by now.
  await phone.page.waitForTimeout(2000)
  await field.waitFor()
  // The first back key was used up by the upload. This one is about the page itself, which asks
  // before it discards the drawing.
  await phone.page.goBack()
  await phone.page.getByRole('button', { name: '离开' }).click()
  await field.waitFor({ state: 'detached' })
  expect(await phone.page.evaluate('window.signed')).toBeUndefined()
})
