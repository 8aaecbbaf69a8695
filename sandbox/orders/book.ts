/*
 * Keeps the orders and offers of each world in one list, which begins with samples and grows
 * through `addOrder`. The samples are brought to their states by the same `pay`, `submit`,
 * `reject` and `settle` calls that a live order goes through, so their stages and events agree.
 * Nothing here sorts the list, so whoever adds to it must keep the newest first.
 */
import { ensureFound, perWorld, type World } from '../core'
import { catalogue } from '../market/catalogue'
import { createPdf } from '../mail/pdf'
import { people } from '../people'
import type { Person } from '../records'
import { picture } from '../pictures'
import { timestamp, pick } from '../sample'
import { Order, type NewOrder } from './order'
import { purchase } from './purchase'

/** All orders and offers, the newest first. */
export const orders = perWorld((world) => samples(world))

/**
 * Puts the order at the front of the shared list, where `ownOrder` can then find it for its buyer.
 */
export function addOrder(world: World, details: NewOrder): Order {
  const order = new Order(world, details)
  orders(world).unshift(order)
  return order
}

/** An order or an offer of this person. */
export const ownOrder = (world: World, buyer: Person, id: string | undefined): Order | undefined =>
  orders(world).find((order) => order.id === id && order.details.buyer.id === buyer.id)

/** The results that a provider submits at the end of a stage. */
export const results = (world: World, note: string, file: string) => ({
  提交说明: [
    { name: '成果说明', info: note },
    { name: '现场照片', info: [picture('photo', 'wrench', note), picture('photo', 'clipboard-text', '现场记录')], type: 'PIC' },
  ],
  成果文件: [{ name: '成果文件', info: [createPdf(world, file, ['Results of this stage', 'Checked and signed'])], type: 'FILE' }],
})

/**
 * Creates orders directly and not with `addOrder`, which would ask for the list that is still
 * being built here.
 */
function samples(world: World): Order[] {
  const buyer = people(world).persons.find(({ name }) => name === '李敏')!
  const { products } = catalogue(world)
  // `days` is relative to today, so negative values lie in the past. `counts` holds one quantity
  // for each variant to order.
  const createSample = (days: number, name: string, counts = [1], terms: Partial<NewOrder> = {}) => {
    const { detail } = ensureFound(
      products.find((product) => product.detail.name === name),
      name,
    )
    // Sold-out variants are skipped: counts of 2 and 1 mean two of the first variant in stock and
    // one of the second. There must be at least as many variants in stock as counts.
    const availableVariants = detail.skuDetailVoList.filter(({ quantity }) => quantity > 0)
    const choice = counts.map((quantity, i) => ({ skuId: availableVariants[i]!.id, quantity }))
    // The order of the spreads matters: `terms` may replace what `purchase` returns, such as the
    // stages, while the time is set last and always follows from `days`.
    return new Order(world, {
      ...purchase(world, buyer, choice),
      enterprise: '苏州澄湖精密机械有限公司',
      ...terms,
      at: timestamp(days, '09:12'),
    })
  }

  // Ends in its second stage: the first is settled and evaluated, the second was rejected once and
  // now waits for the buyer's decision on the revised results.
  const network = createSample(-46, '设备联网与数据采集', [24], {
    stages: [
      { name: '现场勘察', rate: 20 },
      { name: '接入方案', rate: 30 },
      { name: '安装调试', rate: 40 },
      { name: '上线验收', rate: 10 },
    ],
  })
  // Each call must fit the state left by the one before, or it is refused. After `settle` the
  // second stage is current, so the next `pay` is for that one.
  network.pay(timestamp(-45, '10:05'))
  network.submit(results(world, '24 台设备的接口已逐台确认', '现场勘察报告.pdf'), timestamp(-36, '16:20'))
  network.settle(timestamp(-35, '09:30'))
  network.stages[0]!.evaluation = {
    grade: 5,
    evaluateStr: '工程师到场准时，勘察很细致。',
    img: [picture('photo', 'clipboard-text', '勘察现场')],
  }
  network.pay(timestamp(-34, '11:00'))
  network.submit(results(world, '提交数据采集与网络布线方案', '接入方案-初稿.pdf'), timestamp(-20, '17:40'))
  const remarks = createPdf(world, '修改意见.txt', ['请补充停机计划'])
  // Rejecting takes the stage back to waiting for results, so they can be submitted again without
  // another payment.
  network.reject('方案没有列出停机时间，请补充施工计划。', [], [remarks], timestamp(-19, '10:15'))
  network.submit(results(world, '补充施工计划与停机安排', '接入方案-修订.pdf'), timestamp(-2, '15:30'))
  network.receipts = [
    {
      bizOrderStateName: '第一阶段',
      logisticsOrderNo: 'SF1390027716642',
      logisticsCompany: '顺风快递',
      remark: '增值税专用发票，请查收',
      receiptPic: [picture('photo', 'receipt', '电子发票')],
      receiptFile: [createPdf(world, '发票-第一阶段.pdf', ['Invoice 7200.00'])],
      createDate: timestamp(-33, '14:00'),
    },
  ]

  // Left unpaid, so it can still be cancelled.
  const care = createSample(-2, '机床年度保养', [3])
  const training = createSample(-12, '数控编程与操作培训', [2])
  training.pay(timestamp(-11, '09:40'))
  const withdrawn = createSample(-30, '企业画册设计与印刷')
  // Cancelling works only because this order was never paid.
  withdrawn.cancel(timestamp(-29, '08:50'))

  const motors = createSample(-1, '三相异步电动机', [2, 1])
  const callipers = createSample(-8, '数显游标卡尺', [5])
  callipers.pay(timestamp(-8, '10:02'))
  callipers.submit(results(world, '货物已签收', '送货单.pdf'), timestamp(-3, '13:20'))

  const advice = createSample(-15, '金属失效分析', [2])
  advice.pay(timestamp(-14, '15:10'))
  advice.submit(results(world, '两件样品的断口分析', '分析报告.pdf'), timestamp(-9, '18:00'))
  advice.settle(timestamp(-8, '09:00'))

  // Products with a price range are for consultation and have no CASH type, so this leaves them
  // out.
  const services = products.filter(({ trade, city, seller, detail }) => {
    return trade === 'service' && city === '320500' && seller.kind === 'enterprise' && detail.transactionType.key === 'CASH'
  })
  // Creates 28 orders at intervals of nine days, from 60 to 303 days ago. The cycle of paying,
  // submitting and settling runs twice, so the chosen services need at least two stages; with one,
  // the second payment would be refused.
  const past = Array.from({ length: 28 }, (_, i) => {
    const order = createSample(-60 - i * 9, pick(services, i).detail.name)
    order.pay(timestamp(-59 - i * 9, '10:00'))
    order.submit(results(world, '服务已启动', '服务确认单.pdf'), timestamp(-58 - i * 9, '16:00'))
    order.settle(timestamp(-57 - i * 9, '09:00'))
    order.pay(timestamp(-57 - i * 9, '09:05'))
    order.submit(results(world, '服务完成', '服务报告.pdf'), timestamp(-50 - i * 9, '16:00'))
    order.settle(timestamp(-49 - i * 9, '09:00'))
    // Grades alternate between 4 and 5, and every third order, starting with the first, has no
    // text, to show both forms.
    for (const stage of order.stages) stage.evaluation = { grade: 4 + (i % 2), evaluateStr: i % 3 ? '服务及时，沟通顺畅。' : '', img: [] }
    return order
  })
  // Listed by hand from the newest to the oldest: 1, 2, 8, 12, 15, 30 and 46 days ago, then the
  // past ones from 60 days on.
  return [motors, care, callipers, training, advice, withdrawn, network, ...past]
}
