/*
 * Derives from a few stored fields which side the user is on in each trade model and what their
 * roles allow. The getters keep no state of their own and take the fields as an argument.
 */
import { factorySide, wasteProducer, wasteRecycler } from '@/utils/models'
import type { State } from './state'
import { wasteOilTabs } from './tabs'

/** The user's side and roles in the trade models. */
export type ModelRole = Pick<State, 'vtCurrentEcId' | 'vtTabbar' | 'vWCurrentEcId' | 'vWRoleList' | 'vRscueModelRole'>

export const toModelRole = ({ vtCurrentEcId, vtTabbar, vWCurrentEcId, vWRoleList, vRscueModelRole }: ModelRole): ModelRole => ({
  vtCurrentEcId,
  vtTabbar,
  vWCurrentEcId,
  vWRoleList,
  vRscueModelRole,
})

/**
 * Compares whole names: someone with only '合同管理员' is not an admin, although that name contains
 * '管理员'.
 */
const hasRole = (modelRole: ModelRole, name: string) => modelRole.vWRoleList.some((role) => role.name === name)

export const modelRoleGetters = {
  // Any value but `factorySide` makes a customer, even an unset one. The waste-oil pair below
  // differs: both can be false.
  vtIsCustomer: (modelRole: ModelRole) => modelRole.vtCurrentEcId !== factorySide,
  vtIsServer: (modelRole: ModelRole) => modelRole.vtCurrentEcId === factorySide,
  vWIsCustomer: (modelRole: ModelRole) => modelRole.vWCurrentEcId === wasteProducer,
  vWIsServer: (modelRole: ModelRole) => modelRole.vWCurrentEcId === wasteRecycler,
  vWIsAdmin: (modelRole: ModelRole) => hasRole(modelRole, '管理员'),
  vWIsBusiness: (modelRole: ModelRole) => hasRole(modelRole, '业务员'),
  vWIsContractAdmin: (modelRole: ModelRole) => hasRole(modelRole, '合同管理员'),
  vWTabbar: (modelRole: ModelRole) =>
    wasteOilTabs(hasRole(modelRole, '管理员') || hasRole(modelRole, '业务员'), modelRole.vWCurrentEcId === wasteRecycler),
}
