import type { FunctionRecord } from '@/components/kolt-form/types'
import { asReceived, asList, type EndpointGroup } from '../endpoints'
import type { ChartRecord, PenetrateTarget, PerspectiveRecord } from './portal'

export interface ReportColumn {
  columnName: string
  /** "TEXT", "NUMBER", "DATE" … */
  columnType: string
}

export interface ReportSort {
  orderColumn: string
  orderType: 'ASC' | 'DESC'
}

export interface GatherColumnSetting {
  gatherColumn: ReportColumn
  aggregateFuncType: 'SUM' | 'AVG' | 'COUNT' | 'MAX' | 'MIN'
}

/** The columns by which rows are grouped, outermost first, and what is calculated for each group. */
export interface SubTotalSetting {
  mergeColumns?: ReportColumn[]
  gatherColumns?: GatherColumnSetting[]
}

export type ReportOperator =
  'EQUALS' | 'NOT_EQUALS' | 'CONTAINS' | 'NOT_CONTAINS' | 'GATHER_THAN' | 'GATHER_THAN_EQUALS' | 'LESS_THAN' | 'LESS_THAN_EQUALS' | 'IS'

/** Colours the cells of a column whose value meets a condition. */
export interface ConditionalFormatRule {
  conditionPatternName: string
  conditionPatternColumn?: ReportColumn
  conditionPatternCompare: ReportOperator
  conditionPatternValue: string | number | null
  showColor: string
}

export interface NumberFormat extends ReportColumn {
  format?: string
  amountSymbol?: string
}

interface ConditionSide {
  columnUniqueName: string
  columnValue: string | number
  columnAliasName: string | null
  columnIdentifier: string
  originalTable: { tableAliasName: string; tableUniqueName: string; tableIdentifier: string } | null
}

export interface ReportWhereCondition {
  compareType: string
  compareOperator: ReportOperator
  preColumn: ConditionSide
  postColumn: ConditionSide
  /** Joins this condition to the next one. */
  conditionConnOperator: 'AND' | 'OR'
}

/** A query of a report; one that is saved has an id. */
export interface ReportQuery {
  id?: string
  name?: string
  /** JSON text of the conditions. */
  whereItem: string
  /** 1: visible to all users. */
  isPublic?: 0 | 1
}

/** What a report shows and how, as JSON texts; any may be missing. */
export interface ReportConfig {
  name: string
  columnOrderSetting?: string
  orderBySetting?: string
  columnSubTotalSetting?: string
  columnEarlyWarningSetting?: string
  columnFormatSetting?: string
}

export interface ReportCell {
  columnName: string
  columnValue: string | null
  columnOriginalValue: string | null
}

/** What the cells of a column open. */
export interface PenetrateSetting {
  bindingColumn: ReportColumn
  penetrateType: 'REPORT' | 'FORM'
  penetrateId: string
  penetrateValueColumn: ReportColumn[]
  bizId: string
  functionId: string
}

export interface ReportPage {
  aaData?: ReportCell[][]
  penetrateSettingVO?: PenetrateSetting[]
}

/** The report that a figure opens, with its filters. */
export interface ReportPenetrateTarget {
  reportId?: string
  /** Replaces `reportId` after a tap on a cell of another report. */
  targetReportId?: string
  gatherConfig?: SubTotalSetting
  condition?: { whereConditions?: ReportWhereCondition[] }
  orderBySetting?: ReportSort[]
  whereConditionElement?: { whereConditions?: ReportWhereCondition[] }
  calculateColumn?: { columnName: string }[]
}

/** A column that a query can filter. */
export interface SearchColumn extends ReportColumn {
  /** The labels of a choice by their keys. */
  enumOptionalConfigurable?: Record<string, string> | null
}

/** A key figure. */
export interface Indicator {
  id: string
  /** The id for opening the details, if it isn't `id`. */
  detailId?: string
  name: string
  data: number | string | null
  showUnit?: '' | 'TEN_THOUSAND' | 'A_HUNDRED_MILLION' | null
  canPenetrate?: boolean
}

/** A chart of a report of the second generation. */
export interface ReportPerspective extends PerspectiveRecord {
  /** "LINE", "PIE", "RADAR" and "AREA"; anything else is a bar chart. */
  charType: string
}

/** A chart of a report of the first generation; `display`: "2" bar, "3" line, "4" pie, "5" area, "6" radar. */
export interface PerspectiveChartRecord extends Omit<ChartRecord, 'tableTitles'> {
  display: string
  titles: string[]
  tableTitles?: ChartRecord['tableTitles']
}

export interface ReportResponses {
  reportCheckPermission: { report?: boolean; exponent?: boolean; perspective?: boolean } | null
  reportData: { titles: string[]; aaData?: Record<string, unknown>[]; iTotalRecords: number } | null
  reportExponents: Record<string, string | number>[]
  reportPerspectives: PerspectiveChartRecord[]
  reportSearchConfig: SearchColumn[]
  conditionListV3: Required<ReportQuery>[]
  reportMergeGatherElements: { mergeConfigElements?: ReportColumn[]; gatherConfigElements?: ReportColumn[] } | null
  exponentV3: Indicator[]
  perspectivesV3: ReportPerspective[]
  getReportPenetrateFormInfo: FunctionRecord
  penetrateByExponentsV3: PenetrateTarget | null
  penetrateByPerspectiveIdV3: PenetrateTarget | null
  reportInfo: ReportConfig | null
  reportCheckPermissionV2: { REPORT?: boolean; PERSPECTIVE?: boolean; EXPONENT?: boolean } | null
  reportDataV2: ReportPage | null
  penetrateByReportV3: ReportPenetrateTarget | null
}

export const report = {
  gets: [
    ['reportData', '/report_run/{0}/show_reportinfos/'],
    asList(['reportExponents', '/report_run/{0}/show_exponents/']),
    asList(['reportPerspectives', '/report_run/{0}/show_perspectives/']),
    ['reportCheckPermission', '/report_run/{0}/hasPermission/'],
    asReceived(['reportInfo', '/report3/reportinfo3/{0}/']),
    asList(asReceived(['reportSearchConfig', '/report3/{0}/condition/elements/'])),
    asReceived(['reportMergeGatherElements', '/report3/reportinfo3/{0}/merge/gather/elements/']),
    asList(['conditionListV3', '/report3/{0}/reportcondition/conditions/']),
    asReceived(['penetrateByExponentsV3', '/report3/penetrate/{0}/exponent/config/']),
    asReceived(['penetrateByPerspectiveIdV3', '/report3/penetrate/{0}/perspective/config/']),
    ['getReportPenetrateFormInfo', '/bizs/{0}/functions/{1}/info'],
  ],
  posts: [
    ['reportCheckPermissionV2', '/report3/authorize/{0}/tab/'],
    asReceived(['reportDataV2', '/report3/reportinfo3/{0}/running/execute/']),
    asList(['perspectivesV3', '/report3/reportinfo3/{0}/perspective3/running/execute/']),
    asList(['exponentV3', '/report3/reportinfo3/{0}/exponent3/running/execute/']),
    ['conditionSaveV3', '/report3/{0}/reportcondition/save/'],
    ['conditionDeleteV3', '/report3/reportcondition/delete/{0}/'],
    ['conditionBatchDeleteV3', '/report3/reportcondition/list/delete/'],
    asReceived(['penetrateByReportV3', '/report3/penetrate/{0}/running/']),
  ],
} as const satisfies EndpointGroup
