/*
 * Defines what a report consists of and holds the sample reports themselves. A report carries its
 * columns together with a function that generates its rows for a unit; indicators, charts, levels
 * and drill-downs refer to those columns by name, so renaming a column means changing these
 * references too. Rows are computed from their index and a seed taken from the unit's id, and
 * dates count back from today. Fields that belong together, such as a product and its price, are
 * derived from the same index to stay consistent.
 */
import type { ConditionalFormatRule, ReportSort } from '../../src/http/groups/report'
import { customers, visits } from '../apps/customers'
import type { Role, Unit } from '../records'
import { companies, day, timestamp, pick, seededRandom } from '../sample'
import type { Column, Value } from './query'

/** A single value, calculated from all rows of a report. */
export interface Indicator {
  id: string
  name: string
  /**
   * Has to be a heading of the report. COUNT counts its non-empty cells, so the choice of column
   * matters where cells can be null.
   */
  column: string
  aggregation: 'SUM' | 'AVG' | 'COUNT'
  /**
   * `calculateIndicator` ignores this and returns the unscaled value.
   */
  showUnit?: 'TEN_THOUSAND' | 'A_HUNDRED_MILLION'
}

/** A chart: the sums of some columns for each value of another. */
export interface Perspective {
  id: string
  name: string
  kind: 'BAR' | 'LINE' | 'PIE' | 'AREA' | 'RADAR'
  /**
   * Both this and `values` hold headings of the report; the values are summed, so they have to be
   * NUMBER columns.
   */
  groupBy: string
  values: string[]
}

export type Tab = 'REPORT' | 'PERSPECTIVE' | 'EXPONENT'

export interface Report {
  id: string
  name: string
  icon: string
  /** 2 and 3: the two generations of reports, which different pages show. */
  version: 2 | 3
  /** The roles that see its menu; all if missing. */
  roles?: Role[]
  /** The role that a tab needs. */
  tabRoles?: Partial<Record<Tab, Role>>
  /**
   * The cells that `rows` returns are matched to these by position, so a column added or moved
   * here needs the same change there.
   */
  columns: Column[]
  /**
   * Builds the rows anew on each call; `tableOf` keeps the result for the day.
   */
  rows: (unit: Unit) => Value[][]
  /** The columns by which it is grouped, outermost first. */
  levels?: string[]
  /**
   * Number patterns by column heading.
   */
  formats?: Record<string, string>
  sorts?: ReportSort[]
  highlights?: ConditionalFormatRule[]
  /** Drill-downs from a column to the rows of another report with the same value, or to the records of a form. */
  drillDowns?: ({ column: string } & ({ report: string } | { bizId: string; functionId: string }))[]
  indicators: Indicator[]
  perspectives: Perspective[]
}

const text = (...names: string[]): Column[] => names.map((name) => ({ name, type: 'TEXT' }))
const number = (...names: string[]): Column[] => names.map((name) => ({ name, type: 'NUMBER' }))
const date = (name: string): Column => ({ name, type: 'DATE' })
const staff = (name: string): Column => ({ name, type: 'STAFF' })

const products = ['精密主轴', '滚珠丝杠', '联轴器', '减速箱体', '法兰端盖', '导轨滑块']
/**
 * Parallel to `products`: the price at an index belongs to the product at that index, so both
 * lists must change together.
 */
const prices = [2860, 940.5, 185.8, 3420, 96.4, 410]
const sellers = ['郑志远', '冯雅琴', '蒋文博', '韩立军', '李敏']
const regions = ['华东', '华南', '华北', '华中']
/**
 * The sample companies come first, followed by 35 made-up ones, seven for each of five cities.
 */
const buyers = [
  ...companies,
  ...['杭州', '南京', '青岛', '武汉', '厦门'].flatMap((city) =>
    ['联创机械', '鼎盛电气', '博远物资', '新辉液压', '卓越传动', '天工数控', '安泰重工'].map((name) => `${city}${name}有限公司`),
  ),
]
/**
 * The rows store the keys; the texts reach the user as column labels. Filters on the state
 * therefore compare 'sent', not '运输中'.
 */
const states = { placed: '待发货', sent: '运输中', signed: '已签收', returned: '已退回' }

/**
 * Looked up while the module loads, as `reports` needs its id below: the function of the visits
 * app that drills to customers has to exist by then.
 */
const toCustomer = Object.values(visits.functions).find(({ drill }) => drill?.to === customers)!

/** Each enterprise has different values. */
const seedOf = (unit: Unit) => Number(unit.id.replace(/\D/g, '')) || 7
/**
 * Expects the month at characters 5 and 6: '09' there gives '9月'. The year is dropped, so a report
 * grouped by month has to span less than a year, or the same month of two years would fall
 * together.
 */
const monthOf = (date: string) => `${Number(date.slice(5, 7))}月`
/**
 * Rounds to cents, so that products of decimal prices don't carry binary noise into the cells.
 */
const roundMoney = (value: number) => Math.round(value * 100) / 100
/**
 * Returns the `rows` function of a report: `row` is called with 0 to count - 1 and the unit's
 * seed. Index 0 is the first row, and in dated reports among the latest.
 */
const rowsOf = (count: number, row: (i: number, seed: number) => Value[]) => (unit: Unit) =>
  Array.from({ length: count }, (_, i) => row(i, seedOf(unit)))

export const reports: Report[] = [
  {
    id: 'report-sales',
    name: '销售订单统计',
    icon: 'chart-line-up',
    version: 3,
    roles: ['主管'],
    columns: [
      date('下单日期'),
      ...text('月份', '客户', '区域', '产品'),
      staff('业务员'),
      { name: '状态', type: 'PULL_DOWN', labels: states },
      ...number('数量', '金额'),
    ],
    rows: rowsOf(130, (i, seed) => {
      // Rows 0 to 4 lie 0, 1, 2, 4 and 5 days back, and the last, row 129, lies 180 days back.
      // That covers about half a year, so no month occurs twice.
      const orderDate = day(-Math.floor(i * 1.4))
      // The only draw that depends on the unit: units differ in their products and thus in their
      // amounts, while quantities and customers stay the same.
      const product = Math.floor(seededRandom(seed + i) * products.length)
      const count = 4 + Math.floor(seededRandom(i + 31) * 60)
      // Customer, region and salesperson are all chosen by this one number, so a customer keeps
      // the same region and salesperson in all its orders.
      const place = Math.floor(seededRandom(i + 7) * 12)
      // The state follows the age of an order: the 9 newest are still to be sent, the next 11 are
      // on their way, and of the older ones rows 23, 46, 69, 92 and 115 were returned.
      return [
        orderDate,
        monthOf(orderDate),
        companies[place]!,
        // One customer has no region.
        place === 11 ? null : pick(regions, place),
        products[product]!,
        pick(sellers, place),
        i < 9 ? 'placed' : i < 20 ? 'sent' : i % 23 ? 'signed' : 'returned',
        count,
        roundMoney(count * prices[product]!),
      ]
    }),
    levels: ['区域', '客户'],
    formats: { 数量: '1,000', 金额: '1,000.00' },
    highlights: [
      {
        conditionPatternName: '大额订单',
        conditionPatternColumn: { columnName: '金额', columnType: 'NUMBER' },
        conditionPatternCompare: 'GATHER_THAN',
        conditionPatternValue: 100_000,
        showColor: '#ffe2b8',
      },
    ],
    drillDowns: [
      { column: '客户', bizId: visits.biz, functionId: toCustomer.id },
      { column: '产品', report: 'report-deliveries' },
    ],
    indicators: [
      { id: 'sales-amount', name: '销售总额', column: '金额', aggregation: 'SUM', showUnit: 'TEN_THOUSAND' },
      { id: 'sales-orders', name: '订单数', column: '金额', aggregation: 'COUNT' },
      { id: 'sales-pieces', name: '售出件数', column: '数量', aggregation: 'SUM' },
    ],
    perspectives: [
      { id: 'sales-by-month', name: '各月销售额', kind: 'LINE', groupBy: '月份', values: ['金额'] },
      { id: 'sales-by-region', name: '各区域销售额', kind: 'PIE', groupBy: '区域', values: ['金额'] },
      { id: 'sales-by-product', name: '各产品销量', kind: 'BAR', groupBy: '产品', values: ['数量'] },
    ],
  },
  {
    id: 'report-production',
    name: '生产完工统计',
    icon: 'factory',
    version: 3,
    roles: ['主管'],
    columns: [date('日期'), { name: '车间', type: 'DEP' }, ...text('产品'), ...number('计划数', '完工数', '不良数', '用料（千克）')],
    rows: rowsOf(60, (i, seed) => {
      // From 80 to 199 pieces. The unit's seed enters only here and reaches the finished,
      // defective and weight figures through this count.
      const plannedCount = 80 + Math.floor(seededRandom(seed + i * 3) * 120)
      // Between 86% and 102% of the plan, so a shop can exceed it: 100 planned pieces give 86 to
      // 102 finished ones.
      const finishedCount = Math.round(plannedCount * (0.86 + seededRandom(i + 5) * 0.16))
      const shop = pick(['机加工车间', '装配车间', '生产部'], i)
      // Taken from the finished pieces, at most about 3% of them, so it can't exceed them.
      const defectiveCount = Math.round(finishedCount * seededRandom(i) * 0.03)
      // Assembled products aren't weighed.
      const weight = shop === '装配车间' ? null : Math.round(finishedCount * (1200 + seededRandom(i + 3) * 300)) / 1000
      // Three rows share a day, one for each shop, so the 60 rows cover 20 days.
      return [day(-Math.floor(i / 3)), shop, pick(products, i * 5), plannedCount, finishedCount, defectiveCount, weight]
    }),
    indicators: [
      { id: 'production-done', name: '完工数', column: '完工数', aggregation: 'SUM' },
      { id: 'production-planned', name: '计划数', column: '计划数', aggregation: 'SUM' },
      { id: 'production-bad', name: '不良数', column: '不良数', aggregation: 'SUM' },
    ],
    perspectives: [
      { id: 'production-by-shop', name: '各车间产量', kind: 'BAR', groupBy: '车间', values: ['完工数', '计划数'] },
      { id: 'production-by-product', name: '产品结构', kind: 'RADAR', groupBy: '产品', values: ['完工数'] },
    ],
  },
  {
    id: 'report-stock',
    name: '库存结存',
    icon: 'warehouse',
    version: 2,
    columns: [...text('仓库', '物料', '规格'), ...number('数量', '金额')],
    rows: rowsOf(124, (i, seed) => {
      const count = 20 + Math.floor(seededRandom(seed + i * 7) * 400)
      // Product and price are picked with the same index, which gives each product its own price.
      // The specification grows by 5 per row, from C100 to C715, and so tells apart rows of the
      // same product.
      return [pick(['原料库', '半成品库', '成品库'], i), pick(products, i), `C${100 + i * 5}`, count, roundMoney(count * pick(prices, i))]
    }),
    indicators: [
      { id: 'stock-amount', name: '库存金额', column: '金额', aggregation: 'SUM' },
      { id: 'stock-kinds', name: '物料种类', column: '数量', aggregation: 'COUNT' },
    ],
    perspectives: [
      { id: 'stock-by-house', name: '各仓库库存金额', kind: 'BAR', groupBy: '仓库', values: ['金额'] },
      { id: 'stock-by-product', name: '物料构成', kind: 'PIE', groupBy: '物料', values: ['数量'] },
    ],
  },
  {
    id: 'report-costs',
    name: '费用明细',
    icon: 'receipt',
    version: 3,
    roles: ['主管'],
    columns: [date('日期'), ...text('月份', '部门', '科目'), ...number('金额')],
    rows: rowsOf(72, (i, seed) => {
      // Steps of two and a half days; the slice keeps the date and drops the time. The last row,
      // 71, lies 177.5 days back.
      const expenseDate = timestamp(-i * 2.5).slice(0, 10)
      const department = pick(['销售部', '生产部', '采购部', '人力行政部'], i * 3)
      const kind = pick(['差旅费', '办公费', '运输费', '维修费', '招待费'], i)
      // Whole amounts between 300 and 8500; only they depend on the unit.
      return [expenseDate, monthOf(expenseDate), department, kind, Math.round(300 + seededRandom(seed + i * 11) * 8200)]
    }),
    levels: ['部门'],
    indicators: [
      { id: 'costs-amount', name: '费用合计', column: '金额', aggregation: 'SUM' },
      { id: 'costs-average', name: '平均每笔', column: '金额', aggregation: 'AVG' },
    ],
    perspectives: [
      { id: 'costs-by-kind', name: '费用构成', kind: 'PIE', groupBy: '科目', values: ['金额'] },
      { id: 'costs-by-month', name: '各月费用', kind: 'AREA', groupBy: '月份', values: ['金额'] },
    ],
  },
  {
    id: 'report-deliveries',
    name: '发货明细',
    icon: 'truck',
    version: 3,
    tabRoles: { PERSPECTIVE: '主管', EXPONENT: '主管' },
    columns: [
      ...text('发货单号'),
      date('发货日期'),
      ...text('客户', '区域', '产品'),
      staff('业务员'),
      { name: '状态', type: 'PULL_DOWN', labels: states },
      ...number('数量', '单价', '金额', '运费'),
      { name: '签收时间', type: 'DATETIME' },
    ],
    rows: rowsOf(12_000, (i, seed) => {
      // Moves on by seven buyers per row, plus 0 to 4 at random, and wraps around at the end of
      // the list.
      const place = (i * 7 + Math.floor(seededRandom(i) * 5)) % buyers.length
      const product = Math.floor(seededRandom(seed + i * 3) * products.length)
      const count = 1 + Math.floor(seededRandom(i + 17) * 90)
      // 33 deliveries a day, so the 12,000 rows reach back 363 days.
      const ago = Math.floor(i / 33)
      // Rows 0 to 59 wait and rows 60 to 259 are on their way. After that each multiple of 61 was
      // returned, the first being row 305.
      const state = i < 60 ? 'placed' : i < 260 ? 'sent' : i % 61 ? 'signed' : 'returned'
      const price = prices[product]!
      // Signing comes two days after dispatch. The first row that can be signed, 260, was sent 7
      // days ago, so its signing lies 5 days back and never in the future. Freight is a base of 18
      // plus 1.35 per piece: 10 pieces cost 31.5.
      return [
        `FH${String(2_600_000 + i)}`,
        day(-ago),
        buyers[place]!,
        pick(regions, place),
        products[product]!,
        pick(sellers, place),
        state,
        count,
        price,
        roundMoney(count * price),
        roundMoney(18 + count * 1.35),
        state === 'signed' ? timestamp(2 - ago, pick(['09:20', '11:05', '14:40', '16:15'], i)) : null,
      ]
    }),
    levels: ['客户', '产品'],
    formats: { 数量: '1,000', 单价: '1,000.00', 金额: '1,000.00', 运费: '1,000.00' },
    indicators: [
      { id: 'deliveries-amount', name: '发货总额', column: '金额', aggregation: 'SUM', showUnit: 'A_HUNDRED_MILLION' },
      { id: 'deliveries-freight', name: '平均运费', column: '运费', aggregation: 'AVG' },
    ],
    perspectives: [
      { id: 'deliveries-by-region', name: '各区域发货额', kind: 'BAR', groupBy: '区域', values: ['金额'] },
      { id: 'deliveries-by-product', name: '各产品发货量', kind: 'PIE', groupBy: '产品', values: ['数量'] },
    ],
  },
  {
    id: 'report-receivables',
    name: '应收账款',
    icon: 'hand-coins',
    version: 3,
    tabRoles: { REPORT: '主管', PERSPECTIVE: '主管', EXPONENT: '主管' },
    columns: [...text('客户', '月份'), staff('负责人'), date('到期日'), ...number('应收金额', '已收金额', '未收金额')],
    rows: rowsOf(180, (i, seed) => {
      // One pass through the buyers shares a due month, and the next pass lies 30 days earlier; `i
      // % 9` spreads the days. Rows 0 to 8 are due in 45 down to 37 days.
      const dueDate = day(45 - Math.floor(i / buyers.length) * 30 - (i % 9))
      const invoiceAmount = roundMoney(2000 + seededRandom(seed + i * 5) * 180_000)
      // Rows 0, 3, 6 and so on have no payment yet; the others have paid a share of the invoice.
      const paidAmount = i % 3 ? roundMoney(invoiceAmount * pick([1, 0.5, 0.3], i)) : 0
      // The open amount is derived from the other two and rounded again, because subtracting
      // decimals can leave noise behind the cents.
      return [
        pick(buyers, i),
        monthOf(dueDate),
        pick(sellers, i),
        dueDate,
        invoiceAmount,
        paidAmount,
        roundMoney(invoiceAmount - paidAmount),
      ]
    }),
    levels: ['客户'],
    formats: { 应收金额: '1,000.00', 已收金额: '1,000.00', 未收金额: '1,000.00' },
    sorts: [{ orderColumn: '未收金额', orderType: 'DESC' }],
    highlights: [
      {
        conditionPatternName: '尚未收齐',
        conditionPatternColumn: { columnName: '未收金额', columnType: 'NUMBER' },
        conditionPatternCompare: 'GATHER_THAN',
        conditionPatternValue: 100_000,
        showColor: '#ffd0c7',
      },
    ],
    indicators: [{ id: 'receivables-open', name: '未收合计', column: '未收金额', aggregation: 'SUM', showUnit: 'TEN_THOUSAND' }],
    perspectives: [{ id: 'receivables-by-month', name: '各月应收', kind: 'BAR', groupBy: '月份', values: ['应收金额', '已收金额'] }],
  },
]
