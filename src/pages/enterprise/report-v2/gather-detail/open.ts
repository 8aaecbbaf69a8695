import type { GatherColumnSetting, ReportColumn } from '@/http/groups/report'
import { openWith } from '@/shell/opening'

export interface GatherParams {
  /** The columns that can be chosen. */
  columns: ReportColumn[]
  defaultValue?: GatherColumnSetting
}

export const aggregateNames = { SUM: '求和', AVG: '平均值', COUNT: '计数', MAX: '最大值', MIN: '最小值' } as const

/** Chooses a column and what is counted in it. */
export async function editGather(params: GatherParams, saved: (setting: GatherColumnSetting) => void): Promise<void> {
  const on = { acceptDataFromOpenedPage: saved }
  const page = await openWith<{ acceptDataFromOpenedPage: GatherColumnSetting }>('/pages/enterprise/report-v2/gather-detail/index', { on })
  page.emit('acceptDataFromOpenerPage', params)
}
