/*
 * Runs the app in a desktop browser and checks that reloads, lost responses and duplicated tabs
 * neither lose input nor submit a record twice, and that mouse and keyboard work. The recovery
 * tests follow one path: fill in a form, wait until the input is in the saved state, interrupt the
 * page, and compare the form or the list afterwards. The wait is essential, since a reload before
 * the input is saved would have nothing to restore.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { readSavedInput } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, waitForUnknownResult, logIn, waitForMessage } from './steps'

const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list', showName: '客户拜访' }
const newVisit = { bizId: 'crm', functionId: 'visit-create' }

/** The app in a desktop browser, with mouse and keyboard. */
const openDesk = () => openPhone({ as: '李敏', hasTouch: false, viewport: { width: 1440, height: 900 } })

const field = ({ top }: Phone, label: string) => top.getByLabel(label, { exact: true })

/**
 * Compares with the page's active element, so it is true only if the element itself has the focus
 * and not one of its children.
 */
const hasFocus = (target: Locator) => target.evaluate((it) => it === document.activeElement)

/**
 * Drags from the middle of the target by the given distance. The steps create several move events,
 * as a real hand does, instead of one jump.
 */
async function drag({ page }: Phone, target: Locator, right: number, down = 0) {
  const { x, y, width, height } = (await target.boundingBox())!
  await page.mouse.move(x + width / 2, y + height / 2)
  await page.mouse.down()
  await page.mouse.move(x + width / 2 + right, y + height / 2 + down, { steps: 6 })
  await page.mouse.up()
}

test('a browser reload restores the open pages and their input without a confirmation', async () => {
  const desk = await openDesk()
  const { page, top } = desk
  await desk.open('/pages/enterprise/form-list/index', visits)
  await button(desk, '打开').nth(1).click()
  // Read before and after the reload to show that the same record is open again, not just the same
  // kind of page.
  const readCustomer = () => top.locator('.b-form').getByText('公司').first().innerText()
  const menu = top.getByLabel('更多操作')
  await menu.waitFor()
  const customerBefore = await readCustomer()
  await page.reload()
  await menu.waitFor()
  expect(await readCustomer()).toBe(customerBefore)

  await menu.click()
  // The user types before the form has been rendered.
  await page.evaluate(() => {
    // Delays each animation frame by 1.5 seconds, which leaves time to type while the form is
    // still being drawn. The change is gone after the next reload.
    const draw = requestAnimationFrame
    window.requestAnimationFrame = (run) => draw(() => setTimeout(run, 1500))
  })
  await top.getByRole('dialog').getByText('编辑').click()
  await field(desk, '拜访目的').fill('年度回访')
  await expect.poll(() => readSavedInput(desk)).toContain('年度回访')
  await page.reload()
  await expect.poll(() => field(desk, '拜访目的').inputValue()).toBe('年度回访')
  // Going back with unsaved input asks first, and 继续填写 keeps the form open.
  await page.goBack()
  await page.getByRole('button', { name: '继续填写' }).click()
  await button(desk, '保存').click()
  await top.locator('article').getByText('年度回访').waitFor()
  // A single step back leads from the list to the start page, so the reloads must not leave extra
  // entries in the history.
  await page.goBack()
  await top.getByText('全部应用').waitFor()
})

test("if a reload interrupts the submit of a new record, a second submit doesn't create another one", async () => {
  const desk = await openDesk()
  const { page, top } = desk
  await desk.open('/pages/enterprise/form-list/index', visits)
  await desk.open('/pages/enterprise/form-page/index', {}, { ...newVisit, listFunctionId: visits.functionId })
  await field(desk, '拜访目的').fill('年度回访')
  await field(desk, '客户名称').fill('昆山恒泰模具有限公司')
  // The server saves it, but its response is lost.
  let saveResponse: Promise<unknown> | undefined
  await page.route(/visit-create\/excuter/, (call) => {
    // Only the first submit is caught. Other commands to the same address, and later submits, go
    // through as usual.
    const isFirst = !saveResponse && call.request().postData()?.includes('dataCreateFunctionSaveFormData')
    // `call.fetch()` sends the request to the server, but the page's request is left unanswered.
    // The form therefore still waits when the reload comes.
    return isFirst ? void (saveResponse = call.fetch()) : call.fallback()
  })
  await button(desk, '保存').click()
  await expect.poll(() => saveResponse).toBeTruthy()
  // The server has answered by now, so the record exists before the page is reloaded.
  await saveResponse
  // The saved state has to say that a submit was under way; without this mark, the restored form
  // couldn't know about it.
  await expect.poll(() => readSavedInput(desk)).toContain('"wasSending":true')
  await page.reload()
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => field(desk, '拜访目的').inputValue()).toBe('年度回访')
  await button(desk, '保存').click()
  const visit = top.locator('article', { hasText: '年度回访' })
  await visit.first().waitFor()
  // Two articles would mean that the second submit created another record.
  expect(await visit.count()).toBe(1)
})

test('after a lost response and a reload, even an edited new record is submitted again only after a confirmation', async () => {
  const desk = await openDesk()
  await desk.open('/pages/enterprise/form-page/index', newVisit)
  await field(desk, '拜访目的').fill('年度回访')
  await field(desk, '客户名称').fill('昆山恒泰模具有限公司')
  const path = '/bizs/run_crm/functions/visit-create/excuter'
  // With `break: 'after'`, the connection fails once the server has handled the request, so the
  // record is stored but the app gets no answer.
  await desk.control('fault', { path, command: 'dataCreateFunctionSaveFormData', break: 'after' })
  await button(desk, '保存').click()
  await waitForUnknownResult(desk)
  await expect.poll(() => readSavedInput(desk)).toContain('"wasSending":true')
  await desk.page.reload()
  await desk.page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => field(desk, '拜访目的').inputValue()).toBe('年度回访')
  // The changed text no longer equals what was submitted, so the app can't simply find the stored
  // record by its content and has to ask.
  await field(desk, '拜访目的').fill('年度回访，谈价格')
  await button(desk, '保存').click()
  await desk.page.getByText('上次提交后没有收到服务器的答复').waitFor()
})

test("a list that opens an empty form at the start doesn't cover a form that a reload has restored", async () => {
  const desk = await openDesk()
  // The list itself opens the form here, so after a reload both the list and the restored pages
  // could open one.
  await desk.open('/pages/enterprise/form-list/index', { ...visits, openCreateWindow: true })
  await field(desk, '拜访目的').fill('年度回访')
  await expect.poll(() => readSavedInput(desk)).toContain('年度回访')
  // Holds back the list's definition so that the form is restored first, which is the order in
  // which a second form could cover it.
  const releaseDefinition = await holdRequests(desk, /visit-list\/excuter/)
  await desk.page.reload()
  await expect.poll(() => field(desk, '拜访目的').inputValue()).toBe('年度回访')
  releaseDefinition()
  // The list lies below the form, so its rows are only expected in the document and not to be
  // visible.
  await desk.page.locator('article').first().waitFor({ state: 'attached' })
  // Gives a wrongly opened empty form time to appear. Nothing else would signal that it stays
  // away.
  await desk.page.waitForTimeout(1000)
  expect(await field(desk, '拜访目的').inputValue()).toBe('年度回访')
})

test("input of a user whose login has expired isn't restored for the next user", async () => {
  const desk = await openDesk()
  await desk.open('/pages/enterprise/form-page/index', newVisit)
  await field(desk, '拜访目的').fill('年度回访')
  await expect.poll(() => readSavedInput(desk)).toContain('年度回访')
  // The login ends on the server while the input is still saved in the browser.
  await desk.control('expire')
  await desk.page.reload()
  await desk.top.getByRole('checkbox').click()
  await logIn(desk, '13800000003')
  await waitForMessage(desk, '登录成功')
  await desk.top.getByText('未加入组织').waitFor()
  // Searches the whole page and not only the top one, so a form restored underneath would be found
  // too.
  expect(await desk.page.getByLabel('拜访目的').count()).toBe(0)
})

test('if the user reloads again before all pages are restored, each page is restored only once', async () => {
  const desk = await openDesk()
  const { page, top } = desk
  // Looked up in the whole page, because the calendar lies above the form.
  const purpose = page.getByLabel('拜访目的', { exact: true })
  const expectRestored = () => expect.poll(() => purpose.inputValue()).toBe('年度回访')
  await desk.open('/pages/enterprise/form-list/index', visits)
  await desk.open('/pages/enterprise/form-page/index', newVisit)
  await purpose.fill('年度回访')
  await desk.open('/pages/enterprise/schedule/index/index')
  // All three pages must be in the saved state before the reload, or the calendar wouldn't be
  // restored.
  await expect.poll(() => readSavedInput(desk)).toContain('schedule')
  // The calendar can't finish loading while its requests are held, so the second reload comes in
  // the middle of the restoring.
  const releaseSchedule = await holdRequests(desk, /enterprise-schedule/)
  await page.reload()
  await expectRestored()
  await page.reload()
  await expectRestored()
  releaseSchedule()
  await top.getByText('日历').first().waitFor()
  // The first step back leaves the calendar and the second leaves the form, which asks for
  // confirmation. Then come the list and the start page. A page restored twice would break this
  // sequence.
  await button(desk, '返回').click()
  await button(desk, '返回').click()
  await page.getByRole('button', { name: '离开' }).click()
  await button(desk, '打开').first().waitFor()
  await button(desk, '返回').click()
  await top.getByText('全部应用').waitFor()
  // With the last page closed, no saved input may remain.
  await expect.poll(() => readSavedInput(desk)).toBe('')
})

test('if a form was submitted in a duplicated browser tab, the original tab asks before submitting it again', async () => {
  const desk = await openDesk()
  const { page } = desk
  // Takes the tab as a parameter, since the same field is needed in the original and in the copy.
  const findLocationField = (tab: typeof page) => tab.getByLabel('新货位', { exact: true })
  const locationField = findLocationField(page)
  await desk.open('/pages/enterprise/form-page/index', { bizId: 'terminal', functionId: 'move-create' })
  await field(desk, '商品条码').fill('6921500300100')
  await field(desk, '原货位').fill('A-01-01')
  await locationField.fill('B-02-02')
  await expect.poll(() => readSavedInput(desk)).toContain('B-02-02')
  const copiedTab = await page.context().newPage()
  // The browser copies the session storage of the tab.
  await copiedTab.addInitScript(
    (sessionValues) => {
      // The script runs at every load of the tab, so it fills the storage only while it is empty
      // and doesn't overwrite newer values.
      if (!sessionStorage.length) Object.assign(sessionStorage, sessionValues)
    },
    await page.evaluate(() => ({ ...sessionStorage })),
  )
  await copiedTab.goto(page.url())
  await copiedTab.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => findLocationField(copiedTab).inputValue()).toBe('B-02-02')
  await desk.control('fault', {
    path: '/bizs/run_terminal/functions/move-create/excuter',
    command: 'dataCreateFunctionSaveFormData',
    break: 'after',
  })
  await copiedTab.getByRole('button', { name: '保存' }).click()
  await copiedTab.getByRole('status').getByText('没有收到服务器的答复').waitFor()
  // The first tab's own saved input is outdated.
  await copiedTab.close()
  // The submit happened in the other tab, and session storage isn't shared between tabs. This tab
  // has to learn of it in another way to ask the question below.
  await button(desk, '保存').click()
  await page.getByText('上次提交后没有收到服务器的答复').waitFor()
  await button(desk, '取消').click()
  // Input entered after the question has to survive the reload, so the other tab's older state
  // must not replace it.
  await locationField.fill('B-02-03')
  await page.reload()
  await expect.poll(() => locationField.inputValue()).toBe('B-02-03')
})

test("dragging with the mouse scrolls a list or turns to the next picture, and doesn't count as a click", async () => {
  const desk = await openDesk()
  const { page, top } = desk
  await desk.open('/pages/market/index/index')
  const strip = top.locator('.model-list')
  await strip.locator('button').first().waitFor()
  // Moving 150 pixels to the left scrolls the strip to the right. The check asks for more than
  // 100, which leaves room for the distance before a drag is recognised.
  await drag(desk, strip, -150)
  expect(await strip.evaluate(({ scrollLeft }) => scrollLeft)).toBeGreaterThan(100)

  const splash = await page.evaluate(() => fetch('/kolt_rest/mobileStartPage/get/splash').then((response) => response.json()))
  const pictures = splash.data.splashPages.map((id: string) => ({ url: `/kolt_rest/space/${id}?imageShowType=thumb` }))
  await desk.open('/pages/common/preview-image', { imgList: JSON.stringify(pictures) })
  await top.getByText('1/2').waitFor()
  await drag(desk, top.locator('.van-image-preview'), -250)
  await top.getByText('2/2').waitFor()
  // A plain click in the middle of the window closes the viewer, and the strip below is visible
  // again.
  await page.mouse.click(720, 450)
  await strip.waitFor()
})

test('a form can be filled in with the keyboard alone, and Escape closes nothing during an IME composition', async () => {
  const desk = await openDesk()
  const { page, top } = desk
  await desk.open('/pages/enterprise/form-page/index', newVisit)
  await field(desk, '预计金额').focus()
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor()
  await page.keyboard.type('1250')
  // Tab has to accept the amount, close the input and move on to the next field, the star rating.
  await page.keyboard.press('Tab')
  await expect.poll(() => field(desk, '预计金额').innerText()).toContain('1250')
  expect(await hasFocus(top.getByRole('radio', { name: '1 星' }))).toBe(true)

  await field(desk, '拜访时间').focus()
  await page.keyboard.press('Enter')
  // The first wheel holds the years.
  const wheel = page.getByRole('listbox').first()
  await expect.poll(() => hasFocus(wheel)).toBe(true)
  // Sent as an event, because the keyboard functions can't mark a key as part of a composition.
  // The wheel has to stay open, as the next steps use it.
  await page.dispatchEvent('.wheel', 'keydown', { key: 'Escape', isComposing: true })
  const readSelected = () => wheel.locator('[aria-selected=true]').innerText()
  // `parseInt` drops any text after the number. One row up is the previous year.
  const year = String(parseInt(await readSelected()) - 1)
  await page.keyboard.press('ArrowUp')
  await expect.poll(readSelected).toContain(year)
  // The rows of a smaller window are lower.
  await page.setViewportSize({ width: 320, height: 568 })
  await page.waitForTimeout(400)
  await page.keyboard.press('Enter')
  await wheel.waitFor({ state: 'detached' })
  // The year chosen before the resize has to be the one that is accepted, so the changed row
  // height must not move the selection.
  expect(await field(desk, '拜访时间').innerText()).toContain(year)
})
