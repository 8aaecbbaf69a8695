/*
 * Derives sides, roles and waste-oil tabs from five store fields. The getters take the seat as an
 * argument, so they work on the whole state as well as on a copy from `toSeat`.
 */
import { factorySide, wasteProducer, wasteRecycler } from '@/utils/models'
import type { State } from './state'
import { wasteOilTabs } from './tabs'

/** On which side, and in which roles, somebody takes part in the trade models. */
export type Seat = Pick<State, 'vtCurrentEcId' | 'vtTabbar' | 'vWCurrentEcId' | 'vWRoleList' | 'vRscueModelRole'>

/**
 * Shallow copy: the tab and role arrays are still shared with the source.
 */
export const toSeat = ({ vtCurrentEcId, vtTabbar, vWCurrentEcId, vWRoleList, vRscueModelRole }: Seat): Seat => ({
  vtCurrentEcId,
  vtTabbar,
  vWCurrentEcId,
  vWRoleList,
  vRscueModelRole,
})

const hasRole = (seat: Seat, name: string) => seat.vWRoleList.some((role) => role.name === name)

export const seatGetters = {
  // Any id other than `factorySide` counts as customer, so exactly one of this pair is true.
  vtIsCustomer: (seat: Seat) => seat.vtCurrentEcId !== factorySide,
  vtIsServer: (seat: Seat) => seat.vtCurrentEcId === factorySide,
  // Here both can be false, for an id that is neither constant.
  vWIsCustomer: (seat: Seat) => seat.vWCurrentEcId === wasteProducer,
  vWIsServer: (seat: Seat) => seat.vWCurrentEcId === wasteRecycler,
  vWIsAdmin: (seat: Seat) => hasRole(seat, '管理员'),
  vWIsBusiness: (seat: Seat) => hasRole(seat, '业务员'),
  vWIsContractAdmin: (seat: Seat) => hasRole(seat, '合同管理员'),
  vWTabbar: (seat: Seat) => wasteOilTabs(hasRole(seat, '管理员') || hasRole(seat, '业务员'), seat.vWCurrentEcId === wasteRecycler),
}
