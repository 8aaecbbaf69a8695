import type { SubTotalSetting } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export const subTotalsPage = definePageApi<SubTotalSetting, { acceptDataFromMergeSettingPage: string }>(
  '/pages/enterprise/report-v2/merge-gather-list/index',
  'acceptDataFromOpenerPage',
)

/** By which columns a report is grouped, and what is counted in each group. Every way back answers, with the setting as JSON text. */
export const setSubTotals = (reportId: string, setting: SubTotalSetting, onClose: (setting: string) => void) =>
  subTotalsPage.open(setting, { acceptDataFromMergeSettingPage: onClose }, { reportId })
