/*
 * Defines the forms for customers and for visits to them, with sample records that are computed
 * from the row number. A visit stores its customer as plain text, so the two forms are linked by
 * the customer's name and not by an id. Sample visits repeat the formulas of the sample customers
 * for contact and phone, so that both records agree. The links at the end need both forms to exist
 * already.
 */
import * as f from '../forms/fields'
import { drill, form, quote } from '../forms/form'
import { readFunctions, deleteFunctions } from '../forms/common-functions'
import { picture } from '../pictures'
import { companies, timestamp, names, pick, seededRandom, streets } from '../sample'

const levels = f.options('customer-level', ['A 类客户', 'B 类客户', 'C 类客户', '潜在客户'])
const trades = f.options('customer-trade', {
  制造业: ['机械加工', '汽车零部件', '电气设备', '纺织印染', '医疗器械'],
  流通业: ['物流仓储', '批发贸易', '零售连锁'],
  其他: ['农业', '能源化工', '信息服务'],
})
/**
 * Each entry is a path of group and trade, and both parts must occur in `trades` in the same
 * spelling.
 */
const sampleTrades = ['制造业/机械加工', '制造业/电气设备', '流通业/物流仓储', '制造业/纺织印染', '制造业/汽车零部件', '流通业/批发贸易']

/**
 * The keys have two characters because `sampleMapPlace` looks up the first two characters of a
 * company's name.
 */
export const cities: Record<string, [lat: number, lng: number]> = {
  苏州: [31.2989, 120.5853],
  宁波: [29.8683, 121.544],
  常州: [31.8107, 119.974],
  上海: [31.2304, 121.4737],
  嘉兴: [30.7461, 120.7555],
  昆山: [31.3852, 120.9807],
  无锡: [31.4912, 120.3119],
  南通: [31.9802, 120.8943],
  绍兴: [29.9971, 120.5802],
  台州: [28.6564, 121.4208],
  温州: [27.9943, 120.6994],
  合肥: [31.8206, 117.2272],
  镇江: [32.1878, 119.4258],
  扬州: [32.3942, 119.4129],
  杭州: [30.2741, 120.1551],
}
export const sampleMapPlace = (company: string, i: number): f.MapPlace => {
  const city = company.slice(0, 2)
  // A name that doesn't begin with a listed city gets the coordinates of 苏州, so a place always has
  // a position.
  const [lat, lng] = cities[city] ?? cities.苏州!
  // Spreads companies of the same city on the map: a random value of 0.5 moves the point by 0.025
  // degrees. The longitude uses another seed, as with equal offsets all points would lie on one
  // diagonal.
  return { address: `${city}市${pick(streets, i)}`, name: company, lat: lat + seededRandom(i) / 20, lng: lng + seededRandom(i + 9) / 20 }
}
/**
 * Always the prefix 13, one digit and eight more, 11 in total. Small random values need the
 * padding: 0.05 gives 5000000, which becomes 05000000.
 */
export const phoneOf = (i: number) => `13${pick([5, 6, 7, 8, 9], i)}${String(Math.floor(seededRandom(i) * 1e8)).padStart(8, '0')}`

/** Names of the sample customers of an enterprise; the two enterprises share two of them. */
export const customersOf = (unitId: string) => (unitId === 'u1001' ? companies.slice(0, 18) : companies.slice(16, 25))

export const customers = form(
  'customer',
  '客户档案',
  {
    name: f.text('客户名称', { required: true, length: '60' }),
    level: f.choice('客户等级', levels, { required: true, mode: '平铺模式' }),
    trade: f.cascade('所属行业', trades),
    contact: f.text('联系人', { width: 50 }),
    phone: f.phone('联系电话', { width: 50 }),
    email: f.email('电子邮箱'),
    address: f.place('公司地址'),
    owner: f.staff('客户经理', { defaultValue: f.callerName }),
    credit: f.number('信用额度', { number_units: '元', range: '大于0', only: '主管' }),
    remark: f.text('备注', { length: '500' }),
  },
  {
    biz: 'crm',
    icon: 'address-book',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增客户' },
      edit: { kind: 'Update', name: '编辑' },
      ...deleteFunctions,
    },
    columns: ['name', 'level', 'trade', 'contact', 'phone', 'owner', 'credit'],
    search: ['name', 'level', 'trade', 'contact', 'phone', 'owner'],
    // The contact uses `i * 3 + 1` and the phone `i + 40`, where `i` is the customer's position in
    // `customersOf`. The samples of `visits` calculate both in the same way, so change them
    // together. The owner is a list even for one person.
    samples: ({ unit }) =>
      customersOf(unit.id).map((name, i) => ({
        name,
        level: pick(['A 类客户', 'B 类客户', 'B 类客户', 'C 类客户', '潜在客户'], i),
        trade: pick(sampleTrades, i),
        contact: pick(names, i * 3 + 1),
        phone: phoneOf(i + 40),
        email: `contact@example${i + 1}.com`,
        address: sampleMapPlace(name, i),
        owner: [unit.id === 'u1001' ? pick(['郑志远', '冯雅琴', '蒋文博', '韩立军'], i) : '华子轩'],
        credit: pick([500000, 300000, 200000, 80000], i),
      })),
  },
)

const ways = f.options('visit-way', ['上门拜访', '电话沟通', '视频会议', '客户来访'])
const states = f.options('visit-state', ['计划中', '进行中', '已完成', '已取消'])
/**
 * Pairs of a purpose and the result that fits it. The samples take both from one entry, so a new
 * purpose needs its own result.
 */
const purposes = [
  ['回访设备使用情况，收集改进意见', '设备运行稳定，客户希望下季度增配两台'],
  ['洽谈年度框架合同的价格与付款方式', '价格基本谈定，付款周期由法务确认'],
  ['处理上一批到货的数量差异', '双方核对送货单，差异 12 件下批补发'],
  ['介绍新一代数控刀具并安排试用', '客户同意试用两周，已登记样品'],
  ['跟进逾期货款', '客户承诺本月底前付清'],
  ['陪同技术人员现场测量安装尺寸', '图纸已更新，等待客户签字'],
  ['了解明年的采购计划', '预计用量比今年增加约两成'],
]

/**
 * A new visit starts as 计划中 by default, and the function `signIn` moves it to 进行中. The place and
 * time of signing in are read-only in the form, as that function supplies them.
 */
export const visits = form(
  'visit',
  '客户拜访',
  {
    code: f.autoNumber('拜访编号', 'BF'),
    customer: f.text('客户名称', { required: true, length: '60' }),
    contact: f.text('联系人', { width: 50 }),
    phone: f.phone('联系电话', { width: 50 }),
    way: f.choice('拜访方式', ways, { required: true, mode: '平铺模式', defaultValue: () => '上门拜访' }),
    time: f.dateTime('拜访时间', { required: true, defaultValue: () => timestamp(0) }),
    owner: f.staff('拜访人', { required: true, defaultValue: f.callerName }),
    purpose: f.text('拜访目的', { required: true, length: '300' }),
    state: f.choice('拜访状态', states, { mode: '状态流模式-保留状态', defaultValue: () => '计划中' }),
    result: f.text('拜访结果', { length: '500' }),
    budget: f.number('预计金额', { number_units: '元', only: '主管' }),
    score: f.number('客户满意度', { data_rule: '1', range: '自定义', range_general_scope: '0至5', range_star_data: true }),
    place: f.place('签到地点', { readOnly: true }),
    signedAt: f.dateTime('签到时间', { readOnly: true }),
    photos: f.pictures('现场照片'),
    files: f.attachments('附件'),
  },
  {
    biz: 'crm',
    icon: 'handshake',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增拜访' },
      edit: { kind: 'Update', name: '编辑' },
      signIn: {
        kind: 'Update',
        name: '签到',
        // A function, so that the time is taken when it is called. A plain object would keep the
        // time at which the module was loaded.
        sets: () => ({ state: '进行中', signedAt: timestamp(0) }),
        locationField: 'place',
      },
      copy: { kind: 'Copy', name: '复制' },
      ...deleteFunctions,
    },
    columns: ['customer', 'purpose', 'time', 'owner', 'way', 'state', 'contact', 'phone', 'budget', 'result', 'code'],
    search: ['customer', 'way', 'state', 'time', 'owner', 'purpose', 'code', 'budget'],
    recommends: () => [customers],
    extra: { imGroup: true, imMeet: true, dataShare: true },
    lockedSample: { name: '王强', row: 3 },
    // Gives a message only for a completed visit without a result, otherwise false. The sample
    // visits keep this rule too.
    forbids: (read) => read.text('state') === '已完成' && !read.text('result') && '已完成的拜访必须填写拜访结果',
    // The text names the customer, and it is only given for completed visits; for other states the
    // value is false.
    warnsDelete: (read) => read.text('state') === '已完成' && `「${read.text('customer')}」的拜访已完成，删除后不可恢复`,
    samples: ({ unit }) => {
      const isMainEnterprise = unit.id === 'u1001'
      const own = customersOf(unit.id)
      return Array.from({ length: isMainEnterprise ? 47 : 12 }, (_, i) => {
        // The last row lies 6 days ahead, and each row before it 0.9 days earlier, rounded. With
        // 47 rows the first is 35 days ago, with 12 rows 4 days ago.
        const days = Math.round(6 - ((isMainEnterprise ? 47 : 12) - 1 - i) * 0.9)
        // Keeps the position and not only the name, because contact and phone are calculated from
        // it.
        const at = Math.floor(seededRandom(i + 3) * own.length)
        // The state follows from the date: exactly one row falls on today, which is row 39 of 47
        // or row 4 of 12, counted from 0. Among past visits, rows 5, 16, 27 and 38 are cancelled;
        // the shorter list has only four past rows, so none is.
        const state = days > 0 ? '计划中' : days === 0 ? '进行中' : i % 11 === 5 ? '已取消' : '已完成'
        const [purpose, result] = pick(purposes, i * 3) as [string, string]
        // Only completed visits get a result and a score, and every third row number among them a
        // photo. The budget grows in steps of 500 from 8000: a random value of 0.5 gives 200 × 500
        // + 8000 = 108000.
        return {
          customer: own[at],
          contact: pick(names, at * 3 + 1),
          phone: phoneOf(at + 40),
          way: pick(['上门拜访', '电话沟通', '上门拜访', '视频会议', '客户来访'], i),
          time: timestamp(days, pick(['09:30', '14:00', '10:15', '15:30', '13:45'], i)),
          owner: [isMainEnterprise ? pick(['王强', '李敏', '郑志远', '冯雅琴', '王强'], i) : pick(['李敏', '华子轩'], i)],
          purpose,
          state,
          ...(state === '已完成' && { result, score: pick([4.5, 5, 4, 3.5], i) }),
          budget: Math.round(seededRandom(i) * 400) * 500 + 8000,
          ...(state === '已完成' &&
            i % 3 === 0 && { photos: [{ id: picture('photo', 'handshake', own[at]!.slice(0, 8)), name: '洽谈现场.jpg' }] }),
        }
      })
    },
  },
)

// In the map, the fields of the visit are on the left and those of the customer on the right.
// Renaming a field in either form has to be repeated here.
quote(visits, 'customer', customers, 'fuzzy', { customer: 'name', contact: 'contact', phone: 'phone' })
// The two calls are mirror images, from a visit to its customer and from a customer to the visits,
// both by the name.
drill(visits, 'customer', customers, 'name')
drill(customers, 'name', visits, 'customer')

export const forms = [visits, customers]
