/*
 * Answers requests about the organisation: units, departments, posts, the people in them, recent
 * selections and administrative regions. Trees are returned as flat lists of nodes linked by
 * `parentId`, built with `node`; `tree` holds what the department and post trees have in common.
 * Ids of generated nodes carry a prefix, such as `s` for a unit's root, which the member lists
 * match again later. Apart from the recent selections, which are stored per world, the handlers
 * read `people` and the region tables without changing them.
 */
import { areaList } from '@vant/area-data'
import type { FoundUnit, IdentityRecord, OrgTreeNode, RegionRecord, UserIdentity } from '../../src/http/groups/org'
import type { Region } from '../../src/http/groups/trading'
import { ensureFound, onePage, perWorld, refuse, type HandlersFor, type Call, type PublicCall, type World } from '../core'
import { externalResources, people } from '../people'
import type { Membership, Unit } from '../records'
import { asPerson, unitsOf } from './account'

/** These lists contain their page number and the number of pages. */
export const orgPage = <T>(list: T[], { page = '1', pageSize = '10' }: Record<string, string>) => ({
  records: onePage(list, { pageNum: page, pageSize }),
  current: Number(page),
  pages: Math.ceil(list.length / Number(pageSize)),
  total: list.length,
})

/**
 * Turns a membership, which refers to everything by id, into a record with names. Its person and
 * unit have to exist, while an unknown department or post just gets an empty name.
 */
export function asIdentity(world: World, { id, person, unit, department, post }: Membership): IdentityRecord {
  const { persons, units, departments, posts } = people(world)
  // Builds an object with the id as its key, so a department d1 gives { d1: { name: … } }.
  const toNameMap = (list: { id: string; name: string }[], itemId: string) => ({
    [itemId]: { name: list.find((it) => it.id === itemId)?.name ?? '' },
  })
  return {
    id,
    personId: person,
    name: persons.find((it) => it.id === person)!.name,
    orgName: units.find((it) => it.id === unit)!.name,
    departmentIds: [department],
    departments: toNameMap(departments, department),
    postIds: [post],
    posts: toNameMap(posts, post),
  }
}

/**
 * `more` is spread last and can replace any default, such as `uniqueCode`, which otherwise repeats
 * the node's id, or `num`, which starts at 0.
 */
const node = (unit: Unit, more: Pick<OrgTreeNode, 'id' | 'name'> & Partial<OrgTreeNode>): OrgTreeNode => ({
  unitId: unit.id,
  uniqueCode: more.id,
  structType: { key: 'SolidStruct' },
  structSubtype: { key: 'struct' },
  num: 0,
  orgName: unit.name,
  ...more,
})

/** The trees for the requested `partitions`: "本组织", a kind of partners ("客户", "供应商" …), external people. */
function tree(
  call: Call,
  nodesOf: (unit: Unit, root: string) => OrgTreeNode[],
  externalNodes: (unit: Unit) => OrgTreeNode[],
): OrgTreeNode[] {
  const { units, relations, memberships } = people(call.world)
  const own = ensureFound(units.find(({ id }) => id === call.path[0]))
  const partitions = (call.fields.partitions ?? '本组织').split(',')
  // Relations have a direction: a partner counts when the relation belongs to the requested unit,
  // not when the requested unit is itself the partner.
  const partners = relations.filter(({ unit, kind }) => unit === own.id && partitions.includes(kind)).map(({ partner }) => partner)
  // The result follows the order of `units`, not that of the partitions, and a partner of two
  // requested kinds appears once.
  const shownUnits = units.filter(({ id }) => (partitions.includes('本组织') && id === own.id) || partners.includes(id))
  return [
    ...shownUnits.flatMap((unit) => {
      // The root counts memberships that have at least one role; the others in the unit are not
      // included in its number.
      const num = memberships.filter((membership) => membership.unit === unit.id && membership.roles.length).length
      // The member list by structure recognises `s` plus the unit id as "everyone in the unit", so
      // this prefix has to stay the same in both places. The root's id is passed on so that the
      // nodes below can name it as their parent.
      const root = node(unit, { id: `s${unit.id}`, name: unit.name, uniqueCode: unit.uniqueCode, structType: { key: 'RootStruct' }, num })
      return [root, ...nodesOf(unit, root.id)]
    }),
    ...(partitions.includes(externalResources) ? externalNodes(own) : []),
  ]
}

/**
 * Keys combine the person id and the type of selection. A staff item is an id, optionally followed
 * by a colon and its type.
 */
const recentSelections = perWorld((): Record<string, string[]> => ({ 'p001/staff': ['i107', 'i102', 'i118'] }))
/**
 * Accepts the person's own identity id as well as the id of one of their memberships. With
 * neither, both comparisons fail and the call is refused.
 */
const personOf = (world: World, id: string) => {
  const { persons, memberships } = people(world)
  const membership = memberships.find((it) => it.id === id)
  return ensureFound(persons.find((it) => it.identityId === id || it.id === membership?.person))
}

/**
 * Root of the region levels. It is not in the tables below, so `regionsBelow` treats its id as a
 * special case.
 */
const country: RegionRecord = { id: '100000', name: '中国', adCode: '100000' }
const { province_list: provinces, city_list: cities, county_list: counties } = areaList

/** A city has a second name, by which the map service finds it. */
function regionsBelow(parent: string): (RegionRecord & Region)[] {
  // The shared digits of a code link the levels: '320000' selects the cities beginning with '32',
  // and '320500' the counties beginning with '3205'. The country has to be tested first, because
  // its code also ends in '0000' and would otherwise be taken for a province.
  const [list, prefix] =
    parent === country.id ? [provinces, ''] : parent.endsWith('0000') ? [cities, parent.slice(0, 2)] : [counties, parent.slice(0, 4)]
  // A code that does not end in '00' is already a county, so an empty table is used and nothing is
  // returned.
  return Object.entries(parent.endsWith('00') ? list : {})
    .filter(([code]) => code.startsWith(prefix))
    .map(([code, name]) => ({ id: code, name, adCode: code, parentId: parent, ...(list === cities && { city: name }) }))
}

/**
 * An empty `parentId` counts like a missing one, and both give the provinces.
 */
export const publicHandlers = {
  'GET /administrativeRegion/getTop': () => country,
  'GET /administrativeRegion/getList': ({ fields }) => regionsBelow(fields.parentId || country.id),
} satisfies HandlersFor<'org', PublicCall>

/**
 * Two handlers accept several ids separated by commas but treat them differently. The identity
 * lookup follows the order of the memberships and skips unknown ids; the department lookup keeps
 * the requested order and refuses an unknown id.
 */
export default {
  'GET /bcenterorg/orgidentities/{0}/myunits': ({ world, person, path: [id] }) =>
    id === person.identityId ? unitsOf(world, person) : refuse('您没有访问权限'),
  'GET /org/orgidentities/{0}/person_info': ({ world, path: [id] }) => asPerson(personOf(world, id!)),
  'GET /bcenterorg/orgunits/searchlist': ({ world, fields }) => {
    // Name and code are searched as one text, so a single key finds a unit by either. Without a
    // key all units match.
    const units = people(world).units.filter(({ name, uniqueCode }) => `${name}${uniqueCode}`.includes(fields.key ?? ''))
    return orgPage(
      units.map(({ id, uniqueCode, name, disabled }): FoundUnit => ({ id, uniqueCode, name, disabled })),
      fields,
    )
  },
  'GET /enterpriseorg/org/orgunits/{0}/dept_tree/no_permission': (call) => {
    const { departments, memberships } = people(call.world)
    // Collects the department and everything below it by calling itself for each child. A chain a,
    // b, c gives [a, b, c] for a. The parents must not form a loop, or the recursion would not
    // end.
    const withSubdepartments = (id: string): string[] => [
      id,
      ...departments.filter(({ parent }) => parent === id).flatMap((it) => withSubdepartments(it.id)),
    ]
    // The number includes the departments below, so a person in a subdepartment is counted there
    // and again in each department above it.
    const asNode = (unit: Unit, id: string, name: string, parentId?: string) =>
      node(unit, {
        id,
        name,
        parentId,
        structSubtype: { key: 'department' },
        num: memberships.filter((membership) => withSubdepartments(id).includes(membership.department)).length,
      })
    // A department without a parent hangs under the unit's root. The one for external people is
    // filtered out by name and added separately, under the id `x` plus the unit id and with a
    // fixed code.
    return tree(
      call,
      (unit, root) =>
        departments
          .filter((it) => it.unit === unit.id && it.name !== externalResources)
          .map(({ id, name, parent }) => asNode(unit, id, name, parent ?? root)),
      (unit) => [{ ...asNode(unit, `x${unit.id}`, externalResources), uniqueCode: 'externalresourcesdepartment' }],
    )
  },
  'GET /enterpriseorg/org/orgunits/{0}/post_tree/no_permission': (call) => {
    const { posts, memberships } = people(call.world)
    // A department id starting with `x` marks a post as external. The flag selects one side, so no
    // post appears in both groups.
    const asNodes = (unit: Unit, parentId: string, isExternal: boolean) =>
      posts
        .filter((it) => it.unit === unit.id && it.department.startsWith('x') === isExternal)
        .map(({ id, name }) =>
          node(unit, { id, name, parentId, structSubtype: { key: 'post' }, num: memberships.filter(({ post }) => post === id).length }),
        )
    // External posts hang under a node whose id has the prefix `y` instead of `x`. The member list
    // by structure replaces the `x` of a department with `y` to find the people under this node.
    return tree(
      call,
      (unit, root) => asNodes(unit, root, false),
      (unit) => [
        node(unit, { id: `y${unit.id}`, name: externalResources, uniqueCode: 'externalresourcespost', structSubtype: { key: 'post' } }),
        ...asNodes(unit, `y${unit.id}`, true),
      ],
    )
  },
  'GET /enterpriseorg/org/orgunits/{0}/mapped_unit/no_permission': ({ world, path: [id], fields }) => {
    const { units, relations } = people(world)
    const own = ensureFound(units.find((unit) => unit.id === id))
    // Keeps the order of the requested kinds. Unlike in `tree`, a partner of two kinds appears in
    // both folders.
    return (fields.partitions ?? '本组织').split(',').flatMap((kind) => {
      if (kind === '本组织')
        return [node(own, { id: `s${own.id}`, name: own.name, uniqueCode: own.uniqueCode, structType: { key: 'RootStruct' } })]
      // The kind is part of the id, which keeps the folders of one unit distinct. A kind without
      // partners still gets its folder.
      const folder = node(own, { id: `k${own.id}-${kind}`, name: kind, structType: { key: 'VirtualStruct' } })
      const partners = relations
        .filter((it) => it.unit === own.id && it.kind === kind)
        .map((it) => units.find((unit) => unit.id === it.partner)!)
      return [
        folder,
        ...partners.map((unit) => node(unit, { id: `s${unit.id}`, name: unit.name, uniqueCode: unit.uniqueCode, parentId: folder.id })),
      ]
    })
  },
  'GET /enterpriseorg/org/orgidentities/list_condition_unitId/no_permission': ({ world, fields }) =>
    orgPage(
      people(world)
        .memberships.filter((membership) => membership.unit === fields.unitId && !membership.department.startsWith('x'))
        .map((membership) => asIdentity(world, membership)),
      fields,
    ),
  'GET /enterpriseorg/org/orgidentities/list_condition_structId': ({ world, fields: { structId = '', subtype, ...fields } }) =>
    orgPage(
      people(world)
        .memberships.filter((membership) =>
          (subtype === 'post_member'
            ? [membership.post, membership.department.replace('x', 'y')]
            : [membership.department, `s${membership.unit}`]
          ).includes(structId),
        )
        .map((membership) => asIdentity(world, membership)),
      fields,
    ),
  'GET /org/identity/{0}/identity_info': ({ world, path: [ids = ''] }) =>
    people(world)
      .memberships.filter(({ id }) => ids.split(',').includes(id))
      .map((membership) => asIdentity(world, membership)),
  'GET /org/orgdepartment/{0}/orgdepartment_info': ({ world, path: [ids = ''] }) =>
    ids.split(',').map(
      (id) =>
        ensureFound(
          people(world).departments.find((it) => it.id === id),
          '部门不存在',
        ).name,
    ),
  'GET /bcenterorg/orgidentities/my/all_identity_info': ({ world, person }): UserIdentity[] => [
    {
      id: person.identityId,
      mainIdentityId: person.identityId,
      name: person.name,
      unitIdentityType: '',
      mainPostName: '',
      mainDepName: '',
    },
    ...unitsOf(world, person)
      .filter(({ disabled }) => !disabled)
      .map(({ mainIdentityId, uniqueCode, name, mainPostName, mainDepName }) => ({
        id: mainIdentityId,
        mainIdentityId,
        uniqueCode,
        name,
        unitIdentityType: 'STAFF',
        mainPostName,
        mainDepName,
      })),
  ],
  'GET /bizComponentRecent/bizComponentRecents': ({ world, person, fields: { type = 'staff' } }) => {
    const ids = recentSelections(world)[`${person.id}/${type}`] ?? []
    // Staff items are split into id and type, where a bare 'i107' counts as a person. Other types
    // are returned as the stored texts.
    return type === 'staff' ? ids.map((text) => ({ type: text.split(':')[1] ?? 'person', sourceId: text.split(':')[0]! })) : ids
  },
  'POST /bizComponentRecent/bizComponentRecents': ({ world, person, fields: { type = 'staff', dataStr = '' } }) => {
    // Staff selections arrive as JSON and are stored as 'id:type', the form the handler above
    // takes apart again; other types arrive as ids separated by commas.
    const selection =
      type === 'staff'
        ? (JSON.parse(dataStr) as { type: string; sourceId: string }[]).map((it) => `${it.sourceId}:${it.type}`)
        : dataStr.split(',')
    const key = `${person.id}/${type}`
    // New selections come first and the set keeps the first occurrence, so choosing c when a, b, c
    // are stored gives c, a, b. The list is cut to ten, which drops the oldest.
    recentSelections(world)[key] = [...new Set([...selection, ...(recentSelections(world)[key] ?? [])])].slice(0, 10)
  },
} satisfies HandlersFor<'org'>
