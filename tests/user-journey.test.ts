/*
 * Walks through the app as one user in a single session, so each step relies on the state left by
 * the one before. The user logs in, searches an app's records, edits one, adds another and finally
 * switches the enterprise. The run is repeated in the large display mode, which is turned on after
 * the login. Waiting for a text after each change makes sure that it has arrived before the next
 * step.
 */
import { test } from 'vitest'
import { openPhone } from './phone'
import { button, logIn, waitForMessage } from './steps'

/** The main functions of the app, from the first screen on. */
test.each(['default', 'large'])(
  'in the display mode "%s", the user can log in, use an app, edit records and switch the enterprise',
  async (mode) => {
    // No user is given, so the session starts without a login.
    const phone = await openPhone()
    await button(phone, '跳过').click()
    await button(phone, '企业').click()
    await button(phone, '立即登录').first().click()
    await phone.top.getByRole('checkbox').click()
    await logIn(phone, '13800000001')
    await phone.top.getByText('客户拜访').waitFor()
    if (mode === 'large') {
      await phone.open('/pages/bcenterbiz/setting/setting-mode/index')
      await phone.top.getByText('关怀模式').first().click()
      await button(phone, '确认').click()
      await phone.top.getByText('客户拜访').waitFor()
      // The theme's class proves that the mode is in effect, which the text above can't show.
      await phone.top.locator('.kolt-theme-large').first().waitFor()
    }

    await phone.open('/pages/enterprise/application-center-native/index')
    await phone.top.getByRole('button', { name: '客户拜访' }).last().click()
    await phone.top.getByRole('searchbox').or(phone.top.getByPlaceholder('搜索')).fill('昆山恒泰')
    await phone.top.getByText('找到 5 条').waitFor()
    await button(phone, '打开').last().click()

    await button(phone, '更多操作').click()
    await phone.top.getByText('编辑', { exact: true }).click()
    await button(phone, '保存').waitFor()
    await phone.top.getByLabel('拜访目的').fill('带样机试切')
    await button(phone, '保存').click()
    await phone.top.getByText('带样机试切').waitFor()
    await button(phone, '返回').click()
    // The new purpose must appear in the list too, not just on the record's own page.
    await phone.top.getByText('带样机试切').waitFor()

    await button(phone, '新增拜访').click()
    await phone.top.getByLabel('客户名称').fill('太仓永兴液压件厂')
    await phone.top.getByLabel('拜访目的').fill('初次拜访')
    await button(phone, '保存').click()
    await waitForMessage(phone, '数据保存成功')
    // Replaces the earlier search, which the new customer's name wouldn't match.
    await phone.top.getByPlaceholder('搜索').fill('太仓永兴')
    await phone.top.getByText('太仓永兴液压件厂').waitFor()

    await phone.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle: '切换组织', pageState: 0 })
    await phone.top.getByRole('radio', { name: /杭州青禾/ }).click()
    // Waits until the switch has taken effect, as the next page must show the new enterprise.
    await phone.top.getByRole('radio', { name: /杭州青禾/, checked: true }).waitFor()
    await phone.open('/pages/bcenterbiz/mine/index/index')
    await phone.top.getByText('杭州青禾商贸有限公司 · 财务主管').waitFor()
  },
)
