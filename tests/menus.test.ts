// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, defineComponent, reactive, type ComponentPublicInstance } from 'vue'
import type { BizApp, BizMenu, BizRoute } from '../src/http/groups/bizs'
import { offeredApps, sortAppsChildren } from '../src/components/app-rows/centre-rows'
import { bus } from '../src/shell/events'
import { storage } from '../src/shell/storage'
import { heartbeatMechanism } from '../src/static/mixins/heartbeatMechanism'
import { targetOf } from '../src/utils/menus'

// Vitest moves this call above the imports, so the modules under test already see the empty
// settings when they load.
vi.mock('../src/edition', () => ({ dEnv: {} }))

const menu = { id: 'm1', bizId: 'b1', pageId: 'p1', showName: '订单', openCreateWindow: true }
/**
 * The ids differ from those in the menu ('page' against 'p1'), so a test can tell which of the two
 * was used.
 */
const record = (route: Partial<BizRoute>): BizRoute => ({
  id: 'page',
  code: '',
  mobilePageName: '',
  functions: ['f2'],
  config: {},
  ...route,
})

// Each row gives the result of a normal opening and of one from a chat. The code of a report takes
// precedence over its page name 'form-list', and the version '3' counts like the number 3.
test.each([
  [
    "a menu without a function shows why it doesn't open",
    null,
    '当前菜单未绑定功能，请联系配置管理员',
    '当前菜单未绑定功能，请联系配置管理员',
  ],
  [
    'a report whose version 3 is a string opens, but not from a chat',
    record({ code: 'report', mobilePageName: 'form-list', config: { reportId: 'r', reportVersion: '3' as unknown as number } }),
    '/pages/enterprise/report-v2/index/index',
    '报表无法分享',
  ],
  [
    'an older report opens, but not from a chat',
    record({ code: 'biz-report', config: { reportVersion: 2 } }),
    '/pages/enterprise/report/index/index',
    '报表无法分享',
  ],
  [
    'a list opens, even from a chat',
    record({ mobilePageName: 'x-form-list' }),
    '/pages/enterprise/form-list/index',
    '/pages/enterprise/form-list/index',
  ],
  ['an affair opens, but not from a chat', record({ mobilePageName: 'bpm' }), '/pages/enterprise/affair/manage', '流程表单无法分享'],
])('%s', (_, route, page, fromChat) => {
  const open = (fromPage?: string) => targetOf(menu, route, { parameters: { fromPage } })
  // The target is either a message to show or an object with a page. Reducing both to a string
  // lets one comparison cover them.
  const name = (target: ReturnType<typeof targetOf>) => (typeof target === 'string' ? target : target.page)
  expect([name(open()), name(open('IM'))]).toEqual([page, fromChat])
})

test('a list opens with the page and function of the response, and with the app that the caller passes', () => {
  const route = record({ mobilePageName: 'form-list' })
  const common = { pageId: 'page', menuId: 'm1', functionId: 'f2', showName: '订单', state: 1 }
  // The page id comes from the response, not from the menu's 'p1', while the app id falls back to
  // the menu's 'b1'.
  expect(targetOf(menu, route)).toMatchObject({ query: { ...common, bizId: 'b1', openCreateWindow: true } })
  const app = { id: 'app', functionIds: [], pageId: '' }
  // The passed app replaces 'b1', but its empty page and function lists don't replace those of the
  // response. In this call openCreateWindow becomes false although the menu sets it.
  expect(targetOf(menu, route, { app, parameters: { fromPage: 'IM', systemid: 'u', icon: 'i' } })).toMatchObject({
    query: { ...common, bizId: 'app', openCreateWindow: false, fromPage: 'IM', systemid: 'u', icon: 'i' },
  })
})

/**
 * Children make the menu a directory. The id doubles as the name, so a replaced name stands out in
 * the results.
 */
const leaf = (id: string, children?: BizMenu[]) =>
  ({ id, showName: id, type: 'Menu', menuType: children ? 'Directory' : 'Menu', children }) as BizMenu
const app = (id: string, menuList: BizMenu[], type = 'Biz') =>
  ({ id, showName: id, type, icon: '', pageId: '', functionIds: ['f'], menuList }) as BizApp

test('the app list contains only trade models that the phone supports', () => {
  const factory = (child: string) => app('64b8ae3ef8b54039438591ab', [leaf('64d88ed45e7cc7169c89c621', [leaf(child)])], 'DIGITAL_MALL')
  const apps = offeredApps([
    factory('none of the phone'),
    factory('64d88ed45e7cc7169c89c625'),
    app('6408825e35b4b65f8100e093', [leaf('unknown role')], 'DIGITAL_MALL'),
    app('655ec06ff901502b4e826172', [leaf('side'), leaf('other', [leaf('655ec627ca849c67f33b4186')])], 'DIGITAL_MALL'),
    app('plain', []),
  ])
  // Apps of the type DIGITAL_MALL are dropped unless a supported entry is found in their menus,
  // while 'plain' has another type and stays even without menus.
  expect(apps.map(({ id }) => id)).toEqual(['64b8ae3ef8b54039438591ab', 'plain'])
  // The remaining menu has a proper name in place of its id, and takes over the type of the app.
  expect(apps[0]!.menuList).toMatchObject([{ id: '64d88ed45e7cc7169c89c621', showName: '加工企业', type: 'DIGITAL_MALL' }])
})

test('in the app centre, an app is followed first by its own menus and then by its directories', () => {
  const mixture: BizMenu = { ...leaf('2', [leaf('3')]), menuType: 'Mixture' }
  const deep = leaf('d', [leaf('x'), leaf('e', [leaf('f', [leaf('z')])]), leaf('y')])
  // With three menus to a row, 1 to 4 need two rows. The mixture 2 counts as a menu and is
  // followed directly by its child 3. Directory e has no menus of its own, so it gets no row and
  // shows up only in the path 'd / e / f'.
  const rows = sortAppsChildren([app('a', [leaf('1'), deep, mixture, leaf('4')])], 3)
  expect(rows.map(({ type, showName, children }) => [type, showName, children.map(({ id }) => id).join('')])).toEqual([
    ['App', 'a', ''],
    ['Menu', '', '123'],
    ['Menu', '', '4'],
    ['Directory', 'd', ''],
    ['Menu', '', 'xy'],
    ['Directory', 'd / e / f', ''],
    ['Menu', '', 'z'],
  ])
  // Menu rows have empty names, so their ids must tell them apart.
  expect(new Set(rows.map(({ id }) => id)).size).toBe(rows.length)
})

const events: unknown[] = []
bus.on('refresh-my-info-list', ({ type }) => events.push(type))
bus.on('personUpdated', () => events.push('person'))
// The listeners stay registered for the whole run and write to this one array, so it is emptied in
// place after each test.
afterEach(() => events.splice(0))

/** Mounts a home page. `heartbeat` is the response to a heartbeat, `person` and `units` to later requests. */
function mountHome(heartbeat: unknown, person: unknown = { name: '李敏敏', phone: '138' }, units: unknown[] = []) {
  // These are the values before the heartbeat: a login, a session and the user's phone number,
  // which is also the key for selected enterprises and identities.
  const globals = reactive<Record<string, any>>({
    vJWT: 'first',
    vJSESSIONID: 'old',
    vUserInfo: { attributes: { mainIdentityId: 'me', phone: '138' } },
    vIdentity4Service: { '138': { before: {} } },
    vUserUnitSelectedList: {},
    vUnits: [{ id: 'unit' }],
  })
  const storeChanges: Record<string, unknown> = {}
  const calls = { heartbeatOrg: async () => heartbeat, getOrgPersonById: async () => person, person: { getUnits: async () => units } }
  const setup = createApp(defineComponent({ mixins: [heartbeatMechanism], render: () => null }))
  // Getters pass on later changes to globals, so a test can switch the login or the selection
  // after mounting. Copied values would stay as they were.
  for (const key of Object.keys(globals)) Object.defineProperty(setup.config.globalProperties, key, { get: () => globals[key] })
  // setStore only records the change and leaves globals alone, so storeChanges shows exactly what
  // a heartbeat wanted to write.
  Object.assign(setup.config.globalProperties, {
    $d: { api: { org: calls }, setStore: (name: string, value: unknown) => (storeChanges[name] = value) },
  })
  const vm = setup.mount(document.createElement('div')) as ComponentPublicInstance & InstanceType<typeof heartbeatMechanism>
  return { vm, globals, storeChanges, calls }
}

test('after a failed heartbeat, the next heartbeat selects an enterprise that the user has joined meanwhile', async () => {
  const { vm, calls, storeChanges } = mountHome({}, undefined, [{ uniqueCode: 'new' }])
  const { heartbeatOrg } = calls
  calls.heartbeatOrg = () => Promise.reject(new Error('lost'))
  // The failure has to be handled inside, as a rejected promise would end the test here.
  await vm.heartbeatOrg()
  expect(storeChanges).toEqual({})
  calls.heartbeatOrg = heartbeatOrg
  // The response is empty, so the enterprise can only come from the additional loading of a first
  // heartbeat. A failed attempt must not use that up. This test has to run before any other
  // heartbeat succeeds, because that state outlasts a single home page.
  await vm.heartbeatOrg()
  expect(storeChanges.vCurrentUnit).toMatchObject({ uniqueCode: 'new' })
})

test('a heartbeat updates only what has changed', async () => {
  // The first heartbeat after a start loads more.
  await mountHome({}).vm.heartbeatOrg()
  // The session id equals the stored one, so there is nothing to write.
  const unchangedHome = mountHome({ sessionId: 'old' })
  await unchangedHome.vm.heartbeatOrg()
  const emptyHome = mountHome({})
  await emptyHome.vm.heartbeatOrg()
  expect([unchangedHome.storeChanges, emptyHome.storeChanges, events]).toEqual([{}, {}, []])

  const { vm, storeChanges } = mountHome({
    sessionId: 'new',
    org: 'PERSON',
    branchCenter: 'EDUCATION',
    appCenter: 'SUBSCRIBE',
    entrust: 'OTHER',
  })
  await vm.heartbeatOrg()
  expect(storeChanges).toMatchObject({ vJSESSIONID: 'new', 'vUserInfo.accountName': '李敏敏' })
  expect(storeChanges).not.toHaveProperty('vUnits')
  // Four centre and person fields lead to three events: entrust with the value OTHER adds none.
  expect(events).toEqual(['education', 'services', 'person'])
})

test('a changed profile picture is removed from the cache', async () => {
  storage.set('KOLT_CACHE_me_00000', '/old')
  storage.set('KOLT_CACHE_unit_00000', '/logo')
  await mountHome({ org: 'PERSON' }).vm.heartbeatOrg()
  // The keys contain an owner's id. Only the picture of 'me', the user's main identity, goes, and
  // the logo of the enterprise stays.
  expect(storage.keys()).toEqual(['KOLT_CACHE_unit_00000'])
})

test('if the selected enterprise was disabled, another enterprise is selected, and the identities selected before are cleared', async () => {
  const units = [{ uniqueCode: 'before', disabled: true }, { uniqueCode: 'after' }]
  const { vm, globals, storeChanges } = mountHome({ sessionId: 'old', org: 'IDENTITY' }, undefined, units)
  // The selection is stored under the phone number and still points to the enterprise that the new
  // list marks as disabled.
  globals.vUserUnitSelectedList = { '138': units[0] }
  await vm.heartbeatOrg()
  expect(storeChanges.vCurrentUnit).toMatchObject({ uniqueCode: 'after' })
  // The dotted name addresses the entry of this phone number alone, which held the identity of
  // 'before' until now.
  expect(storeChanges['vIdentity4Service.138']).toEqual({})
})

test("the selected enterprise stays if the user's phone number has changed or is missing", async () => {
  const units = [{ uniqueCode: 'first' }, { uniqueCode: 'chosen' }]
  // The selection is stored under '138', but the person's data now has another number or none. A
  // lookup by that number would find nothing and fall back to 'first'.
  for (const phone of ['139', undefined]) {
    const { vm, globals, storeChanges } = mountHome({ org: 'UNIT' }, { name: '李敏', phone }, units)
    globals.vUserUnitSelectedList = { '138': units[1] }
    await vm.heartbeatOrg()
    expect(storeChanges.vCurrentUnit).toMatchObject({ uniqueCode: 'chosen' })
  }
})

test('responses for a login that has ended meanwhile are ignored', async () => {
  const { vm, globals, storeChanges, calls } = mountHome({ sessionId: 'new', org: 'IDENTITY' })
  calls.getOrgPersonById = async () => {
    // Replaces the login while the request is under way, so its response arrives for a login that
    // no longer exists.
    globals.vJWT = 'second'
    return { name: '李敏', phone: '138' }
  }
  await vm.heartbeatOrg()
  // The session id was written before the login changed and therefore remains. Nothing from the
  // later responses is stored or announced.
  expect(storeChanges).toEqual({ vJSESSIONID: 'new' })
  expect(events).toEqual([])
})
