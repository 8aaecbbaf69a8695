// @vitest-environment happy-dom
import { compile } from '@vue/compiler-dom'
import { describe, expect, test, vi } from 'vitest'
import { sizedClasses } from '../build/rpx'
import { personName, test as check } from '../src/utils/checks'
import { makePhoneCall } from '../src/shell/device'
import { deepClone, deepMerge } from '../src/utils/clone'
import { colorGradient, colorToRgba, rgbToHex } from '../src/utils/colours'
import { datetime, timeFormat } from '../src/utils/datetime'
import { sizeText } from '../src/utils/files'
import { jsutils } from '../src/utils/paths'
import { themes, type ThemeName } from '../src/utils/palettes'
import { bareCode, bareName, phoneIn, searchWords, trim } from '../src/utils/texts'
import { contrast, createStyleVariables } from '../src/utils/theme'
import * as utils from '../src/utils/utils'
import { debounce, throttle } from '../src/utils/throttle'

describe('dates', () => {
  // Single digits are padded if the pattern has two letters. `yy` at the start still gives the
  // full year, while a second year in the pattern stays as it is. Text that isn't a date, and a
  // day that doesn't exist such as 31 February, give null.
  test.each([
    ['yyyy-MM-dd', '2024-01-05 08:03', '2024-01-05'],
    ['M/d', '2024-01-05 08:03', '1/5'],
    ['yyyy-MM-dd HH:mm:ss', '2024年1月5日 8时3分9秒', '2024-01-05 08:03:09'],
    ['HH:mm', '2024-01-05T08:03:00.000+0800', '08:03'],
    ['yyMMdd', '2024-01-05', '20240105'],
    ['yyyy-yy', '2024-01-05', '2024-yy'],
    ['yyyy', 'soon', null],
    ['yyyy-MM-dd', '2024-02-31', null],
    ['yyyy', null, null],
  ])('formatDate2Str applies the pattern %s to the value "%s"', (pattern, value, text) => {
    expect(datetime.formatDate2Str(pattern, value)).toBe(text)
  })

  // The letters have the opposite meaning to those of `formatDate2Str`: here `mm` is the month and
  // `MM` the minutes. The second value is in seconds, which is accepted as well as milliseconds.
  test('timeFormat uses "MM" for minutes', () => {
    expect(timeFormat(new Date(2024, 0, 5, 8, 3, 9).getTime(), 'yyyy-mm-dd hh:MM:ss')).toBe('2024-01-05 08:03:09')
    expect(timeFormat(new Date(2024, 0, 5, 8, 3).getTime() / 1000, 'hh:MM')).toBe('08:03')
  })

  test('getDateBefore counts calendar days', () => {
    // Half past midnight on 1 March of a leap year, so one day back is 29 February. With `true`
    // the time is cut to midnight.
    vi.useFakeTimers({ now: new Date(2024, 2, 1, 0, 30) })
    expect(datetime.getDateBefore(1)).toBe('2024-02-29 00:30:00')
    expect(datetime.getDateBefore(1, true)).toBe('2024-02-29 00:00:00')
    expect(datetime.getDateBefore('x')).toBeNull()
    vi.useRealTimers()
  })
})

describe('records', () => {
  test('setObjByPath creates missing records on the path, even in place of a 0', () => {
    // A 0 can't hold properties, so `a` has to be replaced by a record before `b` can be set.
    const record = { a: 0 }
    jsutils.setObjByPath(record, 'a.b.c', 1)
    expect(record).toEqual({ a: { b: { c: 1 } } })
    // A path can be one text with dots or separate arguments. A path that stops at the record `a`
    // gives undefined, not the record.
    expect([jsutils.getNested(record, 'a.b.c'), jsutils.getNested(record, 'a', 'b', 'c'), jsutils.getNested(record, 'a')]).toEqual([
      1,
      1,
      undefined,
    ])
  })

  test('setObjByPath and deepMerge cannot change the prototype of objects', () => {
    jsutils.setObjByPath({}, '__proto__.seen', true)
    // `JSON.parse` creates a real property named `__proto__`. In an object literal the same name
    // would set the prototype, and there would be nothing to merge.
    deepMerge({}, JSON.parse('{"__proto__":{"seen":true}}'))
    expect('seen' in {}).toBe(false)
  })

  test('deepClone copies nested records, keeps named properties of arrays, and supports circular references', () => {
    // An array with an extra property, which a copy made item by item would lose.
    const list = Object.assign([{ n: 1 }], { total: 3 })
    const record: Record<string, unknown> = { list, at: new Date(5), file: new Blob() }
    record.self = record
    const copy = deepClone(record) as any
    copy.list[0].n = 2
    // The change to the copy must not reach the original, so `n` is still 1. The date is copied by
    // value, the file stays the same object, and the reference to itself points to the copy.
    expect([list[0]!.n, copy.list.total, copy.at, copy.file === record.file, copy.self === copy]).toEqual([1, 3, new Date(5), true, true])
  })

  test('deepMerge merges nested records, and changes neither argument', () => {
    const base = { a: { x: 1, y: 1 }, list: [1, 2] }
    // Records are merged key by key, but a list is replaced as a whole: [1, 2] becomes [3].
    expect(deepMerge(base, { a: { y: 2 }, list: [3] })).toEqual({ a: { x: 1, y: 2 }, list: [3] })
    expect(base.a.y).toBe(1)
  })
})

test('debounce and throttle limit repeated calls', () => {
  vi.useFakeTimers()
  const calls: string[] = []
  const search = () => void calls.push('search')
  const tap = () => void calls.push('tap')
  // Calls come at 0, 400 and 800 ms. `throttle` runs the first and drops the others, which are
  // within 1000 ms. `debounce` starts its wait of 500 ms again each time, so at 1200 ms it hasn't
  // run yet; it does at 1300 ms.
  for (let i = 0; i < 3; i++) {
    debounce(search, 500)
    throttle(tap, 1000)
    vi.advanceTimersByTime(400)
  }
  expect(calls).toEqual(['tap'])
  vi.advanceTimersByTime(500)
  // The phone's clock is set back.
  vi.setSystemTime(Date.now() - 3_600_000)
  // More than 1000 ms have passed since the last run, but the clock now shows an earlier time. The
  // call must still run instead of being blocked for an hour.
  throttle(tap, 1000)
  expect(calls).toEqual(['tap', 'search', 'tap'])
  const open = (app: string) => void calls.push(app)
  // With `true` the first call runs at once. A repeat with the same argument is dropped, but a
  // different argument counts as a new call.
  for (const app of ['mail', 'mail', 'visits', 'visits']) debounce(open, 500, true, app)
  expect(calls.slice(3)).toEqual(['mail', 'visits'])
  vi.useRealTimers()
})

// The last character is a check digit. For 11010519491231002X the weighted sum is 167, which
// leaves 2 when divided by 11, and 2 stands for X. It must be a capital letter. Old numbers have
// 15 digits and no check digit, but their date is still checked: month 13 is refused.
test.each([
  ['110101199003070012', false],
  ['11010119900307002X', true],
  ['11010519491231002X', true],
  ['11010519491231002x', false],
  ['990105194912310021', false],
  ['110105491231002', true],
  ['110105491331002', false],
  ['', false],
])('the identity number %s is valid: %s', (text, valid) => {
  expect(utils.identityCodeValid(text)).toBe(valid)
})

test.each([
  ['91350100M000100Y43', true],
  ['91350100M000100Y44', false],
  ['91350100m000100y43', false],
  ['91350100I000100Y43', false],
])('the credit code %s is valid: %s', (text, valid) => {
  expect(utils.checkBusinessLicense(text)).toBe(valid)
})

// The text passes through `bareName` first, as it would be typed. Rare characters count too, even
// one that takes two UTF-16 units. Several kinds of dots may separate the parts of a name, but not
// two in a row. A blank is accepted in 李 娜, but not between longer parts.
test.each([
  ['张䶮', true],
  ['〇一', true],
  ['𬱖子', true],
  ['Anna', true],
  ['阿依古丽•买买提・艾力．江.麦﹒提', true],
  ['李 娜', true],
  ['阿依古丽 买买提', false],
  ['赵新2', false],
  ['赵··新', false],
])('the text "%s" is accepted as the name of a person: %s', (text, valid) => {
  expect(personName.test(bareName(text))).toBe(valid)
})

test('the functions of check accept only valid phone numbers, Chinese texts and mail addresses', () => {
  // `mobile` accepts the country code, `mobile2` doesn't.
  expect([check.mobile2('13800000001'), check.mobile2('+8613800000001'), check.mobile('+8613800000001')]).toEqual([true, false, true])
  const landlines = ['0512-68881234', '68881234', '400-812-3123', '4008-123-123', '400 8123123', '8008123123']
  const extensions = ['0512-68881234-801', '68881234转801', '400-812-3123-801', '4008123123转8']
  const serviceNumbers = ['95588', '961890', '0512-96889']
  const valid = [...landlines, ...extensions, ...serviceNumbers]
  // The filter must drop exactly the five added texts, among them a 400 number with one digit too
  // few and one with a digit too many.
  expect([...valid, '12', '400-812-312', '400-812-31234', '85588', '9558'].filter(check.landline)).toEqual(valid)
  // By default the whole text must be Chinese; with `false`, some Chinese is enough.
  expect([check.chinese('王a'), check.chinese('王a', false)]).toEqual([false, true])
  const addresses = ["o'neil_2+a@b-2.com.cn", 'a@b', 'a@b.com。', 'a@b.com谢谢', '邮箱a@b.com', 'a b@b.com']
  expect(addresses.filter(check.email)).toEqual(addresses.slice(0, 1))
})

// The country code is removed and the 0 of the area code restored: +86 512 becomes 0512. Mobile
// and 400 numbers get no 0. Extensions are kept. Numbers that don't fit, such as foreign or masked
// ones, stay exactly as typed.
test.each([
  ['（0512）62881234', '(0512)62881234'],
  ['0512 6288 1234', '051262881234'],
  ['0512-62881234-801', '0512-62881234-801'],
  ['0512 6288 1234 转 801', '051262881234转801'],
  ['+86 512 6288 1234', '051262881234'],
  ['0086-10-62881234', '010-62881234'],
  ['86-0512-62881234', '0512-62881234'],
  ['+86 (0)512-62881234', '0512-62881234'],
  ['+86（0512）62881234', '(0512)62881234'],
  ['00852 2345 6789', '00852 2345 6789'],
  ['+86 400-812-3123', '400-812-3123'],
  ['+86 139 2345 6789', '13923456789'],
  ['86-139-2345-6789', '13923456789'],
  ['+86 0139 2345 6789', '+86 0139 2345 6789'],
  ['138 0000-0001', '13800000001'],
  ['0512****1234', '0512****1234'],
])('the phone number "%s" is stored as "%s"', (typed, stored) => expect(phoneIn(typed)).toBe(stored))

// The extension is cut off, since it isn't part of the number to dial. Blanks are removed, but +86
// is kept.
test.each([
  ['400-812-3123-801', '400-812-3123'],
  ['4008123123转8', '4008123123'],
  ['95588转1', '95588'],
  ['0512-62881234-801', '0512-62881234'],
  ['+86 512 6288 1234', '+8651262881234'],
])('a call to "%s" dials %s', (phone, dialled) => {
  // A plain object takes the place of the page's address, so the test can read the `tel:` link
  // without leaving the page.
  vi.stubGlobal('location', { href: '' })
  makePhoneCall(phone)
  expect(location.href).toBe(`tel:${dialled}`)
  vi.unstubAllGlobals()
})

test('trim removes invisible characters around a text, but keeps those that join an emoji', () => {
  // The joiner U+200D is kept inside the text, because removing it would split the family emoji
  // into separate people.
  expect(trim('\u200b 王\u200d强👨‍👩‍👧 \ufeff\n')).toBe('王\u200d强👨‍👩‍👧')
  // The number 0 becomes the text '0', not an empty text.
  expect([trim('\u200b '), trim(undefined), trim(0)]).toEqual(['', '', '0'])
})

// Separators and the country code are removed only if the whole text is a mobile number.
// Landlines, dates and a name followed by a number keep their form. A full stop at the end is
// dropped.
test.each([
  ['+86 135 0093 5450', '13500935450'],
  ['135-0093-5450 ', '13500935450'],
  ['（+86）１３５００９３５４５０', '13500935450'],
  ['0512-68881234', '0512-68881234'],
  ['2026-05-06', '2026-05-06'],
  [' 王强 13500935450', '王强 13500935450'],
  ['\u202d135 0093 5450\u202c', '13500935450'],
  ['\u200b王强。 ', '王强'],
])('"%s" is searched for as "%s"', (typed, words) => expect(searchWords(typed)).toBe(words))

test('bareCode converts full-width characters and small letters, and removes blanks and invisible characters', () => {
  // The text is wrapped in direction marks, which often come along when a number is copied and
  // can't be seen.
  expect(bareCode('\u202d９１320594 ma1xy８t46f\u202c\u200b')).toBe('91320594MA1XY8T46F')
})

// The result is as long as the input: an identity number of 18 characters shows 6, hides 10 and
// shows 2. Without a kind, the form follows from the number itself. An empty text gives undefined.
test.each([
  ['13812345678', undefined, '138******78'],
  ['110105491231002', 2, '110105*******02'],
  ['11010519491231002X', 2, '110105**********2X'],
  ['11010519491231002X', undefined, '110105**********2X'],
  ['6222021234567890', undefined, '6222********7890'],
  ['', 1, undefined],
] as const)('encryNumber(%j, %j) hides the middle of the number: %s', (text, kind, hidden) => {
  expect(utils.encryNumber(text, kind)).toBe(hidden)
})

// The unit is chosen before rounding, so one byte below 1 MB still shows as 1024.00KB. An unknown
// size counts as 0.
test.each([
  [undefined, '0.00KB'],
  [512, '0.50KB'],
  [1536, '1.50KB'],
  [1024 ** 2 - 1, '1024.00KB'],
  [3 * 1024 ** 2, '3.00MB'],
])('sizeText(%s) returns %s', (bytes, text) => expect(sizeText(bytes)).toBe(text))

test('getSuffixName, getImageByName and getFileSize return the extension, the icon and the readable size of a file', () => {
  const { getFileSize, getImageByName, getSuffixName } = utils
  // Sizes below 1024 stay in bytes, 0 gives an empty text, and T is the largest unit. The arrow
  // function keeps the index of `map` from being passed as a second argument.
  expect([1536, 1023, 0, 1024 ** 2 * 2.5, 1024 ** 5].map((size) => getFileSize(size))).toEqual([
    '1.50KB',
    '1023B',
    '',
    '2.50MB',
    '1024.00T',
  ])
  // A dot in a folder's name doesn't count, and a name without a dot is returned whole.
  expect([getSuffixName('C:\\\\a.b\\report.PDF'), getSuffixName('readme')]).toEqual(['PDF', 'readme'])
  expect(getImageByName('x.DOCX')).toBe(getImageByName('document'))
  // An unknown extension gets the default icon.
  expect(getImageByName('x.zip')).toBe(getImageByName())
})

test('getTimeDiff returns the minutes and seconds since a start', () => {
  const start = new Date(2024, 0, 5, 8)
  // Minutes don't roll over into hours, so 125 stays 125. The 6.5 seconds are rounded up to 7 and
  // padded.
  expect(utils.getTimeDiff(new Date(start.getTime() + 125 * 60_000 + 6500), '2024-01-05 08:00:00')).toBe('125:07')
})

test('removeDuplicate removes records with an equal value at a path', () => {
  const list = [{ a: { id: 1 } }, { a: { id: '1' } }, {}, { a: {} }, { a: { id: 2 } }]
  // 1 and '1' count as equal. Records without the value count as equal to each other too, so {}
  // stays and { a: {} } is dropped.
  expect(utils.removeDuplicate(list, ['a', 'id'])).toEqual([list[0], list[2], list[4]])
})

// `systemId` has priority over `systemid` and replaces an old value. An empty access code is left
// out rather than stored.
test('initByParams takes the enterprise and the access code for the requests of a page from the page parameters', () => {
  const [page, other] = [{ access: { systemid: 'old' } }, { access: {} }]
  utils.initByParams({ systemId: 'a', systemid: 'b', authCode: 'c' }, page)
  utils.initByParams({ systemid: 'b', authCode: '' }, other)
  expect([page.access, other.access]).toEqual([{ systemid: 'a', authCode: 'c' }, { systemid: 'b' }])
})

test('colours are converted and mixed', () => {
  // Both ends are included in the 3 colours. The middle is 255 / 2 = 127.5, rounded to 128, which
  // is 80 in hexadecimal.
  expect(colorGradient('#000000', '#ffffff', 3)).toEqual(['#000000', '#808080', '#ffffff'])
  expect([rgbToHex('rgb(50,112,255)'), colorToRgba('#3270ff', 0.5)]).toEqual(['#3270ff', 'rgba(50,112,255,0.5)'])
})

// 4.5 is the minimum contrast that WCAG level AA asks for normal text. A new theme is tested as
// soon as it is added to `themes`.
test.each(Object.keys(themes) as ThemeName[])('every text of the theme "%s" has enough contrast', (name) => {
  const colours = createStyleVariables(themes[name])
  for (const type of ['primary', 'info', 'warning', 'error', 'success', 'brand']) {
    expect(contrast(colours[`--on-${type}`]!, colours[`--${type}`]!)).toBeGreaterThan(4.5)
    expect(contrast(colours[`--${type}-text`]!, '#ffffff')).toBeGreaterThan(4.5)
    // The same text colour is used on white and on the light shade of its type, so it has to be
    // readable on both.
    expect(contrast(colours[`--${type}-text`]!, colours[`--${type}-light`]!)).toBeGreaterThanOrEqual(4.5)
  }
  for (const text of ['--text', '--content', '--tips']) expect(contrast(colours[text]!, colours['--ground']!)).toBeGreaterThan(4.5)
})

// MQQBrowser alone is an ordinary browser; the separate `QQ/` marks the app. On a desktop even
// MicroMessenger counts as NORMAL.
test.each([
  ['Mozilla/5.0 (Linux; Android 14; V2309A) Chrome/116 MicroMessenger/8.0.47', 'WECHAT'],
  ['Mozilla/5.0 (Linux; Android 14; V2309A) MQQBrowser/6.2 Chrome/116 QQ/9.0', 'QQ'],
  ['Mozilla/5.0 (Linux; Android 14; V2309A) MQQBrowser/15.1 Chrome/116', 'NORMAL'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605 QQ/9.0', 'QQ'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AliApp(AP/10.5)', 'ALIAPP'],
  ['Mozilla/5.0 (Windows NT 10.0) MicroMessenger/7.0', 'NORMAL'],
])('getBrowserType recognises %s as %s', (agent, type) => expect(utils.getBrowserType(agent)).toBe(type))

// Sizes are multiplied by `--rpx` at run time. Font sizes also grow with `--larger`: if it is 1,
// 26 becomes 35.
test.each([
  ['d-m-20', 'margin:calc(20 * var(--rpx));'],
  ['d-padding-left-8', 'padding-left:calc(8 * var(--rpx));'],
  ['d-p-t-6', 'padding-top:calc(6 * var(--rpx));'],
  ['d-font-26', 'font-size:calc((26 + 9 * var(--larger)) * var(--rpx));'],
])('the build converts the class %s into a style, and keeps other classes', (name, style) => {
  const { code } = compile(`<p class="d-flex ${name}" />`, { nodeTransforms: [sizedClasses] })
  // The sized class must be gone from the list, as its style replaces it.
  expect(code).toContain('class: "d-flex"')
  expect(code).toContain(`style: "${style}"`)
})
