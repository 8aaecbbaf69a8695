// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import DKeyboard from '../src/corvex-ui/components/d-keyboard/d-keyboard.vue'
import { notices } from '../src/shell/notices'
import { mount } from './mount'

/**
 * Mounts the keyboard with reactive props, so a test can change value or defaultVal after opening.
 * Events land in one array in the order they are emitted, which lets a test check both what was
 * emitted and when.
 */
async function openKeyboard(settings: object = {}) {
  const events: unknown[][] = []
  // A call without a value is recorded as [name] alone, while an empty string is kept as the
  // second item. That keeps a cleared number, ['confirm', ''], apart from an event that carries
  // nothing.
  const recordEvent = (name: string) => (value?: unknown) => events.push(value === undefined ? [name] : [name, value])
  const props: Record<string, unknown> = reactive({ value: true, ...settings })
  const { page } = mount({
    render: () =>
      h(DKeyboard, {
        ...props,
        onChange: recordEvent('change'),
        onBackspace: recordEvent('backspace'),
        onConfirm: recordEvent('confirm'),
        onClose: recordEvent('close'),
      }),
  })
  await nextTick()
  await nextTick()
  // An aria-label takes precedence over the text of a button, so keys without text can be found
  // too. A name that matches no button yields undefined despite the assertion, and the click in
  // press then throws.
  const key = (name: string) =>
    [...page.layer.querySelectorAll('button')].find((it) => (it.getAttribute('aria-label') ?? it.textContent)?.trim() === name)!
  const tapMask = () => page.layer.querySelector<HTMLElement>('.d-mask')!.click()
  return { props, events, key, tapMask, press: (...names: string[]) => names.forEach((name) => key(name).click()) }
}

// Each row holds the default value, the keys, the expected number and optionally the decimals. The
// first digit, minus or point replaces the default, but 退格 edits it: "39.00" becomes "39.0", and a
// 5 then gives "39.05". A leading point gets a zero, and a second point is dropped. With 2
// decimals, the 4 after "1.23" is refused; with 0, these rows show no limit.
test.each<[string, string[], string, number?]>([
  ['', ['-', '.', '5'], '-0.5'],
  ['', ['.', '1', '.', '5', '.'], '0.15'],
  ['', ['1', '-', '2'], '12'],
  ['', ['-', '-', '3', '退格', '退格', '退格', '7'], '7'],
  ['39.00', ['4', '5'], '45'],
  ['39.00', ['-', '5'], '-5'],
  ['39.00', ['.', '5'], '0.5'],
  ['39.00', ['退格', '5'], '39.05'],
  ['39.00', ['清空'], ''],
  ['39.00', ['1', '.', '2', '3', '4'], '1.23', 2],
])('if the number was "%s", the keys %j change it to "%s"', async (defaultVal, keys, typed, decimals = 0) => {
  const { events, press } = await openKeyboard({ defaultVal, decimals })
  press(...keys, '确认')
  expect(events.at(-1)).toEqual(['confirm', typed])
  // The close event comes just before the confirm event, so a listener for confirm runs when the
  // close has already been reported.
  expect(events.at(-2)).toEqual(['close'])
})

test('a hardware keyboard types like the keys on the screen, and Enter confirms unless 取消 has the focus', async () => {
  const { events, key, props } = await openKeyboard({ defaultVal: 7 })
  // The result is that of dispatchEvent: false if a listener called preventDefault, otherwise
  // true. With 取消 focused, Enter is left to the browser, hence true; elsewhere the keyboard
  // handles it, hence false.
  const press = (name: string, target: EventTarget = key('5')) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }))
  // The text goes from the default 7 to "2", "25", still "25" after the ignored x, "2" after
  // Backspace, then "2." and "2.5".
  for (const name of ['2', '5', 'x', 'Backspace', '.', '5']) press(name)
  expect(press('Enter', key('取消'))).toBe(true)
  expect(press('Enter')).toBe(false)
  expect(events.at(-1)).toEqual(['confirm', '2.5'])
  // Once value is false, a further Enter must not add a second confirm event.
  props.value = false
  await nextTick()
  press('Enter')
  expect(events.filter(([name]) => name === 'confirm')).toHaveLength(1)
})

// A comma followed by one or two digits acts as the decimal point, also in its full-width form.
// Followed by three digits it separates thousands, so "1,200" gives 1200. In the last row the
// commas vanish and the third decimal is cut off, not rounded.
test.each([
  ['12,5', '12.5'],
  ['1,200', '1200'],
  ['3500，50', '3500.50'],
  ['1,234,567.891', '1234567.89'],
])('typed on a hardware keyboard, "%s" becomes %s', async (typed, number) => {
  const { events, key } = await openKeyboard({ decimals: 2 })
  for (const name of [...typed, 'Enter'])
    key('5').dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }))
  expect(events.at(-1)).toEqual(['confirm', number])
})

test('typing continues an existing identity card number', async () => {
  const { events, press, props } = await openKeyboard({ mode: 'card' })
  // The default arrives after the keyboard has opened. In card mode new digits are appended to it,
  // whereas a default number is replaced by the first digit.
  props.defaultVal = '3205'
  await nextTick()
  press('0', '6', '确认')
  expect(events.at(-1)).toEqual(['confirm', '320506'])
})

test.each(['确认', '取消', 'beside'])('closing the keyboard without a change emits no number: %s', async (buttonName) => {
  const { tapMask, events, press } = await openKeyboard({ defaultVal: 0 })
  if (buttonName === 'beside') tapMask()
  else press(buttonName)
  expect(events.map(([name]) => name)).not.toContain('confirm')
  expect(events).toContainEqual(['close'])
})

test("a minus sign alone isn't input, and a late default value doesn't replace typed digits", async () => {
  const { events, press, props } = await openKeyboard({ defaultVal: '39.00' })
  // The component stays mounted and value stays true after 确认, so the same keyboard can go on
  // typing. 退格 then removes the minus, and the late "12.00" must leave the 1 alone.
  press('-', '确认')
  expect(events.map(([name]) => name)).not.toContain('confirm')
  press('退格', '1')
  props.defaultVal = '12.00'
  await nextTick()
  press('2', '5', '确认')
  expect(events.at(-1)).toEqual(['confirm', '125'])
})

test('a tap outside the keyboard confirms the typed number', async () => {
  const { tapMask, events, press } = await openKeyboard({ defaultVal: '39.00' })
  press('4')
  tapMask()
  expect(events.at(-1)).toEqual(['confirm', '4'])
})

test('after 30 digits, the next one is refused with a message', async () => {
  const { events, press } = await openKeyboard()
  // The string has exactly 30 digits, so the 5 is the 31st. It is dropped, and the first 30 are
  // still confirmed.
  press(...'123456789012345678901234567890'.split(''), '5', '确认')
  expect(events.at(-1)).toEqual(['confirm', '123456789012345678901234567890'])
  expect(notices.toast?.title).toBe('最长30位数')
})

test('a held backspace key repeats until it is released', async () => {
  const { events, key } = await openKeyboard()
  // The fake clock has to be in place before pointerdown, so that the repeat timer is created on
  // it. Holding for 1100 ms gives five events, and the 1000 ms after pointerup must add none. No
  // click is dispatched, so the press itself accounts for all five.
  vi.useFakeTimers()
  key('退格').dispatchEvent(new PointerEvent('pointerdown'))
  vi.advanceTimersByTime(1100)
  key('退格').dispatchEvent(new PointerEvent('pointerup'))
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(events).toEqual(Array(5).fill(['backspace']))
})
