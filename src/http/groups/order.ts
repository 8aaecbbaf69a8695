import type { CooperationGoods, PayStage } from './market'
import type { EnumPair } from './others'
import { asList, asRecord, type EndpointGroup } from '../endpoints'

export type OrderType = 'SERVICE' | 'GOODS' | 'EXPERT'

/** The first two are offers that wait for the buyer; they become orders under the same id. */
export type MarketOrderStatus =
  'BUYER_TO_BE_ALLOCATED' | 'BUYER_TO_BE_SIGN' | 'TO_BE_PAY' | 'UNDER_WAY' | 'TO_BE_SETTLED' | 'ENDED' | 'CANCELLED'

/** A variant on the card of an order; the picture is a market file id. */
export interface OrderSku {
  id: string
  picture: string
  skuName: string
  skuSpecifications: CooperationGoods['skuSpecifications']
}

/** The pictures and files are market file ids. */
export interface OrderReceipt {
  bizOrderStateName: string
  logisticsOrderNo: string
  logisticsCompany: string
  remark: string
  receiptPic: string[]
  receiptFile: string[]
  createDate: string
}

/** An order as lists show it. */
export interface MarketOrderRow {
  id: string
  name: string
  status: EnumPair<MarketOrderStatus>
  skuVOList?: OrderSku[]
  amount: number
}

export interface MarketOrder extends MarketOrderRow {
  code: string
  /** The current pay stage, counted from 1. */
  currentStage: number
  canCancel: boolean
  /** The requirement that led to the order. */
  demandId?: string
  gmtCreate: string
  /** The buyer. */
  partyAName: string
  partyAEnterpriseLocation: string
  partyALinkman: string
  partyAPhone: string
  /** The provider; an expert has no enterprise. */
  partyBName: string
  partyBEnterpriseId?: string
  partyBEnterpriseLocation: string
  cityCode: string
  receiptVoList?: OrderReceipt[]
  goodsList?: CooperationGoods[]
}

/** `info` holds market file ids where `type` is "pic", "image" or "file" (in any case). */
export interface StageEventDetail {
  name: string
  info: string | string[]
  type?: string
}

export interface StageEvent {
  stageId?: string
  /** "COLLABORATE_…": before the order; "SUBMIT" and "REJECT": in a stage. */
  eventType: EnumPair
  eventTitle: string
  createDate: string
  /** By the title of the group. */
  detailInfo?: Record<string, StageEventDetail[]>
}

export interface StageEvaluation {
  stageId: string
  nodeName: string
  /** "EVALUATE" once the stage is evaluated. */
  evaluateType: EnumPair
  grade?: number
  evaluateStr?: string
  /** Market file ids. */
  img?: string[]
}

export interface OrderResponses {
  getOrderList: { records: MarketOrderRow[]; total: number }
  getOrderDetail: MarketOrder
  getOrderPaySteps: PayStage[]
  getOrderPayEvents: StageEvent[]
  getOrderComments: StageEvaluation[]
  /** The ids of the payment, for the cashier page. */
  createOrder: { orderId: string; tradeOrderId: string }
}

export const order = {
  gets: [
    ['getOrderList', '/market/portal/order/operation/order/list'],
    asRecord(['getOrderDetail', '/market/portal/order/operation/order/detail/{0}']),
    asList(['getOrderPaySteps', '/market/link/biz/stage/list/{0}']),
    asList(['getOrderPayEvents', '/market/link/biz/stage/info/{0}']),
    asList(['getOrderComments', '/market/portal/order/operation/order/evaluate/{0}']),
    ['createOrder', '/market/portal/pay/order/create/{0}'],
  ],
  posts: [
    ['cancelOrder', '/market/portal/order/operation/cancel/order/{0}'],
    ['bizFileUpload', '/market/link/biz/file/upload'],
    ['rejectSettlement', '/market/portal/biz/reject'],
    ['confirmSettlement', '/market/portal/biz/confirm/{0}'],
    ['createEvaluate', '/market/portal/evaluate/create'],
  ],
} as const satisfies EndpointGroup
