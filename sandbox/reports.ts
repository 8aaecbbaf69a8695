/*
 * Defines the sample reports and calculates their figures and charts. A report generates its rows
 * anew for an enterprise at each call; `measure` reduces them to one number and `gather` groups
 * them for a chart. Both find their cells by column name, so the names in indicators and
 * perspectives must match `columns`, and the cells of a row must follow the order of `columns`.
 * Reports with dates list the newest rows first, which `gather` relies on.
 */
import type { Unit } from './people'
import { companies, day, moment, pick, spread } from './sample'

type Cell = string | number
interface Column {
  name: string
  type: 'TEXT' | 'NUMBER' | 'DATE'
}

/** A figure over all rows of a report. */
export interface Indicator {
  id: string
  name: string
  unit: string
  /**
   * The name of a column in the same report. With "count" its values don't matter, as all rows are
   * counted.
   */
  column: string
  by: 'sum' | 'average' | 'count'
}

/** Sums of some columns for each value of another: a chart. */
export interface Perspective {
  id: string
  name: string
  kind: 'BAR' | 'LINE' | 'PIE' | 'AREA' | 'RADAR'
  /**
   * The column whose values form the groups; `values` names the number columns that are summed.
   */
  across: string
  values: string[]
}

export interface Report {
  id: string
  name: string
  /** 2 and 3: the two generations of reports, which different pages show. */
  version: 2 | 3
  columns: Column[]
  /**
   * Must return a new array each time, because `gather` reverses it in place.
   */
  rows: (unit: Unit) => Cell[][]
  indicators: Indicator[]
  perspectives: Perspective[]
}

const text = (...names: string[]): Column[] => names.map((name) => ({ name, type: 'TEXT' }))
const number = (...names: string[]): Column[] => names.map((name) => ({ name, type: 'NUMBER' }))

const products = ['精密主轴', '滚珠丝杠', '联轴器', '减速箱体', '法兰端盖', '导轨滑块']
/**
 * Belongs to `products` by position, so both lists need the same length and order: 滚珠丝杠 costs 940.
 */
const prices = [2860, 940, 185, 3420, 96, 410]
/** Enterprises differ, so their figures do. */
const seedOf = (unit: Unit) => Number(unit.id.replace(/\D/g, '')) || 7
/**
 * "03" becomes "3月". The year is lost, so a report by month has to cover less than a year, or
 * equal months would be added together.
 */
const monthOf = (date: string) => `${Number(date.slice(5, 7))}月`

export const reports: Report[] = [
  {
    id: 'report-sales',
    name: '销售订单统计',
    version: 3,
    columns: [{ name: '下单日期', type: 'DATE' }, ...text('月份', '客户', '区域', '产品'), ...number('数量', '金额')],
    rows: (unit) =>
      Array.from({ length: 96 }, (_, i) => {
        // The offsets grow with `i`: 0, -1, -3, -5 and so on to -180 for the last row, about half
        // a year.
        const date = day(-Math.floor(i * 1.9))
        // Only the product depends on the enterprise; dates, customers and counts are the same for
        // all. The index stays in range as long as `spread` gives values from 0 to below 1.
        const product = Math.floor(spread(seedOf(unit) + i) * products.length)
        const count = 4 + Math.floor(spread(i + 31) * 60)
        // Selects the customer and the region together, so a customer stays in one region.
        // `companies` needs at least 12 entries.
        const place = Math.floor(spread(i + 7) * 12)
        return [
          date,
          monthOf(date),
          companies[place]!,
          pick(['华东', '华南', '华北', '华中'], place),
          products[product]!,
          count,
          count * prices[product]!,
        ]
      }),
    indicators: [
      { id: 'sales-amount', name: '销售总额', unit: '元', column: '金额', by: 'sum' },
      { id: 'sales-orders', name: '订单数', unit: '单', column: '金额', by: 'count' },
      { id: 'sales-pieces', name: '售出件数', unit: '件', column: '数量', by: 'sum' },
    ],
    perspectives: [
      { id: 'sales-by-month', name: '各月销售额', kind: 'LINE', across: '月份', values: ['金额'] },
      { id: 'sales-by-region', name: '各区域销售额', kind: 'PIE', across: '区域', values: ['金额'] },
      { id: 'sales-by-product', name: '各产品销量', kind: 'BAR', across: '产品', values: ['数量'] },
    ],
  },
  {
    id: 'report-production',
    name: '生产完工统计',
    version: 3,
    columns: [{ name: '日期', type: 'DATE' }, ...text('车间', '产品'), ...number('计划数', '完工数', '不良数')],
    rows: (unit) =>
      Array.from({ length: 60 }, (_, i) => {
        const planned = 80 + Math.floor(spread(seedOf(unit) + i * 3) * 120)
        // Between 86 and 102 percent of the plan, so a row can slightly exceed it.
        const done = Math.round(planned * (0.86 + spread(i + 5) * 0.16))
        // Three rows share a date: `i` from 0 to 2 has the offset 0, from 3 to 5 the offset -1.
        // The 60 rows cover 20 days. At most about 3 percent of the finished pieces are bad.
        return [
          day(-Math.floor(i / 3)),
          pick(['机加工车间', '装配车间', '热处理车间'], i),
          pick(products, i * 5),
          planned,
          done,
          Math.round(done * spread(i) * 0.03),
        ]
      }),
    indicators: [
      { id: 'production-done', name: '完工数', unit: '件', column: '完工数', by: 'sum' },
      { id: 'production-planned', name: '计划数', unit: '件', column: '计划数', by: 'sum' },
      { id: 'production-bad', name: '不良数', unit: '件', column: '不良数', by: 'sum' },
    ],
    perspectives: [
      { id: 'production-by-shop', name: '各车间产量', kind: 'BAR', across: '车间', values: ['计划数', '完工数'] },
      { id: 'production-by-product', name: '产品结构', kind: 'RADAR', across: '产品', values: ['完工数'] },
    ],
  },
  {
    id: 'report-stock',
    name: '库存结存',
    version: 2,
    columns: [...text('仓库', '物料', '规格'), ...number('数量', '金额')],
    rows: (unit) =>
      Array.from({ length: 24 }, (_, i) => {
        const count = 20 + Math.floor(spread(seedOf(unit) + i * 7) * 400)
        // The product and its price are picked with the same `i`, which keeps them together.
        return [pick(['原料库', '半成品库', '成品库'], i), pick(products, i), `C${100 + i * 5}`, count, count * pick(prices, i)]
      }),
    indicators: [
      { id: 'stock-amount', name: '库存金额', unit: '元', column: '金额', by: 'sum' },
      { id: 'stock-kinds', name: '物料种类', unit: '种', column: '数量', by: 'count' },
    ],
    perspectives: [{ id: 'stock-by-house', name: '各仓库库存金额', kind: 'BAR', across: '仓库', values: ['金额'] }],
  },
  {
    id: 'report-costs',
    name: '费用明细',
    version: 3,
    columns: [{ name: '日期', type: 'DATE' }, ...text('月份', '部门', '科目'), ...number('金额')],
    rows: (unit) =>
      Array.from({ length: 72 }, (_, i) => {
        // Steps of two and a half days; the first ten characters are the date without the time.
        const date = moment(-i * 2.5).slice(0, 10)
        return [
          date,
          monthOf(date),
          pick(['销售部', '生产部', '采购部', '人力行政部'], i * 3),
          pick(['差旅费', '办公费', '运输费', '维修费', '招待费'], i),
          Math.round(300 + spread(seedOf(unit) + i * 11) * 8200),
        ]
      }),
    indicators: [
      { id: 'costs-amount', name: '费用合计', unit: '元', column: '金额', by: 'sum' },
      { id: 'costs-average', name: '平均每笔', unit: '元', column: '金额', by: 'average' },
    ],
    perspectives: [
      { id: 'costs-by-kind', name: '费用构成', kind: 'PIE', across: '科目', values: ['金额'] },
      { id: 'costs-by-month', name: '各月费用', kind: 'AREA', across: '月份', values: ['金额'] },
    ],
  },
]

export const findReport = (match: (report: Report) => boolean) => reports.find(match)

/** The figure of an indicator. */
export function measure(report: Report, { column, by }: Indicator, unit: Unit): number {
  // A name that isn't in `columns` gives -1, and the values then become NaN.
  const at = report.columns.findIndex(({ name }) => name === column)
  const values = report.rows(unit).map((row) => Number(row[at]))
  if (by === 'count') return values.length
  const sum = values.reduce((total, value) => total + value, 0)
  // Only the average is rounded, to two decimals: 1000 over 3 rows gives 333.33. It needs at least
  // one row.
  return by === 'sum' ? sum : Math.round((sum / values.length) * 100) / 100
}

/** The rows of a perspective: one for each value of `across`, oldest first. */
export function gather(report: Report, { across, values }: Perspective, unit: Unit): Record<string, Cell>[] {
  const at = (column: string) => report.columns.findIndex(({ name }) => name === column)
  const groups = new Map<Cell, Record<string, Cell>>()
  // Reversed to start with the oldest row. A `Map` keeps the order in which keys were first added,
  // so the months come out in the order of time.
  for (const row of report.rows(unit).reverse()) {
    const key = row[at(across)]!
    const group = groups.get(key) ?? { [across]: key }
    // The first row of a group starts from 0. Two rows of "3月" with 100 and 250 in 金额 end as one
    // entry with 350.
    for (const value of values) group[value] = Number(group[value] ?? 0) + Number(row[at(value)])
    groups.set(key, group)
  }
  return [...groups.values()]
}
