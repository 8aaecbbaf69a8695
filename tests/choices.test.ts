/*
 * Drives the component page `#kit/choices` as a user would and checks option groups, rendered
 * HTML, code entry and steppers. Each test calls `openPhone` itself and then compares the state
 * that the controls expose, mostly ARIA attributes and input values.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('a group of options refuses more selections than its maximum, and a single selection is replaced', async () => {
  const phone = await openPhone({ path: '#kit/choices' })
  // The selector takes the checkbox whose next sibling has exactly this text, because the label
  // stands beside the box and not inside it.
  const box = (name: string) => phone.top.getByRole('checkbox').and(phone.top.locator(`:has(+ :text-is("${name}")) `))
  await phone.top.getByText('苏州').click()
  await phone.top.getByText('无锡').click()
  await phone.page.getByText('最多可选2项').waitFor()
  expect(await box('无锡').getAttribute('aria-checked')).toBe('false')

  await phone.top.getByText('单选一').click()
  await phone.top.getByText('单选二').click()
  expect([await box('单选一').getAttribute('aria-checked'), await box('单选二').getAttribute('aria-checked')]).toEqual(['false', 'true'])
})

test('rendered HTML keeps its links, but no scripts', async () => {
  const { top } = await openPhone({ path: '#kit/choices' })
  const markup = await top.locator('.d-parse').innerHTML()
  expect(markup).not.toMatch(/onclick|<script/)
  expect(markup).toContain('href="https://example.com/notice/1"')
})

test('a verification code is reported once it is complete', async () => {
  const { top } = await openPhone({ path: '#kit/choices' })
  const code = top.getByLabel('验证码').first()
  // The letter is dropped and the fifth digit doesn't fit: "12a345" leaves 12345, of which 1234
  // remains.
  await code.pressSequentially('12a345')
  expect(await code.inputValue()).toBe('1234')
  expect(await top.getByTestId('finished').textContent()).toBe('1234')
})

test('a stepper counts each tap, and continues to count while its button is held', async () => {
  const { top, page } = await openPhone({ path: '#kit/choices' })
  const count = top.getByRole('textbox', { name: '数量' })
  for (const _ of [1, 2, 3]) await top.getByRole('button', { name: '增加' }).click()
  // Three taps lead to 5, so the count has to start at 2.
  expect(await count.inputValue()).toBe('5')
  const decreaseButton = (await top.getByRole('button', { name: '减少' }).boundingBox())!
  await page.mouse.move(decreaseButton.x + 10, decreaseButton.y + 10)
  await page.mouse.down()
  // The button stays pressed until the lower limit is reported. Without repeated counting, one
  // press would stop at 4 and this wait would time out.
  await top.getByText('已到下限').waitFor()
  await page.mouse.up()
  expect(await count.inputValue()).toBe('1')
})

test('every control has an accessible name', async () => {
  const { top } = await openPhone({ path: '#kit/choices' })
  const names = await top.locator('section').ariaSnapshot()
  // A named control has its name in quotes right after the role. A state, a colon or the end of
  // the line in that place means that the name is absent.
  expect(names).not.toMatch(/- (checkbox|radio|switch|slider|textbox|button)( \[|:|$)/m)
})
