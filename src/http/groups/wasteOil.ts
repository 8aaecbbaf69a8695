import { asList, asRecord, type EndpointGroup } from '../endpoints'
import type { EnumPair } from './others'

export interface OilPage<Row> {
  records: Row[]
  total: number
}
export interface OilPlace {
  address?: string
  lat: string | number
  lng: string | number
}

/** A drum with a weighing lid, and its QR code; also the result of scanning that code. */
export interface WasteOilDevice {
  id: string
  enterpriseName: string
  enterpriseLogo?: string
  openingCoverStatus: EnumPair<'OPEN' | 'CLOSE'>
  /** Missing when the device is not followed. */
  followType?: EnumPair<'DEFAULT' | 'CUSTOM'>
  /** Metres. */
  distance?: number
  oilDrumAddress?: string
  /** The number that users see. */
  deviceIotId?: string
  phone?: string
  address?: OilPlace
  /** 0 to 1 */
  oilRatio?: number
  weight?: number
  qrCodeId?: string
  qrCodeImg?: string
  deviceId?: string | null
  deviceCode?: string
  enterpriseAddress?: string
  generateDate?: string
  bindStatus?: EnumPair<'UN_BOUND' | 'BOUND'>
  useStatus?: EnumPair<'USED' | 'INVALID'>
  /** A bound code that has no weighing device yet. */
  updateDeviceBind?: boolean
  cannotMaintenance?: boolean
  enterpriseId?: string
  oilPeakValue?: number | string
  /** The weight of the empty drum, in kilograms. */
  oilDrumParams?: number
  iotUpdateDate?: string
  contactsName?: string
  contactsPhone?: string
  binder?: string
  binderEnterpriseName?: string
  bindDate?: string
  hazardousWasteName?: string
  hazardousWasteCategory?: string
  hazardousWasteCode?: string
  hazardousWasteCharacteristic?: string
  hazardousWasteForm?: EnumPair
  hazardousWasteDigitalCode?: string
  hazardousWasteMainComponents?: string
  hazardousWasteHarmfulComponents?: string
  hazardousWasteNote?: string
}

/** An open cover; the record ends when an order is created from it. */
export interface OpenCoverRecord {
  id: string
  deviceId: string
  deviceCode: string
  enterpriseName: string
  /** Kilograms when the cover was opened. */
  weight: number
  gmtCreate: string | number
}

export type OilOrderStatus = 'UN_PAID' | 'PAID' | 'FINISHED'
export interface WasteOilOrder {
  id: string
  status: EnumPair<OilOrderStatus>
  produceEnterpriseName: string
  produceEnterpriseLogo?: string
  recoveryEnterpriseName: string
  recoveryEnterpriseLogo?: string
  /** Kilograms. */
  weight: number
  gmtCreate: string
  totalPrice: number
  /** Weighed by hand; replaces `weight`. */
  recordWeight?: number | null
  deviceCode?: string
  deviceOperatorName?: string
  oilAddress?: string
  openCoverWeight?: number
  closeCoverWeight?: number
  hazardousWasteName?: string
  hazardousWasteCategory?: string
  hazardousWasteCode?: string
  hazardousWasteForm?: EnumPair
  signature?: string
  mark?: string
  goodsName?: string
  payDate?: string
  canOnlinePay?: boolean
  tradeOrderId?: string
  invoiceImg?: string[]
  invoiceAttachment?: string
  invoiceAttachmentName?: string
  invoiceMark?: string
  invoicePerson?: string
  invoiceDate?: string
}

/** Yuan, kilograms and counts of the enterprise's orders. */
export type WasteOilOrderIncome = Record<
  'income' | 'unPaidIncome' | 'recycle' | 'unPaidRecycle' | 'transfersNum' | 'unPaidTransfersNum' | 'unPaidNum' | 'paidNum' | 'finishedNum',
  number
>

export type MaintenanceType = 'ADDRESS_CHANGE' | 'REPAIR' | 'INVALID'
export interface DeviceMaintenance {
  id: string
  type: EnumPair<MaintenanceType>
  auditStatus: { key: 'AUDITING' | 'PASS' | 'UNPASS'; wasteOilName: string }
  enterpriseName: string
  creator: string
  creatorLogo?: string
  gmtCreate: string
  deviceId: string
  deviceIotId: string
  nowAddress?: string
  newAddress?: string
  newAddressMap?: OilPlace
  desc?: string
  imgList?: string[]
  rejectReason?: string
}

export interface WasteOilContract {
  id: string
  code: string
  enterpriseName: string
  enterpriseLogo?: string
  attachment?: string
  attachmentName?: string
  /** Bytes. */
  attachmentSize?: number
  marks?: string
  imgList: string[]
  gmtCreate: string
}

export interface WasteOilLedger {
  id: string
  hazardousWasteCode: string
  hazardousWasteName: string
  hazardousWasteCategory: string
  hazardousWasteCharacteristic: string
  hazardousWasteFormEnum: EnumPair
  totalGeneration: number
  totalEntrustedUtilization: number
  totalSelfUtilization: number
  totalInventory: number
  gmtModified: string
}
export interface LedgerEntry {
  deviceId: string
  gmtCreate: string
  generation: number
  entrustedUtilization: number
  selfUtilization: number
  inventory: number
  batchNumber: string
  orderId: string
  relationOrderNo: string
  remark: string
}

export interface OilRegion {
  id: string
  name: string
  children?: OilRegion[]
}
export interface OilEnterprise {
  id: string
  enterpriseName: string
}
export interface HazardousWaste {
  category: string
  code: string
  name: string
  characteristic: string
}

export interface WasteOilResponses {
  getDeviceList: OilPage<WasteOilDevice>
  getOptionalDeviceList: { id: string; deviceCode: string; enterpriseName?: string; address?: OilPlace }[]
  getDeviceInfo: WasteOilDevice
  getScanCodeDetail: WasteOilDevice
  getInvalidCodeDetail: WasteOilDevice
  getOptionalEnterprise: OilEnterprise[]
  geContracttOptionalEnterprise: OilEnterprise[]
  getOptionalHazardousWaste: HazardousWaste[]
  getContractList: OilPage<WasteOilContract>
  checkIsCanAddContract: boolean
  deviceMaintenanceList: OilPage<DeviceMaintenance>
  deviceMaintenanceDetail: DeviceMaintenance
  deviceMaintenanceNum: { auditNum: number; passNum: number; unPassNum: number }
  orderIncomeNum: WasteOilOrderIncome
  getOrderList: OilPage<WasteOilOrder>
  getOrderDetail: WasteOilOrder
  getDeviceWeight: { weight: number; dataTime: string }
  getRoleList: { name: string }[]
  getLedgerDetail: OilPage<LedgerEntry>
  getLedgerList: OilPage<WasteOilLedger>
  getRegionByCurrentEnterprise: OilRegion[]
  getOpenTempData: OpenCoverRecord | null
  /** Yuan per tonne. */
  getSevenDayAverageUnitPrice: number
  getNinetyDayOrderStatistics: Record<string, { averageUnitPrice: number; minimumUnitPrice: number; maximumUnitPrice: number }>
  baseData: { enumName: string; enumDetails: EnumPair[] }[]
}

export const wasteOil = {
  gets: [
    ['space', '/space/{0}'],
    ['getOrgUnitList', '/v2/digital/mall/wasteoil/enterprise/getOrgUnitList'],
    ['wxRegister', '/weChatApplet/login/weChatAppletLogin'],
    ['getDeviceList', '/v2/digital/mall/wasteoil/device/getDeviceList'],
    asList(['getOptionalDeviceList', '/v2/digital/mall/wasteoil/device/getOptionalDeviceList']),
    asRecord(['getDeviceInfo', '/v2/digital/mall/wasteoil/device/getDeviceInfo/{0}']),
    ['regionTop', '/administrativeRegion/getTop'],
    ['regionList', '/administrativeRegion/getList'],
    asList(['geContracttOptionalEnterprise', '/v2/digital/mall/wasteoil/contract/getOptionalEnterprise']),
    ['getContractList', '/v2/digital/mall/wasteoil/contract/getContractList'],
    ['deviceMaintenanceList', '/v2/digital/mall/wasteoil/device/getDeviceMaintenanceList'],
    asRecord(['getScanCodeDetail', '/v2/digital/mall/wasteoil/qrcode/getScanCodeDetail/{0}']),
    asList(['getOptionalEnterprise', '/v2/digital/mall/wasteoil/device/getOptionalEnterprise']),
    asRecord(['deviceMaintenanceDetail', '/v2/digital/mall/wasteoil/device/getDeviceMaintenanceDetail/{0}']),
    ['deviceMaintenanceNum', '/v2/digital/mall/wasteoil/device/getDeviceMaintenanceNumVo'],
    ['orderIncomeNum', '/v2/digital/mall/wasteoil/order/getOrderIncome'],
    ['getOrderList', '/v2/digital/mall/wasteoil/order/getOrderList'],
    asRecord(['getOrderDetail', '/v2/digital/mall/wasteoil/order/getOrderDetail/{0}']),
    ['getDeviceWeight', '/v2/digital/mall/wasteoil/device/getDeviceWeight/{0}'],
    ['getRoleList', '/v2/digital/mall/wasteoil/enterprise/getRoleList'],
    ['checkIsCanAddContract', '/v2/digital/mall/wasteoil/contract/checkIsCanAddContract'],
    asRecord(['getInvalidCodeDetail', '/v2/digital/mall/wasteoil/qrcode/getInvalidCodeDetail/{0}']),
    asList(['getOptionalHazardousWaste', '/v2/digital/mall/wasteoil/device/getOptionalHazardousWaste']),
    ['getLedgerDetail', '/v2/digital/mall/wasteoil/ledger/getLedgerDetail'],
    ['getLedgerList', '/v2/digital/mall/wasteoil/ledger/getList'],
    asList(['getRegionByCurrentEnterprise', '/v2/digital/mall/wasteoil/device/getRegionByCurrentEnterprise']),
    ['getOpenTempData', '/v2/digital/mall/wasteoil/order/getOpenTempData'],
    ['getModeMenu', '/v2/digital/mall/role/mode_655ec06ff901502b4e826172/my_menu'],
    ['getSevenDayAverageUnitPrice', '/v2/digital/mall/wasteoil/order/getSevenDayAverageUnitPrice'],
    ['getNinetyDayOrderStatistics', '/v2/digital/mall/wasteoil/order/getNinetyDayOrderStatistics'],
  ],
  posts: [
    ['wxLogin', '/weChatApplet/login/getOpenIdByRescueCode'],
    ['followDevice', '/v2/digital/mall/wasteoil/device/followDevice?deviceId={0}&follow={1}'],
    ['createContract', '/v2/digital/mall/wasteoil/contract/createContract'],
    ['deleteContract', '/v2/digital/mall/wasteoil/contract/deleteContract/{0}'],
    ['deviceMaintenance', '/v2/digital/mall/wasteoil/device/deviceMaintenance'],
    asList(['baseData', '/v2/digital/mall/wasteoil/base_data/enums']),
    ['deviceBindCheck', '/v2/digital/mall/wasteoil/device/deviceBindCheck'],
    ['deviceBind', '/v2/digital/mall/wasteoil/device/deviceBind'],
    ['createOrder', '/v2/digital/mall/wasteoil/order/createOrder'],
    ['openDevice', '/v2/digital/mall/wasteoil/device/openDevice/{0}'],
    ['uploadInvoice', '/v2/digital/mall/wasteoil/order/uploadInvoice'],
    ['updateDeviceBind', '/v2/digital/mall/wasteoil/device/updateDeviceBind'],
    ['offlinePayOrder', '/v2/digital/mall/wasteoil/order/orderPay/{0}'],
    ['removeOpenTempData', '/v2/digital/mall/wasteoil/order/removeOpenTempData/{0}'],
  ],
} as const satisfies EndpointGroup
