import type { TradingEnterprise } from '@/store/state'
import type { BizMenu } from './bizs'
import type { PaymentResponses } from './qfPay'
import { asReceived, asList, asRecord, type EndpointGroup } from '../endpoints'
import type { EnumPair } from './others'

/** A trade model and its sides; `isEnter`: the enterprise has joined this side. */
export interface InitModel {
  id: string
  classificationVOList: { id: string; isEnter: boolean }[]
}

/** A region in the tree of regions. */
export interface Region {
  id: string
  name: string
  parentId: string
  /** The name by which the map service finds it. */
  city?: string
}
export type ProcessCategory = Omit<Region, 'city'>
export interface Choice {
  key: string
  value: string
}

/**
 * 1 waits for a factory, 2 for the picking, 3 is in production, 4 waits for the delivery, 5 for the payment, 6 is finished, 7 cancelled.
 */
export type TradeStatus = 1 | 2 | 3 | 4 | 5 | 6 | 7
type Pair<Key = number> = EnumPair<Key>

export interface TradingOrderRow {
  id: string
  enterpriseName: string
  orderStatus: Pair<TradeStatus> | null
  money: number
  gmtCreate: string
  deliveryDate: string
  pickingOrderDate?: string
  /** 0 to 1 */
  progress?: number | string
  enterpriseId: string
}

/** `nameRows` sets `shownName`, which differs between rows with the same process. */
interface NamedRow {
  technologyName: string
  shownName?: string
}

/** A process of an order. */
export interface OrderTechnology extends NamedRow {
  technologyId: string
  semiFinishedProductsQuantity: number
  feedbackQuantityPerformed: number
  feedbackTime?: string | null
}

export interface OrderProgress {
  progress: number
  lastFeedBackDate: string
  technologyList: (NamedRow & {
    processedQuantity: number
    unProcessQuantity: number
    deliveryQuantity: number
    unDeliveryQuantity: number
  })[]
}

export interface OfferedPickingDay {
  resPickingDate: string
  pickingTimeList: { resStartPickingTime: string; resEndPickingTime: string }[]
}

export interface PickingRecord {
  id: string
  /** 1: the factory has to choose a time; 2: it has chosen one. */
  status: 1 | 2
  /** 1 both sides sign on the phone, 2 the customer uploads the signed paper. */
  confirmType?: Pair<1 | 2>
  address: string
  contactsName: string
  contactsPhone: string
  startPickingDate: string
  endPickingDate: string
  pickingDate?: string
  pickingPeopleName?: string
  pickingPeoplePhone?: string
  /** The pictures of the picking bill. */
  voucher: string[] | null
  /** Who has confirmed for the customer (`clientId`) and signed for the factory (`serviceId`). */
  clientId: string | null
  serviceId: string | null
}

export interface TradingDelivery {
  deliveryId: string
  /** 1 in transit, 2 waits for the inspection, 3 for the payment, 4 is paid. */
  deliveryStatus: Pair<1 | 2 | 3 | 4>
  deliveryDetail: (NamedRow & { technologyId: string; deliveryQuantity: number })[]
  deliveryMoney: number
  applyDate: string
  deliveryDate?: string
  deliveryAddress?: string
  /** The trade order for its payment. */
  tradeId?: string
  tradeOrderGmtCreate?: string
}

export interface TradingOrder {
  id: string
  orderStatus: { key?: TradeStatus; name: string } | null
  /** 1 包工包料, 2 包工: the customer supplies the materials. */
  type: Pair<1 | 2>
  /** 1 账期支付, 2 现款支付 */
  payType: Pair<1 | 2>
  settlePeriod?: number
  money: number
  gmtCreate: string
  deliveryDate: string
  receiveDate?: string
  cancelDate?: string
  technologyCriterion: string[]
  agreement?: string
  planIdList: string[]
  invoiceInfo?: { receiptType?: string; receiptSpace?: string; receiptUrl?: string } | null
  enterpriseId: string
  enterpriseName: string
  enterpriseAddress: string
  enterpriseContactsPhone: string
  enterpriseLogo?: string
  serviceEnterpriseId: string | null
  serviceEnterpriseName?: string
  contactsPhone?: string
  serviceEnterpriseLogo?: string
  address?: string
  pickingOrderInfoVO: PickingRecord | null
  processInfoVOList?: TradingDelivery[]
  feedBackVo?: OrderProgress
  technologyList?: OrderTechnology[]
  /** 1 not begun, 2 begun, 3 rated. */
  inspectionStatus: number
  grade: number | null
  canApplyInvoice: boolean
}

export interface Material {
  id?: string
  name: string
  specification: string
  quantity: number
  unit: string
  /** The quantity for one piece. */
  onceWastage: number
  mark?: string
}

interface TechnologyWork {
  id: string
  semiFinishedProductsName: string
  semiFinishedProductsQuantity: number
  unitPrice: number
  totalPrice: number
  deliveryDate: string
  materialList: Material[]
}
/** A process in an order. */
export interface TechnologyRow extends TechnologyWork {
  technologyName: Choice
}
/** A process in a plan or a demand. */
export interface PlanTechnology extends TechnologyWork {
  name: Choice
}

/** The initial values of a new order. */
export interface OrderBase {
  enterpriseId: string
  enterpriseName: string
  serviceEnterpriseId: string | null
  serviceEnterpriseName?: string
  orderId: string
  payType?: Pair<1 | 2>[]
  technologyCriterion?: string[]
  technologyVOList?: TechnologyRow[]
}
export interface DispatchedOrder extends OrderBase {
  type?: Pair
  settlePeriod?: number
}

export interface FactoryMediaGroup {
  name: string
  photo: string[]
  video: string[]
}

/** A rating of a factory. */
export interface OutsourceScore {
  id: string
  userInfo: { avatar?: string; nickname: string }
  gmtCreate: string
  grade: number
  serviceQuality?: boolean
  serviceManner?: boolean
  deliverySpeed?: boolean
  comment: string
  attachment: string[]
}

/** A factory as maps and lists show it. */
export interface ServiceEnterprise {
  enterpriseId: string
  enterpriseName: string
  enterpriseAddress: string
  /** Kilometres from the phone's position, if that is known. */
  distance?: number
  grade: number
  enterprisePhoto: string[]
  deliveryType: Pair[]
  payType: Pair<1 | 2>[]
  enterpriseScale?: Pair
  lng: number
  lat: number
}
export interface ServiceEnterpriseDetail extends ServiceEnterprise {
  enterpriseVideo: string[]
  contactsPhone: string
  isCollect: boolean
  equipmentVos: FactoryMediaGroup[]
  technologyVos: FactoryMediaGroup[]
  categoryScoreVos: Record<string, OutsourceScore[]>
  outsourceScoreVos: OutsourceScore[]
}

export interface ProductionPlan {
  id: string
  productName: string
  specification: string
  quantity: number
  deliveryDate: string
  gmtCreate: string
  /** 3 not begun, 1 under way, 2 done. */
  status: Pair<1 | 2 | 3>
  mattersNeedAttention?: string
  technologyCriterion?: string[]
  technologyVoS?: PlanTechnology[]
}

export interface DemandQuote {
  enterpriseId: string
  enterpriseLogo?: string
  enterpriseName: string
  quoted: number
  quotedId: string
}
/** A published demand. The customer gets all quotes, a factory only its own. */
export interface PoolDemand {
  orderId: string
  productName: string
  deliveryDate: string
  gmtCreate: string
  enterpriseName: string
  enterprisePhone: string
  isAssign: boolean
  unitPrice?: number
  quantity?: number
  fixPrice: number
  quotedQuantity: number
  /** The factory's own quote. */
  quotedPrice?: number
  quotedListVos: DemandQuote[]
}
export interface PoolDemandDetail {
  clientEnterpriseName: string
  payType: Pair<1 | 2>
  accountingPeriodSetting?: number
  type: Pair<1 | 2>
  deliveryDate: string
  technology: PlanTechnology
  technologyCriterion: string[]
}

export interface RolePerson {
  id: string
  code?: string
  name: string
  phone: string
}

/** The buyer's details on an invoice. */
export interface InvoiceTitle {
  titleType: 'ENTERPRISE' | 'PERSONAL'
  receiptTitle: string
  taxpayerId: string
  accountsBank: string
  bankCardNo: string
  enterpriseAddress: string
  enterprisePhone: string
  receiptAmount?: string
}

export interface TradingResponses extends PaymentResponses {
  /** The address of the preview picture, by the file id of a video. */
  videoKeys: Record<string, string>
  getAllInitModelList4Page: { aaData?: InitModel[] }
  getFactoryModelMenus: Pick<BizMenu, 'id'>[] | null
  getEnterpriseIdInTrading: TradingEnterprise
  getTop: { id: string }
  getList: Region[]
  getById2Top: string[]
  getCategoryList: ProcessCategory[]
  getCategoryLeafByEcId: Choice[]
  getTechonlogyList: TechnologyRow[]
  getServiceEnterpriseList: { aaData?: ServiceEnterprise[]; iTotalRecords: number }
  getServiceEnterpriseDetailById: ServiceEnterpriseDetail
  getCanQuoteFactoryList: (ServiceEnterprise & { id?: string; name?: string })[]
  getWarehouseList: ServiceEnterprise[]
  getRequirementPoolList: PoolDemand[]
  getRequirementPoolDetail: PoolDemandDetail
  getProcessPlanList: ProductionPlan[]
  getProcessPlanDetail: ProductionPlan
  createOrderBaseInfo: OrderBase
  createQrOrderBaseInfo: OrderBase
  getDispatchOrderInfo: DispatchedOrder
  getOrderList: { aaData?: TradingOrderRow[]; iTotalRecords: number }
  getOrderDetail: TradingOrder
  roleByIdentity: { name: string }[]
  rolePersons: RolePerson[]
  getPickingUsedTime: { scheduledDateList: string[]; resPickingDate: OfferedPickingDay[] }
  orderVoucher: { voucher?: string[] } | null
  /** The file of the picking bill, when it is signed on the phone. */
  pickingType: string | null
  /** This and the next one are pictures as data URLs. */
  createQRCodeByOrder: string
  createEnterpriseQRCode: string
  receiptInfo: (InvoiceTitle & { id: string }) | null
  sendTradeOrder: { tradeOrderId: string; gmtCreate: string }
}

export const trading = {
  gets: [
    ['space', '/space/{0}'],
    ['getTop', '/administrativeRegion/getTop'],
    asList(['getList', '/administrativeRegion/getList']),
    ['getCityByIds', '/administrativeRegion/getByIds'],
    asList(['getCategoryList', '/v2/digital/mall/service/category/{0}/list']),
    asList(['getTechonlogyList', '/v2/digital/mall/outsource/find/factory/getTechnologyList/{0}/{1}']),
    ['getEnterpriseIdInTrading', '/v2/digital/mall/model/biz/info'],
    asRecord(['getServiceEnterpriseDetailById', '/v2/digital/mall/outsource/find/factory/getServiceEnterpriseDetailById/{0}/{1}/{2}']),
    asList(['getRequirementPoolList', '/v2/digital/mall/order/operation/getRequirementPoolList/{0}']),
    asRecord(['getRequirementPoolDetail', '/v2/digital/mall/order/operation/getRequirementPoolDetail/{0}']),
    ['getAllInitModelList4Page', '/v2/digital/mall/model/biz/getAllInitModelList4Page?pageSize=9999&pageNum=1'],
    ['getFactoryModelMenus', '/v2/digital/mall/role/mode_64b8ae3ef8b54039438591ab/my_menu'],
    asList(['getCanQuoteFactoryList', '/v2/digital/mall/outsource/find/factory/getCollectEnterpriseList/{0}']),
    asList(['getProcessPlanList', '/v2/digital/mall/outsource/find/factory/getProcessPlanList/{0}']),
    asRecord(asReceived(['getProcessPlanDetail', '/v2/digital/mall/outsource/find/factory/getProcessPlanDetailById/{0}'])),
    ['getMaterialList', '/v2/digital/mall/outsource/find/factory/getMaterialList/{0}'],
    ['createOrderBaseInfo', '/v2/digital/mall/order/operation/createOrderBaseInfo/{0}/{1}'],
    asList(['getWarehouseList', '/v2/digital/mall/outsource/find/factory/getEnterpriseWarehouseList/{0}']),
    asRecord(['getOrderDetail', '/v2/digital/mall/order/operation/getOrderDetail/{0}']),
    ['getOrderPicking', '/v2/digital/mall/outsource/schedule/picking/obtain/{0}'],
    ['getPickingUsedTime', '/v2/digital/mall/outsource/schedule/picking/schedule/{0}/{1}'],
    ['getPersonsByRoleId', '/v2/digital/mall/order/operation/resourcePerson/{0}'],
    ['getRoles', '/v2/digital/mall/role/mode_64b8ae3ef8b54039438591ab/org_roles'],
    ['createQRCodeByOrder', '/v2/digital/mall/order/operation/createQRCodeByOrder/{0}'],
    ['getPaymentInfo', '/clear/payment/{0}/{1}/runtime_info'],
    ['getPayStateInfo', '/clear/payment/actions/id/state_info'],
    ['createEnterpriseQRCode', '/v2/digital/mall/order/operation/createEnterpriseQRCode/{0}'],
    asList(['getCategoryLeafByEcId', '/v2/digital/mall/service/category/{0}/leaf/list']),
    asList(['getById2Top', '/administrativeRegion/getById2Top']),
    asRecord(['getDispatchOrderInfo', '/v2/digital/mall/order/operation/getDispatchOrderInfo/{0}']),
    ['receivingOrder', '/v2/digital/mall/order/operation/receivingOrder/{0}/{1}'],
    ['getServiceOrgList', '/v2/digital/mall/outsource/enterprise/serviceOrgListByPerson'],
    asList(['roleByIdentity', '/v2/digital/mall/other/getRoleByIdentity']),
    ['createQrOrderBaseInfo', '/v2/digital/mall/order/operation/createQrOrderBaseInfo/{0}'],
    asList(['rolePersons', '/v2/digital/mall/other/resourcePersonByModelRoleId/{0}/{1}']),
    ['receiptInfo', '/v2/digital/mall/order/operation/getReceiptInfo/{0}'],
    ['receiptDetail', '/v2/digital/mall/order/operation/getReceiptDetail/{0}'],
  ],
  posts: [
    ['getServiceEnterpriseList', '/v2/digital/mall/outsource/find/factory/getServiceEnterpriseList'],
    ['createdOrder', '/v2/digital/mall/order/operation/createOrder'],
    ['addCollect', '/v2/digital/mall/outsource/find/factory/add/collect/{0}/{1}/{2}'],
    ['cancelCollect', '/v2/digital/mall/outsource/find/factory/cancelCollect/{0}/{1}/{2}'],
    ['quotedPrice', '/v2/digital/mall/order/operation/quotedPrice'],
    ['createProcessPlan', '/v2/digital/mall/outsource/find/factory/create/processPlan/{0}'],
    ['updateProcessPlan', '/v2/digital/mall/outsource/find/factory/update/processPlan/{0}'],
    ['pickingInitiate', '/v2/digital/mall/outsource/schedule/picking/initiate'],
    ['pickingSchedule', '/v2/digital/mall/outsource/schedule/picking/schedule'],
    ['pickingConfirm', '/v2/digital/mall/outsource/schedule/picking/confirm'],
    ['startInspection', '/v2/digital/mall/outsource/sample/send/message/{0}'],
    ['sampleInspection', '/v2/digital/mall/outsource/sample/inspection'],
    ['dispatchOrder', '/v2/digital/mall/order/operation/dispatchOrder'],
    ['cancelPublish', '/v2/digital/mall/order/operation/cancelDispatchOrder/{0}/{1}'],
    ['deliveryApply', '/v2/digital/mall/outsource/delivery/apply'],
    ['deliveryConfirm', '/v2/digital/mall/outsource/delivery/confirm'],
    ['deliveryScore', '/v2/digital/mall/outsource/delivery/score'],
    ['videoKeys', '/v2/digital/mall/other/getVideoKeys'],
    ['sendTradeOrder', '/v2/digital/mall/order/operation/sendTradeOrder?deliveryIds={0}'],
    ['cancelDispatchOrder', '/v2/digital/mall/order/operation/cancelDispatchOrder/{0}/{1}'],
    ['getOrderList', '/v2/digital/mall/order/operation/getOrderList?pageNum={0}&pageSize={1}'],
    ['pickingType', '/v2/digital/mall/outsource/schedule/picking/confirm/{0}/{1}'],
    ['feedback', 'v2/digital/mall/outsource/feedback/add/information'],
    ['orderVoucher', '/v2/digital/mall/outsource/schedule/picking/getPickingOrderVoucher/{0}'],
    ['confirmSign', '/v2/digital/mall/outsource/schedule/picking/confirmSign/{0}/{1}/{2}'],
    ['applyInvoice', '/v2/digital/mall/order/operation/applyInvoice'],
    ['cancelPay', '/v2/digital/mall/outsource/earnings/cancelPay/{0}'],
    ['saveOrderScore', '/v2/digital/mall/order/operation/saveOrderScore'],
  ],
} as const satisfies EndpointGroup
