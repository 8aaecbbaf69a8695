import type { DispatchedOrder, OrderBase, PoolDemand, PoolDemandDetail, TechnologyRow, TradingOrder } from '@/http/groups/trading'
import type { EnumPair } from '@/http/groups/others'
import type { TradingEnterprise } from '@/store/state'

/** 1 sends an order to one factory, 2 creates an order to accept by QR code, 3 publishes a demand, 4 accepts an order. */
export type OrderType = 1 | 2 | 3 | 4

export interface Choice {
  key: string
  value: number
}

export const choices = {
  payType: [
    { key: '账期支付', value: 1 },
    { key: '现款支付', value: 2 },
  ],
  accountingPeriodSetting: [7, 15, 30, 45, 60, 90].map((value) => ({ key: `T+${value}`, value })),
  type: [
    { key: '包工包料', value: 1 },
    { key: '包工', value: 2 },
  ],
  publishMode: [
    { key: '公开发布', value: 1 },
    { key: '指定派单', value: 2 },
  ],
} satisfies Record<string, Choice[]>
export type ChoiceField = keyof typeof choices
export type Choices = Record<ChoiceField, Choice[]>

/** The options of each field. Those that the order specifies replace the defaults. */
export function choicesOf({ payType, type }: Partial<Pick<DispatchedOrder, 'payType' | 'type'>>): Choices {
  const toChoices = (pairs: EnumPair<number>[]): Choice[] => pairs.map(({ key: value, name: key }) => ({ key, value }))
  return { ...choices, ...(payType?.length && { payType: toChoices(payType) }), ...(type && { type: toChoices([type]) }) }
}

/** The terms of an order. */
export interface Basics extends Partial<Record<ChoiceField, number>> {
  /** The customer's name. */
  name: string
  clientEnterpriseId: string
  /** The factory's name. */
  serveName: string
  serviceEnterpriseId: string
  codeId: string
  /** The factories that can see a demand. */
  visibleEnterprise: string[]
}

export const newBasics = (): Basics => ({
  name: '',
  clientEnterpriseId: '',
  serveName: '',
  serviceEnterpriseId: '',
  codeId: '',
  visibleEnterprise: [],
  payType: undefined,
  accountingPeriodSetting: undefined,
  type: undefined,
  publishMode: undefined,
})

export const fromBase = ({
  enterpriseId,
  enterpriseName,
  serviceEnterpriseId,
  serviceEnterpriseName,
  orderId,
}: OrderBase): Partial<Basics> => ({
  name: enterpriseName,
  clientEnterpriseId: enterpriseId,
  serveName: serviceEnterpriseName ?? '',
  serviceEnterpriseId: serviceEnterpriseId ?? '',
  codeId: orderId,
})

/** An order that is accepted by QR code has no factory yet: the user's enterprise is filled in. */
export function fromDispatched(order: DispatchedOrder, own: Pick<TradingEnterprise, 'id' | 'name'>): Partial<Basics> {
  const factory = order.serviceEnterpriseId ? {} : { serveName: own.name, serviceEnterpriseId: own.id }
  const settlePeriod = Number(order.settlePeriod)
  return {
    ...fromBase(order),
    ...factory,
    type: order.type?.key,
    payType: order.payType?.[0]?.key,
    accountingPeriodSetting: settlePeriod || undefined,
  }
}

/** The request body that creates an order or a demand. */
export function toOrderRequest(
  orderType: OrderType,
  { name: _, ...basics }: Basics,
  technologies: readonly TechnologyRow[],
  technologyCriterion: string[],
) {
  const isPublic = basics.publishMode === 1
  return {
    orderType,
    ...basics,
    visibleEnterprise: isPublic ? null : [...basics.visibleEnterprise],
    technologyIdList: technologies.map(({ id }) => id),
    technologyCriterion: [...technologyCriterion],
  }
}
export type OrderRequest = ReturnType<typeof toOrderRequest>

type Terms = Pick<TradingOrder, 'type' | 'payType' | 'technologyCriterion'>
const termsOf = ({ type, payType, technologyCriterion }: Terms, period: number | undefined, request: OrderRequest) => ({
  type: type.key,
  payType: payType.key,
  // Only orders on account have a payment period, but the request may contain one.
  accountingPeriodSetting: payType.key === 1 ? period : request.accountingPeriodSetting,
  technologyCriterion,
})

/** A stored order under the field names of the request, for comparison. */
export const orderAsSubmitted = (order: TradingOrder, request: OrderRequest) => ({
  ...request,
  ...termsOf(order, order.settlePeriod, request),
  codeId: order.id,
  clientEnterpriseId: order.enterpriseId,
  serviceEnterpriseId: order.serviceEnterpriseId,
  technologyIdList: order.technologyList?.map(({ technologyId }) => technologyId),
})

/** The same for a demand. The server doesn't return which factories can see it. */
export const demandAsSubmitted = ({ isAssign }: PoolDemand, demand: PoolDemandDetail, request: OrderRequest) => ({
  ...request,
  ...termsOf(demand, demand.accountingPeriodSetting, request),
  publishMode: isAssign ? 2 : 1,
  visibleEnterprise: null,
  technologyIdList: [demand.technology.id],
})
