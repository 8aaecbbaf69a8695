/*
 * Defines five demo forms and the app that shows them: one with many controls side by side, and
 * four around maps and places. In `everything`, plugin elements name their partner fields through
 * `un`, so they can refer to fields and row columns declared elsewhere in the form. Row amounts
 * feed the total, which the payment elements read. The quote and drill calls follow the form and
 * link it to customers, suppliers, stock and purchases by field key; a renamed key must be changed
 * there, in columns, in search and in the samples.
 */
import type { SampleApp } from '../apps'
import * as f from '../forms/fields'
import { drill, form, menuOf, quote } from '../forms/form'
import { readFunctions, deleteFunctions } from '../forms/common-functions'
import { routeOf } from '../map-service'
import { picture } from '../pictures'
import { day, timestamp } from '../sample'
import { customers, sampleMapPlace, visits } from './customers'
import { purchases, suppliers } from './purchases'
import { stock, units } from './stock'

const colours = f.options('colour', ['红色', '橙色', '黄色', '绿色', '蓝色', '紫色'])
const sizes = f.options('size', ['小号', '中号', '大号'])
/**
 * The first three differ only after the colon, so a shortened display makes them look alike. Their
 * order matters: `causes` offers the keys 1 to 3, so the last option has to stay the one left out.
 */
const causes = f.options('cause', [
  '操作人员未按照作业指导书的要求进行日常点检和保养：电气部分',
  '操作人员未按照作业指导书的要求进行日常点检和保养：液压部分',
  '操作人员未按照作业指导书的要求进行日常点检和保养：传动部分',
  '其他原因',
])
const steps = f.options('step', ['待受理', '处理中', '已完成'])
/**
 * Provinces hold cities with districts, but 上海市 holds its districts directly, so paths have three
 * or two levels. A sample value joins the path with slashes, as in 江苏省/苏州市/工业园区.
 */
const regions = f.options('region', {
  江苏省: { 苏州市: ['姑苏区', '吴中区', '工业园区'], 无锡市: ['滨湖区', '梁溪区'], 南京市: ['玄武区', '鼓楼区'] },
  浙江省: { 杭州市: ['西湖区', '滨江区'], 宁波市: ['鄞州区', '海曙区'] },
  上海市: ['浦东新区', '徐汇区', '闵行区'],
})

/**
 * Marks where a section starts and, with a title beginning 以上是, where it ends.
 */
const head = (title: string) => f.element('segment_line', title)
/**
 * Spread into a field's options or passed as them, so that two such fields can share a row.
 */
const half = { width: 50 }

/** Every element type that the form engine knows. */
export const everything = form(
  'everything',
  '全部控件',
  {
    scanner: f.element('pda_plugin', '扫码录入', {
      // `un` turns a field key into the id that the plugin needs, and rows.code reaches a column
      // of the rows. Both entries pair a scanned field with a number field: barcode with scans,
      // and a row's code with the count of the rows. The configuration is passed as a JSON string,
      // not as an object.
      names: (un) => ({
        des: '扫描商品条码，自动填写或累加数量',
        pdaConfig: JSON.stringify([
          { fieldName: un('barcode'), relationFieldName: un('scans'), isAutoNext: true, isSole: false, formula: '', isValid: true },
          {
            fieldName: un('rows.code'),
            relationFieldName: un('rows.count'),
            isAutoNext: false,
            isSole: true,
            formula: '存在于库存',
            isValid: true,
          },
        ]),
      }),
    }),
    tip: f.element('statictext', '说明', { content: '这张表单包含表单引擎支持的全部控件，可以随意填写和保存。' }),

    texts: head('文本'),
    name: f.text('单行文本', { required: true, length: '30', des: '最多 30 个字' }),
    digits: f.text('只能输入数字和字母', { range_all_char: '数字,字母', ...half }),
    capital: f.text('金额大写', { range_all_char: '数字', range_num_uppercase: '阿拉伯数字转大写金额', ...half }),
    mail: f.email('邮箱', half),
    officeMail: f.email('企业邮箱', { value_range: '@qilan.cn,@chenghu.com', ...half }),
    mobile: f.phone('手机号码', half),
    landline: f.phone('座机号码', { value_range: '座机号码', ...half }),
    holder: f.text('证件姓名', half),
    identity: f.idCard('身份证号', half),
    expires: f.date('证件有效期至', half),
    plate: f.text('车牌号', half),
    code: f.autoNumber('自动编号', 'KJ'),
    textsEnd: head('以上是文本'),

    numbers: head('数字'),
    barcode: f.text('商品条码', half),
    scans: f.number('扫码次数', { data_rule: '0', ...half }),
    net: f.number('不含税金额', { number_units: '元', ...half }),
    gross: f.number('含税金额', { number_units: '元', ...half }),
    tax: f.element('calculate_plugin', '税额换算', {
      // Each formula must undo the other: 1000 * 1.13 = 1130, and 1130 / 1.13 = 1000. The formulas
      // use the titles of the fields, the variables their keys. The samples multiply by the same
      // 1.13, so a new rate has to be changed there too.
      names: (un) => ({
        main_variable: un('gross'),
        minor_variable: un('net'),
        main_formula: f.formula('$主表.不含税金额$ * 1.13'),
        minor_formula: f.formula('$主表.含税金额$ / 1.13'),
      }),
    }),
    rate: f.number('折扣', { number_units: '%', data_rule: '1', range: '自定义', range_general_scope: '0至100', labelBeside: true }),
    stars: f.number('评分', { data_rule: '1', range: '自定义', range_general_scope: '0至5', range_star_data: true }),
    numbersEnd: head('以上是数字'),

    choices: head('选择'),
    colour: f.choice('下拉单选', colours, half),
    colours: f.choices('多选', colours, { select_number: '3', ...half }),
    size: f.choice('平铺单选', sizes, { mode: '平铺模式', defaultValue: () => '中号' }),
    step: f.choice('状态流', steps, { mode: '状态流模式-保留状态', defaultValue: () => '待受理' }),
    region: f.cascade('级联选择', regions),
    cause: f.choice('长选项单选', causes),
    causes: f.choice('长选项多选', causes, {
      mode: '平铺模式',
      select_number: '',
      // The fourth option is no longer offered, but the sample records have it.
      options_value: { enumId: causes.id, enumKeys: ['1', '2', '3'] },
    }),
    choicesEnd: head('以上是选择'),

    times: head('时间'),
    at: f.dateTime('日期时间', half),
    day: f.date('日期', half),
    time: f.time('时间', half),
    month: f.date('中文日期', { data_rule: 'yyyy年MM月dd日', ...half }),
    timesEnd: head('以上是时间'),

    people: head('组织'),
    person: f.staff('人员', half),
    team: f.staff('多个人员', { format: '多个', ...half }),
    department: f.department('部门', half),
    post: f.post('岗位', half),
    company: f.organization('组织'),
    peopleEnd: head('以上是组织'),

    media: head('文件与地图'),
    sample: f.element('static_picture', '固定图片', { file_id: picture('photo', 'image', '固定图片'), show_type: '缩略模式' }),
    photos: f.pictures('图片'),
    grid: f.pictures('九宫格图片', { show_type: '九宫格模式', hint: ['正面', '侧面', '背面'] }),
    pair: f.pictures('正反面图片', { show_type: '九宫格模式', hint: ['正面', '反面'] }),
    wide: f.pictures('平铺图片', { show_type: '平铺模式', adaptive_mode: '高度固定' }),
    files: f.attachments('附件'),
    film: f.video('视频'),
    place: f.place('地图位置'),
    mediaEnd: head('以上是文件与地图'),

    quoted: head('引用'),
    customer: f.text('客户（自动引用）', half),
    contact: f.text('客户联系人', half),
    supplier: f.text('供应商（手动引用）', { hint: '请选择', ...half }),
    supplierPhone: f.phone('供应商电话', half),
    papers: f.attachments('供应商资质（手动引用）'),
    goods: f.text('商品（图文引用）', { hint: '请选择' }),
    order: f.text('采购单（连同明细引用）', { hint: '请选择' }),
    goodsPhotos: f.pictures('商品图片（手动引用）'),
    basket: f.text('多件商品（图文引用到明细）', { hint: '请选择' }),
    depot: f.place('提货地点（图文引用供应商）'),
    depotKeeper: f.text('提货供应商'),
    quotedEnd: head('以上是引用'),

    rows: f.rows(
      '明细表',
      {
        code: f.text('条码', { width_in_sub_form: '150' }),
        goods: f.text('商品', { required: true, unique: true }),
        unit: f.choice('单位', units, { width_in_sub_form: '90' }),
        price: f.number('单价', { number_units: '元', width_in_sub_form: '110' }),
        count: f.number('数量', { data_rule: '0', width_in_sub_form: '90', defaultValue: () => 1 }),
        amount: f.number('金额', { number_units: '元', from: ['price', 'count'], compute: (price, count) => price * count }),
        gross: f.number('含税单价', { number_units: '元', width_in_sub_form: '110' }),
        photo: f.pictures('图片'),
        spot: f.place('产地'),
        maker: f.text('厂家（图文引用）', { hint: '请选择' }),
      },
      { required: true, des: '至少填写一行' },
    ),
    rowTax: f.element('calculate_plugin', '含税单价换算', {
      // The same pair within a row: 18.5 becomes 20.905, which the samples hold as 20.91. In the
      // formulas, 明细表 is the title of the rows, where 主表 stands for the form itself.
      names: (un) => ({
        main_variable: un('rows.gross'),
        minor_variable: un('rows.price'),
        main_formula: f.formula('$明细表.单价$ * 1.13'),
        minor_formula: f.formula('$明细表.含税单价$ / 1.13'),
      }),
    }),
    total: f.number('明细合计', { number_units: '元', from: ['rows.amount'], compute: (...amounts) => amounts.reduce((a, b) => a + b, 0) }),

    idReader: f.element('ocr_plugin', '身份证识别', {
      // The keys of fills are the labels on the document, the values the ids of the fields they go
      // to; one scan fills name, number and expiry date.
      names: (un) => ({
        type: '身份证',
        bindingConfig: un('identity'),
        fills: { 姓名: un('holder'), 公民身份号码: un('identity'), 失效日期: un('expires') },
      }),
    }),
    licenceReader: f.element('ocr_plugin', '驾驶证识别', {
      // Bound to the same field as the reader above. A driving licence labels the number 证号, so
      // that key differs while the target fields are the same.
      names: (un) => ({
        type: '驾驶证',
        bindingConfig: un('identity'),
        fills: { 姓名: un('holder'), 证号: un('identity'), 失效日期: un('expires') },
      }),
    }),
    expiryReader: f.element('ocr_plugin', '证件有效期识别', {
      // Same document type as idReader, but bound to expires and filling that field alone.
      names: (un) => ({ type: '身份证', bindingConfig: un('expires'), fills: { 失效日期: un('expires') } }),
    }),
    plateReader: f.element('ocr_plugin', '车牌识别', {
      names: (un) => ({ type: '车牌', bindingConfig: un('plate'), fills: { 号牌号码: un('plate') } }),
    }),
    vehicleReader: f.element('ocr_plugin', '行驶证识别', {
      // A second reader for plate, which takes the same label 号牌号码 from another document.
      names: (un) => ({ type: '行驶证', bindingConfig: un('plate'), fills: { 号牌号码: un('plate') } }),
    }),
    label: f.element('barcode_plugin', '单据条码', { type: '条码,二维码' }),
    payCode: f.element('payment_plugin', '收款二维码', {
      // The total is computed from the rows, so the amount to pay follows them: the first sample
      // gives 370 + 114.4 = 484.4.
      names: (un) => ({
        type: '收款二维码',
        paymentConfig: JSON.stringify({ payeeField: un('person'), amountField: un('total') }),
      }),
    }),
    payHere: f.element('payment_plugin', '支付方式', {
      names: (un) => ({ type: '收款', paymentConfig: JSON.stringify({ payeeField: un('person'), amountField: un('total') }) }),
    }),
    cashier: f.element('payment_qf_plugin', '在线支付', {
      // Unlike the two elements above, this one names no payee field.
      names: (un) => ({ type: '收款', paymentConfig: JSON.stringify({ amountField: un('total') }) }),
    }),
    printer: f.element('print_plugin', '打印'),
  },
  {
    biz: 'showcase',
    icon: 'sliders',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增', notice: '这里的数据只用于演示，可以放心修改。' },
      edit: { kind: 'Update', name: '编辑' },
      copy: { kind: 'Copy', name: '复制' },
      ...deleteFunctions,
    },
    columns: [
      'name',
      'code',
      'colour',
      'colours',
      'step',
      'region',
      'at',
      'person',
      'total',
      'rows.goods',
      'rows.count',
      'mobile',
      'place',
    ],
    search: [
      'name',
      'code',
      'mobile',
      'net',
      'colour',
      'colours',
      'step',
      'region',
      'at',
      'day',
      'time',
      'person',
      'department',
      'post',
      'company',
    ],
    scanField: 'barcode',
    scanFunction: 'create',
    // Row amounts and the total are left out, since their fields compute them, and code is left to
    // its automatic numbering.
    samples: ({ unit }) => {
      // Staff, departments and posts depend on the unit: u1001 has its own values, and any other
      // unit gets the second set.
      const isMainEnterprise = unit.id === 'u1001'
      // The index sets the records apart: net is 1000, 1250 and 1500, gross 1130, 1412.5 and 1695,
      // dates go back a day at a time, and step takes each of its three options once.
      return ['演示单据一', '演示单据二', '演示单据三'].map((name, i) => ({
        name,
        digits: `SN2026${i}A`,
        capital: '壹仟贰佰元',
        mail: 'limin@example.com',
        officeMail: 'limin@qilan.cn',
        mobile: '13800000001',
        landline: '0512-62881234',
        holder: '李敏',
        identity: '320502198806125023',
        plate: '苏E·8K26P',
        barcode: '6921500300100',
        scans: 2,
        net: 1000 + i * 250,
        gross: (1000 + i * 250) * 1.13,
        rate: 95,
        stars: 4.5,
        colour: '蓝色',
        colours: ['红色', '绿色'],
        size: '大号',
        step: ['待受理', '处理中', '已完成'][i],
        region: '江苏省/苏州市/工业园区',
        causes: '其他原因',
        at: timestamp(-i, '10:30'),
        day: day(-i),
        time: '08:30:00',
        month: day(-i),
        person: [isMainEnterprise ? '王强' : '华子轩'],
        team: isMainEnterprise ? ['王强', '杨雪'] : ['李敏', '华子轩'],
        department: [isMainEnterprise ? '仓储部' : '贸易部'],
        post: [isMainEnterprise ? '仓库管理员' : '贸易经理'],
        company: [unit.name],
        photos: [
          { id: picture('photo', 'package', '到货外箱'), name: '到货外箱.jpg' },
          { id: picture('photo', 'truck', '送货车辆'), name: '送货车辆.jpg' },
        ],
        pair: [
          { id: picture('photo', 'package', '到货外箱'), name: '到货外箱.jpg' },
          { id: picture('photo', 'truck', '送货车辆'), name: '送货车辆.jpg' },
        ],
        wide: [{ id: picture('photo', 'package', '到货外箱'), name: '到货外箱.jpg' }],
        files: ['送货单', '质检报告', '装箱单'].map((name) => ({ id: picture('photo', 'file-text', name), name: `${name}.svg` })),
        place: sampleMapPlace('宁波东海精工机械有限公司', i),
        customer: '宁波东海精工机械有限公司',
        contact: '吴晓梅',
        depot: sampleMapPlace('苏州', i),
        rows: [
          { code: '6921500300100', goods: '深沟球轴承', unit: '只', price: 18.5, count: 20, gross: 20.91 },
          { code: '6921500300156', goods: '同步带', unit: '件', price: 28.6, count: 4 + i, gross: 32.32 },
        ],
      }))
    },
  },
)

// The quotes below use three modes, auto, page and cards, which the field titles call 自动引用, 手动引用
// and 图文引用.
quote(everything, 'customer', customers, 'auto', { customer: 'name', contact: 'contact' })
quote(everything, 'supplier', suppliers, 'page', { supplier: 'name', supplierPhone: 'phone' })
quote(everything, 'papers', suppliers, 'page', { papers: 'papers' })
quote(everything, 'goodsPhotos', stock, 'page', { goodsPhotos: 'photo' })
// tile lists the fields of a stock record that make up a card, and reloadTriggers names colour, a
// field of this form. Only the name is copied.
quote(
  everything,
  'goods',
  stock,
  'cards',
  { goods: 'name' },
  { tile: ['photo', 'name', 'size', 'count', 'store', ['tags']], reloadTriggers: ['colour'] },
)
quote(
  everything,
  'rows.goods',
  stock,
  'page',
  { 'rows.goods': 'name', 'rows.code': 'code', 'rows.unit': 'unit', 'rows.price': 'price', 'rows.photo': 'photo' },
  { selectable: 'several' },
)
// The opposite way to the quote above: there a chosen good brings its code, here a code brings the
// good. A code that the scanner element enters in rows.code can thus fill the row. Both map code
// and goods, so that the two stay a pair.
quote(everything, 'rows.code', stock, 'auto', {
  'rows.code': 'code',
  'rows.goods': 'name',
  'rows.unit': 'unit',
  'rows.price': 'price',
})
// A second source for supplier. It fills the same two fields, so supplier can hold the name of a
// customer as well.
quote(everything, 'supplier', customers, 'page', { supplier: 'name', supplierPhone: 'phone' })
// Brings a whole request with its rows. rows.code is not mapped, because the rows of a purchase
// have no code.
quote(
  everything,
  'order',
  purchases,
  'page',
  { order: 'code', 'rows.goods': 'lines.product', 'rows.unit': 'lines.unit', 'rows.price': 'lines.price', 'rows.count': 'lines.count' },
  { selectable: 'whole' },
)
// basket lies outside the rows, but its mapping reaches into them, so several goods can be chosen
// at once to fill them.
quote(
  everything,
  'basket',
  stock,
  'cards',
  { basket: 'name', 'rows.goods': 'name', 'rows.code': 'code', 'rows.unit': 'unit', 'rows.price': 'price', 'rows.photo': 'photo' },
  { selectable: 'several', tile: ['photo', 'name', 'size', 'count', 'store', ['tags']] },
)
quote(
  everything,
  'depot',
  suppliers,
  'cards',
  { depot: 'address', depotKeeper: 'name' },
  { tile: ['', 'name', 'address', 'score', 'phone', ['kind']] },
)
// Same cards as for depot, but the targets are columns, so the choice applies to a row.
quote(
  everything,
  'rows.maker',
  suppliers,
  'cards',
  { 'rows.maker': 'name', 'rows.spot': 'address' },
  { tile: ['', 'name', 'address', 'score', 'phone', ['kind']] },
)
// Leads to the customer's visits rather than to the customer record.
drill(everything, 'customer', visits, 'customer')
drill(everything, 'rows.goods', stock, 'name')

/** A map at the top of the form plans the route to the places in the rows. */
export const deliveries = form(
  'delivery',
  '配送路线',
  {
    start: f.place('出发地', {
      map_model: '缩略模式',
      map_plan: true,
      defaultv: '当前位置',
      names: (un) => ({ map_end: un('stops.place') }),
    }),
    driver: f.staff('司机', { required: true, defaultValue: f.callerName, width: 50 }),
    leaves: f.dateTime('出发时间', { required: true, width: 50 }),
    stops: f.rows('配送点', {
      customer: f.text('收货单位', { required: true }),
      place: f.place('收货地址', { required: true }),
      boxes: f.number('件数', { data_rule: '0', width: 50 }),
      receiver: f.text('收货人', { width: 50 }),
      identity: f.idCard('收货人身份证'),
    }),
    reader: f.element('ocr_plugin', '收货人证件', {
      // Both targets are columns of stops, so a scanned card fills the receiver of a stop, not a
      // field of the form itself.
      names: (un) => ({
        type: '身份证',
        bindingConfig: un('stops.identity'),
        fills: { 姓名: un('stops.receiver'), 公民身份号码: un('stops.identity') },
      }),
    }),
  },
  {
    biz: 'showcase',
    icon: 'path',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增路线' },
      edit: { kind: 'Update', name: '编辑' },
      ...deleteFunctions,
    },
    columns: ['driver', 'leaves', 'start', 'stops.customer', 'stops.boxes'],
    search: ['driver', 'leaves'],
    samples: ({ unit }) =>
      [0, 1, 2].map((i) => {
        const start = { address: '苏州市工业园区星湖街 328 号', name: unit.name, lat: 31.2989, lng: 120.7294 }
        const stops = ['昆山恒泰模具有限公司', '无锡金轮轴承有限公司'].map((customer, n) => ({
          customer,
          place: sampleMapPlace(customer, n),
          boxes: 6 + n + i,
        }))
        const [first] = stops
        // Both points are written longitude first, as 120.7294,31.2989, although start lists lat
        // first; swapping the two would move the points. Only the first stop is used, so the
        // sample route leaves the second one out.
        const way = routeOf(`${start.lng},${start.lat}`, `${first!.place.lng},${first!.place.lat}`)
        // The marker names come after the spread, so they win over equal keys in way. The result
        // is stored as text inside start, not as a field of its own.
        const guide = JSON.stringify({ ...way, startMarkerName: start.name, endMarkerName: first!.place.name, active: true })
        return { start: { ...start, guide }, driver: [unit.id === 'u1001' ? '魏国强' : '华子轩'], leaves: timestamp(i, '08:00'), stops }
      }),
  },
)

/** A map at the top of the form, with cards to select from below it; number fields with units that share a row. */
export const parcels = form(
  'parcel',
  '网点寄件',
  {
    place: f.place('寄件网点', { required: true, map_model: '缩略模式', defaultv: '当前位置' }),
    shop: f.text('网点名称', { readOnly: true }),
    weight: f.number('重量', { number_units: '千克', width: 33 }),
    size: f.number('体积', { number_units: '立方米', width: 33 }),
    price: f.number('运费', { number_units: '元', width: 33 }),
    score: f.number('服务评分', { data_rule: '1', range: '自定义', range_general_scope: '0至5', range_star_data: true }),
    bonus: f.number('服务奖励', { number_units: '元', from: ['score'], compute: (score) => score * 10 }),
  },
  {
    biz: 'showcase',
    icon: 'package',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增寄件' },
      edit: { kind: 'Update', name: '编辑' },
      ...deleteFunctions,
    },
    columns: ['shop', 'weight', 'price', 'score'],
    search: ['shop'],
    // bonus is left out, as it is computed: a score of 4.5 gives 45. Weight, size and price are 33
    // wide each, 99 together, so they fit in one row.
    samples: () => [
      { place: sampleMapPlace('苏州', 1), shop: '昆山恒泰模具有限公司', weight: 1234.56, size: 1234.56, price: 12345.67, score: 4.5 },
    ],
  },
)
// A chosen card fills the place and also shop, which is read-only and can't be typed.
quote(
  parcels,
  'place',
  suppliers,
  'cards',
  { place: 'address', shop: 'name' },
  { tile: ['', 'name', 'address', 'score', 'phone', ['kind']] },
)

/** A new record opens with the full-page map. */
export const patrols = form(
  'patrol',
  '巡检打卡',
  {
    place: f.place('打卡位置', {
      required: true,
      map_model: '首屏模式',
      defaultv: '当前位置',
      button_name: '在此打卡',
      value_range: [{ key: '320500', value: '苏州市' }],
    }),
    time: f.dateTime('打卡时间', { readOnly: true, defaultValue: () => timestamp() }),
    person: f.staff('打卡人', { readOnly: true, defaultValue: f.callerName }),
    note: f.text('现场情况'),
  },
  {
    biz: 'showcase',
    icon: 'map-pin',
    functions: { ...readFunctions, create: { kind: 'Create', name: '打卡' }, edit: { kind: 'Update', name: '编辑' }, ...deleteFunctions },
    columns: ['place', 'time', 'person', 'note'],
    search: ['time', 'person'],
    // Counts down from 4 days ago to yesterday, so the newest record comes last. name follows the
    // spread, so that it overrides the name of the sample place.
    samples: ({ unit }) =>
      [4, 3, 2, 1].map((days) => ({
        place: { ...sampleMapPlace('苏州', days), name: undefined },
        time: timestamp(-days, '08:05'),
        person: [unit.id === 'u1001' ? '王强' : '李敏'],
        note: '设备运行正常',
      })),
  },
)

/** The designer sets the meeting place; users only add their own location. */
export const meetings = form(
  'meeting',
  '集合签到',
  {
    where: f.place('集合地点', { defaultv: '指定位置', locked: '是', required: true, defaultValue: () => sampleMapPlace('苏州', 0) }),
    here: f.place('签到位置', { defaultv: '当前位置' }),
  },
  {
    biz: 'showcase',
    icon: 'flag',
    functions: { ...readFunctions, create: { kind: 'Create', name: '签到' }, edit: { kind: 'Update', name: '编辑' }, ...deleteFunctions },
    columns: ['where', 'here'],
    // where repeats the default value of its field, place 0, while here holds a different place,
    // as a user's own location would.
    samples: () => [{ where: sampleMapPlace('苏州', 0), here: sampleMapPlace('苏州', 1) }],
  },
)

export const forms = [everything, deliveries, parcels, patrols, meetings]

/**
 * The menus cover the same five forms as the list above, so a new demo form has to be added to
 * both. Only the menu of patrols is made with create: true.
 */
export const app: SampleApp = {
  id: 'showcase',
  name: '表单示例',
  icon: picture('logo', 'squares-four', '表单示例'),
  units: ['velomirask'],
  menus: [menuOf(everything), menuOf(deliveries), menuOf(parcels), menuOf(patrols, { create: true }), menuOf(meetings)],
  pdaPage: everything.list.pageId,
}
