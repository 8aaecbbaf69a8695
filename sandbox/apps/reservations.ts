/*
 * Defines the shop's goods, stores and reservations, and the rules for saving and paying a
 * reservation. On saving, beforeSave completes each row from the goods records and then computes
 * the amount with postage. forbids and warns check state and counts; onPaid moves the state on,
 * after which isPaid holds and changes are refused. beforeSave, isPaid, onPaid and complete reach
 * cells by the fixed `un` ids, while forbids and warns use the field keys, so a changed `un` has
 * to be changed in the former as well.
 */
import * as f from '../forms/fields'
import { form, quote } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { recordsOf } from '../forms/records'
import type { FormRecord, Row } from '../forms/fields'
import { shopApp } from '../people'
import { picture } from '../pictures'
import { names, pick, streets } from '../sample'

/** The menu id in the link that opens the search. */
export const reservationSearchMenuId = '62062e984037947a1a2078d0'

/**
 * maxCount is undefined for goods without a limit; spreading it then adds nothing, so the goods
 * record has no such value. The sample reservations index the first eight entries, so keep at
 * least eight.
 */
const sampleGoods: [name: string, price: number, maxCount: number | undefined, icon: string][] = [
  ['绒团宝公仔 经典款 30cm', 198, 5, 'paw-print'],
  ['绒团宝挂件 迷你款', 39.9, 10, 'key'],
  ['绒团宝抱枕 午睡两用', 128, 5, 'moon-stars'],
  ['棠溪四季明信片 12 张', 36, 20, 'images'],
  ['绒团宝帆布双肩包', 268, 3, 'backpack'],
  ['棠溪竹编茶席', 158, 4, 'tea-bag'],
  ['绒团宝陶瓷马克杯', 59, 8, 'coffee'],
  ['棠溪染布手账本', 68, 6, 'notebook'],
  ['绒团宝节日礼盒', 398, undefined, 'gift'],
  ['棠溪手作香囊', 45, 10, 'flower-lotus'],
]
const places: [name: string, address: string][] = [
  ['棠溪文创社 老街店', '棠溪镇南大街 18 号'],
  ['棠溪文创社 客运中心店', '棠溪镇迎宾路 206 号一楼'],
  ['棠溪文创社 博物馆店', '棠溪镇文化路 9 号博物馆东厅'],
]
/**
 * Shared by the goods form and the reservation rows, so the same good has the same option key in
 * both. complete finds a good by comparing these keys.
 */
const goodsNames = f.options(
  'reservation-goods',
  sampleGoods.map(([name]) => name),
)
const storeNames = f.options(
  'reservation-store',
  places.map(([name]) => name),
)
const ways = f.options('reservation-way', ['自提', '邮寄'])

const goods = form(
  'reservation-goods',
  '预约商品',
  {
    name: f.choice('商品', goodsNames, { un: 'pull_down' }),
    picture: f.pictures('图片', { un: 'picture_upload' }),
    price: f.number('单价', { un: 'number' }),
    maxCount: f.number('限购数量', { un: 'number6', data_rule: '0' }),
  },
  {
    biz: shopApp,
    icon: 'gift',
    functions: readFunctions,
    columns: ['name', 'price'],
    // Lists show the newest record first.
    samples: () =>
      sampleGoods.toReversed().map(([name, price, maxCount, icon]) => ({
        name,
        price,
        ...(maxCount && { maxCount }),
        picture: [{ id: picture('photo', icon, name.split(' ')[0]!), name: `${name}.svg` }],
      })),
  },
)

const stores = form(
  'reservation-store',
  '自提门店',
  { name: f.choice('门店', storeNames, { un: 'pull_down' }), address: f.text('地址', { un: 'inputbox5' }) },
  {
    biz: shopApp,
    icon: 'storefront',
    functions: readFunctions,
    columns: ['name', 'address'],
    samples: () => places.toReversed().map(([name, address]) => ({ name, address })),
  },
)

/** Customers reserve goods through a link, and find their reservations by name and phone number. */
export const reservations = form(
  'reservation',
  '内部预约',
  {
    code: f.autoNumber('预约单号', 'YY', { un: 'auto_number' }),
    person: f.text('预约人', { un: 'inputbox', required: true }),
    phone: f.phone('预约电话', { un: 'cell_phone_number', required: true }),
    way: f.choice('提货方式', ways, { un: 'pull_down1', required: true }),
    store: f.choice('门店', storeNames, { un: 'pull_down' }),
    storeAddress: f.text('门店地址', { un: 'inputbox17' }),
    receiver: f.text('收货人', { un: 'inputbox0', required: true }),
    receiverPhone: f.phone('收货电话', { un: 'cell_phone_number0', required: true }),
    region: f.text('收货地区', { un: 'inputbox18' }),
    address: f.text('详细地址', { un: 'inputbox1' }),
    recommender: f.text('推荐人', { un: 'inputbox16' }),
    goods: f.rows(
      '商品',
      {
        good: f.choice('商品', goodsNames, { un: 'pull_down', required: true }),
        name: f.text('商品名称', { un: 'inputbox', readOnly: true }),
        picture: f.pictures('图片', { un: 'picture_upload' }),
        count: f.number('数量', { un: 'number', required: true, data_rule: '0' }),
        price: f.number('单价', { un: 'number0', readOnly: true }),
        maxCount: f.number('限购数量', { un: 'number6', readOnly: true, data_rule: '0' }),
      },
      { un: 'subform', required: true },
    ),
    amount: f.number('金额', { un: 'number', readOnly: true }),
    state: f.text('状态', { un: 'inputbox7', readOnly: true, defaultValue: () => '待付款' }),
    parcel: f.text('快递单号', { un: 'inputbox11', readOnly: true }),
    payment: f.element('payment_plugin', '支付方式', {
      names: (un) => ({ type: '收款', paymentConfig: JSON.stringify({ payeeField: un('person'), amountField: un('amount') }) }),
    }),
  },
  {
    biz: shopApp,
    icon: 'gift',
    listIds: { pageId: '6268ffc84e6c06614af75648', menuId: '6268ffc84e6c06614af7564a' },
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '预约' },
      change: {
        kind: 'Update',
        name: '修改联系人',
        fields: ['receiver', 'receiverPhone', 'region', 'address', 'recommender', 'person', 'phone'],
      },
      read: { kind: 'BatchUpdate', name: '批量读取' },
    },
    columns: ['code', 'person', 'phone', 'state', 'amount'],
    search: ['person', 'phone'],
    // Changes the record in place. The same id means different fields by level: values.number is
    // the amount on the record but the count in a row, where number0 is the price.
    beforeSave: (tenant, record) => {
      const catalogue = recordsOf(tenant, goods)
      const lines = record.rows.subform!
      // Must run before the sum, as it sets number0 from the catalogue; the amount then follows
      // the price in the goods record.
      for (const line of lines) complete(line, catalogue)
      const sum = lines.reduce((total, { values }) => total + Number(values.number?.sv ?? 0) * Number(values.number0?.sv ?? 0), 0)
      // Postage of 10 applies to 邮寄 below 100: two pieces at 39.9 make 79.8 and are saved as
      // 89.80, while exactly 100 stays 100.00.
      const amount = sum + (record.values.pull_down1?.rv === '邮寄' && sum < 100 ? 10 : 0)
      record.values.number = { sv: amount.toFixed(2), rv: amount.toFixed(2) }
    },
    // Returns a text to refuse the change, or undefined to let it pass. The payment check comes
    // first, so a paid order gets that message whatever its counts. After that the first row above
    // its limit is named, such as 4 backpacks with a limit of 3.
    forbids: (read) => {
      if (read.text('state') !== '待付款') return '订单已付款，收货信息不能再修改'
      const over = read.rows('goods').find((line) => line.number('count') > line.number('maxCount'))
      return over && `「${over.text('name')}」最多可预约 ${over.number('maxCount')} 件`
    },
    // For a good with a limit of 5, 5 pieces pass forbids and only cause this warning, while 6 are
    // refused.
    warns: (read) => [read.rows('goods').some((line) => line.number('count') >= 5) && '单款预约 5 件以上，备货约需 3 天，是否继续？'],
    isPaid: ({ values }) => values.inputbox7?.rv !== '待付款',
    onPaid: ({ values }) => {
      values.inputbox7 = { sv: '已付款', rv: '已付款' }
    },
    samples: () =>
      Array.from({ length: 14 }, (_, i) => {
        // Records 2, 5, 8 and 11 belong to one person with one phone number, so a search finds
        // several reservations, in all three states: sent, paid, sent again and unpaid.
        const isTestUser = i % 3 === 2
        const [person, phone] = isTestUser ? ['赵新', '13800000003'] : [pick(names, i), `1390000${String(1000 + i)}`]
        const [store, storeAddress] = places[i % 3]!
        // Even records are mailed and odd ones collected. From 11 on they are unpaid, so only the
        // mailed ones up to 10 have a parcel number.
        const isSent = i % 2 === 0
        return {
          person,
          phone,
          receiver: person,
          receiverPhone: phone,
          ...(isSent
            ? { way: '邮寄', region: '江苏省/苏州市/姑苏区', address: `${pick(streets, i)} ${i + 3} 号` }
            : { way: '自提', store, storeAddress }),
          goods: [
            { good: sampleGoods[i % 8]![0], count: 1 + (i % 2) },
            ...(i % 4 === 1 ? [{ good: sampleGoods[(i + 3) % 8]![0], count: 1 }] : []),
          ],
          state: i > 10 ? '待付款' : isSent ? '已发货' : '已付款',
          ...(isSent && i <= 10 && { parcel: `SF14${2000 + i}88621` }),
        }
      }),
  },
)

/** Fills in name, picture, price and limit of a row from the shop's goods. */
function complete({ values }: Row, catalogue: FormRecord[]): void {
  const good = catalogue.find((it) => it.values.pull_down?.sv === values.pull_down?.sv)
  if (!good) return
  const { pull_down, picture_upload, number, number6 } = good.values
  // The name goes into a text field, so the readable value rv fills both parts. The other cells
  // are assigned without cloning, so the row and the goods record share them; replace such a cell
  // rather than change it in place.
  Object.assign(values, { inputbox: { sv: pull_down!.rv, rv: pull_down!.rv }, picture_upload, number0: number, number6 })
}

quote(reservations, 'store', stores, 'page', { store: 'name', storeAddress: 'address' })
// Copies name and price alone; complete fills in picture and limit on saving.
quote(reservations, 'goods.good', goods, 'page', { 'goods.good': 'name', 'goods.price': 'price' })

export const forms = [goods, stores, reservations]
