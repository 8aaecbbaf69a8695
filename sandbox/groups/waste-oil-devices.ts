/*
 * Answers the device calls of the waste-oil mall and offers controls that play the outside events:
 * a code to scan, an audit decision, a faulty scale. Drums, QR codes and maintenance applications
 * are lists held per world, and handlers change their records in place, so later reads show the
 * result. Binding ties an owner, a code and optionally a drum together, and rebinding moves the
 * code to another drum. A maintenance application waits as AUDITING until the audit control
 * decides it, and only an approval changes the drum.
 */
import { toDataURL } from 'qrcode'
import type { EnumPair } from '../../src/http/groups/others'
import type { DeviceMaintenance, MaintenanceType } from '../../src/http/groups/wasteOil'
import { bodyOf, ensureFound, refuse, text, texts, type HandlersFor, type Call, type Controls, type World } from '../core'
import { avatar } from '../pictures'
import { timestamp } from '../sample'
import type { Point } from '../streets'
import {
  asDetail,
  asDevice,
  asOptions,
  asScanned,
  codes,
  drumOf,
  drums,
  hazardousWastes,
  labelText,
  openCovers,
  otherEnterprises,
  partners,
  waitingDrum,
} from '../waste-oil/devices'
import { matchesTimeFilters, isInRegion, page } from '../waste-oil/lists'
import { audits, kinds, maintenances } from '../waste-oil/orders'
import { isRecycler, requireRole, producer, recycler, rolesOf, staffRoles } from '../waste-oil/roles'

/**
 * Looked up by the enum name a client posts; an unknown name yields an empty list. Binding a drum
 * also takes its waste form entry from here.
 */
const enums: Record<string, EnumPair[]> = {
  CreateTimeSearchEnum: Object.entries({ DAY: '今天', WEEK: '近一周', MONTH: '近一月', HALF_YEAR: '近半年', YEAR: '近一年' }).map(
    ([key, name]) => ({ key, name }),
  ),
  DeviceMaintenanceTypeEnum: Object.entries(kinds).map(([key, name]) => ({ key, name })),
  HazardousWasteFormEnum: Object.entries({ LIQUIDITY: '液态', SOLID: '固态', SEMI_SOLID: '半固态' }).map(([key, name]) => ({ key, name })),
}

const bindingBy = ({ person, unit }: Call) => ({ binder: person.name, binderEnterpriseName: unit.name, bindDate: timestamp() })
/**
 * A recycler sees the bound drums of all owners, a producer only its own. Voided and unbound drums
 * are left out for both.
 */
const ownDrums = (call: Call) =>
  drums(call.world).filter(({ owner, isVoid }) => owner && !isVoid && (isRecycler(call) || owner.id === call.unit.id))

/**
 * Checks the posted form and builds the application without storing it; the deviceMaintenance
 * handler does that. An id in the form is kept, which marks a resubmission, otherwise a new one is
 * made.
 */
function maintenanceOf(call: Call): DeviceMaintenance {
  const body = bodyOf(call)
  const type = text(body.type) as MaintenanceType
  if (!(type in kinds)) refuse('请选择管理类型')
  const drum = drumOf(call.world, body.deviceId)
  const place = body.newAddress as { address?: string; lat: string; lng: string } | undefined
  if (type === 'ADDRESS_CHANGE' && !place?.address) refuse('请选择油桶新地址')
  if (type !== 'ADDRESS_CHANGE' && !text(body.desc)) refuse('请填写原因')
  // One drum can have one pending application. The form's own id is skipped, so resubmitting one
  // that is still pending gets past this check and is turned down by the handler's UNPASS check.
  const pending = maintenances(call.world).some(
    (it) => it.deviceId === drum.id && it.auditStatus.key === 'AUDITING' && it.id !== body.deviceMaintenanceId,
  )
  if (pending) refuse('该设备有待审核的申请')
  // Owner name, code and current address are copied at this moment, so the application keeps
  // showing the old address after the drum has moved.
  return {
    id: text(body.deviceMaintenanceId) || call.world.newId('SQ'),
    type: { key: type, name: kinds[type] },
    auditStatus: { key: 'AUDITING', wasteOilName: audits.AUDITING },
    enterpriseName: drum.owner?.name ?? '',
    creator: call.person.name,
    creatorLogo: avatar(call.person.name),
    gmtCreate: timestamp(),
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
    // Points are ordered longitude first, then latitude. Without a longitude there is no starting
    // point, and the rows stay in list order.
    const from: Point | undefined = fields.lng ? [Number(fields.lng), Number(fields.lat)] : undefined
    // "DEFAULT,CUSTOM" keeps drums followed in either way. An empty value splits into one empty
    // string, which the filter below treats like ALL.
    const follows = (fields.followDefault ?? 'ALL').split(',')
    const word = fields.vagueSearch ?? ''
    // Bounds are inclusive, and a missing or empty one is open. The fill level is compared in
    // percent: weight 50 of peak 200 is 25, which passes the range 20 to 25.
    const within = (value: number, low?: string, high?: string) => (!low || value >= Number(low)) && (!high || value <= Number(high))
    const rows = ownDrums(call)
      .filter(({ followed }) => follows.includes('ALL') || !follows[0] || follows.includes(followed))
      .filter((drum) => isInRegion(drum, fields.regionId))
      .filter(({ owner, code, place }) => `${owner!.name} ${code} ${place}`.includes(word))
      .filter(
        ({ weight, peak }) =>
          within(weight, fields.weightStart, fields.weightEnd) && within((weight / peak) * 100, fields.oilNumStart, fields.oilNumEnd),
      )
      .map((drum) => asDevice(drum, from))
    const down = fields.distanceSort === 'DESC' ? -1 : 1
    // Sorting comes before paging, so the nearest drums of the whole result, not of one page, come
    // first. DESC flips the sign.
    if (from) rows.sort((a, b) => (a.distance! - b.distance!) * down)
    return page(rows, fields)
  },
  'GET /v2/digital/mall/wasteoil/device/getDeviceInfo/{0}': ({ world, path: [id] }) =>
    asDetail(world, waitingDrum(world, id) ?? drumOf(world, id)),
  'GET /v2/digital/mall/wasteoil/qrcode/getScanCodeDetail/{0}': ({ world, path: [id] }) => asScanned(world, id),
  'GET /v2/digital/mall/wasteoil/qrcode/getInvalidCodeDetail/{0}': ({ world, path: [id] }) => {
    // A code that sits on no drum is answered from the code itself.
    const drum = drums(world).find(({ qrCode }) => qrCode === id)
    return drum ? asDetail(world, drum) : asScanned(world, id)
  },
  'GET /v2/digital/mall/wasteoil/device/getOptionalDeviceList': (call) => {
    const { bindStatus, vagueSearch = '' } = call.fields
    // Unbound drums have no owner, and ownDrums drops those, so this choice has to read the full
    // list.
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
  'GET /v2/digital/mall/wasteoil/device/getOptionalEnterprise': ({ world, fields }) =>
    asOptions(partners(world, producer), fields.vagueSearch),
  'GET /v2/digital/mall/wasteoil/device/getOptionalHazardousWaste': ({ fields: { category, code, chooseCode } }) =>
    chooseCode === 'true'
      ? hazardousWastes.filter((waste) => !category || waste.category === category)
      : hazardousWastes
          .filter((waste) => !code || waste.code === code)
          .filter((waste, i, all) => all.findIndex((it) => it.category === waste.category) === i),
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
    if (drum.followed === 'DEFAULT') refuse('默认关注的设备不能取消')
    // An empty string means not followed; DEFAULT is refused above and can therefore never be
    // switched off here.
    drum.followed = call.fields.follow === 'true' ? 'CUSTOM' : ''
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/deviceBindCheck': (call) => {
    if (bodyOf(call).enterpriseId === otherEnterprises[3]!.id) refuse('该企业距离油桶地址过远，请核对')
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/deviceBind': (call) => {
    requireRole(call, undefined, ...staffRoles)
    const { world } = call
    // Whatever is not named here lands in waste and is stored on the drum as its waste
    // description, so a new form field must be picked out here to stay out of it.
    const { deviceId, enterpriseId, qrCodeId, oilPeakValue, address, hazardousWasteForm, ...waste } = bodyOf(call)
    const owner = ensureFound(
      partners(world, producer).find(({ id }) => id === enterpriseId),
      '请选择绑定企业',
    )
    const code = codes(world).find(({ id }) => id === qrCodeId)
    if (code?.owner) refuse('该二维码已绑定')
    const place = address as { address?: string; lat: string; lng: string } | undefined
    if (!place?.address) refuse('请选择油桶地址')
    // A code can be bound before any device exists; then only the code record below keeps the
    // owner, address and peak.
    if (deviceId) {
      const drum = drumOf(world, deviceId)
      if (drum.owner) refuse('该设备已绑定')
      Object.assign(drum, {
        owner,
        place: place!.address,
        at: [Number(place!.lng), Number(place!.lat)],
        peak: Number(oilPeakValue) || 200,
        qrCode: qrCodeId,
        binding: bindingBy(call),
        followed: owner.id === producer ? 'DEFAULT' : '',
        waste: { ...waste, hazardousWasteForm: enums.HazardousWasteFormEnum!.find(({ key }) => key === hazardousWasteForm) },
      })
    }
    // The code is written after the drum checks, so a refusal for an already bound drum leaves it
    // free.
    if (code) {
      Object.assign(code, { owner, drum: deviceId || undefined })
      Object.assign(code, { place: place!.address, at: [Number(place!.lng), Number(place!.lat)], peak: Number(oilPeakValue) })
    }
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/updateDeviceBind': (call) => {
    requireRole(call, undefined, ...staffRoles)
    const { deviceId, qrCodeId, oilPeakValue, address } = bodyOf(call)
    const code = ensureFound(
      codes(call.world).find(({ id }) => id === qrCodeId),
      '二维码不存在',
    )
    const { address: place, lat, lng } = address as { address: string; lat: string; lng: string }
    const binding = { place, at: [Number(lng), Number(lat)], peak: Number(oilPeakValue) }
    // Without a device, only the address and peak kept on the code change.
    if (!deviceId) {
      Object.assign(code, binding)
      return {}
    }
    const drum = drumOf(call.world, deviceId)
    // A bound drum is accepted only when this very code is already on it, which is a plain edit of
    // the binding.
    if (drum.owner && drum.id !== code.drum) refuse('该设备已绑定')
    // The drum the code is leaving, if any. Moving a code from drum A to drum B finds A here;
    // keeping it on A finds nothing, so A is not cleared.
    const old = drums(call.world).find(({ id }) => id === code.drum && id !== drum.id)
    // Must be read before the next line, which wipes the old drum's owner.
    const owner = code.owner ?? old?.owner
    if (old) Object.assign(old, { owner: undefined, qrCode: undefined })
    Object.assign(drum, binding, { owner, qrCode: code.id, binding: bindingBy(call) })
    // The link is held on both sides, and the next rebind finds the drum to release through this
    // field.
    code.drum = drum.id
    return {}
  },
  'POST /v2/digital/mall/wasteoil/device/deviceMaintenance': (call) => {
    requireRole(call, undefined, ...staffRoles)
    const application = maintenanceOf(call)
    const all = maintenances(call.world)
    const old = all.findIndex(({ id }) => id === application.id)
    // A known id means a resubmission: the rejected entry is removed and its replacement goes to
    // the front under the same id. The status check comes before the removal, so a refused call
    // changes nothing.
    if (old >= 0) {
      if (all[old]!.auditStatus.key !== 'UNPASS') refuse('只有被驳回的申请可以重新提交')
      all.splice(old, 1)
    }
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
        matchesTimeFilters(it.gmtCreate, fields),
    )
    return page(rows, fields)
  },
  'GET /v2/digital/mall/wasteoil/device/getDeviceMaintenanceDetail/{0}': ({ world, path: [id] }) =>
    ensureFound(
      maintenances(world).find((it) => it.id === id),
      '申请不存在',
    ),
  'GET /v2/digital/mall/wasteoil/device/getDeviceMaintenanceNumVo': ({ world }) => {
    // Counts the applications of the whole world, whoever is calling.
    const count = (key: string) => maintenances(world).filter(({ auditStatus }) => auditStatus.key === key).length
    return { auditNum: count('AUDITING'), passNum: count('PASS'), unPassNum: count('UNPASS') }
  },
} satisfies HandlersFor<'wasteOil'>

const pictureOf = async (world: World, id: string) => {
  ensureFound(
    codes(world).find((code) => code.id === id),
    `没有这个二维码：${id}`,
  )
  // The library returns a data URL, so the part after the comma is the base64 of the PNG, decoded
  // here into the response body.
  const picture = await toDataURL(labelText(id), { width: 480, margin: 2 })
  return new Response(Buffer.from(picture.split(',')[1]!, 'base64'), { headers: { 'content-type': 'image/png' } })
}

export const controls = {
  /** The picture of a drum's code, for the scanner: "qr1" … "qr48", "qr-new", "qr-void", "qr-waiting" (bound, without a device yet). */
  drumCode: (world, { id = 'qr1' }) => pictureOf(world, id),
  /** The platform decides on the newest application for a device: `?does=refuse` refuses it. */
  oilAudit: (world, { does }) => {
    // New applications are put at the front, so the first pending one is the latest submitted.
    const application = ensureFound(
      maintenances(world).find(({ auditStatus }) => auditStatus.key === 'AUDITING'),
      '没有待审核的申请',
    )
    const key = does === 'refuse' ? 'UNPASS' : 'PASS'
    Object.assign(application, {
      auditStatus: { key, wasteOilName: audits[key] },
      rejectReason: does === 'refuse' ? '照片不清晰，请重新上传' : undefined,
    })
    const { type, deviceId, newAddress, newAddressMap } = application
    const drum = drumOf(world, deviceId)
    // A voided drum disappears from ownDrums, and with it from the device list.
    if (key === 'PASS' && type.key === 'INVALID') drum.isVoid = true
    // Only address changes carry these two fields. The map holds coordinates as text, so they
    // become numbers in longitude, latitude order.
    if (key === 'PASS' && newAddress && newAddressMap)
      Object.assign(drum, { place: newAddress, at: [Number(newAddressMap.lng), Number(newAddressMap.lat)] })
    return application.id
  },
  /** The scale of the open drum reports a negative weight. */
  wrongWeight: (world) => {
    // Acts on the drum the recycler currently has open, and refuses when there is none.
    const open = ensureFound(openCovers(world).get(recycler), '没有开盖的油桶')
    drumOf(world, open.deviceId).weight = -3
  },
} satisfies Controls
