// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { sortAppsChildren } from '../src/components/app-rows/centre-rows'
import { cityFor } from '../src/components/market/city'
import { initFunctionData } from '../src/components/kolt-form/rights'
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
import { isSpot } from '../src/utils/map-service'
import { getTimeDiff } from '../src/utils/utils'
import { trendOf } from '../src/wasteOilPages/pages/stastic/trend'

installInterceptors(http, {} as Session)
/** A record as the app gets it from a server that sends `null` for what there is not. */
const received = (data: unknown, reading: Reading = {}): any => http.interceptor.response!({ code: 0, msg: '', data }, { url: '' }, reading)

test.each<[string, () => unknown, unknown]>([
  [
    'a factory delivers for the first time',
    () =>
      buttonsFor(
        received({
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
    'a factory reports for the first time',
    () => toProgressRows([received({ technologyId: 't', semiFinishedProductsQuantity: 20, feedbackQuantityPerformed: null })]),
    [{ technologyId: 't', technologyName: undefined, feedbackNum: 0, total: 20, done: 0 }],
  ],
  [
    'a process that was ordered twice, and begun once',
    () => {
      const technologyList = [null, 1].map((processedQuantity) => ({ technologyName: '车削', processedQuantity, unProcessQuantity: 4 }))
      return nameRows(received({ feedBackVo: { technologyList } })).feedBackVo!.technologyList.map(({ shownName }) => shownName)
    },
    ['车削（4件）', '车削（5件）'],
  ],
  [
    'a delivery that brought nothing of a technology',
    () => deliveredOf([received({ deliveryDetail: [{ technologyId: 't', deliveryQuantity: null }] })], 't'),
    0,
  ],
  ['a report sums what came as a number', () => unitsOf(12.5), 12_500_000],
  ['a conditional format has lost its column', () => rulesByColumn([{ conditionPatternColumn: null }] as never), {}],
  [
    'a payment without a number of its order',
    () => cashierAddress(received({ infoId: 'i1', orderNo: null, sign: 'a+b=' })).split('?')[1],
    'infoId=i1&sign=a+b=',
  ],
  [
    'a mail without text, receivers and time',
    () => toRow(received({ htmlContent: null, addresseePerson: null, sendDate: null }), 'SEND'),
    { displayName: '', preview: '' },
  ],
  [
    'the sender of a mail has no address',
    () => toRow(received({ formPerson: { name: '周建国', email: null } }), 'INBOX'),
    { displayAddress: '周建国' },
  ],
  ['a mail without a time', () => formatLongTime(received({ receiveDate: null }).receiveDate), ''],
  ['a to-do that nobody holds', () => messageRow(received({ id: 'a', data: { taskId: null, taskMap: null } }), ['me']), { id: 'a' }],
  [
    'a to-do whose time is a number',
    () => messageRow(received({ id: 'a', gmtCreate: new Date(2026, 11, 27, 9).getTime() }), []),
    { time: '2026-12-27 09:00:00' },
  ],
  [
    'the end of a process, which nobody handles, is chosen and let go of',
    () => {
      const choice = createNodeChoice(received({ targetNodeVoList: [{ nodeId: 'end', orgIdentityList: null }] }), false)
      for (const _ of [1, 2]) toggleNode(choice, choice.nodes[0]!)
      return destinationsOf(choice).destinationJson
    },
    {},
  ],
  [
    'a step that all handle, as a server says it that writes its figures as text',
    () =>
      createNodeChoice(
        { targetNodeVoList: [{ nodeId: 'n', executionMode: '3', orgIdentityList: [{ id: 'a' }, { id: 'b' }] }] } as never,
        false,
      ).persons,
    { n: ['a', 'b'] },
  ],
  [
    'records that have neither tabs nor a search',
    async () => {
      const responses: Record<string, object | null> = {
        getFormFunctionsOwnedByUser: [{ id: 'l', handlerName: 'BizFunction-form-BizFormDataListFunctionHandlerImpl' }],
        getPageData: { bizFunctionVos: [{ groupName: 'a:b:客户' }] },
        commonActure: { list: null },
        getFormDef: { formDefinition: { formElements: [] }, searchDef: null },
        getPenetrateList: [],
        getFormData: { aaData: [{ id: 'r', formElements: null }], iTotalRecords: 1 },
      }
      const form = new Proxy({}, { get: (_, name: string) => async () => responses[name] })
      const menu = recordMenu({ $d: { api: { form } }, $page: { query: {} } } as never)
      return (await menu.find({}, { num: 1, size: 20 })).total
    },
    1,
  ],
  [
    'a unit without posts, and a flow without participants',
    () => [new Directory('staff').addTree(received(null as never)), new Directory('staff').addPersons(received(null as never))],
    [[], []],
  ],
  [
    'roles, where neither processes nor forms have any',
    () => rolesText(['r'], { process: [], app: [{ id: 'r', roleName: '会计' }], fields: null }),
    '会计',
  ],
  [
    'a colleague of whom only the name is known',
    () => {
      const directory = new Directory('staff')
      directory.addTree(received([{ id: 'd', name: '仓库', structType: null, structSubtype: null }]))
      const [person] = directory.addPersons(received([{ id: 'i', name: '王强', orgName: null, departments: null }]))
      return [matches(person!, '仓'), matches(directory.find('d')!, '仓')]
    },
    [false, true],
  ],
  [
    'an empty directory without a name',
    () =>
      sortAppsChildren([received({ id: 'a', showName: '应用', menuList: [{ id: 'd', menuType: 'Directory', children: null }] })], 3).map(
        ({ showName }) => showName,
      ),
    ['应用', ''],
  ],
  [
    'a menu in a directory, of which neither says what it is',
    () => {
      const menu = { id: 'm', showName: '合同', menuType: null, children: null }
      const app = { id: 'a', showName: '应用', menuList: [{ id: 'd', showName: '目录', menuType: null, children: [menu] }] }
      return sortAppsChildren([received(app)], 3).map(({ type, children }) => [type, children.map(({ showName }) => showName)])
    },
    [
      ['App', []],
      ['Directory', []],
      ['Menu', ['合同']],
    ],
  ],
  ['an app without menus is searched', () => findApps([received({ id: 'a', showName: '应用', menuList: null })], '合同'), []],
  [
    'a function that demands no field',
    () => initFunctionData({ defaultFunc: 0, config: '{"editable":"a","required":null}' }, { isEdit: 'New', bizId: 'b', functionId: 'f' }),
    { editable: ['a'], required: [] },
  ],
  [
    'versions of rows stand among their cells, or are named by the server',
    () => {
      const row = { formElements: [{ un: 'id', sv: 'r', rv: 'r' }, { un: 'version', sv: null, rv: 3 }] } // prettier-ignore
      const record = { formElements: [{ un: 'subform1', sv: null, rv: { selectDatas: [row] } }] }
      return [record, { ...record, subFormRowNoVersion: { 1: 3 } }].map((it) => rowVersions(it as never))
    },
    [{ r: 3 }, { 1: 3 }],
  ],
  [
    'a list that tells no versions of its records is not an older one, nor is one that tells them as texts',
    () => {
      const subFormRowNoVersion = { r: 3 }
      const lists = [{ version: null }, { version: '2' }, { version: 1 }].map((it) => received({ ...it, subFormRowNoVersion }))
      return [...lists.map((listed) => listedRowVersions(listed, 2)), listedRowVersions(lists[2]!, null)]
    },
    [{ r: 3 }, { r: 3 }, {}, { r: 3 }],
  ],
  [
    'a distance as a text',
    () => [distanceText('420.5'), distanceText(received({ distance: null }).distance), farText('1234')],
    ['420.50m', '0.00m', '1.2km'],
  ],
  [
    'a rescue without an event',
    () => sectionsOf(received({ dispatchInfoVo: null, planInfo: null, planStatus: null, allContexts: null })).photos,
    [],
  ],
  ['a rescue without a state', () => buttonsOf(received({ planStatus: null }), {}, 'list'), []],
  ['a rescue without a time', () => getTimeDiff(Date.now(), received({ gmtCreate: null }).gmtCreate), '00:00'],
  [
    'an event of an order',
    () => toShownEvents([received({ eventType: null, detailInfo: { 说明: null } })]).map(({ event }) => fieldsOf(event)),
    [[]],
  ],
  ['a trade order in a state that is new here', () => colourOf(received(8)), '#797b88'],
  ['a trade order without a time', () => timeToPay(received({ tradeOrderGmtCreate: null })), 0],
  [
    'a letter without cities',
    () => cityFor(received({ cityMap: { A: null, S: [{ name: '苏州', code: '320500' }] } }).cityMap, '苏州'),
    { code: '320500' },
  ],
  ['no city is open', () => cityFor(received({ cityMap: null }).cityMap), undefined],
  ['a product without a kind of price', () => pricesOf(received({ priceRuleType: null, skuDetailVoList: null }), undefined), ['-']],
  ['a factory without ratings', () => firstRatings(received({ categoryScoreVos: null }).categoryScoreVos), []],
  [
    'an order without terms',
    () => fromDispatched(received({ orderId: 'o', type: null, payType: null }), { id: 'f', name: '厂' }),
    { codeId: 'o', serveName: '厂' },
  ],
  ['orders that were not counted', () => tabsOf(true, received({ unPaidNum: null }))[1]!.name, '待支付'],
  [
    'a day without prices',
    () => {
      const price = { averageUnitPrice: 3300, minimumUnitPrice: 3200, maximumUnitPrice: 3400 }
      const none = { averageUnitPrice: null, minimumUnitPrice: null, maximumUnitPrice: null }
      const { lines, axisLabels } = trendOf(received({ '12-01': price, '12-02': none }))
      return [lines[0], axisLabels.at(-1)]
    },
    [[0.5, undefined], 3200],
  ],
  [
    'colleagues without a name, and a letter without colleagues',
    () => searchGroups(letterGroups(received({ A: null, Z: [{ name: null, phone: '1' }] })), '周'),
    [],
  ],
  [
    'to-dos in the chat without a time, and with one in milliseconds',
    () =>
      prependPage(
        [],
        [null, '', 1767000000000].map((gmtCreate, id) => received({ id, gmtCreate })),
      ).map(({ time }) => time),
    [0, 0, 1767000000000],
  ],
  ['half a place', () => isSpot(received({ lat: null, lng: 120.6 })), false],
  [
    'a bill whose sum is a text, and that has no items',
    async () => {
      const bill = new Bill(async () => received({ totalExpenses: '12.50', skuExpensesDetails: null }, { asItCame: true }))
      await bill.price()
      return bill.record
    },
    { skuExpensesDetails: [], totalPrice: 12.5, paymentPrice: 12.5, discountPrice: 0 },
  ],
  [
    'an enumeration whose keys are digits, and one without entries',
    () => [withTextKeys(received([{ key: '0', name: '今天' }])), withTextKeys(received({ enumDetails: null }).enumDetails)],
    [[{ key: '0', name: '今天' }], []],
  ],
  [
    'services whose ids are numbers',
    () => {
      const me = { mainIdentityId: '7', name: '李敏' } as UserIdentity
      const used = received({ 7: [{ id: 11 }] })
      return ['1', '11'].map((id) => candidatesOf([me], undefined, used, id)[0]!.isUsed)
    },
    [false, true],
  ],
  [
    'a cell that holds an entry of an enumeration',
    () => [{ key: 1, name: '已付' }, { key: 1 }].map((state) => cellText(received({ state }), { key: 'state' })),
    ['已付', '-'],
  ],
  ['a task whose time has no seconds is moved', () => suggestStart('2026-12-30', '2026-12-29 09:05'), '2026-12-30 09:05'],
  ['no day has a price', () => trendOf(received(null as never)).days, []],
  ['a plate whose forms are a record', () => formsOf({ extProps: { forms: { id: 'a' } } } as never), []],
  ['a plate without settings', () => formsOf({ extProps: null } as never), []],
  ['a portal with a plate that is gone', () => platesOf({ a: { conf: null }, b: null, c: { conf: { id: 'c' } } } as never), [{ id: 'c' }]],
])('%s', async (_, rule, expected) => {
  const result = await rule()
  if (expected && typeof expected === 'object' && !Array.isArray(expected)) expect(result).toMatchObject(expected)
  else expect(result).toEqual(expected)
})

test('a record that is gone counts as refused, with words', () => {
  const failure = { response: { code: 500, msg: '数据不存在', data: null } }
  expect(() => received(null, { asRecord: true })).toThrow(expect.objectContaining(failure))
})
