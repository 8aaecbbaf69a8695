/*
 * Reshapes one report perspective into a single object that holds a chart's type, its axes and the
 * table of the same figures. Rows come as lists of cells and leave as objects keyed by column
 * name, and `tableTitles` looks the cells up under those same names.
 */
import type { ReportPerspective } from '@/http/groups/report'
import type { TableColumn } from '@/static/mixins/table'
import { figureFormat } from './figures'

/**
 * A type without an entry gets '2' in `toChart`, so an unknown type raises no error.
 */
const chartCodes: Record<string, string> = { LINE: '3', PIE: '4', RADAR: '6', AREA: '5' }

export interface Chart {
  id: string
  name: string
  chartType: string
  titles: string[]
  xAxis: string[]
  yAxis: string[]
  /**
   * Null rows are dropped. If two cells of a row share a column name, the later one wins.
   */
  aaData: Record<string, unknown>[]
  tableTitles: TableColumn[]
  showTotal: boolean
}

/** `color` marks the column that opens the underlying rows. Only numbers have a total. */
export function toChart({ charType, ...perspective }: ReportPerspective, color: string): Chart {
  const { id, name, selectColumn, coordinateVO, data, canPenetrate, penetrateColumn } = perspective
  const columns = selectColumn ?? []
  return {
    id,
    name,
    chartType: chartCodes[charType] ?? '2',
    titles: columns.map(({ columnName }) => columnName),
    xAxis: coordinateVO?.horizontalCoordinate ?? [],
    yAxis: coordinateVO?.verticalCoordinate ?? [],
    aaData: (data ?? []).flatMap((row) =>
      row ? [Object.fromEntries(row.map(({ columnName, columnValue }) => [columnName, columnValue]))] : [],
    ),
    tableTitles: columns.map(({ columnName, columnType }) => ({
      title: columnName,
      key: columnName,
      ...figureFormat(columnName),
      total: columnType === 'NUMBER',
      fixedLen: 2,
      roundedOnce: true,
      ...(columnType === 'NUMBER' && { tdStyle: { textAlign: 'right' as const } }),
      ...(canPenetrate && penetrateColumn?.columnName === columnName && { color, canPenetrate }),
    })),
    showTotal: true,
  }
}
