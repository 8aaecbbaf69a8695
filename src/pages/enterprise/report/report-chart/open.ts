/*
 * Opens the chart page first, then emits the record on the page object that the opening yields.
 */
import type { PerspectiveChartRecord } from '@/http/groups/report'
import { openWith } from '@/shell/page-api'

/** Shows a chart with its values. */
export async function showChart(record: PerspectiveChartRecord): Promise<void> {
  const page = await openWith('/pages/enterprise/report/report-chart/index', {})
  page.emit('acceptDataFromOpenerPage', record)
}
