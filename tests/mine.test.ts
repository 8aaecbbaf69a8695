/*
 * Runs the personal pages of the app in a browser, from switching, joining and founding
 * enterprises to the delegate, the logout and the job history. Each test opens its own phone for a
 * test user and works through the visible texts and roles. `phone.control` changes things outside
 * the page: it breaks requests, acts as a user elsewhere or approves something. Many steps wait
 * for a text first, because the next one depends on data that has arrived by then.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button, selectOption, holdRequests, waitForUnknownResult, pause, waitForMessage } from './steps'

const minePage = '/pages/bcenterbiz/mine/index/index'
const orgs = '/pages/bcenterbiz/mine/my-org/index'

test('a switch to another enterprise applies at once and survives a reload', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open(minePage)
  const person = phone.top.getByRole('button', { name: /李敏/ })
  await person.getByText('苏州澄湖精密机械有限公司 · 运营总监').waitFor()
  // The pattern doesn't match a count of 0, so the text is not read before a real number has
  // arrived.
  const counts = phone.top.getByText(/^已发起\([1-9]\d*\)$/)
  const ownCount = await counts.textContent()

  await phone.top.getByText('查看全部>>').first().click()
  // `force` skips Playwright's wait until the element can be clicked, which may never end for a
  // disabled enterprise. The tap must have no effect on the selection.
  await phone.top.getByRole('radio', { name: /无锡远帆.*已停用/ }).click({ force: true })
  const other = phone.top.getByRole('radio', { name: /杭州青禾/ })
  expect(await other.getAttribute('aria-checked')).toBe('false')
  await other.click()
  await phone.page.getByText('已切换').waitFor()
  await phone.page.goBack()

  await person.getByText('杭州青禾商贸有限公司 · 财务主管').waitFor()
  // The count is polled because it may arrive later than the name. A number that stayed the same
  // would belong to the previous enterprise.
  await expect.poll(() => counts.textContent()).not.toBe(ownCount)
  // The reload discards everything in the page's memory, so the selected enterprise has to come
  // from somewhere that outlasts it.
  await phone.page.reload()
  await phone.open(minePage)
  await person.getByText('杭州青禾商贸有限公司 · 财务主管').waitFor()
})

test('after a lost request to join an enterprise, a double tap on 再次提交 sends it only once', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.open(orgs, { pageTitle: '加入组织', pageState: 3 })
  const search = async (name: string) => {
    await phone.top.getByPlaceholder('搜索组织').fill(name)
    await phone.page.keyboard.press('Enter')
  }
  // This word matches more enterprises than the list shows, which brings up the hint about the 10
  // best matches. The next search narrows it down.
  await search('有限公司')
  await phone.top.getByText('只列出最匹配的10个').waitFor()
  await search('电机')
  await phone.top.getByRole('button', { name: /常州华东电机/ }).click()
  // The request breaks, so the app can't know whether the server has received it. That is why it
  // asks with 再次提交 before it sends another one.
  await phone.control('fault', { path: '/applyjoin', break: 'before' })
  await phone.top.getByRole('button', { name: '提交' }).click()
  await waitForUnknownResult(phone)

  const sent: string[] = []
  // Registered after the lost request, so that one isn't counted.
  phone.page.on('request', (request) => request.url().includes('applyjoin') && sent.push(request.url()))
  // This double tap must only lead to the question, and the next one must send a single request:
  // four taps, one entry in `sent`.
  await phone.top.getByRole('button', { name: '提交' }).dblclick()
  await phone.page.getByRole('button', { name: '再次提交' }).dblclick()
  await phone.page.getByText('已发送加入申请').waitFor()
  await phone.top.getByPlaceholder('搜索组织').waitFor()
  expect(sent).toHaveLength(1)
})

test('after an enterprise has accepted the user, its apps appear automatically on the open page', async () => {
  const phone = await openPhone({ as: '赵新', path: '' })
  // The fake clock has to be in place before the restart, so that the app creates its timers with
  // it and they can be advanced below.
  await phone.page.clock.install()
  await phone.restart()
  await phone.top.getByRole('button', { name: '我的', exact: true }).click()
  await phone.top.getByText('未加入任何组织').waitFor()
  await phone.open('/pages/enterprise/application-center-native/index')
  await phone.top.getByText('暂无应用').waitFor()
  // The request to join is sent outside the page, so the open page learns nothing of it or of the
  // acceptance until it asks the server again.
  await phone.control('act', { as: '赵新', method: 'POST', path: '/bcenterorg/orgunits/u1001/applyjoin' })
  await phone.control('letIn', { name: '赵新' })
  // Runs the timers that are due within 31 seconds. There is no navigation or reload here, so the
  // apps can only appear through an update by the page itself.
  await phone.page.clock.fastForward(31_000)
  await phone.top.getByRole('navigation', { name: '应用' }).getByText('客户管理').waitFor()
  await button(phone, '返回').click()
  await phone.top.getByText('苏州澄湖精密机械有限公司').first().waitFor()
})

test('after a new enterprise is approved, its founder sees it on the home page and can start an affair', async () => {
  const phone = await openPhone({ as: '赵新' })
  await phone.top.getByText('未加入组织').waitFor()
  const founding = { unitName: '苏州星湖智能装备有限公司', unitLicenseNo: '91320594MA1X7Q2E63' }
  await phone.control('act', { as: '赵新', method: 'POST', path: '/bcenterorg/orgunits/fastregister/v20240118', ...founding })
  await phone.open('/pages/enterprise/affair/index')
  // The approval comes while the affair page is open. On the way back, the home page must show the
  // new name without a restart.
  await phone.control('reviewEnterprise', { name: '13800000003', result: 'PASS' })
  await phone.top.getByRole('button', { name: '返回' }).click()
  await phone.top.getByText(founding.unitName).waitFor()

  await phone.open('/pages/enterprise/affair/manage', { state: 1, bizId: 'office', functionId: 'leave-start' })
  await phone.top.getByLabel('请假事由').fill('陪家人体检')
  await phone.top.getByRole('button', { name: '年假' }).click()
  await phone.top.getByRole('button', { name: '发起' }).click()
  // The founder must already be selected as a person for the next step; the test doesn't tap the
  // checkbox.
  await phone.top.getByRole('checkbox', { name: /赵新/, checked: true }).waitFor()
  await pause(phone)
  await phone.top.getByRole('button', { name: '确定' }).click()
  await phone.page.getByText('操作成功').waitFor()
})

test('流程委托 shows the delegate that the server has stored, even after lost responses or a change on another phone', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/pages/bcenterbiz/mine/index/index' })
  const trustPath = '/bpm/run_ext/bpmRun/trust/user'
  const removeButton = phone.top.getByRole('button', { name: '移除 王强', exact: true })
  // Faster than the response with the current delegate.
  await phone.control('act', { as: '李敏', systemid: 'velomirask', method: 'POST', path: trustPath, id: '{"sourceId":"i104"}' })
  // Holds the first request for the delegate, so the user selects 王强 before the app knows the
  // current one.
  const releaseDelegate = await holdRequests(phone, /trust\/user/, { times: 1 })
  await phone.restart()
  await phone.top.getByText('流程委托').click()
  await phone.top.getByText('王强').click()
  // The server has stored the delegate, but its response is lost. The app must still report
  // success instead of an error.
  await phone.control('fault', { method: 'POST', path: trustPath, break: 'after' })
  await phone.top.getByRole('button', { name: '确定' }).click()
  await phone.page.getByText('流程委托设置成功').waitFor()
  releaseDelegate()
  for (const path of [trustPath, '/my_services']) await phone.control('fault', { path, break: 'before' })
  await phone.restart()
  await phone.top.getByText('没有加载成功').waitFor()
  // Both faults have to be used up before the page is opened again. One left over would break the
  // second attempt to load.
  await expect.poll(() => phone.control('waitingFaults')).toEqual([])
  await phone.top.getByRole('button', { name: '设置' }).click()
  await phone.top.getByText('关于').waitFor()
  // Coming back to the page is enough to load the failed parts again.
  await phone.page.goBack()
  await phone.top.getByText('没有加载成功').waitFor({ state: 'detached' })
  await removeButton.click()
  // This time the removal doesn't reach the server, so the app reports an error and 王强 has to
  // stay.
  await phone.control('fault', { method: 'POST', path: trustPath, break: 'before' })
  await phone.page.getByRole('button', { name: '确认' }).click()
  await phone.page.getByText('发生错误，请重试').waitFor()
  await removeButton.waitFor()
  // The result of this request is unknown.
  let isLost = false
  const address = /trust\/user/
  // Requests pass until the first POST. From then on all of them are aborted, also reads, so the
  // app can't find out from the server what became of the removal.
  await phone.page.route(address, (call) => {
    isLost ||= call.request().method() === 'POST'
    return isLost ? call.abort() : call.continue()
  })
  await removeButton.click()
  await phone.page.getByRole('button', { name: '确认' }).click()
  await waitForUnknownResult(phone)
  await phone.page.unroute(address)

  // The delegate is changed on another phone while the confirmation is open.
  await removeButton.click()
  const confirmButton = phone.page.getByRole('button', { name: '确认' })
  await confirmButton.waitFor()
  await phone.control('act', { as: '李敏', systemid: 'velomirask', method: 'POST', path: trustPath, id: '{"sourceId":"i104"}' })
  await confirmButton.click()
  await phone.page.getByText('流程委托已在别处更改，请核对').waitFor()
  // The page must now show the delegate from the other phone: a remove button whose label isn't
  // the one for 王强.
  await phone.top.getByRole('button', { name: /^移除/ }).and(phone.top.locator(':not([aria-label="移除 王强"])')).waitFor()

  // No other delegate can be selected during the submit, and the new one is shown before the reload.
  const row = phone.top.getByText('流程委托', { exact: true })
  await row.click()
  await phone.top.getByText('王强').click()
  // Keeps the submit open, so the next lines see the page between the tap and the response.
  const release = await holdRequests(phone, address, { word: 'id=' })
  await phone.top.getByRole('button', { name: '确定' }).click()
  await phone.top.getByText('王强').waitFor()
  await row.click()
  await waitForMessage(phone, '正在提交，请稍候')
  // While the submit is running, the name is already displayed but can't be removed yet.
  expect(await removeButton.count()).toBe(0)
  // The wait starts before the release, otherwise a quick response could be missed.
  const responseReceived = phone.page.waitForResponse((it) => it.request().method() === 'POST' && address.test(it.url()))
  release()
  await responseReceived
  // Holds whatever the app requests after the response. The remove button must therefore appear
  // without a reload of the delegate.
  await holdRequests(phone, address)
  await removeButton.waitFor()
})

test("a logout fails if the server doesn't respond, and a successful logout removes all personal data from the screen", async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
  const search = '/pages/market/index/search'
  const word = phone.top.getByPlaceholder('请输入搜索内容')
  await phone.open(search)
  // Leaves a personal search word behind, which must be gone from the search page after the
  // logout.
  await word.fill('离婚律师')
  await word.press('Enter')
  await phone.top.getByRole('button', { name: '取消' }).click()
  await phone.open(minePage)
  await phone.top.getByText('设备巡检').waitFor()
  await phone.top.getByRole('button', { name: '设置' }).click()
  // Doesn't wait for a result, because the first call is meant to fail and the second to succeed.
  const logOut = async () => {
    await phone.top.getByRole('button', { name: '退出登录' }).click()
    await phone.top.getByRole('button', { name: '确认' }).click()
  }
  await phone.control('fault', { path: '/invalid', break: 'before' })
  await logOut()
  await phone.page.getByText('没有收到服务器的答复，请重试').waitFor()
  // The masked number is still displayed, so the failed logout has left the user logged in.
  await phone.top.getByText('138******01').waitFor()
  await logOut()
  await phone.page.getByText('退出成功').waitFor()
  await phone.top.getByText('登录/注册').waitFor()
  // `textContent` includes hidden elements, so personal data left in a page that isn't visible
  // would be found too.
  expect(await phone.page.locator('.app').textContent()).not.toMatch(/李敏|苏州|138|设备巡检/)
  await phone.open(search)
  // `count()` below doesn't wait. Without this line it could return 0 because the page hasn't
  // opened yet.
  await word.waitFor()
  expect(await phone.top.getByText('离婚律师').count()).toBe(0)
  await phone.top.getByRole('button', { name: '取消' }).click()

  // The orders require a login, so going back skips them.
  await phone.top.getByText('我的订单').click()
  await phone.top.getByLabel('手机号').waitFor()
  await phone.top.getByRole('button', { name: '返回' }).click()
  await phone.top.getByText('登录/注册').waitFor()
})

test('the page for selecting an enterprise returns the tapped enterprise, and 确认 without a tap only shows a message', async () => {
  const phone = await openPhone({ as: '李敏' })
  // Opens the page from inside the browser and keeps its result as a promise in
  // `globalThis.chosen`. The promise isn't returned, because `evaluate` would then wait for a
  // choice that hasn't been made. An empty name means that no enterprise is tapped.
  const choose = (name: string) =>
    phone.page
      .evaluate(
        `import('/src/shell/pages.ts').then(async ({ pages }) => {
      const line = await pages.open('/pages/common/my-org-choose')
      globalThis.chosen = new Promise((done) => line.on('successConfirm', done))
    })`,
      )
      .then(async () => {
        if (name) {
          await phone.top.getByRole('radio', { name }).click()
          // A reload replaces the list of organisations.
          await phone.page.evaluate(`import('/src/store/index.ts').then(({ useStore }) => {
            const store = useStore()
            store.setStore('vUnits', [...store.vUnits])
          })`)
          // The selection must survive the new array, so it can't depend on the identity of the
          // list.
          await phone.top.getByRole('radio', { name, checked: true }).waitFor()
        }
        await phone.top.getByRole('button', { name: '确认' }).click()
      })
  await phone.top.getByText('客户档案').waitFor()
  await choose('')
  await phone.page.getByText('未选择数据').waitFor()
  await phone.page.goBack()
  await choose('杭州青禾')
  // `evaluate` waits for the promise, which by now belongs to the second call of `choose`.
  expect(await phone.page.evaluate('chosen')).toMatchObject({ uniqueCode: 'dranokeliv' })
})

test('the type selected for an earlier job, such as 兼职, is saved and shown when the job is opened again', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/bcenterbiz/mine/info-list/index', { type: 'work' })
  await phone.top.getByText('无锡金轮轴承有限公司').click()
  await phone.top.getByLabel('公司').waitFor()
  await selectOption(phone, '兼职')
  await button(phone, '保存').click()
  await waitForMessage(phone, '工作经历保存成功')
  // Opening the job again shows what was saved, not what the form still had in memory.
  await phone.top.getByText('无锡金轮轴承有限公司').click()
  await phone.top.getByText('兼职', { exact: true }).waitFor()
})
