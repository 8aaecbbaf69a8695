import type { SubTotalSetting } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export const subTotalsPage = definePageApi<SubTotalSetting, { acceptDataFromMergeSettingPage: string }>(
  '/pages/enterprise/report-v2/merge-gather-list/index',
  'acceptDataFromOpenerPage',
)

/** Lets the user edit how a report is grouped and aggregated. `onClose` gets the setting as JSON text whenever the page closes. */
export const setSubTotals = (reportId: string, setting: SubTotalSetting, onClose: (setting: string) => void) =>
  subTotalsPage.open(setting, { acceptDataFromMergeSettingPage: onClose }, { reportId })
