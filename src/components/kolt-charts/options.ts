/*
 * Turns a flat list of points into ECharts options for one kind of chart. `getOpts` derives the
 * categories, groups and upper limit once, then hands them to the builder for a ring, a radar or a
 * chart with axes. The latter two line up each group's values with the shared categories through
 * `valuesOf`, while a ring takes the points as they are and ignores groups.
 */
import type { EChartsCoreOption } from 'echarts/core'
import type { ChartKind, ChartPoint } from './points'

const colours = ['#5C8FF9', '#5AD8A6', '#F6BD15', '#E96452', '#6CC9EC', '#945FB9', '#FF9844', '#1D9493', '#FF9AC3']
const grey = '#666666'
const light = '#CCCCCC'

/** Outwards to the next multiple of 5. */
const round = (value: number): number => Math.sign(value) * Math.ceil(Math.abs(value) / 5) * 5

/** How many categories are seen at once; the others come by swiping. */
export const setXItemCount = (kind: ChartKind, series: number): number => (kind !== 'bar' ? 4 : series > 10 ? 1 : 3)

/**
 * Keeps the order of first appearance. Series get their colours in this order, and `legendOf`
 * numbers the groups the same way, so sorting here would give the legend wrong colours.
 */
const unique = (texts: string[]): string[] => [...new Set(texts)]

/**
 * One value per category, in the order of `categories`. Points with the same group and text are
 * added up: 2 and 3 become 5. A category without a point gives null rather than 0, so that bars
 * stay absent and lines are joined across it.
 */
function valuesOf(points: ChartPoint[], group: string, categories: string[]): (number | null)[] {
  const values = new Map<string, number>()
  for (const { text, value } of points.filter((point) => point.group === group)) values.set(text, (values.get(text) ?? 0) + value)
  return categories.map((text) => values.get(text) ?? null)
}

const tooltip = {
  confine: true,
  borderWidth: 0,
  backgroundColor: 'rgba(0, 0, 0, 0.7)',
  textStyle: { color: '#ffffff', fontSize: 12 },
  // Names come from records: text, never markup.
  renderMode: 'richText',
}

function pie(points: ChartPoint[]): EChartsCoreOption {
  return {
    tooltip: { ...tooltip, trigger: 'item', formatter: '{b}\n{c}（{d}%）' },
    series: [
      {
        type: 'pie',
        radius: ['50%', '82%'],
        startAngle: 0,
        label: { show: false },
        itemStyle: { borderColor: '#ffffff', borderWidth: 1 },
        emphasis: { scaleSize: 10, itemStyle: { opacity: 0.5 } },
        data: points.map(({ text, value }) => ({ name: text, value })),
      },
    ],
  }
}

/**
 * A missing value becomes 0 here, unlike on axes, so each shape has a corner on every indicator.
 * The limit is at least 10, which keeps the scale usable when all values are 0.
 */
function radar(points: ChartPoint[], categories: string[], groups: string[], max: number): EChartsCoreOption {
  return {
    tooltip,
    radar: {
      shape: 'circle',
      splitNumber: 3,
      radius: '68%',
      axisName: { color: grey, fontSize: 10 },
      splitArea: { show: false },
      splitLine: { lineStyle: { color: light } },
      axisLine: { lineStyle: { color: light } },
      indicator: categories.map((name) => ({ name, max: Math.max(max, 10) })),
    },
    series: [
      {
        type: 'radar',
        areaStyle: { opacity: 0.2 },
        data: groups.map((name) => ({ name, value: valuesOf(points, name, categories).map((value) => value ?? 0) })),
      },
    ],
  }
}

/**
 * The zoom window includes both ends, hence the count minus 1: three categories of bars are 0 to
 * 2. `zoomLock` allows moving the window but not resizing it.
 */
function axes(kind: ChartKind, points: ChartPoint[], categories: string[], groups: string[], max: number): EChartsCoreOption {
  const isBar = kind === 'bar'
  // Never above 0, so the axis includes zero even if all values are positive; a lowest value of -7
  // starts it at -10.
  const least = Math.min(0, ...points.map(({ value }) => value))
  return {
    tooltip: { ...tooltip, trigger: 'axis', axisPointer: { type: isBar ? 'shadow' : 'line', lineStyle: { color: light } } },
    grid: { top: 12, right: 12, bottom: 4, left: 4, containLabel: true },
    xAxis: {
      type: 'category',
      data: categories,
      boundaryGap: isBar,
      axisTick: { show: false },
      axisLine: { lineStyle: { color: light } },
      axisLabel: { color: grey, fontSize: 10, width: 84, overflow: 'truncate', interval: 0 },
    },
    yAxis: {
      type: 'value',
      min: round(least),
      max: max || undefined,
      splitNumber: 5,
      axisLabel: { color: grey, fontSize: 10 },
      splitLine: { lineStyle: { color: isBar ? '#E6E8EB' : light, type: isBar ? 'solid' : [2, 2] } },
    },
    dataZoom: [
      {
        type: 'inside',
        startValue: 0,
        endValue: setXItemCount(kind, groups.length) - 1,
        zoomLock: true,
        preventDefaultMouseMove: false,
      },
    ],
    series: groups.map((name) => ({
      name,
      type: isBar ? 'bar' : 'line',
      data: valuesOf(points, name, categories),
      barMaxWidth: 30,
      showSymbol: categories.length === 1,
      smooth: kind === 'area',
      connectNulls: true,
      lineStyle: { width: 2 },
      areaStyle: kind === 'area' ? { opacity: 0.25 } : undefined,
    })),
  }
}

export function getOpts(kind: ChartKind, points: ChartPoint[], color = colours): EChartsCoreOption {
  const categories = unique(points.map(({ text }) => text))
  const groups = unique(points.map(({ group }) => group))
  // A highest value of 12 gives 15. Without positive values this is 0, which `axes` turns into
  // undefined so that ECharts picks the limit itself.
  const max = round(Math.max(0, ...points.map(({ value }) => value)))
  const chart =
    kind === 'pie' ? pie(points) : kind === 'radar' ? radar(points, categories, groups, max) : axes(kind, points, categories, groups, max)
  return { color, backgroundColor: 'transparent', animationEasing: 'cubicOut', animationDuration: 1000, ...chart }
}
