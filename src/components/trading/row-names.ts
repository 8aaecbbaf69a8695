import type { TradingOrder } from '@/http/groups/trading'
import type { TTableColumn } from './t-table/columns'

/** If a process occurs several times, the name includes its quantity, as in "淬火（100件）", and if that is equal too, its position. */
function namesOf<Row extends { technologyName: string }>(rows: readonly Row[], countOf: (row: Row) => number): string[] {
  return rows.map((row, i) => {
    const alike = rows.filter(({ technologyName }) => technologyName === row.technologyName)
    if (alike.length < 2) return row.technologyName
    const count = countOf(row)
    const isAlone = alike.filter((other) => countOf(other) === count).length < 2
    return `${row.technologyName}（${count}件${isAlone ? '' : `，第${i + 1}项`}）`
  })
}

/** Sets the `shownName` of the processes in all tables of an order. */
export function nameRows(order: TradingOrder): TradingOrder {
  const { technologyList = [], processInfoVOList, feedBackVo } = order
  const names = namesOf(technologyList, (row) => Number(row.semiFinishedProductsQuantity))
  technologyList.forEach((row, i) => (row.shownName = names[i]))
  for (const row of (processInfoVOList ?? []).flatMap(({ deliveryDetail }) => deliveryDetail ?? []))
    row.shownName = technologyList.find(({ technologyId }) => technologyId === row.technologyId)?.shownName ?? row.technologyName
  const reported = feedBackVo?.technologyList ?? []
  const reportedNames = namesOf(reported, (row) => Number(row.processedQuantity ?? 0) + Number(row.unProcessQuantity ?? 0))
  reported.forEach((row, i) => (row.shownName = reportedNames[i]))
  return order
}

/** Column for the names from `nameRows`. Lines break at punctuation if possible. */
export const nameColumn = {
  field: 'shownName',
  customStyle: { wordBreak: 'keep-all', overflowWrap: 'anywhere' },
} satisfies Partial<TTableColumn>

export const deliveredColumns: TTableColumn[] = [
  { title: '工艺', ...nameColumn, width: '200rpx', align: 'left' },
  { title: '本次交货数量', field: 'deliveryQuantity', width: '300rpx', align: 'right' },
]
