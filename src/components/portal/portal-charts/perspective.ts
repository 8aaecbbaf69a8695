import type { ChartRecord, PerspectiveRecord } from '@/http/groups/portal'

/** Chart type for `kolt-charts`, and the icon shown without a chart. */
export const chartKinds: Record<string, { code: string; icon: string } | undefined> = {
  barChart: { code: '2', icon: 'bar-default' },
  lineChart: { code: '3', icon: 'line-default' },
  pieChart: { code: '4', icon: 'pie-default' },
  areaChart: { code: '5', icon: 'line-default' },
  radarChart: { code: '6', icon: 'redar-default' },
}

/** Converts a chart of a version 3 report to the older format. `color` marks the column that opens the underlying rows. */
export function getChartData(perspective: PerspectiveRecord, color: string): ChartRecord {
  const { id, name, selectColumn, coordinateVO, data, canPenetrate, penetrateColumn } = perspective
  const axes = selectColumn && coordinateVO
  return {
    id,
    name,
    xAxis: axes?.horizontalCoordinate ?? [],
    yAxis: axes?.verticalCoordinate ?? [],
    aaData: (data ?? [])
      .filter((cells) => cells?.length)
      .map((cells) => Object.fromEntries(cells!.map(({ columnName, columnValue }) => [columnName, columnValue]))),
    tableTitles: (selectColumn ?? []).map(({ columnName: title }) => ({
      title,
      key: title,
      ...(canPenetrate && penetrateColumn?.columnName === title && { color, canPenetrate }),
    })),
  }
}
