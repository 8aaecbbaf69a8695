import { parseJson } from '@/components/kolt-form/formUtils'
import type { ReportConfig, ReportPenetrateTarget, ReportWhereCondition, SubTotalSetting } from '@/http/groups/report'
import type { PenetratedBy } from './open'

/** What the user can change while the report is open. */
export interface ReportState {
  config: Required<ReportConfig>
  /** Shows single rows instead of groups with subtotals. */
  isDetail: boolean
  /** JSON text of the conditions of the user's own query. */
  whereItem: string
  /** Conditions that the user can't remove. */
  extraSearchRule: ReportWhereCondition[]
}

const defaultSettings = {
  columnOrderSetting: '[]',
  orderBySetting: '[]',
  columnSubTotalSetting: '{}',
  columnEarlyWarningSetting: '[]',
  columnFormatSetting: '[]',
}

/** Whether the setting has both a column to group by and one to aggregate. */
export function isGrouped(columnSubTotalSetting: string): boolean {
  const { mergeColumns, gatherColumns } = parseJson<SubTotalSetting>(columnSubTotalSetting, {})
  return Boolean(mergeColumns?.length && gatherColumns?.length)
}

/** The settings of the report; in a drill-down, also those of the value that was tapped. */
export function createReportState(answer: ReportConfig, by: PenetratedBy | '', target: ReportPenetrateTarget = {}): ReportState {
  const filledSettings = Object.fromEntries(Object.entries(answer).filter(([, value]) => value))
  const config = { ...defaultSettings, name: '', ...filledSettings }
  if (!by) return { config, isDetail: true, whereItem: '[]', extraSearchRule: [] }
  const { gatherConfig, condition, orderBySetting, whereConditionElement } = target
  const isGathered = isGrouped(JSON.stringify(gatherConfig ?? {}))
  if (isGathered) config.columnSubTotalSetting = JSON.stringify(gatherConfig)
  if (orderBySetting?.length) config.orderBySetting = JSON.stringify(orderBySetting)
  config.columnEarlyWarningSetting = '[]'
  return {
    config,
    isDetail: !isGathered || by === 'report',
    whereItem: JSON.stringify(condition?.whereConditions ?? []),
    extraSearchRule: whereConditionElement?.whereConditions ?? [],
  }
}
