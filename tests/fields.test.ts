/*
 * Checks the functions behind the form fields without rendering a component: rounding of numbers,
 * validation rules, dates, options and files. Typed or picked input goes in, and the text that is
 * stored or shown comes out. Rules are tried either through their `validator` or through
 * `findFailure`, which returns the message of a failed rule or an empty string. Options and files
 * are stored as a pair, `sv` with the keys or ids and `rv` with the names, both separated by
 * commas.
 */
import { expect, test } from 'vitest'
import { getLimits, shownText, storedText } from '../src/components/kolt-form/b-calendar-date/dates'
import { formatNumber, roundToHalves, numberRules, starCount } from '../src/components/kolt-form/b-number/number'
import { filesOf, filesValue, storedPictures } from '../src/components/kolt-form/media'
import { ConvertMoneyToChinese } from '../src/components/kolt-form/formUtils'
import { emailRules, textRules } from '../src/components/kolt-form/textRules'
import { branchesOf, choiceValue, positionsOf, withChosen } from '../src/components/kolt-form/choices'
import { findFailure } from '../src/corvex-ui/components/d-form/rules'

const roundHalfUp = '四舍五入（1.54≈1.5，1.55≈1.6）'
const truncate = '四舍五入向前（1.54≈1.5，1.55≈1.5）'
const roundUp = '四舍五入向后（1.54≈1.6，1.55≈1.6）'

// Up means away from zero and down towards it: '-1.999' gives '-2.00' and '-1.99'. Half to even
// turns 1.45 into 1.4 but 1.55 into 1.6. The rounding must work on the digits of the text, because
// 99999999999999.999 as a JavaScript number is already 100000000000000 and could not be cut to
// 99999999999999.99. With 0 decimals the fraction is dropped in all four modes.
test.each([
  ['1.54', 1, '1.5 1.5 1.6 1.5'],
  ['1.55', 1, '1.6 1.5 1.6 1.6'],
  ['1.45', 1, '1.5 1.4 1.5 1.4'],
  ['2.345', 2, '2.35 2.34 2.35 2.34'],
  ['1.145', 2, '1.15 1.14 1.15 1.14'],
  ['0.999', 2, '1.00 0.99 1.00 1.00'],
  ['9.995', 2, '10.00 9.99 10.00 10.00'],
  ['-1.999', 2, '-2.00 -1.99 -2.00 -2.00'],
  ['-1.55', 1, '-1.6 -1.5 -1.6 -1.6'],
  ['99999999999999.999', 2, '100000000000000.00 99999999999999.99 100000000000000.00 100000000000000.00'],
  ['12.', 2, '12.00 12.00 12.00 12.00'],
  ['.5', 2, '0.50 0.50 0.50 0.50'],
  ['007.25', 2, '7.25 7.25 7.25 7.25'],
  ['2.7', 0, '2 2 2 2'],
  ['-', 2, '   '],
])('formatNumber rounds %s to %i decimals as %s (half up, down, up, half to even)', (typed, decimals, results) => {
  // A lone '-' gives four empty results, which join to the three spaces in the table.
  expect([roundHalfUp, truncate, roundUp, ''].map((mode) => formatNumber(typed, decimals, mode)).join(' ')).toBe(results)
})

test('trailing zeros of a number can be omitted', () => {
  // The zeros are removed after rounding: '0.999' first becomes '1.00' and then '1'.
  expect([
    formatNumber('0.999', 2, roundHalfUp, true),
    formatNumber('12', 2, roundHalfUp, true),
    formatNumber('1.50', 2, roundHalfUp, true),
  ]).toEqual(['1', '12', '1.5'])
})

test('star ratings are rounded to half stars', () => {
  expect([3.74, 3.8, 3.1, 4].map(roundToHalves)).toEqual([3.5, 4, 3, 4])
  // An upper limit of 4.5 needs a fifth star to show the half. A negative upper limit or none at
  // all gives 0 stars.
  expect(['0至5', '0至4.5', '-3至-1', '大于0'].map(starCount)).toEqual([5, 5, 0, 0])
})

test('an empty optional number is valid', () => {
  const [rule] = numberRules({ elementConfig: { range: '大于0' }, funcInfo: { notNull: false } })
  // An empty value skips the range because the field is optional, while '0' fails as the range
  // excludes its limit.
  expect(['', '0', '0.1'].map((value) => rule!.validator!(rule, value))).toEqual([true, false, true])
})

test('a field that converts numbers to Chinese amounts accepts its own results, but no other Chinese text', () => {
  const [rule] = textRules({
    elementConfig: { range_all_char: '数字,字母', range_num_uppercase: '阿拉伯数字转大写金额' },
    funcInfo: { notNull: false },
  })
  // The third text reads like an amount and is refused all the same, so a check for the characters
  // of amounts would not be enough.
  const results = ['1205.3', ConvertMoneyToChinese('1205.3'), '壹仟元整', '约1千'].map((text) => rule!.validator!(rule, text))
  expect(results).toEqual([true, true, false, false])
})

test.each([
  ['text', textRules, '6222****1235', '6222021001111235'],
  ['email address', emailRules, 'li****@chenghu.cn', 'limin@chenghu.cn'],
])('a masked %s that the user has changed must be entered completely', (_, rulesFor, masked, complete) => {
  const rules = rulesFor({ elementConfig: {}, funcInfo: { notNull: true, dataMask: true } })
  expect([masked, complete].map((text) => findFailure(rules, text))).toEqual(['请重新输入完整内容', ''])
})

// The stored text is independent of the separators in the format, and missing parts may be filled
// in: 'yyyy-MM' is stored as the first day of the month at midnight. A `calendar` value without
// seconds ends in a colon, which the shown text leaves out.
test.each([
  ['calendar_date', 'yyyy-MM-dd HH:mm:ss', '2024-05-06 10:30:15', '2024-05-06 10:30:15'],
  ['calendar_date', 'yyyy-MM-dd HH:mm', '2024-05-06 10:30:00', '2024-05-06 10:30'],
  ['calendar_date', 'yyyy-MM', '2024-05-01 00:00:00', '2024-05'],
  ['calendar', 'yyyy年MM月dd日', '2024-05-06', '2024年05月06日'],
  ['calendar', 'yyyy-MM-dd HH:mm', '2024-05-06 10:30:', '2024-05-06 10:30'],
  ['date', 'HH:mm', '10:30:00', '10:30'],
])('a field of the type %s with the format %s stores the selected time as "%s" and shows "%s"', (elementName, pattern, stored, shown) => {
  const picked = { year: '2024', month: '05', day: '06', hour: '10', minute: '30', second: '15' }
  const patternLetters: Record<string, string> = { year: 'y', month: 'M', day: 'd', hour: 'H', minute: 'm', second: 's' }
  // Keeps only the parts that the format contains. Case matters, since 'M' is the month and 'm'
  // the minute.
  const pickedParts = Object.fromEntries(Object.entries(picked).filter(([part]) => pattern.includes(patternLetters[part]!)))
  expect(storedText(elementName, pattern, pickedParts)).toBe(stored)
  expect(shownText(elementName, pattern, stored)).toBe(shown)
})

test('in a time field, limits such as 08:00 to 18:00 apply to the current day', () => {
  // Months count from 0, so 4 is May. 19:00 is already past the end of the range, yet the limits
  // stay on this day.
  const evening = new Date(2026, 4, 6, 19)
  expect(getLimits('date', '08:00:00至18:00:00', evening)).toEqual({ start: '2026-05-06 08:00:00', end: '2026-05-06 18:00:00', opens: '' })
})

test('an allowed time range that crosses midnight does not limit the picker', () => {
  expect(getLimits('date', '22:00:00至06:00:00')).toMatchObject({ start: '', end: '' })
})

test('selected options are saved in the order of the list, followed by options that no longer exist', () => {
  const options = ['a', 'b', 'c'].map((key) => ({ key, value: key.toUpperCase() }))
  expect(choiceValue(options, ['c', 'a'])).toEqual({ sv: 'a,c', rv: 'A,C' })
  const formerOption = { key: 'z', value: 'Z' }
  // `options[0]` is already in the list and must not be added twice; only 'z' is new and goes to
  // the end.
  expect(choiceValue(withChosen(options, [formerOption, options[0]!]), ['a', 'b', 'z'])).toEqual({ sv: 'a,b,z', rv: 'A,B,Z' })
})

test('a stored path is converted to positions in the option tree', () => {
  const node = (key: string, ...childList: object[]) => ({ key, value: key, childList })
  const tree = { childList: [node('1', node('11')), node('12', node('121'), node('122'))] }
  const config = { metaData: { tree }, options_value: { enumKeys: ['12:121'] } }
  // The keys '1' and '12' share their first character, so paths have to be compared by whole keys.
  expect(branchesOf(config).map(({ key }) => key)).toEqual(['12'])
  // Positions count from 0 at each level: '12' is the second branch, and '122' its second child.
  expect(positionsOf(tree.childList as never, '12:122')).toEqual([1, 1])
})

test('only uploaded pictures are saved, and their names may contain commas', () => {
  const entry = (entry: object) => ({ id: '', name: '', error: false, progress: 100, ...entry }) as never
  // Two of the four are kept: one with an id from the start, and one whose response supplies id
  // and name. The failed and the unfinished upload are dropped.
  const stored = storedPictures([
    entry({ id: 'f1', name: '正面,近.jpg' }),
    entry({ name: '坏.jpg', error: true, progress: 0, response: { code: -1, data: [] } }),
    entry({ response: { code: 0, data: [{ fileRefId: 'f2', fileName: '背面.jpg' }] } }),
    entry({ name: '在路上.jpg', progress: 40 }),
  ])
  const { sv, rv } = filesValue(stored)
  // The comma within the first name becomes a full-width one, so it can't be taken for a
  // separator.
  expect([sv, rv]).toEqual(['f1,f2', '正面，近.jpg,背面.jpg'])
  expect(filesOf(sv, rv)[1]).toEqual({ id: 'f2', name: '背面.jpg' })
})

test.each([[['ABC Co., Ltd. 合同.pdf']], [['报价 v1.2, 终稿.7z', 'ABC Co., Ltd. 合同.pdf', '图纸.dwg']], [['合同', '附件']]])(
  'a comma-separated list of the file names %j is split into these names',
  (names) => {
    // The names are joined without any escaping, so the second case has five pieces for three ids.
    // Splitting at each comma would give too many names, and the last case has no file extensions
    // to go by.
    expect(filesOf(names.map((_, i) => `f${i}`).join(), names.join()).map(({ name }) => name)).toEqual(names)
  },
)
