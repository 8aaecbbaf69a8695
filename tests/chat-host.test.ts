// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, defineComponent, reactive, type ComponentPublicInstance } from 'vue'
import { backIMMixin } from '../src/static/mixins/backIMMixin'
import { todoMixin } from '../src/static/mixins/todoMixin'
import { chatHost } from '../src/shell/bridges'
import { bus } from '../src/shell/events'
import * as files from '../src/shell/files'
import { notices } from '../src/shell/notices'
import * as transfer from '../src/shell/transfer'
import { pages } from '../src/shell/pages'
import { storage } from '../src/shell/storage'
import { installChatFiles, openChatFiles } from '../src/utils/chat-files'
import { completeMessage, installChatHost, loginIM } from '../src/utils/chat-host'

// Vitest moves this call above the imports, so the modules imported above already see an edition
// without any settings.
vi.mock('../src/edition', () => ({ dEnv: {} }))

/**
 * A timer runs after the promise callbacks that are already queued, so work that the tested code
 * starts without awaiting it has time to finish.
 */
const waitForTimers = () => new Promise((done) => setTimeout(done, 5))

/**
 * Lists opened pages in order. A record emitted to an opened page is added under the name
 * 'message', so one comparison covers both the page and what it was given afterwards.
 */
let openedPages: [string, Record<string, unknown>?][]
let calls: Record<string, unknown>

/**
 * Used for both pages.open and $pages.open, so it doesn't matter through which one the tested code
 * opens a page. The emitted record is copied, which keeps later changes to it out of the list.
 */
const open = async (path: string, query?: Record<string, unknown>) => {
  openedPages.push([path, query])
  return { emit: (_: string, record: object) => openedPages.push(['message', { ...record }]) }
}

beforeEach(() => {
  // open and mountPage read these variables when they run, so assigning new values is enough to
  // separate the tests.
  openedPages = []
  calls = {}
  vi.spyOn(pages, 'open').mockImplementation(open as never)
})

/** Mounts a component as a page, with the server's responses by endpoint. */
function mountPage<T>(component: T, responses: Record<string, unknown> = {}, globals: object = {}) {
  const app = createApp(component as object)
  // Any endpoint name yields a function that notes its parameters in calls. An endpoint without an
  // entry in responses rejects, which stands for a failed request, so a test lists just the
  // answers it needs.
  const group = new Proxy({} as Record<string, unknown>, {
    get: (_, name: string) => async (parameters: unknown) => {
      calls[name] = parameters
      if (name in responses) return responses[name]
      throw new Error('{}')
    },
  })
  // Both API groups share one proxy, so calls is keyed by endpoint name alone. globals comes last
  // and can replace any of the defaults.
  Object.assign(app.config.globalProperties, {
    $pages: { open },
    $d: { api: { affair: group, im: group } },
    vJWT: '',
    vCurrentUnit: { mainIdentityId: 'me' },
    vUnits: [{ mainIdentityId: 'me' }, { mainIdentityId: 'other' }, { mainIdentityId: 'third' }],
    vUserInfo: { attributes: { phone: '138', name: '李敏' } },
    ...globals,
  })
  return app.mount(document.createElement('div')) as ComponentPublicInstance & InstanceType<typeof todoMixin>
}
const pendingTasksComponent = defineComponent({ mixins: [todoMixin], render: () => null })

const affair = { id: 'm1', businessType: 'AFFAIR_BPM_NAME', url: { mobileUrl: 'x' }, level: { key: 2 }, sysId: 's1' }

// With me as the current identity, t1 and t2 both match in the second row and the later one, t2,
// wins. In the third row other comes before third in vUnits, so t2 wins although t1 is listed
// first. In the fourth row friend is none of the user's identities, but is in the entrustParty
// response.
test.each([
  ['the task whose id the to-do contains', { taskId: 't0', taskMap: { t1: 'me' } }, 't0'],
  ["the last of the user's tasks in the current enterprise", { taskMap: { t1: 'me', t2: 'me', t3: 'other' } }, 't2'],
  ["the task in the first of the user's other enterprises", { taskMap: { t1: 'third', t2: 'other' } }, 't2'],
  ['a task that was delegated to the user', { taskMap: { t1: 'friend' } }, 't1'],
  ['no task if all tasks belong to other users', { taskMap: { t1: 'stranger' } }, undefined],
])('a to-do from the chat host opens the affair with %s', async (_, data, taskId) => {
  await mountPage(pendingTasksComponent, { entrustParty: ['nobody', 'friend'] }).goPending({ ...affair, data: { bizId: 'b1', ...data } })
  expect(openedPages).toMatchObject([
    ['/pages/enterprise/affair/manage', { state: 0, bizId: 'b1', messageId: 'm1', level: 2, beFrom: 'IM', systemid: 's1', taskId }],
  ])
  // Delegations are requested just when neither the to-do nor the user's own identities give a
  // task. For t0 and t2 the endpoint must not have been called, which leaves its entry undefined.
  expect(calls.entrustParty).toEqual(taskId === 't1' || !taskId ? { systemid: 's1' } : undefined)
})

test('a to-do without a mobile page opens nothing', async () => {
  await mountPage(pendingTasksComponent).goPending({ ...affair, url: {} })
  expect(openedPages).toEqual([])
})

test('a to-do about an approval request opens the approval page', async () => {
  await mountPage(pendingTasksComponent).goPending({ ...affair, businessType: 'AFFAIR_BIZ_NAME' })
  // The record is sent to the page after it has opened, so the test allows time for that. The
  // expected order is the page first, then its message.
  await waitForTimers()
  expect(openedPages).toMatchObject([
    ['/pages/bcenterbiz/approval/index', undefined],
    ['message', { id: 'm1', fromPage: 'IM' }],
  ])
})

test('a to-do that contains only an id is loaded before it opens', async () => {
  await mountPage(pendingTasksComponent, { getAffairInfo: { ...affair, id: 'm9', level: 3, data: { taskId: 't' } } }).goPending({
    id: 'a1',
    sysId: 's',
  })
  await waitForTimers()
  // The id comes from the loaded affair, m9, and not from a1 in the to-do. The level is a plain 3
  // here but { key: 2 } in the other to-dos, and both forms must end up as a number.
  expect(openedPages).toMatchObject([['/pages/enterprise/affair/manage', { messageId: 'm9', level: 3, taskId: 't' }]])
})

test('a to-do of an unknown type shows a message', async () => {
  await mountPage(pendingTasksComponent).goPending({ id: 'a1', businessType: 'NEW', data: {} })
  expect(notices.toast?.title).toBe('IM:不支持的消息类型')
})

test('the chat host receives the login only if a user is logged in', async () => {
  const sentMessages: unknown[] = []
  const $d = {
    api: { im: { getUserSig: async () => ({ userSig: 'sig', appId: 7 }) } },
    setStore: (_: string, value: unknown) => sentMessages.push(value),
  }
  const vUserInfo = { attributes: { phone: '138', name: '李敏' } }
  // Without a token just runAPP is sent. The second call sends runAPP again and then the login,
  // which makes three messages in total.
  await loginIM($d as never, { vJWT: '', vUserInfo } as never)
  await loginIM($d as never, { vJWT: 'jwt', vUserInfo } as never)
  expect(sentMessages).toMatchObject([
    { action: 'runAPP' },
    { action: 'runAPP' },
    { subAction: 'login', id: 'JWT=jwt;mobile=138', entity: { userSig: 'sig', txSDKAppId: 7, name: '李敏' } },
  ])
})

test('completeMessage adds missing fields to messages for the chat host, except to joinMeeting in large-text mode and to unknown messages', () => {
  const joinMessage = { action: 'joinMeeting', id: 'm', imGroupId: 'g' }
  // In large-text mode the message keeps its action and stays flat. In default mode it becomes
  // startMeeting with the subaction join, and imGroupId moves into entity.
  expect(completeMessage(joinMessage, 'large')).toEqual(joinMessage)
  expect(completeMessage(joinMessage, 'default', 5)).toEqual({
    action: 'startMeeting',
    subAction: 'join',
    id: 'm',
    fromPage: '',
    toPage: '',
    traceid: 'startMeeting5',
    entity: { imGroupId: 'g' },
  })
  // Without a third argument the trace id is the bare action. With 5, as above, the number is
  // appended: startMeeting5.
  expect(completeMessage({ action: 'backToApp' }, 'large')).toMatchObject({ subAction: 'refresh', traceid: 'backToApp', id: '' })
  // constructor is a name that plain objects inherit, so looking up actions in an object without
  // checking for own keys would take it for a known action.
  for (const action of ['quitAPP', 'constructor']) expect(completeMessage({ action }, 'default')).toEqual({ action })
})

test('two messages in the same tick both reach the chat host', () => {
  const store = reactive({ vImUniToAppData: {}, vImAppToUniData: '', vImCacheParams: '', vMode: 'default' as const })
  installChatHost(createApp({}), store)
  store.vImUniToAppData = { action: 'quitAPP' }
  // This replaces the first value before the tick ends. A watcher that waits for the end of the
  // tick would see backToApp alone, and quitAPP would be lost.
  store.vImUniToAppData = { action: 'backToApp' }
  expect(chatHost.sent.map((text) => JSON.parse(text).action)).toEqual(['quitAPP', 'backToApp'])
})

test('a message from the chat host is stored', () => {
  const store = reactive({ vImUniToAppData: {}, vImAppToUniData: '', vImCacheParams: '', vMode: 'default' as const })
  installChatHost(createApp({}), store)
  chatHost.play('{"action":"joinOrg"}')
  // The incoming text is stored unparsed in two fields, and the field for outgoing messages stays
  // empty, so nothing is echoed to the host.
  expect(store).toMatchObject({ vImUniToAppData: {}, vImAppToUniData: '{"action":"joinOrg"}', vImCacheParams: '{"action":"joinOrg"}' })
})

test('leaving a page informs the chat host once if the chat host has opened the page, otherwise never', () => {
  for (const [fromPage, count] of [
    ['IM', 1],
    ['', 0],
    [undefined, 0],
  ] as const) {
    const sentMessages: unknown[] = []
    const $d = { setStore: (_: string, value: unknown) => sentMessages.push(value) }
    const closedPage = mountPage(
      defineComponent({ mixins: [backIMMixin], data: () => ({ fromPage }), render: () => null }),
      {},
      { $d },
    ) as unknown as InstanceType<typeof backIMMixin>
    closedPage.backToApp()
    // For IM the second call must add nothing, so the count stays at 1.
    closedPage.backToApp()
    expect(sentMessages).toHaveLength(count)
  }
})

test('files of chat messages are downloaded once, and again if the browser has deleted them', async () => {
  const fetchedUrls: string[] = []
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The saved name contains the number of downloads started so far, which distinguishes it from
  // the stored names.
  vi.spyOn(files, 'saveFile').mockImplementation(async () => `saved${fetchedUrls.length}`)
  vi.spyOn(transfer, 'download').mockImplementation(async ({ url }) => {
    fetchedUrls.push(url)
    return { statusCode: url === 'gone' ? 404 : 200, file: new Blob() }
  })
  // Reports one saved name as deleted by the browser, so the stored entry for lost can no longer
  // be used.
  vi.spyOn(files, 'lostFiles').mockResolvedValue(['thrown away'])
  // The entry must exist before openChatFiles runs for the same user, 138, because its content
  // decides what is downloaded.
  storage.set('chat_file_138_cache.json', { old: 'saved0', lost: 'thrown away' })
  const store = reactive({ vIMFileMapping: {} as Record<string, string> })
  installChatFiles(store)
  openChatFiles('138')
  await waitForTimers()
  const messages = [
    { ID: 'old', url: 'a' },
    { ID: 'new', url: 'b' },
    { ID: 'bad', url: 'gone' },
    { ID: 'none', url: '' },
    { ID: 'lost', url: 'c' },
  ]
  bus.emit('imFileCache', messages)
  // The repeat comes before the first downloads have finished, so the list of fetched addresses
  // also shows that a running download isn't started again.
  bus.emit('imFileCache', messages)
  await waitForTimers()
  // old is still saved and none has no address, so neither is fetched.
  expect(fetchedUrls).toEqual(['b', 'gone', 'c'])
  // bad is left out because its download answered 404. lost stood second in the stored mapping and
  // now comes after new, so its old entry was removed before the new one was added.
  expect(Object.keys(store.vIMFileMapping)).toEqual(['old', 'new', 'lost'])
  expect(storage.get('chat_file_138_cache.json')).toEqual(store.vIMFileMapping)
  vi.restoreAllMocks()
})
