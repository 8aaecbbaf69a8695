/*
 * Checks in the browser how number input treats taps, focus and stray keys. The first test types
 * into a text field that filters its keys; the second uses a field with a number keyboard drawn by
 * the page. Each test goes on with the value from its previous step, so the steps depend on their
 * order.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('only the first tap on a number field selects its value, not a return to the window', async () => {
  const phone = await openPhone({ path: '#kit/d-form' })
  const { page, top } = phone
  const field = top.getByLabel('数量')
  const enter = async (keys: string) => {
    await field.tap()
    await page.keyboard.type(keys)
    return field.inputValue()
  }
  const leaveField = () => top.getByRole('textbox').first().tap()
  await enter('3500')
  await leaveField()
  expect(await enter('36')).toBe('36')
  await field.press('ArrowRight')
  // The second tap in a focused field only places the caret, so 5 joins 36. Where it lands depends
  // on the tap, hence only the length is checked.
  expect(await enter('5')).toHaveLength(3)

  // A key that no number contains changes neither the selection, the caret nor a trailing point.
  await leaveField()
  expect(await enter('k1 200..5 kg')).toBe('1200.5')
  // The caret moves before the last 5, `x` is ignored, and 7 goes in there: 1200.5 becomes
  // 1200.75.
  for (const key of ['ArrowLeft', 'x', '7']) await field.press(key)
  expect(await field.inputValue()).toBe('1200.75')

  // The window loses the focus and gets it back; the field stays the active element.
  await leaveField()
  await enter('12')
  await field.evaluate((it) => {
    it.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
    it.dispatchEvent(new FocusEvent('focusin', { bubbles: true }))
  })
  await page.keyboard.type('7')
  // If the return had selected the value, 7 would have replaced 12.
  expect(await field.inputValue()).toBe('127')
})

test("the number keyboard doesn't cover its field, and a tap outside the keyboard keeps the input", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId: 'everything-create' })
  await page.getByRole('button', { name: '关闭' }).click()
  const field = top.getByRole('button', { name: '折扣' })
  await field.evaluate((it) => it.scrollIntoView({ block: 'end' }))
  const keys = page.getByRole('dialog', { name: '折扣' })
  const enter = async (digits: string) => {
    await field.click()
    for (const digit of digits) await keys.getByRole('button', { name: digit, exact: true }).click()
    const [value, pad] = await Promise.all([field.boundingBox(), keys.boundingBox()])
    // The lower edge of the field has to lie above the upper edge of the keyboard.
    expect(value!.y + value!.height).toBeLessThan(pad!.y)
    await page.mouse.click(190, 60)
    await keys.waitFor({ state: 'detached' })
    return field.innerText()
  }
  expect(parseFloat(await enter('39'))).toBe(39)
  expect(parseFloat(await enter('45'))).toBe(45)
  // Opening and closing the keyboard without a digit keeps 45, whereas 45 itself replaced 39
  // above. `parseFloat` ignores text after the number.
  expect(parseFloat(await enter(''))).toBe(45)
})
