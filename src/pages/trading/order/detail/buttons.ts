/*
 * Decides which actions a user is offered for an order. The rules form a table of status, side,
 * roles and an optional condition on the order; `buttonsFor` filters it and strips the matching
 * rules down to buttons. The helpers above the table work out progress from the order's quantities
 * and its picking. Nothing is executed here: a button only names its `method`, which the caller
 * has to carry out.
 */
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
  | 'pay'

export interface OrderButton {
  text: string
  method: OrderAction
  color?: string
  /** Text of a confirmation before the action. */
  confirmMessage?: string
}

/**
 * Here the colour is a function of the order; `buttonsFor` replaces it with the resulting string.
 */
interface Rule extends Omit<OrderButton, 'color'> {
  statuses: string[]
  side: 'customer' | 'factory'
  roles: Role[]
  condition?: (order: TradingOrder) => boolean
  color?: (order: TradingOrder) => string
}

/** The whole ordered quantity is reported as processed. */
const isProcessed = ({ technologyList = [] }: TradingOrder): boolean =>
  technologyList.every((it) => Number(it.feedbackQuantityPerformed) === Number(it.semiFinishedProductsQuantity))

/** The whole ordered quantity has been sent, whether received or not. */
const isDelivered = ({ technologyList = [], processInfoVOList }: TradingOrder): boolean =>
  technologyList.every(
    ({ technologyId, semiFinishedProductsQuantity }) => semiFinishedProductsQuantity <= deliveredOf(processInfoVOList, technologyId),
  )

/** No days have been offered for the picking, or they have passed without a booking. */
const needsPickingDays = ({ pickingOrderInfoVO: picking }: TradingOrder): boolean =>
  !picking || (picking.status === 1 && Date.parse(`${dayOf(picking.endPickingDate)}T24:00`) <= chinaNow())

/** How to confirm a booked picking. "undecided": the customer selects the mode first, also after an online signature. */
function confirmationState({ pickingOrderInfoVO: picking }: TradingOrder): 'decided' | 'undecided' | undefined {
  // Undefined matches neither of the two confirmation rules, so no confirm button appears before
  // the picking has status 2.
  if (picking?.status !== 2) return undefined
  const { confirmType, clientId } = picking
  // Type 2 is decided, and so is type 1 without a `clientId`. Type 1 with a `clientId`, or no type
  // at all, is undecided.
  return confirmType?.key === 2 || (confirmType?.key === 1 && !clientId) ? 'decided' : 'undecided'
}

const plannerRoles: Role[] = ['工艺员', '生产负责人']
const activeStatuses = ['加工中', '生产中', '待收货']

/**
 * The buttons appear in the order of these rules, and several can match at once: a '待接单' order
 * without a factory offers a planner both '取消派单' and '查看二维码'.
 */
const rules: Rule[] = [
  {
    statuses: ['待接单'],
    side: 'customer',
    roles: plannerRoles,
    text: '取消派单',
    method: 'doCancel',
    confirmMessage: '请确认是否取消派单',
    // Red once a factory is assigned, grey while the order is still open to acceptance by QR code.
    color: ({ serviceEnterpriseId }) => (serviceEnterpriseId ? '#d9363e' : '#5d5f6b'),
  },
  {
    statuses: ['待接单'],
    side: 'customer',
    condition: (it) => !it.serviceEnterpriseId,
    roles: plannerRoles,
    text: '查看二维码',
    method: 'showQrcode',
  },
  {
    statuses: ['待领料'],
    side: 'customer',
    condition: needsPickingDays,
    roles: ['生产负责人'],
    text: '发起领料',
    method: 'startPicking',
  },
  {
    statuses: ['待领料'],
    side: 'customer',
    condition: (it) => confirmationState(it) === 'decided',
    roles: ['仓库管理员'],
    text: '确认领料',
    method: 'confirmPicking',
  },
  {
    statuses: ['待领料'],
    side: 'customer',
    // Excludes the rule before it, so the customer never sees '确认领料' twice. The two differ only in
    // the action that follows.
    condition: (it) => confirmationState(it) === 'undecided',
    roles: ['仓库管理员'],
    text: '确认领料',
    method: 'choosePicking',
  },
  {
    statuses: ['待领料'],
    side: 'factory',
    condition: (it) => it.pickingOrderInfoVO?.status === 1,
    roles: ['业务员'],
    text: '预约领料',
    method: 'schedulePicking',
  },
  {
    statuses: ['待领料'],
    side: 'factory',
    // Offered after the picking has left status 1, for confirm type 1 only, and gone once
    // `serviceId` is set. An order without a picking gives false.
    condition: ({ pickingOrderInfoVO: it }) => Boolean(it && it.status !== 1 && it.confirmType?.key === 1 && !it.serviceId),
    roles: ['业务员'],
    text: '确认领料',
    method: 'signPicking',
  },
  {
    statuses: activeStatuses,
    side: 'customer',
    condition: (it) => it.inspectionStatus === 2,
    roles: ['质检员'],
    text: '样品质检',
    method: 'rateSample',
  },
  {
    statuses: activeStatuses,
    side: 'factory',
    // `inspectionStatus` gates the work: at 1 the factory starts the inspection, at 2 the customer
    // rates the sample, and at 3 reports and deliveries become possible.
    condition: (it) => it.inspectionStatus === 1,
    roles: ['业务员'],
    text: '发起样品质检',
    method: 'startInspection',
    confirmMessage: '是否发起样品质检',
  },
  {
    statuses: ['加工中', '生产中'],
    side: 'factory',
    // A quantity that was never reported becomes NaN, which equals nothing, so the work counts as
    // unprocessed. An empty list of technologies counts as processed and hides the button.
    condition: (it) => it.inspectionStatus === 3 && !isProcessed(it),
    roles: ['业务员'],
    text: '加工反馈',
    method: 'report',
  },
  {
    statuses: activeStatuses,
    side: 'factory',
    // Depends on the quantities sent, not on those reported: with 100 ordered and 60 sent the
    // button stays, and at 100 it goes.
    condition: (it) => it.inspectionStatus === 3 && !isDelivered(it),
    roles: ['业务员'],
    text: '交货',
    method: 'deliver',
  },
  { statuses: ['交易成功'], side: 'customer', condition: (it) => !it.grade, roles: plannerRoles, text: '评价', method: 'rate' },
  {
    statuses: ['交易成功'],
    side: 'customer',
    condition: (it) => it.canApplyInvoice,
    roles: plannerRoles,
    text: '申请开票',
    method: 'applyInvoice',
  },
]

/** The user's actions for an order, by its status and the user's roles. */
export function buttonsFor(
  order: TradingOrder,
  isFactory: boolean,
  personRoleList: readonly { name: string }[],
  payIds: readonly string[] = [],
): OrderButton[] {
  // The rules compare this displayed name literally, so a status text changed elsewhere must be
  // changed in the rules too, or its buttons disappear.
  const status = statusName(order, isFactory)
  const side = isFactory ? 'factory' : 'customer'
  const buttons = rules
    .filter(
      (rule) =>
        rule.side === side &&
        rule.statuses.includes(status) &&
        hasRole(personRoleList, ...rule.roles) &&
        (!rule.condition || rule.condition(order)),
    )
    .map(({ text, method, confirmMessage, color }) => ({ text, method, confirmMessage, color: color?.(order) }))
  // Payment is only a fallback: a single matching rule suppresses it, even if `payIds` has
  // entries. It depends on neither status, side nor roles.
  return buttons.length || !payIds.length ? buttons : [{ text: '支付', method: 'pay' }]
}
