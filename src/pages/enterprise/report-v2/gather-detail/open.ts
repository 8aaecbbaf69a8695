import type { GatherColumnSetting, ReportColumn } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export interface GatherParams {
  /** The available columns. */
  columns: ReportColumn[]
  defaultValue?: GatherColumnSetting
}

export const aggregateNames = { SUM: '求和', AVG: '平均值', COUNT: '计数', MAX: '最大值', MIN: '最小值' } as const

export const gatherPage = definePageApi<GatherParams, { acceptDataFromOpenedPage: GatherColumnSetting }>(
  '/pages/enterprise/report-v2/gather-detail/index',
  'acceptDataFromOpenerPage',
)

/** Lets the user select a column and how its values are aggregated. */
export const editGather = (params: GatherParams, onSave: (setting: GatherColumnSetting) => void) =>
  gatherPage.open(params, { acceptDataFromOpenedPage: onSave })
