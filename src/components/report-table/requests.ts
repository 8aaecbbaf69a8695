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

/** One list has room for one part with an "or". */
export const canJoin = (parts: ReportWhereCondition[][]): boolean => parts.filter(hasChoice).length < 2

const endingWith = (conditionConnOperator: 'AND' | 'OR', part: ReportWhereCondition[]): ReportWhereCondition[] =>
  part.with(-1, { ...part.at(-1)!, conditionConnOperator })

/**
 * One list of all conditions. Some servers join them from left to right, others "and" before "or": what has to hold beside a
 * part with an "or" is repeated before each of these, which both read alike.
 */
export function whereQuery(parts: ReportWhereCondition[][]): { whereItem?: string } {
  const filled = parts.filter((part) => part.length).toSorted((a, b) => Number(hasChoice(b)) - Number(hasChoice(a)))
  const [first = [], ...others] = filled
  const added = others.flatMap((part) => endingWith('AND', part))
  const whereConditions = first.flatMap((condition, i) => {
    const joint = i < first.length - 1 ? condition.conditionConnOperator : 'AND'
    const isEnd = joint === 'OR' || i === first.length - 1
    return added.length && isEnd ? [...endingWith('AND', [condition]), ...endingWith(joint, added)] : condition
  })
  return whereConditions.length ? { whereItem: JSON.stringify({ whereConditions }) } : {}
}
