import type { TradingEnterprise } from '@/store/state'
import type { BizMenu } from './bizs'
import type { PaymentAnswers } from './qfPay'
import type { EndpointGroup } from '../endpoints'

/** A trade model with the sides on which the enterprise has settled. */
export interface InitModel {
  id: string
  classificationVOList: { id: string; isEnter: boolean }[]
}

export interface TradingAnswers extends PaymentAnswers {
  /** The picture that stands for a video, by its file id. */
  videoKeys: Record<string, string>
  getAllInitModelList4Page: { aaData: InitModel[] }
  getFactoryModelMenus: Pick<BizMenu, 'id'>[] | null
  getEnterpriseIdInTrading: TradingEnterprise
}

export const trading = {
  gets: [
    ['space', '/space/{0}'],
    ['getTop', '/administrativeRegion/getTop'],
    ['getList', '/administrativeRegion/getList'],
    ['getCityByIds', '/administrativeRegion/getByIds'],
    ['getCategoryList', '/v2/digital/mall/service/category/{0}/list'],
    ['getTechonlogyList', '/v2/digital/mall/outsource/find/factory/getTechnologyList/{0}/{1}'],
    ['getEnterpriseIdInTrading', '/v2/digital/mall/model/biz/info'],
    ['getServiceEnterpriseDetailById', '/v2/digital/mall/outsource/find/factory/getServiceEnterpriseDetailById/{0}/{1}/{2}'],
    ['getRequirementPoolList', '/v2/digital/mall/order/operation/getRequirementPoolList/{0}'],
    ['getRequirementPoolDetail', '/v2/digital/mall/order/operation/getRequirementPoolDetail/{0}'],
    ['getAllInitModelList4Page', '/v2/digital/mall/model/biz/getAllInitModelList4Page?pageSize=9999&pageNum=1'],
    ['getFactoryModelMenus', '/v2/digital/mall/role/mode_64b8ae3ef8b54039438591ab/my_menu'],
    ['getCanQuoteFactoryList', '/v2/digital/mall/outsource/find/factory/getCollectEnterpriseList/{0}'],
    ['getProcessPlanList', '/v2/digital/mall/outsource/find/factory/getProcessPlanList/{0}'],
    ['getProcessPlanDetail', '/v2/digital/mall/outsource/find/factory/getProcessPlanDetailById/{0}'],
    ['getMaterialList', '/v2/digital/mall/outsource/find/factory/getMaterialList/{0}'],
    ['createOrderBaseInfo', '/v2/digital/mall/order/operation/createOrderBaseInfo/{0}/{1}'],
    ['getWarehouseList', '/v2/digital/mall/outsource/find/factory/getEnterpriseWarehouseList/{0}'],
    ['getOrderDetail', '/v2/digital/mall/order/operation/getOrderDetail/{0}'],
    ['getOrderPicking', '/v2/digital/mall/outsource/schedule/picking/obtain/{0}'],
    ['getPickingUsedTime', '/v2/digital/mall/outsource/schedule/picking/schedule/{0}/{1}'],
    ['getPersonsByRoleId', '/v2/digital/mall/order/operation/resourcePerson/{0}'],
    ['getRoles', '/v2/digital/mall/role/mode_64b8ae3ef8b54039438591ab/org_roles'],
    ['createQRCodeByOrder', '/v2/digital/mall/order/operation/createQRCodeByOrder/{0}'],
    ['getPaymentInfo', '/clear/payment/{0}/{1}/runtime_info'],
    ['getPayStateInfo', '/clear/payment/actions/id/state_info'],
    ['createEnterpriseQRCode', '/v2/digital/mall/order/operation/createEnterpriseQRCode/{0}'],
    ['getCategoryLeafByEcId', '/v2/digital/mall/service/category/{0}/leaf/list'],
    ['getById2Top', '/administrativeRegion/getById2Top'],
    ['getDispatchOrderInfo', '/v2/digital/mall/order/operation/getDispatchOrderInfo/{0}'],
    ['receivingOrder', '/v2/digital/mall/order/operation/receivingOrder/{0}/{1}'],
    ['getServiceOrgList', '/v2/digital/mall/outsource/enterprise/serviceOrgListByPerson'],
    ['roleByIdentity', '/v2/digital/mall/other/getRoleByIdentity'],
    ['createQrOrderBaseInfo', '/v2/digital/mall/order/operation/createQrOrderBaseInfo/{0}'],
    ['rolePersons', '/v2/digital/mall/other/resourcePersonByModelRoleId/{0}/{1}'],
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
