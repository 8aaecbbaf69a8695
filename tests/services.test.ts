/*
 * Tests how a user picks an identity for a service and what happens on the way into it. The first
 * part calls the functions for candidates and remembered choices with made-up identities. The rest
 * goes through the app in a browser: choosing an identity, giving consent, logging in, and using
 * or being refused a service.
 */
import { describe, expect, test } from 'vitest'
import type { UserIdentity } from '@/http/groups/org'
import { candidatesOf, rememberIdentity, findRemembered } from '@/pages/bcenterbiz/service/detail/identities'
import { openPhone } from './phone'
import { button, logIn, waitForMessage } from './steps'

const identity = (id: string, more: Partial<UserIdentity> = {}): UserIdentity => ({
  id,
  mainIdentityId: id,
  name: '李敏',
  unitIdentityType: '',
  mainPostName: '',
  mainDepName: '',
  ...more,
})
/**
 * Without a uniqueCode, an identity belongs to no enterprise and counts as the personal one.
 */
const person = identity('m1')
const staff = identity('i1', { uniqueCode: 'here', name: '澄湖精密', unitIdentityType: 'STAFF', mainPostName: '运营总监' })
/**
 * Has the same enterprise as staff and differs in its type, so it shows that customers are left
 * out of the candidates.
 */
const customer = identity('i2', { uniqueCode: 'here', name: '澄湖精密', unitIdentityType: 'CUSTOMER' })
const otherUnitStaff = identity('i3', { uniqueCode: 'there', name: '青禾', unitIdentityType: 'STAFF' })

describe('identities for a service', () => {
  test.each([
    ["the personal identity and the user's post in the enterprise", 'here', ['李敏-个人', '澄湖精密-运营总监']],
    ['the personal identity and 暂无职务 for an employee without a post', 'there', ['李敏-个人', '青禾-暂无职务']],
    ['only the personal identity without an enterprise', undefined, ['李敏-个人']],
  ])('candidatesOf returns %s', (_, unit, labels) => {
    // The personal identity is passed last but expected first, so the order of the input doesn't
    // decide. Without a map of permissions, no identity is excluded for lack of one.
    const matches = candidatesOf([customer, staff, otherUnitStaff, person], unit, undefined, 's1')
    expect(matches.map(({ label }) => label)).toEqual(labels)
  })

  test('the last identity is remembered for each enterprise and service, while the service permits it', () => {
    // The second choice is for the same enterprise but another service, and must not replace the
    // first.
    const choices = rememberIdentity(rememberIdentity(undefined, 'here', 's1', staff), 'here', 's2', person)
    const candidates = candidatesOf([person, staff], 'here', { i1: [{ id: 's1' }], m1: [{ id: 's2' }] }, 's1')
    expect(findRemembered(choices, 'here', 's1', candidates)?.id).toBe('i1')
    expect(findRemembered(choices, 'there', 's1', candidates)).toBeUndefined()
    // An empty map differs from a missing one: here no identity may use the service, so the
    // remembered choice no longer counts.
    expect(findRemembered(choices, 'here', 's1', candidatesOf([person, staff], 'here', {}, 's1'))).toBeUndefined()
  })
})

test("a service needs the user's consent only once, and opens with the same identity the next time", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await top.getByLabel('服务大厅').click()
  await top.getByText('质量检测').click()
  await top.getByRole('radio', { name: '澄湖精密' }).click()
  // The call fails once, after the user has agreed. The second tap on 立即使用 must then work without
  // asking for consent again.
  await phone.control('fault', { path: '/service_market_auth/service04/roles_menus', break: 'before' })
  await button(phone, '立即使用').click()
  await phone.page.getByText('同意并继续').click()
  await waitForMessage(phone, '没有收到服务器的答复，请重试')
  await button(phone, '立即使用').click()
  await top.getByText(/以苏州澄湖精密.*身份使用/).waitFor()

  await button(phone, '返回').click()
  await top.getByText('质量检测').click()
  // Neither the identity nor the button is tapped this time. The service has to open directly with
  // the remembered identity.
  await top.getByText(/以苏州澄湖精密.*身份使用/).waitFor()
  await button(phone, '返回').click()
  await button(phone, '返回').click()
  await top.getByLabel('服务大厅').waitFor()
})

test('an affair can be started from a service', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/pages/bcenterbiz/mine/index/index' })
  const { top } = phone
  await top.getByText('设备巡检').click()
  await top.getByRole('radio', { name: '澄湖精密' }).click()
  await button(phone, '立即使用').click()
  await top.getByText('请假申请', { exact: true }).click()
  await button(phone, '发起').waitFor()
})

test('a second application for a role in a service is refused', async () => {
  const phone = await openPhone({ as: '李敏', path: '#/pages/bcenterbiz/mine/index/index' })
  const { top } = phone
  await top.getByText('设备巡检').click()
  await top.getByRole('radio', { name: '澄湖精密' }).click()
  await button(phone, '立即使用').click()
  // The double tap must count as one application. If both taps were sent, the server would already
  // refuse the second of them.
  const apply = async () => {
    await top.getByText('我要入驻').click()
    await top.getByText('请选择').click()
    await phone.page.getByText('确认', { exact: true }).click()
    await button(phone, '提交').dblclick()
  }
  await apply()
  await waitForMessage(phone, '提交成功')
  await apply()
  await waitForMessage(phone, '您已提交过申请，请等待审核')
})

test('a visitor returns to the list of services after the login', async () => {
  const visitor = await openPhone({ path: '#/pages/bcenterbiz/service/hall/index' })
  await visitor.top.getByText('财税代办').click()
  await button(visitor, '立即使用').click()
  await visitor.page.getByText('同意并继续').click()
  await visitor.top.getByText('账号密码登录').waitFor()
  // The login requires agreement to the terms, so the box is ticked first.
  await visitor.top.getByRole('checkbox').click()
  await logIn(visitor, '13800000001')
  await visitor.top.getByText('财税代办').click()
  await visitor.top.getByRole('radio', { name: '李敏' }).waitFor()
  // Ends the login on the server while the page still shows the user as logged in. The next use of
  // the service has to lead to the login page.
  await visitor.control('expire')
  await button(visitor, '立即使用').click()
  await visitor.top.getByText('账号密码登录').waitFor()
})

test('a user without a verified name gets a message instead of a service', async () => {
  const phone = await openPhone({ as: '王强', path: '#/pages/bcenterbiz/service/hall/index' })
  await phone.top.getByText('法律咨询').click()
  await button(phone, '立即使用').click()
  await phone.page.getByText('同意并继续').click()
  await waitForMessage(phone, '您的账号未实名，无法使用服务')
})
