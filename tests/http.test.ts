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

/**
 * The API and both Session instances work on this one object, so a test can change the login here
 * and read the effect of a response from the same place. Nothing resets vCachedGets between tests;
 * the caching tests avoid each other by calling different endpoints.
 */
const store = reactive<Record<string, any>>({
  vCachedGets: {},
  // A missing value becomes an empty list for vUnits and an empty object for vCurrentUnit, while
  // other names keep undefined. That is why a test can expect vJWT to be undefined after an
  // expired login.
  setStore: (name: string, value: unknown) => (store[name] = value ?? (name === 'vUnits' ? [] : name === 'vCurrentUnit' ? {} : value)),
  // The address is the key and the remaining fields are the entry, so a newer response for the
  // same address replaces the older one.
  vCachedGetsChange: ({ url, ...entry }: { url: string }) => (store.vCachedGets[url] = entry),
})
const api = createApi(store as never, { BASE_URL: '/kolt_rest' })
/**
 * Overwrites the login fields and leaves the cached responses alone. The list of units must not be
 * empty: once a test empties it, requests no longer use the enterprise qilan, although
 * vCurrentUnit still names it.
 */
const logIn = (token: string) =>
  Object.assign(store, {
    vJWT: token,
    vJSESSIONID: 'session',
    vUserInfo: { accountName: '林晓', attributes: { phone: '13800000001' } },
    vUnits: [{}],
    vCurrentUnit: { uniqueCode: 'qilan' },
  })

/**
 * What the fetch mock records about a request, in the order of sending. Tests compare these
 * records instead of the arguments of fetch.
 */
interface SentRequest {
  /**
   * The address without the base path. The mock cuts the prefix off by its length and doesn't
   * compare it, so the address has to begin with the base path.
   */
  url: string
  method: string
  body?: string
  type?: string
}
let requests: SentRequest[]
/** The next responses: an envelope, a `Response`, an error, or 'silence'. */
let responses: unknown[]
/**
 * An absent message counts as an empty text, so that expectations can use '' for "nothing was
 * shown".
 */
const getToast = () => notices.toast?.title ?? ''
/**
 * Reads the top page only. An overlay on a page further down the stack therefore counts as not
 * visible.
 */
const getLoadingTitle = () => pages.stack.at(-1)!.state.loading?.title
/**
 * Routes in the stack have no leading slash, while registered paths have one. Adding it here makes
 * both comparable.
 */
const getOpenRoutes = () => pages.stack.map(({ route }) => `/${route}`)
const countOpen = (path: string) => getOpenRoutes().filter((it) => it === path).length

// Notices, pages and the store are shared by the whole module, so each test starts by resetting
// the message, the login and the page stack. The pages are registered while the module loads,
// which is before the first relaunch.
beforeEach(async () => {
  // Vitest also replaces Date here, so advancing the timers makes cached responses older, and
  // setSystemTime can move the clock back.
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('fetch', async (url: string, { method = '', body, headers, signal }: RequestInit) => {
    requests.push({
      url: url.slice('/kolt_rest'.length),
      method,
      body: body as string,
      type: new Headers(headers).get('content-type') ?? undefined,
    })
    // Responses are handed out in the order in which requests are sent, prefetches included. Once
    // the queue is empty, a request succeeds with an empty record, so a test queues only the
    // responses that matter to it.
    const response = responses.length ? responses.shift() : { code: 0, data: {} }
    if (response instanceof Error) throw response
    // The promise has no way to resolve: it rejects when the request's signal is aborted. A silent
    // request thus ends only through the client's own time-out.
    if (response === 'silence') await new Promise((_, end) => signal!.addEventListener('abort', end))
    // Plain objects are turned into JSON, so the client gets a fresh copy and can't change the
    // test's data. A prepared Response is passed on as it is, and its body can be read once.
    return response instanceof Response ? response : Response.json(response)
  })
  requests = []
  responses = []
  notices.toast = undefined
  logIn('token')
  // Leaves the market page as the only open page. Tests rely on this when they count routes or
  // expect one remaining page.
  await pages.relaunch('/pages/market/index/index')
})
afterEach(() => void vi.useRealTimers())

// The session uses the same store as the API, so an expired login becomes visible as a missing
// store.vJWT.
installInterceptors(http, new Session(store as never))
/**
 * Shared by all registered pages. Rejecting it once makes the next page that is loaded fail,
 * whichever page that is.
 */
const load = vi.fn(async () => ({ default: {} }))
const page = { meta: {}, window: {}, load }
pages.register([
  ...['/pages/market/index/index', '/pages/common/tips', loginPage].map((path) => ({ ...page, path })),
  { ...page, path: '/pages/enterprise/form-list/index', meta: { needsEnterprise: true } },
])

/**
 * The parameters that a request gets on a page without needsEnterprise. The market page, which is
 * open at the start of a test, is such a page.
 */
const commonQuery = 'frontEnd=mobile&systemid=raruzovezer'

test.each<[string, () => unknown, Partial<SentRequest>]>([
  [
    'default parameters if none are given',
    () => api.org.person.getUnits(['i1']),
    { method: 'GET', url: `/bcenterorg/orgidentities/i1/myunits?version=v2&${commonQuery}` },
  ],
  [
    'each part of a comma-separated text as a separate path value',
    () => api.form.getPageData({}, 'b1,p1'),
    { url: `/bizs/run_b1/pages/p1/info?${commonQuery}` },
  ],
  [
    'a text with a comma as a single path value if `notSplitPathVar` is set',
    () => api.org.getDepartments('d1,d2', 'notSplitPathVar'),
    { url: `/org/orgdepartment/d1,d2/orgdepartment_info?${commonQuery}` },
  ],
  [
    'encoded path values',
    () => api.form.getPageData({}, ['{1}', '$&?x=/#']),
    { url: `/bizs/run_%7B1%7D/pages/%24%26%3Fx%3D/%23/info?${commonQuery}` },
  ],
  [
    'form-encoded fields, with the enterprise also in the address',
    () => api.org.saveRecentUse({ name: 'a&b=c', ids: [1, 2], none: undefined, systemid: 'x' }),
    {
      method: 'POST',
      url: '/bizComponentRecent/bizComponentRecents/?frontEnd=mobile&systemid=x',
      type: 'application/x-www-form-urlencoded; charset=UTF-8',
      body: 'name=a%26b%3Dc&ids=1,2&systemid=x&frontEnd=mobile',
    },
  ],
  [
    'the enterprise from the path values instead of the current enterprise',
    () => api.rescue.getMyTasks({}, ['i1', 10, 1, 'u1']),
    { url: '/v2/digital/mall/rescue/task/my_task/i1?pageSize=10&pageNum=1&frontEnd=mobile&systemid=u1' },
  ],
  [
    'a list of texts as the body if the path has no placeholders',
    () => api.market.videoKeys(['f1', 'f2'], undefined, { no500Tips: true }),
    { url: `/market/file/video/keyframes?${commonQuery}`, type: 'application/json', body: '["f1","f2"]' },
  ],
  [
    'a list of texts as path values if the path has placeholders',
    () => api.wasteOil.openDevice(['d1'], {}, undefined, asJson),
    { url: `/v2/digital/mall/wasteoil/device/openDevice/d1?${commonQuery}`, body: '{"frontEnd":"mobile","systemid":"raruzovezer"}' },
  ],
  [
    'a correct address even if the endpoint is defined without a leading slash',
    () => api.trading.feedback({}),
    { url: `/v2/digital/mall/outsource/feedback/add/information?${commonQuery}` },
  ],
])('an API call sends %s', async (_, call, expected) => {
  await call()
  // The list must have the same length to match, so this also proves that the call has sent
  // exactly one request. Fields that the expected object omits aren't checked.
  expect(requests).toMatchObject([expected])
})

// The order of precedence is: a parameter of the call, then the access data of the page, then the
// current unit on a page that needs an enterprise, then the default.
test('the current page determines the enterprise of a request', async () => {
  // With 'getParams' the call returns its parameters at once instead of a promise, so the
  // enterprise can be read without a response.
  const getUnit = () => (api.org.authinfo({}, [], 'getParams') as Record<string, unknown>).systemid
  expect(getUnit()).toBe('raruzovezer')
  await pages.open('/pages/enterprise/form-list/index')
  expect(getUnit()).toBe('qilan')
  const page = pages.stack.at(-1)!
  // Access data replaces the current unit and adds its authCode to the parameters. A value given
  // in the call still wins, as the next two expectations show for each field.
  page.access = { systemid: 'own', authCode: 'a1' }
  expect(api.org.authinfo({}, [], 'getParams')).toEqual({ frontEnd: 'mobile', systemid: 'own', authCode: 'a1' })
  expect(api.org.authinfo({ authCode: 'x' }, [], 'getParams')).toMatchObject({ authCode: 'x' })
  expect(api.org.authinfo({ systemid: 'given' }, [], 'getParams')).toMatchObject({ systemid: 'given' })
  // Without units and access data the default enterprise returns, even though the open page needs
  // an enterprise.
  store.vUnits = []
  page.access = {}
  expect(getUnit()).toBe('raruzovezer')
})

test("addresses of files contain the login, and short links don't contain it", () => {
  store.vUserInfo = { visiteMode: 'webview' }
  // 'getUrl' gives the bare address, while 'getUrlParams' adds the common parameters and, for a
  // file, the login. A short link gets the common parameters only.
  expect(api.others.space('f1', 'getUrl')).toBe('/kolt_rest/space/f1')
  expect(api.trading.space({}, '', 'getUrlParams')).toBe(`/kolt_rest/space/?${commonQuery}&JWT=token&JSESSIONID=session`)
  expect(api.form.getShortUrl('s1', 'getUrlParams')).toBe(`/kolt_rest/s/s1?${commonQuery}`)
  // A path value that would lead out of the directory gives an empty address. A missing value, in
  // the next expectation, must still give a text and not throw.
  expect(api.others.space('../authinfo', 'getUrl')).toBe('')
  expect(api.others.space([undefined], 'getUrl')).toBeTypeOf('string')
  // The helpers below take just an id, so they need the session installed before their first call.
  installSpace(new Session(store as never))
  const login = 'JWT=token&JSESSIONID=session'
  const chatAddress = (id: string) => addressOf(`/space/${id}`)
  // Compares only the part after the last slash, because the helpers may differ in what precedes
  // it. The shared address is the one without a login.
  expect(
    [fileAddress, thumbAddress, sharedAddress, chatAddress, getFullImgUrl].map((getAddress) => getAddress('f1').split('/').at(-1)),
  ).toEqual([`f1?${login}`, `f1?${login}&imageShowType=thumb`, 'f1', `f1?${login}`, `f1?${login}`])
  // The whole picture is found by turning the thumbnail's address back into the plain one, with
  // the login kept and imageShowType removed.
  expect([thumbAddress, getImgUrl].map((getAddress) => wholePicture(getAddress('f1')))).toEqual([fileAddress('f1'), getFullImgUrl('f1')])
  // Host and path match the app's own files, but the port makes it another origin. Such an address
  // must stay unchanged and so gets no login.
  const otherServer = `${location.protocol}//${location.hostname}:81/kolt_rest/space/f1`
  expect(addressOf(otherServer)).toBe(otherServer)
})

const refusal = { code: 500, msg: '库存不足', data: null }
/**
 * The exact text after the prefix depends on the kind of failure, so only the prefix is compared.
 */
const noResponse = { errMsg: expect.stringContaining('request:fail') }
// The columns are the response, the expected message on the screen, the part of the error that
// must match, and the options of the call. The code '500' as text is expected back as the number
// 500, so both forms are handled alike.
test.each<[string, unknown, string, object, object?]>([
  ['a refusal', refusal, '库存不足', refusal],
  ['a refusal with a code as text', { ...refusal, code: '500' }, '库存不足', refusal],
  ['a refusal that the page reports itself', refusal, '', refusal, { no500Tips: true }],
  ['a refusal with an unknown code', { code: 7, msg: '请先签到' }, '', { code: 7 }],
  ['a refusal without a message', { code: 500, msg: null }, '发生错误，请重试', { msg: '发生错误，请重试' }],
  ['a refusal without a message that the page reports itself', { code: 7, msg: '' }, '', { msg: '发生错误，请重试' }],
  ['invalid parameters', { code: 400, msg: '缺少编号' }, '缺少编号', { code: 400 }],
  ['invalid parameters that the page reports itself', { code: 400, msg: '缺少编号' }, '', { code: 400 }, { no500Tips: true }],
  ['a gateway error', new Response('', { status: 502 }), '请求出错！', { statusCode: 502 }],
  ['an HTML page instead of a response', new Response('<html>'), '请求出错！', noResponse],
  ['a lost connection', new TypeError('Failed to fetch'), '请求出错！', noResponse],
  ['a lost connection of a silent request', new TypeError('Failed to fetch'), '', noResponse, { noUIFeedback: true }],
])('after %s, the request rejects and shows one message at most', async (_, response, toast, expected, options) => {
  responses = [response]
  // If the call resolved by mistake, failure would hold the data and the instance check below
  // would fail.
  const failure = await api.org.saveRecentUse({}, [], options).catch((it: ApiError) => it)
  expect(failure).toBeInstanceOf(ApiError)
  expect(JSON.parse((failure as ApiError).message)).toMatchObject(expected)
  // isReported must agree with the screen: true when a message is shown and false when not. For
  // code 7 nothing is shown, which leaves the message to the page.
  expect([getToast(), (failure as ApiError).isReported]).toEqual([toast, Boolean(toast)])
})

test('a response with the data false resolves to false', async () => {
  responses = [{ code: 0, msg: '', data: false }]
  // False is a valid answer here. A check for truthy data would turn it into a failure or an empty
  // value.
  expect(await api.market.marketModelState()).toBe(false)
})

test('a slow request shows a loading overlay, then a warning, then a time-out', async () => {
  // Fake timers don't drive the built-in time-out signal. This version is built on setTimeout, so
  // advancing the timers also aborts requests.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const control = new AbortController()
    setTimeout(() => control.abort(), ms)
    return control.signal
  })
  responses = ['silence', 'silence']
  const slow = api.org.authinfo({}, [], { timeout: 20_000 }).catch((it: ApiError) => it.response)
  const states = []
  // The steps add up to 799, 800, 14,999, 15,000 and 20,000 ms. They stop just before and exactly
  // at the limits for the overlay and the warning, and end at the request's own time-out.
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
  // The time passes both limits, 800 and 15,000 ms, and still neither overlay nor warning may
  // appear. The earlier time-out message has to be gone by then too.
  void api.org.authinfo({}, [], { noNeedShowLoading: true, noUIFeedback: true }).catch(() => {})
  await vi.advanceTimersByTimeAsync(16_000)
  expect([getLoadingTitle(), getToast()]).toEqual([undefined, ''])
})

test('the loading overlay covers only the page that has sent the request, and replaces the message of an earlier request', async () => {
  await pages.open('/pages/enterprise/form-list/index')
  responses = [refusal, 'silence']
  await api.org.saveRecentUse({}).catch(() => {})
  void api.org.saveRecentUse({}).catch(() => {})
  // One millisecond before the overlay is due, the message of the refused request must still be
  // readable. The overlay then takes its place.
  await vi.advanceTimersByTimeAsync(799)
  expect([getLoadingTitle(), getToast()]).toEqual([undefined, '库存不足'])
  await vi.advanceTimersByTimeAsync(1)
  expect([getLoadingTitle(), getToast()]).toEqual(['努力加载中~', ''])
  // The second request is still unanswered, but its overlay belongs to the closed page and must
  // not appear on the page below.
  pages.back('key')
  expect(getLoadingTitle()).toBeUndefined()
})

test("readEnvelope returns the server's refusal, or a general message if there is no valid response", async () => {
  // With originalData the call resolves even after a failure, and readEnvelope turns the result
  // into something with a msg. Nothing is shown on the screen, because the caller reports the
  // failure.
  const read = async (response: unknown) => {
    responses = [response]
    return readEnvelope(await api.rescue.clockIn({}, ['i1'], {}, { originalData: true }))
  }
  expect(await read(refusal)).toEqual(refusal)
  expect(await read(new Response('', { status: 502 }))).toEqual({ msg: '请求出错！' })
  expect(await read(new TypeError('Failed to fetch'))).toEqual({ msg: '请求出错！' })
  expect(getToast()).toBe('')
})

test('a prefetched response is used only for the first identical request, and a failed prefetch is ignored', async () => {
  const sendRequest = (name: string, prefetch?: boolean) => api.market.bcenterName({ name }, [], { prefetch, noUIFeedback: true })
  // The queue is used up by the prefetch of a, the prefetch of b and the repeated request for b,
  // in this order. The first normal request for a takes none of them.
  responses = [{ code: 0, data: 'early' }, new TypeError('Failed to fetch'), { code: 0, data: 'later' }]
  void sendRequest('a', true)
  const failed = sendRequest('b', true).catch(() => 'failed')
  expect([await sendRequest('a'), await sendRequest('b'), await failed]).toEqual(['early', 'later', 'failed'])
  await sendRequest('a')
  // Two prefetches, the new request for b and the second normal request for a make four. The
  // prefetched response for a was used up by the first one.
  expect(requests).toHaveLength(4)
})

test('a cached response is used for identical requests until it expires, even if their access codes differ', async () => {
  // Gives each call a different authCode. The requests still have to count as identical, or the
  // cache would never be hit.
  let records = 0
  const sendRequest = (ids: string, cacheTime?: number) =>
    api.form.getEnumBatch<string[]>({ ids, authCode: `code-${++records}` }, [], { cache: true, cacheSuffix: 'f1', cacheTime })
  responses = [
    { code: 1000, msg: '' },
    { code: 0, data: ['first'] },
  ]
  // The failure must not be cached, so the next call sends a second request. That call changes its
  // own list, and the cached list has to stay as received.
  await sendRequest('e1').catch(() => {})
  ;(await sendRequest('e1')).push('changed by the page')
  expect(await sendRequest('e1')).toEqual(['first'])
  expect(requests).toHaveLength(2)
  // The entry is now too old for the default lifetime but not for 700,000 ms. The reading call
  // decides how old an entry may be, not the call that stored it.
  vi.advanceTimersByTime(600_001)
  await sendRequest('e1', 700_000)
  expect(requests).toHaveLength(2)
  await sendRequest('e1')
  await sendRequest('e2')
  expect(requests).toHaveLength(4)
  // The phone's clock was a day ahead and is corrected.
  vi.setSystemTime(Date.now() - 86_400_000)
  // The entry for e2 now has a time in the future. It counts as expired; otherwise it would stay
  // valid for another day.
  await sendRequest('e2')
  expect(requests).toHaveLength(5)
})

test("a list that the server returns as null isn't cached", async () => {
  const sendRequest = () => api.others.enums({}, ['degrees'], { cache: true })
  responses = [
    { code: 0, data: null },
    { code: 0, data: [{ key: 'master', name: '硕士' }] },
  ]
  // The null becomes an empty list for the caller but isn't stored, so the second call asks again.
  // The third one uses the cache, which gives the lengths 0, 1, 1 with two requests.
  expect([await sendRequest(), await sendRequest(), await sendRequest()].map(({ length }) => length)).toEqual([0, 1, 1])
  expect(requests).toHaveLength(2)
})

test('an expired login is reported once and opens one login page', async () => {
  const expired = { code: 40103, msg: '' }
  /** Whether the failure was reported to the user. */
  const sendRequest = (options = {}) => api.org.authinfo({}, [], options).catch((failure: ApiError) => failure.isReported)
  responses = [expired]
  // With notLogin the failure neither ends the login nor is reported, so the token stays.
  expect(await sendRequest({ notLogin: true })).toBe(false)
  expect(store.vJWT).toBe('token')

  responses = [expired, expired, expired]
  // Both parallel failures count as reported, although they share one message. A page that checks
  // isReported then adds no message of its own.
  expect(await Promise.all([sendRequest(), sendRequest()])).toEqual([true, true])
  expect([store.vJWT, getToast()]).toEqual([undefined, '登录过期，请重新登录'])
  expect(await sendRequest()).toBe(true)
  // The login page fails to load once. This attempt must not block later ones, so the next expired
  // response has to open the page again.
  load.mockRejectedValueOnce(new Error('offline'))
  await vi.advanceTimersByTimeAsync(1500)
  expect(countOpen(loginPage)).toBe(0)
  // The login page waits until the open dialog is closed.
  void dialog({ content: '是否删除该行？' })
  responses = [expired]
  await sendRequest()
  await vi.advanceTimersByTimeAsync(9000)
  expect(countOpen(loginPage)).toBe(0)
  closeDialog()
  await vi.advanceTimersByTimeAsync(500)
  expect(countOpen(loginPage)).toBe(1)
  // A refusal on the login page doesn't mean an expired login: the page shows the reason.
  responses = [expired, expired]
  // On the login page neither an automatic request nor the login itself is marked as reported, so
  // the page has to show the reason.
  expect([await sendRequest(), await api.org.login().catch((failure: ApiError) => failure.isReported)]).toEqual([false, false])

  // The user has left the login page: automatic requests stay silent, and the next tap opens it again.
  pages.back('bar')
  await vi.advanceTimersByTimeAsync(500)
  responses = [expired]
  // This request comes 500 ms after the user has left and opens nothing. The next one comes 3000
  // ms after leaving and opens the login page within 1500 ms.
  await sendRequest()
  await vi.advanceTimersByTimeAsync(2500)
  expect(countOpen(loginPage)).toBe(0)
  responses = [expired]
  await sendRequest()
  await vi.advanceTimersByTimeAsync(1500)
  expect(countOpen(loginPage)).toBe(1)
})

test("a late response to an earlier login doesn't end the new one", async () => {
  const expired = { code: 40103, msg: '' }
  const sendRequest = () => api.org.authinfo().catch((failure: ApiError) => failure.isReported)
  // An empty token: there was no login.
  for (const oldToken of ['', 'old']) {
    logIn(oldToken)
    responses = [expired]
    const pendingRequest = sendRequest()
    // There is no await between sending and this line, so the request carries the old token while
    // its response meets the new one.
    logIn('new')
    expect(await pendingRequest).toBe(true)
    expect(store.vJWT).toBe('new')
  }
  // The counterpart: an expired response to a request of the current login does end it.
  responses = [expired]
  await sendRequest()
  expect(store.vJWT).toBeUndefined()
})

test('a refused request closes only the page that has sent it, not a page that the user has opened since', async () => {
  const form = '/pages/enterprise/form-list/index'
  const tips = { toErrPage: true, errMode: 'dataErr', autoBack: true }
  await pages.open(form)
  responses = [refusal]
  await api.market.getProductDeatail('p1', tips).catch(() => {})
  await vi.advanceTimersByTimeAsync(0)
  // The tips page gets its data through the query, so true arrives as the text 'true' and errMode
  // as mode. The message moves there and isn't shown as a toast.
  expect([pages.stack.at(-1)!.route, pages.stack.at(-1)!.query]).toEqual([
    'pages/common/tips',
    { msg: '库存不足', mode: 'dataErr', autoBack: 'true' },
  ])
  expect(getToast()).toBe('')

  // The tips page has taken the place of the form, so this redirect leaves just the market page
  // below the new form.
  await pages.redirect(form)
  responses = [refusal]
  const pendingRequest = api.market.getProductDeatail('p1', tips).catch(() => {})
  // The form is closed before the refusal arrives. The market page must then neither be replaced
  // by the tips page nor closed.
  pages.back('bar')
  await pendingRequest
  await vi.advanceTimersByTimeAsync(0)
  expect(getOpenRoutes()).toEqual(['/pages/market/index/index'])

  await pages.open(form)
  responses = [{ code: 405, msg: '没有权限' }]
  const forbidden = api.form.getPageData({}, 'b,p').catch((it: ApiError) => it.response.code)
  expect(await forbidden).toBe(405)
  // The user opens another page before the delayed closing after code 405 takes place. After 1500
  // ms that page and the form below it must both still be open.
  await pages.open('/pages/common/tips')
  await vi.advanceTimersByTimeAsync(1500)
  pages.back('bar')
  responses = [{ code: 405, msg: '没有权限' }]
  // As a background request, the same refusal must not close the form. The call after it, without
  // this option, closes it and leaves one page.
  await api.form.getPageData({}, 'b,p', background).catch(() => {})
  await vi.advanceTimersByTimeAsync(1500)
  expect(getOpenRoutes().slice(1)).toEqual([form])
  responses = [{ code: 405, msg: '没有权限' }]
  await api.form.getPageData({}, 'b,p').catch(() => {})
  await vi.advanceTimersByTimeAsync(1500)
  expect(getOpenRoutes()).toHaveLength(1)
})

test('null in a response becomes undefined or an empty list, except in records that are sent back to the server', async () => {
  const data = { records: null, total: 3, rows: [{ status: null }, null] }
  responses = [
    { code: 0, data },
    { code: 0, data },
    { code: 0, data: null },
  ]
  // A default value in destructuring applies to undefined but not to null, so pages can write this
  // only because null is removed from the response.
  const { records = [], ...rest } = await api.market.indexSearch<Partial<typeof data>>({})
  expect([records, rest]).toEqual([[], { total: 3, rows: [{ status: undefined }, null] }])
  // Form data is sent back to the server later, so its nulls must stay exactly as received. The
  // strict comparison also tells undefined from a missing field.
  expect(await api.form.getFormData({}, ['b1', 'f1'])).toStrictEqual(data)
  expect(await api.market.getResourceType({})).toEqual([])
})

test('numeric ids and phone numbers in a response become strings, except in the chat login', async () => {
  const createResponse = () => ({
    code: 0,
    data: [{ id: 12, fileIds: [3, 4], parentId: 0, paid: 5, order: { buyerId: 6, sum: 7, linkPhone: 138 } }],
  })
  // The 0 in parentId stays a number, and paid isn't taken for an id although its name ends in
  // these letters. Lists of ids and nested records are converted too.
  const texts = [{ id: '12', fileIds: ['3', '4'], parentId: 0, paid: 5, order: { buyerId: '6', sum: 7, linkPhone: '138' } }]
  responses = [createResponse(), createResponse(), { code: 0, data: { sigVo: { userSig: 's', appId: 14 } } }]
  expect([await api.market.indexSearch({}), await api.form.getFormData({}, ['b1', 'f1'])]).toEqual([texts, texts])
  expect(await api.org.login()).toEqual({ sigVo: { userSig: 's', appId: 14 } })
  responses = [{ code: 0, data: [320594, 320500] }]
  // This response is a bare list without field names, so the endpoint itself has to determine that
  // its numbers are ids.
  expect(await api.trading.getById2Top({ id: '320594' })).toEqual(['320594', '320500'])
})

test('status codes in a response become numbers, except in records that are sent back to the server', async () => {
  const data = {
    orderStatus: { key: '2', name: '待领料' },
    inspectionStatus: '-1',
    billStatus: '01',
    code: '7',
    type: { key: 'CASH', name: '现款' },
  }
  responses = [structuredClone({ code: 0, data }), { code: 0, data }]
  // '01' stays a text because a number would lose the zero. The code '7' isn't a status, and
  // 'CASH' isn't numeric. The id comes from the path value '1'.
  const numbers = { ...data, id: '1', orderStatus: { key: 2, name: '待领料' }, inspectionStatus: -1 }
  expect([await api.trading.getOrderDetail({}, ['1']), await api.form.getFormData({}, ['b1', 'f1'])]).toEqual([numbers, data])
})

test.each<[string, object, () => Promise<unknown>, object]>([
  ['is added to the received order', {}, () => api.order.getOrderDetail(['o1']), { id: 'o1' }],
  ['is added to the received mail', { id: null }, () => api.mail.detail(['m1']), { id: 'm1' }],
  ['is added to a received mail of another mailbox', {}, () => api.mail.manageDetail('m1'), { id: 'm1' }],
  [
    'is added to a received plan, whose other fields may stay null',
    { id: null, code: null },
    () => api.trading.getProcessPlanDetail({}, ['p1']),
    { id: 'p1', code: null },
  ],
  ["doesn't replace an id in the response", { id: 7 }, () => api.order.getOrderDetail(['o1']), { id: '7' }],
  ["isn't added to a received enterprise, whose path also contains the city", {}, () => api.market.enterpriseDetail(['320500', 'e1']), {}],
])('the id in the path of a request %s', async (_, data, sendRequest, expected) => {
  responses = [{ code: 0, msg: '', data }]
  // The strict comparison matters for the enterprise: an id with the value undefined would fail as
  // well, since the result must have no such field.
  expect(await sendRequest()).toStrictEqual(expected)
})
