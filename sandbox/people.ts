/*
 * Builds the sample enterprises, people and memberships of a world and answers who belongs where.
 * The builder runs in a fixed order: enterprises, sample persons, staff, partner contacts, posts
 * for external people, relations. Ids are derived from the current length of the lists, so moving
 * a step or an entry renumbers what comes after it. Records refer to each other by id, while a
 * session holds the person object itself. Lookups, new accounts and logins all work on the same
 * lists.
 */
import type { HeartbeatResponse } from '../src/http/groups/org'
import { ensureFound, perWorld, type Call, type Session, type World } from './core'
import { avatar, picture } from './pictures'
import type { Unit, Person, Membership, Department, Post, Role, Relation } from './records'
import { companies, pick } from './sample'

/** The `systemid` in requests of pages without an enterprise. */
export const platformCode = 'raruzovezer'
/** The platform's own app, open to all logged-in users. */
export const platformApp = 'platform'
export const shopApp = '6204b50edd10bc703b005e65'
/** The platform's own apps, and the form that collects payments for one of them, are open to all logged-in users. */
export const openToAll = new Set<string | undefined>([platformApp, shopApp, 'reservation'])
/**
 * Not among the `units` of a world, so a search there by `platformCode` finds nothing.
 */
const platform: Unit = { id: 'u1', uniqueCode: platformCode, name: '企业服务平台', logo: '', disabled: false }
/**
 * Builds a membership on the fly, without storing it. Person `p001` gets the id `vp001`, with no
 * department, post or roles.
 */
export const platformVisitor = (person: Person): { unit: Unit; membership: Membership } => ({
  unit: platform,
  membership: { id: `v${person.id}`, person: person.id, unit: platform.id, department: '', post: '', roles: [] },
})
export const samplePassword = 'qilan123'

const [first, second, third] = ['velomirask', 'dranokeliv', 'sutivarone']
/**
 * Enterprise code → department → members as "name/title", separated by spaces. A department
 * written "parent/child" must come after its parent, because the parent is looked up among those
 * already created.
 */
const staff: Record<string, Record<string, string>> = {
  [first!]: {
    总经办: '陈国栋/总经理 沈佳怡/总经理助理',
    运营中心: '李敏/运营总监 周岚/运营专员 许家豪/数据分析师',
    '运营中心/客户服务部': '何静/客服主管 施雨桐/客服专员 苗青/客服专员',
    销售部: '郑志远/销售经理 冯雅琴/大客户经理 蒋文博/销售工程师 韩立军/销售工程师 陶然/商务助理',
    采购部: '褚卫东/采购经理 杨雪/采购专员 俞敏/采购专员',
    仓储部: '朱明辉/仓储主管 王强/仓库管理员 吕海波/仓库管理员 魏国强/叉车司机',
    生产部: '曹振华/生产经理 姜涛/计划员',
    '生产部/机加工车间': '张伟/车间主任 马超群/数控操作工 方正/数控操作工 鲁大勇/钳工',
    '生产部/装配车间': '谢俊杰/车间主任 潘长江/装配工 葛红/装配工',
    质量部: '秦岚/质量经理 严冬梅/检验员 范思远/检验员',
    财务部: '孔令仪/财务经理 金晓燕/会计 彭丽华/出纳',
    人力行政部: '卫思琪/人事主管 邹婷/行政专员',
  },
  [second!]: {
    总经办: '苏婉清/总经理',
    财务部: '李敏/财务主管 韦佳/会计',
    贸易部: '华子轩/贸易经理 戚薇/外贸业务员 喻伟民/单证员',
  },
  [third!]: { 综合部: '李敏/顾问 吴晓梅/综合部经理' },
}
/**
 * Overrides for the generated values. These persons are created before all others, so they get the
 * ids `p001` to `p003` in this order.
 */
const samplePersons: Record<string, Partial<Person>> = {
  李敏: { phone: '13800000001', idNumber: '320502198806125023' },
  王强: { phone: '13800000002', authState: 1, idNumber: '' },
  赵新: { phone: '13800000003', authState: 1, idNumber: '' },
}
/**
 * Last characters of names that get `sex` 1; a new name ending in another character gets 0.
 */
const women = '敏怡岚静桐青琴然雪燕仪梅华琪婷清佳薇红'

/**
 * Two names for each of the eight partners with staff, taken in order.
 */
const contacts = '钱立新 孙雅婷 唐建平 费晓东 薛佩佩 雷震 贺兰芝 汤志强 殷素素 罗永辉 毕小红 郝建军 安然 常乐天 于慧敏 傅国华'.split(' ')
/** The department of external people in an enterprise. */
export const externalResources = '外部资源'

/** A number with a valid check digit. */
function idNumberOf(i: number): string {
  // Gives 17 digits as long as `i` is below 900, since the last part must keep three digits. For 0
  // the result is 32050219700110100.
  const digits = `320502${1970 + (i % 30)}0${1 + (i % 9)}1${i % 10}${String(100 + i)}`
  const weights = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]
  // The weighted sum modulo 11 selects the check character. For `i` = 0 the sum is 152, the
  // remainder 9, and position 9 holds "3".
  return digits + '10X98765432'[weights.reduce((sum, weight, at) => sum + weight * Number(digits[at]), 0) % 11]
}

/** The enterprises, people and memberships of a world, initially the samples. */
export const people = perWorld(() => {
  // The order matters: the first three have the staff above, and the partners are selected below
  // by their position in this list.
  const units: Unit[] = [
    { id: 'u1001', uniqueCode: first!, name: '苏州澄湖精密机械有限公司', logo: picture('logo', 'gear-six', '澄湖精密'), disabled: false },
    { id: 'u1002', uniqueCode: second!, name: '杭州青禾商贸有限公司', logo: picture('logo', 'leaf', '青禾'), disabled: false },
    { id: 'u1003', uniqueCode: third!, name: '无锡远帆仓储有限公司', logo: picture('logo', 'package', '远帆'), disabled: true },
    ...companies.map((name, i) => ({
      id: `u${2001 + i}`,
      uniqueCode: `partner${String(i + 1).padStart(3, '0')}`,
      name,
      logo: picture('logo', pick(['buildings', 'gear-six', 'lightning', 'truck', 'stack', 'leaf', 'package'], i), name),
      disabled: i === 11,
    })),
  ]
  const persons: Person[] = []
  const departments: Department[] = []
  const posts: Post[] = []
  const memberships: Membership[] = []

  // Returns the existing person of that name, so someone listed in several enterprises is one
  // account with several memberships. Two different people therefore can't share a name here.
  function person(name: string): Person {
    const found = persons.find((it) => it.name === name)
    if (found) return found
    const number = String(persons.length + 1).padStart(3, '0')
    const newPerson: Person = {
      id: `p${number}`,
      identityId: `m${number}`,
      accountId: `a${number}`,
      name,
      phone: `13912345${number}`,
      password: samplePassword,
      logo: avatar(name),
      authState: 0,
      idNumber: idNumberOf(persons.length),
      sex: women.includes(name.at(-1)!) ? 1 : 0,
      ...samplePersons[name],
    }
    persons.push(newPerson)
    return newPerson
  }

  for (const name of Object.keys(samplePersons)) person(name)
  for (const [code, groups] of Object.entries(staff)) {
    // The keys of `staff` must match the codes of the units above, or this lookup fails.
    const unit = units.find(({ uniqueCode }) => uniqueCode === code)!.id
    for (const [path, members] of Object.entries(groups)) {
      // Reversed so that the department's own name comes first. "生产部/装配车间" gives 装配车间 with the
      // parent 生产部; a path without a slash leaves `parentName` undefined and finds no parent.
      const [name, parentName] = path.split('/').reverse()
      const department = {
        id: `d${departments.length + 101}`,
        unit,
        name: name!,
        parent: departments.find((it) => it.unit === unit && it.name === parentName)?.id,
      }
      departments.push(department)
      for (const member of members.split(' ')) {
        const [personName, title] = member.split('/') as [string, string]
        // Members with the same title in a department share one post.
        let post = posts.find((it) => it.department === department.id && it.name === title)
        if (!post) posts.push((post = { id: `o${posts.length + 101}`, unit, department: department.id, name: title }))
        // The second test takes out titles that only look like leaders: 总经理助理 contains 总, and
        // 大客户经理 ends in 经理.
        const isLeader = /总|经理$|主管|主任/.test(title) && !/助理|客户经理/.test(title)
        // Roles add up: 总经理 gets all three, 销售经理 is 员工 and 主管, 会计 is only 员工. The `^` and `$` keep
        // 总经理助理 from becoming 管理员.
        const roles: Role[] = [
          '员工',
          ...(isLeader ? (['主管'] as const) : []),
          ...(/^总经理$|总监/.test(title) ? (['管理员'] as const) : []),
        ]
        memberships.push({
          id: `i${memberships.length + 101}`,
          person: person(personName).id,
          unit,
          department: department.id,
          post: post.id,
          roles,
        })
      }
    }
  }
  // Partners have two contacts, and every enterprise has posts for external people.
  units.slice(3, 11).forEach(({ id }, i) => {
    const contactDepartment = { id: `d${departments.length + 101}`, unit: id, name: pick(['销售部', '采购部', '物流部'], i) }
    departments.push(contactDepartment)
    // The title takes the first two characters of the department, so 销售部 gets a 销售经理.
    for (const [j, title] of [`${contactDepartment.name.slice(0, 2)}经理`, '业务专员'].entries()) {
      const post = { id: `o${posts.length + 101}`, unit: id, department: contactDepartment.id, name: title }
      posts.push(post)
      memberships.push({
        id: `i${memberships.length + 101}`,
        person: person(contacts[i * 2 + j]!).id,
        unit: id,
        department: contactDepartment.id,
        post: post.id,
        roles: ['员工'],
      })
    }
  })
  // These ids come from the enterprise, not from a counter, so they can be written down elsewhere:
  // `xu1001` is the department in `u1001`, and `xu1001-3` its third post.
  for (const { id } of units) {
    departments.push({ id: `x${id}`, unit: id, name: externalResources })
    for (const [i, name] of ['供应商联系人', '客户联系人', '外协顾问'].entries())
      posts.push({ id: `x${id}-${i + 1}`, unit: id, department: `x${id}`, name })
  }
  // An external person, without roles. Its department and post are created by the loop above.
  memberships.push({ id: 'i901', person: person('顾明哲').id, unit: 'u1001', department: 'xu1001', post: 'xu1001-3', roles: [] })
  // A relation counts in one direction. `u1001` and `u1002` therefore have an entry each, with a
  // different `kind`.
  const relations: Relation[] = [
    ...[0, 1, 2, 3].map((i) => ({ unit: 'u1001', partner: `u${2001 + i}`, kind: '客户' })),
    ...[4, 5, 6].map((i) => ({ unit: 'u1001', partner: `u${2001 + i}`, kind: '供应商' })),
    { unit: 'u1001', partner: 'u1002', kind: '合作伙伴' },
    { unit: 'u1002', partner: 'u1001', kind: '供应商' },
  ]
  return { units, persons, departments, posts, memberships, relations, sessions: [] as Session[] }
})

/** The caller's memberships in the enterprise that the request names, or in all active ones if it names none. */
export function membershipsOf({ world, person, fields }: Call): Membership[] {
  const { units, memberships } = people(world)
  // A code that matches no enterprise is treated like a missing one and leads to the memberships
  // in all active enterprises. Only that case filters out disabled enterprises; one that is named
  // directly is kept.
  const requestedUnit = units.find(({ uniqueCode }) => uniqueCode === fields.systemid)
  const accessibleUnits = requestedUnit ? [requestedUnit] : units.filter(({ disabled }) => !disabled)
  return memberships.filter((membership) => membership.person === person.id && accessibleUnits.some(({ id }) => id === membership.unit))
}

/** By name or phone number; the newest if there are several. */
export const personNamed = (world: World, name = ''): Person =>
  ensureFound(
    people(world).persons.findLast((person) => person.name === name || person.phone === name),
    `没有这个人：${name}`,
  )

/** A new account, with its ids and an avatar. */
export function addPerson(world: World, { phone, name, password }: Pick<Person, 'phone' | 'name' | 'password'>): Person {
  // One new id serves all three kinds of id, told apart by their prefix. The person starts
  // unverified and without a membership.
  const id = world.newId()
  const person: Person = {
    id: `p${id}`,
    identityId: `m${id}`,
    accountId: `a${id}`,
    phone,
    name,
    password,
    logo: avatar(name),
    authState: 1,
    idNumber: '',
    sex: 0,
  }
  people(world).persons.push(person)
  return person
}

/** Person id → the changes in the next heartbeat. Set it when a record of that person changes. */
export const nextHeartbeat = perWorld((): Record<string, Omit<HeartbeatResponse, 'sessionId'>> => ({}))

/**
 * Adds a session and keeps the person's earlier ones. The token is a UUID without hyphens, 32
 * characters long.
 */
export function login(world: World, person: Person): Session {
  const session = { id: crypto.randomUUID(), token: crypto.randomUUID().replaceAll('-', ''), person }
  people(world).sessions.push(session)
  return session
}
