/*
 * Covers the validation of form fields on two levels. The rule functions are called directly with
 * small inputs: they select rules by trigger, read a value by its path and return the message of
 * the first broken rule, or '' if there is none. The demo pages of the form and the text field are
 * then operated in a phone browser, where messages, the emitted value and the behaviour of an
 * input method can be observed.
 */
import { expect, test } from 'vitest'
import { findFailure, rulesFor, valueOf, type Rule } from '../src/corvex-ui/components/d-form/rules'
import { openPhone } from './phone'

const required: Rule = { required: true, message: '必填' }

test.each<[string, Rule[], unknown, string]>([
  ['an empty list breaks a required rule', [required], [], '必填'],
  ['an empty text breaks a required rule', [required], '', '必填'],
  ['0 satisfies a required rule', [required], 0, ''],
  ['false satisfies a required rule', [required], false, ''],
  ['the first broken rule gives the message', [required, { validator: () => false, message: '格式错误' }], '12', '格式错误'],
  ['a rule without `required` ignores an empty field', [{ type: 'integer', min: 1, message: '整数' }], '', ''],
  ['a number in string form is compared as a number', [{ type: 'number', min: 2, max: 10, message: '2 到 10' }], '9.5', ''],
  ['numbers are compared by value, not by length', [{ type: 'number', max: 10, message: '至多 10' }], '11', '至多 10'],
  ["a fraction isn't an integer", [{ type: 'integer', message: '整数' }], '1.5', '整数'],
  ['the length of a text is limited', [{ max: 3, message: '至多 3 个字' }], '12345', '至多 3 个字'],
  ['the length of a list is limited', [{ type: 'array', min: 2, message: '至少两项' }], ['a'], '至少两项'],
  ['a pattern with the flag g works repeatedly', [{ pattern: /^\d+$/g, message: '数字' }], '12', ''],
  [
    'a value passes a validator only if the validator returns true',
    [{ validator: () => undefined as unknown as boolean, message: '不符' }],
    'x',
    '不符',
  ],
  ['a rule without a message has a default message with the label of the field', [{ required: true }], undefined, '请填写姓名'],
])('findFailure: %s', (_, rules, value, failure) => {
  expect(findFailure(rules, value, {}, '姓名')).toBe(failure)
  // Repeated for the pattern with the flag g: a match moves its `lastIndex` to 2, and a second
  // test of "12" starting there would fail unless the position is reset.
  expect(findFailure(rules, value, {}, '姓名')).toBe(failure)
})

test('rulesFor returns the rules for a trigger', () => {
  const blur: Rule = { trigger: 'blur' }
  const both: Rule = { trigger: ['blur', 'change'] }
  const rules = [blur, both, {}]
  // An empty trigger, as for a check of the whole form, returns all rules. The rule without a
  // trigger belongs to neither `change` nor `blur`.
  expect([rulesFor(rules, 'change'), rulesFor(rules, 'blur'), rulesFor(rules, '')]).toEqual([[both], [blur, both], rules])
})

test('valueOf reads a nested value by its path', () => {
  expect(valueOf({ unit: { value: 'kg' }, 'a.b': 1 }, 'unit.value')).toBe('kg')
  // The key itself contains a dot. There is no object `a` to descend into, so the whole path has
  // to be tried as a key.
  expect(valueOf({ unit: { value: 'kg' }, 'a.b': 1 }, 'a.b')).toBe(1)
})

test('a form shows its first error, removes errors while the user types, and ignores hidden fields', async () => {
  const { top, page } = await openPhone({ path: '#kit/d-form' })
  const save = top.getByRole('button', { name: '保存' })
  await save.click()
  await page.getByRole('status').getByText('请填写姓名').waitFor()
  await top.getByText('没有通过，距顶部').waitFor()
  expect(await top.locator('.failure').allTextContents()).toEqual(['请填写姓名', '请填写手机号', '请填写 1 到 10'])
  await top.getByLabel('姓名').fill('王')
  // Too short on purpose: the message about the missing number has to change to one about its
  // format, and it is the one failure left below.
  await top.getByLabel('手机号').fill('138')
  await top.getByLabel('数量').fill('3')
  await top.getByText('手机号格式错误').waitFor()
  await expect.poll(() => top.locator('.failure').count()).toBe(1)
  await top.getByRole('button', { name: '隐藏手机号' }).click()
  // The number is still invalid, but its field is hidden now and must not block the save.
  await save.click()
  await top.getByText('可以保存').waitFor()
})

test("a text field emits trimmed text and doesn't change its content while the user types", async () => {
  const { top, page } = await openPhone({ path: '#kit/d-input' })
  const field = top.getByLabel('文本')
  const model = top.getByTestId('model')
  await field.pressSequentially(' 张 ')
  expect(await field.inputValue()).toBe(' 张 ')
  expect(await model.textContent()).toBe('"张"')
  // Text of an unfinished IME composition isn't a value yet.
  const devTools = await page.context().newCDPSession(page)
  // Playwright's ordinary typing doesn't start a composition, so the browser is told directly. The
  // letters appear in the field while the model keeps its last value.
  await devTools.send('Input.imeSetComposition', { text: 'li', selectionStart: 2, selectionEnd: 2 })
  expect([await field.inputValue(), await model.textContent()]).toEqual([' 张 li', '"张"'])
  await devTools.send('Input.insertText', { text: '李' })
  // The inner space is kept; just the ends are trimmed. The field itself drops its leading space
  // on blur.
  await expect.poll(() => model.textContent()).toBe('"张 李"')
  await field.blur()
  expect(await field.inputValue()).toBe('张 李')
  // The number 0 must not be treated as an empty value.
  await top.getByRole('button', { name: '写入 0' }).click()
  expect([await field.inputValue(), await model.textContent()]).toEqual(['0', '0'])

  // Text that is too long is cut after the composition.
  await field.fill('好'.repeat(138))
  // 138 + 2 characters just reach the limit of 140, so no message appears. One more makes 141,
  // which is cut.
  for (const [text, isCut] of [
    ['好的', false],
    ['了', true],
  ] as const) {
    await devTools.send('Input.imeSetComposition', { text: 'de', selectionStart: 2, selectionEnd: 2 })
    await devTools.send('Input.insertText', { text })
    await expect.poll(() => page.getByText('最多输入140个字').count()).toBe(Number(isCut))
  }
})
