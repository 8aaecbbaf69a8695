/*
 * Holds the input, checks and request of an application to move, repair or scrap a device. The
 * input is one flat object: it starts empty, can take over a refused application, and is turned
 * into a request body with the fields of its type. The description and media in it belong to the
 * selected type, while those of the other types wait in `aside`. The type also selects the
 * validation rules and the texts in `kinds`.
 */
import type { Rule, Rules } from '@/corvex-ui/components/d-form/rules'
import type { DeviceMaintenance, MaintenanceType, OilPlace } from '@/http/groups/wasteOil'

/**
 * An address change leaves `reason` and `photos` empty, because it is described by the new
 * address.
 */
interface Kind {
  text: string
  /** Tells where the platform's decision is shown. */
  tip: string
  /** Labels of the description and the photos. */
  reason: string
  photos: string
}

const auditHint = (what: string) => `注：您可通过我的-设备管理处查看${what}审批`
export const kinds: Record<MaintenanceType, Kind> = {
  ADDRESS_CHANGE: {
    text: '地址更换',
    tip: '注：请等待平台审批通过后，再移动设备地址。您可通过我的-设备管理处查看审批情况。',
    reason: '',
    photos: '',
  },
  REPAIR: { text: '设备报修', tip: auditHint('报修'), reason: '故障描述', photos: '故障' },
  INVALID: { text: '设备报废', tip: auditHint('报废'), reason: '作废原因', photos: '现场' },
}
/**
 * Checks own keys, so that an inherited name such as "toString" isn't taken for a type. A missing
 * or unknown key becomes an address change.
 */
export const toMaintenanceType = (key?: string): MaintenanceType =>
  key && Object.hasOwn(kinds, key) ? (key as MaintenanceType) : 'ADDRESS_CHANGE'

/**
 * A function rather than a constant, so that applications don't share one object that the user's
 * input changes.
 */
const emptyPlace = (): OilPlace => ({ address: '', lat: '', lng: '' })
const emptyReason = () => ({ desc: '', imgList: [] as string[], videoList: [] as string[] })
export const newApplication = (type: MaintenanceType) => ({
  type,
  deviceId: '',
  newAddress: emptyPlace(),
  ...emptyReason(),
  /** Input for the other types, restored when the user switches back. */
  aside: {} as Partial<Record<MaintenanceType, ReturnType<typeof emptyReason>>>,
  /** The refused application that is submitted again. */
  deviceMaintenanceId: '',
})
export type Application = ReturnType<typeof newApplication>

/**
 * Puts the current input aside and brings back that of the new type. With "leak" entered for
 * REPAIR, switching to INVALID stores it in `aside.REPAIR` and empties the description; switching
 * back restores it.
 */
export function changeType(application: Application, type: MaintenanceType): void {
  const { desc, imgList, videoList, aside } = application
  // Has to come before the assignment below, which overwrites both the type used as key and the
  // input.
  aside[application.type] = { desc, imgList, videoList }
  Object.assign(application, { type, ...(aside[type] ?? emptyReason()) })
}

/**
 * Leaves out the type and the videos, which the caller must get elsewhere. Without a map position
 * the address text is dropped too, so the rule for the new address makes the user choose again.
 */
export function applicationOf({ id, deviceId, desc, imgList, newAddress, newAddressMap }: DeviceMaintenance): Partial<Application> {
  const place = newAddressMap ? { ...newAddressMap, address: newAddress } : emptyPlace()
  return { deviceMaintenanceId: id, deviceId, desc: desc ?? '', imgList: imgList ?? [], newAddress: place }
}

/** Contains only the fields of the selected type. */
export function toRequestBody({ type, deviceId, deviceMaintenanceId, newAddress, desc, imgList, videoList }: Application): object {
  const typeFields = type === 'ADDRESS_CHANGE' ? { newAddress } : { desc, imgList, videoList }
  return { deviceId, type, ...(deviceMaintenanceId && { deviceMaintenanceId }), ...typeFields }
}

export function rulesOf(type: MaintenanceType): Rules {
  const reason: Rule = { required: true, message: `请输入${kinds[type].reason}` }
  // The latitude decides: an address text without a position doesn't pass.
  const place: Rule = { validator: (_, { lat }: OilPlace) => Boolean(lat), message: '请选择油桶新地址' }
  return {
    type: { required: true, message: '请选择管理类型' },
    deviceId: { required: true, message: '请选择设备' },
    ...(type === 'ADDRESS_CHANGE' ? { newAddress: place } : { desc: reason }),
  }
}

/** Whether a stored application is under review and has the same content. */
export function isSameApplication(stored: DeviceMaintenance, { type, deviceId, newAddress, desc, imgList }: Application): boolean {
  if (stored.auditStatus?.key !== 'AUDITING' || stored.type?.key !== type || stored.deviceId !== deviceId) return false
  // Lists are compared as joined text, so the order of the photos counts, and a missing list
  // equals an empty one.
  if (type !== 'ADDRESS_CHANGE') return stored.desc === desc && String(stored.imgList ?? []) === String(imgList)
  const { lat, lng } = stored.newAddressMap ?? {}
  // Compared as numbers, so "30.50" equals 30.5. A missing position gives NaN, which equals
  // nothing, and the result is false.
  return stored.newAddress === newAddress.address && Number(lat) === Number(newAddress.lat) && Number(lng) === Number(newAddress.lng)
}
