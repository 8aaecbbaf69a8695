import type { ReportRequest } from '@/components/report-table/rows'
import type { ReportPage, ReportWhereCondition } from '@/http/groups/report'

const texts = ['客户', '地区', '产品', '业务员', '订单号', '下单日期', '状态']
const numbers = ['数量', '单价', '金额', '运费', '毛利']
export const columns = [
  ...texts.map((columnName) => ({ columnName, columnType: 'TEXT' })),
  ...numbers.map((columnName) => ({ columnName, columnType: 'NUMBER' })),
]
export const formats = Object.fromEntries(
  numbers.map((columnName) => [columnName, { columnName, columnType: 'NUMBER', format: '1,000.00', amountSymbol: '' }]),
)
export const subTotals = {
  mergeColumns: [columns[0]!],
  gatherColumns: numbers.map((columnName) => ({ gatherColumn: { columnName, columnType: 'NUMBER' }, aggregateFuncType: 'SUM' })),
}

const groups = 60
const regions = ['华东', '华南', '华北', '华中', '西南', '东北']
const rowAt = (i: number) => [
  `${['东海', '启航', '恒远', '嘉禾', '远望', '明德'][i % 6]}精密制造 ${(i % groups) + 1}`,
  regions[i % 6]!,
  ['精密主轴', '滚珠丝杠', '联轴器', '减速箱体', '法兰端盖'][i % 5]!,
  ['李敏', '王强', '赵新', '周倩'][i % 4]!,
  `XS2026-${String(10_000 + i)}`,
  `2026-${String((i % 12) + 1).padStart(2, '0')}-${String((i % 28) + 1).padStart(2, '0')}`,
  i % 9 ? '已完成' : '待发货',
  String((i % 90) + 1),
  ((i % 700) + 0.5).toFixed(2),
  (((i % 90) + 1) * ((i % 700) + 0.5)).toFixed(2),
  ((i % 40) / 4).toFixed(2),
  ((i % 3100) - 300.25).toFixed(2),
]

/** A sample server with `count` rows. `allOnFirstPage`: the first page has all rows, whatever `pageSize` is. */
export function sampleReport(count: number, allOnFirstPage = false) {
  const rows = Array.from({ length: count }, (_, i) =>
    rowAt(i).map((columnValue, index) => ({ columnName: columns[index]!.columnName, columnValue, columnOriginalValue: columnValue })),
  )
  const byGroup = new Map<string, typeof rows>()
  for (const row of rows) {
    const name = row[0]!.columnValue
    byGroup.set(name, [...(byGroup.get(name) ?? []), row])
  }
  return ({ pageNum, pageSize, gatherItem, whereItem = '{"whereConditions":[]}' }: ReportRequest): ReportPage => {
    const { whereConditions } = JSON.parse(whereItem) as { whereConditions: ReportWhereCondition[] }
    const group = whereConditions[0]?.postColumn.columnValue
    const all = gatherItem
      ? [...byGroup.values()].map(([first]) => [first![0]!, ...first!.slice(7)])
      : group
        ? byGroup.get(String(group))!
        : rows
    return { aaData: allOnFirstPage ? (pageNum > 1 ? [] : all) : all.slice((pageNum - 1) * pageSize, pageNum * pageSize) }
  }
}
