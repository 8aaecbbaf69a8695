import type { SubTotalSetting } from '@/http/groups/report'
import { openWith } from '@/shell/opening'

/** By which columns a report is grouped, and what is counted in each group. Every way back answers, with the setting as JSON text. */
export async function setSubTotals(reportId: string, setting: SubTotalSetting, answered: (setting: string) => void): Promise<void> {
  const page = await openWith<{ acceptDataFromMergeSettingPage: string }>('/pages/enterprise/report-v2/merge-gather-list/index', {
    query: { reportId },
    on: { acceptDataFromMergeSettingPage: answered },
  })
  page.emit('acceptDataFromOpenerPage', setting)
}
