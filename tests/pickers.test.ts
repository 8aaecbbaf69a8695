/*
 * Checks the calculations behind the select, the date picker and the region picker without opening
 * a browser. For a select, initial positions become one index per wheel, the indexes decide which
 * options fill the wheels, and both together give the choice. Dates are handled as six numbers
 * from year to second, which are kept between `start` and `end`. Regions are found as one index
 * per level of a tree.
 */
import { expect, test } from 'vitest'
import { initialMoment, clampMoment, readMoment, toResult, wheelsOf } from '../src/corvex-ui/components/d-picker/moments'
import { findRegion, loadRegions } from '../src/corvex-ui/components/d-picker/regions'
import { fillWheels, readChoice, initialIndexes, indexesAfterTurn, type SelectMode } from '../src/corvex-ui/components/d-select/choice'

const names = { value: 'key', label: 'name', child: 'childList' }
const leaf = (key: unknown, name = String(key)) => ({ key, name })
/**
 * Two entries share the value 0, so a search by value instead of position would return the wrong
 * label.
 */
const list = [leaf(null, '不限'), leaf(0), leaf(0, '另一个 0'), { ...leaf('x'), extra: 0 }]
/**
 * The branches differ in depth on purpose: `a` has three levels or two, `b` has an empty list, and
 * `c` starts with a leaf but goes deeper in its second child.
 */
const tree = [
  { ...leaf('a'), childList: [{ ...leaf('a1'), childList: [leaf('a11'), leaf('a12')] }, leaf('a2')] },
  { ...leaf('b'), childList: [] },
  { ...leaf('c'), childList: [leaf('c1'), { ...leaf('c2'), childList: [leaf('c21')] }] },
]

test.each([
  ['the option at the initial position, even if another has the same value', 'single-column', list, [2], [{ value: 0, label: '另一个 0' }]],
  ['an option without its empty `extra`', 'single-column', list, [3], [{ value: 'x', label: 'x' }]],
  ['the first option if the initial position is invalid', 'single-column', list, [-1], [{ value: null, label: '不限' }]],
  ['null if there are no options', 'single-column', [], [0], [{ value: null, label: null }]],
  ['an option of each column', 'mutil-column', [list, [leaf('早班')]], [1], [{ value: 0, label: '0' }, leafChoice('早班')]],
  ['an option of each level of a tree', 'mutil-column-auto', tree, [0, 0, 1], ['a', 'a1', 'a12'].map(leafChoice)],
  ['two options if the branch has only two levels', 'mutil-column-auto', tree, [0, 1], ['a', 'a2'].map(leafChoice)],
  ['null for a branch with an empty list of options', 'mutil-column-auto', tree, [1], [leafChoice('b'), { value: null, label: null }]],
  ['the first option of a level without an initial position', 'mutil-column-auto', tree, [2, 1], ['c', 'c2', 'c21'].map(leafChoice)],
  [
    'an option of each level, even if the first branch is shorter',
    'mutil-column-auto',
    tree.slice(2),
    [0, 1],
    ['c', 'c2', 'c21'].map(leafChoice),
  ],
] as const)('a select returns %s', (_, mode: SelectMode, entries, initialPositions, choice) => {
  // The same indexes go to both functions, since in a tree the choice on one wheel decides what
  // the next one holds. Positions [2, 1] lead to `c`, `c2` and, by default, `c21`.
  const indexes = initialIndexes(mode, entries as never, names, initialPositions)
  expect(readChoice(fillWheels(mode, entries as never, names, indexes), indexes, names, false)).toEqual(choice)
})

/**
 * Must stay a function declaration: the table above calls it while the module loads, before a
 * `const` here would have a value.
 */
function leafChoice(key: string) {
  return { value: key, label: key }
}

test('turning a picker wheel resets the wheels after it only if the options form a tree', () => {
  // Wheel 0 turns to position 2. In a tree the later wheels then hold other options, so their old
  // indexes mean nothing.
  expect(indexesAfterTurn('mutil-column-auto', [0, 1, 1], 0, 2)).toEqual([2, 0, 0])
  expect(indexesAfterTurn('mutil-column', [0, 1, 1], 0, 2)).toEqual([2, 1, 1])
})

const start = [2024, 2, 10, 8, 30, 0]
const end = [2026, 3, 5, 18, 0, 0]

// A limit applies only while the larger units equal those of the limit. January 2024 becomes
// February, but the 20th at 23:15 stays, being later than the 10th. On the 10th itself, 06:45:59
// becomes 08:45:59.
test.each([
  ['2025-06-31 12:00:00', [2025, 6, 30, 12, 0, 0]],
  ['2024-01-20 23:15:00', [2024, 2, 20, 23, 15, 0]],
  ['2024-02-10 06:45:59', [2024, 2, 10, 8, 45, 59]],
  ['2031-01-01 00:00:00', [2026, 1, 1, 0, 0, 0]],
  ['2025-06', [2025, 6, 9, 9, 9, 9]],
  ['07:08:09', [2025, 9, 9, 7, 8, 9]],
])('clampMoment turns %s into the selectable moment %j', (text, moment) => {
  // The second argument of `readMoment` supplies the units that the text lacks.
  expect(clampMoment(readMoment(text, [2025, 9, 9, 9, 9, 9]), start, end)).toEqual(moment)
})

test('a date picker starts at the earliest selectable time if the current value is earlier', () => {
  // Here the whole start replaces the value, whereas `clampMoment` would turn it into 20 February,
  // 23:15.
  expect(initialMoment([2024, 1, 20, 23, 15, 0], start, end)).toEqual(start)
  expect(initialMoment([2025, 1, 20, 23, 15, 0], start, end)).toEqual([2025, 1, 20, 23, 15, 0])
})

test('the wheels of a date picker offer only values within the allowed range', () => {
  // March 2026 is the last month allowed, so the months end at 03 and the days at 05. Both begin
  // at 01, because the start lies in an earlier year.
  const wheels = wheelsOf(['month', 'day'], [2026, 3, 4, 0, 0, 0], start, end)
  expect(wheels.map(({ texts, index }) => [texts[0], texts.at(-1), texts[index]])).toEqual([
    ['01月', '03月', '03月'],
    ['01日', '05日', '04日'],
  ])
  expect(toResult(['year', 'month', 'second'], [2026, 3, 4, 0, 0, 7])).toEqual({ year: '2026', month: '03', second: '07' })
})

test('findRegion finds a region by its names', async () => {
  const regions = await loadRegions()
  const [province, city, district] = findRegion(regions, ['北京市', '北京市', '东城区'])
  expect(regions[province!]!.children![city!]!.children![district!]!.text).toBe('东城区')
  // An unknown name gives index 0, not -1, so the result always points to a region.
  expect(findRegion(regions, ['火星', '', ''])).toEqual([0, 0, 0])
})
