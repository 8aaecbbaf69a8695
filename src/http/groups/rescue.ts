import { asReceived, asList, asRecord, type EndpointGroup } from '../endpoints'
import type { EnumPair } from './others'
import type { PaymentResponses } from './qfPay'

/** New, accepted, arrived (or the repair has begun), finished, cancelled. The server spells the third one so. */
export type TaskStatus = 'PENDING' | 'RECEIVED' | 'ARRAVIED' | 'FINISH' | 'CANCEL'

export interface RescuePlace {
  address?: string
  lat: number
  lng: number
}

/** One line of a bill. */
export interface ExpenseLine {
  name: string
  num: number | string
  unitPrice: number
  totalPrice: number
}

/** An item of a bill, and what it consists of. */
export interface ExpenseItem {
  skuExpensesDetail: ExpenseLine
  expensesDetail?: ExpenseLine[]
}

export interface RescueOrder {
  rescueOrderItemVOS?: { skuName: string; sellQuantity: number; unitPrice: number; subTotal: number; skuExpensesDetail?: ExpenseLine[] }[]
  otherPrice?: number
  totalPrice?: number
  discountPrice?: number
  paymentPrice?: number
  paymentStatus?: EnumPair<'UNPAID' | 'PAID'>
  remark?: string
  rescueTradeVO?: { id: string; dispatchId: string; payStatus: EnumPair<'TO_BE_PAID' | 'PAID' | 'CANCEL'> }
}

export interface RescueComment {
  comprehensiveGrade: number
  attitudeGrade: number
  effectiveGrade: number
  qualityGrade: number
  priceGrade: number
  context?: string
  /** File ids joined by ",". */
  pic?: string
}

/** A task of a worker. */
export interface RescueTask {
  id: string
  planStatus: EnumPair<TaskStatus>
  gmtCreate: string
  /** Kilometres. */
  airlineDistance?: number | string
  dispatchId: string
  rescueResourceVo?: { resourceName: string; place?: RescuePlace; bizExt?: { pic?: string } }
  dispatchInfoVo: {
    eventNumber: string
    phone: string
    personName?: string
    gmtCreate: string
    fromType?: EnumPair
    /** The status of the whole event. */
    planStatus: EnumPair<TaskStatus>
    placeType?: EnumPair
    carInfo?: { carNo: string; dangerousCar?: boolean; carTypeEnum?: EnumPair }[]
    placeInfo?: { eventPlace?: RescuePlace; section?: string; direction?: string; place?: string; startStake?: string; endStake?: string }
    [more: string]: unknown
  }
  planInfo?: { subEventStatus: TaskStatus; subEventStatusEnum?: EnumPair; time: string; pic?: string; mapInfo?: RescuePlace }[]
  /** The companions; `withPersonDtos` contains all possible ones. */
  allContexts?: { name: string; identityId?: string }[]
  withPersonDtos?: { identityId: string; name: string }[]
  rescueOrderVO?: RescueOrder
  rescueCommentVO?: RescueComment
}

export interface RescueResource {
  resourceName: string
  resourceSecondTypeName: string
  /** 1 is idle. */
  state: number
  bizExt?: { type?: string; pic?: string }
  ext1?: { name: string }
}

/** A good, a service or an asset that a rescue may use up. */
export interface SkuRecord {
  skuId: string
  skuName: string
  skuType: 'GOODS' | 'SERVICE' | 'PROPERTY'
  stock: number
  amount: number
  priceUnit?: string
  skuPic?: string
  brand?: string
  specifications?: string
  mark?: string
  number?: number
}
/** A package of several, or a single one. */
export interface RescueSku {
  mealItemId?: string
  mealItemName?: string
  mealItemAmount?: number
  skuPic?: string
  mealSkuInfos?: SkuRecord[]
  single?: SkuRecord
  number?: number
  checked?: boolean
}

/** A repair shop or a car park near the scene. */
export interface Recommendation {
  id: string
  name: string
  address: string
  /** Metres. */
  distance: number
  coordinate: { lat: number; lng: number }
  images?: string
  grade?: number
  businessTime?: string
}
/** The average grades from all comments on a shop. */
export type ShopGrades = Partial<
  Record<'serviceAttitudeGrade' | 'serviceQualityGrade' | 'serviceEffectiveGrade' | 'servicePriceGrade' | 'totalGrade', number>
>
export interface ShopComment {
  commenterLogo?: string
  commenterName: string
  grade: number
  commentDate: string
  context: string
  itemNames?: string[]
  /** File ids joined by ",". */
  uploadImages?: string
}

export interface RescueResponses extends PaymentResponses {
  getWorkStatus: EnumPair
  getMyResource: RescueResource[]
  getMyTasks: { aaData?: RescueTask[]; iTotalRecords: number }
  getDispatchInfo: RescueTask
  getPassSkuByUnitId: { records: RescueSku[]; total: number }
  getExpensesBySkuList: { totalExpenses: number; skuExpensesDetails?: ExpenseItem[] }
  baseData: { enumName: string; enumDetails: EnumPair[] }[]
  getMapKey: { mapKey: string; secretKey?: string; webApi: string }
  getDispatchOrgVoApi: { id?: string }
  getMaintenanceShopListApi: Recommendation[]
  getParkLotListApi: Recommendation[]
  getMaintenanceShopDetailApi: { serviceNum?: number; items?: RescueSku[]; comments?: ShopComment[] }
  getMaintenanceShopAllCommentApi: ShopGrades & { comments: { records: ShopComment[]; total: number } }
}

export const rescue = {
  gets: [
    asList(['getMaintenanceShopListApi', '/v2/digital/mall/model/custom/getMaintenanceShopList']),
    ['getDispatchOrgVoApi', '/v2/digital/mall/model/custom/getDispatchOrgVo/{0}'],
    asList(['getParkLotListApi', '/v2/digital/mall/model/custom/getParkLotListList']),
    ['getMaintenanceShopDetailApi', '/v2/digital/mall/model/custom/getMaintenanceShopDetail/{0}'],
    ['getModelMenu', '/v2/digital/mall/role/mode_6408825e35b4b65f8100e093/my_menu'],
    ['getMaintenanceShopAllItemsApi', '/v2/digital/mall/model/custom/getMaintenanceShopAllItems'],
    ['getMaintenanceShopAllCommentApi', '/v2/digital/mall/model/custom/getMaintenanceShopAllComment'],
    ['getPassSkuByUnitId', '/v2/digital/mall/rescue/skumanager/getPassSkuByUnitId'],
    asReceived(['getExpensesBySkuList', '/v2/digital/mall/rescue/public/service/getExpensesBySkuList']),
    ['getPaymentInfo', '/clear/payment/{0}/{1}/runtime_info'],
    ['getPayStateInfo', '/clear/payment/actions/id/state_info'],
  ],
  posts: [
    ['getWorkStatus', '/v2/digital/mall/rescue/task/work_status/{0}'],
    asList(['getMyResource', '/v2/digital/mall/rescue/resourcesettle/my_resource/{0}']),
    ['clockIn', '/v2/digital/mall/rescue/task/clock_in/{0}'],
    ['clockOut', '/v2/digital/mall/rescue/task/clock_out/{0}'],
    ['getMyTasks', '/v2/digital/mall/rescue/task/my_task/{0}?pageSize={1}&pageNum={2}&frontEnd=mobile&systemid={3}'],
    ['receiveOrder', '/v2/digital/mall/rescue/task/receive_order/{0}/{1}'],
    asRecord(['getDispatchInfo', '/v2/digital/mall/rescue/dispatch/sub_info_rescue_worker/{0}/{1}']),
    ['postArriveScene', '/v2/digital/mall/rescue/task/arrive_scene/{0}'],
    ['repairReceiveOrder', '/v2/digital/mall/rescue/task/repair_receive_order/{0}/{1}'],
    ['srartToRepair', '/v2/digital/mall/rescue/task/srart_to_repair/{0}/{1}'],
    ['taskReviewed', '/v2/digital/mall/rescue/task/con_task/{0}'],
    ['repairRefuseOrder', '/v2/digital/mall/rescue/task/repair_refuse_order/{0}/{1}'],
    ['finishTask', '/v2/digital/mall/rescue/task/finish_task/{0}'],
    ['finishRepair', '/v2/digital/mall/rescue/task/finish_repair/{0}/{1}'],
    asList(['baseData', '/v2/digital/mall/rescue/base_data/enums']),
    ['getMapKey', '/v2/digital/mall/rescue/base_data/gaode_map_key/{0}'],
    ['applyResources', '/v2/digital/mall/rescue/task/new_or_exchange/{0}/{1}?msgType={2}&resourceType={3}'],
  ],
} as const satisfies EndpointGroup
