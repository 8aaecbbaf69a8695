import type { ConditionalFormatRule, ReportConfig } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export const highlightsPage = definePageApi<ReportConfig, { acceptDataFromReportHighlightPage: ConditionalFormatRule[] }>(
  '/pages/enterprise/report-v2/report-highlight/index',
  'acceptDataFromOpenerPage',
)

/** Lets the user edit the rules by which cells are coloured. `onClose` is called whenever the page closes. */
export const setHighlights = (config: ReportConfig, onClose: (rules: ConditionalFormatRule[]) => void) =>
  highlightsPage.open(config, { acceptDataFromReportHighlightPage: onClose })
