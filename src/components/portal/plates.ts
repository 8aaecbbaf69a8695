import type { PlateConfig, PlateItem, PlateLayoutEntry, PortalConfig } from '@/http/groups/portal'

export type PlateGroup = 'NORM' | 'CHARTNORM' | 'CHART' | 'IFRAME' | 'Schedule' | 'TABLE' | 'BPM'

interface PlateType {
  group: PlateGroup
  icon: string
  /** Name under which users can add this type; the other types come only from the server. */
  template?: string
}

/** The types of plates, in the order in which new ones are offered. Other types aren't shown. */
export const plateTypes: Record<string, PlateType | undefined> = {
  LargeNormPortalet: { group: 'NORM', icon: 'increase-fill', template: '关键指标' },
  PieChartPortalet: { group: 'CHART', icon: 'pie-fill', template: '饼图' },
  LineChartNormPortalet: { group: 'CHARTNORM', icon: 'line-fill', template: '指标折线图' },
  AreaChartPortalet: { group: 'CHART', icon: 'area-line-fill', template: '面积图' },
  PieChartNormPortalet: { group: 'CHARTNORM', icon: 'pie-fill', template: '指标饼图' },
  AreaChartNormPortalet: { group: 'CHARTNORM', icon: 'area-line-fill', template: '指标面积图' },
  LineChartPortalet: { group: 'CHART', icon: 'line-fill', template: '折线图' },
  BarChartPortalet: { group: 'CHART', icon: 'bar-fill', template: '柱状图' },
  BarChartNormPortalet: { group: 'CHARTNORM', icon: 'stacked-bar-fill', template: '指标柱状图' },
  RadarChartPortalet: { group: 'CHART', icon: 'redar-default', template: '雷达图' },
  HorizontalSchedulePortalet: { group: 'Schedule', icon: 'calendar-fill', template: '日程安排' },
  IframePortalet: { group: 'IFRAME', icon: 'link-circle-fill', template: '网页' },
  TableLargePortalet: { group: 'TABLE', icon: 'form-fill', template: '数据表格' },
  BpmPortalet: { group: 'BPM', icon: 'node-circle-fill', template: '已办结流程' },
  NormPortalet: { group: 'NORM', icon: 'increase-fill' },
  HighNormPortalet: { group: 'NORM', icon: 'increase-fill' },
  IframeHalfPortalet: { group: 'IFRAME', icon: 'link-circle-fill' },
  TableMediumPortalet: { group: 'TABLE', icon: 'form-fill' },
  TablePortalet: { group: 'TABLE', icon: 'form-fill' },
}

export const plateTemplates = Object.entries(plateTypes).flatMap(([type, kind]) => (kind?.template ? [{ type, name: kind.template }] : []))

/** A plate may have been saved without a name. */
export const nameOf = ({ name }: Pick<PlateConfig, 'name'>): string => name?.trim() || '未命名模块'

/** The forms of a workflow plate are its first item, which can be anything until some are selected. */
export function formsOf({ extProps }: PlateConfig): { formId: string }[] {
  const [forms] = Object.values(extProps ?? {})
  return Array.isArray(forms) ? forms : []
}
export const itemsOf = ({ extProps }: PlateConfig): PlateItem[] => Object.values(extProps ?? {}).filter(Boolean) as PlateItem[]

/** The item with the plate's report: the only one, or the first that isn't an indicator. */
export function mainItem(items: PlateItem[]): PlateItem | undefined {
  return items.length === 1 ? items[0] : items.find(({ type }) => type !== 'norm')
}

/** True if the plate's menu offers 查看更多. */
export function hasDetails(plate: PlateConfig): boolean {
  const group = plateTypes[plate.type]?.group
  if (!group || group === 'NORM') return false
  if (group === 'IFRAME' || group === 'BPM' || group === 'Schedule') return true
  const { reportId, detailId } = mainItem(itemsOf(plate)) ?? {}
  return Boolean(reportId || detailId)
}

/** The plates of a response, without those of which the server has only the id. */
export const platesOf = (portaletMap?: PortalConfig['portaletMap'] | null): PlateConfig[] =>
  Object.values(portaletMap ?? {}).flatMap((plate) => plate?.conf ?? [])

/** Sorts the plates by the layout; one that is missing there uses its own `sort`. */
export function plateSort(layout: PlateLayoutEntry[], plates: PlateConfig[]): PlateConfig[] {
  const sortById = new Map(layout.map(({ portaletConfId, sort }) => [portaletConfId, sort]))
  const sortOf = (plate: PlateConfig) => sortById.get(plate.id) ?? plate.sort ?? 0
  return [...plates].sort((a, b) => sortOf(a) - sortOf(b))
}
