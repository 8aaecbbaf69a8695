import type { ReportColumn, ReportSort, ReportWhereCondition, SubTotalSetting } from '@/http/groups/report'
import { whereCondition } from '@/utils/report-conditions'

/** Settings for the request of a report's rows. */
export interface ReportSetup {
  /** In display order. */
  columns: ReportColumn[]
  /**
   * Columns by which rows are grouped, outermost first, as in the server's setting. They are also the first of `columns`. Empty for plain
   * rows.
   */
  levels: ReportColumn[]
  /** What the server aggregates in each group. The app never computes subtotals: they are in the group's row. */
  gatherColumns?: SubTotalSetting['gatherColumns']
  sorts: ReportSort[]
  /** Lists of conditions, joined by AND. */
  where: ReportWhereCondition[][]
}

/** The columns of the groups come first. */
export function setupOf(
  columns: ReportColumn[],
  { mergeColumns, gatherColumns }: SubTotalSetting,
): Pick<ReportSetup, 'columns' | 'levels' | 'gatherColumns'> {
  const shown = new Map(columns.map((column) => [column.columnName, column]))
  const levels = (mergeColumns ?? []).filter(({ columnName }) => shown.has(columnName))
  const first = levels.map(({ columnName }) => shown.get(columnName)!)
  return { columns: [...first, ...columns.filter((column) => !first.includes(column))], levels, gatherColumns }
}

/** Groups can only be sorted by their own column and by aggregated columns. */
export function levelQuery(
  { columns, levels, gatherColumns, sorts }: ReportSetup,
  level: number,
): { gatherItem?: string; orderByItem: string } {
  const groupColumn = levels[level]
  if (!groupColumn && !level) return { orderByItem: JSON.stringify(sorts) }
  const sorted = groupColumn
    ? columns.filter((column) => column.columnName === groupColumn.columnName || isGathered(column, gatherColumns))
    : columns
  const levelSorts = sorts.filter(({ orderColumn }) => sorted.some(({ columnName }) => columnName === orderColumn))
  return {
    ...(groupColumn && { gatherItem: JSON.stringify({ gatherColumns, mergeColumns: [groupColumn] }) }),
    orderByItem: JSON.stringify(levelSorts),
  }
}

/** The rows of groups show an aggregated value in this column. */
export const isGathered = ({ columnName }: ReportColumn, gatherColumns: SubTotalSetting['gatherColumns'] = []): boolean =>
  gatherColumns.some(({ gatherColumn }) => gatherColumn.columnName === columnName)

/** Condition for the rows of a group. */
export function groupCondition(column: ReportColumn, value: string | null | undefined): ReportWhereCondition {
  const hasValue = value !== null && value !== undefined && value !== ''
  return hasValue
    ? whereCondition(column, 'EQUALS', value, { label: '' })
    : whereCondition({ ...column, columnType: 'NORMAL' }, 'IS', 'NULL', { label: '' })
}

/** Conditions for rows with one of these values. */
export const anyOf = (column: ReportColumn, values: (string | null)[]): ReportWhereCondition[] =>
  values.map((value, i) => ({ ...groupCondition(column, value), conditionConnOperator: i < values.length - 1 ? 'OR' : 'AND' }))

const hasChoice = (part: ReportWhereCondition[]) => part.slice(0, -1).some(({ conditionConnOperator }) => conditionConnOperator === 'OR')

/** Only one part of a list can contain an OR. */
export const canJoin = (parts: ReportWhereCondition[][]): boolean => parts.filter(hasChoice).length < 2

const withLastOperator = (conditionConnOperator: 'AND' | 'OR', part: ReportWhereCondition[]): ReportWhereCondition[] =>
  part.with(-1, { ...part.at(-1)!, conditionConnOperator })

/**
 * All conditions in one list. Some servers evaluate it from left to right, others AND before OR. Both get the same result, because the
 * other parts are repeated for each alternative of the part with an OR.
 */
export function whereQuery(parts: ReportWhereCondition[][]): { whereItem?: string } {
  const filled = parts.filter((part) => part.length).toSorted((a, b) => Number(hasChoice(b)) - Number(hasChoice(a)))
  const [first = [], ...others] = filled
  const added = others.flatMap((part) => withLastOperator('AND', part))
  const whereConditions = first.flatMap((condition, i) => {
    const operator = i < first.length - 1 ? condition.conditionConnOperator : 'AND'
    const isEnd = operator === 'OR' || i === first.length - 1
    return added.length && isEnd ? [...withLastOperator('AND', [condition]), ...withLastOperator(operator, added)] : condition
  })
  return whereConditions.length ? { whereItem: JSON.stringify({ whereConditions }) } : {}
}
