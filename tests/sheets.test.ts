/*
 * Checks the colour conversion as plain functions, then drives the page `#kit/sheets` through
 * Playwright to test a selection sheet and the signature field. Each browser test opens its own
 * phone, so no selection or stroke passes from one test to the next. Within a test the order
 * matters, because later steps rely on what earlier ones left selected, drawn or removed.
 */
import { expect, test } from 'vitest'
import { toHsva, toRgba } from '../src/components/t-color-picker/colour'
import { openPhone } from './phone'
import { button, sign, tapOn } from './steps'

// The comparison is exact, so rounding has to bring back whole channel values. 255, 0, 1 has a hue
// of about 359.8 degrees: rounded to whole degrees, it would come back as 255, 0, 0.
test.each([
  [0, 0, 0],
  [255, 255, 255],
  [50, 112, 255],
  [255, 83, 35],
  [19, 203, 180],
  [255, 0, 1],
])('the colour %i %i %i survives the conversion to HSVA and back', (r, g, b) =>
  expect(toRgba(toHsva({ r, g, b, a: 0.5 }))).toEqual({ r, g, b, a: 0.5 }),
)

test('in a selection sheet, a search keeps the selected entries, and closing the sheet without 确认 discards the changes', async () => {
  const { top, page } = await openPhone({ path: '#kit/sheets' })
  await top.getByRole('button', { name: '多选' }).click()
  const sheet = top.getByRole('dialog', { name: '企业名称' })
  await sheet.getByRole('checkbox', { name: '苏州模具有限公司' }).click()
  await sheet.getByRole('searchbox').fill('宁波仓储')
  await sheet.getByRole('checkbox', { name: '宁波仓储有限公司' }).click()
  // The search hides the entry ticked first, so the joined text awaited below proves that a hidden
  // entry stays selected.
  expect(await sheet.getByRole('checkbox').count()).toBe(1)
  await sheet.getByRole('button', { name: '确认' }).click()
  await top.getByText('苏州模具有限公司、宁波仓储有限公司').waitFor()

  await top.getByRole('button', { name: '多选' }).click()
  // Without a name, this click also requires that the reopened sheet lists a single entry, since
  // Playwright refuses to click when several elements match.
  await sheet.getByRole('checkbox').click()
  await page.goBack()
  await sheet.waitFor({ state: 'detached' })
  await top.getByRole('button', { name: '多选' }).click()
  expect(await sheet.getByRole('checkbox').getAttribute('aria-checked')).toBe('true')
})

test('after a failed upload, a signature stays in the signature field and can be uploaded again', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/sheets' })
  const { top, page } = phone
  const confirm = top.getByRole('button', { name: '确定' })
  await confirm.click()
  await page.getByText('请先签字').waitFor()
  const field = top.getByRole('img', { name: '签名区' })
  await field.scrollIntoViewIfNeeded()
  // The box is relative to the viewport, so the field must be scrolled into view before it is
  // measured.
  const { x, y } = (await field.boundingBox())!
  await page.mouse.move(x + 60, y + 40)
  await page.mouse.down()
  await page.mouse.move(x + 80, y + 160, { steps: 8 })
  await page.mouse.up()

  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await confirm.click()
  await page.getByText('空间已满').waitFor()
  // No new stroke is drawn before this tap, so the upload can succeed only with the drawing left
  // from the failed attempt.
  await confirm.click()
  const stored = top.getByRole('img', { name: '签名', exact: true })
  await stored.waitFor()
  // Signed from top to bottom, but stored in reading direction.
  expect(await stored.evaluate((it: HTMLImageElement) => it.decode().then(() => it.naturalWidth > it.naturalHeight))).toBe(true)
})

test('after 撤销上一笔 has disappeared, another tap there draws no dot, but a new stroke can begin there', async () => {
  const phone = await openPhone({ path: '#kit/sheets' })
  const { mouse } = phone.page
  const undo = button(phone, '撤销上一笔')
  await sign(phone)
  // Measured while the button still exists, because the last stroke has to start where it was.
  const { x, y } = (await undo.boundingBox())!
  // The first tap removes the only stroke and with it the button; the second lands on the bare
  // field. A dot drawn there would bring the button back.
  await tapOn(phone, undo, 2)
  expect(await undo.count()).toBe(0)
  await mouse.move(x + 20, y + 20)
  await mouse.down()
  await mouse.move(x - 20, y + 200, { steps: 6 })
  await mouse.up()
  await undo.waitFor()
})
