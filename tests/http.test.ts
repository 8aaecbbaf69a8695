// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { addressOf } from '../src/chat/addresses'
import { http } from '../src/http/client'
import { asJson, background } from '../src/http/endpoints'
import { ApiError, readEnvelope } from '../src/http/envelope'
import { installInterceptors } from '../src/http/interceptors'
import { createApi } from '../src/http/registry'
import { Session } from '../src/http/session'
import { closeDialog, dialog, notices } from '../src/shell/notices'
import { pages } from '../src/shell/pages'
import { getFullImgUrl, getImgUrl } from '../src/utils/market'
import { fileAddress, installSpace, sharedAddress, thumbAddress, wholePicture } from '../src/utils/space'

const loginPage = '/pages/bcenterbiz/login/index/index'

const store = reactive<Record<string, any>>({
  vCachedGets: {},
  setStore: (name: string, value: unknown) => (store[name] = value ?? (name === 'vUnits' ? [] : name === 'vCurrentUnit' ? {} : value)),
  vCachedGetsChange: ({ url, ...entry }: { url: string }) => (store.vCachedGets[url] = entry),
})
const api = createApi(store as never, { BASE_URL: '/kolt_rest' })
const logIn = (token: string) =>
  Object.assign(store, {
    vJWT: token,
    vJSESSIONID: 'session',
    vUserInfo: { accountName: '林晓', attributes: { phone: '13800000001' } },
    vUnits: [{}],
    vCurrentUnit: { uniqueCode: 'qilan' },
  })

interface SentRequest {
  url: string
  method: string
  body?: string
  type?: string
}
let requests: SentRequest[]
/** The next answers: an envelope, a `Response`, or a failure to throw. */
let responses: unknown[]
const getToast = () => notices.toast?.title ?? ''
const getLoadingTitle = () => pages.stack.at(-1)!.state.loading?.title
const getOpenRoutes = () => pages.stack.map(({ route }) => `/${route}`)
const countOpen = (path: string) => getOpenRoutes().filter((it) => it === path).length

beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('fetch', async (url: string, { method = '', body, headers, signal }: RequestInit) => {
    requests.push({
      url: url.slice('/kolt_rest'.length),
      method,
      body: body as string,
      type: new Headers(headers).get('content-type') ?? undefined,
    })
    const response = responses.length ? responses.shift() : { code: 0, data: {} }
    if (response instanceof Error) throw response
    if (response === 'silence') await new Promise((_, end) => signal!.addEventListener('abort', end))
    return response instanceof Response ? response : Response.json(response)
  })
  requests = []
  responses = []
  notices.toast = undefined
  logIn('token')
  await pages.relaunch('/pages/market/index/index')
})
afterEach(() => void vi.useRealTimers())

installInterceptors(http, new Session(store as never))
const load = vi.fn(async () => ({ default: {} }))
const page = { meta: {}, window: {}, load }
pages.register([
  ...['/pages/market/index/index', '/pages/common/tips', loginPage].map((path) => ({ ...page, path })),
  { ...page, path: '/pages/enterprise/form-list/index', meta: { needsEnterprise: true } },
])

const commonQuery = 'frontEnd=mobile&systemid=raruzovezer'

test.each<[string, () => unknown, Partial<SentRequest>]>([
  [
    'default parameters, parameters left out',
    () => api.org.person.getUnits(['i1']),
    { method: 'GET', url: `/bcenterorg/orgidentities/i1/myunits?version=v2&${commonQuery}` },
  ],
  ['a text of path values', () => api.form.getPageData({}, 'b1,p1'), { url: `/bizs/run_b1/pages/p1/info?${commonQuery}` }],
  [
    'a text of path values kept whole',
    () => api.org.getDepartments('d1,d2', 'notSplitPathVar'),
    { url: `/org/orgdepartment/d1,d2/orgdepartment_info?${commonQuery}` },
  ],
  [
    'path values that look like placeholders or markup',
    () => api.form.getPageData({}, ['{1}', '$&?x=/#']),
    { url: `/bizs/run_%7B1%7D/pages/%24%26%3Fx%3D/%23/info?${commonQuery}` },
  ],
  [
    'a form, with the unit in the address too',
    () => api.org.saveRecentUse({ name: 'a&b=c', ids: [1, 2], none: undefined, systemid: 'x' }),
    {
      method: 'POST',
      url: '/bizComponentRecent/bizComponentRecents/?frontEnd=mobile&systemid=x',
      type: 'application/x-www-form-urlencoded; charset=UTF-8',
      body: 'name=a%26b%3Dc&ids=1,2&systemid=x&frontEnd=mobile',
    },
  ],
  [
    'a unit that the path names itself',
    () => api.rescue.getMyTasks({}, ['i1', 10, 1, 'u1']),
    { url: '/v2/digital/mall/rescue/task/my_task/i1?pageSize=10&pageNum=1&frontEnd=mobile&systemid=u1' },
  ],
  [
    'a list of texts as the body of a path without placeholders',
    () => api.market.videoKeys(['f1', 'f2'], undefined, { no500Tips: true }),
    { url: `/market/file/video/keyframes?${commonQuery}`, type: 'application/json', body: '["f1","f2"]' },
  ],
  [
    'a list of texts as path values where there are placeholders',
    () => api.wasteOil.openDevice(['d1'], {}, undefined, asJson),
    { url: `/v2/digital/mall/wasteoil/device/openDevice/d1?${commonQuery}`, body: '{"frontEnd":"mobile","systemid":"raruzovezer"}' },
  ],
  [
    'a path without its first "/"',
    () => api.trading.feedback({}),
    { url: `/v2/digital/mall/outsource/feedback/add/information?${commonQuery}` },
  ],
])('sends %s', async (_, call, expected) => {
  await call()
  expect(requests).toMatchObject([expected])
})

test('the page on top says for which unit a call is', async () => {
  const getUnit = () => (api.org.authinfo({}, [], 'getParams') as Record<string, unknown>).systemid
  expect(getUnit()).toBe('raruzovezer')
  await pages.open('/pages/enterprise/form-list/index')
  expect(getUnit()).toBe('qilan')
  const page = pages.stack.at(-1)!
  page.access = { systemid: 'own', authCode: 'a1' }
  expect(api.org.authinfo({}, [], 'getParams')).toEqual({ frontEnd: 'mobile', systemid: 'own', authCode: 'a1' })
  expect(api.org.authinfo({ authCode: 'x' }, [], 'getParams')).toMatchObject({ authCode: 'x' })
  expect(api.org.authinfo({ systemid: 'given' }, [], 'getParams')).toMatchObject({ systemid: 'given' })
  store.vUnits = []
  page.access = {}
  expect(getUnit()).toBe('raruzovezer')
})

test('an address carries the login to files, never into a short link', () => {
  store.vUserInfo = { visiteMode: 'webview' }
  expect(api.others.space('f1', 'getUrl')).toBe('/kolt_rest/space/f1')
  expect(api.trading.space({}, '', 'getUrlParams')).toBe(`/kolt_rest/space/?${commonQuery}&JWT=token&JSESSIONID=session`)
  expect(api.form.getShortUrl('s1', 'getUrlParams')).toBe(`/kolt_rest/s/s1?${commonQuery}`)
  expect(api.others.space('../authinfo', 'getUrl')).toBe('')
  expect(api.others.space([undefined], 'getUrl')).toBeTypeOf('string')
  installSpace(new Session(store as never))
  const login = 'JWT=token&JSESSIONID=session'
  const chatAddress = (id: string) => addressOf(`/space/${id}`)
  expect(
    [fileAddress, thumbAddress, sharedAddress, chatAddress, getFullImgUrl].map((getAddress) => getAddress('f1').split('/').at(-1)),
  ).toEqual([`f1?${login}`, `f1?${login}&imageShowType=thumb`, 'f1', `f1?${login}`, `f1?${login}`])
  expect([thumbAddress, getImgUrl].map((getAddress) => wholePicture(getAddress('f1')))).toEqual([fileAddress('f1'), getFullImgUrl('f1')])
  const otherServer = `${location.protocol}//${location.hostname}:81/kolt_rest/space/f1`
  expect(addressOf(otherServer)).toBe(otherServer)
})

const refusal = { code: 500, msg: '库存不足', data: null }
const noResponse = { errMsg: expect.stringContaining('request:fail') }
test.each<[string, unknown, string, object, object?]>([
  ['a refusal', refusal, '库存不足', refusal],
  ['a refusal whose code is a text', { ...refusal, code: '500' }, '库存不足', refusal],
  ['a refusal that the page tells itself', refusal, '', refusal, { no500Tips: true }],
  ['a refusal without a rule', { code: 7, msg: '请先签到' }, '', { code: 7 }],
  ['a refusal without a word', { code: 500, msg: null }, '发生错误，请重试', { msg: '发生错误，请重试' }],
  ['a refusal without a word that the page tells itself', { code: 7, msg: '' }, '', { msg: '发生错误，请重试' }],
  ['bad parameters', { code: 400, msg: '缺少编号' }, '缺少编号', { code: 400 }],
  ['bad parameters that the page tells itself', { code: 400, msg: '缺少编号' }, '', { code: 400 }, { no500Tips: true }],
  ['a broken gateway', new Response('', { status: 502 }), '请求出错！', { statusCode: 502 }],
  ['a page in place of an answer', new Response('<html>'), '请求出错！', noResponse],
  ['a broken connection', new TypeError('Failed to fetch'), '请求出错！', noResponse],
  ['a broken connection of a silent call', new TypeError('Failed to fetch'), '', noResponse, { noUIFeedback: true }],
])('%s rejects and is told once', async (_, response, toast, expected, options) => {
  responses = [response]
  const failure = await api.org.saveRecentUse({}, [], options).catch((it: ApiError) => it)
  expect(failure).toBeInstanceOf(ApiError)
  expect(JSON.parse((failure as ApiError).message)).toMatchObject(expected)
  expect([getToast(), (failure as ApiError).isReported]).toEqual([toast, Boolean(toast)])
})

test('what was answered is answered, also when it is no more than "no"', async () => {
  responses = [{ code: 0, msg: '', data: false }]
  expect(await api.market.marketModelState()).toBe(false)
})

test('a slow call shows the veil, then doubts the network, then gives up', async () => {
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const control = new AbortController()
    setTimeout(() => control.abort(), ms)
    return control.signal
  })
  responses = ['silence', 'silence']
  const slow = api.org.authinfo({}, [], { timeout: 20_000 }).catch((it: ApiError) => it.response)
  const states = []
  for (const delay of [799, 1, 14_199, 1, 5000]) {
    await vi.advanceTimersByTimeAsync(delay)
    states.push([getLoadingTitle(), getToast()])
  }
  expect(states).toEqual([
    [undefined, ''],
    ['努力加载中~', ''],
    ['努力加载中~', ''],
    ['努力加载中~', '当前网络不佳'],
    [undefined, '请求超时！'],
  ])
  expect(await slow).toEqual({ errMsg: 'request:fail timeout' })
  void api.org.authinfo({}, [], { noNeedShowLoading: true, noUIFeedback: true }).catch(() => {})
  await vi.advanceTimersByTimeAsync(16_000)
  expect([getLoadingTitle(), getToast()]).toEqual([undefined, ''])
})

test('the veil stays with the page that waits, and takes away what an earlier try has told', async () => {
  await pages.open('/pages/enterprise/form-list/index')
  responses = [refusal, 'silence']
  await api.org.saveRecentUse({}).catch(() => {})
  void api.org.saveRecentUse({}).catch(() => {})
  await vi.advanceTimersByTimeAsync(799)
  expect([getLoadingTitle(), getToast()]).toEqual([undefined, '库存不足'])
  await vi.advanceTimersByTimeAsync(1)
  expect([getLoadingTitle(), getToast()]).toEqual(['努力加载中~', ''])
  pages.back('key')
  expect(getLoadingTitle()).toBeUndefined()
})

test('a whole response is read in one way, whether or not an envelope came', async () => {
  const read = async (response: unknown) => {
    responses = [response]
    return readEnvelope(await api.rescue.clockIn({}, ['i1'], {}, { originalData: true }))
  }
  expect(await read(refusal)).toEqual(refusal)
  expect(await read(new Response('', { status: 502 }))).toEqual({ msg: '请求出错！' })
  expect(await read(new TypeError('Failed to fetch'))).toEqual({ msg: '请求出错！' })
  expect(getToast()).toBe('')
})

test('what was asked ahead serves the first who asks the same; a failure serves nobody', async () => {
  const sendRequest = (name: string, prefetch?: boolean) => api.market.bcenterName({ name }, [], { prefetch, noUIFeedback: true })
  responses = [{ code: 0, data: 'early' }, new TypeError('Failed to fetch'), { code: 0, data: 'later' }]
  void sendRequest('a', true)
  const failed = sendRequest('b', true).catch(() => 'failed')
  expect([await sendRequest('a'), await sendRequest('b'), await failed]).toEqual(['early', 'later', 'failed'])
  await sendRequest('a')
  expect(requests).toHaveLength(4)
})

test('an answer is kept for the same question, for its time, whichever record asks', async () => {
  let records = 0
  const sendRequest = (ids: string, cacheTime?: number) =>
    api.form.getEnumBatch<string[]>({ ids, authCode: `code-${++records}` }, [], { cache: true, cacheSuffix: 'f1', cacheTime })
  responses = [
    { code: 1000, msg: '' },
    { code: 0, data: ['first'] },
  ]
  await sendRequest('e1').catch(() => {})
  ;(await sendRequest('e1')).push('changed by the page')
  expect(await sendRequest('e1')).toEqual(['first'])
  expect(requests).toHaveLength(2)
  vi.advanceTimersByTime(600_001)
  await sendRequest('e1', 700_000)
  expect(requests).toHaveLength(2)
  await sendRequest('e1')
  await sendRequest('e2')
  expect(requests).toHaveLength(4)
  // The phone's clock was a day fast, and is set right.
  vi.setSystemTime(Date.now() - 86_400_000)
  await sendRequest('e2')
  expect(requests).toHaveLength(5)
})

test('a list that the server could not tell is asked for again', async () => {
  const sendRequest = () => api.others.enums({}, ['degrees'], { cache: true })
  responses = [
    { code: 0, data: null },
    { code: 0, data: [{ key: 'master', name: '硕士' }] },
  ]
  expect([await sendRequest(), await sendRequest(), await sendRequest()].map(({ length }) => length)).toEqual([0, 1, 1])
  expect(requests).toHaveLength(2)
})

test('an expired login ends once, leads to one login page, and can end again', async () => {
  const expired = { code: 40103, msg: '' }
  /** Whether the user has heard of it. */
  const sendRequest = (options = {}) => api.org.authinfo({}, [], options).catch((failure: ApiError) => failure.isReported)
  responses = [expired]
  expect(await sendRequest({ notLogin: true })).toBe(false)
  expect(store.vJWT).toBe('token')

  responses = [expired, expired, expired]
  expect(await Promise.all([sendRequest(), sendRequest()])).toEqual([true, true])
  expect([store.vJWT, getToast()]).toEqual([undefined, '登录过期，请重新登录'])
  expect(await sendRequest()).toBe(true)
  load.mockRejectedValueOnce(new Error('offline'))
  await vi.advanceTimersByTimeAsync(1500)
  expect(countOpen(loginPage)).toBe(0)
  // What he is being asked stays above its own page.
  void dialog({ content: '是否删除该行？' })
  responses = [expired]
  await sendRequest()
  await vi.advanceTimersByTimeAsync(9000)
  expect(countOpen(loginPage)).toBe(0)
  closeDialog()
  await vi.advanceTimersByTimeAsync(500)
  expect(countOpen(loginPage)).toBe(1)
  // What is refused there is no expired login: its page says why.
  responses = [expired, expired]
  expect([await sendRequest(), await api.org.login().catch((failure: ApiError) => failure.isReported)]).toEqual([false, false])

  // Left without a login: what the page below loads by itself stays silent, the next tap leads to the login again.
  pages.back('bar')
  await vi.advanceTimersByTimeAsync(500)
  responses = [expired]
  await sendRequest()
  await vi.advanceTimersByTimeAsync(2500)
  expect(countOpen(loginPage)).toBe(0)
  responses = [expired]
  await sendRequest()
  await vi.advanceTimersByTimeAsync(1500)
  expect(countOpen(loginPage)).toBe(1)

  // A late answer to the old login, or to none, leaves the new one alone.
  pages.back('bar')
  for (const oldToken of ['', 'old']) {
    logIn(oldToken)
    responses = [expired]
    const pendingRequest = sendRequest()
    logIn('new')
    expect(await pendingRequest).toBe(true)
    expect(store.vJWT).toBe('new')
  }
  responses = [expired]
  await sendRequest()
  expect(store.vJWT).toBeUndefined()
})

test('a refusal that ends the page ends the page that asked, not the one the user went on to', async () => {
  const form = '/pages/enterprise/form-list/index'
  const tips = { toErrPage: true, errMode: 'dataErr', autoBack: true }
  await pages.open(form)
  responses = [refusal]
  await api.market.getProductDeatail('p1', tips).catch(() => {})
  await vi.advanceTimersByTimeAsync(0)
  expect([pages.stack.at(-1)!.route, pages.stack.at(-1)!.query]).toEqual([
    'pages/common/tips',
    { msg: '库存不足', mode: 'dataErr', autoBack: 'true' },
  ])
  expect(getToast()).toBe('')

  await pages.redirect(form)
  responses = [refusal]
  const pendingRequest = api.market.getProductDeatail('p1', tips).catch(() => {})
  pages.back('bar')
  await pendingRequest
  await vi.advanceTimersByTimeAsync(0)
  expect(getOpenRoutes()).toEqual(['/pages/market/index/index'])

  await pages.open(form)
  responses = [{ code: 405, msg: '没有权限' }]
  const forbidden = api.form.getPageData({}, 'b,p').catch((it: ApiError) => it.response.code)
  expect(await forbidden).toBe(405)
  await pages.open('/pages/common/tips')
  await vi.advanceTimersByTimeAsync(1500)
  pages.back('bar')
  responses = [{ code: 405, msg: '没有权限' }]
  await api.form.getPageData({}, 'b,p', background).catch(() => {})
  await vi.advanceTimersByTimeAsync(1500)
  expect(getOpenRoutes().slice(1)).toEqual([form])
  responses = [{ code: 405, msg: '没有权限' }]
  await api.form.getPageData({}, 'b,p').catch(() => {})
  await vi.advanceTimersByTimeAsync(1500)
  expect(getOpenRoutes()).toHaveLength(1)
})

test('defaults hold for what the server sends as null, and no list is an empty one; an answer that goes back as a whole keeps its nulls', async () => {
  const data = { records: null, total: 3, rows: [{ status: null }, null] }
  responses = [
    { code: 0, data },
    { code: 0, data },
    { code: 0, data: null },
  ]
  const { records = [], ...rest } = await api.market.indexSearch<Partial<typeof data>>({})
  expect([records, rest]).toEqual([[], { total: 3, rows: [{ status: undefined }, null] }])
  expect(await api.form.getFormData({}, ['b1', 'f1'])).toStrictEqual(data)
  expect(await api.market.getResourceType({})).toEqual([])
})

test('ids and phone numbers are texts, however the server keeps them; the chat gets its own as it came', async () => {
  const createResponse = () => ({
    code: 0,
    data: [{ id: 12, fileIds: [3, 4], parentId: 0, paid: 5, order: { buyerId: 6, sum: 7, linkPhone: 138 } }],
  })
  const texts = [{ id: '12', fileIds: ['3', '4'], parentId: 0, paid: 5, order: { buyerId: '6', sum: 7, linkPhone: '138' } }]
  responses = [createResponse(), createResponse(), { code: 0, data: { sigVo: { userSig: 's', appId: 14 } } }]
  expect([await api.market.indexSearch({}), await api.form.getFormData({}, ['b1', 'f1'])]).toEqual([texts, texts])
  expect(await api.org.login()).toEqual({ sigVo: { userSig: 's', appId: 14 } })
  responses = [{ code: 0, data: [320594, 320500] }]
  expect(await api.trading.getById2Top({ id: '320594' })).toEqual(['320594', '320500'])
})

test('codes are numbers where the server sends them as texts, unless the answer goes back to it', async () => {
  const data = {
    orderStatus: { key: '2', name: '待领料' },
    inspectionStatus: '-1',
    billStatus: '01',
    code: '7',
    type: { key: 'CASH', name: '现款' },
  }
  responses = [structuredClone({ code: 0, data }), { code: 0, data }]
  const numbers = { ...data, id: '1', orderStatus: { key: 2, name: '待领料' }, inspectionStatus: -1 }
  expect([await api.trading.getOrderDetail({}, ['1']), await api.form.getFormData({}, ['b1', 'f1'])]).toEqual([numbers, data])
})

test.each<[string, object, () => Promise<unknown>, object]>([
  ['an order', {}, () => api.order.getOrderDetail(['o1']), { id: 'o1' }],
  ['a mail', { id: null }, () => api.mail.detail(['m1']), { id: 'm1' }],
  ['a mail to others', {}, () => api.mail.manageDetail('m1'), { id: 'm1' }],
  ['a plan, with its nulls', { id: null, code: null }, () => api.trading.getProcessPlanDetail({}, ['p1']), { id: 'p1', code: null }],
  ['an order that names itself', { id: 7 }, () => api.order.getOrderDetail(['o1']), { id: '7' }],
  ['an enterprise, which is asked for by its city, too', {}, () => api.market.enterpriseDetail(['320500', 'e1']), {}],
])('an answer that names no id has the one value of its path: %s', async (_, data, sendRequest, expected) => {
  responses = [{ code: 0, msg: '', data }]
  expect(await sendRequest()).toStrictEqual(expected)
})
