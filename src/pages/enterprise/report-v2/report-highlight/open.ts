import type { ConditionalFormatRule, ReportConfig } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export const highlights = definePageApi<ReportConfig, { acceptDataFromReportHighlightPage: ConditionalFormatRule[] }>(
  '/pages/enterprise/report-v2/report-highlight/index',
  'acceptDataFromOpenerPage',
)

/** Which cells of a report are coloured. Every way back answers. */
export const setHighlights = (config: ReportConfig, answered: (rules: ConditionalFormatRule[]) => void) =>
  highlights.open(config, { acceptDataFromReportHighlightPage: answered })
