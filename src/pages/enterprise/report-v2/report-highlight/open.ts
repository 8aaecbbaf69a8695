import type { ConditionalFormatRule, ReportConfig } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export const highlightsPage = definePageApi<ReportConfig, { acceptDataFromReportHighlightPage: ConditionalFormatRule[] }>(
  '/pages/enterprise/report-v2/report-highlight/index',
  'acceptDataFromOpenerPage',
)

/** Which cells of a report are coloured. Every way back answers. */
export const setHighlights = (config: ReportConfig, onClose: (rules: ConditionalFormatRule[]) => void) =>
  highlightsPage.open(config, { acceptDataFromReportHighlightPage: onClose })
