// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import MeetingList from '../src/pages/enterprise/im-meeting-list/index.vue'
import { closeDialog, notices } from '../src/shell/notices'
import { pages } from '../src/shell/pages'
import { imAppToUniData } from '../src/static/mixins/imAppToUniData'
import { useStore } from '../src/store'
import { mount } from './mount'

vi.mock('../src/edition', () => ({ dEnv: { BASE_URL: '' } }))

let navigations: unknown[]
// A new list for each test keeps navigations of an earlier test out of the comparison.
beforeEach(() => {
  navigations = []
  // Records emitted to an opened page go into the same list as the navigations, so the expected
  // arrays also check that the page opens before it gets its record.
  const pageEvents = { on: () => () => {}, emit: (_: string, record: object) => navigations.push(record) }
  // An opened page is logged as a pair of path and query, a tab as the bare path, so the two can't
  // be confused.
  vi.spyOn(pages, 'open').mockImplementation(async (path, query) => (navigations.push([path, query]), pageEvents as never))
  vi.spyOn(pages, 'switchTab').mockImplementation(async (path) => (navigations.push(path), pageEvents as never))
})

const share = (type: string) => ({ data: { type, systemId: 's1', ext: { bizId: 'b', functionId: 'f', dataId: 'd' } } })
const home = '/pages/bcenterbiz/index/index/index'
const mine = '/pages/bcenterbiz/mine/index/index'
const orgs = '/pages/bcenterbiz/mine/my-org/index'

// The tab may arrive as text or as a number. The spaces around FORM_SHARE check that the type is
// trimmed before it is compared.
test.each([
  ['with the tab 0 opens the home page', { action: 'changeTabbar', toPage: '0' }, [home]],
  ['with the tab 2 opens the chats', { action: 'changeTabbar', toPage: 2 }, ['/pages/root/index']],
  ['with an empty tab opens 我的', { action: 'changeTabbar', toPage: '' }, [mine]],
  ['without a tab opens 我的', { action: 'changeTabbar' }, [mine]],
  ['opens 加入组织', { action: 'joinOrg' }, [[orgs, { pageTitle: '加入组织', pageState: 3, fromPage: 'IM' }]]],
  ['opens 选择组织', { action: 'chooseBiz' }, [[orgs, { pageTitle: '选择组织', pageState: 1, fromPage: 'IM' }]]],
  [
    'about a shared record opens the record',
    { action: 'showMsg', entity: share(' FORM_SHARE ') },
    [['/pages/enterprise/form-page/index', undefined], { bizId: 'b', functionId: 'f', dataId: 'd', fromPage: 'IM', systemid: 's1' }],
  ],
  ['about a shared affair opens nothing', { action: 'showMsg', entity: share('BPM_SHARE') }, []],
  ['without a shared record opens nothing', { action: 'showMsg' }, []],
  ['about its version opens nothing', { action: 'getVersion' }, []],
])('a message from the chat host %s', async (_, message, expected) => {
  mount(imAppToUniData)
  const store = useStore()
  store.vImAppToUniData = JSON.stringify(message)
  // The field is emptied during the assignment itself, before any await.
  expect(store.vImAppToUniData).toBe('')
  // The record is emitted after the awaited opening of the page, so pending promises must finish
  // first. The wait also gives an unwanted navigation time to appear in the cases that expect
  // none.
  await new Promise((done) => setTimeout(done))
  expect(navigations).toEqual(expected)
})

test('two messages that the chat host sends in the same tick are both handled', () => {
  mount(imAppToUniData)
  const store = useStore()
  // Nothing is awaited between the assignments. A watcher that Vue batches until the next tick
  // would see just the second message and miss the version.
  store.vImAppToUniData = '{"action":"getVersion","entity":{"version":"7.1"}}'
  store.vImAppToUniData = '{"action":"changeTabbar","toPage":2}'
  expect([store.vVersion, navigations]).toEqual(['7.1', ['/pages/root/index']])
})

test("after a login on another device, the app logs out, but doesn't delete a newer login", async () => {
  const { vm } = mount(imAppToUniData)
  const store = useStore()
  // Each call of the logout replaces this function, so the test decides when the latest request
  // ends.
  let finishLogout = () => {}
  const logout = vi.fn(() => new Promise<void>((done) => (finishLogout = done)))
  vm.$d.api = { org: { logout } }
  store.vJWT = 'old'
  store.vImRootOnload = true
  store.vImAppToUniData = '{"action":"toLogin","subAction":"dropped"}'
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  // The dropped login asks the user first; the request must wait for the confirmation.
  expect(logout).not.toHaveBeenCalled()
  closeDialog(true)
  await vi.waitFor(() => expect(navigations).toEqual([['/pages/bcenterbiz/login/index/index', { fromPage: 'IM' }]]))
  // The login page is already open while the old logout is pending. When that request ends, it
  // must find a token other than "old" and keep it.
  store.vJWT = 'new'
  finishLogout()
  await nextTick()
  await nextTick()
  expect(store.vJWT).toBe('new')

  // Without a subAction no dialog has to be confirmed. The token doesn't change during this
  // logout, so it is removed.
  store.vImAppToUniData = '{"action":"toLogin"}'
  await vi.waitFor(() => expect(logout).toHaveBeenCalledTimes(2))
  finishLogout()
  await vi.waitFor(() => expect(store.vJWT).toBeFalsy())
})

test('joining a meeting requires access to camera and microphone', async () => {
  const { vm } = mount(MeetingList)
  vm.type = 'meeting'
  const meeting = { id: 'm', imGroupId: 'g', state: 1 }
  const sentMessages: unknown[] = []
  vm.$d.api = { im: { getMeetingState: async () => meeting } }
  vi.spyOn(vm.$d, 'setStore').mockImplementation((_, message) => sentMessages.push(message))
  const permissionError = Object.assign(new Error(), { name: 'NotAllowedError' })
  // A request without audio succeeds, so the dialog must name the microphone as the refused
  // device.
  const getUserMedia = vi.fn(async ({ audio }: { audio: boolean }) => {
    if (audio) throw permissionError
    return { getTracks: () => [] }
  })
  vi.stubGlobal('navigator', { ...navigator, mediaDevices: { getUserMedia } })
  const entering = vm.enter(meeting)
  await vi.waitFor(() => expect(notices.dialogs[0]?.content).toBe('“录音”权限没有开启，是否去开启？'))
  // Closing without true declines the offer; entering then ends without a join message.
  closeDialog()
  await entering
  expect(sentMessages).toEqual([])

  // From here on requests with audio succeed too, and the same meeting can be joined.
  getUserMedia.mockResolvedValue({ getTracks: () => [] })
  await vm.enter(meeting)
  expect(sentMessages).toEqual([{ action: 'joinMeeting', id: 'm', imGroupId: 'g' }])
})
