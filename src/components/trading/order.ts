import type { TradeStatus, TradingDelivery, TradingOrder } from '@/http/groups/trading'
import { chinaNow } from '@/shell/clock'
import { timeFormat } from '@/utils/datetime'
import { fileAddress } from '@/utils/space'

export type Role = '工艺员' | '生产负责人' | '仓库管理员' | '业务员' | '质检员' | '财务'

/** Whether a person has one of these roles. */
export const hasRole = (personRoleList: readonly { name: string }[], ...roles: Role[]): boolean =>
  personRoleList.some(({ name }) => (roles as string[]).includes(name))

/** The order statuses, with their names in the lists of each side. */
const states: Record<TradeStatus, { name: string; factory?: string; colour: string }> = {
  1: { name: '待接单', colour: '#5ad8a6' },
  2: { name: '待领料', colour: '#3270ff' },
  3: { name: '加工中', factory: '生产中', colour: '#f6bd15' },
  4: { name: '待收货', colour: '#6cc9ec' },
  5: { name: '待支付', factory: '待收款', colour: '#e96452' },
  6: { name: '交易成功', colour: '#ff9844' },
  7: { name: '交易取消', colour: '#797b88' },
}
const statuses = Object.keys(states).map(Number) as TradeStatus[]

/** Grey for an unknown status. */
export const colourOf = (status: TradeStatus): string => (states[status] ?? states[7]).colour

/** The tabs of the order list; 0 is for all. */
export const orderTabs = (isFactory: boolean): { key: TradeStatus | 0; name: string }[] => [
  { key: 0, name: '全部' },
  ...statuses.map((key) => ({ key, name: factoryName(states[key].name, isFactory) })),
]

function factoryName(name: string, isFactory: boolean): string {
  const other = isFactory && Object.values(states).find((state) => state.name === name)?.factory
  return other || name
}

/** The status name on the order page. Everything that depends on the status compares this name. */
export const statusName = ({ orderStatus }: Pick<TradingOrder, 'orderStatus'>, isFactory: boolean): string =>
  orderStatus ? factoryName(orderStatus.name, isFactory) : '待接单'

/** The steps of an order. Materials are handed over only if the customer supplies them. */
export function stepsOf(status: string, type: TradingOrder['type'] | undefined, isFactory: boolean): string[] {
  if (status === '交易取消') return ['待接单', '交易取消']
  return statuses.filter((key) => key !== 7 && (key !== 2 || type?.key === 2)).map((key) => factoryName(states[key].name, isFactory))
}

/** "2026-05-06 09:00" becomes the hour "2026-05-06 09:00~10:00". */
export function hourFrom(start: string | undefined): string {
  if (!start) return ''
  const hour = Number.parseInt(start.split(' ')[1] ?? '', 10)
  return Number.isNaN(hour) ? start : `${start}~${String(hour + 1).padStart(2, '0')}:00`
}

export const dayOf = (moment: string | undefined): string => (moment ? timeFormat(moment) : '')

/** The enterprise on the other side of an order. */
export interface Counterpart {
  serviceEnterpriseId: string | null
  enterpriseName?: string
  address?: string
  contactsPhone?: string
  logo: string
}

export function counterpartOf(order: TradingOrder, isFactory: boolean): Counterpart {
  const { serviceEnterpriseId } = order
  const [enterpriseName, address, contactsPhone, logo] = isFactory
    ? [order.enterpriseName, order.enterpriseAddress, order.enterpriseContactsPhone, order.enterpriseLogo]
    : [order.serviceEnterpriseName, order.address, order.contactsPhone, order.serviceEnterpriseLogo]
  return { serviceEnterpriseId, enterpriseName, address, contactsPhone, logo: logo ? fileAddress(logo) : '' }
}

/** Delivered quantity of one process, whether it has arrived or not. Servers also send numbers as texts. */
export const deliveredOf = (deliveries: readonly TradingDelivery[] | undefined, technologyId: string): number =>
  (deliveries ?? [])
    .flatMap(({ deliveryDetail }) => deliveryDetail ?? [])
    .filter((row) => row.technologyId === technologyId)
    .reduce((sum, { deliveryQuantity }) => sum + Number(deliveryQuantity ?? 0), 0)

/** The deliveries that one trade order pays. */
export interface TradePaymentGroup {
  tradeOrderGmtCreate: string
  tradeId: string
  orderId: string
  list: TradingDelivery[]
}

/** Milliseconds until a trade order expires; 0 if it has. */
export function timeToPay({ tradeOrderGmtCreate }: Pick<TradePaymentGroup, 'tradeOrderGmtCreate'>): number {
  const end = Date.parse((tradeOrderGmtCreate ?? '').replace(' ', 'T')) + 30 * 60_000
  return Math.max(0, end - chinaNow()) || 0
}

/** For the customer, deliveries that wait for the payment of one trade order share a card. */
export function cardsOf(list: readonly TradingDelivery[], orderId: string, isFactory: boolean) {
  const groups = new Map<string, TradePaymentGroup>()
  const singles: TradingDelivery[] = []
  for (const delivery of list) {
    const { tradeId, tradeOrderGmtCreate = '', deliveryStatus } = delivery
    if (isFactory || !tradeId || deliveryStatus?.key !== 3) {
      singles.push(delivery)
      continue
    }
    const group = groups.get(tradeId) ?? { tradeOrderGmtCreate, tradeId, orderId, list: [] }
    group.list.push(delivery)
    groups.set(tradeId, group)
  }
  return { groups: [...groups.values()], singles }
}
