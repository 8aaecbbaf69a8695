// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { sortAppsChildren } from '../src/components/app-rows/centre-rows'
import { cityFor } from '../src/components/market/city'
import { readRights } from '../src/components/kolt-form/rights'
import { rowVersions } from '../src/components/kolt-form/sent-record'
import { letterGroups, searchGroups } from '../src/components/im/people'
import { formsOf, platesOf } from '../src/components/portal/plates'
import { farText } from '../src/components/rescue/distance'
import { buttonsOf } from '../src/components/rescue/task'
import { listedRowVersions } from '../src/components/records/list-row'
import { rulesByColumn } from '../src/components/report-table/cells'
import { unitsOf } from '../src/components/report-table/totals'
import { colourOf, deliveredOf, timeToPay } from '../src/components/trading/order'
import { nameRows } from '../src/components/trading/row-names'
import { distanceText } from '../src/components/waste-oil/equipment-list/devices'
import { http } from '../src/http/client'
import type { Reading } from '../src/http/endpoints'
import { installInterceptors } from '../src/http/interceptors'
import type { UserIdentity } from '../src/http/groups/org'
import type { Session } from '../src/http/session'
import { candidatesOf } from '../src/pages/bcenterbiz/service/detail/identities'
import { rolesText } from '../src/pages/enterprise/affair/chart/node-texts'
import { messageRow } from '../src/pages/enterprise/affair/lists/rows'
import { createNodeChoice, destinationsOf, toggleNode } from '../src/pages/enterprise/affair/node-choice'
import { findApps } from '../src/pages/enterprise/application-center-search/find-apps'
import { recordMenu } from '../src/pages/enterprise/form-list/menu'
import { Directory } from '../src/pages/enterprise/person-select/directory'
import { matches } from '../src/pages/enterprise/person-select/picker-rows'
import { prependPage } from '../src/pages/im/components/card-list/todos'
import { toRow } from '../src/pages/mail/mail-list/rows'
import { formatLongTime } from '../src/pages/mail/view-mail/time'
import { fieldsOf, toShownEvents } from '../src/pages/market/order/order-detail/events'
import { pricesOf } from '../src/pages/market/product-detail/product'
import { sectionsOf } from '../src/pages/rescue/index/sections'
import { Bill } from '../src/pages/rescue/upkeep/bill'
import { cashierAddress } from '../src/pages/rootcenterbiz/pay-webview/open'
import { fromDispatched } from '../src/pages/trading/dispatch-process/draft'
import { firstRatings } from '../src/pages/trading/factory-details/components/ratings'
import { toProgressRows } from '../src/pages/trading/feedback/rows'
import { buttonsFor } from '../src/pages/trading/order/detail/buttons'
import { tabsOf } from '../src/pages/waste-oil/others/order-list/statistics'
import { suggestStart } from '../src/pages/enterprise/schedule/detail/task'
import { cellText } from '../src/static/mixins/table'
import { withTextKeys } from '../src/utils/enums'
import { hasCoordinates } from '../src/utils/map-service'
import { getTimeDiff } from '../src/utils/utils'
import { trendOf } from '../src/wasteOilPages/pages/stastic/trend'

// No request is sent in these tests. They call the response handler directly, and it gets by
// without any field of the session for the responses used here.
installInterceptors(http, {} as Session)
/** A record as the app receives it from a server that sends `null` for missing values. */
const receive = (data: unknown, reading: Reading = {}): any => http.interceptor.response!({ code: 0, msg: '', data }, { url: '' }, reading)

// Each row has a rule, a function that applies it and the expected result. Most inputs pass
// through receive, so the function sees what a page would see: fields without a value are
// undefined and numeric ids are texts. Inputs that skip receive test a function with raw data,
// where null or an unexpected type can still occur.
test.each<[string, () => unknown, unknown]>([
  [
    'an order without earlier deliveries still offers 加工反馈 and 交货',
    () =>
      buttonsFor(
        receive({
          orderStatus: { key: 3, name: '加工中' },
          inspectionStatus: 3,
          technologyList: [{ technologyId: 't', semiFinishedProductsQuantity: 2, feedbackQuantityPerformed: 1 }],
          processInfoVOList: null,
          pickingOrderInfoVO: null,
        }),
        true,
        [{ name: '生产负责人' }, { name: '业务员' }, { name: '仓库管理员' }],
        [],
      ).map(({ text }) => text),
    ['加工反馈', '交货'],
  ],
  [
    'a process without earlier progress reports has a progress of 0',
    () => toProgressRows([receive({ technologyId: 't', semiFinishedProductsQuantity: 20, feedbackQuantityPerformed: null })]),
    [{ technologyId: 't', technologyName: undefined, feedbackNum: 0, total: 20, done: 0 }],
  ],
  [
    'two identical processes are named with their quantities, even if one has not started',
    () => {
      // The total of a row is the processed plus the unprocessed quantity: nothing and 4 give 4,
      // while 1 and 4 give 5. The missing quantity has to count as 0, or the first name would have
      // no usable number.
      const technologyList = [null, 1].map((processedQuantity) => ({ technologyName: '车削', processedQuantity, unProcessQuantity: 4 }))
      return nameRows(receive({ feedBackVo: { technologyList } })).feedBackVo!.technologyList.map(({ shownName }) => shownName)
    },
    ['车削（4件）', '车削（5件）'],
  ],
  [
    'a delivery without the quantity of a process counts as 0',
    () => deliveredOf([receive({ deliveryDetail: [{ technologyId: 't', deliveryQuantity: null }] })], 't'),
    0,
  ],
  ['a report total may be a number instead of a text', () => unitsOf(12.5), 12_500_000],
  ['a conditional format without a column is ignored', () => rulesByColumn([{ conditionPatternColumn: null }] as never), {}],
  [
    'a payment without an order number opens the cashier with the remaining parameters',
    () => cashierAddress(receive({ infoId: 'i1', orderNo: null, sign: 'a+b=' })).split('?')[1],
    'infoId=i1&sign=a+b=',
  ],
  [
    'a mail without text, receivers and time has empty texts in the list',
    () => toRow(receive({ htmlContent: null, addresseePerson: null, sendDate: null }), 'SEND'),
    { displayName: '', preview: '' },
  ],
  [
    'a mail whose sender has no address shows only the name',
    () => toRow(receive({ formPerson: { name: '周建国', email: null } }), 'INBOX'),
    { displayAddress: '周建国' },
  ],
  ['a mail without a time shows no time', () => formatLongTime(receive({ receiveDate: null }).receiveDate), ''],
  [
    'a to-do without tasks appears in the list',
    () => messageRow(receive({ id: 'a', data: { taskId: null, taskMap: null } }), ['me']),
    { id: 'a' },
  ],
  [
    'a to-do whose time is a number shows it as a date',
    () => messageRow(receive({ id: 'a', gmtCreate: new Date(2026, 11, 27, 9).getTime() }), []),
    { time: '2026-12-27 09:00:00' },
  ],
  [
    'an end node without persons can be selected and deselected',
    () => {
      // The node has no list of persons at all, which differs from an empty list. Building the
      // choice and toggling the node both have to cope with that.
      const choice = createNodeChoice(receive({ targetNodeVoList: [{ nodeId: 'end', orgIdentityList: null }] }), false)
      // The first round selects the node and the second deselects it, so both directions run
      // without persons.
      for (const _ of [1, 2]) toggleNode(choice, choice.nodes[0]!)
      return destinationsOf(choice).destinationJson
    },
    {},
  ],
  [
    'a step that goes to all its persons selects them, even if its mode is a string',
    () =>
      createNodeChoice(
        { targetNodeVoList: [{ nodeId: 'n', executionMode: '3', orgIdentityList: [{ id: 'a' }, { id: 'b' }] }] } as never,
        false,
      ).persons,
    { n: ['a', 'b'] },
  ],
  [
    'a list of records without tabs and search fields still finds records',
    async () => {
      // The answers by name of the API method. The tabs, the search definition and the elements of
      // the record are null, while iTotalRecords still announces one record, which the list has to
      // reach in spite of the gaps.
      const responses: Record<string, object | null> = {
        getFormFunctionsOwnedByUser: [{ id: 'l', handlerName: 'BizFunction-form-BizFormDataListFunctionHandlerImpl' }],
        getPageData: { bizFunctionVos: [{ groupName: 'a:b:客户' }] },
        commonActure: { list: null },
        getFormDef: { formDefinition: { formElements: [] }, searchDef: null },
        getPenetrateList: [],
        getFormData: { aaData: [{ id: 'r', formElements: null }], iTotalRecords: 1 },
      }
      // Any method name gives an async function that resolves to the entry of that name. The menu
      // can therefore call the methods in whatever order it needs, and a name without an entry
      // resolves to undefined.
      const form = new Proxy({}, { get: (_, name: string) => async () => responses[name] })
      const menu = recordMenu({ $d: { api: { form } }, $page: { query: {} } } as never)
      // The total comes from iTotalRecords, so 1 shows that the search got through all earlier
      // steps and really asked for the form data.
      return (await menu.find({}, { num: 1, size: 20 })).total
    },
    1,
  ],
  [
    'an enterprise without posts and persons has an empty directory',
    () => [new Directory('staff').addTree(receive(null as never)), new Directory('staff').addPersons(receive(null as never))],
    [[], []],
  ],
  [
    'a role that exists only in the list of app roles is shown with its name',
    () => rolesText(['r'], { process: [], app: [{ id: 'r', roleName: '会计' }], fields: null }),
    '会计',
  ],
  [
    'a search finds a department without a type, but no colleague without a department',
    () => {
      // One directory holds both the department and the person, as in the picker, where a search
      // goes through both kinds of rows.
      const directory = new Directory('staff')
      directory.addTree(receive([{ id: 'd', name: '仓库', structType: null, structSubtype: null }]))
      // The person has neither an orgName nor departments. The search has to treat this as no text
      // to compare, not as a match and not as an error.
      const [person] = directory.addPersons(receive([{ id: 'i', name: '王强', orgName: null, departments: null }]))
      // '仓' is part of the department's name 仓库, so only the department matches. Nothing about 王强
      // contains it.
      return [matches(person!, '仓'), matches(directory.find('d')!, '仓')]
    },
    [false, true],
  ],
  [
    'a menu directory without a name and entries has an empty name',
    () =>
      sortAppsChildren([receive({ id: 'a', showName: '应用', menuList: [{ id: 'd', menuType: 'Directory', children: null }] })], 3).map(
        ({ showName }) => showName,
      ),
    ['应用', ''],
  ],
  [
    'menus and directories without a type are recognised by their entries',
    () => {
      // With menuType null, the structure has to tell the types apart: this entry has no children
      // and is a menu, while the entry that contains it is a directory.
      const menu = { id: 'm', showName: '合同', menuType: null, children: null }
      const app = { id: 'a', showName: '应用', menuList: [{ id: 'd', showName: '目录', menuType: null, children: [menu] }] }
      // The result is a flat list of rows. The app and the directory become rows without children,
      // and the menu appears as a child of a third row of the type Menu.
      return sortAppsChildren([receive(app)], 3).map(({ type, children }) => [type, children.map(({ showName }) => showName)])
    },
    [
      ['App', []],
      ['Directory', []],
      ['Menu', ['合同']],
    ],
  ],
  ['a search in an app without menus finds nothing', () => findApps([receive({ id: 'a', showName: '应用', menuList: null })], '合同'), []],
  [
    'a function without required fields requires none',
    () => readRights({ defaultFunc: 0, config: '{"editable":"a","required":null}' }, { isEdit: 'New', bizId: 'b', functionId: 'f' }),
    { editable: ['a'], required: [] },
  ],
  [
    'row versions are read from the rows, or from a separate field of the record',
    () => {
      // The row's id is in the element id and its version in the element version, both in rv,
      // since sv may be null. Together they give the entry r: 3.
      const row = { formElements: [{ un: 'id', sv: 'r', rv: 'r' }, { un: 'version', sv: null, rv: 3 }] } // prettier-ignore
      const record = { formElements: [{ un: 'subform1', sv: null, rv: { selectDatas: [row] } }] }
      // The second record has the same rows plus a separate field with versions. The field wins:
      // the result is 1: 3 and not r: 3.
      return [record, { ...record, subFormRowNoVersion: { 1: 3 } }].map((it) => rowVersions(it as never))
    },
    [{ r: 3 }, { 1: 3 }],
  ],
  [
    'a listed record whose version is missing or a string keeps its row versions',
    () => {
      const subFormRowNoVersion = { r: 3 }
      // Three listed records with the same row versions but a missing version, a version as text
      // and an older version.
      const lists = [{ version: null }, { version: '2' }, { version: 1 }].map((it) => receive({ ...it, subFormRowNoVersion }))
      // Compared with version 2, the missing one and '2' keep their row versions. Version 1 is
      // known to differ, so its row versions are dropped and the result is empty. If the version
      // to compare with is null, nothing proves a difference and they are kept.
      return [...lists.map((listed) => listedRowVersions(listed, 2)), listedRowVersions(lists[2]!, null)]
    },
    [{ r: 3 }, { r: 3 }, {}, { r: 3 }],
  ],
  [
    'a distance that is a string is shown with its unit',
    () => [distanceText('420.5'), distanceText(receive({ distance: null }).distance), farText('1234')],
    ['420.50m', '0.00m', '1.2km'],
  ],
  [
    'a rescue without an event has no photos',
    () => sectionsOf(receive({ dispatchInfoVo: null, planInfo: null, planStatus: null, allContexts: null })).photos,
    [],
  ],
  ['a rescue without a status has no buttons', () => buttonsOf(receive({ planStatus: null }), {}, 'list'), []],
  ['a rescue without a time starts at 00:00', () => getTimeDiff(Date.now(), receive({ gmtCreate: null }).gmtCreate), '00:00'],
  [
    'an order event without a type and details has no fields',
    () => toShownEvents([receive({ eventType: null, detailInfo: { 说明: null } })]).map(({ event }) => fieldsOf(event)),
    [[]],
  ],
  ['a trade order with an unknown status is grey', () => colourOf(receive(8)), '#797b88'],
  ['a trade order without a time has no time left to pay', () => timeToPay(receive({ tradeOrderGmtCreate: null })), 0],
  [
    'a city is found even if another index letter has no cities',
    () => cityFor(receive({ cityMap: { A: null, S: [{ name: '苏州', code: '320500' }] } }).cityMap, '苏州'),
    { code: '320500' },
  ],
  ['in a list without cities, no city is found', () => cityFor(receive({ cityMap: null }).cityMap), undefined],
  [
    'a product without a price rule has the price "-"',
    () => pricesOf(receive({ priceRuleType: null, skuDetailVoList: null }), undefined),
    ['-'],
  ],
  ['a factory without ratings shows none', () => firstRatings(receive({ categoryScoreVos: null }).categoryScoreVos), []],
  [
    'an order without payment terms can be accepted by QR code',
    () => fromDispatched(receive({ orderId: 'o', type: null, payType: null }), { id: 'f', name: '厂' }),
    { codeId: 'o', serveName: '厂' },
  ],
  ['a tab without an order count shows only its name', () => tabsOf(true, receive({ unPaidNum: null }))[1]!.name, '待支付'],
  [
    'a day without prices leaves a gap in the price chart',
    () => {
      // The axis runs from 3200 to 3400, so the average of 3300 lies at (3300 - 3200) / 200 = 0.5.
      const price = { averageUnitPrice: 3300, minimumUnitPrice: 3200, maximumUnitPrice: 3400 }
      // If these nulls counted as 0, the axis would start at 0 and squeeze the line of the first
      // day. The day must stay on the chart without a point.
      const noPrices = { averageUnitPrice: null, minimumUnitPrice: null, maximumUnitPrice: null }
      const { lines, axisLabels } = trendOf(receive({ '12-01': price, '12-02': noPrices }))
      // The line still has two entries, the second one undefined, which keeps the points aligned
      // with their days. The last label is the lowest price, 3200, and shows that the empty day
      // didn't change the range.
      return [lines[0], axisLabels.at(-1)]
    },
    [[0.5, undefined], 3200],
  ],
  [
    'a search in contacts without a name finds nothing',
    () => searchGroups(letterGroups(receive({ A: null, Z: [{ name: null, phone: '1' }] })), '周'),
    [],
  ],
  [
    'a chat to-do without a time has the time 0',
    () =>
      prependPage(
        [],
        [null, '', 1767000000000].map((gmtCreate, id) => receive({ id, gmtCreate })),
      ).map(({ time }) => time),
    [0, 0, 1767000000000],
  ],
  ['a location without a latitude has no coordinates', () => hasCoordinates(receive({ lat: null, lng: 120.6 })), false],
  [
    'a bill without items uses its total, even if it is a string',
    async () => {
      // With asReceived the handler is told to leave the data as the server sent it, so the bill
      // itself has to deal with the null list and the total as text.
      const bill = new Bill(async () => receive({ totalExpenses: '12.50', skuExpensesDetails: null }, { asReceived: true }))
      // The record is complete only after this call: the prices derive from the total, which
      // becomes the number 12.5. Without a discount, the price to pay equals it.
      await bill.price()
      return bill.record
    },
    { skuExpensesDetails: [], totalPrice: 12.5, paymentPrice: 12.5, discountPrice: 0 },
  ],
  [
    'an enumeration keeps digits as text keys, and may have no entries',
    () => [withTextKeys(receive([{ key: '0', name: '今天' }])), withTextKeys(receive({ enumDetails: null }).enumDetails)],
    [[{ key: '0', name: '今天' }], []],
  ],
  [
    'a used service is recognised even if its id is a number',
    () => {
      // The services used are grouped by identity, so this id has to equal the key 7 below. As an
      // object key it is a text in any case.
      const me = { mainIdentityId: '7', name: '李敏' } as UserIdentity
      const used = receive({ 7: [{ id: 11 }] })
      // The received id 11 becomes the text '11'. Searching for '1' must find nothing, so ids have
      // to be compared as a whole and not as parts of a text.
      return ['1', '11'].map((id) => candidatesOf([me], undefined, used, id)[0]!.isUsed)
    },
    [false, true],
  ],
  [
    'a table cell with an enumeration entry shows its name',
    () => [{ key: 1, name: '已付' }, { key: 1 }].map((state) => cellText(receive({ state }), { key: 'state' })),
    ['已付', '-'],
  ],
  [
    'a task whose time has no seconds can be moved to another day',
    () => suggestStart('2026-12-30', '2026-12-29 09:05'),
    '2026-12-30 09:05',
  ],
  ['a price chart without data has no days', () => trendOf(receive(null as never)).days, []],
  ['a portal plate whose forms are not a list has no forms', () => formsOf({ extProps: { forms: { id: 'a' } } } as never), []],
  ['a portal plate without settings has no forms', () => formsOf({ extProps: null } as never), []],
  [
    'a portal with a missing plate shows the others',
    () => platesOf({ a: { conf: null }, b: null, c: { conf: { id: 'c' } } } as never),
    [{ id: 'c' }],
  ],
])('%s', async (_, rule, expected) => {
  // Some rules are async and others return a value directly. Awaiting works for both, and a rule
  // that throws fails its own row.
  const result = await rule()
  // An expected record is compared only in the fields it names, so a row can leave out what its
  // rule isn't about. Lists and simple values have to match as a whole; null and undefined also go
  // to the second branch.
  if (expected && typeof expected === 'object' && !Array.isArray(expected)) expect(result).toMatchObject(expected)
  else expect(result).toEqual(expected)
})

// With asRecord, null data means that the record doesn't exist, even though the code 0 reports
// success. Without that option, the same response is accepted, as the rows with an empty directory
// show.
test('a response without the requested record is treated as a refusal with a message', () => {
  // The failure looks like a refusal from the server, with the code 500 and a message, so callers
  // can handle both in the same way.
  const failure = { response: { code: 500, msg: '数据不存在', data: null } }
  // The handler is called directly and throws at once, which is why the call is wrapped in a
  // function and not awaited.
  expect(() => receive(null, { asRecord: true })).toThrow(expect.objectContaining(failure))
})
