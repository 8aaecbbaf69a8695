// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { h, nextTick, reactive, type Component } from 'vue'
import MultipleList from '../src/components/multiple-list/multiple-list.vue'
import DBadge from '../src/corvex-ui/components/d-badge/d-badge.vue'
import DCellItem from '../src/corvex-ui/components/d-cell-item/d-cell-item.vue'
import DCollapse from '../src/corvex-ui/components/d-collapse/d-collapse.vue'
import DCollapseItem from '../src/corvex-ui/components/d-collapse-item/d-collapse-item.vue'
import DIcon from '../src/corvex-ui/components/d-icon/d-icon.vue'
import DImage from '../src/corvex-ui/components/d-image/d-image.vue'
import DInput from '../src/corvex-ui/components/d-input/d-input.vue'
import { parseNumberText } from '../src/corvex-ui/components/d-input/number'
import DLazyLoad from '../src/corvex-ui/components/d-lazy-load/d-lazy-load.vue'
import DNumberBox from '../src/corvex-ui/components/d-number-box/d-number-box.vue'
import DPagination from '../src/corvex-ui/components/d-pagination/d-pagination.vue'
import DPicker from '../src/corvex-ui/components/d-picker/d-picker.vue'
import { placeMenu } from '../src/corvex-ui/components/d-pop-menu/place'
import DSelect from '../src/corvex-ui/components/d-select/d-select.vue'
import DSteps from '../src/corvex-ui/components/d-steps/d-steps.vue'
import DSwiper from '../src/corvex-ui/components/d-swiper/d-swiper.vue'
import DTable from '../src/corvex-ui/components/d-table/d-table.vue'
import DTag from '../src/corvex-ui/components/d-tag/d-tag.vue'
import { iconPath } from '../src/icons'
import MessageImage from '../src/pages/im/components/ImChat/elements/MessageImage.vue'
import { bus } from '../src/shell/events'
import { notices } from '../src/shell/notices'
import { mount } from './mount'

/**
 * The cast is not a guarantee: a component that renders nothing leaves a comment or text node as
 * its root, which the badge test below checks for.
 */
const renderElement = (component: Component, props: object) => mount(component, props as Record<string, unknown>).vm.$el as HTMLElement

// Counts can be strings, so '0' hides the badge just as 0 does. The limit itself is still shown in
// full: 99 stays 99, while '100' becomes 99+ and 10 with overflowCount 9 becomes 9+.
test.each([
  [{ count: 0 }, undefined],
  [{ count: '0' }, undefined],
  [{ count: '' }, undefined],
  [{ count: null }, undefined],
  [{ count: 0, showZero: true }, '0'],
  [{ count: 99 }, '99'],
  [{ count: '100' }, '99+'],
  [{ count: 10, overflowCount: 9 }, '9+'],
  [{ count: 5, isDot: true }, ''],
  [{}, ''],
])('a badge with the settings %o shows the text: %s', (props, text) => {
  // undefined stands for no badge element at all, in contrast to a badge that is there but has no
  // text, such as a dot.
  const badge = renderElement(DBadge, props)
  expect(badge instanceof HTMLElement ? badge.textContent : undefined).toBe(text)
})

// The title uses %#, the index of the row, because these settings are hard to read in a title.
// Null and undefined rows of a table are skipped, so only 钢管 follows the column title.
test.each([
  [DSteps, { list: null }, ''],
  [DSwiper, { list: {} }, ''],
  [DTable, { list: null, titles: [{ title: '品名' }] }, '品名列表暂无数据'],
  [DTable, { list: [{ id: 1 }], titles: null }, ''],
  [DTable, { list: [null, { name: '钢管' }, undefined], titles: [{ title: '品名', key: 'name' }] }, '品名钢管'],
])('a component ignores an invalid list, column list or row (%#)', (component, props, text) => {
  expect(renderElement(component, props).textContent).toBe(text)
})

test('all steps before the current step are marked as finished, also if the current index is a string', () => {
  const states = (current: unknown) =>
    [...renderElement(DSteps, { list: [{ name: '一' }, { name: '二' }, { name: '三' }], current }).querySelectorAll('li')].map(
      (step) => step.className.match(/d-step-(\w+)/)?.[1],
    )
  // With '1', the step at index 0 is finished, index 1 is active and index 2 comes later. An index
  // of 3 lies past the last step, so all three are finished and none is active.
  expect(states('1')).toEqual(['finished', 'active', 'later'])
  expect(states(3)).toEqual(['finished', 'finished', 'finished'])
})

test('a tap on the close button of a tag emits only "close"', () => {
  const events: string[] = []
  const tag = renderElement(DTag, {
    text: '钢材',
    closeable: true,
    onClick: () => events.push('click'),
    onClose: () => events.push('close'),
  })
  // The close button lies inside the tag, so its click would bubble and also count as a click on
  // the tag if the component let it through.
  tag.querySelector('button')!.click()
  expect(events).toEqual(['close'])
  tag.click()
  expect(events).toEqual(['close', 'click'])
})

// Without decimals, the limit of 12.5 works like 12, so 13 is reduced to 12; with decimals it is
// reduced to 12.5. Typing 2.25 without decimals ends at "2.", because the digits after the point
// are refused with a toast.
test.each([
  [{ max: 12.5 }, '2.25', 2, '2.', '请输入整数'],
  [{ max: 12.5 }, '13', 12, '12', undefined],
  [{ max: 12.5, decimals: true }, '2.25', 2.25, '2.25', undefined],
  [{ max: 12.5, decimals: true }, '0.5', 0.5, '0.5', undefined],
  [{ max: 12.5, decimals: true }, '13', 12.5, '12.5', undefined],
])(
  'a stepper with the settings %o reads the typed text "%s" as the number %s',
  async (limits, typed, count, expectedText, expectedToast) => {
    // The notices are shared by all tests of this file, so a toast from an earlier row could
    // otherwise be taken for one of this row.
    Object.assign(notices, { toast: undefined })
    // Writes the emitted number back into the props, as a parent with a two-way binding would, so
    // the component is rendered again with it.
    const props = reactive<Record<string, unknown>>({ ...limits, onInput: (value: number) => (props.value = value) })
    const { page } = mount({ render: () => h(DNumberBox, props) })
    const field = page.layer.parentElement!.querySelector('input')!
    for (let end = 1; end <= typed.length; end++) {
      // Types one character at a time. The first one replaces a text already in the field, and the
      // later ones are added to whatever the component left there. For 2.25 without decimals, the
      // last step therefore tries "2.5", since the 2 after the point was refused before.
      field.value = field.value.length < end ? field.value + typed[end - 1]! : typed.slice(0, end)
      field.dispatchEvent(new Event('input'))
      await nextTick()
    }
    // props.value stays unset until the component emits a number; 1 is then taken as the count.
    expect([props.value ?? 1, field.value, notices.toast?.title]).toEqual([count, expectedText, expectedToast])
  },
)

test('a stepper reduces its number when the limit is lowered, and reports input above the limit', async () => {
  const handleOverlimit = vi.fn()
  const props = reactive<Record<string, unknown>>({
    value: 8,
    max: 10,
    onOverlimit: handleOverlimit,
    onInput: (value: number) => (props.value = value),
  })
  const { page } = mount({ render: () => h(DNumberBox, props) })
  props.max = 3
  await nextTick()
  expect(props.value).toBe(3)
  const field = page.layer.parentElement!.querySelector('input')!
  const type = (text: string) => {
    field.value = text
    field.dispatchEvent(new Event('input'))
    return nextTick()
  }
  await type('99')
  // The mock has exactly one call, so lowering the limit from 10 to 3 reported no overlimit; only
  // the typed 99 did.
  expect([handleOverlimit.mock.calls, props.value, field.value]).toEqual([[['plus']], 3, '3'])

  // The whole text decides whether a comma separates decimals.
  props.max = 5000
  // Each text is set as a whole, as the field would hold it while 1,200 is typed. Up to "1,20" the
  // comma could still be a decimal one; the third digit after it makes it a thousands separator,
  // so the number becomes 1200.
  for (const text of ['1', '1,', '1,2', '1,20', '1,200']) await type(text)
  expect([props.value, field.value]).toEqual([1200, '1,200'])
  // The typed comma stays as long as the field is in use; losing focus replaces the text with the
  // plain number.
  field.dispatchEvent(new Event('blur'))
  await nextTick()
  expect([props.value, field.value]).toEqual([1200, '1200'])
  await type('3-5')
  expect([props.value, notices.toast?.title]).toEqual([1200, '请输入一个数字'])
  // A number set by the parent replaces the text in the field without a blur.
  props.value = 7
  await nextTick()
  expect(field.value).toBe('7')
})

// A comma before three digits separates thousands, unless the part before it rules that out: 0,125
// and 3500,125 have decimals. Full-width characters, invisible direction marks and a final 元 are
// accepted. A lone sign or currency symbol is an unfinished number and gives an empty text, while
// undefined means that the text is refused. 万 is refused instead of dropped, since 1.5 would be a
// very different amount.
test.each([
  ['12,5', '12.5'],
  ['3500，50', '3500.50'],
  ['+50', '50'],
  ['–¥50', '-50'],
  ['0,125', '0.125'],
  ['3500,125', '3500.125'],
  ['1,200', '1200'],
  ['1 200', '1200'],
  ['￥1,234,567.89', '1234567.89'],
  ['１２．５元', '12.5'],
  ['\u202d12。5\u202c ', '12.5'],
  ['−¥ .5', '-0.5'],
  ['5.', '5'],
  ['-', ''],
  ['￥', ''],
  ['3-5', undefined],
  ['3 5', undefined],
  ['1.2.3', undefined],
  ['12元5', undefined],
  ['1.5万', undefined],
])('the typed number "%s" is read as "%s"', (typed, number) => expect(parseNumberText(typed)).toBe(number))

test('a number field keeps the typed text until it loses focus, and emits the number', async () => {
  const props = reactive<Record<string, unknown>>({ type: 'number', maxlength: 10, onInput: (text: string) => (props.value = text) })
  const { page } = mount({ render: () => h(DInput, props) })
  const field = page.layer.parentElement!.querySelector('input')!
  // Waits until Vue has rendered the emitted number, then returns the stored number together with
  // the text in the field.
  const state = async () => {
    await nextTick()
    return [props.value, field.value]
  }
  const type = (text: string) => {
    field.value = text
    field.dispatchEvent(new Event('input'))
    return state()
  }
  const blurField = () => {
    field.dispatchEvent(new Event('blur'))
    return state()
  }
  // maxlength applies to the number, not to the typed text: 1234567.89 has exactly ten characters,
  // although the text with its symbol and commas has thirteen.
  expect(await type('￥1,234,567.89')).toEqual(['1234567.89', '￥1,234,567.89'])
  expect(await blurField()).toEqual(['1234567.89', '1234567.89'])
  // The number would have eleven characters now, so the input is refused and the field goes back
  // to the last number that fitted.
  expect(await type('1234567.891')).toEqual(['1234567.89', '1234567.89'])
  expect(notices.toast?.title).toBe('最多输入10位')
  expect(await type('1.5万')).toEqual(['1234567.89', '1234567.89'])
  expect(notices.toast?.title).toBe('请输入一个数字')
  // The point stays if the digits after it are refused: without it, the next digit would multiply the number by ten.
  await type('1200.')
  expect(await type('1200..')).toEqual(['1200', '1200.'])
  await type('123456789.')
  // Nine digits and the point fill the ten characters, so the 5 is refused. The point stays in the
  // field until the blur below removes it.
  expect(await type('123456789.5')).toEqual(['123456789', '123456789.'])
  expect(await blurField()).toEqual(['123456789', '123456789'])
})

const page = { top: 0, left: 0, right: 390, bottom: 844 }
// At 700, the anchor ends at 740 and leaves 844 - 740 = 104 below, too little for a height of 235,
// so the menu opens above at 700 - 8 - 235 = 457. The long menu fits on neither side: it starts 8
// below the top of the page and ends 8 above the anchor at 500, which leaves a height of 484.
test.each([
  ['a menu with room below opens below', 'bottom-end', 100, 176, { placement: 'bottom-end', top: 144 }],
  ['a menu at the lower edge opens above', 'bottom-end', 700, 235, { placement: 'top-end', top: 457 }],
  ['a menu at the upper edge opens below', 'top-start', 60, 176, { placement: 'bottom-start', top: 108 }],
  ['a long menu scrolls on the side with more room', 'bottom-end', 500, 2000, { placement: 'top-end', top: 8, maxHeight: 484 }],
])('%s', (_, placement, top, height, expected) => {
  const anchor = { top, bottom: top + 40, left: 340, right: 384 }
  const position = placeMenu(placement, anchor, page, { width: 150, height })!
  expect(position).toMatchObject(expected)
  // Aligned with the right edge of the anchor, the menu would start at 384 - 150 = 234 and end 6
  // before the edge of the page. It is moved to 390 - 8 - 150 = 232 to keep a margin of 8. A start
  // placement would even run over the edge, and ends up at the same place.
  expect(position.left).toBe(232)
})

test('the pagination disables the previous button on the first page and the next button on the last page', async () => {
  const handleChange = vi.fn()
  const { vm } = mount(DPagination, { total: 61, pageSize: 30, onChange: handleChange })
  const [previousButton, nextButton] = vm.$el.querySelectorAll('button')
  expect([previousButton.disabled, nextButton.disabled]).toEqual([true, false])
  // 61 entries at 30 per page make three pages, so two clicks reach the last one. Both come before
  // the next render, so the second has to count from the page that the first one set.
  nextButton.click()
  nextButton.click()
  await nextTick()
  expect(handleChange).toHaveBeenLastCalledWith({ current: 3, maxPage: 3 })
  expect([previousButton.disabled, nextButton.disabled]).toEqual([false, true])
})

test('in an accordion, opening a section closes the open one, and a disabled section only emits an event', async () => {
  const onEvent = vi.fn()
  const section = (index: number, more = {}) =>
    h(DCollapseItem, { index, title: `${index}`, onChange: (change: unknown) => onEvent(change), ...more }, () => `内容 ${index}`)
  const { vm } = mount({
    render: () =>
      h(DCollapse, { accordion: true, onDisabledItemEvent: () => onEvent('tap') }, () => [
        section(0, { open: true }),
        section(1),
        section(2, { disabled: true }),
      ]),
  })
  const heads = [...vm.$el.querySelectorAll('[role=button]')] as HTMLElement[]
  const getOpenStates = () => heads.map((head) => head.getAttribute('aria-expanded') === 'true')
  heads[1]!.click()
  await nextTick()
  // Section 0 was open at first and is closed by the accordion, without a tap of its own.
  expect(getOpenStates()).toEqual([false, true, false])
  heads[2]!.click()
  await nextTick()
  expect(getOpenStates()).toEqual([false, true, false])
  expect(onEvent.mock.calls.flat()).toEqual(['tap', { index: 1, show: true }, 'tap'])
})

test.each([
  ['refuses a selection above the maximum', false, [['a', 'b']], '最多可选2项'],
  [
    'replaces the first selected option if the maximum is exceeded',
    true,
    [
      ['a', 'b'],
      ['b', 'c'],
    ],
    undefined,
  ],
])('a list of options %s', async (_, overflowMaxMode, expectedReports, expectedToast) => {
  Object.assign(notices, { toast: undefined })
  const getChecked = vi.fn()
  const list = ['a', 'b', 'c'].map((key) => ({ key, name: key }))
  // The key 'gone' has no option in the list, so it must not use up one of the two places: b still
  // fits beside a. The tap on c then exceeds the maximum. Depending on the mode, it is refused
  // without a report, or a is dropped and b and c are reported.
  const { vm } = mount(MultipleList, { list, activeList: ['a', 'gone'], max: 2, overflowMaxMode, onGetChecked: getChecked })
  const rows = [...vm.$el.querySelectorAll('[role=checkbox]')] as HTMLElement[]
  rows[1]!.click()
  rows[2]!.click()
  expect(getChecked.mock.calls.flat()).toEqual(expectedReports)
  expect(notices.toast?.title).toBe(expectedToast)
})

test('an icon can be selected by an alias, and an unknown name or a missing picture shows a placeholder', async () => {
  expect(iconPath('wode')).toBe(iconPath('user'))
  // This call asks for the icon; its path can arrive later, so the next line polls for it.
  iconPath('scan')
  await vi.waitFor(() => expect(iconPath('scan')).not.toBe(''))
  expect(iconPath('nobody-knows-me')).toBe(iconPath('form-slash'))

  // A name like this one is the address of a picture, so the icon renders an img first and
  // switches to the drawn placeholder after the error event.
  const icon = renderElement(DIcon, { name: '/space/1', label: '应用' })
  icon.querySelector('img')!.dispatchEvent(new Event('error'))
  await nextTick()
  expect(icon.querySelector('path')!.getAttribute('d')).toBe(iconPath('form-slash'))
  expect(icon.textContent).toBe('应用')
})

test("an icon button still works after the phone's clock was set back", async () => {
  // Vue stamps an event with the current time in the first Vue listener it reaches, and a listener
  // further out ignores the event if that stamp isn't later than its own attachment. The button is
  // rendered with a clock ten minutes ahead, so a listener inside the icon that stamps the click
  // with the real time would make the button ignore it.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 })
  const handleClick = vi.fn()
  const button = renderElement({ render: () => h('button', { onClick: handleClick }, h(DIcon, { name: 'left' })) }, {})
  await nextTick()
  vi.useRealTimers()
  // The click starts at the innermost element and bubbles, as a tap on the drawn icon does; a
  // click on the button itself wouldn't pass through the icon.
  button.querySelector('path')!.dispatchEvent(new Event('click', { bubbles: true }))
  expect(handleClick).toHaveBeenCalledOnce()
})

test.each<[string, Component, object]>([
  ['a picture', DImage, { src: '/a.png' }],
  ['an icon', DIcon, { name: '/a.png' }],
  ['a slide', DSwiper, { list: [{ image: '/a.png', errImg: '/b.png' }] }],
  ['a lazily loaded picture', DLazyLoad, { image: '/a.png' }],
  ['a picture in a chat message', MessageImage, { content: {}, messageItem: { ID: '1', local: '/a.png' } }],
])('%s that failed to load is loaded again when the connection is back', async (_, component, props) => {
  const element = renderElement(component, props)
  bus.emit('uOnReachBottom')
  // Looks for the img anew each time, since a component may replace the element. Matching the
  // address keeps the slide's fallback /b.png from counting as the picture.
  const picture = async () => {
    await nextTick()
    return element.querySelector('img[src$="/a.png"]')
  }
  ;(await picture())!.dispatchEvent(new Event('error'))
  expect(await picture()).toBeNull()
  // Without a target this is the dispatchEvent of window, where browsers announce that the
  // connection is back.
  dispatchEvent(new Event('online'))
  expect(await picture()).not.toBeNull()
})

test('a picker without options opens and can be confirmed', async () => {
  const [handleConfirm, handleClose] = [vi.fn(), vi.fn()]
  const { page } = mount(DSelect, { value: true, list: [], onConfirm: handleConfirm, onInput: handleClose })
  await nextTick()
  expect(page.layer.textContent).toContain('暂无选项')
  page.layer.querySelector<HTMLElement>('.sheet-bar-confirm')!.click()
  await vi.waitFor(() => expect(handleClose).toHaveBeenCalledWith(false))
  // Even without options the report has one entry, so a handler that reads the first entry finds
  // an object with null in it.
  expect(handleConfirm).toHaveBeenCalledWith([{ value: null, label: null }])
})

test("confirming a date picker without turning a wheel emits the shown date only if it differs from the field's", async () => {
  // With a start in the next year, neither today nor the date in 2024 can be picked, so the picker
  // shows the start, 5 March, for an earlier or empty field.
  const year = String(new Date().getFullYear() + 1)
  const first = { year, month: '03', day: '05' }
  for (const [current, expected] of [
    // The picker has no hours, so a different time on the same day isn't a change.
    [`${year}-03-05 00:00:00`, undefined],
    ['2024-03-05 10:00:00', first],
    ['', first],
  ]) {
    const [handleConfirm, handleClose] = [vi.fn(), vi.fn()]
    const { page } = mount(DPicker, {
      value: true,
      startDatetime: `${year}-03-05 08:00:00`,
      current,
      onConfirm: handleConfirm,
      onInput: handleClose,
    })
    await nextTick()
    page.layer.querySelector<HTMLElement>('.sheet-bar-confirm')!.click()
    // The picker closes with or without a change, so this is the point from which a missing
    // confirm event means that none was emitted.
    await vi.waitFor(() => expect(handleClose).toHaveBeenCalledWith(false))
    expect(handleConfirm.mock.calls[0]?.[0]).toEqual(expected)
  }
})

test('a cell is a button only if it has a click listener, and the Enter key then triggers the listener', () => {
  const handleClick = vi.fn()
  const row = renderElement(DCellItem, { title: '设置', onClick: handleClick })
  row.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
  row.dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }))
  // The letter key was sent too, so a single call proves that the listener reacts to Enter and not
  // to just any key.
  expect(handleClick).toHaveBeenCalledTimes(1)
  expect([row, renderElement(DCellItem, { title: '设置' })].map((it) => it.getAttribute('role'))).toEqual(['button', null])
})
