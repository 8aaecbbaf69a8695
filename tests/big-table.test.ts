/*
 * Loads the table page in a frame, sends it ten thousand rows by postMessage and checks which of
 * them exist in the DOM before and after scrolling to the end.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('a table in a frame renders only the visible ones of its ten thousand rows', async () => {
  const { page } = await openPhone()
  await page.evaluate(async () => {
    const frame = Object.assign(document.createElement('iframe'), {
      src: '/static/html/local-page/table/index.html',
      width: 390,
      height: 420,
    })
    // The listener is added before the frame is inserted, because a "loaded" message sent earlier
    // would be lost and the test would hang.
    const loaded = new Promise((done) => addEventListener('message', ({ data }) => data.msg === 'loaded' && done(0)))
    document.body.replaceChildren(frame)
    await loaded
    const column = (un: string, canShow: boolean) => ({ un, showName: un, width: 160, funcInfo: { canShow } })
    // Rows with an even index get a name and the others an empty value. Row 2 on the page is index
    // 1, so it is an empty one.
    const list = Array.from({ length: 10_000 }, (_, i) => ({
      品名: i % 2 ? { formElements: { rv: '' } } : { formElements: { rv: `轴承 ${i}` } },
    }))
    frame.contentWindow!.postMessage({ titles: [column('品名', true), column('成本', false)], list }, '*')
  })
  const table = page.frameLocator('iframe')
  // The exact match keeps "轴承 20" and similar names from counting.
  await table.getByText('轴承 2', { exact: true }).waitFor()
  expect(await table.getByText('成本').count()).toBe(0)
  expect(await table.getByLabel('选择第 2 行').isDisabled()).toBe(true)
  await table.getByLabel('全选').check()
  await table.locator('.big-table').evaluate((element) => element.scrollTo(0, element.scrollHeight))
  await table.getByText('轴承 9998').waitFor()
  // Row 10000 was far outside the view when 全选 was ticked, so its state can't come from a checkbox
  // that existed then.
  expect(await table.getByLabel('选择第 10000 行').isChecked()).toBe(true)
  expect(await table.locator('.row').count()).toBeLessThan(30)
})
