import { asReceived, asList, asRecord, type EndpointGroup } from '../endpoints'

/** The position of a plate on the portal, counted from 1. */
export interface PlateLayoutEntry {
  portaletConfId: string
  sort: number
  portaletType: string
}

/** What a plate shows; which fields an item has depends on the plate's type. */
export interface PlateItem {
  id: string
  sort?: number
  /** "norm" for an indicator, "barChart", "lineChart" … for a chart. */
  type?: string
  name?: string
  detailName?: string
  detailId?: string
  reportName?: string
  reportId?: string
  reportVersion?: number | null
  hasDrill?: boolean
  iframeId?: string
  showLunar?: boolean
  showHoliday?: boolean
  startTimeDesc?: boolean
  hideDelaySchedule?: boolean
}

export interface PlateConfig {
  id: string
  name: string
  type: string
  /** By the item's id; in a workflow plate, the first value is a list of forms. */
  extProps: Record<string, PlateItem | { formId: string }[]>
  /** Not 0 until the plate is saved for the first time. */
  isInitPortallet: number
  sort?: number
}

export interface PortalConfig {
  portalConfId: string
  templateId: string
  portalLayOut: PlateLayoutEntry[]
  portaletMap: Record<string, { conf: PlateConfig }>
}

/** What an item of a plate shows: a figure, rows or the address of a web page. */
export interface PlateItemData {
  data?: number | string
  canPenetrate?: boolean
  titles?: string[]
  aaData?: Record<string, unknown>[]
  mobileUrl?: string
}

export interface PortalData {
  portaletMap: Record<string, { data: Record<string, PlateItemData> }>
}

/** A report with the indicators or charts that a plate can show. */
export interface ReportChoice {
  reportName: string
  reportId: string
  reportVersion?: number
  hasDrill?: boolean
  detailList?: { detailName: string; detailId: string; reportVersion: number; hasDrill: boolean }[]
}

/** A chart of the first report generation. */
export interface ChartRecord {
  id: string
  name: string
  xAxis: string[]
  yAxis: string[]
  aaData?: Record<string, unknown>[]
  tableTitles: { title: string; key: string; canPenetrate?: boolean; color?: string }[]
}

/** A chart of the second report generation. */
export interface PerspectiveRecord {
  id: string
  name: string
  selectColumn: { columnName: string; columnType: string }[]
  coordinateVO: { horizontalCoordinate: string[]; verticalCoordinate: string[] }
  data: ({ columnName: string; columnValue: unknown }[] | null)[]
  canPenetrate: boolean
  penetrateColumn: { columnName: string }
  /** Why the server couldn't create the chart. */
  errorMessage?: string
}

/** The report that a figure or chart opens, with its filters. */
export interface PenetrateTarget {
  reportId: string
  gatherConfig: { mergeColumns: unknown[]; gatherColumns: unknown[] }
  condition: { whereConditions: unknown[] }
  orderBySetting: unknown[]
  whereConditionElement: { whereConditions: unknown[] }
  calculateColumn: { columnName: string }[]
}

export interface PlateTemplate {
  portalLayout?: PlateLayoutEntry
  conf: PlateConfig
}

export interface PortalResponses {
  getPerspectiveDetail: ChartRecord
  getPerspectiveDetailForReport3: PerspectiveRecord
  getPortalConf: PortalConfig
  getPortalData: PortalData
  getPlateConf: Pick<PortalConfig, 'portaletMap'>
  getAddPortalTemp: PlateTemplate
}

export const portal = {
  gets: [
    asList(['getList', '/iframePortalet/getList']),
    asReceived(['getPortalConf', '/portalV3/person/conf']),
    ['getPortalData', '/portalV3/person/conf/{0}/portalet/data/info'],
    asRecord(['getPerspectiveDetail', '/report_perspective/{0}/executeone']),
    asReceived(['getAddPortalTemp', '/portalConfTemp/addPortalTemp']),
    asList(['getNormData', '/reportPortalet/getReportNormList']),
    asList(['getChartData', '/reportPortalet/getReportChartList']),
    asList(['getTableData', '/reportPortalet/getReportList']),
    asList(['getIframeData', '/iframePortalet/getList']),
    asList(['getBpmData', '/bpm/run_ext/bpmRun/instances/finished_form_info']),
    asReceived(['getPlateConf', '/portalV3/person/conf/{0}/portalet/info']),
  ],
  posts: [
    ['savePortalConf', '/portal/person/conf/save'],
    ['delPortalet', '/portalV3/person/del/portalet'],
    ['savePortalInfo', '/portalV3/conf/{0}/portalet/info'],
    ['addPortal', '/portalV3/conf/addPortal'],
    ['changeSort', '/portalV3/conf/portal/changeSort'],
    asRecord(['getPerspectiveDetailForReport3', '/report3/reportinfo3/{0}/perspective3/single/running/execute/']),
  ],
} as const satisfies EndpointGroup
