/*
 * Checks that input survives when the phone ends the app, when the app crashes, and when a new
 * version replaces it. A typical test fills a form, takes a snapshot with readForm, ends the app,
 * resumes, and polls until the form equals the snapshot. The snapshot has to be taken before the
 * app ends, and the comparison has to poll because pages and their data come back step by step.
 * Tests of crashes first wait until the stored text contains the input. Further tests change the
 * server's data in between, so that the restored input meets a cancelled task, another drum or a
 * colleague's edit.
 */
import { expect, test } from 'vitest'
import { repairer, rescuer } from '../src/components/rescue/roles'
import { crash, endApp, readSavedInput, openNativePhone } from './native-phone'
import { openPhone, type Phone } from './phone'
import {
  button,
  selectOption,
  confirmSheet,
  holdRequests,
  offerHours,
  openRecord,
  pause,
  waitForDispatchConnection,
  waitForUnknownResult,
  waitForUpload,
  waitForMessage,
  sheet,
  waitForClosedSheets,
} from './steps'

/**
 * Tests that change something on the server between the end and the restart call endApp themselves
 * and click the button later.
 */
async function endAndResume(phone: Phone) {
  await endApp(phone)
  await phone.page.getByRole('button', { name: '继续填写' }).click()
}

/** Everything visible in the form, which may be in a popup: texts, values, ticks, and the number of pictures. */
const readForm = ({ top }: Phone) =>
  top.evaluate((page) => {
    // Takes the first popup that is visible and falls back to the page, since a closed popup may
    // still be in the document.
    const form = [...page.querySelectorAll('[role=dialog]')].find((popup) => popup.checkVisibility()) ?? page
    // The inner text of an element doesn't contain what was typed into its fields, so values are
    // read separately. A text input with 12.5 gives "12.5 false", and a textarea ends in
    // "undefined" because it has no checked property.
    const values = [...form.querySelectorAll<HTMLInputElement>('input, textarea')].map(({ value, checked }) => `${value} ${checked}`)
    const ticked = [...form.querySelectorAll('[aria-checked]')].map((it) => it.getAttribute('aria-checked'))
    const pictures = [...form.querySelectorAll('.u-upload img')].length
    return [(form as HTMLElement).innerText, ...values, ...ticked, pictures]
  })

async function addPhoto(phone: Phone, label: string) {
  // The wait has to begin before the clicks, or the event could pass unnoticed. It is awaited only
  // when the file is handed over.
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText(label).first().click()
  const album = phone.page.getByText(/^从相册选/)
  await album.click()
  await album.waitFor({ state: 'hidden' })
  // A screenshot of the page serves as a valid PNG, so no picture file is needed.
  await (await chooser).setFiles({ name: '现场.png', mimeType: 'image/png', buffer: await phone.page.screenshot() })
  // Without this wait a test could end the app or submit while the picture is still uploading, and
  // the picture would be missing from the data.
  await waitForUpload(phone)
}

/**
 * Each entry says how to open and fill one form, which button sends it, and which part of the
 * address its request has. The placeholders such as {0} stand for path segments that are known
 * only at run time.
 */
const forms: { page: string; query?: object; record?: object; fill: (phone: Phone) => Promise<unknown>; send: string; endpoint: string }[] =
  [
    {
      page: '/pages/waste-oil/others/equipment-manage/index',
      async fill(phone) {
        await selectOption(phone, '管理类型', '设备报修')
        await selectOption(phone, '设备ID', /YT2026/)
        await phone.top.getByRole('textbox').last().fill('盖子关不上')
        await addPhoto(phone, '(0/9)')
      },
      send: '提交',
      endpoint: 'deviceMaintenance',
    },
    {
      page: '/pages/market/order/order-comment/index',
      query: { orderId: 'o1', stageId: 's1' },
      async fill(phone) {
        await phone.top.getByText('需改善').first().click()
        await phone.top.getByRole('textbox').fill('来得太晚')
        await addPhoto(phone, '照片(0/9)')
      },
      send: '确定',
      endpoint: 'evaluate/create',
    },
    {
      page: '/pages/trading/order/index',
      async fill(phone) {
        await phone.top.getByRole('tab', { name: '待领料' }).click()
        await phone.top.locator('.list-item', { hasText: '待领料' }).first().click()
        await button(phone, '确认领料').click()
        await phone.page.getByText('手动领料').click()
        await addPhoto(phone, '上传照片')
        await phone.top.getByText('不准点').click()
      },
      send: '确定',
      endpoint: 'picking/confirm',
    },
    {
      page: '/pages/trading/picking/picking-init',
      record: { orderId: 'WW1', address: '苏州市星湖街 468 号' },
      async fill(phone) {
        await offerHours(phone)
        await selectOption(phone, '请选择')
      },
      send: '确认',
      endpoint: 'picking/initiate',
    },
    {
      page: '/pages/rescue/list/index',
      query: { id: rescuer },
      async fill(phone) {
        await phone.top.getByRole('tab', { name: '进行中' }).click()
        await button(phone, '到达').first().click()
        await addPhoto(phone, '选择照片/拍照')
        await phone.top.getByRole('textbox', { name: /调车里程/ }).fill('12.5')
      },
      send: '确认到达',
      endpoint: 'arrive_scene/{0}',
    },
    {
      page: '/pages/rescue/list/index',
      query: { id: repairer },
      async fill(phone) {
        await button(phone, '开始维修').first().click()
        await addPhoto(phone, '选择照片/拍照')
      },
      send: '开始维修',
      endpoint: 'srart_to_repair/{0}/{1}',
    },
    {
      page: '/pages/trading/dispatch-process/index',
      query: { orderType: 3 },
      async fill(phone) {
        // The three labels differ only after a common beginning, so the placeholder text is put
        // together from it and the field name.
        for (const field of ['支付模式', '账期', '加工类型']) await selectOption(phone, `请选择${field}`)
        await selectOption(phone, '请选择发布模式', '指定派单')
        await phone.top.getByText('请指定企业').click()
        await phone.top.getByRole('checkbox').first().click()
        await button(phone, '确认').click()
        await button(phone, '下一步').click()
        await phone.top.getByText('新增').click()
        // The index counts from zero, so this ticks the second checkbox.
        await phone.top.getByRole('checkbox').nth(1).click()
        await button(phone, '确定').click()
        await phone.top.locator('tbody').first().waitFor()
      },
      send: '发布',
      endpoint: 'operation/createOrder',
    },
  ]

test.for(forms)(
  'after the phone has ended the app, the form on $page is restored, and $send submits the same data',
  async ({ page, query, record, fill, send, endpoint }) => {
    const { native, phone } = await openNativePhone()
    const submit = async () => {
      // The server refuses the request, which keeps the form open with its input. That allows the
      // same form to be submitted once before the app ends and once after it is restored.
      await phone.control('fault', { path: endpoint, code: 500, msg: '稍后再试' })
      // The button that opens a form can have the same label as the one that sends it, as with
      // 开始维修. The last match is the one inside the form.
      await button(phone, send).last().click()
      await phone.page.getByText('稍后再试').waitFor()
      // Cuts the endpoint at its first placeholder, so "srart_to_repair/{0}/{1}" becomes
      // "srart_to_repair" and matches the real address. Searching from the end returns the request
      // of this submit and not of an earlier one.
      return native.sentRequests.findLast(({ url }) => url.includes(endpoint.replace(/\/\{.*/, '')))!.data
    }
    await phone.open(page, query, record)
    await fill(phone)
    // The snapshot is taken after the refused submit, so the test also covers input that has
    // already been sent once without success.
    const sent = await submit()
    const before = await readForm(phone)
    await endApp(phone)
    await phone.page.getByRole('button', { name: '继续填写' }).click()
    await expect.poll(() => readForm(phone)).toEqual(before)
    expect(await submit()).toEqual(sent)
  },
)

test('submitting a restored bill for a road rescue opens the completed rescue task', async () => {
  const { phone } = await openNativePhone()
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await phone.top.getByRole('tab', { name: '进行中' }).click()
  await button(phone, '完成').first().click()
  await addPhoto(phone, '选择照片/拍照')
  await endApp(phone)
  await phone.page.getByRole('button', { name: '继续填写' }).click()
  // The bill may be submitted only when the picture is back, because the picture is part of what
  // the user had entered.
  await phone.top.locator('.u-upload img').first().waitFor()
  await button(phone, '完成').click()
  await phone.page.getByRole('button', { name: '确认', exact: true }).click()
  await phone.top.getByText('历史记录').waitFor()
  await phone.top.getByText('已完成').first().waitFor()
})

test('a restored rescue task shows the step that was open last, not one that the user has closed', async () => {
  const { phone } = await openNativePhone()
  await phone.open('/pages/rescue/list/index', { id: repairer })
  // Opens the step for cancelling and closes it again before the repair step is opened. Only the
  // repair step has a picture afterwards, so seeing the picture proves which step was restored.
  await phone.top.locator('.rescue-item', { hasText: '开始维修' }).first().getByText('取消订单').click()
  await button(phone, '取消').click()
  await pause(phone)
  await button(phone, '开始维修').click()
  await addPhoto(phone, '选择照片/拍照')
  await endAndResume(phone)
  await phone.top.locator('.u-upload img').first().waitFor()
})

test('if a rescue task is cancelled, a restored form for the task reports this and closes without a confirmation', async () => {
  const { phone } = await openNativePhone()
  const fill = async () => {
    await button(phone, '到达').click()
    await addPhoto(phone, '选择照片/拍照')
    await phone.top.getByRole('textbox', { name: /调车里程/ }).fill('12.5')
  }
  const leave = async () => {
    await waitForMessage(phone, '任务已取消')
    await phone.top.getByText('已取消').first().waitFor()
    await button(phone, '返回').click()
    // The page can only disappear if no confirmation for unsaved input holds it back, although a
    // mileage and a photo had been entered.
    await phone.page.locator('.rescue-index').waitFor({ state: 'detached' })
  }
  await phone.open('/pages/rescue/list/index', { id: rescuer })
  await button(phone, '返回').click()
  // The tasks are created one after the other, since each await inside the array finishes before
  // the next element is evaluated.
  const [first, second] = [
    await phone.control<string>('rescueTask', { status: 'RECEIVED' }),
    await phone.control<string>('rescueTask', { status: 'RECEIVED' }),
  ]
  await phone.open('/pages/rescue/index/index', { id: first })
  await fill()
  // Starts listening before the restart so that the connection of the new session isn't missed.
  // The task is cancelled only once the connection exists, so the open form has to react to the
  // change while it is on the screen.
  const connection = waitForDispatchConnection(phone)
  await endAndResume(phone)
  await phone.top.locator('.u-upload img').first().waitFor()
  await connection
  await phone.control('rescueChange', { id: first, does: 'cancel' })
  await leave()

  await phone.open('/pages/rescue/index/index', { id: second })
  await fill()
  await endApp(phone)
  // Here the task is cancelled while the app is not running, so the page can learn of it only when
  // it is restored.
  await phone.control('rescueChange', { id: second, does: 'cancel' })
  await phone.page.getByRole('button', { name: '继续填写' }).click()
  await leave()

  const third = await phone.control<string>('rescueTask', { status: 'RECEIVED' })
  await phone.open('/pages/rescue/index/index', { id: third })
  await button(phone, '申请资源').click()
  await phone.top.getByRole('textbox', { name: '备注' }).fill('车辆侧翻')
  await endAndResume(phone)
  await expect.poll(() => phone.top.getByRole('textbox', { name: '备注' }).inputValue()).toBe('车辆侧翻')
  await phone.control('rescueChange', { id: third, does: 'cancel' })
  // The third task is cancelled while the form for requesting resources is open. This form shows
  // the cancellation on its button, and going back must close it without a question.
  await button(phone, '任务已取消').waitFor()
  await phone.page.goBack()
  await phone.top.getByRole('textbox', { name: '备注' }).waitFor({ state: 'detached' })
})

test('files that the user was adding to a finished affair are restored, and storing the files returns to the affair', async () => {
  const { phone } = await openNativePhone()
  const { page, top } = phone
  const file = top.getByText('补充说明.txt')
  await phone.open('/pages/enterprise/affair/index', { tabIndex: 1 })
  // The condition on the class picks the list of the selected tab, as the lists of other tabs may
  // be in the document too.
  await top.locator('.kolt-paging:not(.inactive) article').first().getByRole('button').click()
  await button(phone, '上传附件').click()
  const chooser = page.waitForEvent('filechooser')
  await button(phone, '选择文件').click()
  await (await chooser).setFiles({ name: '补充说明.txt', mimeType: 'text/plain', buffer: Buffer.from('说明') })
  await file.waitFor()
  await endApp(phone)
  await page.getByRole('button', { name: '继续填写' }).click()
  await file.waitFor()
  await button(phone, '确定').click()
  // This text belongs to the affair, so it shows that the page for adding files has closed. The
  // file must then appear there as well.
  await top.getByText('紧急程度').first().waitFor()
  await file.waitFor()
})

test('input for a waste-oil drum is not restored if another drum was opened meanwhile', async () => {
  const { phone } = await openNativePhone()
  const { page, top } = phone
  // Calls the server directly as another user, which changes the drums without a second phone.
  const callAsColleague = (method: string, path: string) =>
    phone.control<{ id: string }>('act', { as: '王强', systemid: 'velomirask', method, path: `/v2/digital/mall/wasteoil${path}` })
  await callAsColleague('POST', '/device/openDevice/drum2')
  await phone.open('/pages/waste-oil/others/create-order/index', { deviceId: 'drum2' })
  const price = top.getByLabel('回收单价(元/吨)')
  await price.fill('3500')
  await endApp(phone)
  // The inner call runs first and finds the id of the open record, which the outer call then
  // removes. After that drum3 can take the place of drum2, and the price of 3500 entered for drum2
  // no longer fits.
  await callAsColleague('POST', `/order/removeOpenTempData/${(await callAsColleague('GET', '/order/getOpenTempData')).id}`)
  await callAsColleague('POST', '/device/openDevice/drum3')
  await page.getByRole('button', { name: '继续填写' }).click()
  await waitForMessage(phone, '上次填写的内容已不适用，请重新填写')
  expect(await price.inputValue()).toBe('')
})

test("a restored row opens above its production plan, and saving both keeps a colleague's changes", async () => {
  const { phone } = await openNativePhone()
  const { page, top } = phone
  // Both phones open the same plan with this record, which is what makes their changes meet.
  const plan = { id: 'JH20261000', status: 3 }
  await phone.open('/pages/trading/production-plan/edit', plan)
  await button(phone, '编辑').click()
  await top.getByPlaceholder('请输入注意事项').fill('轻放')
  await top.getByText('减速机齿轮毛坯半成品').click()
  await top.getByRole('heading', { name: '工艺清单' }).waitFor()
  await top.getByText('单价', { exact: true }).click()
  // The keys clear the old price and enter 99. The colleague's page later shows 198000, which is
  // 2000 times this price.
  for (const key of ['清空', '9', '9', '确认']) await page.getByRole('button', { name: key, exact: true }).last().click()
  // A keypad that is still closing would get into the snapshot, and the restored page would not
  // show it.
  await waitForClosedSheets(phone)
  const before = await readForm(phone)
  await endApp(phone)

  // Shares the server with the first phone but has its own session. The specification is saved
  // while the first phone is down, so the restored input is older than the plan on the server.
  const colleague = await openPhone({ as: '姜涛', sameServerAs: phone })
  await colleague.open('/pages/trading/production-plan/edit', plan)
  await button(colleague, '编辑').click()
  await colleague.top.getByPlaceholder('请输入产品规格').fill('GB/T 2000')
  await button(colleague, '保存').click()
  await waitForMessage(colleague, '操作成功')

  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => readForm(phone)).toEqual(before)
  // The first save closes the row and returns to the plan, which the next line waits for. Only the
  // second save sends the plan to the server.
  await button(phone, '保存').click()
  await top.getByPlaceholder('请输入注意事项').waitFor()
  await button(phone, '保存').click()
  await waitForMessage(phone, '操作成功')
  await colleague.open('/pages/trading/production-plan/edit', plan)
  await colleague.top.getByText('198000').waitFor()
  const fields = ['请输入注意事项', '请输入产品规格'].map((hint) => colleague.top.getByPlaceholder(hint).inputValue())
  // Both changes must be there. If the phone sent the plan as it was before the restart, the
  // colleague's specification would be lost.
  expect(await Promise.all(fields)).toEqual(['轻放', 'GB/T 2000'])
})

test('after the user has completed a to-do, a restart restores the next to-do with the opinion entered there', async () => {
  const { phone } = await openNativePhone()
  const startAs = (applicant: string) => phone.control('startAffair', { as: applicant, flow: '请假申请' })
  await startAs('周岚')
  await phone.open('/pages/enterprise/affair/index')
  await phone.top.locator('article').first().getByRole('button').click()
  await button(phone, '批准').click()
  // The second to-do arrives while the first is being approved, so it becomes the next one that
  // the user can continue with.
  await startAs('杨雪')
  await button(phone, '确定').click()
  await phone.page.getByRole('button', { name: '继续', exact: true }).click()
  await phone.top.getByText('杨雪').first().waitFor()
  await button(phone, '批准').click()
  await phone.top.getByRole('textbox').first().fill('注意交接')
  const before = await readForm(phone)
  await endAndResume(phone)
  await expect.poll(() => readForm(phone)).toEqual(before)
  await button(phone, '确定').click()
  // The list with the next to-do no longer exists.
  await waitForMessage(phone, '操作成功')
})

test('a restored mail has the selected sender, and a recipient that the user has removed stays removed', async () => {
  const { native, phone } = await openNativePhone()
  await phone.open('/pages/mail/write/index')
  // Creates the addresses caigou0 to caigou20, separated by commas.
  await phone.top.getByLabel('收件人：').fill(Array.from({ length: 21 }, (_, i) => `caigou${i}@hengtai.test`).join())
  await phone.top.getByLabel('主题：').fill('样品已寄出')
  await phone.top.getByRole('button', { name: /^发件人/ }).click()
  await phone.page.getByRole('dialog').getByRole('radio').last().click()
  await phone.page.getByRole('dialog').waitFor({ state: 'detached' })
  // Waits until the last recipient has been stored before removing it. The removal therefore has
  // to replace stored input, which is what the restored mail is checked for.
  await expect.poll(() => readSavedInput(phone)).toContain('"account":"caigou20@')
  await button(phone, '移除caigou20@hengtai.test').click()
  const before = await readForm(phone)
  // The back key restores the input, too.
  await endApp(phone)
  await phone.page.getByRole('button', { name: '继续填写' }).waitFor()
  // The phone's back key comes as an event from the native side. On the question after a restart
  // it must do the same as the button for continuing.
  await native.sendEvent('App', 'backButton', { canGoBack: false })
  await expect.poll(() => readForm(phone)).toEqual(before)
})

test('the restored registration of an enterprise closes without a confirmation if it was submitted on another device meanwhile', async () => {
  const { phone } = await openNativePhone()
  const page = '/pages/bcenterbiz/enterprise-settlement/index'
  const fill = async (it: Phone) => {
    await it.open(page)
    await it.top.getByLabel('企业名称').fill('苏州星湖智能装备有限公司')
    await it.top.getByLabel('社会统一信用代码').fill('91320594MA1X7Q2E63')
  }
  await fill(phone)
  await endApp(phone)
  const other = await openPhone({ as: '李敏', sameServerAs: phone })
  // The same fields are filled in and submitted on another device while the first app is not
  // running. The restored page must show the pending approval instead of the form.
  await fill(other)
  await button(other, '提交申请').click()
  await other.top.getByText('正在等待平台审核通过。。。').waitFor()
  await phone.page.getByRole('button', { name: '继续填写' }).click()
  await phone.top.getByText('正在等待平台审核通过。。。').waitFor()
  await button(phone, '返回').click()
  // The start page follows directly after the click, so no confirmation for the restored input was
  // in the way.
  await phone.top.getByText('找服务').waitFor()
})

/**
 * Without the exact option a label would also match longer labels that contain it.
 */
const field = ({ top }: Phone, label: string) => top.getByLabel(label, { exact: true })

test('a restored form loads quoted values that were still pending, and keeps a quoted value that the user has changed', async () => {
  const { phone } = await openNativePhone()
  const readContact = () => field(phone, '联系人').inputValue()
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await field(phone, '拜访目的').fill('年度回访')
  await field(phone, '客户名称').fill('昆山恒泰模具有限公司')
  // Leaving the field makes the form fetch the values that depend on the customer, among them the
  // contact.
  await field(phone, '客户名称').blur()
  await expect.poll(readContact).not.toBe('')
  const before = await readContact()
  // The field isn't left this time, so the contact still belongs to the old customer when the app
  // ends. The restored form has to fetch the new one itself.
  await field(phone, '客户名称').fill('宁波东海精工机械有限公司')
  await endAndResume(phone)
  await expect.poll(() => field(phone, '客户名称').inputValue()).toBe('宁波东海精工机械有限公司')
  await expect.poll(readContact).not.toBe(before)

  // The request for the quoted values breaks before the server gets it, and the form reports that
  // the contact wasn't updated. After the restart the request is made again and brings back the
  // first contact.
  await phone.control('fault', { path: '/excuter', command: 'autoQuote', break: 'before' })
  await field(phone, '客户名称').fill('昆山恒泰模具有限公司')
  await field(phone, '客户名称').blur()
  await phone.top.getByText('没有随「客户名称」更新').first().waitFor()
  await endAndResume(phone)
  await expect.poll(readContact).toBe(before)

  // This number replaces a quoted one. Restoring the form must not fetch the quoted number over
  // it.
  await field(phone, '联系电话').fill('13900001111')
  await field(phone, '联系电话').blur()
  await endAndResume(phone)
  await expect.poll(() => field(phone, '联系电话').inputValue()).toBe('13900001111')
  await field(phone, '客户名称').fill('路边小店')
  await button(phone, '保存').click()
  // The user has entered the phone number; the contact belongs to the previous customer.
  await phone.page.getByText('「联系人」没有随「客户名称」更新').waitFor()
  expect(await field(phone, '联系电话').inputValue()).toBe('13900001111')
})

/** Pages that get their data from an opener and return a result to it. */
const pagesWithOpener: {
  what: string
  fill: (phone: Phone) => Promise<unknown>
  closeLabel: string
  checkOpener: (phone: Phone) => Promise<unknown>
}[] = [
  {
    what: 'the items of a bill',
    async fill(phone) {
      await phone.open('/pages/rescue/list/index', { id: rescuer })
      await phone.top.getByRole('tab', { name: '进行中' }).click()
      await button(phone, '完成').first().click()
      await phone.top.getByText('添加救援项目').click()
      await phone.top.getByRole('checkbox').first().click()
    },
    closeLabel: '确定',
    checkOpener: ({ top }) => top.locator('tbody tr').first().waitFor(),
  },
  {
    what: 'a new row of a form',
    async fill(phone) {
      await phone.open('/pages/enterprise/form-page/index', { bizId: 'office', functionId: 'expense-create' })
      await button(phone, '添加').click()
      await field(phone, '说明').fill('去宁波')
    },
    closeLabel: '返回',
    // Here the row is given up instead of saved. The form below must still be there and must have
    // no rows, so the unsaved row can't have got into it.
    checkOpener: async ({ page, top }) => {
      await page.getByRole('alertdialog').getByRole('button', { name: '离开' }).click()
      await top.locator('.kolt-subform').waitFor()
      expect(await top.locator('tbody tr').count()).toBe(0)
    },
  },
  {
    what: 'a sum of a report',
    // Changes the way of summing from 求和 to 计数 in a page above the report. Seeing 计数 in the opener
    // proves that the restored page could still return its result.
    async fill(phone) {
      await phone.open('/pages/enterprise/report-v2/index/index', { reportId: 'report-sales' })
      await phone.top.getByRole('button', { name: '更多操作' }).click()
      await phone.page.getByText('分类汇总', { exact: true }).last().click()
      await phone.top.getByText('求和').first().click()
      await phone.page.getByText('修改行').click()
      await phone.top.getByLabel('汇总方式').click()
      await sheet(phone).getByText('计数', { exact: true }).click()
      await confirmSheet(phone)
    },
    closeLabel: '保存',
    checkOpener: ({ top }) => top.getByText('计数').waitFor(),
  },
]

test.for(pagesWithOpener.map((it) => [it.what, it] as const))(
  'the page with %s is restored above the page that has opened it',
  async ([, { fill, closeLabel, checkOpener }]) => {
    const { phone } = await openNativePhone()
    await fill(phone)
    const before = await readForm(phone)
    await endAndResume(phone)
    await expect.poll(() => readForm(phone)).toEqual(before)
    await button(phone, closeLabel).click()
    await checkOpener(phone)
  },
)

test('a new row that the user has only opened is not restored', async () => {
  const { phone } = await openNativePhone()
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'office', functionId: 'expense-create' })
  await field(phone, '报销事由').fill('出差')
  await button(phone, '添加').click()
  // A click without typing leaves the row empty. Only the form below it has input, so only that
  // page is restored.
  await field(phone, '说明').click()
  await endAndResume(phone)
  await expect.poll(() => field(phone, '报销事由').inputValue()).toBe('出差')
  expect(await phone.top.locator('tbody tr').count()).toBe(0)
})

test('after a crash, even during a submit, input is restored until the server has stored it', async () => {
  const { phone } = await openNativePhone()
  const { page } = phone
  const crashAndRestart = async () => {
    await crash(phone)
    await phone.top.getByText('跳过').click()
  }
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await field(phone, '拜访目的').fill('年度回访')
  // A crash gives the app no chance to save anything, so the test has to wait until the input is
  // in the storage.
  await expect.poll(() => readSavedInput(phone)).toContain('年度回访')
  await crashAndRestart()
  await page.getByText('上次填写的内容还没有保存').waitFor()
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => field(phone, '拜访目的').inputValue()).toBe('年度回访')

  await field(phone, '客户名称').fill('昆山恒泰模具有限公司')
  // Holds the save request back, so that the crash happens while the submit is running.
  const release = await holdRequests(phone, /visit-create\/excuter/, { word: 'dataCreateFunctionSaveFormData' })
  await button(phone, '保存').click()
  await expect.poll(() => readSavedInput(phone)).toContain('"wasSending":true')
  await crashAndRestart()
  // The text differs from the one after the first crash. The stored input is marked as being sent,
  // so the app can't know whether the server has received it.
  await page.getByText('上次填写的内容可能已经提交成功').waitFor()
  release()
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => field(phone, '拜访目的').inputValue()).toBe('年度回访')
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  // Once the server has confirmed the save, nothing may be left to restore.
  await expect.poll(() => readSavedInput(phone)).toBe('')
})

async function openRecordWithNewRow(phone: Phone) {
  await openRecord(phone, 'showcase', 'everything-edit')
  await button(phone, '添加').click()
  await field(phone, '条码').fill('6921500300114')
  await button(phone, '保存').click()
  // The index counts from zero, so this waits for the third row, the new one after two existing
  // rows.
  await phone.top.locator('tbody tr').nth(2).waitFor()
  await pause(phone)
}

test('a new row saved without a response is not stored twice after a crash', async () => {
  const phone = await openPhone({ as: '李敏' })
  const path = '/bizs/run_showcase/functions/everything-edit/excuter'
  await openRecordWithNewRow(phone)
  // The first fault cuts the connection after the server has stored the record, the second
  // prevents the form from being loaded again. The page therefore can't find out that the new row
  // already exists.
  await phone.control('fault', { path, command: 'dataUpdateFunctionSaveFormData', break: 'after' })
  await phone.control('fault', { path, command: 'dataUpdateFunctionShowFormDef', break: 'before' })
  await button(phone, '保存').click()
  await waitForUnknownResult(phone)
  await crash(phone)
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  await openRecord(phone, 'showcase', 'everything-edit')
  // There must be three rows. A fourth would mean that the second save has added the same row
  // again.
  await expect.poll(() => phone.top.locator('tbody tr').count()).toBe(3)
})

test("a crash during a save that has waited for a quote doesn't store a new row twice", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await openRecordWithNewRow(phone)
  // Only the first request for quoted values is held back. The save has to wait for it, which
  // leaves time to prepare the crash.
  const releaseQuote = await holdRequests(phone, '**/excuter*', { word: 'autoQuote', times: 1 })
  // Registered before the field is filled, because the request can start as soon as the field
  // loses the focus.
  const quoteRequest = page.waitForRequest((request) => request.postData()?.includes('autoQuote') ?? false)
  await field(phone, '客户（自动引用）').fill('昆山恒泰模具有限公司')
  await button(phone, '保存').click()
  await quoteRequest
  const isStored = new Promise<void>((done) => {
    void page.route('**/everything-edit/excuter*', async (call) => {
      if (!call.request().postData()?.includes('dataUpdateFunctionSaveFormData')) return call.fallback()
      // The request reaches the server, but its response isn't passed on to the page. The row is
      // thus stored while the page keeps waiting for an answer.
      await call.fetch()
      done()
    })
  })
  // The input is already marked as being sent while the save still waits for the quoted values.
  // Only then are these released, and the save goes out.
  await expect.poll(() => readSavedInput(phone)).toContain('"wasSending":true')
  releaseQuote()
  await isStored
  // The stored text must also say that a request has had no answer. A crash before that would
  // leave out the information that prevents the second row.
  await expect.poll(() => readSavedInput(phone), { timeout: 10_000 }).toContain('"unanswered"')
  await crash(phone)
  // Removes the interception so that the next save gets its response. Errors are ignored because
  // the intercepted request was never answered.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.getByRole('button', { name: '继续填写' }).click()
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  await openRecord(phone, 'showcase', 'everything-edit')
  await expect.poll(() => top.locator('tbody tr').count()).toBe(3)
})

test('a restart skips a page whose code fails to load, and the next restart restores it', async () => {
  const { phone } = await openNativePhone()
  const { page, top } = phone
  const comment = top.getByRole('textbox')
  await phone.open('/pages/market/order/order-comment/index', { orderId: 'o1', stageId: 's1' })
  await comment.fill('来得太晚')
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await field(phone, '拜访目的').fill('年度回访')
  await field(phone, '客户名称').fill('昆山恒泰模具有限公司')
  // Only the code of the lower page fails to load. The form above it must be restored
  // nevertheless.
  await page.route(/order-comment/, (call) => call.abort())
  await endAndResume(phone)
  await expect.poll(() => field(phone, '拜访目的').inputValue()).toBe('年度回访')
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  await page.unroute(/order-comment/)
  // The saved form disappears from the stored input, but the comment has to remain there for the
  // next restart.
  await expect.poll(() => readSavedInput(phone)).not.toContain('年度回访')
  await endAndResume(phone)
  await expect.poll(() => comment.inputValue()).toBe('来得太晚')
  await button(phone, '返回').click()
  // The restored comment counts as unsaved input, so leaving it asks for a confirmation.
  await page.getByRole('button', { name: '离开' }).click()
  await top.getByText('找服务').waitFor()
})

test('a page opened by a link keeps its input when the phone ends the browser tab', async () => {
  const phone = await openPhone({ path: 'kolt_rest/test/reservations' })
  await phone.top.getByRole('button', { name: '增加' }).first().click()
  await expect.poll(() => readSavedInput(phone)).toContain('"num":1')
  await crash(phone)
  // No button for continuing is clicked here: the page opened by the link brings the selected item
  // back by itself.
  await phone.top.getByRole('button', { name: '已选1件商品' }).waitFor()
})

test('a selected place is restored, and not replaced by the current location', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'parcel-create' })
  const card = phone.top.locator('.tile-carousel .front')
  await card.click()
  await card.getByText('0.00km').waitFor()
  // The address lookup is held back until the end of the test. The place that appears after the
  // restart can therefore only come from the stored input.
  const release = await holdRequests(phone, /geocode\/regeo/)
  await expect.poll(() => readSavedInput(phone)).toContain('泰州凤城医疗器械有限公司')
  await crash(phone)
  await phone.top.locator('.form-row', { hasText: '网点名称' }).getByText('泰州凤城医疗器械有限公司').waitFor()
  await button(phone, '保存').click()
  await waitForMessage(phone, '数据保存成功')
  release()
})

test('a new version of the app loses no input, and its reload shows no browser dialog', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page } = phone
  const browserDialogs: string[] = []
  // A page with an open browser dialog is blocked until somebody answers it, so each one is
  // accepted as well as recorded.
  page.on('dialog', (dialog) => {
    browserDialogs.push(dialog.type())
    void dialog.accept()
  })
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'crm', functionId: 'visit-create' })
  await field(phone, '拜访目的').click()
  await field(phone, '拜访目的').fill('年度回访')
  // The code of the old version is no longer on the server.
  await page.route('**', (call) => {
    const kind = call.request().resourceType()
    if (kind === 'script') return call.abort()
    const isPage = kind === 'fetch' && new URL(call.request().url()).pathname === '/'
    return isPage ? call.fulfill({ body: '<html></html>' }) : call.fallback()
  })
  // This isn't awaited at once, because the page can't open without its code and the app asks to
  // be reopened instead. The empty catch covers the case that the opening is rejected.
  const opening = phone.open('/pages/trading/factory-details/index').catch(() => {})
  await page.getByRole('button', { name: '重新打开' }).waitFor()
  await opening
  // The reload needs the scripts again, so the interception has to go before the button is
  // clicked.
  await page.unrouteAll()
  await page.getByRole('button', { name: '重新打开' }).click()
  await expect.poll(() => field(phone, '拜访目的').inputValue()).toBe('年度回访')
  expect(browserDialogs).toEqual([])
})
