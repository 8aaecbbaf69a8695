/*
 * Keeps the oil drums of a world, the QR codes on them and the record of opened covers, and turns
 * them into the device objects of the interface. Drums and codes point to each other by id, and a
 * code may exist before its drum. asDevice is the common base, which asDetail and asScanned
 * extend. Pumping runs through openCover, weigh and closeCover, which share the drum's state and
 * one record per recycler.
 */
import type { HazardousWaste, OilEnterprise, OpenCoverRecord, WasteOilDevice } from '../../src/http/groups/wasteOil'
import { ensureFound, perWorld, refuse, type World } from '../core'
import { people } from '../people'
import type { Unit } from '../records'
import { picture } from '../pictures'
import { companies, day, timestamp, pick, seededRandom } from '../sample'
import { addressAt, type Point } from '../streets'
import { producer } from './roles'

export interface Drum {
  id: string
  code: string
  /** The enterprise whose oil it collects; missing for a device in stock. */
  owner?: { id: string; name: string; logo: string }
  /**
   * Longitude first, then latitude.
   */
  at: Point
  place: string
  /** The code of its district. */
  region: string
  phone: string
  /** Kilograms, time of the last weighing, capacity. */
  weight: number
  weighed: string
  peak: number
  /**
   * openCover and closeCover change this together with the recycler's record. One sample drum
   * starts open without a record, so closeCover doesn't reach it.
   */
  isOpen: boolean
  isVoid?: boolean
  followed: '' | 'DEFAULT' | 'CUSTOM'
  qrCode?: string
  /** The person who has bound it, and when. */
  binding?: Pick<WasteOilDevice, 'binder' | 'binderEnterpriseName' | 'bindDate'>
  /** The contents, if they aren't the usual oil. */
  waste?: Record<string, unknown>
}

/** A printed QR code. It may be bound to an enterprise before it has a device. */
export interface Code {
  id: string
  printedAt: string
  owner?: Drum['owner']
  /**
   * The id of its drum; while it is missing, the fields below describe the drum to come.
   */
  drum?: string
  isVoid?: boolean
  /** Location and capacity of a drum that has no device yet. */
  at?: Point
  place?: string
  peak?: number
}

/** The text in the QR code on a drum. */
export const labelText = (id: string) => `https://waste-oil.sample.test/?qrcodeId=${id}&from=label`

export const cover = (isOpen: boolean) =>
  isOpen ? ({ key: 'OPEN', name: '已开盖' } as const) : ({ key: 'CLOSE', name: '未开盖' } as const)
const kitchens = ['观前街面馆', '平江路小吃城', '金鸡湖食堂', '虎丘酒家', '石湖餐饮', '阳澄湖蟹庄', '东山茶楼', '山塘街糕团店']
const ownerOf = ({ id, name, logo }: Unit) => ({ id, name, logo })

export const drums = perWorld((world): Drum[] => {
  const { units } = people(world)
  const ownUnit = ownerOf(units.find(({ id }) => id === producer)!)
  return Array.from({ length: 52 }, (_, i): Drum => {
    // Scatters the drums around a centre point; the two seeds differ so that longitude and
    // latitude don't move together.
    const at: Point = [120.675 + (seededRandom(i * 3 + 1) - 0.5) * 0.24, 31.3 + (seededRandom(i * 5 + 2) - 0.5) * 0.18]
    const peak = pick([200, 500, 1000], i)
    // The eight names repeat with a branch number: index 8 is the first name again with 2, index
    // 17 the second with 3.
    const name = `苏州${pick(kitchens, i)}${i >= 8 ? `${Math.floor(i / 8) + 1}店` : ''}`
    // Every fourth drum belongs to the producer, the others to an enterprise of their own.
    const owner = i % 4 === 0 ? ownUnit : { id: `w${i}`, name, logo: picture('logo', 'fork-knife', name) }
    // The last four drums have neither owner nor code and stand for the stock. Some weigh 0, which
    // openCover refuses.
    return {
      id: `drum${i + 1}`,
      code: `YT${String(202600100 + i)}`,
      owner: i >= 48 ? undefined : owner,
      at: at.map((it) => Number(it.toFixed(6))) as Point,
      place: `苏州市${addressAt(at)}`,
      region: pick(['320508', '320505', '320571'], i),
      phone: `1385120${String(1000 + i)}`,
      weight: i % 11 === 5 ? 0 : Math.round(peak * seededRandom(i + 9) * 100) / 100,
      weighed: timestamp(-1, '08:00'),
      peak,
      isOpen: i === 6,
      followed: i % 4 === 0 ? 'DEFAULT' : i % 7 === 3 ? 'CUSTOM' : '',
      qrCode: i < 48 ? `qr${i + 1}` : undefined,
    }
  })
})

/**
 * The owner is taken over when the list is built. Assigning another owner to a drum later doesn't
 * reach its code, so a change of binding has to update both.
 */
export const codes = perWorld((world): Code[] => [
  ...drums(world).flatMap(({ id, qrCode, owner }) => (qrCode ? { id: qrCode, printedAt: `${day(-90)} 10:00:00`, owner, drum: id } : [])),
  { id: 'qr-new', printedAt: `${day(-3)} 10:00:00` },
  { id: 'qr-void', printedAt: `${day(-200)} 10:00:00`, isVoid: true },
  {
    id: 'qr-waiting',
    printedAt: `${day(-5)} 10:00:00`,
    owner: { id: 'w90', name: '苏州葑门大排档', logo: picture('logo', 'fork-knife', '葑门大排档') },
    at: [120.6412, 31.2986],
    place: '苏州市姑苏区葑门路 18 号',
    peak: 200,
  },
])

export const drumOf = (world: World, id: unknown): Drum =>
  ensureFound(
    drums(world).find((drum) => drum.id === id),
    '设备不存在',
  )

export function asDevice(drum: Drum, from?: Point): WasteOilDevice {
  const [lng, lat] = drum.at
  const followType = drum.followed && { key: drum.followed, name: drum.followed === 'DEFAULT' ? '默认关注' : '已关注' }
  // Treats the area as flat, with 95 km per degree of longitude and 111 km per degree of latitude.
  // A difference of 0.01 in both gives 950 and 1110 metres, together 1461. Without a starting
  // point there is no distance.
  const metres = from && Math.round(Math.hypot((from[0] - lng) * 95_000, (from[1] - lat) * 111_000))
  // The ratio is a fraction with four decimals here, such as 0.1235 for 61.73 of 500. The drum's
  // own waste data comes last, so it replaces the usual oil's values.
  return {
    id: drum.id,
    deviceId: drum.id,
    deviceCode: drum.code,
    deviceIotId: drum.code,
    enterpriseId: drum.owner?.id,
    enterpriseName: drum.owner?.name ?? '',
    enterpriseLogo: drum.owner?.logo,
    enterpriseAddress: drum.place,
    openingCoverStatus: cover(drum.isOpen),
    ...(followType && { followType: followType }),
    distance: metres,
    oilDrumAddress: drum.place,
    phone: drum.phone,
    address: { address: drum.place, lat, lng },
    oilRatio: Math.round((drum.weight / drum.peak) * 10000) / 10000,
    weight: drum.weight,
    oilPeakValue: drum.peak,
    oilDrumParams: 18.5,
    qrCodeId: drum.qrCode,
    qrCodeImg: drum.qrCode && picture('code', 'qr-code', labelText(drum.qrCode)),
    bindStatus: drum.owner ? { key: 'BOUND', name: '已绑定' } : { key: 'UN_BOUND', name: '未绑定' },
    useStatus: drum.isVoid ? { key: 'INVALID', name: '已作废' } : { key: 'USED', name: '使用中' },
    cannotMaintenance: drum.isVoid,
    hazardousWasteName: '废矿物油',
    hazardousWasteCategory: 'HW08废矿物油与含矿物油废物',
    hazardousWasteCode: '900-249-08',
    hazardousWasteCharacteristic: 'T，I',
    hazardousWasteForm: { key: 'LIQUIDITY', name: '液态' },
    hazardousWasteMainComponents: '烃类物质，不饱和烃',
    hazardousWasteHarmfulComponents: '石油烃，PAHs等',
    hazardousWasteNote: '必须锁紧，放在阴凉地方，切勿靠近易燃物质',
    ...drum.waste,
  }
}

/** All details of a device; its fill level is in percent here. */
export function asDetail(world: World, drum: Drum): WasteOilDevice {
  const device = asDevice(drum)
  const code = codes(world).find(({ id }) => id === drum.qrCode)
  // Turns the fraction 0.1235 into 12.35; rounding again removes floating-point noise. A stored
  // binding comes last and so replaces the default binder and date. The digital code drops the
  // four letters of the id, so drum7 ends in 000007.
  return {
    ...device,
    oilRatio: Math.round(device.oilRatio! * 10000) / 100,
    generateDate: code?.printedAt,
    iotUpdateDate: drum.weighed,
    contactsName: '周师傅',
    contactsPhone: drum.phone,
    hazardousWasteDigitalCode: `32050${drum.id.slice(4).padStart(6, '0')}`,
    ...(drum.owner && { binder: '李敏', binderEnterpriseName: '苏州澄湖精密机械有限公司', bindDate: `${day(-88)} 14:20:00` }),
    ...drum.binding,
  }
}

/** The drum of a bound code that has no device yet. */
export function waitingDrum(world: World, id: unknown): Drum | undefined {
  // Accepts the id that asScanned gives to a bound code without a device. As soon as the code has
  // a drum, this id finds nothing.
  const code = codes(world).find((it) => it.owner && !it.drum && `hand-${it.id}` === id)
  if (!code) return undefined
  const { owner, at = [120.62, 31.3], place = '', peak = 200 } = code
  // A new object on each call that isn't in the list of drums, so changes made to it are lost.
  return {
    owner,
    at,
    place,
    peak,
    qrCode: code.id,
    isOpen: false,
    followed: '' as const,
    id: '',
    code: '',
    region: '',
    phone: '',
    weight: 0,
    weighed: '',
  }
}

export function asScanned(world: World, id: unknown): WasteOilDevice {
  const code = ensureFound(
    codes(world).find((it) => it.id === id),
    '二维码不存在',
  )
  const drum = drums(world).find((it) => it.id === code.drum)
  // Spread after the device data below, so the code's own state wins: a void code shows as invalid
  // even if its drum is in use.
  const common = {
    qrCodeId: code.id,
    qrCodeImg: picture('code', 'qr-code', labelText(code.id)),
    generateDate: code.printedAt,
    useStatus: code.isVoid || drum?.isVoid ? ({ key: 'INVALID', name: '已作废' } as const) : ({ key: 'USED', name: '使用中' } as const),
  }
  if (drum) return { ...asDevice(drum), ...common }
  return {
    ...common,
    id: '',
    // Orders entered by hand need a device id, too.
    deviceId: code.owner ? `hand-${code.id}` : null,
    deviceCode: code.owner ? '' : undefined,
    enterpriseName: code.owner?.name ?? '',
    openingCoverStatus: cover(false),
    bindStatus: code.owner ? { key: 'BOUND', name: '已绑定' } : { key: 'UN_BOUND', name: '未绑定' },
    updateDeviceBind: Boolean(code.owner),
    cannotMaintenance: true,
  }
}

/** The open cover of each recycler. */
export const openCovers = perWorld(() => new Map<string, OpenCoverRecord>())

export function openCover(world: World, unit: string, id: unknown): void {
  const drum = drumOf(world, id)
  // All refusals come before the first change, so a refused call leaves drum and record untouched.
  // A recycler can have one open cover at a time.
  if (openCovers(world).has(unit)) refuse('您有未完成的开盖订单，请先处理')
  if (drum.isOpen) refuse('设备已开盖')
  if (!drum.weight) refuse('油桶为空，无法开盖')
  drum.isOpen = true
  // Keeps the weight at opening, since weigh lowers the drum's own value afterwards.
  openCovers(world).set(unit, {
    id: world.newId('oc'),
    deviceId: drum.id,
    deviceCode: drum.code,
    enterpriseName: drum.owner?.name ?? '',
    weight: drum.weight,
    gmtCreate: timestamp(),
  })
}

/** Closes the cover and removes its record. */
export function closeCover(world: World, unit: string): void {
  const open = openCovers(world).get(unit)
  // Closing without an open cover does nothing, so it may be called repeatedly.
  if (!open) return
  drumOf(world, open.deviceId).isOpen = false
  openCovers(world).delete(unit)
}

/** The first result after opening is the weight before pumping, then it falls. */
export function weigh(world: World, id: unknown): { weight: number; dataTime: string } {
  const drum = drumOf(world, id)
  const { weight, weighed } = drum
  // Taken before the drum changes, so the caller gets the previous state. With 400 kg in an open
  // drum, the first call returns 400 and stores 140, the second returns 140 and stores 49. A
  // closed drum keeps its values.
  const reading = { weight, dataTime: weighed }
  if (drum.isOpen) {
    drum.weight = Math.round(weight * 0.35 * 100) / 100
    // Times have whole seconds, and the reading must be later than the opening.
    const nextTime = new Date(Date.now() + 1000)
    drum.weighed = `${day()} ${[nextTime.getHours(), nextTime.getMinutes(), nextTime.getSeconds()].map((it) => String(it).padStart(2, '0')).join(':')}`
  }
  return reading
}

const wastes = ['废矿物油', '含油抹布', '废润滑油', '废液压油', '废乳化液', '油水混合物', '含油污泥', '废切削液']
/**
 * Blocks of 24 entries share a category, from HW08 to HW17. The first entry has the code that
 * asDevice shows for the usual oil; entry 49 has the same middle part but ends in 10, so the codes
 * stay unique.
 */
export const hazardousWastes: HazardousWaste[] = Array.from({ length: 240 }, (_, i) => ({
  category: `HW${String(8 + Math.floor(i / 24)).padStart(2, '0')}${pick(['废矿物油与含矿物油废物', '油/水、烃/水混合物', '精馏残渣'], Math.floor(i / 24))}`,
  code: i ? `900-${String(200 + i)}-${String(8 + Math.floor(i / 24)).padStart(2, '0')}` : '900-249-08',
  name: pick(wastes, i),
  characteristic: pick(['T，I', 'T', 'T/In'], i),
}))

/**
 * Ids start at w200, clear of those of the drum owners. The list is shared by all worlds, so its
 * entries must not be changed.
 */
export const otherEnterprises = companies
  .slice(0, 18)
  .map((name, i): NonNullable<Drum['owner']> => ({ id: `w${200 + i}`, name, logo: picture('logo', 'buildings', name) }))

/** The enterprises for bindings and contracts. The first one has users who can log in. */
export const partners = (world: World, side: string) => [ownerOf(people(world).units.find(({ id }) => id === side)!), ...otherEnterprises]

/**
 * Keeps the enterprises whose name contains the word and drops the logo.
 */
export const asOptions = (enterprises: typeof otherEnterprises, word = ''): OilEnterprise[] =>
  enterprises.filter(({ name }) => name.includes(word)).map(({ id, name: enterpriseName }) => ({ id, enterpriseName }))
