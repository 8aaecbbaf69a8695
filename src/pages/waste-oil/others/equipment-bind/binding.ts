import type { Rule, Rules } from '@/corvex-ui/components/d-form/rules'
import type { OilPlace, WasteOilDevice } from '@/http/groups/wasteOil'

/** The default: nearly all waste is of this type. */
const usualWaste = {
  hazardousWasteName: '废矿物油',
  hazardousWasteCategory: 'HW08废矿物油与含矿物油废物',
  hazardousWasteCode: '900-249-08',
  hazardousWasteCharacteristic: 'T，I',
  hazardousWasteForm: 'LIQUIDITY',
  hazardousWasteMainComponents: '烃类物质，不饱和烃',
  hazardousWasteHarmfulComponents: '石油烃，PAHs等',
  hazardousWasteNote: '必须锁紧，放在阴凉地方，切勿靠近易燃物质',
}

export const newBinding = (qrCodeId?: string) => ({
  deviceId: '',
  address: { lat: '', lng: '', address: '' } as OilPlace,
  enterpriseId: '',
  oilPeakValue: '',
  qrCodeId,
  ...usualWaste,
})
export type Binding = ReturnType<typeof newBinding>

/** The format of positions from the map. */
const formatDegrees = (value: string | number) => value && Number(value).toFixed(6)

/** The stored binding of a device. The response may lack the device's id. */
export function bindingOf(device: WasteOilDevice, deviceId: string): Binding {
  const { address, lat, lng } = device.address ?? { lat: '', lng: '' }
  const texts = Object.keys(newBinding()).map((field) => [field, String(device[field as keyof WasteOilDevice] ?? '')])
  return {
    ...(Object.fromEntries(texts) as unknown as Binding),
    deviceId: device.deviceId || deviceId,
    address: { lat: formatDegrees(lat), lng: formatDegrees(lng), address },
    // Stays a number, so that a typed "800.50" counts as equal.
    oilPeakValue: (device.oilPeakValue ?? '') as string,
    hazardousWasteForm: device.hazardousWasteForm?.key ?? '',
  }
}

const requiredRule = (message: string): Rule => ({ required: true, message })
const boundRules: Rules = {
  address: { validator: (_, place: OilPlace) => Boolean(place.lat), message: '请选择油桶新地址' },
  oilPeakValue: [
    { required: true, type: 'number', message: '请输入储油峰值' },
    { validator: (_, kilograms) => Number(kilograms) > 1 && Number(kilograms) < 99_999_999, message: '储油峰值范围1~99999999' },
  ],
}
const newRules: Rules = {
  ...boundRules,
  enterpriseId: requiredRule('请选择企业'),
  hazardousWasteName: [requiredRule('请输入废物名称'), { max: 30, message: '不能超过30个字符' }],
  hazardousWasteForm: requiredRule('请选择废物形态'),
  hazardousWasteCategory: requiredRule('请选择废物类别'),
  hazardousWasteCode: requiredRule('请选择废物代码'),
  hazardousWasteCharacteristic: requiredRule('选择废物代码后自动带出'),
  hazardousWasteMainComponents: requiredRule('请输入主要成分'),
  hazardousWasteHarmfulComponents: requiredRule('请输入有害成分'),
}

/** For a bound code, only the fields that can still be changed are checked. */
export const rulesOf = (isBound: boolean): Rules => (isBound ? boundRules : newRules)
