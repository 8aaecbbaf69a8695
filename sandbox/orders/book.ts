import type { CooperationGoods } from '../../src/http/groups/market'
import type { OrderType } from '../../src/http/groups/order'
import { perWorld, type World } from '../frame'
import { paper } from '../mail/papers'
import { people, type Person } from '../people'
import { picture } from '../pictures'
import { companies, moment, pick, streets } from '../sample'
import { Order, type NewOrder, type Provider } from './order'

/** All orders and offers, the newest first. */
export const orders = perWorld((world) => samples(world))

export function openOrder(world: World, about: NewOrder): Order {
  const order = new Order(world, about)
  orders(world).unshift(order)
  return order
}

/** An order or an offer of this person. */
export const ownOrder = (world: World, buyer: Person, id: string | undefined): Order | undefined =>
  orders(world).find((order) => order.id === id && order.about.buyer.id === buyer.id)

/** What the provider hands over at the end of a stage. */
export const results = (world: World, note: string, file: string) => ({
  提交说明: [
    { name: '成果说明', info: note },
    { name: '现场照片', info: [picture('photo', 'wrench', note), picture('photo', 'clipboard-text', '现场记录')], type: 'PIC' },
  ],
  成果文件: [{ name: '成果文件', info: [paper(world, file, ['Results of this stage', 'Checked and signed'])], type: 'FILE' }],
})

const providerAt = (i: number): Provider => ({
  name: pick(companies, i),
  enterpriseId: `u${2001 + (i % companies.length)}`,
  location: pick(streets, i),
})

const goods = (
  icon: string,
  name: string,
  subcategory: string,
  price: number,
  num: number,
  unit: string,
  variant: string[],
): CooperationGoods => ({
  pic: picture('photo', icon, name),
  subcategory,
  name,
  skuSpecifications: variant.map((text, i) => {
    const [title = '', value = ''] = text.split('=')
    return { id: `${name}-${i}`, name: title, value }
  }),
  price,
  num,
  unit: { name: unit },
  sellingPrice: price,
  amount: Math.round(price * num * 100) / 100,
})

const whole = [{ name: '货到验收', rate: 100 }]
const halves = [
  { name: '服务启动', rate: 40 },
  { name: '成果验收', rate: 60 },
]

function samples(world: World): Order[] {
  const buyer = people(world).persons.find(({ name }) => name === '李敏')!
  const place = (type: OrderType, days: number, provider: Provider, items: CooperationGoods[], stages = whole, name = items[0]!.name) =>
    new Order(world, { buyer, type, name, provider, goods: items, stages, cityCode: '320500', at: moment(days, '09:12') })

  const energy = place(
    'SERVICE',
    -46,
    providerAt(10),
    [goods('chart-line-up', '工厂节能诊断与改造', '节能环保', 86000, 1, '项', ['范围=机加工车间', '周期=3 个月'])],
    [
      { name: '现场勘察', rate: 20 },
      { name: '改造方案', rate: 30 },
      { name: '安装调试', rate: 40 },
      { name: '节能验收', rate: 10 },
    ],
  )
  energy.pay(moment(-45, '10:05'))
  energy.submit(results(world, '车间用能数据采集完成', '现场勘察报告.pdf'), moment(-36, '16:20'))
  energy.settle(moment(-35, '09:30'))
  energy.stages[0]!.evaluation = {
    grade: 5,
    evaluateStr: '工程师到场准时，勘察很细致。',
    img: [picture('photo', 'clipboard-text', '勘察现场')],
  }
  energy.pay(moment(-34, '11:00'))
  energy.submit(results(world, '提交空压机与照明改造方案', '改造方案-初稿.pdf'), moment(-20, '17:40'))
  energy.reject('方案没有列出停机时间，请补充施工计划。', [], [paper(world, '修改意见.txt', ['请补充停机计划'])], moment(-19, '10:15'))
  energy.submit(results(world, '补充施工计划与停机安排', '改造方案-修订.pdf'), moment(-2, '15:30'))
  energy.receipts = [
    {
      bizOrderStateName: '第一阶段',
      logisticsOrderNo: 'SF1390027716642',
      logisticsCompany: '顺风快递',
      remark: '增值税专用发票，请查收',
      receiptPic: [picture('photo', 'receipt', '电子发票')],
      receiptFile: [paper(world, '发票-第一阶段.pdf', ['Invoice 17200.00'])],
      createDate: moment(-33, '14:00'),
    },
  ]

  const cleaning = place(
    'SERVICE',
    -1,
    providerAt(6),
    [goods('sparkle', '数控机床年度保养', '设备维保', 1280, 3, '台', ['机型=立式加工中心', '等级=标准保养'])],
    halves,
  )

  const training = place(
    'SERVICE',
    -12,
    providerAt(8),
    [goods('graduation-cap', '精益生产内训', '管理咨询', 9800, 2, '天', ['人数=30 人以内'])],
    halves,
  )
  training.pay(moment(-11, '09:40'))

  const withdrawn = place(
    'SERVICE',
    -30,
    providerAt(16),
    [goods('package', '包装方案设计', '工业设计', 3600, 1, '项', ['交付=打样 3 件'])],
    halves,
  )
  withdrawn.cancel(moment(-29, '08:50'))

  const bearings = place('GOODS', 0, providerAt(5), [
    goods('gear-six', '深沟球轴承 6205', '机械零部件', 18.5, 40, '个', ['内径=25mm', '密封=双面']),
    goods('gear-six', '深沟球轴承 6205', '机械零部件', 16.8, 20, '个', ['内径=25mm', '密封=开式']),
  ])
  const gloves = place('GOODS', -8, providerAt(15), [goods('hand-palm', '防割手套', '劳保用品', 12.9, 100, '双', ['尺码=L', '等级=5 级'])])
  gloves.pay(moment(-8, '10:02'))
  gloves.submit(results(world, '货物已签收', '送货单.pdf'), moment(-3, '13:20'))

  const expert = place(
    'EXPERT',
    -15,
    { name: '顾明哲', location: '江苏省苏州市' },
    [goods('user-circle-gear', '产线布局专家咨询', '专家服务', 2400, 2, '次', ['方式=到厂'])],
    halves,
  )
  expert.pay(moment(-14, '15:10'))
  expert.submit(results(world, '第一次到厂咨询记录', '咨询纪要.pdf'), moment(-9, '18:00'))
  expert.settle(moment(-8, '09:00'))

  const items = ['消防设施年检', '厂区保洁', '叉车租赁', '环境检测', '税务咨询', '商标注册', '网站建设', '班车服务']
  const icons = ['fire-extinguisher', 'broom', 'truck', 'leaf', 'calculator', 'trademark', 'globe', 'bus']
  const past = Array.from({ length: 28 }, (_, i) => {
    const order = place(
      'SERVICE',
      -60 - i * 9,
      providerAt(i),
      [goods(pick(icons, i), pick(items, i), '企业服务', 600 + ((i * 370) % 5200), 1, '次', [`期数=第 ${28 - i} 期`])],
      [{ name: '服务完成', rate: 100 }],
    )
    order.pay(moment(-59 - i * 9, '10:00'))
    order.submit(results(world, '服务完成', '服务确认单.pdf'), moment(-55 - i * 9, '16:00'))
    order.settle(moment(-54 - i * 9, '09:00'))
    order.stage.evaluation = { grade: 4 + (i % 2), evaluateStr: i % 3 ? '服务及时，沟通顺畅。' : '', img: [] }
    return order
  })
  return [bearings, cleaning, gloves, training, expert, withdrawn, energy, ...past]
}
