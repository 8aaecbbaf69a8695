import type { ProcessCategory, Region, ServiceEnterprise } from '@/http/groups/trading'
import type { Position } from '@/shell/location'

/** What `Cascade` reports: a city, or none for the whole country; or kinds of processing. */
export interface CityReport extends Partial<Region> {
  type: 'city'
  /** The province. */
  parentValue?: string
}
export interface ProcessReport extends Partial<ProcessCategory> {
  type: 'product'
  city?: undefined
  parentValue: string[]
  data: { child: string; parent: string }[]
}
export type CascadeReport = CityReport | ProcessReport

/** One tab of the search panel. */
export interface SearchTab {
  name: string
  field: 'region' | 'distance' | 'serviceCategory' | 'enterpriseScale' | 'grade'
  /** What it opens. */
  component?: 'Cascade' | 'DropDown'
  content?: string[]
  /** A tap turns the order round. */
  isSort?: boolean
  selectValue: string | string[]
  extraData?: CascadeReport
}

export const scaleNames = ['微型企业', '小型企业', '中型企业', '大型企业', '特大企业']

const both = (): SearchTab[] => [
  { name: '生产工艺', field: 'serviceCategory', component: 'Cascade', selectValue: [] },
  { name: '企业规模', field: 'enterpriseScale', component: 'DropDown', content: scaleNames, selectValue: '' },
]
export const mapTabs = (): SearchTab[] => [
  { name: '区域', field: 'region', component: 'Cascade', selectValue: '' },
  { name: '距离', field: 'distance', component: 'DropDown', content: ['5km', '10km', '20km', '50km'], selectValue: '' },
  ...both(),
]
export const listTabs = (): SearchTab[] => [
  { name: '评分', field: 'grade', isSort: true, selectValue: 'ASC' },
  { name: '距离', field: 'distance', isSort: true, selectValue: 'ASC' },
  ...both(),
]

export const tabOf = (row: SearchTab[], field: SearchTab['field']) => row.find((tab) => tab.field === field)

export function titleOf({ name, field, isSort, selectValue, extraData }: SearchTab): string {
  if (field === 'region') return extraData?.name ?? '全国'
  if (field === 'serviceCategory') return extraData?.name ?? name
  return (!isSort && String(selectValue)) || name
}

/** A region and a distance exclude each other. */
export function choose(row: SearchTab[], tab: SearchTab, choice: CascadeReport | string): void {
  const other = tabOf(row, tab.field === 'region' ? 'distance' : 'region')
  if (other && (tab.field === 'region' || tab.field === 'distance')) Object.assign(other, { selectValue: '', extraData: undefined })
  if (typeof choice === 'string') tab.selectValue = choice
  else {
    tab.extraData = choice
    tab.selectValue = choice.type === 'city' ? (choice.id ?? '') : choice.data.map(({ child }) => child)
  }
}

export interface FactorySearchQuery {
  page: 1
  size: 10
  /** 1 for the map, 2 for the list. */
  type: 1 | 2
  vagueSearch: string
  lat: number
  lng: number
  productType: 1
  sortList: { property: string; direction: string }[]
  region?: string
  distance?: number | ''
  serviceCategory?: string[]
  enterpriseScale?: number
}

export function queryOf(row: SearchTab[], isList: boolean, vagueSearch: string, { latitude, longitude }: Position): FactorySearchQuery {
  const chosen = (field: SearchTab['field']) => tabOf(row, field)?.selectValue
  const scale = scaleNames.indexOf(String(chosen('enterpriseScale'))) + 1
  return {
    page: 1,
    size: 10,
    type: isList ? 2 : 1,
    vagueSearch,
    lat: latitude,
    lng: longitude,
    productType: 1,
    sortList: row.filter((tab) => tab.isSort).map((tab) => ({ property: tab.field, direction: String(tab.selectValue) })),
    ...(!isList && { region: String(chosen('region')), distance: parseInt(String(chosen('distance'))) || '' }),
    serviceCategory: chosen('serviceCategory') as string[],
    ...(scale && { enterpriseScale: scale }),
  }
}

/** The sizes of the factories that were found. */
export const scalesOf = (rows: ServiceEnterprise[]): string[] =>
  scaleNames.filter((_, i) => rows.some(({ enterpriseScale }) => enterpriseScale?.key === i + 1))
