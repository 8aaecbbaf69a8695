/*
 * Decides who may take which step in trading. Roles hang on the person's name and count only
 * within unit u1001; requireRole checks a caller against them, and personsWith lists the holders
 * of a role.
 */
import type { RolePerson } from '../../src/http/groups/trading'
import type { Call, World } from '../core'
import { refuse } from '../core'
import { people } from '../people'

export type TradeRole = '工艺员' | '生产负责人' | '仓库管理员' | '业务员' | '质检员' | '财务'

const rolesByPerson: Record<string, TradeRole[]> = {
  李敏: ['工艺员', '生产负责人', '仓库管理员', '业务员', '质检员', '财务'],
  王强: ['仓库管理员', '质检员'],
  吕海波: ['仓库管理员'],
  姜涛: ['工艺员'],
  曹振华: ['生产负责人'],
  蒋文博: ['业务员'],
  韩立军: ['业务员'],
  严冬梅: ['质检员'],
  金晓燕: ['财务'],
}
/**
 * Only these two roles can be looked up by id; another id gives an empty list.
 */
const ids: Record<string, TradeRole> = { '64b8ea87681b643f7b40f7e6': '仓库管理员', '64b8ea87681b643f7b40f7ea': '业务员' }

export const rolesOf = ({ person, unit }: Call): TradeRole[] => (unit.id === 'u1001' ? (rolesByPerson[person.name] ?? []) : [])

/** Refuses a step to users without one of these roles. */
export function requireRole(call: Call, ...roles: TradeRole[]): void {
  // One matching role is enough. The message names the first, so its position matters.
  if (!rolesOf(call).some((role) => roles.includes(role))) refuse(`没有权限，请联系${roles[0]}`)
}

export function personsWith(world: World, unit: string, roleId: string): RolePerson[] {
  const role = ids[roleId]
  if (!role || unit !== 'u1001') return []
  return people(world)
    .persons.filter(({ name }) => rolesByPerson[name]?.includes(role))
    .map(({ id, name, phone }) => ({ id, code: `CH${id.slice(1)}`, name, phone }))
}
