import { platformSystemid } from '@/http/common'
import type { Access, Page } from '@/shell/page'
import type { Store, UnitRecord } from '@/store'
import { toModelRole, type ModelRole } from '@/store/model-role'
import { getImgByCache } from './images'

interface Caller extends Pick<Store, 'vUserInfo' | 'vUserUnitSelectedList'> {
  $d: HelperObject
}

/** The enterprise selected last; if it is disabled or gone, the first enabled one. Without a selection, the first one. */
export function chooseUnit(units: UnitRecord[], last?: Partial<UnitRecord>): Partial<UnitRecord> {
  if (!last?.uniqueCode) return units[0] ?? {}
  const open = units.filter(({ disabled }) => !disabled)
  return open.find(({ uniqueCode }) => uniqueCode === last.uniqueCode) ?? open[0] ?? {}
}

/** The enterprise of a page: that of its record, else the one in which it was opened, even if the user no longer belongs to it. */
export function unitOf(page: Page | undefined, { vUnits, vCurrentUnit }: Pick<Store, 'vUnits' | 'vCurrentUnit'>): Partial<UnitRecord> {
  const { access, unit = vCurrentUnit }: { access?: Access; unit?: Partial<UnitRecord> } = page ?? {}
  const code = access?.systemid
  if (!code || code === platformSystemid || code === unit.uniqueCode) return unit
  return vUnits.find(({ uniqueCode }) => uniqueCode === code) ?? { uniqueCode: code }
}

/** The user's role in the trade models, as it was when the page was opened. */
export const modelRoleOf = (page: Page | undefined, store: ModelRole): ModelRole =>
  toModelRole((page?.unit?.seat as ModelRole | undefined) ?? store)

/** Applies the role that the user has just selected in a trade model to this page and the pages that it opens. */
export function adoptModelRole({ $page, $store }: { $page: Page; $store: ModelRole }): void {
  if ($page.unit) $page.unit = { ...$page.unit, seat: toModelRole($store) }
}

/** Stores a new list of the user's enterprises and determines the current one. */
export function storeUnits(vm: Caller, phone: string, units: UnitRecord[]): Partial<UnitRecord> {
  const list = units.map((unit) => ({ ...unit, src: getImgByCache(unit.id, vm, { type: 'orgLogo' }) }))
  const current = chooseUnit(list, vm.vUserUnitSelectedList[phone])
  vm.$d.setStore('vUnits', list)
  vm.$d.setStore('vCurrentUnit', current)
  vm.$d.setStore('vUserUnitSelectedList', { ...vm.vUserUnitSelectedList, [phone]: current })
  return current
}

/** Switches to another enterprise, with the tab pages and the page on which the user selects it. */
export function switchUnit(vm: Caller & { $page: Page }, unit: UnitRecord): void {
  if (vm.$page.unit) vm.$page.unit = unit
  const phone = vm.vUserInfo.attributes?.phone ?? ''
  vm.$d.setStore('vCurrentUnit', unit)
  vm.$d.setStore('vUserUnitSelectedList', { ...vm.vUserUnitSelectedList, [phone]: unit })
  vm.$d.setStore('vAggregationMsg', undefined)
  vm.$d.setStore('vUpdatePortalData', 'all')
  vm.$d.setStore(`vIdentity4Service.${phone}`, {})
}
