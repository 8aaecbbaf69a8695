// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import DKeyboard from '../src/corvex-ui/components/d-keyboard/d-keyboard.vue'
import { notices } from '../src/shell/notices'
import { mount } from './mount'

async function openKeyboard(settings: object = {}) {
  const heard: unknown[][] = []
  const hear = (name: string) => (value?: unknown) => heard.push(value === undefined ? [name] : [name, value])
  const props: Record<string, unknown> = reactive({ value: true, ...settings })
  const { page } = mount({
    render: () =>
      h(DKeyboard, {
        ...props,
        onChange: hear('change'),
        onBackspace: hear('backspace'),
        onConfirm: hear('confirm'),
        onClose: hear('close'),
      }),
  })
  await nextTick()
  await nextTick()
  const key = (name: string) =>
    [...page.layer.querySelectorAll('button')].find((it) => (it.getAttribute('aria-label') ?? it.textContent)?.trim() === name)!
  return { props, heard, key, press: (...names: string[]) => names.forEach((name) => key(name).click()) }
}

test.each([
  [['-', '.', '5'], '-5'],
  [['.', '1', '.', '5', '.'], '1.5'],
  [['1', '-', '2'], '12'],
  [['-', '-', '3', '退格', '退格', '退格', '7'], '7'],
])('the keys %j make "%s"', async (keys, typed) => {
  const { heard, press } = await openKeyboard()
  press(...keys, '确认')
  expect(heard.at(-1)).toEqual(['confirm', typed])
  expect(heard.at(-2)).toEqual(['close'])
})

test('the thirty-first figure is refused and said so', async () => {
  const { heard, press } = await openKeyboard()
  press(...'123456789012345678901234567890'.split(''), '5', '确认')
  expect(heard.at(-1)).toEqual(['confirm', '123456789012345678901234567890'])
  expect(notices.toast?.title).toBe('最长30位数')
})

test('a new start value replaces what was typed; 0 starts empty', async () => {
  const { heard, press, props } = await openKeyboard()
  press('8')
  for (const start of [12.5, 0, '7', '0.00']) {
    props.defaultVal = start
    await nextTick()
    press('确认')
  }
  expect(heard.filter(([name]) => name === 'confirm')).toEqual([
    ['confirm', '12.5'],
    ['confirm', ''],
    ['confirm', '7'],
    ['confirm', ''],
  ])
})

test('a held backspace repeats until it is let go', async () => {
  const { heard, key } = await openKeyboard()
  vi.useFakeTimers()
  key('退格').dispatchEvent(new PointerEvent('pointerdown'))
  vi.advanceTimersByTime(1100)
  key('退格').dispatchEvent(new PointerEvent('pointerup'))
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(heard).toEqual(Array(5).fill(['backspace']))
})
