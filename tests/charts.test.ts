import { expect, test } from 'vitest'
import { getOpts } from '../src/components/kolt-charts/options'
import { recombineData, type ChartPoint } from '../src/components/kolt-charts/points'

const rows = (...pairs: [unknown, unknown][]) => ({ aaData: pairs.map(([name, sum]) => ({ name, sum })), xAxis: ['name'], yAxis: ['sum'] })
const slices = (points: ChartPoint[]) => points.map(({ text, value }) => [text, value])

test('a ring adds up what belongs together before it leaves anything out', () => {
  expect(slices(recombineData(rows(['A', 3], ['B', '2'], ['A', 5]), 'pie'))).toEqual([
    ['A', 8],
    ['B', 2],
  ])
  expect(slices(recombineData(rows(['2023', 1], ['A', 0.1], ['2021', 1], ['A', 0.2]), 'pie'))).toEqual([
    ['2021', 1],
    ['2023', 1],
    ['A', 0.3],
  ])
  const late = recombineData(rows(...Array.from({ length: 300 }, (_, i): [string, number] => [`区${i % 3}`, 1])), 'pie')
  expect(slices(late)).toEqual([
    ['区0', 100],
    ['区1', 100],
    ['区2', 100],
  ])
})

test('a radar has a series for each value column, and a missing name reads "-"', () => {
  const source = { aaData: [{ region: '华东', city: null, a: 1, b: 'x' }], xAxis: ['region', 'city'], yAxis: ['a', 'b'] }
  expect(recombineData(source, 'radar')).toEqual([
    { text: '华东-', value: 1, group: 'a' },
    { text: '华东-', value: 0, group: 'b' },
  ])
})

test('no rows draw one point without a value', () => {
  expect(recombineData(rows(), 'bar')).toEqual([{ text: '无', value: 0, group: '无' }])
})

const point = (value: number, group = 'a'): ChartPoint => ({ text: 'x', value, group })
test.each([
  ['the axis ends at the next multiple of 5', [point(42)], { yAxis: { min: 0, max: 45 }, dataZoom: [{ endValue: 2 }] }],
  ['a full multiple stays', [point(15)], { yAxis: { max: 15 } }],
  ['losses are seen', [point(12), point(-7, 'b')], { yAxis: { min: -10, max: 15 } }],
  ['many series leave room for one category', Array.from({ length: 11 }, (_, i) => point(1, `s${i}`)), { dataZoom: [{ endValue: 0 }] }],
])('%s', (_, points, options) => expect(getOpts('bar', points)).toMatchObject(options))
