import type { ReportPenetrateTarget } from '@/http/groups/report'
import { pages } from '@/shell/pages'

export type PenetratedBy = 'report' | 'exponent' | 'perspective'

/** Opens the report behind a cell, an indicator or a chart of another one. */
export async function openReport(reportId: string, byPenetrate: PenetratedBy, target: ReportPenetrateTarget): Promise<void> {
  const page = await pages.open('/pages/enterprise/report-v2/index/index', { reportId, byPenetrate })
  page.emit('acceptDataFromOpenerPage', target)
}
