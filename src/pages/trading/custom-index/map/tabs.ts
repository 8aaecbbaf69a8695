/*
 * Holds the filters of the factory search as plain tab objects and turns them into a request. The
 * map filters by region or distance, whereas the list sorts by grade and distance; both share the
 * filters for processing and size. `applySelection` writes a choice into the tabs in place,
 * `titleOf` derives the text to display from them, and `queryOf` reads them together with the
 * position. The found factories flow back through `scalesOf`, which narrows the sizes on offer.
 */
import type { ProcessCategory, Region, ServiceEnterprise } from '@/http/groups/trading'
import type { Position } from '@/shell/location'

/** A selection in `Cascade`: a city (none for the whole country), or kinds of processing. */
export interface CitySelection extends Partial<Region> {
  type: 'city'
  /** The id of the province. */
  parentValue?: string
}
export interface ProcessSelection extends Partial<ProcessCategory> {
  type: 'product'
  city?: undefined
  parentValue: string[]
  data: { child: string; parent: string }[]
}
export type CascadeSelection = CitySelection | ProcessSelection

/** One filter or sort order of the search panel. */
export interface SearchTab {
  name: string
  field: 'region' | 'distance' | 'serviceCategory' | 'enterpriseScale' | 'grade'
  /** Opened by a tap. */
  component?: 'Cascade' | 'DropDown'
  content?: string[]
  /** A tap reverses the sort order. */
  isSort?: boolean
  /**
   * An array of ids for `serviceCategory`, even when empty, and a string for the other fields.
   * Sort tabs hold 'ASC' or 'DESC' here.
   */
  selectValue: string | string[]
  selection?: CascadeSelection
}

/**
 * The order matters: a size's key is its index plus 1, both in the query and in the results.
 */
export const scaleNames = ['微型企业', '小型企业', '中型企业', '大型企业', '特大企业']

/**
 * A function, not a constant, because `applySelection` changes the tabs in place and the map and
 * the list must not share them.
 */
const commonTabs = (): SearchTab[] => [
  { name: '生产工艺', field: 'serviceCategory', component: 'Cascade', selectValue: [] },
  { name: '企业规模', field: 'enterpriseScale', component: 'DropDown', content: scaleNames, selectValue: '' },
]
export const mapTabs = (): SearchTab[] => [
  { name: '区域', field: 'region', component: 'Cascade', selectValue: '' },
  { name: '距离', field: 'distance', component: 'DropDown', content: ['5km', '10km', '20km', '50km'], selectValue: '' },
  ...commonTabs(),
]
export const listTabs = (): SearchTab[] => [
  { name: '评分', field: 'grade', isSort: true, selectValue: 'ASC' },
  { name: '距离', field: 'distance', isSort: true, selectValue: 'ASC' },
  ...commonTabs(),
]

export const tabOf = (tabs: SearchTab[], field: SearchTab['field']) => tabs.find((tab) => tab.field === field)

export function titleOf({ name, field, isSort, selectValue, selection }: SearchTab): string {
  if (field === 'region') return selection?.name ?? '全国'
  if (field === 'serviceCategory') return selection?.name ?? name
  // A sort tab keeps its name, since its value is only a direction.
  return (!isSort && String(selectValue)) || name
}

/** Region and distance exclude each other. */
export function applySelection(tabs: SearchTab[], tab: SearchTab, choice: CascadeSelection | string): void {
  const other = tabOf(tabs, tab.field === 'region' ? 'distance' : 'region')
  // The list has no region tab, so nothing is cleared there.
  if (other && (tab.field === 'region' || tab.field === 'distance')) Object.assign(other, { selectValue: '', selection: undefined })
  if (typeof choice === 'string') tab.selectValue = choice
  else {
    tab.selection = choice
    // The whole country has no id and becomes '', which also clears an earlier city.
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
  /**
   * '10km' becomes 10, and no choice becomes ''. The list omits it because its distance tab holds
   * a direction.
   */
  distance?: number | ''
  serviceCategory?: string[]
  enterpriseScale?: number
}

export function queryOf(tabs: SearchTab[], isList: boolean, vagueSearch: string, { latitude, longitude }: Position): FactorySearchQuery {
  const chosen = (field: SearchTab['field']) => tabOf(tabs, field)?.selectValue
  // '中型企业' has index 2 and gives 3. Without a choice, indexOf gives -1 and the sum is 0, so the
  // spread below adds no `enterpriseScale`.
  const scale = scaleNames.indexOf(String(chosen('enterpriseScale'))) + 1
  return {
    page: 1,
    size: 10,
    type: isList ? 2 : 1,
    vagueSearch,
    lat: latitude,
    lng: longitude,
    productType: 1,
    sortList: tabs.filter((tab) => tab.isSort).map((tab) => ({ property: tab.field, direction: String(tab.selectValue) })),
    ...(!isList && { region: String(chosen('region')), distance: parseInt(String(chosen('distance'))) || '' }),
    serviceCategory: chosen('serviceCategory') as string[],
    ...(scale && { enterpriseScale: scale }),
  }
}

/** The sizes that occur among the results. */
export const scalesOf = (rows: ServiceEnterprise[]): string[] =>
  scaleNames.filter((_, i) => rows.some(({ enterpriseScale }) => enterpriseScale?.key === i + 1))
