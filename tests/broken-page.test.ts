/*
 * Registers sample pages with faulty render or data functions in the running app and opens them by
 * path. One test expects the error page and a way back, the other expects the remaining content of
 * a page to survive. The samples have to be registered after openPhone and before the first open.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { button } from './steps'

/** Pages whose own code fails: at once, after their data has loaded, or in one part while another part is still loading. */
const samples = `Promise.all([import('/src/shell/pages.ts'), import('/@id/vue')]).then(([{ pages }, { h }]) => {
  const bar = () => h('header', { class: 'd-navbar-bar' }, '标题')
  const Fails = { render: () => undefined.name }
  const FailsEarly = { data: () => undefined.name, render: () => h('p', '从不') }
  const samples = {
    whole: Fails,
    later: {
      data: () => ({ isLoaded: false }),
      mounted() { setTimeout(() => (this.isLoaded = true), 100) },
      render() { return h('div', [bar(), this.isLoaded ? h(FailsEarly) : h('div', { class: 'van-skeleton' })]) },
    },
    part: {
      data: () => ({ isLoaded: false }),
      mounted() { setTimeout(() => (this.isLoaded = true), 100) },
      render() { return h('div', [bar(), h(Fails), this.isLoaded ? h('p', '其他内容') : null]) },
    },
  }
  const rows = Object.entries(samples).map(([name, page]) => ({ path: '/sample/' + name, meta: {}, window: { navigationStyle: 'custom' }, load: async () => ({ default: page }) }))
  pages.register(rows)
})`

test('a page that fails to render shows an error and a back button', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit' })
  await phone.page.evaluate(samples)
  // A locator is evaluated anew at each use, so this one serves both pages of the loop.
  const broken = phone.top.getByText('页面出错了')
  for (const name of ['whole', 'later']) {
    await phone.open(`/sample/${name}`)
    await broken.waitFor()
    await button(phone, '返回').click()
    await phone.top.getByText('组件').first().waitFor()
    // A single page is left, so going back has removed the failed page instead of covering it.
    expect(await phone.page.locator('.page').count()).toBe(1)
  }
})

test("a component that fails doesn't hide the rest of its page", async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit' })
  await phone.page.evaluate(samples)
  await phone.open('/sample/part')
  // This text comes 100 ms after mounting, while the faulty component fails in the first render.
  // Once the text is visible, the error page would have had its chance to appear.
  await phone.top.getByText('其他内容').waitFor()
  expect(await phone.top.getByText('页面出错了').count()).toBe(0)
})
