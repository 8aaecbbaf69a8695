/*
 * Serves a catalogue of services and records which identity uses which of them. A person has
 * several identities, one personal and one for each enterprise membership, and use is stored per
 * identity in usedServices. Subscribing adds to that map, the my_services routes read it, and
 * roles_menus requires an entry before it derives menus from the app behind the service.
 * Applications for a role are kept apart, in a set that serves to refuse repeats.
 */
import type { ServiceFolder, ServiceMenus } from '../../src/http/groups/service'
import { appsOf, type SampleApp, type SampleMenu } from '../apps'
import { ensureFound, paged, perWorld, refuse, type HandlersFor, type Call, type PublicCall, type World } from '../core'
import { nextHeartbeat, people, platformCode } from '../people'
import type { Person } from '../records'
import { folders, personalApp, services } from '../services'

/** The ids of the services that each identity uses. */
const usedServices = perWorld((world): Map<string, Set<string>> => {
  const { persons, memberships } = people(world)
  // The non-null assertion means that the named person must exist in the sample data with at least
  // one membership.
  const membershipOf = (name: string) =>
    memberships.find((membership) => membership.person === persons.find((it) => it.name === name)?.id)!.id
  return new Map([
    ['m001', new Set(['service02', 'service03', 'service08'])],
    [membershipOf('李敏'), new Set(['service01'])],
    [membershipOf('王强'), new Set(['service01'])],
  ])
})
/**
 * The fallback set isn't stored in the map, so code that adds to the result must also write it
 * back.
 */
const servicesUsedBy = (world: World, identity: string) => usedServices(world).get(identity) ?? new Set()

/** The ids under which a person uses services: the personal one, and one in each enterprise. */
function identitiesOf(world: World, person: Person): string[] {
  const { memberships, units } = people(world)
  // Memberships in disabled enterprises are dropped, so their services disappear from the lists
  // and can't be subscribed to.
  const open = memberships.filter(
    (membership) => membership.person === person.id && !units.find(({ id }) => id === membership.unit)?.disabled,
  )
  return [person.identityId, ...open.map(({ id }) => id)]
}
/** The identity of the caller in the enterprise that the request names. */
const callerIdentity = (call: Call): string => (call.fields.systemid === platformCode ? call.person.identityId : call.membership.id)

const findService = (id = '') =>
  ensureFound(
    services.find((service) => service.id === id),
    '服务不存在',
  )
/** The app that a service opens in an enterprise, if it isn't "office". */
const appsByService: Record<string, string> = { service02: 'reports', service03: 'warehouse', service04: 'purchase', service09: 'reports' }
/**
 * Each key has the form identity/service/role, so the same person may apply again under another
 * identity or for another role.
 */
const applications = perWorld(() => new Set<string>())

/**
 * Flattens the menu tree depth-first, parents before children. A menu without a functionId is left
 * out, but its children are still visited.
 */
const menusWithFunction = (menus: SampleMenu[]): SampleMenu[] =>
  menus.flatMap((menu) => [...(menu.functionId ? [menu] : []), ...menusWithFunction(menu.children ?? [])])

/** The app that a service opens: one of the enterprise, or for personal use the platform's own. */
function appOfService(call: Call, id: string): SampleApp | undefined {
  if (call.fields.systemid === platformCode) return personalApp
  const apps = appsOf(call.world, call.unit, call.membership)
  // Tries the mapped app, or "office" for an unmapped service, and then the first app available.
  // The result is undefined when the caller has no apps at all.
  return apps.find((app) => app.id === (appsByService[id] ?? 'office')) ?? apps[0]
}

export const publicHandlers = {
  'GET /serviceCatalogue/catalogues': (): ServiceFolder[] => [{ id: '0', text: '服务目录', children: folders }],
  'GET /service_market/searchList': ({ fields }) =>
    paged(
      services.filter(({ folderId }) => !fields.folderId || folderId === fields.folderId),
      fields,
    ),
  'GET /service_market/searchList/{0}': ({ path: [id] }) => findService(id),
} satisfies HandlersFor<'service', PublicCall>

export default {
  'GET /service_market_auth/my_services': ({ world, person }) => {
    const own = identitiesOf(world, person).map((identity) => servicesUsedBy(world, identity))
    // Filtering the catalogue instead of joining the sets keeps its order and lists a service
    // once, even if several identities use it.
    return services.filter(({ id }) => own.some((ids) => ids.has(id)))
  },
  'GET /service_market_auth/my_all_identity_services': ({ world, person }) =>
    Object.fromEntries(
      identitiesOf(world, person).map((identity) => [identity, services.filter(({ id }) => servicesUsedBy(world, identity).has(id))]),
    ),
  'POST /service_market_auth/{0}/{1}': ({ world, person, path: [id, identity = ''] }) => {
    const service = findService(id)
    if (service.state !== 1) refuse('该服务已下线')
    if (!identitiesOf(world, person).includes(identity)) refuse('只能以本人身份使用服务')
    // A howToUse that includes '2' requires an authState of 0; other services skip this check.
    if (service.ext.howToUse.includes('2') && person.authState !== 0) refuse('您的账号未实名，无法使用服务')
    // Needed because servicesUsedBy may have returned a fresh set; without `set`, a first
    // subscription would be lost.
    usedServices(world).set(identity, servicesUsedBy(world, identity).add(service.id))
    // Merges into the person's pending heartbeat, so other entries waiting there survive.
    nextHeartbeat(world)[person.id] = { ...nextHeartbeat(world)[person.id], appCenter: 'SUBSCRIBE' }
  },
  'POST /service_market_auth/{0}/roles_menus': (call): ServiceMenus => {
    const { id } = findService(call.path[0])
    // Use is checked for the identity that the request names; a subscription under another
    // identity of the same person doesn't count.
    if (!servicesUsedBy(call.world, callerIdentity(call)).has(id)) refuse('您还未开通该服务')
    const app = appOfService(call, id)
    // Takes at most seven menus. Without an app the list is empty, so the `app!` in the mapping
    // below isn't reached.
    const menus = menusWithFunction(app?.menus ?? []).slice(0, 7)
    return {
      mainPageId: menus[0]?.pageId ?? '',
      mainFunctionIds: menus.slice(0, 1).map(({ functionId }) => functionId!),
      menuList: menus.map((menu) => ({
        id: menu.id,
        showName: menu.name,
        bizId: app!.id,
        functions: [menu.functionId!],
        config: { openCreateWindow: !!menu.create, logo: menu.icon },
      })),
    }
  },
  'POST /service_market_auth/{0}/{1}/apply': (call) => {
    const { world, path } = call
    const { id, state, ext } = findService(path[0])
    if (state !== 1) refuse('该服务已下线')
    // The role must belong to this service and be open for applications; an unknown role gets the
    // same refusal as a closed one.
    if (!ext.roles.some(({ roleId, allow }) => roleId === path[1] && allow)) refuse('该身份暂不开放申请')
    const key = `${callerIdentity(call)}/${id}/${path[1]}`
    if (applications(world).has(key)) refuse('您已提交过申请，请等待审核')
    applications(world).add(key)
  },
} satisfies HandlersFor<'service'>
