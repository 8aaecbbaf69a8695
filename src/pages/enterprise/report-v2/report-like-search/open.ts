import type { ConditionalFormatRule, NumberFormat, ReportConfig, ReportWhereCondition } from '@/http/groups/report'
import { openWith } from '@/shell/opening'

/** What the report page shows its rows with. */
export interface ReportLook {
  columnEarlyWarningSettingMap: Record<string, ConditionalFormatRule[]>
  columnFormatSettingMap: Record<string, NumberFormat>
  reportConfig: ReportConfig
  extraSearchRule: ReportWhereCondition[]
  calculateColumnName: Record<string, boolean>
}

/** Finds rows of a report by a word. */
export async function searchReport(reportId: string, look: ReportLook): Promise<void> {
  const page = await openWith('/pages/enterprise/report-v2/report-like-search/index', { query: { reportId } })
  page.emit('reportIndexData', look)
}
