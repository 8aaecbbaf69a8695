/*
 * Tests the sandbox server through its HTTP interface, without a browser. A client sends its
 * sandbox id and login token with its requests: the id selects the data, and the token, set by
 * `login`, says who is asking. Clients with the same id therefore work on the same data as
 * different users, which the tests use for an applicant and an approver. Commands under `/test/`
 * reach what a normal user can't, such as the picture code or simulated faults.
 */
import { createCipheriv } from 'node:crypto'
import { expect, test } from 'vitest'
import type { LoginResponse } from '../src/http/groups/org'
import { settings } from '../settings'
import { address } from './test-servers'

/** Encrypts as the app does; the last byte of the padding contains its length. */
function encrypt(text: string): string {
  // ECB takes no initialization vector, hence the `null`. With automatic padding off, `final`
  // throws unless the input fills whole blocks of 16 bytes, so the padding below is required.
  const cipher = createCipheriv('aes-128-ecb', settings.aesKey, null).setAutoPadding(false)
  // Counts bytes, not characters. `8888` has 4 bytes and gets 12 bytes of value 12; a text of
  // exactly 16 bytes gets a whole block of 16, so there is always a last byte to read the length
  // from.
  const length = 16 - (Buffer.byteLength(text) % 16)
  return Buffer.concat([cipher.update(text), cipher.update(Buffer.alloc(length, length)), cipher.final()]).toString('base64')
}

interface ApiResponse<T = any> {
  code: number
  msg: string
  data: T
}

/** A client with its own login. Several can share a sandbox. */
class ApiClient {
  /**
   * Without an id a client gets a random one, and so shares its data with no other client.
   */
  constructor(private sandboxId: string = crypto.randomUUID()) {}
  token = ''

  /**
   * Sends the fields in the query for GET and as a form body otherwise. The HTTP status isn't
   * checked: a refusal is returned with its `code`, whereas a broken connection or a reply that
   * isn't JSON rejects.
   */
  async call<T = any>(method: string, path: string, fields: Record<string, string> = {}): Promise<ApiResponse<T>> {
    const text = new URLSearchParams(fields)
    const headers = { 'x-sandbox': this.sandboxId, cookie: `JWT=${this.token}` }
    // `address` ends with a slash, so none is added before `kolt_rest`.
    const target = `${address}kolt_rest${path}`
    const response = await (method === 'GET' ? fetch(`${target}?${text}`, { headers }) : fetch(target, { method, headers, body: text }))
    return response.json()
  }
  get = <T = any>(path: string, fields?: Record<string, string>) => this.call<T>('GET', path, fields)
  post = <T = any>(path: string, fields?: Record<string, string>) => this.call<T>('POST', path, fields)

  async json(path: string, body: object): Promise<ApiResponse> {
    const headers = { 'x-sandbox': this.sandboxId, cookie: `JWT=${this.token}`, 'content-type': 'application/json' }
    const response = await fetch(`${address}kolt_rest${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
    return response.json()
  }

  /**
   * Returns only `data`; the `code` of a failed command is dropped here.
   */
  control = async (command: string, data: object = {}): Promise<any> => (await this.json(`/test/${command}`, data)).data

  /**
   * In these tests `authtype` 1 goes with a password and 2 with an SMS code. Both travel encrypted
   * in `credentials`.
   */
  async login(phone: string, credentials: string, authtype = '1'): Promise<ApiResponse<LoginResponse>> {
    const fields = { principal: encrypt(phone), credentials: encrypt(credentials), authtype, encrypt: '2' }
    const response = await this.get<LoginResponse>('/aggregation/mobile_auth', fields)
    // A reply without `data` also drops the token of an earlier login, so the client doesn't go on
    // under the old account.
    this.token = response.data?.accountInfoVo.attributes!.JWT ?? ''
    return response
  }

  /** Requests an SMS code, which needs the picture code. */
  async requestSms(phone: string, type: string): Promise<void> {
    const { data } = await this.get('/vcodes/create_code')
    // The picture has to be created first; then the command reads its solution, which a user would
    // read from the image. The session id ties the answer to that picture.
    const pcode = await this.control('pictureCode')
    expect(await this.post('/vcodes', { phone, type, pcode, sessionId: data.sessionId })).toMatchObject({ code: 0, data: { phone } })
  }
}

const [limin, wangqiang, zhaoxin] = ['13800000001', '13800000002', '13800000003']
const password = 'qilan123'

test('a login needs the right password, and ends with the logout', async () => {
  const client = new ApiClient()
  expect(await client.login(limin!, 'qilan124')).toMatchObject({ code: 500, msg: '账号或密码错误' })
  expect(await client.get('/authinfo')).toMatchObject({ code: 401 })
  expect((await client.login(limin!, password)).data.myUnitList.map(({ disabled }) => disabled)).toEqual([false, false, true])
  expect((await client.get('/authinfo')).data.accountName).toBe('李敏')
  // The client goes on sending its token after this call, so the 401 below shows that the server
  // itself has ended the login.
  await client.get('/invalid')
  expect(await client.get('/authinfo')).toMatchObject({ code: 401 })
})

test('an SMS code needs the picture code, and works once and only for its purpose', async () => {
  const client = new ApiClient()
  const { data } = await client.get('/vcodes/create_code')
  expect(await client.post('/vcodes', { phone: limin!, type: '1', pcode: 'nope', sessionId: data.sessionId })).toMatchObject({ code: 500 })
  // The wrong picture code above sent no SMS, so the code `8888` isn't valid yet.
  expect(await client.login(limin!, '8888', '2')).toMatchObject({ code: 500 })
  // Type 6 is a different purpose from the login's type 1, so the code it produces is refused at
  // the login.
  await client.requestSms(limin!, '6')
  expect(await client.login(limin!, '8888', '2')).toMatchObject({ code: 500 })
  await client.requestSms(limin!, '1')
  expect(await client.login(limin!, '8888', '2')).toMatchObject({ code: 0 })
  // The previous login has used up the code.
  expect(await client.login(limin!, '8888', '2')).toMatchObject({ code: 500 })
})

test("only members can access an enterprise, and the available menus depend on the member's post", async () => {
  const loadMenus = async (phone: string, systemid: string) => {
    const client = new ApiClient()
    await client.login(phone, password)
    return client.get('/v2/digital/mall/role/mode_64b8ae3ef8b54039438591ab/my_menu', { systemid })
  }
  const accessDenied = { code: 500, msg: '您没有访问该企业的权限' }
  expect((await loadMenus(limin!, 'velomirask')).data).toHaveLength(7)
  expect((await loadMenus(wangqiang!, 'velomirask')).data).toHaveLength(2)
  expect(await loadMenus(wangqiang!, 'dranokeliv')).toMatchObject(accessDenied)
  expect(await loadMenus(zhaoxin!, 'velomirask')).toMatchObject(accessDenied)
  expect(await loadMenus(limin!, 'sutivarone')).toMatchObject(accessDenied)
})

test('a market order belongs to the enterprise that was selected at the purchase', async () => {
  const client = new ApiClient()
  // Loading the menu also selects the enterprise on the server. The purchase below doesn't name
  // one, so it depends on the last call of this function.
  const enter = (systemid: string) => client.get('/v2/digital/mall/role/mode_64b8ae3ef8b54039438591ab/my_menu', { systemid })
  await client.login(limin!, password)
  await enter('dranokeliv')
  const { data } = await client.get('/market/spu/detail/ms1')
  const { data: id } = await client.json('/market/portal/order/operation/outright/purchase', [
    { skuId: data.skuDetailVoList[0].id, quantity: 1 },
  ])
  // Switches to the other enterprise before the order is read, which must not change the buyer.
  await enter('velomirask')
  const order = await client.get(`/market/portal/order/operation/order/detail/${id}`)
  expect(order.data.partyAName).toBe('杭州青禾商贸有限公司')
})

test('two sandboxes are separate, and two clients of one sandbox share its data', async () => {
  const [first, second] = [new ApiClient('one'), new ApiClient('one')]
  const otherClient = new ApiClient('two')
  for (const client of [first, second, otherClient]) await client.login(limin!, password)
  await first.post('/bcenterorg/org/persons/commonaddress', { addressInfo: '新仓库', contactPerson: '李敏', contactPhone: limin! })
  const count = async (client: ApiClient) => (await client.get('/bcenterorg/org/persons/commonaddress/list')).data.iTotalRecords
  // The sandboxes start with 2 addresses. The one added by `first` is visible to `second` as well,
  // and `two` still has 2.
  expect([await count(first), await count(second), await count(otherClient)]).toEqual([3, 3, 2])
})

test('a join request takes effect once a member accepts it, and the applicant is notified', async () => {
  const [client, leader] = [new ApiClient('join'), new ApiClient('join')]
  await client.login(zhaoxin!, password)
  await leader.login(limin!, password)
  // Reading a change also consumes it, as the pair of calls below shows: first `IDENTITY`, then
  // nothing.
  const readOrgChange = async () => (await client.post('/heartBeat/getTheLatestChanges')).data.org
  await client.post('/bcenterorg/orgunits/u1001/applyjoin')
  expect(await client.post('/bcenterorg/orgunits/u1001/applyjoin')).toMatchObject({ code: 500 })
  const { id } = await leader.control('application', { kind: 'join', name: '赵新' })
  const decision = { messageId: id, result: '1', departmentId: 'd106', postId: 'o116' }
  // The applicant can't approve the request, and the refused attempt must not produce a
  // notification either.
  expect(await client.post('/org/orgunits/join', decision)).toMatchObject({ msg: '您没有审批权限' })
  expect(await readOrgChange()).toBeUndefined()
  expect(await leader.post('/org/orgunits/join', decision)).toMatchObject({ code: 0 })
  expect(await leader.post('/org/orgunits/join', decision)).toMatchObject({ msg: '该申请已处理' })
  expect([await readOrgChange(), await readOrgChange()]).toEqual(['IDENTITY', undefined])
  expect((await client.get('/authinfo', { systemid: 'velomirask' })).code).toBe(0)
})

test('a simulated fault affects only the next request to its path, either before or after the server stores the data', async () => {
  const client = new ApiClient()
  await client.login(limin!, password)
  const path = '/bcenterorg/org/persons/common_work_experiences/'
  const save = () => client.post(path, { orgName: '常州华东电机有限公司', beginTime: '2020-01-01' })
  const countStored = async () => (await client.get(path)).data.iTotalRecords
  // The cases build on each other, starting from 2 stored entries. A refusal and a break before
  // storing leave 2, a break after storing makes it 3 although the client gets no reply, and a
  // fault for another command doesn't apply, so the last save gives 4.
  for (const [fault, response, count] of [
    [{ code: 405, msg: '请返回' }, { code: 405, msg: '请返回' }, 2],
    [{ break: 'before' }, undefined, 2],
    [{ break: 'after' }, undefined, 3],
    [{ command: 'another', code: 500 }, { code: 0 }, 4],
  ] as const) {
    await client.control('fault', { path, ...fault })
    // A broken connection rejects the request, which is turned into `undefined` to tell it from a
    // reply.
    const result = await save().catch(() => undefined)
    if (response) expect(result).toMatchObject(response)
    else expect(result).toBeUndefined()
    // Reads from the path that had the fault, which works because the save has used it up.
    expect(await countStored()).toBe(count)
  }
})

test('a link from the docs also works after an address that ends with a slash', async () => {
  // The address already ends with a slash, so this URL contains two in a row.
  const response = await fetch(`${address}/kolt_rest/test/enter?name=李敏`)
  expect(await response.text()).toContain('13800000001')
})

test.each([
  ['test/nothing', 'No command nothing'],
  ['test/act?as=李敏&path=/nothing', 'No handler for GET /nothing'],
])('a request to %s gets the response "%s"', async (path, text) => {
  // Uses `fetch` directly, because these replies are plain text and `call` would fail to parse
  // them.
  const response = await fetch(`${address}kolt_rest/${path}`)
  expect([response.status, await response.text()]).toEqual([404, text])
})
