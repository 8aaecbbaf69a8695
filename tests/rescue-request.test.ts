/*
 * Follows a request for another vehicle from the form to the records on the server, and checks
 * that unsupported forms say so. The page is operated through `top` and `button`, while
 * `loadRequests` reads what the server has really stored, so a message on the screen is never the
 * only evidence. Uploads, responses and cancellations are delayed or broken at chosen moments to
 * fix the order of events.
 */
import { expect, test } from 'vitest'
import { rescuer } from '../src/components/rescue/roles'
import { openPhone } from './phone'
import { clickInDialog, button, holdRequests, waitForUnknownResult, waitForMessage } from './steps'

const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPj/HwADAgH/5ncoXwAAAABJRU5ErkJggg==', 'base64')

test('after a lost response, a request for another vehicle is sent again only after a confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const loadRequests = () => phone.control<Record<string, string>[]>('rescueRequests')
  const id = await phone.control<string>('rescueTask', { as: '李敏', status: 'RECEIVED' })
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await top.getByRole('tab', { name: '进行中' }).click()
  await top.getByText('已接单').first().click()
  await button(phone, '申请资源').click()

  await top.getByRole('radio', { name: '重新调度' }).click()
  await top.getByRole('button', { name: /资源类型/ }).click()
  await top.getByRole('listbox').getByText('吊车').click()
  await button(phone, '确认').click()
  await top.getByRole('textbox', { name: '备注' }).fill('车辆侧翻')
  // The listener has to exist before the click that opens the file chooser, otherwise the event
  // could be missed.
  const chooser = page.waitForEvent('filechooser')
  await top.getByText('选择照片/拍照').click()
  // With the upload held, the form is submitted while the photo has no result yet; the empty list
  // of requests proves that nothing was sent.
  const releaseUpload = await holdRequests(phone, /\/space\/\?/)
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: picture })
  await button(phone, '申请').click()
  await page.locator('.notice-box').getByText('上传中').waitFor()
  expect(await loadRequests()).toEqual([])
  releaseUpload()
  await top.getByText('上传中').waitFor({ state: 'detached' })

  // `after` breaks the response once the server has done its work, so one request is stored
  // although the app can't know it.
  await phone.control('fault', { path: '/new_or_exchange/{0}/{1}', break: 'after' })
  await button(phone, '申请').click()
  await waitForUnknownResult(phone)
  const expectedRequest = { msgType: 'EXCHANGE', resourceType: 'CRANE', remark: '车辆侧翻', pic: expect.stringMatching(/^\w+$/) }
  expect(await loadRequests()).toMatchObject([expectedRequest])
  // Declining the dialog must leave the count at one; confirming it below stores a second, equal
  // request.
  await button(phone, '申请').click()
  await clickInDialog(phone, '取消')
  expect(await loadRequests()).toHaveLength(1)

  await button(phone, '申请').click()
  await clickInDialog(phone)
  await button(phone, '到达').waitFor()
  expect(await loadRequests()).toMatchObject([expectedRequest, expectedRequest])

  // The dispatch centre cancels the task before the next request reaches the server.
  await button(phone, '申请资源').click()
  // Changes the task and returns only when the page has received the reloaded task, so the next
  // step acts on the new state. The wait for the response is registered before the change.
  const change = async (does: string) => {
    const response = page.waitForResponse(/sub_info_rescue_worker/)
    await phone.control('rescueChange', { id, does })
    await (await response).finished()
  }
  // Another vehicle can still be requested after the arrival.
  await change('arrive')
  // The request leaves the page while the task is still active and reaches the server after the
  // cancellation.
  const release = await holdRequests(phone, /new_or_exchange/)
  await button(phone, '申请').click()
  await change('cancel')
  release()
  await button(phone, '任务已取消').waitFor()
})

test("a form that the server doesn't support yet says that nothing was submitted", async () => {
  const phone = await openPhone({ as: '李敏' })
  for (const [page, send, word] of [
    ['create', '创建', '工单'],
    ['apply', '申请', '申请'],
  ] as const) {
    await phone.open(`/pages/rescue/${page}/index`)
    await button(phone, send).click()
    await waitForMessage(phone, `此功能尚未开放，${word}没有提交`)
  }
})
