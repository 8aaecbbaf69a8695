import { markRaw, type ComponentCustomProperties } from 'vue'
import type { GeoPoint } from '@/components/kolt-map/types'
import { pageOf } from '@/components/kolt-paging/paged-list'
import { asJson, quiet, noOverlay } from '@/http/endpoints'
import { undefinedIfRefused, serverMessageOf } from '@/http/envelope'
import type { Region, ServiceEnterprise } from '@/http/groups/trading'
import { locateBySatellite, type Position } from '@/shell/location'
import { showToast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import { findCoordinates } from '@/utils/map-service'
import { cityAround } from '@/components/trading/areas'
import { applySelection, listTabs, mapTabs, queryOf, scalesOf, tabOf, type CascadeSelection, type SearchTab } from './tabs'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vtEnterpriseInfo'>

export interface MapResult {
  rows: ServiceEnterprise[]
  /** The factories to zoom to; undefined if the map must not move. */
  rowsToFit?: ServiceEnterprise[]
  /** The searched region, if it has no factories. */
  region?: GeoPoint
}

/** The factory search: holds the filters, and the results for the map and the list. */
export class FactorySearch {
  searchText = ''
  tabs = mapTabs()
  /** The list is open; it has its own filters. */
  isList = false
  /** The search radius in km, or empty; limits the zoom. */
  distance = ''
  state: '' | 'loading' | 'failed' = ''
  /** The error message. */
  failure = ''
  /** The results in the list. */
  rows: ServiceEnterprise[] = []
  mapResult?: MapResult = undefined
  /** The phone's GPS position, and the key of the map service. */
  position?: Position & { mapKey: string } = undefined
  /** What prevents a search: the platform has no map, or the phone's position is unknown. */
  missing: '' | 'map' | 'position' = ''
  enterpriseId = ''
  private ownCity?: Promise<Region | undefined> = undefined
  private prerequisites?: Promise<unknown> = undefined
  /** The filters of the map and of the list, once the user has changed them. */
  private savedTabs: { map?: SearchTab[]; list?: SearchTab[] } = {}
  /** The area of the user's enterprise hasn't been shown yet. */
  private isOwnAreaPending = true
  /** The factory that the user has selected since the search started. */
  private selectedFactoryId = ''
  /** The user has moved the map since then. */
  private hasMoved = false

  constructor(private readonly host: Host) {}

  /** Determines the position and searches near it. */
  start(): Promise<void> {
    this.prerequisites = undefined
    this.missing = ''
    return this.retry()
  }

  /** Results that contain this factory no longer move the map. */
  lockViewOn(enterpriseId: string): void {
    this.selectedFactoryId = enterpriseId
  }

  /** The results of the current search no longer move the map. */
  lockView(): void {
    this.hasMoved = true
  }

  /** Searches again, at first in the city of the user's enterprise. */
  retry(): Promise<void> {
    return this.isOwnAreaPending && !this.isList && !this.missing ? this.showOwnArea() : this.search()
  }

  showList(isList: boolean): void {
    if (this.isList === isList) return
    this.isList = isList
    this.tabs = isList ? (this.savedTabs.list ?? listTabs()) : (this.savedTabs.map ?? mapTabs())
    void this.retry()
  }

  choose(tab: SearchTab, choice: CascadeSelection | string): void {
    if (tab.field === 'distance') this.distance = String(choice).replace('km', '')
    if (tab.field === 'distance' || tab.field === 'region') this.isOwnAreaPending = false
    applySelection(this.tabs, tab, choice)
    this.savedTabs[this.isList ? 'list' : 'map'] = this.tabs
    void this.retry()
  }

  toggleSortOrder(tab: SearchTab): void {
    tab.selectValue = tab.selectValue === 'ASC' ? 'DESC' : 'ASC'
    void this.search()
  }

  /** Waits for the position if it isn't known yet. */
  search(): Promise<void> {
    return this.run(async (isNewest) => {
      if (this.position) await this.applyRows(await this.find(), isNewest)
      else showToast({ title: '未获取到您的定位信息，请开启定位', type: 'error' })
    })
  }

  /** Shows all factories nearby, zoomed to the city of the user's enterprise. */
  private showOwnArea(): Promise<void> {
    return this.run(async (isNewest) => {
      if (!this.position) return
      const allRows = this.find()
      allRows.catch(() => {})
      const city = await this.ownCity
      if (!isNewest()) return
      if (!city) {
        this.isOwnAreaPending = false
        // Without a city the map is empty until the user has set a filter.
        if (this.savedTabs.map) await this.applyRows(await allRows, isNewest)
        return
      }
      this.savedTabs.map = this.tabs
      applySelection(this.tabs, tabOf(this.tabs, 'region')!, { ...city, type: 'city', parentValue: city.parentId })
      const mapRows = allRows.then((rows) => {
        if (isNewest()) this.mapResult = markRaw({ rows })
        return rows
      })
      const [rows, all] = await Promise.all([this.find(), mapRows])
      await this.applyRows(rows, isNewest, all)
    })
  }

  private async run(work: (isNewest: () => boolean) => Promise<void>): Promise<void> {
    const isNewest = trackLatest(this)
    this.state = 'loading'
    this.selectedFactoryId = ''
    this.hasMoved = false
    try {
      await (this.prerequisites ??= Promise.all([this.loadEnterprise(), this.loadPosition()]))
      if (isNewest()) await work(isNewest)
      if (isNewest()) this.state = ''
    } catch (failure) {
      if (!isNewest()) return
      this.failure = serverMessageOf(failure) || '工厂没有加载成功'
      this.prerequisites = undefined
      this.state = 'failed'
    }
  }

  private async find(): Promise<ServiceEnterprise[]> {
    const query = queryOf(this.tabs, this.isList, this.searchText, this.position!)
    return pageOf(await this.host.$d.api.trading.getServiceEnterpriseList(query, [], quiet, asJson)).rows
  }

  private async applyRows(rows: ServiceEnterprise[], isNewest: () => boolean, allRows: ServiceEnterprise[] = []): Promise<void> {
    if (!isNewest()) return
    const { tabs, isList, position } = this
    const scale = tabOf(tabs, 'enterpriseScale')!
    if (!scale.selectValue && !tabOf(tabs, 'serviceCategory')!.selectValue.length) scale.content = scalesOf(rows)
    if (isList) return void (this.rows = markRaw(rows))
    this.isOwnAreaPending = false
    const city = tabOf(tabs, 'region')!.selection?.city
    const region = rows.length || !city ? undefined : await findCoordinates(city, position!.mapKey).catch(() => undefined)
    if (!isNewest()) return
    const mapRows = allRows.length ? allRows : rows
    const isViewLocked = this.hasMoved || mapRows.some(({ enterpriseId }) => enterpriseId === this.selectedFactoryId)
    this.mapResult = markRaw({ rows: mapRows, rowsToFit: isViewLocked ? undefined : rows, region })
  }

  private async loadEnterprise(): Promise<void> {
    const { id = '', enterpriseAddressAdminId: area } = (await undefinedIfRefused(this.host.vtEnterpriseInfo())) ?? {}
    this.enterpriseId = id
    this.ownCity = area ? undefinedIfRefused(cityAround(this.host.$d, area)) : undefined
    this.ownCity?.catch(() => {})
  }

  private async loadPosition(): Promise<void> {
    if (this.position) return
    const { $d } = this.host
    const position = locateBySatellite().catch(() => undefined)
    type Maps = { gdmap_instance?: { configs?: { webServiceKey: string } } }
    const { gdmap_instance: map } = (await $d.api.form.getMapInstance<Maps | null>({}, [], noOverlay)) ?? {}
    const found = map && (await position)
    this.missing = found ? '' : map ? 'position' : 'map'
    if (found) this.position = { ...found, mapKey: map.configs?.webServiceKey ?? '' }
    else if (!map) showToast({ title: '不存在地图集成', type: 'error' })
  }
}
