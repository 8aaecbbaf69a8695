import type { ConditionalFormatRule, NumberFormat, ReportConfig, ReportWhereCondition } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

/** The settings with which the report page shows its rows. */
export interface ReportDisplay {
  columnEarlyWarningSettingMap: Record<string, ConditionalFormatRule[]>
  columnFormatSettingMap: Record<string, NumberFormat>
  reportConfig: ReportConfig
  extraSearchRule: ReportWhereCondition[]
  calculateColumnName: Record<string, boolean>
}

export const reportTextSearchPage = definePageApi<ReportDisplay>('/pages/enterprise/report-v2/report-like-search/index', 'reportIndexData')

/** Lets the user search the rows of a report by a text. */
export const searchReport = (reportId: string, display: ReportDisplay) => reportTextSearchPage.open(display, {}, { reportId })
