/*
 * Drives the approval page and the links that lead in from other platforms, in a browser that each
 * test opens through openPhone. The approval tests create a request with openApplication, choose a
 * decision, submit it and wait for the success message. Two of them first set a fault on the
 * server path, so that the result of a submission is unknown. The link tests open the app by a
 * hash address and check what becomes of the login token, including inside a frame of another
 * site.
 */
import { expect, test } from 'vitest'
import type { ListReply } from '../src/http/groups/form'
import { openPhone, type Phone } from './phone'
import { waitForUnknownResult, isUpload, waitForMessage } from './steps'

/**
 * Matches the whole name within the top page. Buttons that appear outside that page, such as 再次提交,
 * have to be looked up on phone.page instead.
 */
const button = (phone: Phone, name: string) => phone.top.getByRole('button', { name, exact: true })

/**
 * Asks the test server for a request of the given kind and spreads its answer into the third
 * argument of open, next to fromPage. The second argument stays empty.
 */
async function openApplication(phone: Phone, kind: string) {
  const request = await phone.control<object>('application', { kind })
  await phone.open('/pages/bcenterbiz/approval/index', {}, { ...request, fromPage: 'IM' })
}

test('if rejecting a join request fails, the remark stays, and a double tap submits it only once', async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  await openApplication(phone, 'join')
  await phone.top.getByText('钱立新').waitFor()
  // This option belongs to a rejection, so 通过 has to be disabled once it is ticked.
  await phone.top.getByText('15天内不再接受该用户申请该角色').click()
  expect(await button(phone, '通过').isDisabled()).toBe(true)
  await button(phone, '拒绝').click()
  await phone.top.getByLabel('备注').fill('岗位已满')
  // The fault hits one submission. The retry below goes to the same path and succeeds without
  // another control call.
  await phone.control('fault', { path: '/org/orgunits/join', break: 'before' })
  await button(phone, '提交').click()
  await waitForUnknownResult(phone)
  // Leaves the form and opens it again, since a remark that is still there without this detour
  // would prove little.
  await button(phone, '返回').click()
  await phone.top.getByText('加入组织申请审批').waitFor()
  await button(phone, '拒绝').click()
  expect(await phone.top.getByLabel('备注').inputValue()).toBe('岗位已满')
  const sentBodies: string[] = []
  // The listener is added after the failed attempt, so sentBodies counts the requests of the retry
  // alone.
  phone.page.on('request', (request) => request.url().includes('/org/orgunits/join') && sentBodies.push(request.postData() ?? ''))
  await button(phone, '提交').dblclick()
  // Submitting again asks for confirmation first. Both buttons get a double tap, because either
  // one could send a duplicate.
  await phone.page.getByRole('button', { name: '再次提交' }).dblclick()
  await waitForMessage(phone, '数据处理成功')
  expect(sentBodies).toHaveLength(1)
  // The body is form-encoded, so the values are compared as strings. Further fields in the body
  // don't fail the test.
  expect(Object.fromEntries(new URLSearchParams(sentBodies[0]))).toMatchObject({
    result: '0',
    again: '1',
    reply: '岗位已满',
    systemid: 'velomirask',
  })
})

test('if the result of one approval is unknown, the next approval request can still be handled', async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  await openApplication(phone, 'join')
  await button(phone, '通过').click()
  await phone.control('fault', { path: '/org/orgunits/join', break: 'after' })
  await button(phone, '提交').click()
  await waitForUnknownResult(phone)
  // Opens the second request while the first one is still unresolved, without going back.
  await openApplication(phone, 'relation')
  // Waits for a label of the relation request, so that the next tap can't land on the join request
  // that was open before.
  await phone.top.getByText('关联成为', { exact: true }).waitFor()
  await button(phone, '通过').click()
  await button(phone, '提交').click()
  await waitForMessage(phone, '数据处理成功')
})

// Each label is a text that the page must show before the approval, which proves that the details
// of this kind were rendered.
test.each([
  ['join', '所在部门'],
  ['relation', '关联成为'],
  ['organisation', '申请人'],
  ['settlement', '申请成为'],
])('an approval request of the kind "%s" can be approved', async (kind, label) => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  await openApplication(phone, kind)
  await phone.top.getByText(label, { exact: true }).waitFor()
  await button(phone, '通过').click()
  await button(phone, '提交').click()
  await waitForMessage(phone, '数据处理成功')
})

test('a link from another platform opens a list in the large-text mode, without passing on the login token', async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  const [cookie] = await phone.page
    .context()
    .cookies()
    .then((all) => all.filter(({ name }) => name === 'JWT'))
  const visits = { bizId: 'crm', pageId: 'visit-page', menuId: 'visit-menu', functionId: 'visit-list', systemid: 'velomirask' }
  const link = new URLSearchParams({ ...visits, JWT: cookie!.value, toPath: 'form-list' })
  // Removes the stored state first, so that the vMode read below was written during this visit.
  // The link is passed as a string because evaluate serialises its arguments.
  await phone.page.evaluate((query) => {
    localStorage.removeItem('lifeData')
    location.hash = `/pages/customized/vtq/index?${query}`
  }, String(link))
  await phone.top.getByText('客户拜访').first().waitFor({ timeout: 30_000 })
  // The import is a string, so it runs in the browser and yields the page stack of the running
  // app.
  const page = await phone.page.evaluate(`import('/src/shell/pages.ts').then(({ pages }) => pages.stack.at(-1).query)`)
  // toEqual rejects extra keys, so a JWT left in the query would fail here.
  expect(page).toEqual({ ...visits, toPath: 'form-list', showHeader: 'false' })
  expect(await phone.page.evaluate(() => JSON.parse(localStorage.getItem('lifeData')!).vMode)).toBe('large')
  await phone.open('/pages/bcenterbiz/index/index-large/index')
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
})

test('if the app is embedded in another website, where browsers send no cookies, a record still shows and uploads files', async () => {
  const phone = await openPhone({ path: '#kit', as: '李敏' })
  const { page } = phone
  await phone.control('guardFiles')
  // The token must be read before the cookies are cleared. After that, the link is what carries
  // the login.
  const JWT = (await page.context().cookies()).find(({ name }) => name === 'JWT')!.value
  await page.context().clearCookies()
  const { origin } = new URL(page.url())
  const list = { as: '李敏', systemid: 'velomirask', path: '/bizs/run_showcase/functions/everything-list/excuter' }
  const { aaData } = await phone.control<Required<ListReply>>('act', { ...list, acture: 'getFormDataList', pageSize: 1, pageNum: 1 })
  const record = { bizId: 'showcase', functionId: 'everything-edit', systemid: 'velomirask', dataId: aaData[0]!.id }
  const link = `${origin}/#/pages/customized/vtq/index?${new URLSearchParams({ ...record, JWT, toPath: 'form-page' })}`
  // The outer page uses another host name than the app, which makes the frame below cross-origin.
  await page.goto(`${origin.replace('localhost', 'host.localhost')}/kolt_web/view/notice.html`)
  await page.evaluate(
    (src) => document.body.replaceChildren(Object.assign(document.createElement('iframe'), { src, width: '380', height: '780' })),
    link,
  )
  const form = page.frameLocator('iframe')
  const add = form.getByText('上传图片').first()
  await add.waitFor({ timeout: 30_000 })
  const pictures = form.locator('img[src*="imageShowType=thumb"]')
  // naturalWidth stays 0 until a picture has loaded, so this waits for at least one thumbnail that
  // was really delivered.
  await expect.poll(() => pictures.evaluateAll((all) => all.some((it) => (it as HTMLImageElement).naturalWidth))).toBe(true)
  // Both waits start before the tap, otherwise a fast event could be missed.
  const uploadResponse = page.waitForResponse((response) => isUpload(response.request()))
  const chooser = page.waitForEvent('filechooser')
  await add.click()
  await (
    await chooser
  ).setFiles({ name: '门头.svg', mimeType: 'image/svg+xml', buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>') })
  expect((await uploadResponse).status()).toBe(200)
})

test('a link from another platform without a login token shows an error', async () => {
  const phone = await openPhone({ path: '#/pages/customized/vtq/index?toPath=form-list' })
  await phone.top.getByText('登录JWT获取异常').waitFor()
})
