/*
 * Builds the sample orders, maintenance requests, contracts and stock ledgers of the waste oil
 * model, and changes orders and ledgers afterwards. Most fields derive from an index, so they vary
 * in fixed cycles. An order goes from UN_PAID through markPaid to PAID and through invoice to
 * FINISHED; both functions change the object in place. bookOut enters a collection in the ledger
 * that has the order's waste code. Such changes last only as long as perWorld hands out the same
 * lists for a world.
 */
import type { DeviceMaintenance, LedgerEntry, WasteOilContract, WasteOilLedger, WasteOilOrder } from '../../src/http/groups/wasteOil'
import { findFile } from '../files'
import { perWorld, refuse, type World } from '../core'
import { createPdf } from '../mail/pdf'
import { createPayment } from '../payments'
import { avatar, picture } from '../pictures'
import { day, timestamp, pick, seededRandom } from '../sample'
import { drums, hazardousWastes, type Drum } from './devices'
import { producer, recycler } from './roles'

export type OilOrder = WasteOilOrder & { producer: string; region: string }
/**
 * The same state reads differently on each side: PAID is done for the recycler, who pays, but
 * leaves the producer an invoice to issue. Stored orders carry the recycler's names, the default
 * side of `statusOf`.
 */
const states = {
  recycler: { UN_PAID: '待支付', PAID: '已支付', FINISHED: '已完成' },
  producer: { UN_PAID: '待收款', PAID: '待开票', FINISHED: '已完成' },
} as const
export const statusOf = (key: keyof typeof states.recycler, side: keyof typeof states = 'recycler') => ({ key, name: states[side][key] })

export const collector: NonNullable<Drum['owner']> = {
  id: recycler,
  name: '苏州澄湖精密机械有限公司',
  logo: picture('logo', 'gear-six', '澄湖精密'),
}

/** Yuan per tonne times kilograms, rounded down to the fen. */
export const priceOf = (unitPrice: number, weight: number): number =>
  Math.floor((Math.round(unitPrice * 100) * Math.round(weight * 10_000)) / 10_000_000) / 100

export const orders = perWorld((world): OilOrder[] =>
  Array.from({ length: 58 }, (_, i): OilOrder => {
    // The index runs up to 171, so this counts on `pick` to wrap around. The first 48 drums must
    // all have an owner, which is read below without a check.
    const drum = pick(drums(world).slice(0, 48), i * 3)
    // The extra step after every four orders shifts the cycle: order 4 takes index 5, PAID, not
    // UN_PAID again. Otherwise the state would stay tied to fields that repeat with `i % 4`, such
    // as the signature.
    const key = pick(['UN_PAID', 'PAID', 'FINISHED', 'FINISHED'] as const, i + Math.floor(i / 4))
    const weight = Math.round((20 + seededRandom(i) * 400) * 100) / 100
    // Every fifth order has a recorded weight 4% above the measured one, such as 104 for 100 kg.
    // The price then follows the recorded weight; null makes it fall back to `weight`.
    const recordWeight = i % 5 === 2 ? Math.round(weight * 1.04 * 100) / 100 : null
    // At least 30 kg more than was collected, so that the weight at closing, `open - weight`,
    // stays positive.
    const open = Math.round((weight + 30 + seededRandom(i * 2) * 100) * 100) / 100
    /** The last ones are of an earlier year. */
    const days = 1 + i * 3 + (i < 46 ? 0 : 250)
    const order: OilOrder = {
      id: `FY${day(-days).replaceAll('-', '')}${String(i + 1).padStart(4, '0')}`,
      status: statusOf(key),
      producer: drum.owner!.id,
      region: drum.region,
      produceEnterpriseName: drum.owner!.name,
      produceEnterpriseLogo: drum.owner!.logo,
      recoveryEnterpriseName: collector.name,
      recoveryEnterpriseLogo: collector.logo,
      weight,
      recordWeight,
      gmtCreate: `${day(-days)} ${String(8 + (i % 10)).padStart(2, '0')}:15:00`,
      totalPrice: priceOf(3200 + (i % 7) * 80, recordWeight ?? weight),
      deviceCode: drum.code,
      deviceOperatorName: '苏州智桶科技有限公司',
      oilAddress: drum.place,
      openCoverWeight: open,
      closeCoverWeight: Math.round((open - weight) * 100) / 100,
      ...wasteOf(),
      signature: i % 4 ? picture('photo', 'signature', '签名') : '',
      mark: pick(['', '桶底有少量水', '下次请提前联系'], i),
      goodsName: '废油回收服务',
      canOnlinePay: i % 2 === 0,
      tradeOrderId: `oil-${i + 1}`,
      payDate: key === 'UN_PAID' ? '' : `${day(1 - days)} 10:00:00`,
    }
    // Finished orders get their invoice fields from the same function that issues invoices later.
    // Every third one also has a PDF; the others have only the picture.
    if (key === 'FINISHED') {
      const name = `发票-${order.id}.pdf`
      const file = i % 3 ? undefined : { name, id: createPdf(world, name, [`废油回收 ${order.id}`, `${order.totalPrice} 元`]) }
      invoice(order, [picture('photo', 'receipt', '发票')], file, '')
    }
    return order
  }),
)
/**
 * `orders` refers to this constant above its declaration, which works because the callback runs
 * only after the module has loaded. The waste code must match a ledger's, or `bookOut` finds
 * nothing to change.
 */
const wasteOf = () => ({
  hazardousWasteName: '废矿物油',
  hazardousWasteCategory: 'HW08废矿物油与含矿物油废物',
  hazardousWasteCode: '900-249-08',
  hazardousWasteForm: { key: 'LIQUIDITY', name: '液态' },
})

/**
 * Sets FINISHED whatever the state was, so checking it is up to the caller. Without a file, both
 * attachment fields become undefined, which also clears earlier ones.
 */
export function invoice(
  order: OilOrder,
  img: string[],
  file: { id: string; name: string } | undefined,
  mark: string,
  person = '苏婉清',
): void {
  Object.assign(order, { status: statusOf('FINISHED'), invoiceImg: img, invoiceAttachment: file?.id, invoiceAttachmentName: file?.name })
  Object.assign(order, { invoiceMark: mark, invoicePerson: person, invoiceDate: timestamp() })
}

export function markPaid(order: OilOrder): void {
  // Relies on `refuse` to throw: a second payment must not overwrite the first payment date.
  if (order.status.key !== 'UN_PAID') refuse('订单已支付')
  Object.assign(order, { status: statusOf('PAID'), payDate: timestamp() })
}

/**
 * The payment calls back into `markPaid`, which checks the state again, as the order may have been
 * paid since the payment was created. The last argument is true for PAID and FINISHED orders.
 */
export const createOrderPayment = (world: World, order: OilOrder) =>
  createPayment(
    world,
    { id: order.tradeOrderId!, title: `废油回收 ${order.id}`, amount: order.totalPrice, onPaid: () => markPaid(order) },
    order.status.key !== 'UN_PAID',
  )

export const audits = { AUDITING: '待审核', PASS: '已通过', UNPASS: '已驳回' } as const
export const kinds = { ADDRESS_CHANGE: '地址更换', REPAIR: '设备报修', INVALID: '设备报废' } as const

export const maintenances = perWorld((world): DeviceMaintenance[] =>
  Array.from({ length: 26 }, (_, i): DeviceMaintenance => {
    const drum = pick(drums(world).slice(0, 48), i * 5)
    const type = pick(['ADDRESS_CHANGE', 'REPAIR', 'INVALID'] as const, i)
    // Types and audit states both repeat after three, so without the shift each type would have a
    // single state. With it, the address changes 0, 3 and 6 are AUDITING, PASS and UNPASS.
    const key = pick(['AUDITING', 'PASS', 'UNPASS'] as const, i + Math.floor(i / 3))
    // Only moves have a new address; spreading `false` adds no fields. Only the other types have a
    // description and a picture.
    const isMove = type === 'ADDRESS_CHANGE'
    return {
      id: `SQ${String(1000 + i)}`,
      type: { key: type, name: kinds[type] },
      auditStatus: { key, wasteOilName: audits[key] },
      enterpriseName: drum.owner!.name,
      creator: pick(['李敏', '王强'], i),
      creatorLogo: avatar(pick(['李敏', '王强'], i)),
      gmtCreate: `${day(-1 - i * 2)} 14:0${i % 10}:00`,
      deviceId: drum.id,
      deviceIotId: drum.code,
      nowAddress: drum.place,
      ...(isMove && {
        newAddress: '苏州市工业园区星湖街 328 号',
        newAddressMap: { lat: '31.264100', lng: '120.731200', address: '苏州市工业园区星湖街 328 号' },
      }),
      desc: isMove ? '' : pick(['称重数据不更新', '桶盖锁损坏，无法关闭'], i),
      imgList: isMove ? [] : [picture('photo', 'wrench', '现场')],
      rejectReason: key === 'UNPASS' ? '照片不清晰，请重新上传' : undefined,
    }
  }),
)

/** `partners`: id of each party → the other party. */
export type OilContract = Omit<WasteOilContract, 'enterpriseName' | 'enterpriseLogo'> & { partners: Record<string, Drum['owner']> }

/**
 * A contract is stored once for both parties: looking up the viewer's own id in `partners` gives
 * the company to show.
 */
export const contracts = perWorld((world): OilContract[] =>
  Array.from({ length: 23 }, (_, i): OilContract => {
    // Hides the imported `producer`: here it is the owner of a drum, not the id of a unit.
    const producer = pick(drums(world).slice(0, 48), i * 7).owner!
    const [code, attachmentName] = [`HT-2026-${String(100 + i)}`, `回收合同${i + 1}.pdf`]
    // Every third contract has no attachment. Spreading the empty string below then leaves out all
    // three attachment fields. For the others, the size is that of the PDF just created, so
    // `createPdf` must have stored it in this world.
    const attachment = i % 3 ? createPdf(world, attachmentName, ['废油回收合同', code, `${producer.name} / ${collector.name}`]) : ''
    return {
      id: `ct${i + 1}`,
      code,
      partners: { [collector.id]: producer, [producer.id]: collector },
      ...(attachment && { attachment, attachmentName, attachmentSize: findFile(world, attachment)!.bytes.length }),
      marks: pick(['每周三上门回收', '', '价格按月调整'], i),
      imgList: i % 2 ? [] : [picture('photo', 'file-text', '合同首页'), picture('photo', 'stamp', '合同盖章页')],
      gmtCreate: `${day(-3 - i * 6)} 09:30:00`,
    }
  }),
)

/**
 * Each number is the count of entries in one ledger, including an empty one and one with 500. The
 * index is multiplied by 5 below, so there must be at least 106 kinds of waste.
 */
export const ledgers = perWorld((): (WasteOilLedger & { entries: LedgerEntry[] })[] =>
  [0, 3, 20, 45, 500, 7, 12, 31, 2, 18, 5, 9, 26, 14, 8, 4, 11, 22, 6, 33, 16, 10].map((count, i) => {
    const waste = hazardousWastes[i * 5]!
    /** The last ones are of an earlier year. */
    const days = 1 + i * i
    let inventory = 0
    const entries = Array.from({ length: count }, (_, past): LedgerEntry => {
      // Runs from the oldest day to the newest, as each inventory builds on the one before.
      // `reverse` then puts the newest entry first, where `totalInventory` reads it.
      const j = count - 1 - past
      const generation = Math.round(seededRandom(i + j * 3) * 8000) / 100
      // Every fourth day, 80% of the stock so far is collected: with 100 in stock and 25
      // generated, 80 leave and 45 remain. The stock can't become negative. If the oldest entry is
      // such a day, nothing is there to collect and it gets no order id.
      const entrustedUtilization = j % 4 === 3 ? Math.round(inventory * 80) / 100 : 0
      inventory = Math.round((inventory + generation - entrustedUtilization) * 100) / 100
      return {
        deviceId: `YT${202600100 + (j % 48)}`,
        gmtCreate: `${day(-days - j)} 18:00:00`,
        generation,
        entrustedUtilization,
        selfUtilization: 0,
        inventory,
        batchNumber: `PC${day(-days - j).replaceAll('-', '')}`,
        orderId: entrustedUtilization ? `FY${day(-days - j).replaceAll('-', '')}0001` : '',
        relationOrderNo: '',
        remark: '',
      }
    }).reverse()
    // Rounds to two decimals, as adding fractions leaves errors such as 0.30000000000000004.
    const sum = (field: 'generation' | 'entrustedUtilization') => Math.round(entries.reduce((all, it) => all + it[field], 0) * 100) / 100
    return {
      id: `ld${i + 1}`,
      hazardousWasteCode: waste.code,
      hazardousWasteName: waste.name,
      hazardousWasteCategory: waste.category,
      hazardousWasteCharacteristic: waste.characteristic,
      hazardousWasteFormEnum: { key: 'LIQUIDITY', name: '液态' },
      totalGeneration: sum('generation'),
      totalEntrustedUtilization: sum('entrustedUtilization'),
      totalSelfUtilization: 0,
      totalInventory: entries[0]?.inventory ?? 0,
      gmtModified: `${day(-days)} 18:00:00`,
      entries,
    }
  }),
)

/** Removes collected oil from the producer's stock. */
export function bookOut(world: World, order: OilOrder): void {
  const ledger = ledgers(world).find(({ hazardousWasteCode }) => hazardousWasteCode === order.hazardousWasteCode)
  // The ledgers belong to one producer, so orders of other companies are ignored without an error.
  if (order.producer !== producer || !ledger) return
  const sum = (weights: number[]) => Math.round(weights.reduce((all, weight) => all + weight, 0) * 100) / 100
  const entrustedUtilization = order.recordWeight || order.weight
  // The stock is what the producer's drums weigh now, not the last inventory minus this order. The
  // collected drum must therefore have its new weight before this runs.
  const inventory = sum(drums(world).flatMap(({ owner, weight }) => (owner?.id === producer ? weight : [])))
  // Goes to the front, as the entries are sorted from newest to oldest.
  ledger.entries.unshift({
    deviceId: order.deviceCode!,
    gmtCreate: order.gmtCreate,
    generation: 0,
    entrustedUtilization,
    selfUtilization: 0,
    inventory,
    batchNumber: `PC${day().replaceAll('-', '')}`,
    orderId: order.id,
    relationOrderNo: '',
    remark: '',
  })
  const totalEntrustedUtilization = sum([ledger.totalEntrustedUtilization, entrustedUtilization])
  // Derived backwards so that generation minus collection still equals the stock: with 350
  // collected in total and 120 in the drums, 470 were generated.
  const totalGeneration = sum([totalEntrustedUtilization, inventory])
  Object.assign(ledger, { totalGeneration, totalEntrustedUtilization, totalInventory: inventory, gmtModified: order.gmtCreate })
}
