// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import ChartAxes from '../src/components/kolt-charts/chart-axes.vue'
import ChartRadar from '../src/components/kolt-charts/chart-radar.vue'
import { curve } from '../src/components/kolt-charts/paths'
import { recombineData, ringSums, type ChartPoint } from '../src/components/kolt-charts/points'
import { getGridLines, shortenNumber, toSeries } from '../src/components/kolt-charts/scale'
import { mount } from './mount'

/**
 * Builds chart data with one name column and one value column from pairs. The values are untyped,
 * so that numbers can also be given as text.
 */
const rows = (...pairs: [unknown, unknown][]) => ({ aaData: pairs.map(([name, sum]) => ({ name, sum })), xAxis: ['name'], yAxis: ['sum'] })
const slices = (points: ChartPoint[]) => points.map(({ text, value }) => [text, value])

// The rows of A add up to 3 + 5 = 8, and the text "2" counts as a number. In the second case 0.1 +
// 0.2 must give 0.3 without the usual floating-point remainder, and 2021 comes before 2023
// although its row comes later. In the third, 300 rows make three slices of 100, which would be
// smaller if rows were cut off first.
test('a pie chart adds up rows of the same name before it limits the number of slices', () => {
  expect(slices(recombineData(rows(['A', 3], ['B', '2'], ['A', 5]), 'pie'))).toEqual([
    ['A', 8],
    ['B', 2],
  ])
  expect(slices(recombineData(rows(['2023', 1], ['A', 0.1], ['2021', 1], ['A', 0.2]), 'pie'))).toEqual([
    ['2021', 1],
    ['2023', 1],
    ['A', 0.3],
  ])
  const regionPoints = recombineData(rows(...Array.from({ length: 300 }, (_, i): [string, number] => [`区${i % 3}`, 1])), 'pie')
  expect(slices(regionPoints)).toEqual([
    ['区0', 100],
    ['区1', 100],
    ['区2', 100],
  ])
})

// 30 customers with 10 each make 300, and the refund of 50 lowers the total to 250. Percentages
// use the 300, so that the positive slices add up to 100%.
test('the total of a pie chart includes rows without a slice, and the percentages are calculated from positive values only', () => {
  const customers = Array.from({ length: 30 }, (_, i): [string, number] => [`客户${i}`, 10])
  expect(ringSums(rows(...customers, ['退款', -50]))).toEqual({ total: 250, positiveTotal: 300 })
})

// The two name columns are joined, with "-" in place of the null. The text "x" isn't a number and
// counts as 0.
test('a radar chart has a series for each value column and shows a missing name as "-"', () => {
  const source = { aaData: [{ region: '华东', city: null, a: 1, b: 'x' }], xAxis: ['region', 'city'], yAxis: ['a', 'b'] }
  expect(recombineData(source, 'radar')).toEqual([
    { text: '华东-', value: 1, group: 'a' },
    { text: '华东-', value: 0, group: 'b' },
  ])
})

// Long data is cut after a whole day, so that no series ends earlier than the others. Four bars a
// day for 62 days make 248, and a further day would make 252, more than the 250 bars of the case
// above. With 300 bars a day, one complete day is still shown.
test.each([
  ['line', 400, 1, 400],
  ['area', 1095, 5, 1000],
  ['bar', 300, 1, 250],
  ['bar', 100, 4, 62],
  ['bar', 2, 300, 1],
  ['radar', 20, 2, 15],
] as const)('the %s chart for %d days with %d values per day shows %d complete days', (kind, days, size, completeDays) => {
  const names = Array.from({ length: size }, (_, i) => `区${i}`)
  // The days are numbers here and become text in the categories.
  const dates = [...Array(days).keys()]
  // Sorted by region, as on many servers.
  const byRegion = names.flatMap((region) => dates.map((day) => ({ day, region, sum: 1 })))
  // The radar chart takes its series from value columns, so it gets one row per day with a column
  // for each region.
  const byDay = dates.map((day) => ({ day, ...Object.fromEntries(names.map((name) => [name, 1])) }))
  const source =
    kind === 'radar' ? { aaData: byDay, xAxis: ['day'], yAxis: names } : { aaData: byRegion, xAxis: ['day', 'region'], yAxis: ['sum'] }
  const { categories, series } = toSeries(recombineData(source, kind), ['red'])
  expect(categories).toEqual(dates.slice(0, completeDays).map(String))
  // The series hold a 1 for each day that is kept. Cutting the rows by their number would drop
  // whole regions instead, because they are sorted by region.
  expect(series.map(({ values }) => values)).toEqual(names.map(() => Array(completeDays).fill(1)))
})

test('a radar chart shows negative values in the centre', () => {
  const points = ['一月', '二月', '三月'].map((text) => ({ text, value: -5, group: '利润' }))
  const { vm } = mount(ChartRadar, { points, colors: ['red'] })
  // The three corners all lie at 50,50, so a negative value doesn't reach over to the opposite
  // side.
  expect((vm.$el as Element).querySelector('polygon')!.getAttribute('points')).toBe('50,50 50,50 50,50')
})

test('a series with a single value is shown as a dot', () => {
  const points = [
    { text: '一月', value: 3, group: '华东' },
    { text: '二月', value: 5, group: '华南' },
    { text: '三月', value: 4, group: '华东' },
  ]
  // The first series has two values with a gap between them and stays a line. The second has one
  // value, which gives a line nothing to join.
  const { vm } = mount(ChartAxes, { kind: 'line', points, colors: ['red'] })
  expect([...(vm.$el as Element).querySelectorAll('path')].map((path) => path.classList.contains('dot'))).toEqual([false, true])
})

test('a tap on the values of a category closes them, so that the categories below can be tapped', async () => {
  const points = Array.from({ length: 13 }, (_, i) => ({ text: '一月', value: i, group: `区${i}` }))
  const { vm } = mount(ChartAxes, { kind: 'line', points, colors: ['red'] })
  const chart = vm.$el as Element
  // Returns whether the values are displayed after the tap. Vue updates the DOM asynchronously, so
  // the check has to wait for nextTick.
  const tap = async (part: string) => {
    chart.querySelector<HTMLElement>(part)!.click()
    await vm.$nextTick()
    return chart.querySelector('.chart-tip') !== null
  }
  // The array is evaluated from left to right: the first tap opens the values and the second one
  // closes them.
  expect([await tap('.category'), await tap('.chart-tip')]).toEqual([true, false])
})

// The placeholder gives the chart one category to draw, so an empty result needs no special case
// in this test's output.
test('a chart without rows shows a single point with the value 0', () => {
  expect(recombineData(rows(), 'bar')).toEqual([{ text: '无', value: 0, group: '无' }])
})

// For 42 the axis ends at 45 and is divided into five steps of 9. With 12 and -7 a step of 5 gives
// lines from 15 down to -10, one of them at zero. Adding 0 to each line turns -0 into 0, which
// toEqual would otherwise tell apart.
test.each([
  ['ends at the next multiple of 5', [42], [45, 36, 27, 18, 9, 0]],
  ['keeps a maximum that is a multiple of 5', [15], [15, 12, 9, 6, 3, 0]],
  ['includes negative values and has a line at zero', [12, -7], [15, 10, 5, 0, -5, -10]],
  ['ends at zero if all values are negative', [-42], [0, -9, -18, -27, -36, -45]],
  ['has round steps for large values', [2_345_670], [2_350_000, 1_880_000, 1_410_000, 940_000, 470_000, 0]],
  ['goes from 0 to 1 if all values are 0', [0], [1, 0]],
  ['goes from 0 to 1 for rates', [0.87, 0.3], [1, 0.8, 0.6, 0.4, 0.2, 0]],
  ['goes above 1 for a rate above 1', [1.02], [1.5, 1.2, 0.9, 0.6, 0.3, 0]],
  ['has small steps for tiny rates', [0.0147], [0.015, 0.012, 0.009, 0.006, 0.003, 0]],
  ['has whole steps for small counts', [1, 2], [5, 4, 3, 2, 1, 0]],
])('the axis %s', (_, values, lines) => expect(getGridLines(values).map((line) => line + 0)).toEqual(lines))

// 万 stands for ten thousand and 亿 for a hundred million, so 1,880,000 becomes 188万. Smaller
// numbers are left as they are, and the sign is kept.
test.each([
  [1_880_000, '188万'],
  [-25_000, '-2.5万'],
  [350_000_000, '3.5亿'],
  [0.5, '0.5'],
  [-0.015, '-0.015'],
])('%d is written %s on the axis', (value, text) => expect(shortenNumber(value)).toBe(text))

test('a chart adds up all rows of a category, and has no value where a series has no rows', () => {
  // Each month gets 200 of the 600 rows. Month 0 belongs to one region and the other two months to
  // the other, so each series lacks at least one month.
  const sales = Array.from({ length: 600 }, (_, i) => ({ month: `${i % 3}月`, region: i % 3 ? '华东' : '华南', sum: 0.1, cost: 0.2 }))
  const source = { aaData: sales, xAxis: ['month', 'region'], yAxis: ['sum', 'cost'] }
  // 200 rows of 0.1 make 20. A missing month is undefined and not 0, and the bar chart uses the
  // first value column, although cost is given too.
  expect(toSeries(recombineData(source, 'bar'), ['red'])).toEqual({
    categories: ['0月', '1月', '2月'],
    series: [
      { name: '华南', color: 'red', values: [20, undefined, undefined] },
      { name: '华东', color: 'red', values: [undefined, 20, 20] },
    ],
  })
  // Without the month, one region has 200 rows and the other 400. This gives 20 and 40 for the
  // sums, and twice as much for the costs.
  expect(recombineData({ ...source, xAxis: ['region'] }, 'radar')).toEqual([
    { text: '华南', value: 20, group: 'sum' },
    { text: '华南', value: 40, group: 'cost' },
    { text: '华东', value: 40, group: 'sum' },
    { text: '华东', value: 80, group: 'cost' },
  ])
})

test('a curved line stays between the values that it joins', () => {
  // The two equal values of 90 are where a simple smooth curve would rise above its points.
  const peak = curve([
    [0, 0],
    [1, 90],
    [2, 90],
    [3, 10],
  ])
  // Takes the second number of each pair in the path text. Control points written as pairs are
  // checked as well, not just the four given points.
  const heights = [...peak.matchAll(/[\d.-]+ ([\d.-]+)/g)].map(([, y]) => Number(y))
  expect(Math.min(...heights)).toBeGreaterThanOrEqual(0)
  expect(Math.max(...heights)).toBeLessThanOrEqual(90)
})
