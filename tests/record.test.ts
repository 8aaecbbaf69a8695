/*
 * Tests an open record on a phone: saving it, uploading its photos, and holding its lock of 15
 * minutes while responses get lost, the app crashes or the user leaves. Listeners on the page
 * collect the requests, so that many tests check what was sent to the server as well as what the
 * user sees. A fault with break 'before' loses the request itself, while 'after' loses only the
 * response to a request that the server has carried out.
 */
import { expect, test } from 'vitest'
import { crash, readSavedInput } from './native-phone'
import { openPhone } from './phone'
import { button, holdRequests, waitForUnknownResult, openRecord, waitForUpload, waitForMessage } from './steps'

const recordPage = '/pages/enterprise/form-page/index'
const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
const excuter = (fn: string) => `/bizs/run_crm/functions/${fn}/excuter`

test('if the result of a save is unknown, the input stays, and the save is repeated only after a confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(recordPage, { bizId: 'crm', functionId: 'customer-create' })
  const name = phone.top.getByLabel('客户名称')
  // A save with empty fields only shows what is missing. The fault is set later, right before the
  // save that it is meant for.
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.top.getByText('请输入内容').first().waitFor()

  await name.fill('太仓永兴液压件厂')
  await phone.top.getByRole('button', { name: 'B 类客户' }).click()
  await phone.control('fault', { path: excuter('customer-create'), command: 'dataCreateFunctionSaveFormData', break: 'before' })
  await phone.top.getByRole('button', { name: '保存' }).click()
  await waitForUnknownResult(phone)
  expect(await name.inputValue()).toBe('太仓永兴液压件厂')

  const sent: string[] = []
  // Listens only after the failed save, so that the list contains nothing but the repetition. A
  // double tap and a confirmation together may send a single request.
  phone.page.on('request', (request) => request.postData()?.includes('dataCreateFunctionSaveFormData') && sent.push(request.url()))
  await phone.top.getByRole('button', { name: '保存' }).dblclick()
  await phone.page.getByRole('button', { name: '再次提交' }).click()
  await phone.page.getByText('数据保存成功').waitFor()
  expect(sent).toHaveLength(1)
})

test('a record is saved with the selected customer and all photos, even after a crash during their upload', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  const sent: string[] = []
  page.on('request', (request) => request.postData()?.includes('dataCreateFunctionSaveFormData') && sent.push(request.postData()!))
  await phone.open(recordPage, { bizId: 'crm', functionId: 'visit-create' })
  await top.getByLabel('拜访目的').fill('初次拜访')
  // This is only a part of a customer's name, so the first save offers matching customers instead
  // of sending the record. The full name is expected in the saved values below.
  await top.getByLabel('客户名称').fill('有限公司')
  await button(phone, '保存').click()
  await page.getByRole('button', { name: '昆山恒泰模具有限公司' }).click()

  // Keeps the upload from finishing before the crash.
  const releaseUpload = await holdRequests(phone, /\/space\/\?/, { skip: 1 })
  // The event is awaited before the tap, or the file chooser could open unnoticed. The type is
  // made from the last three letters of the name, so only extensions of three letters work: a
  // .jpeg would become image/peg.
  const add = async (...names: string[]) => {
    const chooser = page.waitForEvent('filechooser')
    await top.getByText('上传图片').click()
    await (await chooser).setFiles(names.map((name) => ({ name, mimeType: `image/${name.slice(-3)}`, buffer: picture })))
  }
  await add('门头.png', '车间.png')
  await button(phone, '保存').click()
  await page.locator('.notice-toast').getByText('上传中').waitFor()
  expect(sent).toEqual([])
  // The crash may come only after the photos are stored on the phone, because otherwise there
  // would be nothing to restore.
  await expect.poll(() => readSavedInput(phone)).toContain('门头')
  await crash(phone)
  await waitForUpload(phone)
  releaseUpload()
  // Two more selections, before the first photo is resized.
  const releaseWorker = await holdRequests(phone, /photo-worker/)
  await add('车间.png', '样机.png')
  await add('合同.gif')
  releaseWorker()
  // Five photos were chosen, but 车间.png twice. The repeated one is not added again, so four are
  // expected, in the order of their selection.
  await top.getByRole('button', { name: '查看图片' }).nth(3).waitFor()
  // This resolves when no photo has a cover or progress bar any more, because first() then matches
  // nothing.
  await top.locator('.upload-cover, .upload-progress').first().waitFor({ state: 'detached' })
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  const values = decodeURIComponent(sent[0]!)
  expect(values).toMatch(/昆山恒泰模具有限公司.*门头\.png,车间\.png,样机\.png,合同\.gif/)
  expect(values).toMatch(/"sv":"1\d{10}"/)
})

test('a double tap on 确定 in a sheet does not save the record below the sheet', async () => {
  // The sheet closes with its animation here, so the second tap comes while it is still closing
  // above the save button.
  const phone = await openPhone({ as: '李敏', reducedMotion: 'no-preference' })
  await openRecord(phone, 'crm', 'visit-edit')
  const sent: string[] = []
  phone.page.on('request', (request) => request.method() === 'POST' && sent.push(request.postData() ?? ''))
  await phone.top.getByLabel('拜访人').click()
  await button(phone, '确定').dblclick()
  // Filling in a field works only if the record is still open for editing, and it also gives a
  // wrong save time to be sent.
  await phone.top.getByLabel('拜访目的').fill('带样机试切')
  expect(sent.filter((data) => data.includes('SaveFormData'))).toEqual([])
})

test('if the response to locking a record is lost, the lock is released at the latest when the page closes', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'crm', 'visit-edit')
  let releases = 0
  phone.page.on('request', (request) => void (releases += Number(request.url().includes('/data/lock/down'))))
  // The server has locked the record, but the phone doesn't know. Its first attempt to release the
  // lock is lost too, so a second one must follow when the page closes.
  await phone.control('fault', { path: '/form/data/lock/get', break: 'after' })
  await phone.control('fault', { path: '/form/data/lock/down', break: 'before' })
  await button(phone, '锁定数据').click()
  await button(phone, '锁定').click()
  await expect.poll(() => releases).toBe(1)
  await button(phone, '返回').click()
  await expect.poll(() => releases).toBe(2)
})

test('if the user leaves a record before the response to locking it arrives, the lock is released', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'crm', 'visit-edit')
  // The lock is granted only after the page is gone, so no button is left with which the user
  // could release it.
  const releaseLock = await holdRequests(phone, /lock\/get/)
  await button(phone, '锁定数据').click()
  await button(phone, '锁定').click()
  await phone.page.goBack()
  await button(phone, '锁定数据').waitFor({ state: 'detached' })
  // Registered before the lock request continues, because the release may follow at once. Waiting
  // for it is the check: without a release, the test times out.
  const release = phone.page.waitForRequest(/lock\/down/)
  releaseLock()
  await release
})

test('after a lost response, unlocking a record counts as successful', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'crm', 'visit-edit')
  await button(phone, '锁定数据').click()
  await button(phone, '锁定').click()
  // Matches a remaining time from 00:14:50 to 00:14:59, which shows that a new lock of 15 minutes
  // has just begun.
  await phone.top.getByText('00:14:5').waitFor()
  // The server has already released the lock when the response gets lost, so the page must offer
  // locking again instead of an error.
  await phone.control('fault', { path: '/form/data/lock/down', break: 'after' })
  await phone.top.getByText('00:14:5').click()
  await button(phone, '解锁').click()
  await button(phone, '锁定数据').waitFor()
})

test('the user can leave a locked record without a connection', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openRecord(phone, 'crm', 'visit-edit')
  await button(phone, '锁定数据').click()
  await button(phone, '锁定').click()
  await phone.top.getByText('00:14:5').waitFor()
  // The lock can't be released without a connection, but this must neither keep the user on the
  // page nor show an error.
  await phone.page.context().setOffline(true)
  await button(phone, '返回').click()
  await button(phone, '确认').click()
  await button(phone, '锁定数据').waitFor({ state: 'detached' })
  expect(await phone.page.getByRole('status').getByText('错误').count()).toBe(0)
})

test('a record can be left after a colleague has taken over its lock', async () => {
  const phone = await openPhone({ as: '李敏' })
  const colleague = await openPhone({ as: '王强', sameServerAs: phone })
  // Both lock the same record in turn. The 16 minutes exceed the lock of 15, so the colleague gets
  // it while the first phone still shows its own countdown.
  for (const it of [phone, colleague]) {
    // The previous lock expires.
    await phone.control('passTime', { minutes: 16 })
    await openRecord(it, 'purchase', 'purchase-edit')
    await button(it, '锁定数据').click()
    await button(it, '锁定').click()
    await it.top.getByText('00:14:5').waitFor()
  }
  await button(phone, '返回').click()
  await button(phone, '确认').click()
  // The server refuses to release a lock that now belongs to the colleague. The message says so,
  // and the page closes anyway.
  await waitForMessage(phone, '数据已被王强锁定，请稍后再试')
  await phone.top.getByText('00:14:5').waitFor({ state: 'detached' })
})

test('the lock of a record can be extended, expires, and is named in the confirmation when the user leaves', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  // Replaces the timers of the page, so that minutes can pass at once. This comes before the
  // record opens, so that the countdown uses the replaced clock.
  await page.clock.install()
  await openRecord(phone, 'crm', 'visit-edit')
  const lockRequests: string[] = []
  // Keeps the part between 'lock/' and the query, so '/form/data/lock/add/time?…' becomes
  // 'add/time'.
  page.on('request', (request) => request.url().includes('/data/lock/') && lockRequests.push(request.url().split(/lock\/|\?/)[1]!))
  const lock = async () => {
    await button(phone, '锁定数据').click()
    await button(phone, '锁定').click()
  }
  // A lock with a lost response is released, so that it doesn't block colleagues.
  await phone.control('fault', { path: '/form/data/lock/get', break: 'after' })
  await lock()
  await expect.poll(() => lockRequests).toEqual(['get', 'down'])
  await lock()
  await top.getByText('00:14:5').waitFor()
  // Five of the 15 minutes are left. Extending the lock starts the full time again.
  await page.clock.fastForward('10:00')
  await button(phone, '继续锁定').click()
  await top.getByText('00:14:5').waitFor()
  await button(phone, '返回').click()
  // The confirmation mentions only the lock as long as nothing has been changed. After the input
  // below, it also warns of unsaved content.
  await top.getByText('取消后会自动解锁，请确认').waitFor()
  await button(phone, '关闭').click()
  await top.getByLabel('拜访目的').fill('带样机试切')
  await page.goBack()
  await top.getByText('填写的内容还没有保存，离开后会自动解锁，请确认').waitFor()
  await button(phone, '关闭').click()
  // More than the full time passes, so the lock ends on the page by itself.
  await page.clock.fastForward('16:00')
  await button(phone, '锁定数据').waitFor()
  // After the extension there is no further 'down': closing the confirmation keeps the lock, and
  // an expired lock needs no release.
  expect(lockRequests).toEqual(['get', 'down', 'get', 'add/time'])
})
