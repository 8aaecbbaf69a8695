import { platform } from '@/http/common'
import type { Access, Page } from '@/shell/page'
import type { Store, UnitRecord } from '@/store'
import { toModelRole, type ModelRole } from '@/store/model-role'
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

/** The unit for which a page works: that of its record, else the one in which it was opened, also when he no longer belongs to it. */
export function unitOf(page: Page | undefined, { vUnits, vCurrentUnit }: Pick<Store, 'vUnits' | 'vCurrentUnit'>): Partial<UnitRecord> {
  const { access, unit = vCurrentUnit }: { access?: Access; unit?: Partial<UnitRecord> } = page ?? {}
  const code = access?.systemid
  if (!code || code === platform || code === unit.uniqueCode) return unit
  return vUnits.find(({ uniqueCode }) => uniqueCode === code) ?? { uniqueCode: code }
}

/** What somebody is in the trade models, for a page: that with which it was opened. */
export const modelRoleOf = (page: Page | undefined, store: ModelRole): ModelRole =>
  toModelRole((page?.unit?.seat as ModelRole | undefined) ?? store)

/** Somebody has just said, in this page, what he is in a trade model: it follows him, as do the pages that it opens. */
export function adoptModelRole({ $page, $store }: { $page: Page; $store: ModelRole }): void {
  if ($page.unit) $page.unit = { ...$page.unit, seat: toModelRole($store) }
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

/** The user goes to work in another unit: the tabs follow, and the page in which he says so. */
export function switchUnit(vm: Caller & { $page: Page }, unit: UnitRecord): void {
  if (vm.$page.unit) vm.$page.unit = unit
  const phone = vm.vUserInfo.attributes?.phone ?? ''
  vm.$d.setStore('vCurrentUnit', unit)
  vm.$d.setStore('vUserUnitSelectedList', { ...vm.vUserUnitSelectedList, [phone]: unit })
  vm.$d.setStore('vAggregationMsg', undefined)
  vm.$d.setStore('vUpdatePortalData', 'all')
  vm.$d.setStore(`vIdentity4Service.${phone}`, {})
}
