import { perWorld, type Session, type World } from './frame'

/** An enterprise. `uniqueCode` is the `systemid` of its calls. */
export interface Unit {
  id: string
  uniqueCode: string
  name: string
  disabled: boolean
}

export interface Person {
  /** The main identity. */
  id: string
  accountId: string
  name: string
  phone: string
  password: string
}

/** The place of a person in an enterprise. */
export interface Seat {
  person: string
  unit: string
  identityId: string
  department: string
  post: string
  roles: Role[]
}

export type Role = '管理员' | '主管' | '员工'

/** What the calls of pages without an enterprise carry as `systemid`. */
export const platformCode = 'raruzovezer'

export const people = perWorld(() => ({
  units: [
    { id: 'u1001', uniqueCode: 'velomirask', name: '苏州澄湖精密机械有限公司', disabled: false },
    { id: 'u1002', uniqueCode: 'dranokeliv', name: '杭州青禾商贸有限公司', disabled: false },
    { id: 'u1003', uniqueCode: 'sutivarone', name: '无锡远帆仓储有限公司', disabled: true },
  ] as Unit[],
  persons: [
    { id: 'p2001', accountId: 'a2001', name: '李敏', phone: '13800000001', password: 'qilan123' },
    { id: 'p2002', accountId: 'a2002', name: '王强', phone: '13800000002', password: 'qilan123' },
    { id: 'p2003', accountId: 'a2003', name: '赵新', phone: '13800000003', password: 'qilan123' },
  ] as Person[],
  seats: [
    { person: 'p2001', unit: 'u1001', identityId: 'i3001', department: '运营中心', post: '运营总监', roles: ['管理员', '主管', '员工'] },
    { person: 'p2001', unit: 'u1002', identityId: 'i3002', department: '财务部', post: '财务主管', roles: ['主管', '员工'] },
    { person: 'p2001', unit: 'u1003', identityId: 'i3003', department: '综合部', post: '顾问', roles: ['员工'] },
    { person: 'p2002', unit: 'u1001', identityId: 'i3004', department: '仓储部', post: '仓库管理员', roles: ['员工'] },
  ] as Seat[],
  sessions: [] as Session[],
}))

export function login(world: World, person: Person): Session {
  const session = { id: crypto.randomUUID(), token: crypto.randomUUID().replaceAll('-', ''), person }
  people(world).sessions.push(session)
  return session
}
