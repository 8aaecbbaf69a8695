/*
 * Answers the waste-oil requests of producers and recyclers about drums and their codes,
 * maintenance applications, orders, contracts and ledgers. Handlers read and change lists shared
 * through the world, so a later request sees what an earlier one stored. An order from a drum
 * needs an open cover; createOrder closes it and writes the remaining weight back, and
 * uploadInvoice then waits for the status PAID. Most lists go the same way: narrow to what the
 * caller may see, filter by the fields, then cut a page. The controls do what happens outside a
 * call, such as deciding on an application.
 */
import { toDataURL } from 'qrcode'
import type { EnumPair } from '../../src/http/groups/others'
import type { DeviceMaintenance, MaintenanceType, WasteOilContract } from '../../src/http/groups/wasteOil'
import { findFile } from '../files'
import { found, onePage, refuse, type AnswersTo, type Call, type Controls, type World } from '../frame'
import { avatar, picture } from '../pictures'
import { day, moment } from '../sample'
import type { Point } from '../streets'
import {
  asDetail,
  asDevice,
  asScanned,
  closeCover,
  codes,
  drumOf,
  drums,
  hazardousWastes,
  labelText,
  openCover,
  openCovers,
  others,
  waitingDrum,
  weigh,
} from '../waste-oil/devices'
import {
  audits,
  contracts,
  invoice,
  kinds,
  ledgers,
  maintenances,
  offer,
  orders,
  paid,
  priceOf,
  statusOf,
  type OilOrder,
} from '../waste-oil/orders'
import { isRecycler, mustBe, recycler, rolesOf } from '../waste-oil/roles'

/**
 * Falls back to the fields when the call has no JSON, so the handlers below can read either kind
 * of request the same way.
 */
const bodyOf = (call: Call) => (call.json ?? call.fields) as Record<string, unknown>
/**
 * Turns anything but a string or number into an empty string, so one truth test covers missing,
 * null, blank and wrongly typed input.
 */
const text = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '')
/**
 * Gives an empty list for input that is no array, and drops blank or unusable items.
 */
const texts = (value: unknown) => (Array.isArray(value) ? value.map(text).filter(Boolean) : [])
/**
 * The total counts the rows before paging, so every filter has to run before this call.
 */
const page = <Row>(rows: Row[], fields: Record<string, string>) => ({ records: onePage(rows, fields), total: rows.length })
const staff = ['管理员', '业务员']

/**
 * Looked up by the names the client sends; the handler answers an unknown name with an empty list.
 * The maintenance types come from `kinds`, the same table that maintenanceOf checks against.
 */
const enums: Record<string, EnumPair[]> = {
  CreateTimeSearchEnum: Object.entries({ DAY: '今天', WEEK: '近一周', MONTH: '近一月', HALF_YEAR: '近半年', YEAR: '近一年' }).map(
    ([key, name]) => ({ key, name }),
  ),
  DeviceMaintenanceTypeEnum: Object.entries(kinds).map(([key, name]) => ({ key, name })),
  HazardousWasteFormEnum: Object.entries({ LIQUIDITY: '液态', SOLID: '固态', SEMI_SOLID: '半固态' }).map(([key, name]) => ({ key, name })),
}
/**
 * Days to go back from today for each key of CreateTimeSearchEnum; a key added there needs an
 * entry here, or it counts as 0 days.
 */
const periods: Record<string, number> = { DAY: 0, WEEK: 7, MONTH: 30, HALF_YEAR: 182, YEAR: 365 }

/** What every list of the model is narrowed by. */
function isWanted(
  created: string,
  { gmtCreateStartStr: from, gmtCreateEndStr: to, createTimeSearch: period, year }: Record<string, string>,
): boolean {
  // Times are compared as strings, which follows the order in time only while both sides share one
  // year-first format. An empty bound is skipped.
  if (from && created < from) return false
  if (to && created > to) return false
  if (year && !created.startsWith(year)) return false
  // WEEK keeps whatever is not before day(-7); without a period everything that got this far
  // passes.
  return !period || created >= day(-(periods[period] ?? 0))
}

/**
 * A recycler sees all orders, a producer those it produced. The result holds the stored objects,
 * not copies, which paid, offer and invoice rely on.
 */
const ownOrders = (call: Call): OilOrder[] => orders(call.world).filter(({ producer }) => isRecycler(call) || producer === call.unit.id)
/** A province or city ends in zeros in place of what lies within it. */
const isWithin = ({ region }: { region: string }, place = '') => region.startsWith(place.replace(/(00)+$/, ''))
/** Each side has its own words for where an order stands. */
const seen = (call: Call, order: OilOrder): OilOrder => ({
  ...order,
  status: statusOf(order.status.key, isRecycler(call) ? 'recycler' : 'producer'),
})
/**
 * Partners are keyed by unit id, so a contract belongs to each unit that has an entry in it.
 */
const ownContracts = ({ world, unit }: Call) => contracts(world).filter(({ partners }) => unit.id in partners)
const orderOf = (call: Call, id: unknown) =>
  found(
    ownOrders(call).find((order) => order.id === text(id)),
    '订单不存在',
  )
/**
 * Drums without an owner are left out for both sides, which is what lets the device list read
 * `owner!`.
 */
const ownDrums = (call: Call) => drums(call.world).filter(({ owner }) => owner && (isRecycler(call) || owner.id === call.unit.id))

/**
 * Checks the request and builds the application without storing it; the deviceMaintenance handler
 * decides whether it replaces an older one.
 */
function maintenanceOf(call: Call): DeviceMaintenance {
  const body = bodyOf(call)
  const type = text(body.type) as MaintenanceType
  if (!(type in kinds)) refuse('请选择管理类型')
  const drum = drumOf(call.world, body.deviceId)
  const place = body.newAddress as { address?: string; lat: string; lng: string } | undefined
  // A move needs the new address, while the other types need a reason instead.
  if (type === 'ADDRESS_CHANGE' && !place?.address) refuse('请选择油桶新地址')
  if (type !== 'ADDRESS_CHANGE' && !text(body.desc)) refuse('请填写原因')
  // A drum can have one application under audit at a time. The application being sent again is
  // left out, so it does not block itself here.
  const pending = maintenances(call.world).some(
    (it) => it.deviceId === drum.id && it.auditStatus.key === 'AUDITING' && it.id !== body.deviceMaintenanceId,
  )
  if (pending) refuse('该设备有待审核的申请')
  // A resubmission keeps its id, by which the handler finds the refused one. The new address is
  // added for a move alone, and oilAudit later moves the drum if it is there.
  return {
    id: text(body.deviceMaintenanceId) || call.world.newId('SQ'),
    type: { key: type, name: kinds[type] },
    auditStatus: { key: 'AUDITING', wasteOilName: audits.AUDITING },
    enterpriseName: drum.owner?.name ?? '',
    creator: call.person.name,
    creatorLogo: avatar(call.person.name),
    gmtCreate: moment(),
    deviceId: drum.id,
    deviceIotId: drum.code,
    nowAddress: drum.place,
    desc: text(body.desc),
    imgList: texts(body.imgList),
    ...(type === 'ADDRESS_CHANGE' && { newAddress: place!.address, newAddressMap: place }),
  }
}

export default {
  'GET /v2/digital/mall/wasteoil/enterprise/getRoleList': (call) => rolesOf(call).map((name) => ({ name })),
  'POST /v2/digital/mall/wasteoil/base_data/enums': ({ json }) =>
    texts(json).map((enumName) => ({ enumName, enumDetails: enums[enumName] ?? [] })),

  'GET /v2/digital/mall/wasteoil/device/getDeviceList': (call) => {
    const { fields } = call
    // Points are longitude first, then latitude. Without a longitude there is no starting point,
    // and the rows are not sorted by distance.
    const from: Point | undefined = fields.lng ? [Number(fields.lng), Number(fields.lat)] : undefined
    // An empty followDefault splits into one empty string, which the filter below treats like ALL.
    const follows = (fields.followDefault ?? 'ALL').split(',')
    const word = fields.vagueSearch ?? ''
    // Bounds are inclusive and arrive as strings, so "0" is a real bound while an empty one leaves
    // that side open.
    const within = (value: number, low?: string, high?: string) => (!low || value >= Number(low)) && (!high || value <= Number(high))
    // The oilNum bounds apply to the fill level in percent: a weight of 50 with a peak of 200 is
    // 25, which passes bounds of 20 and 30.
    const rows = ownDrums(call)
      .filter(({ followed }) => follows.includes('ALL') || !follows[0] || follows.includes(followed))
      .filter((drum) => isWithin(drum, fields.regionId))
      .filter(({ owner, code, place }) => `${owner!.name} ${code} ${place}`.includes(word))
      .filter(
        ({ weight, peak }) =>
          within(weight, fields.weightStart, fields.weightEnd) && within((weight / peak) * 100, fields.oilNumStart, fields.oilNumEnd),
      )
      .map((drum) => asDevice(drum, from))
    const down = fields.distanceSort === 'DESC' ? -1 : 1
    // Runs after the mapping, since the distance is on the mapped rows and not on the drums. Any
    // distanceSort other than DESC puts the nearest first.
    if (from) rows.sort((a, b) => (a.distance! - b.distance!) * down)
    return page(rows, fields)
  },
  'GET /v2/digital/mall/wasteoil/device/getDeviceInfo/{0}': ({ world, path: [id] }) =>
    asDetail(world, waitingDrum(world, id) ?? drumOf(world, id)),
  'GET /v2/digital/mall/wasteoil/qrcode/getScanCodeDetail/{0}': ({ world, path: [id] }) => asScanned(world, id),
  'GET /v2/digital/mall/wasteoil/qrcode/getInvalidCodeDetail/{0}': ({ world, path: [id] }) => asScanned(world, id),
  'GET /v2/digital/mall/wasteoil/device/getOptionalDeviceList': (call) => {
    const { bindStatus, vagueSearch = '' } = call.fields
    // Free drums belong to nobody, so they are offered to either side; otherwise the caller's own
    // view applies.
    const rows = bindStatus === 'UN_BOUND' ? drums(call.world).filter(({ owner }) => !owner) : ownDrums(call)
    return rows
      .filter(({ code, owner }) => `${code} ${owner?.name ?? ''}`.includes(vagueSearch))
      .map(({ id, code: deviceCode, owner, place: address, at: [lng, lat] }) => ({
        id,
        deviceCode,
        enterpriseName: owner?.name,
        address: { address, lat, lng },
      }))
  },
  'GET /v2/digital/mall/wasteoil/device/getOptionalEnterprise': ({ fields: { vagueSearch = '' } }) =>
    others.filter(({ enterpriseName }) => enterpriseName.includes(vagueSearch)),
  'GET /v2/digital/mall/wasteoil/device/getOptionalHazardousWaste': ({ fields: { category = '', chooseCode } }) =>
    chooseCode === 'true'
      ? hazardousWastes.filter((waste) => !category || waste.category === category)
      : hazardousWastes.filter((waste, i, all) => all.findIndex((it) => it.category === waste.category) === i),
  'GET /v2/digital/mall/wasteoil/device/getRegionByCurrentEnterprise': () => [
    {
      id: '320000',
      name: '江苏省',
      children: [
        {
          id: '320500',
          name: '苏州市',
          children: [
            { id: '320508', name: '姑苏区' },
            { id: '320505', name: '虎丘区' },
            { id: '320571', name: '苏州工业园区' },
          ],
        },
      ],
    },
  ],
  'POST /v2/digital/mall/wasteoil/device/followDevice': (call) => {
    const drum = drumOf(call.world, call.fields.deviceId)
    // DEFAULT is fixed: it can be neither dropped nor turned into CUSTOM, because the refusal
    // comes before the assignment.
    if (drum.followed === 'DEFAULT') refuse('默认关注的设备不能取消')
    drum.followed = call.fields.follow === 'true' ? 'CUSTOM' : ''
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/deviceBindCheck': (call) => {
    // No distance is worked out: the fourth entry of `others` is the one that gets this refusal.
    if (bodyOf(call).enterpriseId === others[3]!.id) refuse('该企业距离油桶地址过远，请核对')
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/deviceBind': (call) => {
    mustBe(call, undefined, ...staff)
    const { world } = call
    const { deviceId, enterpriseId, qrCodeId, oilPeakValue, address } = bodyOf(call)
    const enterprise = found(
      others.find(({ id }) => id === enterpriseId),
      '请选择绑定企业',
    )
    const owner = { id: enterprise.id, name: enterprise.enterpriseName, logo: picture('logo', 'buildings', enterprise.enterpriseName) }
    const code = codes(world).find(({ id }) => id === qrCodeId)
    // All refusals come before the first assignment, so a refused binding leaves both drum and
    // code as they were.
    if (code?.owner) refuse('该二维码已绑定')
    const place = address as { address?: string; lat: string; lng: string } | undefined
    if (!place?.address) refuse('请选择油桶地址')
    if (deviceId) {
      const drum = drumOf(world, deviceId)
      if (drum.owner) refuse('该设备已绑定')
      // A peak that is missing, zero or unreadable becomes 200, which keeps the fill percentage of
      // the device list from dividing by zero.
      Object.assign(drum, {
        owner,
        place: place!.address,
        at: [Number(place!.lng), Number(place!.lat)],
        peak: Number(oilPeakValue) || 200,
        qrCode: qrCodeId,
      })
    }
    if (code) {
      // Without a deviceId the code carries owner, place and peak alone, until updateDeviceBind
      // ties it to a drum.
      Object.assign(code, { owner, drum: deviceId || undefined })
      Object.assign(code, { place: place!.address, at: [Number(place!.lng), Number(place!.lat)], peak: Number(oilPeakValue) })
    }
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/updateDeviceBind': (call) => {
    mustBe(call, undefined, ...staff)
    const { deviceId, qrCodeId, oilPeakValue, address } = bodyOf(call)
    const code = found(
      codes(call.world).find(({ id }) => id === qrCodeId),
      '二维码不存在',
    )
    const { address: place, lat, lng } = address as { address: string; lat: string; lng: string }
    const binding = { place, at: [Number(lng), Number(lat)], peak: Number(oilPeakValue) }
    // A code still without a device just gets its new place and peak; no drum is touched.
    if (!deviceId) {
      Object.assign(code, binding)
      return {}
    }
    const drum = drumOf(call.world, deviceId)
    // An owned drum is accepted only if this code is already on it, so a binding can be edited but
    // not taken over.
    if (drum.owner && drum.id !== code.drum) refuse('该设备已绑定')
    // The drum the code is leaving, or undefined if the code had none or stays on the same drum.
    const old = drums(call.world).find(({ id }) => id === code.drum && id !== drum.id)
    // Has to be read before the next line clears the owner of the old drum, or the owner could be
    // lost in the move.
    const owner = code.owner ?? old?.owner
    // The old drum becomes free again and shows up under UN_BOUND; its place and weight stay.
    if (old) Object.assign(old, { owner: undefined, qrCode: undefined })
    Object.assign(drum, binding, { owner, qrCode: code.id })
    code.drum = drum.id
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/deviceMaintenance': (call) => {
    mustBe(call, undefined, ...staff)
    const application = maintenanceOf(call)
    const all = maintenances(call.world)
    const old = all.findIndex(({ id }) => id === application.id)
    if (old >= 0) {
      // An application under audit or already passed cannot be replaced.
      if (all[old]!.auditStatus.key !== 'UNPASS') refuse('只有被驳回的申请可以重新提交')
      // Removing the refused one keeps ids unique, as the new application carries the same id.
      all.splice(old, 1)
    }
    // Newest first: oilAudit takes the first application under audit that it meets.
    all.unshift(application)
    return {}
  },
  'GET /v2/digital/mall/wasteoil/device/getDeviceMaintenanceList': ({ world, fields }) => {
    const { auditStatus, type, vagueSearch = '' } = fields
    const rows = maintenances(world).filter(
      (it) =>
        (!auditStatus || it.auditStatus.key === auditStatus) &&
        (!type || it.type.key === type) &&
        `${it.enterpriseName} ${it.deviceIotId} ${it.creator}`.includes(vagueSearch) &&
        isWanted(it.gmtCreate, fields),
    )
    return page(rows, fields)
  },
  'GET /v2/digital/mall/wasteoil/device/getDeviceMaintenanceDetail/{0}': ({ world, path: [id] }) =>
    found(
      maintenances(world).find((it) => it.id === id),
      '申请不存在',
    ),
  'GET /v2/digital/mall/wasteoil/device/getDeviceMaintenanceNumVo': ({ world }) => {
    // Counts the whole list, whatever filters the list request uses.
    const count = (key: string) => maintenances(world).filter(({ auditStatus }) => auditStatus.key === key).length
    return { auditNum: count('AUDITING'), passNum: count('PASS'), unPassNum: count('UNPASS') }
  },

  'POST /v2/digital/mall/wasteoil/device/openDevice/{0}': (call) => {
    mustBe(call, 'recycler', ...staff)
    openCover(call.world, call.unit.id, call.path[0])
    return {}
  },
  'GET /v2/digital/mall/wasteoil/order/getOpenTempData': ({ world, unit }) => openCovers(world).get(unit.id) ?? null,
  'POST /v2/digital/mall/wasteoil/order/removeOpenTempData/{0}': (call) => {
    // An id that no longer matches changes nothing and still gets a normal answer, so repeating
    // the request does no harm.
    if (openCovers(call.world).get(call.unit.id)?.id === call.path[0]) closeCover(call.world, call.unit.id)
    return {}
  },
  'GET /v2/digital/mall/wasteoil/device/getDeviceWeight/{0}': ({ world, path: [id] }) => weigh(world, id),
  'POST /v2/digital/mall/wasteoil/order/createOrder': (call) => {
    mustBe(call, 'recycler', ...staff)
    const { world, unit } = call
    const body = bodyOf(call)
    // Covers are kept by unit, so this finds the one the caller's unit has open.
    const open = openCovers(world).get(unit.id)
    const waiting = codes(world).find(({ id }) => `hand-${id}` === text(body.deviceId))
    // Past this line either a waiting code was found or the open cover is the requested drum; the
    // `open!` further down depends on refuse not returning.
    if (!waiting && open?.deviceId !== text(body.deviceId)) refuse('开盖订单已处理')
    // Unreadable weights become 0 and count as not given. The price may stay NaN, which the next
    // check catches.
    const [weight, record, unitPrice] = [Number(body.weight) || 0, Number(body.recordWeight) || 0, Number(body.unitPrice)]
    if (!(unitPrice > 0)) refuse('请输入回收单价')
    // The recorded weight goes before the measured one; whichever counts must be above zero.
    if (!(record || weight) || (record || weight) < 0) refuse('重量不能为零')
    // With 80 measured the limit is 8.001, so 88 recorded passes and 88.5 does not. A waiting code
    // has no measured weight to compare with.
    if (!waiting && record && Math.abs(record - weight) > weight * 0.1 + 0.001) refuse('数值不可超过[获取重量]10%的误差值')
    const drum = waiting ? undefined : drumOf(world, open!.deviceId)
    const { owner, place } = (waiting ?? drum)!
    // The number follows the length of the list: with 41 orders stored, the new id ends in 0042.
    const id = `FY${day().replaceAll('-', '')}${String(orders(world).length + 1).padStart(4, '0')}`
    // Supplies whatever the new order does not set itself, such as the recovery enterprise. It
    // needs at least one stored order and must be taken before the unshift.
    const sample = orders(world)[0]!
    const closeCoverWeight = drum && Math.round((open!.weight - weight) * 100) / 100
    // The price uses the recorded weight if there is one. When just a record of 30 is sent, weight
    // becomes 30 too.
    orders(world).unshift({
      ...sample,
      id,
      status: statusOf('UN_PAID'),
      producer: owner!.id,
      region: drum?.region ?? sample.region,
      produceEnterpriseName: owner!.name,
      produceEnterpriseLogo: owner!.logo,
      weight: weight || record,
      recordWeight: record || null,
      totalPrice: priceOf(unitPrice, record || weight),
      gmtCreate: moment(),
      deviceCode: drum?.code ?? '',
      oilAddress: place ?? '',
      openCoverWeight: drum && open!.weight,
      closeCoverWeight,
      signature: text(body.signature),
      mark: text(body.mark),
      payDate: '',
      canOnlinePay: true,
      tradeOrderId: world.newId('oil'),
      invoiceImg: undefined,
      invoiceAttachment: undefined,
      invoiceMark: undefined,
      invoicePerson: undefined,
      invoiceDate: undefined,
    })
    // A waiting code opened no cover and has no drum to lighten, so this step is for drums alone.
    if (drum) {
      closeCover(world, unit.id)
      drum.weight = closeCoverWeight!
    }
    return {}
  },

  'GET /v2/digital/mall/wasteoil/order/getOrderList': (call) => {
    const { status, vagueSearch = '', oilAddress = '' } = call.fields
    const rows = ownOrders(call).filter(
      (order) =>
        isWithin(order, oilAddress) &&
        (!status || order.status.key === status) &&
        `${order.id} ${order.produceEnterpriseName} ${order.recoveryEnterpriseName} ${order.deviceCode}`.includes(vagueSearch) &&
        isWanted(order.gmtCreate, call.fields),
    )
    return page(
      rows.map((order) => seen(call, order)),
      call.fields,
    )
  },
  'GET /v2/digital/mall/wasteoil/order/getOrderIncome': (call) => {
    const { status } = call.fields
    const all = ownOrders(call).filter((order) => isWanted(order.gmtCreate, call.fields) && isWithin(order, call.fields.oilAddress))
    // The sums and transfer numbers follow the chosen status, while the counts per status below
    // use `all` and stay the same when it changes.
    const shown = all.filter((order) => !status || order.status.key === status)
    const unpaid = shown.filter((order) => order.status.key === 'UN_PAID')
    // Rounds once after adding, so floating-point remainders do not show in the total.
    const sum = (rows: OilOrder[], of: (order: OilOrder) => number) =>
      Math.round(rows.reduce((total, order) => total + of(order), 0) * 100) / 100
    const weight = ({ recordWeight, weight: own }: OilOrder) => recordWeight || own
    const count = (key: string) => all.filter((order) => order.status.key === key).length
    return {
      income: sum(shown, (order) => order.totalPrice),
      unPaidIncome: sum(unpaid, (order) => order.totalPrice),
      recycle: sum(shown, weight),
      unPaidRecycle: sum(unpaid, weight),
      transfersNum: shown.length,
      unPaidTransfersNum: unpaid.length,
      unPaidNum: count('UN_PAID'),
      paidNum: count('PAID'),
      finishedNum: count('FINISHED'),
    }
  },
  'GET /v2/digital/mall/wasteoil/order/getOrderDetail/{0}': (call) => {
    const order = orderOf(call, call.path[0])
    // The payment is offered on the stored order; the reply is a copy whose status is worded for
    // the caller.
    if (order.canOnlinePay) offer(call.world, order)
    return seen(call, order)
  },
  'POST /v2/digital/mall/wasteoil/order/orderPay/{0}': (call) => {
    mustBe(call, 'recycler', ...staff)
    paid(orderOf(call, call.path[0]))
    return {}
  },
  'POST /v2/digital/mall/wasteoil/order/uploadInvoice': (call) => {
    mustBe(call, 'producer', ...staff)
    const { orderId, attachment, invoiceImgList, mark } = bodyOf(call)
    const order = orderOf(call, orderId)
    if (order.status.key !== 'PAID') refuse(order.status.key === 'FINISHED' ? '发票已上传' : '订单尚未支付')
    const file = findFile(call.world, text(attachment))
    const pictures = texts(invoiceImgList)
    // Either a known file or at least one picture is enough.
    if (!file && !pictures.length) refuse('请上传发票')
    invoice(order, pictures, file, text(mark), call.person.name)
    return {}
  },
  'GET /v2/digital/mall/wasteoil/order/getSevenDayAverageUnitPrice': (call) => {
    // A plain string comparison, so gmtCreate must start with the same date format that day gives.
    const recent = ownOrders(call).filter(({ gmtCreate }) => gmtCreate >= day(-7))
    const kilos = recent.reduce((sum, { recordWeight, weight }) => sum + (recordWeight || weight), 0)
    const yuan = recent.reduce((sum, { totalPrice }) => sum + totalPrice, 0)
    // The factor turns yuan per kilo into yuan per thousand kilos with two decimals: 640 yuan for
    // 200 kilos gives 3200.
    return kilos ? Math.round((yuan / kilos) * 100_000) / 100 : 0
  },
  'GET /v2/digital/mall/wasteoil/order/getNinetyDayOrderStatistics': () =>
    Object.fromEntries(
      Array.from({ length: 90 }, (_, i) => {
        // A slow wave of at most 180 around 3300, plus a step of 0 to 48 that repeats every five
        // days, so the same position always gives the same price.
        const price = Math.round((3300 + Math.sin(i / 9) * 180 + (i % 5) * 12) * 100) / 100
        return [day(i - 90).slice(5), { averageUnitPrice: price, minimumUnitPrice: price - 160, maximumUnitPrice: price + 140 }]
      }),
    ),

  'GET /v2/digital/mall/wasteoil/contract/getContractList': (call) => {
    const { vagueSearch = '' } = call.fields
    const rows = ownContracts(call)
      .map(({ partners, ...contract }): WasteOilContract => {
        // The partner is stored under the caller's own id. The search on enterpriseName has to
        // follow this mapping, because the stored contract has no such field at its top level.
        const { name: enterpriseName, logo: enterpriseLogo } = partners[call.unit.id]!
        return { ...contract, enterpriseName, enterpriseLogo }
      })
      .filter((it) => `${it.code} ${it.enterpriseName}`.includes(vagueSearch) && isWanted(it.gmtCreate, call.fields))
    return page(rows, call.fields)
  },
  'GET /v2/digital/mall/wasteoil/contract/checkIsCanAddContract': (call) => {
    if (call.fields.optionalEnterprise === others[2]!.id) refuse('与该企业的合同尚未到期')
    // Answers true or false instead of refusing; createContract enforces the same two roles
    // itself.
    return rolesOf(call).some((role) => ['管理员', '合同管理员'].includes(role))
  },
  'GET /v2/digital/mall/wasteoil/contract/getOptionalEnterprise': ({ fields: { vagueSearch = '' } }) =>
    others.filter(({ enterpriseName }) => enterpriseName.includes(vagueSearch)),
  'POST /v2/digital/mall/wasteoil/contract/createContract': (call) => {
    mustBe(call, undefined, '管理员', '合同管理员')
    const { code, enterpriseId, enterpriseName, marks, attachment, imgList } = bodyOf(call)
    if (!text(code)) refuse('请输入合同编号')
    // The code must be unique among all contracts, including those the caller cannot see.
    if (contracts(call.world).some((it) => it.code === text(code))) refuse('合同编号已存在')
    const file = findFile(call.world, text(attachment))
    // Only the caller's unit is entered as a key, so the contract does not appear in the other
    // enterprise's list.
    contracts(call.world).unshift({
      id: call.world.newId('ct'),
      code: text(code),
      partners: {
        [call.unit.id]: { id: text(enterpriseId), name: text(enterpriseName), logo: picture('logo', 'buildings', text(enterpriseName)) },
      },
      marks: text(marks),
      imgList: texts(imgList),
      gmtCreate: moment(),
      ...(file && { attachment: file.id, attachmentName: file.name, attachmentSize: file.bytes.length }),
    })
    return {}
  },
  'POST /v2/digital/mall/wasteoil/contract/deleteContract/{0}': (call) => {
    mustBe(call, undefined, '管理员', '合同管理员')
    const all = contracts(call.world)
    // Searches the full list because the index is used for the splice; a contract of other units
    // is reported as already deleted.
    const at = all.findIndex(({ id, partners }) => id === call.path[0] && call.unit.id in partners)
    if (at < 0) refuse('合同已删除')
    // The position in the full list decides: index 18 can still be deleted, 19 cannot.
    if (at > 18) refuse('执行中的合同不能删除')
    all.splice(at, 1)
    return {}
  },
  'GET /v2/digital/mall/wasteoil/ledger/getList': ({ world, fields }) => {
    const { vagueSearch = '' } = fields
    const rows = ledgers(world).filter(
      (it) => `${it.hazardousWasteCode} ${it.hazardousWasteName}`.includes(vagueSearch) && isWanted(it.gmtModified, fields),
    )
    return page(
      rows.map(({ entries: _, ...ledger }) => ledger),
      fields,
    )
  },
  'GET /v2/digital/mall/wasteoil/ledger/getLedgerDetail': ({ world, fields }) => {
    const { ledgerStatisticsId, qrCodeId } = fields
    const all = ledgers(world)
    if (ledgerStatisticsId) {
      const { entries } = found(
        all.find(({ id }) => id === ledgerStatisticsId),
        '台账不存在',
      )
      return page(entries, fields)
    }
    // Without the first test, a request lacking qrCodeId would match the first drum that has no
    // code.
    const drum = drums(world).find(({ qrCode }) => qrCode && qrCode === qrCodeId)
    // The entries of the fourth ledger are copied under this drum's code, so the ledger itself
    // keeps its own device ids. An unknown code gives an empty page.
    return page(drum ? all[3]!.entries.map((entry) => ({ ...entry, deviceId: drum.code })) : [], fields)
  },
} satisfies AnswersTo<'wasteOil'>

const pictureOf = async (world: World, id: string) => {
  // Called only for its refusal of an unknown id; the code it returns is not needed.
  found(
    codes(world).find((code) => code.id === id),
    `没有这个二维码：${id}`,
  )
  // The data URL has the base64 image after its comma, and that part becomes the bytes of the
  // response.
  const picture = await toDataURL(labelText(id), { width: 480, margin: 2 })
  return new Response(Buffer.from(picture.split(',')[1]!, 'base64'), { headers: { 'content-type': 'image/png' } })
}

export const controls = {
  /** The picture of a drum's code, for the scanner: "qr1" … "qr48", "qr-new", "qr-void", "qr-waiting" (bound, without a device yet). */
  drumCode: (world, { id = 'qr1' }) => pictureOf(world, id),
  /** The producer uploads the invoice of an order that is paid. */
  oilInvoice: (world, { id }) => {
    // The id wins over the status; without an id the first PAID order is taken.
    const order = found(
      orders(world).find((it) => (id ? it.id === id : it.status.key === 'PAID')),
      '没有待开票的订单',
    )
    invoice(order, [picture('photo', 'receipt', '发票')], undefined, '')
    return order.id
  },
  /** The platform decides on the newest application for a device: `?does=refuse` refuses it. */
  oilAudit: (world, { does }) => {
    const application = found(
      maintenances(world).find(({ auditStatus }) => auditStatus.key === 'AUDITING'),
      '没有待审核的申请',
    )
    // Any value of `does` other than refuse, or none at all, passes the application.
    const key = does === 'refuse' ? 'UNPASS' : 'PASS'
    Object.assign(application, {
      auditStatus: { key, wasteOilName: audits[key] },
      rejectReason: does === 'refuse' ? '照片不清晰，请重新上传' : undefined,
    })
    const { type, deviceId, newAddress, newAddressMap } = application
    const drum = drumOf(world, deviceId)
    // The drum changes only on a pass: INVALID voids it, and a new address moves it, again
    // longitude first.
    if (key === 'PASS' && type.key === 'INVALID') drum.isVoid = true
    if (key === 'PASS' && newAddress && newAddressMap)
      Object.assign(drum, { place: newAddress, at: [Number(newAddressMap.lng), Number(newAddressMap.lat)] })
    return application.id
  },
  /** The scale of the open drum tells something impossible once. */
  wrongWeight: (world) => {
    // Uses the fixed recycler unit, so that unit must have a cover open before this control is
    // called.
    const open = found(openCovers(world).get(recycler), '没有开盖的油桶')
    drumOf(world, open.deviceId).weight = -3
  },
} satisfies Controls
