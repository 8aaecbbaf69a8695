import { markRaw, type ComponentCustomProperties } from 'vue'
import type { GeoPoint } from '@/components/kolt-map/types'
import { pageOf } from '@/components/kolt-paging/paged-list'
import { asJson, quiet, noOverlay } from '@/http/endpoints'
import { undefinedIfRefused, serverMessageOf } from '@/http/envelope'
import type { Region, ServiceEnterprise } from '@/http/groups/trading'
import { locateBySatellite, type Position } from '@/shell/location'
import { showToast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import { spotAt } from '@/utils/map-service'
import { cityAround } from '@/components/trading/areas'
import { choose, listTabs, mapTabs, queryOf, scalesOf, tabOf, type CascadeReport, type SearchTab } from './tabs'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vtEnterpriseInfo'>

export interface FactoriesOnMap {
  rows: ServiceEnterprise[]
  /** Those that come into view; nothing as long as the view stays. */
  framed?: ServiceEnterprise[]
  /** Where none were found. */
  region?: GeoPoint
}

/** The search for factories: the panel above sets what is wanted, the map and the list show what was found. */
export class FactorySearch {
  word = ''
  tabs = mapTabs()
  /** The list is open; it has tabs of its own. */
  isList = false
  /** Kilometres, or nothing; they limit how close the map comes. */
  distance = ''
  state: '' | 'loading' | 'failed' = ''
  /** Why nothing could be looked for. */
  failure = ''
  /** What the list shows. */
  rows: ServiceEnterprise[] = []
  onMap?: FactoriesOnMap = undefined
  /** Where the phone is, as satellites count, and the key with which the map service finds places. */
  place?: Position & { mapKey: string } = undefined
  /** Without it no factories are found: the platform has no map, or the phone does not tell where it is. */
  lacks: '' | 'map' | 'position' = ''
  enterpriseId = ''
  private ownCity?: Promise<Region | undefined> = undefined
  private known?: Promise<unknown> = undefined
  /** The tabs of the map and of the list, once something has been chosen there. */
  private remembered: { map?: SearchTab[]; list?: SearchTab[] } = {}
  /** The map still has to show the surroundings of the user's enterprise. */
  private isFirst = true
  /** The factory that the user has chosen since the search has begun. */
  private lookedAt = ''
  /** He has moved the map since then. */
  private hasMoved = false

  constructor(private readonly host: Host) {}

  /** Looks for the user, and for the factories around him. */
  start(): Promise<void> {
    this.known = undefined
    this.lacks = ''
    return this.retry()
  }

  /** The user looks at one factory now: an answer that also has it moves the map no more. */
  lockViewOn(enterpriseId: string): void {
    this.lookedAt = enterpriseId
  }

  /** He looks around by himself: what is still on its way leaves the map where it is. */
  lockView(): void {
    this.hasMoved = true
  }

  /** Looks once more, at first in the city of the user's enterprise. */
  retry(): Promise<void> {
    return this.isFirst && !this.isList && !this.lacks ? this.showOwnArea() : this.search()
  }

  show(isList: boolean): void {
    if (this.isList === isList) return
    this.isList = isList
    this.tabs = isList ? (this.remembered.list ?? listTabs()) : (this.remembered.map ?? mapTabs())
    void this.retry()
  }

  choose(tab: SearchTab, choice: CascadeReport | string): void {
    if (tab.field === 'distance') this.distance = String(choice).replace('km', '')
    if (tab.field === 'distance' || tab.field === 'region') this.isFirst = false
    choose(this.tabs, tab, choice)
    this.remembered[this.isList ? 'list' : 'map'] = this.tabs
    void this.retry()
  }

  turnRound(tab: SearchTab): void {
    tab.selectValue = tab.selectValue === 'ASC' ? 'DESC' : 'ASC'
    void this.search()
  }

  /** Whoever asks before the phone knows where it is gets his answer once it does. */
  search(): Promise<void> {
    return this.run(async (isNewest) => {
      if (this.place) await this.take(await this.find(), isNewest)
      else showToast({ title: '未获取到您的定位信息，请开启定位', type: 'error' })
    })
  }

  /** All factories around, with the city of the user's enterprise in view. */
  private showOwnArea(): Promise<void> {
    return this.run(async (isNewest) => {
      if (!this.place) return
      const around = this.find()
      around.catch(() => {})
      const city = await this.ownCity
      if (!isNewest()) return
      if (!city) {
        this.isFirst = false
        // Without a city the map begins empty, until he has chosen something.
        if (this.remembered.map) await this.take(await around, isNewest)
        return
      }
      this.remembered.map = this.tabs
      choose(this.tabs, tabOf(this.tabs, 'region')!, { ...city, type: 'city', parentValue: city.parentId })
      const drawn = around.then((rows) => {
        if (isNewest()) this.onMap = markRaw({ rows })
        return rows
      })
      const [rows, all] = await Promise.all([this.find(), drawn])
      await this.take(rows, isNewest, all)
    })
  }

  private async run(work: (isNewest: () => boolean) => Promise<void>): Promise<void> {
    const isNewest = trackLatest(this)
    this.state = 'loading'
    this.lookedAt = ''
    this.hasMoved = false
    try {
      await (this.known ??= Promise.all([this.findEnterprise(), this.findPlace()]))
      if (isNewest()) await work(isNewest)
      if (isNewest()) this.state = ''
    } catch (failure) {
      if (!isNewest()) return
      this.failure = serverMessageOf(failure) || '工厂没有加载成功'
      this.known = undefined
      this.state = 'failed'
    }
  }

  private async find(): Promise<ServiceEnterprise[]> {
    const query = queryOf(this.tabs, this.isList, this.word, this.place!)
    return pageOf(await this.host.$d.api.trading.getServiceEnterpriseList(query, [], quiet, asJson)).rows
  }

  private async take(rows: ServiceEnterprise[], isNewest: () => boolean, around: ServiceEnterprise[] = []): Promise<void> {
    if (!isNewest()) return
    const { tabs, isList, place } = this
    const scale = tabOf(tabs, 'enterpriseScale')!
    if (!scale.selectValue && !tabOf(tabs, 'serviceCategory')!.selectValue.length) scale.content = scalesOf(rows)
    if (isList) return void (this.rows = markRaw(rows))
    this.isFirst = false
    const city = tabOf(tabs, 'region')!.extraData?.city
    const region = rows.length || !city ? undefined : await spotAt(city, place!.mapKey).catch(() => undefined)
    if (!isNewest()) return
    const drawn = around.length ? around : rows
    const stays = this.hasMoved || drawn.some(({ enterpriseId }) => enterpriseId === this.lookedAt)
    this.onMap = markRaw({ rows: drawn, framed: stays ? undefined : rows, region })
  }

  private async findEnterprise(): Promise<void> {
    const { id = '', enterpriseAddressAdminId: area } = (await undefinedIfRefused(this.host.vtEnterpriseInfo())) ?? {}
    this.enterpriseId = id
    this.ownCity = area ? undefinedIfRefused(cityAround(this.host.$d, area)) : undefined
    this.ownCity?.catch(() => {})
  }

  private async findPlace(): Promise<void> {
    if (this.place) return
    const { $d } = this.host
    const position = locateBySatellite().catch(() => undefined)
    type Maps = { gdmap_instance?: { configs?: { webServiceKey: string } } }
    const { gdmap_instance: map } = (await $d.api.form.getMapInstance<Maps | null>({}, [], noOverlay)) ?? {}
    const found = map && (await position)
    this.lacks = found ? '' : map ? 'position' : 'map'
    if (found) this.place = { ...found, mapKey: map.configs?.webServiceKey ?? '' }
    else if (!map) showToast({ title: '不存在地图集成', type: 'error' })
  }
}
