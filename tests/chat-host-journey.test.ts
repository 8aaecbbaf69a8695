/*
 * Checks both directions of the traffic between the app and the chat host inside a running page.
 * bridges.chatHost.play delivers a message to the app as JSON text, and bridges.chatHost.sent
 * holds the texts that the app has sent. The tests follow a forced logout, a tab change with
 * unsaved input and the return of that input after a new login. The last test looks at the sockets
 * that the app opens under two editions.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { logIn } from './steps'

test('the app reports the login to the chat host, which can open pages and end the login', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/', edition: { NO_IM: false } })
  const { page, top } = phone
  // The message is stringified twice: once to get the JSON text that play takes, and once more to
  // turn that text into a quoted literal inside the evaluated expression.
  const receiveMessage = (message: object) => page.evaluate(`bridges.chatHost.play(${JSON.stringify(JSON.stringify(message))})`)
  const getSentMessages = async () =>
    (await page.evaluate<string[]>('bridges.chatHost.sent')).map((text) => {
      const { action, id } = JSON.parse(text)
      // The token differs between logins, so its value is cut out up to the next semicolon:
      // JWT=abc;mobile=138 becomes JWT;mobile=138.
      return id ? `${action} ${String(id).replace(/JWT=[^;]+/, 'JWT')}` : action
    })
  await top.locator('[aria-current=page]', { hasText: '市场' }).waitFor()
  await expect.poll(getSentMessages).toEqual(['runAPP', 'changeLoginStatus JWT;mobile=13800000001'])

  await receiveMessage({ action: 'joinOrg' })
  await top.getByText('加入组织').first().waitFor()
  // The host may report the same logout twice. The checks below expect one dialog and one further
  // message, 2 + 1 = 3, and not a pair of each.
  for (let times = 0; times < 2; times++) await receiveMessage({ action: 'toLogin', subAction: 'dropped' })
  await page.getByText('您的账号已在其它设备登录，请重新登录').waitFor()
  await page.getByRole('alertdialog').getByRole('button').click()
  await top.getByLabel('手机号').waitFor()
  await expect.poll(getSentMessages).toHaveLength(3)
  expect(await page.getByRole('alertdialog').count()).toBe(0)
})

test('if the chat host switches the tab, the app asks for a confirmation before it discards input', async () => {
  const phone = await openPhone({ as: '李敏', edition: { NO_IM: false } })
  const { page, top } = phone
  await phone.open('/pages/mail/write/index')
  await top.getByLabel('主题').fill('写了一半')
  // The order matters: 继续填写 keeps the page open, so the second round can ask again, and 离开 then
  // leaves it.
  for (const [buttonName, expectedTitle] of [
    ['继续填写', '写邮件'],
    ['离开', '我的工作'],
  ] as const) {
    await page.evaluate(`bridges.chatHost.play('{"action":"changeTabbar","toPage":"1"}')`)
    await page.getByRole('alertdialog').getByRole('button', { name: buttonName }).click()
    await top.getByText(expectedTitle).waitFor()
  }
})

test("after a login on another device has logged this phone out, the next login restores the user's input", async () => {
  const phone = await openPhone({ as: '李敏', edition: { NO_IM: false } })
  const { page, top } = phone
  await top.getByText('互动').click()
  await top.getByText('浏览器中没有聊天界面').waitFor()
  await phone.open('/pages/mail/write/index')
  await top.getByLabel('主题').fill('写了一半')
  await page.evaluate(`bridges.chatHost.play('{"action":"toLogin","subAction":"dropped"}')`)
  await page.getByRole('alertdialog').getByRole('button').click()
  // The checkbox on the login page is ticked before the login is submitted.
  await top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  await expect.poll(() => top.getByLabel('主题').inputValue()).toBe('写了一半')
})

test.each([
  [true, 'none'],
  [false, '/kolt_rest/chat'],
])("with the app's own chat and NO_IM %s, the app connects to the chat at: %s", async (NO_IM, chat) => {
  const phone = await openPhone({ as: '李敏', edition: { KOLT_IM: true, NO_IM } })
  const sockets: string[] = []
  // The listener is added before the restart, so that it sees the sockets opened while the app
  // starts.
  phone.page.on('websocket', (socket) => sockets.push(new URL(socket.url()).pathname))
  await phone.restart()
  await phone.top.getByText('全部应用').waitFor()
  // A missing connection gives nothing to wait for, so the test waits for the network to become
  // quiet before it looks at the list.
  await phone.page.waitForLoadState('networkidle')
  // Sockets with other paths are ignored, and having no chat socket counts as 'none'.
  expect(sockets.find((path) => path.endsWith('/chat')) ?? 'none').toBe(chat)
})
