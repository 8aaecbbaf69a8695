import type { ComponentCustomProperties } from 'vue'
import type { Store, UnitRecord } from '@/store'
import { getImgByCache } from './images'

interface Caller extends Pick<Store, 'vUserInfo' | 'vUserUnitSelectedList'> {
  $d: HelperObject
}

/** The unit last chosen, unless it is disabled or gone; whoever never chose gets the first one. */
export function chooseUnit(units: UnitRecord[], last?: Partial<UnitRecord>): Partial<UnitRecord> {
  if (!last?.uniqueCode) return units[0] ?? {}
  const open = units.filter(({ disabled }) => !disabled)
  return open.find(({ uniqueCode }) => uniqueCode === last.uniqueCode) ?? open[0] ?? {}
}

/** The unit that a page is about: what waits for the user may belong to another one than that in which he works. */
export function unitOf({
  $page,
  vUnits,
  vCurrentUnit,
}: Pick<ComponentCustomProperties, '$page' | 'vUnits' | 'vCurrentUnit'>): Partial<UnitRecord> {
  return vUnits.find(({ uniqueCode }) => uniqueCode === $page.access.systemid) ?? vCurrentUnit
}

/** Takes over a fresh list of the user's units and settles in which one the user works. */
export function takeUnits(vm: Caller, phone: string, units: UnitRecord[]): Partial<UnitRecord> {
  const list = units.map((unit) => ({ ...unit, src: getImgByCache(unit.id, vm, { type: 'orgLogo' }) }))
  const current = chooseUnit(list, vm.vUserUnitSelectedList[phone])
  vm.$d.setStore('vUnits', list)
  vm.$d.setStore('vCurrentUnit', current)
  vm.$d.setStore('vUserUnitSelectedList', { ...vm.vUserUnitSelectedList, [phone]: current })
  return current
}

/** The user goes to work in another unit: the pages that show one follow `vCurrentUnit`. */
export function switchUnit(vm: Caller, unit: UnitRecord): void {
  const phone = vm.vUserInfo.attributes?.phone ?? ''
  vm.$d.setStore('vCurrentUnit', unit)
  vm.$d.setStore('vUserUnitSelectedList', { ...vm.vUserUnitSelectedList, [phone]: unit })
  vm.$d.setStore('vAggregationMsg', undefined)
  vm.$d.setStore('vUpdatePortalData', 'all')
  vm.$d.setStore(`vIdentity4Service.${phone}`, {})
}
