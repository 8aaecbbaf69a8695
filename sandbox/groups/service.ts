import type { ServiceFolder, ServiceMenus } from '../../src/http/groups/service'
import { apps } from '../apps'
import { found, paged, perWorld, refuse, type AnswersTo, type OpenCall } from '../frame'
import { changes, people, platformCode } from '../people'
import { folders, services } from '../services'

/** The services that each identity uses. */
const used = perWorld((): Record<string, string[]> => ({ m001: ['service01', 'service02', 'service03', 'service08'], m002: ['service01'] }))
/** The services that stand for one app. */
const appsBehind: Record<string, string> = { service01: 'office' }
const applied = perWorld(() => new Set<string>())

export const open = {
  'GET /serviceCatalogue/catalogues': (): ServiceFolder[] => [{ id: '0', text: '服务目录', children: folders }],
  'GET /service_market/searchList': ({ fields }) =>
    paged(
      services.filter(({ folderId }) => !fields.folderId || folderId === fields.folderId),
      fields,
    ),
  'GET /service_market/searchList/{0}': ({ path: [id] }) =>
    found(
      services.find((service) => service.id === id),
      '服务不存在',
    ),
} satisfies AnswersTo<'service', OpenCall>

export default {
  'GET /service_market_auth/my_services': ({ world, person }) => services.filter(({ id }) => used(world)[person.identityId]?.includes(id)),
  'GET /service_market_auth/my_all_identity_services': ({ world, person }) => ({
    [person.identityId]: services.filter(({ id }) => used(world)[person.identityId]?.includes(id)),
  }),
  'POST /service_market_auth/{0}/{1}': ({ world, person, path: [id, identity] }) => {
    const service = found(
      services.find((it) => it.id === id),
      '服务不存在',
    )
    if (service.state !== 1) refuse('该服务已下线')
    if (identity !== person.identityId) refuse('只能以本人身份使用服务')
    const own = (used(world)[person.identityId] ??= [])
    if (!own.includes(service.id)) own.push(service.id)
    changes(world)[person.id] = { ...changes(world)[person.id], appCenter: 'SUBSCRIBE' }
  },
  'POST /service_market_auth/{0}/roles_menus': ({ world, person, path: [id], fields }): ServiceMenus => {
    if (!used(world)[person.identityId]?.includes(id!)) refuse('您还未开通该服务')
    // A service opens the first app of the sample enterprises; the personal identity has none.
    const hasApps = fields.systemid !== platformCode && people(world).seats.some((seat) => seat.person === person.id)
    const app = hasApps
      ? (apps.find((it) => it.id === appsBehind[id!]) ?? apps[services.findIndex((service) => service.id === id) % apps.length])
      : undefined
    const menus = app?.menus.filter((menu) => menu.functionId) ?? []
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
  'POST /service_market_auth/{0}/{1}/apply': ({ world, person, path: [id, role] }) => {
    const service = found(
      services.find((it) => it.id === id),
      '服务不存在',
    )
    if (!service.ext.roles.some(({ roleId, allow }) => roleId === role && allow)) refuse('该身份暂不开放申请')
    const key = `${person.id}/${id}/${role}`
    if (applied(world).has(key)) refuse('您已提交过申请，请等待审核')
    applied(world).add(key)
  },
} satisfies AnswersTo<'service'>
