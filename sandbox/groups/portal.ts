import type {
  ChartRecord,
  PlateConfig,
  PlateItem,
  PlateItemData,
  PlateLayoutEntry,
  PortalConfig,
  PortalData,
  ReportChoice,
} from '../../src/http/groups/portal'
import { ensureFound, perWorld, refuse, type HandlersFor, type Call, type Controls } from '../core'
import { flows } from '../flows/catalogue'
import {
  findReport,
  aggregatePerspective,
  hasIndicator,
  hasPerspective,
  canOpen,
  calculateIndicator,
  toRecords,
  tableOf,
  toPerspective,
} from '../reports/figures'
import { reports, type Report } from '../reports/samples'

const frames = [
  { id: 'frame1', name: '车间生产看板', page: '/kolt_web/view/board.html' },
  { id: 'frame2', name: '企业公告栏', page: '/kolt_web/view/notice.html' },
]

function indicatorItem(sort: number, detailId = ''): PlateItem {
  const report = findReport(hasIndicator(detailId))
  const name = report?.indicators.find(({ id }) => id === detailId)!.name ?? `指标${sort}`
  return {
    id: `item${sort}`,
    sort,
    type: 'norm',
    name,
    detailName: detailId && name,
    detailId,
    reportVersion: report?.version ?? null,
    hasDrill: !!report,
  }
}
function chartItem(sort: number, type: string, detailId = ''): PlateItem {
  const report = findReport(hasPerspective(detailId))
  const detailName = report?.perspectives.find(({ id }) => id === detailId)!.name ?? ''
  return {
    id: `item${sort}`,
    sort,
    type,
    name: detailName,
    detailName,
    detailId,
    reportVersion: report?.version ?? null,
    hasDrill: !!report,
  }
}
const reportItem = (reportId = ''): PlateItem => {
  const report = findReport(({ id }) => id === reportId)
  return {
    id: 'item1',
    sort: 1,
    name: '数据报表',
    reportName: report?.name ?? '',
    reportId,
    reportVersion: report?.version ?? null,
    hasDrill: false,
  }
}

/** The items of a new plate; `details` are the ids of what they show. */
function itemsOf(type: string, details: string[] = []): PlateConfig['extProps'] {
  const kind = `${type.match(/^(Pie|Line|Bar|Area|Radar)Chart/)?.[1]?.toLowerCase()}Chart`
  const items = type.includes('ChartNorm')
    ? [indicatorItem(1, details[0]), indicatorItem(2, details[1]), chartItem(3, kind, details[2])]
    : type.includes('Chart')
      ? [chartItem(1, kind, details[0])]
      : type.includes('Norm')
        ? Array.from({ length: Math.max(3, details.length) }, (_, i) => indicatorItem(i + 1, details[i]))
        : type.startsWith('Table')
          ? [reportItem(details[0])]
          : type.startsWith('Iframe')
            ? [{ id: 'item1', name: frames.find(({ id }) => id === details[0])?.name ?? '', iframeId: details[0] ?? '' }]
            : type === 'HorizontalSchedulePortalet'
              ? [{ id: 'item1', showLunar: true, showHoliday: true, startTimeDesc: false, hideDelaySchedule: false }]
              : []
  if (type === 'BpmPortalet') return { item1: details.map((formId) => ({ formId })) }
  return Object.fromEntries(items.map((item) => [item.id, item]))
}

interface Plate {
  conf: PlateConfig
  sort: number
}

type Plan = [type: string, name: string, ...details: string[]][]

/** The initial plates for heads (主管), by enterprise. */
const plans = perWorld((): Record<string, Plan> => ({
  u1001: [
    ['FastAccessPortalet', '快捷入口'],
    ['LargeNormPortalet', '经营概览', 'sales-amount', 'sales-orders', 'production-done', 'stock-amount', 'costs-amount'],
    ['LineChartNormPortalet', '销售走势', 'sales-amount', 'sales-pieces', 'sales-by-month'],
    ['HorizontalSchedulePortalet', '我的日程'],
    ['BarChartPortalet', '车间产量', 'production-by-shop'],
    ['PieChartPortalet', '费用构成', 'costs-by-kind'],
    ['TableLargePortalet', '库存结存', 'report-stock'],
    ['BpmPortalet', '已办结流程', ...flows.map(({ form }) => form.id)],
    ['IframePortalet', '生产看板', 'frame1'],
  ],
  u1002: [
    ['NormPortalet', '本月贸易', 'sales-amount', 'sales-orders', 'costs-amount'],
    ['AreaChartPortalet', '各月费用', 'costs-by-month'],
    ['HorizontalSchedulePortalet', '我的日程'],
  ],
}))
/** The initial plates for all others. */
const basicPlan: Plan = [
  ['NormPortalet', '仓库概览', 'stock-amount', 'stock-kinds', 'production-done'],
  ['HorizontalSchedulePortalet', '我的日程'],
  ['TableLargePortalet', '库存结存', 'report-stock'],
]

/** The plates of each member's portal. */
const portals = perWorld((): Record<string, Plate[]> => ({}))

function plates({ world, unit, membership }: Call): Plate[] {
  const plan = membership.roles.includes('主管') ? (plans(world)[unit.id] ?? []) : basicPlan
  return (portals(world)[membership.id] ??= plan.map(([type, name, ...details], i) => ({
    sort: i + 1,
    conf: { id: `${membership.id}-plate${i + 1}`, name, type, extProps: itemsOf(type, details), isInitPortallet: 0 },
  })))
}

const plateOf = (call: Call, id: string | undefined): Plate =>
  ensureFound(
    plates(call).find(({ conf }) => conf.id === id),
    '模块不存在',
  )

/** Only the caller's own portal may be accessed. */
function checkPortal({ membership, path, fields }: Call): void {
  if ((path[0] ?? fields.portalConfId) !== `portal-${membership.id}`) refuse('门户配置不存在')
}

function dataOf(call: Call, item: PlateItem | { formId: string }[]): PlateItemData | undefined {
  const { unit, request } = call
  if (Array.isArray(item)) return undefined
  if (item.type === 'norm') {
    const report = findReport(hasIndicator(item.detailId))
    const indicator = report?.indicators.find(({ id }) => id === item.detailId)
    return (
      report &&
      indicator && {
        data: calculateIndicator(report, indicator, unit),
        canPenetrate: report.version === 3 && canOpen(call, report, 'REPORT'),
      }
    )
  }
  if (item.iframeId !== undefined) {
    const frame = frames.find(({ id }) => id === item.iframeId)
    return frame && { mobileUrl: new URL(frame.page, request.url).href }
  }
  const report = findReport(({ id }) => id === item.reportId)
  return report && { titles: report.columns.map(({ name }) => name), aaData: toRecords(tableOf(report, unit)) }
}

const choices = (details: (report: Report) => { id: string; name: string }[]): ReportChoice[] =>
  reports.map((report) => ({
    reportName: report.name,
    reportId: report.id,
    detailList: details(report).map(({ id, name }) => ({
      detailName: name,
      detailId: id,
      reportVersion: report.version,
      hasDrill: report.version === 3,
    })),
  }))

function findPerspective({ path: [id] }: Call) {
  const report = ensureFound(findReport(hasPerspective(id)), '图表不存在或已停用')
  return { report, perspective: report.perspectives.find((it) => it.id === id)! }
}

export default {
  'GET /portalV3/person/conf': (call): PortalConfig => {
    const own = [...plates(call)].sort((a, b) => a.sort - b.sort)
    return {
      portalConfId: `portal-${call.membership.id}`,
      templateId: `template-${call.unit.id}`,
      portalLayOut: own.map(({ sort, conf }) => ({ portaletConfId: conf.id, sort, portaletType: conf.type })),
      portaletMap: Object.fromEntries(own.map(({ conf }) => [conf.id, { conf }])),
    }
  },
  'GET /portalV3/person/conf/{0}/portalet/data/info': (call): PortalData => {
    checkPortal(call)
    const ids = (call.fields.portaletConfIds ?? '').split(',')
    return {
      portaletMap: Object.fromEntries(
        ids.map((id) => {
          const items = Object.entries(plateOf(call, id).conf.extProps).map(([key, item]) => [key, dataOf(call, item)] as const)
          return [id, { data: Object.fromEntries(items.filter((entry): entry is [string, PlateItemData] => entry[1] !== undefined)) }]
        }),
      ),
    }
  },
  'GET /portalV3/person/conf/{0}/portalet/info': (call): Pick<PortalConfig, 'portaletMap'> => {
    checkPortal(call)
    const ids = (call.fields.portaletConfIds ?? '').split(',')
    return { portaletMap: Object.fromEntries(ids.map((id) => [id, { conf: plateOf(call, id).conf }])) }
  },
  'POST /portalV3/conf/{0}/portalet/info': (call) => {
    checkPortal(call)
    const conf = JSON.parse(call.fields.portaletConfs!) as PlateConfig
    const plate = plateOf(call, conf.id)
    plate.conf = { ...conf, type: plate.conf.type }
  },
  'POST /portalV3/person/del/portalet': (call) => {
    checkPortal(call)
    const own = plates(call)
    own.splice(own.indexOf(plateOf(call, call.fields.portaletConfId)), 1)
  },
  'GET /portalConfTemp/addPortalTemp': ({ world, fields: { portaletType: type = '' } }) => {
    const id = world.newId('plate')
    const conf: PlateConfig = { id, name: '新模块', type, extProps: itemsOf(type), isInitPortallet: 1 }
    return { portalLayout: { portaletConfId: id, sort: 1, portaletType: type } satisfies PlateLayoutEntry, conf }
  },
  'POST /portalV3/conf/addPortal': (call) => {
    const { sort } = JSON.parse(call.fields.portalLayout!) as PlateLayoutEntry
    const conf = JSON.parse(call.fields.portaletConfs!) as PlateConfig
    if (plates(call).some((plate) => plate.conf.id === conf.id)) refuse('模块已添加')
    plates(call).push({ sort, conf })
  },
  'POST /portalV3/conf/portal/changeSort': (call) => {
    const layout = JSON.parse(call.fields.portalLayout!) as PlateLayoutEntry[]
    // Finds all plates before changing any, because one may have been deleted.
    const plates = layout.map(({ portaletConfId }) => plateOf(call, portaletConfId))
    plates.forEach((plate, i) => (plate.sort = layout[i]!.sort))
  },

  'GET /reportPortalet/getReportNormList': () => choices((report) => report.indicators),
  'GET /reportPortalet/getReportChartList': () => choices((report) => report.perspectives),
  'GET /reportPortalet/getReportList': (): ReportChoice[] =>
    reports.map(({ id, name, version }) => ({ reportName: name, reportId: id, reportVersion: version, hasDrill: false })),
  'GET /iframePortalet/getList': () => frames.map(({ id, name }) => ({ id, name })),

  'GET /report_perspective/{0}/executeone': (call): ChartRecord => {
    const { report, perspective } = findPerspective(call)
    return {
      id: perspective.id,
      name: perspective.name,
      xAxis: [perspective.groupBy],
      yAxis: perspective.values,
      aaData: toRecords(aggregatePerspective(report, perspective, call.unit)),
      tableTitles: [perspective.groupBy, ...perspective.values].map((title) => ({ title, key: title })),
    }
  },
  'POST /report3/reportinfo3/{0}/perspective3/single/running/execute': (call) => {
    const { report, perspective } = findPerspective(call)
    return toPerspective(report, perspective, call.unit)
  },
} satisfies HandlersFor<'portal'>

export const controls = {
  /** A long portal for members who haven't opened theirs yet: `{ plates }`. */
  manyPlates: (world, { plates: count = '20' }) => {
    const own = plans(world)
    const kinds = Object.values(own).flat().slice(1)
    kinds.push(['RadarChartPortalet', '产品结构', 'production-by-product'])
    own.u1001 = Array.from({ length: Number(count) }, (_, i) => kinds[i % kinds.length]!)
  },
} satisfies Controls
