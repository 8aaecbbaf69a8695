/*
 * Decides who may do what in the waste oil model, by the caller's unit and name. `requireRole`
 * refuses the wrong side first, then people without a suitable role; the same name can have other
 * roles in another unit.
 */
import { refuse, type Call } from '../core'

/** The roles of people in the waste oil model. 澄湖 is the recycler, 青禾 the producer. */
const rolesByUnit: Record<string, Record<string, string[]>> = {
  u1001: { 李敏: ['管理员'], 王强: ['业务员'], 金晓燕: ['合同管理员'] },
  u1002: { 李敏: ['业务员'], 苏婉清: ['管理员'], 韦佳: ['合同管理员'] },
}
export const recycler = 'u1001'
export const producer = 'u1002'
export const staffRoles = ['管理员', '业务员']

export const rolesOf = ({ person, unit }: Call): string[] => rolesByUnit[unit.id]?.[person.name] ?? []
export const isRecycler = ({ unit }: Call): boolean => unit.id === recycler

/**
 * One of `roles` is enough. The refusal names the first, so it must be the one to ask. Without
 * `side`, both sides pass.
 */
export function requireRole(call: Call, side: 'recycler' | 'producer' | undefined, ...roles: string[]): void {
  if (side && isRecycler(call) !== (side === 'recycler'))
    refuse(side === 'recycler' ? '只有回收企业可以进行此操作' : '只有产废企业可以进行此操作')
  if (!rolesOf(call).some((role) => roles.includes(role))) refuse(`没有权限，请联系${roles[0]}`)
}
