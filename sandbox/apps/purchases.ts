/*
 * Defines the supplier and purchase request forms, their sample records and the links between
 * them. Price times count gives a row's amount, and the amounts give the total, which the success
 * text and the warning read. The quote and drill calls at the end run after both forms exist,
 * because purchases also quotes from itself and suppliers links back to purchases. Sample requests
 * pick a supplier by index and repeat the formulas of the supplier samples, so contact and phone
 * agree.
 */
import type { SampleApp } from '../apps'
import { startMenu } from '../flows/flow'
import * as f from '../forms/fields'
import { drill, form, menuOf, quote } from '../forms/form'
import { readFunctions, deleteFunctions } from '../forms/common-functions'
import { picture } from '../pictures'
import { companies, day, names, pick, seededRandom } from '../sample'
import { phoneOf, sampleMapPlace } from './customers'
import { seal } from './seals'
import { productsOf, stock, units } from './stock'

const kinds = f.options('supplier-kind', ['标准件', '电气元件', '原材料', '刀具量具', '劳保包装', '物流服务'])
/**
 * The two slices don't overlap: u1001 gets 15 companies, any other unit the next 6. Both sample
 * functions must use this list, as the index into it ties a request to its supplier's contact.
 */
const suppliersOf = (unitId: string) => (unitId === 'u1001' ? companies.slice(4, 19) : companies.slice(19, 25))

export const suppliers = form(
  'supplier',
  '供应商',
  {
    name: f.text('供应商名称', { required: true, length: '60' }),
    kind: f.choices('供货类别', kinds, { required: true }),
    contact: f.text('联系人', { width: 50 }),
    phone: f.phone('联系电话', { width: 50 }),
    address: f.place('地址'),
    score: f.number('综合评分', { data_rule: '1', range: '自定义', range_general_scope: '0至5', range_star_data: true }),
    since: f.date('合作开始'),
    papers: f.attachments('资质文件'),
  },
  {
    biz: 'purchase',
    icon: 'storefront',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增供应商' },
      edit: { kind: 'Update', name: '编辑' },
      remove: deleteFunctions.remove,
    },
    columns: ['name', 'kind', 'contact', 'phone', 'score', 'since'],
    search: ['name', 'kind', 'contact', 'phone', 'since'],
    // The supplier at index 3 takes name 11, phone 73 and the fourth kind. The purchase samples
    // rebuild contact and phone from the same index, so change the offsets 5 and 70 in both
    // places.
    samples: ({ unit }) =>
      suppliersOf(unit.id).map((name, i) => ({
        name,
        kind: [['标准件'], ['电气元件', '标准件'], ['原材料'], ['刀具量具'], ['劳保包装'], ['物流服务']][i % 6],
        contact: pick(names, i * 2 + 5),
        phone: phoneOf(i + 70),
        address: sampleMapPlace(name, i + 3),
        score: pick([4.5, 5, 4, 3.5, 4.5], i),
        since: day(-300 - i * 97),
        papers: ['营业执照', '开户许可证'].map((paper) => ({
          id: picture('photo', 'certificate', `${name} ${paper}`),
          name: `${paper}.jpg`,
        })),
      })),
  },
)

const urgencies = f.options('purchase-urgency', ['普通', '紧急', '特急'])
const states = f.options('purchase-state', ['待审批', '已批准', '已下单', '已入库'])
const reasons = ['产线备件补充', '三号加工中心大修', '新项目首批物料', '月度低值易耗品', '安全库存补货', '客户订单专用料']
const formatMoney = (value: number) => value.toLocaleString('zh-CN', { minimumFractionDigits: 2 })

/**
 * Shared by create and source as their next step. It pairs the supplier text of a request with the
 * name of a supplier record. It must come after suppliers, whose value is read while the module
 * loads.
 */
const toSupplier = { name: '查看供应商', at: 'supplier', to: suppliers, match: 'name', run: 'show' }

export const purchases = form(
  'purchase',
  '采购申请',
  {
    code: f.autoNumber('申请单号', 'CG'),
    reason: f.text('申请事由', { required: true, length: '100' }),
    applicant: f.staff('申请人', { readOnly: true, defaultValue: f.callerName, width: 50 }),
    department: f.department('申请部门', { readOnly: true, defaultValue: f.callerDepartment, width: 50 }),
    urgency: f.choice('紧急程度', urgencies, { mode: '平铺模式', defaultValue: () => '普通' }),
    needed: f.date('需求日期', { required: true, range: '大于等于', defaultValue: () => day(7) }),
    supplier: f.text('供应商', { hint: '请选择供应商' }),
    contact: f.text('供应商联系人', { width: 50 }),
    phone: f.phone('供应商电话', { width: 50 }),
    template: f.text('参考申请单', { hint: '从以前的申请单带入明细' }),
    lines: f.rows(
      '采购明细',
      {
        product: f.text('商品名称', { required: true, unique: true, hint: '请选择商品' }),
        size: f.text('规格型号', { unique: true }),
        unit: f.choice('单位', units, { width_in_sub_form: '90' }),
        price: f.number('单价', { required: true, number_units: '元', range: '大于0', width: 50, width_in_sub_form: '120' }),
        count: f.number('数量', {
          required: true,
          range: '大于0',
          data_rule: '0',
          width: 50,
          width_in_sub_form: '100',
          defaultValue: () => 1,
        }),
        amount: f.number('金额', { number_units: '元', from: ['price', 'count'], compute: (price, count) => price * count }),
        remark: f.text('备注'),
      },
      { required: true },
    ),
    total: f.number('合计金额', {
      number_units: '元',
      from: ['lines.amount'],
      // The start value 0 makes a request without rows total 0; without it, reduce would throw on
      // an empty list. Rows of 370 and 114.4 give 484.4.
      compute: (...amounts) => amounts.reduce((a, b) => a + b, 0),
    }),
    state: f.choice('单据状态', states, { readOnly: true, mode: '状态流模式-保留状态', defaultValue: () => '待审批' }),
    remark: f.text('备注', { length: '500' }),
    files: f.attachments('附件'),
  },
  {
    biz: 'purchase',
    icon: 'clipboard-text',
    functions: {
      ...readFunctions,
      create: {
        kind: 'Create',
        name: '新增申请',
        page: { title: '采购申请', pageButtonList: [{ pageButtonName: '滑动提交', buttonShowType: 1 }] },
        successText: (read) => `采购申请已提交，合计 ${formatMoney(read.number('total'))} 元`,
        next: toSupplier,
      },
      edit: {
        kind: 'Update',
        name: '编辑',
        page: { pageSaveType: 'REFRESH', pageButtonList: [{ pageButtonName: '保存', buttonShowType: 2 }] },
      },
      source: {
        kind: 'Update',
        name: '选供应商',
        fields: ['supplier', 'contact', 'phone'],
        page: { title: '选择供应商' },
        next: toSupplier,
      },
      approve: { kind: 'Update', name: '批准', only: '管理员', sets: () => ({ state: '已批准' }) },
      print: { kind: 'Show', name: '单据', isDocument: true },
      copy: { kind: 'Copy', name: '复制' },
      ...deleteFunctions,
    },
    columns: [
      'reason',
      'code',
      'total',
      'state',
      'lines.product',
      'lines.count',
      'lines.amount',
      'applicant',
      'needed',
      'supplier',
      'urgency',
    ],
    search: ['reason', 'code', 'state', 'urgency', 'needed', 'total', 'supplier', 'applicant', 'department'],
    scanField: 'code',
    recommends: () => [suppliers, stock, { biz: 'office', menu: startMenu(seal) }],
    // Strictly above 10,000, as in isBig of purchase-flow.ts, so the text about 总经理 and the branch
    // to that post agree. At or below the limit the list holds false instead of a text.
    warns: (read) => [read.number('total') > 10000 && `采购金额 ${formatMoney(read.number('total'))} 元超过 10,000 元，将由总经理审批`],
    // Yields false while the state is 待审批, and a text naming code and state for any other one.
    warnsDelete: (read) => read.text('state') !== '待审批' && `申请单 ${read.text('code')}${read.text('state')}，删除后不可恢复`,
    samples: ({ unit }) => {
      const goods = productsOf(unit.id)
      const from = suppliersOf(unit.id)
      // States follow blocks of six: in u1001, requests 0 to 11 are 已入库, 12 to 17 已下单, 18 to 23
      // 已批准 and the last two 待审批. The 7 requests of another unit are all 已入库. Dates rise with the
      // index, so the latest requests are the least advanced.
      return Array.from({ length: unit.id === 'u1001' ? 26 : 7 }, (_, i) => {
        // Kept as an index, since supplier, contact and phone below must come from the same
        // position.
        const at = Math.floor(seededRandom(i) * from.length)
        return {
          reason: pick(reasons, i),
          applicant: [unit.id === 'u1001' ? pick(['王强', '杨雪', '李敏', '朱明辉'], i) : '李敏'],
          department: [unit.id === 'u1001' ? pick(['仓储部', '采购部', '运营中心', '仓储部'], i) : '财务部'],
          urgency: pick(['普通', '普通', '紧急', '普通', '特急'], i),
          needed: day(i - 18),
          supplier: from[at],
          contact: pick(names, at * 2 + 5),
          phone: phoneOf(at + 70),
          lines: Array.from({ length: 1 + (i % 4) }, (_line, n) => {
            const { name, size, unit: goodsUnit, price } = pick(goods, i * 3 + n * 5)
            // Goods above 500 get 1 to 4 pieces, cheaper ones 10 to 100. No amount is set here,
            // nor a total on the record, as both fields declare how they are computed.
            return { product: name, size, unit: goodsUnit, price, count: price > 500 ? 1 + n : 10 + Math.round(seededRandom(i + n) * 90) }
          }),
          state: pick(['已入库', '已入库', '已下单', '已批准', '待审批'], Math.floor(i / 6)),
        }
      })
    },
  },
)

// In the mapping, keys are fields of the quoting form and values are fields of the source.
quote(purchases, 'supplier', suppliers, 'page', { supplier: 'name', contact: 'contact', phone: 'phone' })
quote(
  purchases,
  'lines.product',
  stock,
  'page',
  { 'lines.product': 'name', 'lines.size': 'size', 'lines.unit': 'unit', 'lines.price': 'price' },
  { selectable: 'several' },
)
drill(purchases, 'supplier', suppliers, 'name')
drill(purchases, 'lines.product', stock, 'name')
drill(suppliers, 'name', purchases, 'supplier')

/**
 * Size, unit and price are shared by the two quotes below. `as const` keeps the literal field
 * names, which would otherwise widen to string.
 */
const line = { 'lines.size': 'lines.size', 'lines.unit': 'lines.unit', 'lines.price': 'lines.price' } as const
quote(
  purchases,
  'template',
  purchases,
  'page',
  { template: 'code', 'lines.product': 'lines.product', 'lines.count': 'lines.count', ...line },
  { selectable: 'whole' },
)
// A second source for lines.product beside stock. Unlike the template quote above, it maps no
// count, so lines.count isn't taken from the earlier request.
quote(purchases, 'lines.product', purchases, 'page', { 'lines.product': 'lines.product', ...line }, { selectable: 'several' })

export const forms = [purchases, suppliers]

export const app: SampleApp = {
  id: 'purchase',
  name: '采购管理',
  icon: picture('logo', 'shopping-cart', '采购管理'),
  menus: [menuOf(purchases), menuOf(suppliers)],
  pdaPage: purchases.list.pageId,
}
