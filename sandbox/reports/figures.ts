/*
 * Turns a report's generated rows into its single indicator values and its chart data. Rows are
 * generated once per report, unit and day and then shared through a cache, while grouping and
 * summing are left to `groupRows` and `aggregate`. Cached tables are handed out by reference, so
 * code that reorders or filters rows has to work on a copy.
 */
import type { PerspectiveRecord } from '../../src/http/groups/portal'
import type { SubTotalSetting } from '../../src/http/groups/report'
import type { Membership, Unit } from '../records'
import { day } from '../sample'
import { aggregate, groupRows, displayedText, type Column, type Table } from './query'
import { reports, type Indicator, type Perspective, type Report, type Tab } from './samples'

export const findReport = (match: (report: Report) => boolean) => reports.find(match)
export const hasIndicator = (id: string | undefined) => (report: Report) => report.indicators.some((it) => it.id === id)
export const hasPerspective = (id: string | undefined) => (report: Report) => report.perspectives.some((it) => it.id === id)

/**
 * A member needs the tab's role and each role the report lists, not just one of them; a missing
 * role passes. So 'report-deliveries' opens its REPORT tab to anyone, but its PERSPECTIVE tab only
 * to members with '主管'.
 */
export const canOpen = ({ membership }: { membership: Membership }, { tabRoles, roles }: Report, tab: Tab): boolean =>
  [tabRoles?.[tab], ...(roles ?? [])].every((role) => !role || membership.roles.includes(role))

const cachedTables = new Map<string, Table>()
/** All rows of a report, cached for a day, because their dates depend on today. */
export function tableOf(report: Report, unit: Unit): Table {
  const key = `${report.id} ${unit.id} ${day()}`
  if (!cachedTables.has(key)) cachedTables.set(key, { columns: report.columns, rows: report.rows(unit) })
  return cachedTables.get(key)!
}

export const asColumn = ({ name, type }: Column) => ({ columnName: name, columnType: type })
/**
 * `column` must be a heading of the report: for a name it lacks, `find` gives undefined, which
 * `asColumn` can't destructure.
 */
export const columnOf = (report: Report, column: string) => asColumn(report.columns.find(({ name }) => name === column)!)
export const sumsOf = (report: Report, columns: string[]): SubTotalSetting['gatherColumns'] =>
  columns.map((column) => ({ gatherColumn: columnOf(report, column), aggregateFuncType: 'SUM' }))

/** The rows with their headings as keys. */
export const toRecords = ({ columns, rows }: Table): Record<string, string | number | null>[] =>
  rows.map((row) =>
    Object.fromEntries(columns.map((column, i) => [column.name, column.type === 'NUMBER' ? row[i]! : displayedText(column, row[i]!)])),
  )

/** The value of an indicator. */
export function calculateIndicator(report: Report, { column, aggregation }: Indicator, unit: Unit): number {
  const at = report.columns.findIndex(({ name }) => name === column)
  const values = tableOf(report, unit).rows.map((row) => row[at]!)
  // Without present values `aggregate` gives null for SUM and AVG, which becomes 0 here.
  return aggregate(values, aggregation) ?? 0
}

/** One row for each value of `groupBy`, oldest first. */
export function aggregatePerspective(report: Report, { groupBy, values }: Perspective, unit: Unit): Table {
  const { columns, rows } = tableOf(report, unit)
  // Groups come out in order of first appearance and dated reports start with their latest rows,
  // so the reversal puts the oldest month first. `toReversed` copies, which leaves the cached rows
  // in their order.
  return groupRows(
    { columns, rows: rows.toReversed() },
    { mergeColumns: [columnOf(report, groupBy)], gatherColumns: sumsOf(report, values) },
  )
}

export function toPerspective(report: Report, perspective: Perspective, unit: Unit): PerspectiveRecord & { charType: string } {
  const { id, name, kind, groupBy, values } = perspective
  return {
    id,
    name,
    charType: kind,
    selectColumn: [groupBy, ...values].map((column) => columnOf(report, column)),
    coordinateVO: { horizontalCoordinate: [groupBy], verticalCoordinate: values },
    data: toRecords(aggregatePerspective(report, perspective, unit)).map((row) =>
      Object.entries(row).map(([columnName, columnValue]) => ({ columnName, columnValue })),
    ),
    canPenetrate: true,
    penetrateColumn: { columnName: groupBy },
  }
}
