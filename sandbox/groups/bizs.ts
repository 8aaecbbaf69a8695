/*
 * Turns the sample apps and models into the app, menu and router records that the client requests.
 * Handlers take the caller's apps from `appsOf` and the permitted model menus from `allowedMenus`,
 * then pass them through `asApp`, `asMenu` and `asModelMenu`. The one state kept here is the saved
 * menu selection: a POST stores ids per membership, and `favouriteMenus` later resolves them
 * against the menus available at that moment.
 */
import type { BizApp, BizMenu, BizRoute, PdaApp } from '../../src/http/groups/bizs'
import { appsOf, type SampleApp, type SampleMenu } from '../apps'
import { ensureFound, perWorld, type HandlersFor, type Call } from '../core'
import { allowedMenus, models, type Model, type ModelMenu } from '../models'
import { people, membershipsOf } from '../people'
import type { Membership } from '../records'
import { personalApp } from '../services'

/**
 * Puts each menu before its own children, depth first, so a `find` on the result prefers an outer
 * menu to one nested inside it.
 */
const flattenMenus = (menus: SampleMenu[]): SampleMenu[] => menus.flatMap((menu) => [menu, ...flattenMenus(menu.children ?? [])])

/**
 * The mere presence of a `children` array, even an empty one, makes a menu a 'Directory', or a
 * 'Mixture' if it also opens something. The recursion keeps the whole subtree.
 */
const asMenu = (app: SampleApp, menu: SampleMenu): BizMenu => ({
  id: menu.id,
  type: 'Menu',
  menuType: menu.children ? (menu.opens ? 'Mixture' : 'Directory') : 'Menu',
  appId: app.id,
  bizId: app.id,
  pageId: menu.pageId ?? '',
  functionIds: menu.functionId ? [menu.functionId] : [],
  showName: menu.name,
  icon: menu.icon,
  openCreateWindow: !!menu.create,
  children: menu.children?.map((child) => asMenu(app, child)),
})

/**
 * The model's id stands in for app, enterprise app and function alike, so code that groups menus
 * by `appId` treats a model like an app.
 */
const asModelMenu = (model: Model, { id, name, children }: ModelMenu): BizMenu => ({
  id,
  type: 'DIGITAL_MALL',
  menuType: children ? 'Directory' : 'Menu',
  appId: model.id,
  bizId: model.id,
  pageId: '',
  functionIds: [model.id],
  showName: name,
  icon: model.icon,
  children: children?.map((child) => asModelMenu(model, child)),
})

function asApp(app: SampleApp): BizApp {
  // An app takes its page and function from the first menu in flattened order that has a
  // `functionId`, which may be a nested one.
  const firstMenu = flattenMenus(app.menus).find(({ functionId }) => functionId)
  return {
    id: app.id,
    type: 'Biz',
    showName: app.name,
    icon: app.icon,
    pageId: firstMenu?.pageId ?? '',
    functionIds: firstMenu?.functionId ? [firstMenu.functionId] : [],
    menuList: app.menus.map((menu) => asMenu(app, menu)),
  }
}

const modelMenus = (membership: Membership) =>
  models.flatMap((model) => allowedMenus(model.menus, membership).map((menu) => asModelMenu(model, menu)))
/**
 * Menus that open nothing are dropped, but their children are still reached through the
 * flattening. A 'Mixture' is listed with its children, and those that open something are listed
 * again on their own.
 */
const appMenus = (apps: SampleApp[]) =>
  apps.flatMap((app) =>
    flattenMenus(app.menus)
      .filter((menu) => menu.opens)
      .map((menu) => asMenu(app, menu)),
  )

/** Membership id → selected menus; before a selection, a few of every app and one of each model. */
const favourites = perWorld((): Record<string, string[]> => ({}))

function favouriteMenus(call: Call): BizMenu[] {
  // Users without an enterprise have none.
  if (!membershipsOf(call).length) return []
  const { world, unit, membership } = call
  const apps = appsOf(world, unit, membership)
  const all = [...appMenus(apps), ...modelMenus(membership)]
  // Undefined means that nothing was ever saved. A saved empty list is truthy, so it stays empty
  // and doesn't bring the defaults back.
  const favouriteIds = favourites(world)[membership.id]
  // Keeps the order in which the ids were saved and drops ids whose menu is no longer available to
  // this membership.
  if (favouriteIds) return favouriteIds.map((id) => all.find((menu) => menu.id === id)).filter((menu) => menu !== undefined)
  // Keeps a menu if fewer than `count` earlier ones share its `appId`: with a count of 2, menus of
  // apps A, A, A, B give A, A, B.
  const firstOfEach = (menus: BizMenu[], count = 1) =>
    menus.filter((menu, i) => menus.slice(0, i).filter(({ appId }) => appId === menu.appId).length < count)
  // The limit of 8 applies to app menus only, after the two per app; the model menus follow
  // without a limit.
  return [...firstOfEach(appMenus(apps), 2).slice(0, 8), ...firstOfEach(modelMenus(membership))]
}

const allApps = ({ world, unit, membership }: Call): BizApp[] => [
  ...appsOf(world, unit, membership).map(asApp),
  ...models.map((model) => ({
    id: model.id,
    type: 'DIGITAL_MALL',
    showName: model.name,
    icon: model.icon,
    pageId: '',
    functionIds: [model.id],
    menuList: allowedMenus(model.menus, membership).map((menu) => asModelMenu(model, menu)),
  })),
]

/** The apps that the caller may use; in all enterprises if the request names none. */
const availableApps = (call: Call): SampleApp[] => {
  const { units } = people(call.world)
  return membershipsOf(call).flatMap((membership) =>
    appsOf(
      call.world,
      units.find(({ id }) => id === membership.unit)!,
      membership,
    ),
  )
}

export default {
  'GET /aggregation/app/menus': (call) => (membershipsOf(call).length ? allApps(call) : []),
  'GET /aggregation/menus/my_config_menus': favouriteMenus,
  'POST /portal_fast_menu/my_menu': ({ world, membership, fields: { menuIds } }) => {
    // A request without `menuIds` stores an empty list, which counts as a selection from then on.
    favourites(world)[membership.id] = menuIds ? menuIds.split(',') : []
  },
  'GET /bizs/run_{0}/pages/{1}/router': (call): BizRoute | null => {
    // `personalApp` belongs to no membership, so it is added here to be found for callers without
    // an enterprise too.
    const app = ensureFound(
      [...availableApps(call), personalApp].find(({ id }) => id === call.path[0]),
      '找不到指定功能',
    )
    const menus = flattenMenus(app.menus)
    // The menu id wins; the page id from the path is the fallback and would give the first match
    // if several menus shared a page.
    const menu = menus.find(({ id }) => id === call.fields.menuId) ?? menus.find(({ pageId }) => pageId === call.path[1])
    if (!menu?.opens) return null
    return {
      id: menu.pageId ?? '',
      code: menu.opens,
      mobilePageName: { list: 'form-list', affair: 'bpm-process', report: '' }[menu.opens],
      functions: menu.functionId ? [menu.functionId] : [],
      config: menu.report ? { reportId: menu.report.id, reportVersion: menu.report.version } : {},
    }
  },
  'GET /bizs/accessible_pda_list': ({ world, unit, membership }): PdaApp[] =>
    appsOf(world, unit, membership)
      .filter(({ pdaPage }) => pdaPage)
      .map((app) => ({
        id: app.id,
        info: { name: app.name, extendsAtts: { mainpage: app.pdaPage! } },
        menuList: appMenus([app]).map(({ id, bizId, showName, openCreateWindow, icon }) => ({
          id,
          bizId,
          showName,
          openCreateWindow,
          config: { logo: icon },
        })),
      })),
  'GET /purview/datas/tree': ({ world, unit, membership }) => [
    ...appsOf(world, unit, membership).map(({ name }) => ({ name })),
    ...(unit.uniqueCode === 'velomirask' ? [{ name: '企业邮件' }] : []),
  ],
  'GET /bizs/{0}/roles/searchlist': () => ['管理员', '主管', '员工'].map((roleName, i) => ({ id: `role${i + 1}`, roleName })),
} satisfies HandlersFor<'bizs'>
