/*
 * Tests the sandbox server by sending the requests the app would send, and checks rules that span
 * several requests: totals, warnings, versions, locks, rights, searches and payments. Each test
 * opens a server, and the helpers wrap every request into a call of a test control that names the
 * acting user. Records are mostly built by hand from the loaded form definition, whose titles are
 * mapped to unique names first. One test instead sends the records through the form engine, to
 * show that both sides agree on the format.
 */
import { expect, test } from 'vitest'
import { buildForm } from '../src/components/kolt-form/build'
import { collectForm, collectSubform } from '../src/components/kolt-form/collected-values'
import { readRights } from '../src/components/kolt-form/rights'
import type {
  ExtParam,
  FieldValue,
  FormDefinition,
  FunctionRecord,
  QuoteFunctionRecord,
  SavedFormRecord,
} from '../src/components/kolt-form/types'
import type { BizApp } from '../src/http/groups/bizs'
import type { PaymentInfo } from '../src/http/groups/qfPay'
import type { ListReply, MenuTab, PenetrateReply, QuoteReply, RecordLoadReply } from '../src/http/groups/form'
import { address } from './test-servers'

/**
 * A refusal isn't an HTTP error: `code` is 0 for success, and otherwise `msg` holds the reason,
 * either as plain text or as JSON with a list `TIPS`.
 */
interface Envelope<T> {
  code: number
  msg: string
  data: T
}

/** A sandbox server of its own, with users of the first enterprise. */
function openServer() {
  // Sent with every request of this server, so that records, locks and the clock changed by one
  // test don't affect another.
  const world = crypto.randomUUID()
  async function control<T>(name: string, data: object): Promise<Envelope<T>> {
    const response = await fetch(`${address}kolt_rest/test/${name}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-sandbox': world },
      body: JSON.stringify(data),
    })
    return response.json()
  }
  // The user, method and path travel in the body of the control `act`, so a test can switch users
  // from one request to the next.
  const call = <T>(as: string, method: string, path: string, fields: object = {}) =>
    control<T>('act', { as, method, path, systemid: 'velomirask', ...fields })
  // Commands in this set, and those ending in `FormDef`, are sent as GET. Anything else is sent as
  // POST, so a new reading command has to be added here.
  const readCommands = new Set(['getMenuTabs', 'getFormDataList', 'penetrate', 'fuzzyQuery', 'copyData', 'nextFuncPageUrl'])
  const command = <T>(as: string, fn: string, acture: string, fields: object = {}) =>
    call<T>(as, readCommands.has(acture) || acture.endsWith('FormDef') ? 'GET' : 'POST', `/bizs/run_app/functions/${fn}/excuter`, {
      acture,
      ...fields,
    })
  return { control, call, command }
}

/** Unique names by field title; the fields of a sub-form as "采购明细.单价". */
function uniqueNamesByTitle({ formElements }: FormDefinition): Record<string, string> {
  return Object.fromEntries(
    formElements.flatMap(({ uniqueName, showName, elementConfigJson }) => {
      // JSON within JSON: the configuration is a text, and its `formContent` is again the text of
      // a whole form definition. That is why the function can call itself for the fields of a
      // sub-form. If two fields have the same title, the later one wins.
      const { formContent } = JSON.parse(elementConfigJson ?? '{}')
      const rows = formContent ? Object.entries(uniqueNamesByTitle(JSON.parse(formContent))) : []
      return [[showName, uniqueName], ...rows.map(([title, un]) => [`${showName}.${title}`, un])]
    }),
  )
}
const readValue = (values: FieldValue[], un?: string) => values.find((value) => value.un === un)?.rv
const plainValue = (un: string | undefined, value: unknown) => ({ un: un!, sv: value, rv: value })

/**
 * Builds an unsaved purchase with one row for each pair of price and count. It starts from the
 * defaults of the server and replaces just the sub-form and the reason, so the remaining fields
 * look as in a freshly opened form.
 */
async function preparePurchase(lines: [price: string, count: string][]) {
  const server = openServer()
  const { data } = await server.command<RecordLoadReply>('李敏', 'purchase-create', 'dataCreateFunctionShowFormDef')
  const un = uniqueNamesByTitle(data.formDefinition)
  // New rows have no id. Their number `row_no` identifies them: `sv` is a JSON text and `rv` the
  // plain number, both starting at 1.
  const insertDatas = lines.map(([price, count], i) => ({
    formElements: [
      { un: 'row_no', sv: `{"rowNo":${i + 1}}`, rv: i + 1 },
      plainValue(un['采购明细.商品名称'], `轴承 ${i}`),
      plainValue(un['采购明细.单价'], price),
      plainValue(un['采购明细.数量'], count),
    ],
  }))
  const rv = { insertDatas, updateDatas: [], deleteDatas: [], selectDatas: [] }
  const filledValues: Record<string, object> = {
    subform1: { un: 'subform1', rv },
    [un['申请事由']!]: plainValue(un['申请事由'], '产线备件'),
  }
  // Replaces values by unique name and keeps the order. A field that is missing in the defaults
  // isn't added.
  const formElements = data.defaultFormData!.formElements.map((value) => filledValues[value.un] ?? value)
  // A record that has never been saved has no version yet.
  const record = { formElements, version: null, hasQfPaymentPlugin: false }
  return { ...server, un, record }
}

test('a total is computed from all submitted rows, whether saved or not', async () => {
  const { command, un, record } = await preparePurchase([
    ['19.90', '3'],
    ['0.10', '7'],
  ])
  const formData = JSON.stringify(record)
  const { data } = await command<{ formData: SavedFormRecord }>('李敏', 'purchase-create', 'pageCalculate', { formData })
  const values = data.formData.formElements as FieldValue[]
  // 19.90 × 3 + 0.10 × 7 = 59.70 + 0.70. The amounts are texts with two decimals; plain
  // floating-point arithmetic would give 0.7000000000000001 for the second row.
  expect(readValue(values, un['合计金额'])).toBe('60.40')
  // The rows were sent as `insertDatas`, but the reply has them in `selectDatas`.
  const rows: { formElements: FieldValue[] }[] = readValue(values, 'subform1').selectDatas
  expect(rows.map(({ formElements }) => [readValue(formElements, 'row_no'), readValue(formElements, un['采购明细.金额'])])).toEqual([
    [1, '59.70'],
    [2, '0.70'],
  ])
})

test('a purchase above 10,000 is saved only after the user has confirmed the warning', async () => {
  // 5000.01 × 2 = 10000.02, just above the limit.
  const { command, record } = await preparePurchase([['5000.01', '2']])
  const count = async () => (await command<Required<ListReply>>('李敏', 'purchase-list', 'getFormDataList')).data.iTotalRecords
  const before = await count()
  const save = (proceed: boolean) =>
    command<{ outPageAlert: string }>('李敏', 'purchase-create', 'dataCreateFunctionSaveFormData', {
      formData: JSON.stringify(record),
      proceed,
    })
  const response = await save(false)
  expect(response.code).toBe(500)
  // `msg` is a JSON text, and each of its tips is another one, so it takes two calls of
  // `JSON.parse` to get to the message.
  expect(JSON.parse(JSON.parse(response.msg).TIPS[0]).errorMessage).toContain('10,000.02')
  expect(await count()).toBe(before)
  // After the confirmation the same warning comes back as a notice in `data`, not as a refusal.
  expect((await save(true)).data.outPageAlert).toContain('10,000.02')
  expect(await count()).toBe(before + 1)
})

/**
 * Opens the first visit of the list for a user. `load` and `save` take a user of their own, so
 * that a second person can work on the same record in the same sandbox.
 */
async function openVisit(as: string) {
  const server = openServer()
  const first = (await server.command<Required<ListReply>>(as, 'visit-list', 'getFormDataList')).data.aaData[0]!
  const load = (user: string) => server.command<RecordLoadReply>(user, 'visit-edit', 'dataUpdateFunctionShowFormDef', { dataId: first.id })
  const { formDefinition, formData } = (await load(as)).data
  const un = uniqueNamesByTitle(formDefinition)
  const save = (user: string, version: unknown, change: FieldValue, proceed = false) => {
    // Contains just the id and one changed field. The version is the one the user has loaded, by
    // which the server recognises that someone else has saved in between.
    const record = { formElements: [plainValue('id', first.id), change], version, hasQfPaymentPlugin: false }
    return server.command(user, 'visit-edit', 'dataUpdateFunctionSaveFormData', { formData: JSON.stringify(record), proceed })
  }
  return { ...server, id: first.id, un, load, save, version: formData!.version }
}

test('saving a record that another user has changed is refused each time, even after a confirmation', async () => {
  const { un, load, save, version } = await openVisit('李敏')
  expect((await save('王强', version, plainValue(un['拜访目的'], '王强写的'))).code).toBe(0)
  // `proceed` confirms warnings but can't override a conflict; otherwise the other user's text
  // would be overwritten.
  for (const proceed of [false, true]) {
    const lateSave = await save('李敏', version, plainValue(un['联系人'], '周建国'), proceed)
    expect(JSON.parse(JSON.parse(lateSave.msg).TIPS[0]).errorMessage).toContain('已被其他人修改')
  }
  const { formData } = (await load('李敏')).data
  // The refused saves have left the other user's text in place. With the version just loaded, the
  // same change is accepted.
  expect(readValue(formData!.formElements, un['拜访目的'])).toBe('王强写的')
  expect((await save('李敏', formData!.version, plainValue(un['联系人'], '周建国'))).code).toBe(0)
})

test('a lock prevents others from saving and deleting until it expires or its owner has saved', async () => {
  const { call, command, control, id, un, load, save, version } = await openVisit('李敏')
  const loadRow = async (as: string) =>
    (await command<Required<ListReply>>(as, 'visit-list', 'getFormDataList')).data.aaData.find((it) => it.id === id)
  expect((await call('王强', 'POST', '/form/data/lock/get', { dataId: id })).code).toBe(0)
  // `lock` depends on who asks: true for others, false for the owner of the lock, who may go on
  // editing.
  expect([(await loadRow('李敏'))!.lock, (await loadRow('王强'))!.lock]).toEqual([true, false])
  expect((await save('李敏', version, plainValue(un['联系人'], '周建国'))).msg).toContain('王强')
  expect((await command('李敏', 'visit-remove', 'dataDeleteFunctionFormData', { dataId: id })).msg).toContain('王强')
  // Only the owner can release the lock, so this attempt is refused although the user has every
  // other right used here.
  expect((await call('李敏', 'POST', '/form/data/lock/down', { dataId: id })).code).toBe(500)
  // Moves the sandbox's clock past the life of a lock. Nobody releases it, and the save passes
  // nevertheless.
  await control('passTime', { minutes: 16 })
  expect((await save('李敏', version, plainValue(un['联系人'], '周建国'))).code).toBe(0)

  // Every save changes the version, so it is loaded again before each one. Otherwise the conflict
  // check would refuse the save and hide what this test is about.
  const loadVersion = async () => (await load('李敏')).data.formData!.version
  await call('王强', 'POST', '/form/data/lock/get', { dataId: id })
  expect((await save('王强', await loadVersion(), plainValue(un['联系人'], '赵国平'))).code).toBe(0)
  // No request has released the second lock. That this save succeeds shows that saving has done
  // it.
  expect((await save('李敏', await loadVersion(), plainValue(un['联系人'], '周建国'))).code).toBe(0)
})

test("a user with fewer rights can't see, search or change restricted fields", async () => {
  const { call, command, id, un, save, version } = await openVisit('李敏')
  const budget = un['预计金额']!
  const functions = async (as: string) => (await call<FunctionRecord[]>(as, 'GET', '/bizs/run_crm/pages/visit-page/purview')).data
  expect((await functions('李敏')).map(({ showName }) => showName)).toContain('删除')
  expect((await functions('王强')).map(({ showName }) => showName)).not.toContain('删除')
  expect((await command('王强', 'visit-remove', 'dataDeleteFunctionFormData', { dataId: id })).code).toBe(500)
  // The same action through a function that this user may otherwise use. The right is checked for
  // the action too, not just for the function in the path.
  expect((await command('王强', 'visit-edit', 'dataDeleteFunctionFormData', { dataId: id })).code).toBe(500)

  const list = async (as: string, fields: object) => (await command<Required<ListReply>>(as, 'visit-list', 'getFormDataList', fields)).data
  // A condition consists of operator, value, type and the word that links it to the next
  // condition, separated by `|`.
  const searchConditions = JSON.stringify({ [budget]: ['大于等于|1|NUMBER|并且'] })
  // All 47 visits have an amount of at least 1. For the user who can't see the field the search
  // finds nothing, since the number of hits would reveal the amounts.
  expect([(await list('李敏', { searchConditions })).iTotalRecords, (await list('王强', { searchConditions })).iTotalRecords]).toEqual([
    47, 0,
  ])
  expect((await list('王强', {})).aaData[0]!.formElements.some((value) => value.un === budget)).toBe(false)

  // A change to a field without rights is dropped silently, so code 0 proves nothing. The other
  // user has to read the field to see that the value is still the old one.
  expect((await save('王强', version, plainValue(budget, '1'))).code).toBe(0)
  const after = (await list('李敏', {})).aaData.find((row) => row.id === id)!
  expect(readValue(after.formElements, budget)).not.toBe('1')
  // Uses the version from the list just loaded, because the previous save has changed it. The
  // refusal then concerns the field and not a conflict.
  expect((await save('李敏', after.version, plainValue(un['签到时间'], '2020-01-01 00:00:00'))).msg).toContain('签到时间')
})

test('the list supports search, filters, sorting and pages', async () => {
  const { command, un } = await openVisit('李敏')
  const list = async (fields: object) =>
    (await command<Required<ListReply>>('李敏', 'visit-list', 'getFormDataList', { pageSize: 50, ...fields })).data
  const column = (reply: Required<ListReply>, title: string) =>
    reply.aaData.map(({ formElements }) => String(readValue(formElements, un[title])))
  // Lets the tests write conditions by title; the server expects unique names as keys.
  const toConditions = (conditions: Record<string, string[]>) =>
    JSON.stringify(Object.fromEntries(Object.entries(conditions).map(([title, list]) => [un[title], list])))

  const third = await list({ pageSize: 20, pageNum: 3 })
  // Two full pages take 40 of the 47 records, so 7 remain for the third. The total doesn't depend
  // on the page.
  expect([third.aaData.length, third.iTotalRecords]).toEqual([7, 47])
  const named = column(await list({ context: '轴承' }), '客户名称')
  expect(named.length).toBeGreaterThan(0)
  expect(named.every((name) => name.includes('轴承'))).toBe(true)

  // "1" and "2" are alternatives; the status has to match too.
  const visitTypes = { 拜访方式: ['等于|1|ENUM|或者', '等于|2|ENUM|并且'] }
  const filtered = await list({ listSearchConditions: toConditions({ ...visitTypes, 拜访状态: ['等于|3|ENUM|并且'] }) })
  expect(new Set(column(filtered, '拜访方式'))).toEqual(new Set(['上门拜访', '电话沟通']))
  expect(new Set(column(filtered, '拜访状态'))).toEqual(new Set(['已完成']))

  const times = column(await list({ sortFiled: JSON.stringify([{ un: un['拜访时间'], asc: true }]) }), '拜访时间')
  // Sorting as text is enough, because the times are written from year to minute with fixed
  // widths.
  expect(times).toEqual(times.toSorted())
  // The list shows minutes while the condition takes seconds, hence the added ":00".
  const [from, to] = [`${times[10]}:00`, `${times[20]}:00`]
  const between = await list({
    searchConditions: toConditions({ 拜访时间: [`大于等于|${from}|DATETIME|并且`, `小于等于|${to}|DATETIME|并且`] }),
  })
  // Both ends are included. The expected rows are filtered by value, not sliced by index, so that
  // further visits at the same minute count as well.
  expect(column(between, '拜访时间').toSorted()).toEqual(times.filter((time) => time >= times[10]! && time <= times[20]!))
  // The value itself contains the separator. Such a condition must neither fail nor be ignored,
  // which would return all records.
  expect((await list({ searchConditions: toConditions({ 客户名称: ['包含|a|b|STRING|并且'] }) })).iTotalRecords).toBe(0)
})

test('if several goods are selected for a row, the first fills the row, and the others are inserted below', async () => {
  const { command, un, record } = await preparePurchase([
    ['1', '1'],
    ['2', '2'],
  ])
  // Asked from a second sandbox, which works because function ids are the same in every one. The
  // record above isn't needed for it.
  const { data: functions } = await openServer().call<{ id: string; config: string }[]>(
    '李敏',
    'GET',
    '/bizs/run_purchase/resources/purchase-resource/quotefuncsearchlist',
  )
  // A quote function is found by the field that triggers it, written as sub-form and column.
  const boundElement = `subform1.${un['采购明细.商品名称']}`
  const { id } = functions.find(({ config }) => JSON.parse(config).bindElement === boundElement)!
  const goods = (await command<Required<ListReply>>('李敏', 'stock-list', 'getFormDataList', { pageSize: 2 })).data.aaData
  // `chooseDataNos` is the index of the row for which the goods were chosen. The record goes along
  // unsaved, and the reply returns it filled.
  const { data } = await command<QuoteReply>('李敏', id, 'convert', {
    formDataJson: JSON.stringify(record),
    chooseDataJson: JSON.stringify(goods.map((row) => ({ id: row.id }))),
    chooseDataNos: 0,
  })
  expect([data.updateSubDatas, data.insertSubDatas]).toEqual([{ subform1: [0] }, { subform1: [1] }])
  const rows: { formElements: FieldValue[] }[] = readValue(JSON.parse(data.formDataJson!).formElements, 'subform1').selectDatas
  const title = (values: FieldValue[], name: string) => readValue(values, un[`采购明细.${name}`])
  // The first of the two goods overwrites row 0, the second is inserted as row 1, and the former
  // row 1 moves down without a change.
  expect(rows.map(({ formElements }) => title(formElements, '商品名称'))).toEqual(['周转箱', '温度变送器', '轴承 1'])
  // The count of the first row is still 1, so its amount has to equal the new price; the old
  // amount would show that it wasn't recomputed.
  expect(title(rows[0]!.formElements, '金额')).toBe(title(rows[0]!.formElements, '单价'))
})

test('a drill-down finds the customer of a visit, and all visits of a customer', async () => {
  const { call, command } = openServer()
  // Takes two requests: the first finds the drill-down function of the form, the second runs it
  // for one record.
  const countHits = async (form: string, dataId?: string) => {
    const handler = 'BizFunction-form-BizFormDataPenetrateFunctionHandlerImpl'
    const { data } = await call<FunctionRecord[]>('李敏', 'GET', `/bizs/run_app/resources/${form}-resource/func_${handler}/list`)
    return (await command<PenetrateReply>('李敏', data[0]!.id, 'penetrate', { formDataId: dataId })).data.iTotalRecords
  }
  const loadAll = async (form: string) =>
    (await command<Required<ListReply>>('李敏', `${form}-list`, 'getFormDataList', { pageSize: 99 })).data.aaData
  expect(await countHits('visit', (await loadAll('visit'))[0]!.id)).toBe(1)
  const counts = await Promise.all((await loadAll('customer')).map(({ id }) => countHits('customer', id)))
  // Summed over all customers, the hits give exactly the 47 visits, so no visit is lost or counted
  // twice.
  expect(counts.reduce((sum, count) => sum + count)).toBe(47)
})

test('the stock list has two tabs with picture cards, the second with goods in short supply', async () => {
  const { command } = openServer()
  const { data } = await command<{ list: MenuTab[] }>('李敏', 'stock-list', 'getMenuTabs')
  // The type is spelled `defaulte` in the data; this tab isn't one of the two configured ones.
  const tabs = data.list.filter(({ type }) => type !== 'defaulte')
  expect(tabs.map(({ showMode }) => showMode)).toEqual(['TILE', 'TILE'])
  const counts = await Promise.all(
    tabs.map(
      async ({ id }) => (await command<Required<ListReply>>('李敏', 'stock-list', 'getFormDataList', { menuTabId: id })).data.iTotalRecords,
    ),
  )
  expect(counts[0]).toBe(32)
  expect(counts[1]).toBeGreaterThan(0)
  // Neither empty nor complete: the tab has to filter the 32 goods, but the exact number doesn't
  // matter here.
  expect(counts[1]).toBeLessThan(32)
})

test('the next step after a saved purchase lists only the supplier of this purchase', async () => {
  const { command } = openServer()
  const purchases = (await command<Required<ListReply>>('李敏', 'purchase-list', 'getFormDataList')).data.aaData
  const { data } = await command<{ url: string }>('李敏', 'purchase-create', 'nextFuncPageUrl', { dataId: purchases[0]!.id })
  const query = new URLSearchParams(data.url.split('?')[1])
  // The address names the previous step `preDataId` and `preFuncId`, while the list expects other
  // names for the same two values. Without them it wouldn't know which purchase to filter by.
  const step = { preStepDataId: query.get('preDataId'), preStepFuncId: query.get('preFuncId') }
  const { aaData } = (await command<Required<ListReply>>('李敏', query.get('functionId')!, 'getFormDataList', step)).data
  expect(aaData).toHaveLength(1)
  // The supplier has a different unique name in each form, so the two values are compared
  // directly.
  expect(readValue(purchases[0]!.formElements, 'inputbox2')).toBe(readValue(aaData[0]!.formElements, 'inputbox1'))
})

test('test controls can add many apps and a long form', async () => {
  const { call, control, command } = openServer()
  const loadApps = async () =>
    (await call<BizApp[]>('李敏', 'GET', '/aggregation/app/menus')).data.filter(({ type }) => type !== 'DIGITAL_MALL')
  const before = await loadApps()
  await control('manyApps', { apps: 200, menus: 2000 })
  // Relies on the new apps being appended to the existing ones.
  const added = (await loadApps()).slice(before.length)
  // A menu is either an entry or a group with `children`, and just the entries are counted.
  const menus = added.flatMap(({ menuList }) => menuList.flatMap((menu) => menu.children ?? menu))
  expect([added.length, menus.length, new Set(menus.map(({ id }) => id)).size]).toEqual([200, 2000, 2000])
  await control('longForm', { fields: 150 })
  const { data } = await command<RecordLoadReply>('李敏', 'inspection-create', 'dataCreateFunctionShowFormDef')
  expect(data.formDefinition.formElements.filter(({ elementName }) => elementName === 'inputbox')).toHaveLength(150)
})

test.each(['visit', 'customer', 'purchase', 'supplier', 'stock', 'everything', 'delivery'])(
  'the form engine opens the form %s and saves it unchanged',
  async (form) => {
    const { call, command } = openServer()
    const load = async (dataId: string) =>
      (await command<RecordLoadReply>('王强', `${form}-edit`, 'dataUpdateFunctionShowFormDef', { dataId })).data
    const { id } = (await command<Required<ListReply>>('王强', `${form}-list`, 'getFormDataList')).data.aaData[0]!
    const functionData = (await call<FunctionRecord>('王强', 'GET', `/bizs/app/functions/${form}-edit/info`)).data
    const quotes = (await call<QuoteFunctionRecord[]>('王强', 'GET', `/bizs/run_app/resources/${form}-resource/quotefuncsearchlist`)).data
    const { formDefinition, formData, defaultFormData } = await load(id)
    const extParam: ExtParam = { isEdit: 'Update', bizId: 'app', functionId: functionData.id }
    // Builds the fields as the app does when it opens a record, from the definition, the stored
    // values, the defaults, the rights and the quote functions.
    const { list } = buildForm({
      definition: formDefinition,
      stored: formData!,
      defaults: defaultFormData,
      rights: readRights(functionData, extParam),
      extParam,
      quotes,
      fileUrl: (file) => file,
    })
    // Without an editable field the saves below could pass while proving very little.
    expect(list.some(({ funcInfo }) => funcInfo.canShow && funcInfo.canEdit)).toBe(true)
    // A save can send just the changed fields or all of them. As nothing was edited, neither may
    // alter the record.
    for (const onlyChanged of [true, false]) {
      const options = { onlyChanged, mode: 'Update' as const }
      // Loaded anew in each pass, because the first save has changed the version.
      const { version } = (await load(id)).formData!
      const record = collectForm(list, options, version, (item) => collectSubform(item, item.rowCache!, [], options))
      const response = await command('王强', `${form}-edit`, 'dataUpdateFunctionSaveFormData', {
        formData: JSON.stringify(record),
        proceed: true,
      })
      expect(response).toMatchObject({ code: 0 })
    }
    // These two change with every save, even if nothing else does.
    const withoutTimestamps = (values: FieldValue[]) => values.filter(({ un }) => !['gmt_modified', 'version'].includes(un))
    const after = (await load(id)).formData!
    expect(withoutTimestamps(after.formElements)).toEqual(withoutTimestamps(formData!.formElements))
  },
)

test('deleting several records warns about finished records, and deletes either all selected records or none', async () => {
  const { command } = openServer()
  const rows = async () => (await command<Required<ListReply>>('李敏', 'visit-list', 'getFormDataList', { pageSize: 99 })).data.aaData
  const before = await rows()
  const remove = (ids: string[], proceed = false) => command('李敏', 'visit-removeMany', 'batchDelete', { dataIds: ids.join(), proceed })
  // The last two visits of the list are finished ones, and the third is locked by another user.
  const [old, older, locked] = [before.at(-1)!.id, before.at(-2)!.id, before.find(({ lock }) => lock)!.id]
  // Confirmed, and still refused because of the lock. The unlocked record in the same request must
  // survive too, which the count of 47 below confirms.
  expect((await remove([old, locked], true)).msg).toContain('王强')
  // One warning for each finished record, so the user sees all reasons at once.
  expect(JSON.parse((await remove([old, older])).msg).TIPS).toHaveLength(2)
  expect(await rows()).toHaveLength(47)
  // An id that occurs twice must not make the request fail at its second occurrence.
  expect((await remove([old, older, old], true)).code).toBe(0)
  // Compares the ids in order: exactly the last two are gone, and the others haven't moved.
  expect((await rows()).map(({ id }) => id)).toEqual(before.slice(0, -2).map(({ id }) => id))
})

test('a record is payable until the cashier has received the payment', async () => {
  const { call, command, control } = openServer()
  const [{ id } = { id: '' }] = (await command<Required<ListReply>>('李敏', 'everything-list', 'getFormDataList')).data.aaData
  // The record has two payment plugins, each with its own address and unique name. Both have to
  // reflect the same payment.
  const getState = async () => {
    const fields = { uniqueName: 'payment_plugin1', id }
    return (await call<{ code: string }>('李敏', 'GET', '/plugin/payment/everything/to_pay/info', fields)).data.code
  }
  const loadOrder = async () => {
    const path = `/plugin/qf_payment/everything/${id}/qf_runtime_info`
    return (await call<PaymentInfo>('李敏', 'GET', path, { uniqueName: 'payment_qf_plugin1' })).data
  }
  expect([await getState(), (await loadOrder()).payable]).toEqual(['noneToPay', true])
  // The cashier identifies the payment by the order's `actionId`, not by the id of the record.
  await control('pay', { id: (await loadOrder()).actionId })
  expect([await getState(), (await loadOrder()).payable]).toEqual(['completed', false])
})
