// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

/** Starts the app again on the same device. */
async function start() {
  // Without this, the import would return the module already loaded, along with any state it
  // keeps. `localStorage` is left alone, as on a real device.
  vi.resetModules()
  const { useStore } = await import('../src/store')
  setActivePinia(createPinia())
  return useStore()
}
const readStored = () => JSON.parse(localStorage.getItem('lifeData') ?? '{}')
/**
 * Waits 5 real milliseconds rather than for promises alone, which gives a delayed write to
 * `localStorage` time to finish.
 */
const flushPromises = () => new Promise((done) => setTimeout(done, 5))

beforeEach(() => localStorage.clear())
afterEach(() => void vi.restoreAllMocks())

test('persisted state is restored after a restart, and other state is reset', async () => {
  const store = await start()
  store.setStore('vUserInfo', { accountName: 'li', attributes: { name: '李敏', phone: '138' } })
  // A dotted key changes one nested value; the phone number beside it must survive.
  store.setStore('vUserInfo.attributes.name', '李敏敏')
  store.setStore('vIdentity4Service.138', { u1: 'i1' })
  store.setStore('vIMFileMapping', { m1: 'file' })
  store.setStore('vVersion', '9')
  store.vModeChange({ value: 'PDA' })
  await flushPromises()
  expect(readStored().vTabBarData).toEqual([])

  const next = await start()
  expect(next.vUserInfo.attributes).toEqual({ name: '李敏敏', phone: '138' })
  expect(next.vIdentity4Service).toEqual({ 138: { u1: 'i1' } })
  // `vVersion` and `vIMFileMapping` were set before the restart but come back as null and an empty
  // record, so they are not persisted, unlike the mode.
  expect([next.vMode, next.vTabBarData, next.vVersion, next.vIMFileMapping]).toEqual(['PDA', [], null, {}])
})

test('passwords for the biometric login are never stored unencrypted', async () => {
  localStorage.setItem('lifeData', JSON.stringify({ vJWT: 'token', vEnrolledUsers: { 138: { password: 'old' } } }))
  const store = await start()
  // Passwords already in storage are still read at the start. They vanish from it with the next
  // write, which leaves the key out altogether.
  expect(store.vEnrolledUsers).toEqual({ 138: { password: 'old' } })
  store.setStore('vEnrolledUsers', { 139: { password: 'new' } })
  store.setStore('vMode', 'large')
  await flushPromises()
  expect(readStored()).toMatchObject({ vJWT: 'token' })
  expect(readStored()).not.toHaveProperty('vEnrolledUsers')
})

/**
 * The number of the identity card sits deep inside the user's attributes, so leaving out a
 * top-level key would not be enough to keep it out of storage.
 */
const account = (accountId: string) => {
  const orgPerson = { uniqueCode: '320501199001011234', authState: { key: 0, name: '已实名' } }
  return { accountId, accountName: accountId, attributes: { phone: '138', mainIdentity: { orgPerson } } }
}

test('the number of an identity card is never stored', async () => {
  const store = await start()
  store.setStore('vUserInfo', account('a1'))
  await flushPromises()
  expect(readStored().vUserInfo).toMatchObject({ accountId: 'a1' })
  // Searches the whole stored text, so a copy under any other key would be found as well.
  expect(JSON.stringify(readStored())).not.toContain('320501199001011234')
})

test('the search history and roles are kept after an expired login, and deleted when another user logs in', async () => {
  const store = await start()
  const accountData = { vmHistorySearch: { goods: ['轴承'] }, vWRoleList: [{ name: '业务员' }] }
  store.setStore('vUserInfo', account('a1'))
  for (const [key, value] of Object.entries(accountData)) store.setStore(key, value)
  localStorage.setItem('unanswered', JSON.stringify([{ kind: 'order', mark: '1', at: Date.now() }]))
  // An expired login empties the account name but keeps the account id. That id is what lets the
  // next login be recognised as the same user.
  store.setStore('vUserInfo', { accountName: '', accountId: 'a1' })
  store.setStore('vUserInfo', account('a1'))
  await flushPromises()
  expect(readStored()).toMatchObject(accountData)
  expect(localStorage.getItem('unanswered')).toContain('order')
  store.setStore('vUserInfo', account('a2'))
  await flushPromises()
  // `unanswered` has its own entry in `localStorage`, outside `lifeData`, so it has to be cleared
  // separately when the user changes.
  expect(localStorage.getItem('unanswered')).toBe('[]')
  expect(readStored()).toMatchObject({ vmHistorySearch: {}, vWRoleList: [] })
})

test.each([
  ['offered to the same user', 'a1', true],
  ['deleted if another user is logged in', 'a2', false],
])('after a restart, saved input is %s', async (_, account, isKept) => {
  const runs = new Map(['1', '2'].map((run) => [run, { account: 'a1', at: Date.now(), pages: [{}] }]))
  // `drop` removes a run from `runs` itself, so the size of the map shows afterwards what was
  // deleted. `earlier` hands out a copy, which doesn't shrink while its reader drops runs.
  const copies = { earlier: async () => new Map(runs), save: async () => {}, drop: async (run: string) => void runs.delete(run) }
  // Unlike `vi.mock`, `doMock` is not hoisted and affects only later imports, so it must come
  // before the app is started.
  vi.doMock('../src/recovery/snapshots', () => ({ Snapshots: { open: async () => copies } }))
  const store = await start()
  // Imported after `start`, which resets the modules: these are then the same instances that the
  // store uses.
  const [{ recoverPages }, { notices }, { pages }] = await Promise.all([
    import('../src/recovery/recover-pages'),
    import('../src/shell/notices'),
    import('../src/shell/pages'),
  ])
  store.setStore('vUserInfo', { accountName: '', accountId: account })
  store.setStore('vJWT', 'token')
  pages.stack.push({ state: {}, routeEntry: { meta: { isTabBar: true } } } as (typeof pages.stack)[number])
  // Not awaited, because nobody answers the dialog in the first case. Both runs are still there,
  // yet only one dialog may be open.
  void recoverPages({} as HelperObject, store)
  await flushPromises()
  // One after the other: pages that open at the same time would get lost.
  expect(notices.dialogs.length).toBe(isKept ? 1 : 0)
  expect(runs.size).toBe(isKept ? 2 : 0)
})

test('unreadable or invalid stored state is replaced by the initial state', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The texts are broken JSON, a list, null, and a readable object whose fields have the wrong
  // types. The last one shows that each value is checked, not just the whole.
  for (const text of ['{"vJWT":', '[1]', 'null', '{"vJWT":null,"vUnits":"","vCachedGets":null}']) {
    localStorage.setItem('lifeData', text)
    const store = await start()
    expect([store.vJWT, store.vUnits, store.vCachedGets, store.vMode]).toEqual(['', [], {}, 'default'])
  }
})

test('readListHeader ignores invalid stored data', async () => {
  const { readListHeader, saveListHeader } = await import('../src/pages/enterprise/form-list/list-header')
  // The first text is a record whose entry lacks its fields, the second isn't a record at all. The
  // save below must still work on top of the second.
  for (const text of ['{"m1":{}}', '[1,2]']) {
    localStorage.setItem('listBars', text)
    expect(readListHeader('m1')).toBeUndefined()
  }
  saveListHeader('m1', { tabs: [], hasFilters: true })
  expect(readListHeader('m1')!.hasFilters).toBe(true)
})

test('accountStorage can be read and written only while its account is logged in', async () => {
  const { accountStorage } = await import('../src/store/account-storage')
  const storageOf = (vJWT: string, accountId?: string) => accountStorage({ vJWT, vUserInfo: { accountName: '', accountId } })
  // `set` reports whether it stored the value. The refused calls try to write an empty text, so
  // reading 李敏 below also proves that they overwrote nothing.
  expect([storageOf('t', 'a1').set('contact', '李敏'), storageOf('', 'a1').set('contact', ''), storageOf('t').set('contact', '')]).toEqual([
    true,
    false,
    false,
  ])
  // The first reader has a different token but the same account, and still finds the value: it
  // belongs to the account, not to one login.
  expect([storageOf('t2', 'a1'), storageOf('', 'a1'), storageOf('t', 'a2'), storageOf('t')].map((own) => own.get('contact'))).toEqual([
    '李敏',
    undefined,
    undefined,
    undefined,
  ])
})

test('after a logout, the store contains empty lists and records instead of undefined', async () => {
  const store = await start()
  store.setStore('vUnits', [{ id: 'u1' }])
  for (const key of ['vUnits', 'vCurrentUnit', 'vJWT']) store.setStore(key, undefined)
  // The list and the record fall back to empty values, while the token really becomes undefined.
  expect([store.vUnits, store.vCurrentUnit, store.vJWT]).toEqual([[], {}, undefined])
})

test("a full storage drops cached responses to keep the login, and warns if this isn't enough", async () => {
  const store = await start()
  let storedText = ''
  const setItem = (_: string, text: string) => {
    // Stands in for a storage that holds 5000 characters, so one result of 9000 is enough to fill
    // it.
    if (text.length > 5000) throw new DOMException('full', 'QuotaExceededError')
    storedText = text
  }
  const { notices } = await import('../src/shell/notices')
  // Stubbed only after the start, since this replacement has no `getItem` to restore the state
  // from.
  vi.stubGlobal('localStorage', { setItem })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  store.vCachedGetsChange({ url: '/enums', params: {}, result: 'x'.repeat(9000), lastVisitTime: Date.now() })
  store.setStore('vJWT', 'token')
  await flushPromises()
  expect(notices.toast).toBeUndefined()
  // These 9000 characters are not cached responses, so dropping the cache no longer makes the
  // state fit, and the warning must appear.
  store.setStore('vIdentity4Service', { 138: 'x'.repeat(9000) })
  await flushPromises()
  vi.unstubAllGlobals()
  // `storedText` still holds the last write that fitted, with the login and an emptied cache. The
  // cache in memory is untouched, as the last check shows.
  expect(JSON.parse(storedText)).toMatchObject({ vJWT: 'token', vCachedGets: {} })
  expect(notices.toast?.title).toBe('存储空间已满，下次打开时可能需要重新登录')
  expect(store.vCachedGets['/enums']).toBeDefined()
})

test("if the login of a second user can't be stored, neither user is logged in after a restart", async () => {
  const login = (accountId: string) => ({ vJWT: accountId, vUserInfo: { accountId, accountName: accountId } })
  const logIn = async (accountId: string) => {
    for (const [key, value] of Object.entries(login(accountId))) store.setStore(key, value)
    await flushPromises()
  }
  vi.spyOn(console, 'error').mockImplementation(() => {})
  localStorage.setItem('lifeData', JSON.stringify(login('a1')))
  const store = await start()
  // Keeps the real storage within reach, because the stub replaces the global one. Reading and
  // removing go through to it, and only writing fails.
  const { localStorage: device } = globalThis
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => device.getItem(key),
    removeItem: (key: string) => device.removeItem(key),
    setItem() {
      throw new DOMException('full', 'QuotaExceededError')
    },
  })
  await logIn('a1')
  // A failed write for the same user must leave the old login in place, as it still belongs to
  // that user.
  expect(readStored().vJWT).toBe('a1')
  // The old login now belongs to someone else. If it stayed in storage, the restart would log in
  // a1 instead of nobody.
  await logIn('a2')
  vi.unstubAllGlobals()
  expect((await start()).vJWT).toBe('')
})

test('cached responses that are too old are removed at the start', async () => {
  const day = 24 * 3600_000
  const entry = (age: number) => ({ params: {}, result: 1, lastVisitTime: Date.now() - age * day })
  // The entries are 31 and 29 days old, so the age limit must lie between them.
  localStorage.setItem('lifeData', JSON.stringify({ vCachedGets: { old: entry(31), fresh: entry(29) } }))
  expect(Object.keys((await start()).vCachedGets)).toEqual(['fresh'])
})

test('the tabs follow the display mode and the market setting, also after a restart', async () => {
  const store = await start()
  store.setStore('vShowMarket', true)
  store.vCurrentTabBar = 2
  store.vModeChange({ value: 'large' })
  expect(store.vTabBarData.map(({ text }) => text)).toEqual(['市场', '企业', '我的'])
  expect(store.vTabBarData[1]!.pagePath).toBe('/pages/bcenterbiz/index/index-large/index')
  // Tab 2 was selected before; changing the mode rebuilds the tabs and goes back to the first.
  expect(store.vCurrentTabBar).toBe(0)
  await flushPromises()
  expect((await start()).vTabBarData[0]!.text).toBe('市场')
})

test("in the waste-oil model, salesmen see 回收大厅 and contract managers don't, and 我的 is selected first", async () => {
  const store = await start()
  const [producer, recycler] = ['655ec29a581be7134988ae39', '655ec29a581be7134988ae38']
  store.vWUtilsChange({ enterpriseClassificationId: recycler, roleList: [{ name: '业务员' }] })
  // 我的 is selected in both cases, but its index depends on the tabs before it: 1 after 回收大厅, and 0
  // when it stands alone.
  expect([store.vWTabbar.map(({ text }) => text), store.vWCurrentTabbar]).toEqual([['回收大厅', '我的'], 1])
  store.vWUtilsChange({ enterpriseClassificationId: producer, roleList: [{ name: '合同管理员' }] })
  expect([store.vWTabbar.map(({ text }) => text), store.vWCurrentTabbar]).toEqual([['我的'], 0])
})

test('a write to the store takes less than a millisecond, even with 500 KB of cached responses', async () => {
  const store = await start()
  for (let i = 0; i < 500; i++) {
    store.vCachedGetsChange({ url: `/${i}`, params: {}, result: 'x'.repeat(1000), lastVisitTime: Date.now() })
  }
  // Nothing is awaited inside the loop, so work put off until later isn't measured. The limit is
  // an average: 100 writes must take less than 100 ms together, which leaves little room for
  // serialising the whole cache on every write.
  const begin = performance.now()
  for (let i = 0; i < 100; i++) store.setStore('vJWT', `token ${i}`)
  expect((performance.now() - begin) / 100).toBeLessThan(1)
})
