import { dayOf, deliveredOf, hasRole, statusName, type Role } from '@/components/trading/order'
import type { TradingOrder } from '@/http/groups/trading'
import { chinaNow } from '@/shell/clock'

export type OrderAction =
  | 'doCancel'
  | 'showQrcode'
  | 'startPicking'
  | 'confirmPicking'
  | 'choosePicking'
  | 'schedulePicking'
  | 'signPicking'
  | 'rateSample'
  | 'startInspection'
  | 'report'
  | 'deliver'
  | 'rate'
  | 'applyInvoice'
  | 'toPay'

export interface OrderButton {
  txt: string
  method: OrderAction
  color?: string
  /** Asked before it is done. */
  msg?: string
}

interface Rule extends Omit<OrderButton, 'color'> {
  at: string[]
  side: 'customer' | 'factory'
  roles: Role[]
  when?: (order: TradingOrder) => boolean
  color?: (order: TradingOrder) => string
}

/** Everything that was ordered is reported as done. */
const isProcessed = ({ technologyList = [] }: TradingOrder): boolean =>
  technologyList.every((it) => Number(it.feedbackQuantityPerformed) === Number(it.semiFinishedProductsQuantity))

/** Everything that was ordered has been sent; what is still on its way counts. */
const isDelivered = ({ technologyList = [], processInfoVOList }: TradingOrder): boolean =>
  technologyList.every(
    ({ technologyId, semiFinishedProductsQuantity }) => semiFinishedProductsQuantity <= deliveredOf(processInfoVOList, technologyId),
  )

/** No days have been offered for the picking, or they have passed and none was booked. */
const needsPickingDays = ({ pickingOrderInfoVO: picking }: TradingOrder): boolean =>
  !picking || (picking.status === 1 && Date.parse(`${dayOf(picking.endPickingDate)}T24:00`) <= chinaNow())

/** How a booked picking is confirmed: on the phone, by hand, or as the customer has yet to choose. */
function confirmation({ pickingOrderInfoVO: picking }: TradingOrder): 'given' | 'open' | undefined {
  if (picking?.status !== 2) return undefined
  const { confirmType, clientId } = picking
  return confirmType?.key === 2 || (confirmType?.key === 1 && !clientId) ? 'given' : 'open'
}

const planners: Role[] = ['工艺员', '生产负责人']
const underWay = ['加工中', '生产中', '待收货']

const rules: Rule[] = [
  {
    at: ['待接单'],
    side: 'customer',
    roles: planners,
    txt: '取消派单',
    method: 'doCancel',
    msg: '请确认是否取消派单',
    color: ({ serviceEnterpriseId }) => (serviceEnterpriseId ? '#d9363e' : '#5d5f6b'),
  },
  { at: ['待接单'], side: 'customer', when: (it) => !it.serviceEnterpriseId, roles: planners, txt: '查看二维码', method: 'showQrcode' },
  {
    at: ['待领料'],
    side: 'customer',
    when: needsPickingDays,
    roles: ['生产负责人'],
    txt: '发起领料',
    method: 'startPicking',
  },
  {
    at: ['待领料'],
    side: 'customer',
    when: (it) => confirmation(it) === 'given',
    roles: ['仓库管理员'],
    txt: '确认领料',
    method: 'confirmPicking',
  },
  {
    at: ['待领料'],
    side: 'customer',
    when: (it) => confirmation(it) === 'open',
    roles: ['仓库管理员'],
    txt: '确认领料',
    method: 'choosePicking',
  },
  {
    at: ['待领料'],
    side: 'factory',
    when: (it) => it.pickingOrderInfoVO?.status === 1,
    roles: ['业务员'],
    txt: '预约领料',
    method: 'schedulePicking',
  },
  {
    at: ['待领料'],
    side: 'factory',
    when: ({ pickingOrderInfoVO: it }) => Boolean(it && it.status !== 1 && it.confirmType?.key === 1 && !it.serviceId),
    roles: ['业务员'],
    txt: '确认领料',
    method: 'signPicking',
  },
  { at: underWay, side: 'customer', when: (it) => it.inspectionStatus === 2, roles: ['质检员'], txt: '样品质检', method: 'rateSample' },
  {
    at: underWay,
    side: 'factory',
    when: (it) => it.inspectionStatus === 1,
    roles: ['业务员'],
    txt: '发起样品质检',
    method: 'startInspection',
    msg: '是否发起样品质检',
  },
  {
    at: ['加工中', '生产中'],
    side: 'factory',
    when: (it) => it.inspectionStatus === 3 && !isProcessed(it),
    roles: ['业务员'],
    txt: '加工反馈',
    method: 'report',
  },
  {
    at: underWay,
    side: 'factory',
    when: (it) => it.inspectionStatus === 3 && !isDelivered(it),
    roles: ['业务员'],
    txt: '交货',
    method: 'deliver',
  },
  { at: ['交易成功'], side: 'customer', when: (it) => !it.grade, roles: planners, txt: '评价', method: 'rate' },
  { at: ['交易成功'], side: 'customer', when: (it) => it.canApplyInvoice, roles: planners, txt: '申请开票', method: 'applyInvoice' },
]

/** What somebody can do with an order in its present state. */
export function buttonsFor(
  order: TradingOrder,
  isFactory: boolean,
  personRoleList: readonly { name: string }[],
  payIds: readonly string[] = [],
): OrderButton[] {
  const status = statusName(order, isFactory)
  const side = isFactory ? 'factory' : 'customer'
  const buttons = rules
    .filter(
      (rule) =>
        rule.side === side && rule.at.includes(status) && hasRole(personRoleList, ...rule.roles) && (!rule.when || rule.when(order)),
    )
    .map(({ txt, method, msg, color }) => ({ txt, method, msg, color: color?.(order) }))
  return buttons.length || !payIds.length ? buttons : [{ txt: '支付', method: 'toPay' }]
}
