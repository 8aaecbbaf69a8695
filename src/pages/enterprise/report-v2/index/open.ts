import type { ReportPenetrateTarget } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export type PenetratedBy = 'report' | 'exponent' | 'perspective'

export const reportPage = definePageApi<ReportPenetrateTarget>('/pages/enterprise/report-v2/index/index', 'acceptDataFromOpenerPage')

/** Opens the report behind a cell, an indicator or a chart of another one. */
export const openReport = (reportId: string, byPenetrate: PenetratedBy, target: ReportPenetrateTarget) =>
  reportPage.open(target, {}, { reportId, byPenetrate })
