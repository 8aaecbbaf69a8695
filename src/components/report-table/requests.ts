import type { ReportColumn, ReportSort, ReportWhereCondition, SubTotalSetting } from '@/http/groups/report'
import { whereCondition } from '@/utils/report-conditions'

/** What a report's rows are asked with. */
export interface ReportSetup {
  /** In the order in which they are shown. */
  columns: ReportColumn[]
  /** The first columns, by which rows are grouped, outermost first, as the server has them in the setting; none: plain rows. */
  levels: ReportColumn[]
  /** What the server counts in each group. The app never adds up a subtotal: it comes in the cells of the group's row. */
  gatherColumns?: SubTotalSetting['gatherColumns']
  sorts: ReportSort[]
  /** Lists of conditions that all have to hold. */
  where: ReportWhereCondition[][]
}

/** In summary mode the groups stand first. */
export function setupOf(
  columns: ReportColumn[],
  { mergeColumns, gatherColumns }: SubTotalSetting,
): Pick<ReportSetup, 'columns' | 'levels' | 'gatherColumns'> {
  const shown = new Map(columns.map((column) => [column.columnName, column]))
  const levels = (mergeColumns ?? []).filter(({ columnName }) => shown.has(columnName))
  const first = levels.map(({ columnName }) => shown.get(columnName)!)
  return { columns: [...first, ...columns.filter((column) => !first.includes(column))], levels, gatherColumns }
}

/** Groups of a level are sorted by their own column and by what is counted in them. */
export function levelQuery(
  { columns, levels, gatherColumns, sorts }: ReportSetup,
  level: number,
): { gatherItem?: string; orderByItem: string } {
  const merged = levels[level]
  if (!merged && !level) return { orderByItem: JSON.stringify(sorts) }
  const sorted = merged ? columns.filter((column) => column.columnName === merged.columnName || isGathered(column, gatherColumns)) : columns
  const known = sorts.filter(({ orderColumn }) => sorted.some(({ columnName }) => columnName === orderColumn))
  return {
    ...(merged && { gatherItem: JSON.stringify({ gatherColumns, mergeColumns: [merged] }) }),
    orderByItem: JSON.stringify(known),
  }
}

/** In the row of a group such a column tells what is counted in it. */
export const isGathered = ({ columnName }: ReportColumn, gatherColumns: SubTotalSetting['gatherColumns'] = []): boolean =>
  gatherColumns.some(({ gatherColumn }) => gatherColumn.columnName === columnName)

/** The rows of a group: those with its value. */
export function groupCondition(column: ReportColumn, value: string | null | undefined): ReportWhereCondition {
  const hasValue = value !== null && value !== undefined && value !== ''
  return hasValue
    ? whereCondition(column, 'EQUALS', value, { label: '' })
    : whereCondition({ ...column, columnType: 'NORMAL' }, 'IS', 'NULL', { label: '' })
}

/** The rows with one of these values. */
export const anyOf = (column: ReportColumn, values: (string | null)[]): ReportWhereCondition[] =>
  values.map((value, i) => ({ ...groupCondition(column, value), conditionConnOperator: i < values.length - 1 ? 'OR' : 'AND' }))

const hasChoice = (part: ReportWhereCondition[]) => part.slice(0, -1).some(({ conditionConnOperator }) => conditionConnOperator === 'OR')

/** A list that is joined from left to right has room for one "or" only: in its first part. */
export const canJoin = (parts: ReportWhereCondition[][]): boolean => parts.filter(hasChoice).length < 2

/**
 * One list of all conditions. The server joins them from left to right: an "or" at the end of a part would let the next part
 * be passed by, one inside a part the parts before it.
 */
export function whereQuery(parts: ReportWhereCondition[][]): { whereItem?: string } {
  const filled = parts.filter((part) => part.length).toSorted((a, b) => Number(hasChoice(b)) - Number(hasChoice(a)))
  const whereConditions = filled.flatMap((part, i) =>
    i === filled.length - 1 ? part : [...part.slice(0, -1), { ...part.at(-1)!, conditionConnOperator: 'AND' as const }],
  )
  return whereConditions.length ? { whereItem: JSON.stringify({ whereConditions }) } : {}
}
