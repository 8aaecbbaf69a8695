import type { ConditionalFormatRule, ReportConfig } from '@/http/groups/report'
import { openWith } from '@/shell/opening'

/** Which cells of a report are coloured. Every way back answers. */
export async function setHighlights(config: ReportConfig, answered: (rules: ConditionalFormatRule[]) => void): Promise<void> {
  const page = await openWith<{ acceptDataFromReportHighlightPage: ConditionalFormatRule[] }>(
    '/pages/enterprise/report-v2/report-highlight/index',
    { on: { acceptDataFromReportHighlightPage: answered } },
  )
  page.emit('acceptDataFromOpenerPage', config)
}
