/*
 * Prepares a waste oil order for display: the rows around the signature and the actions offered to
 * the viewer. Both are derived from the order passed in, and the actions also from the viewer's
 * side. The recovered weight falls back to `weight` when `recordWeight` is missing or 0.
 */
import type { WasteOilOrder } from '@/http/groups/wasteOil'
import { roundDecimals } from '@/utils/decimal'

/**
 * A row without text stays in the list; the payment time is the exception and is left out until it
 * exists.
 */
export interface Row {
  label: string
  text?: string | number | null
}

/** The rows above and below the signature. */
export const rowsOf = (order: WasteOilOrder): { before: Row[]; after: Row[] } => ({
  before: [
    { label: '设备ID', text: order.deviceCode },
    { label: '设备厂商', text: order.deviceOperatorName },
    { label: '油桶地址', text: order.oilAddress },
    { label: '初始油量(kg)', text: roundDecimals(order.openCoverWeight, 2) },
    { label: '剩余油量(kg)', text: roundDecimals(order.closeCoverWeight, 2) },
    { label: '回收重量(kg)', text: roundDecimals(order.recordWeight || order.weight, 2) },
    { label: '废物名称', text: order.hazardousWasteName },
    { label: '废物类别', text: order.hazardousWasteCategory },
    { label: '废物代码', text: order.hazardousWasteCode },
    { label: '废物形态', text: order.hazardousWasteForm?.name },
  ],
  after: [
    { label: '备注', text: order.mark },
    { label: '创建时间', text: order.gmtCreate },
    { label: '服务名称', text: order.goodsName },
    ...(order.payDate ? [{ label: '订单支付时间', text: order.payDate }] : []),
  ],
})

export type OrderAction = 'payOffline' | 'payOnline' | 'invoice'
interface Side {
  isRecycler: boolean
  isProducer: boolean
}

/** The next actions of this side; the last one is the main action. */
export function actionsOf({ status, canOnlinePay }: WasteOilOrder, { isRecycler, isProducer }: Side): OrderAction[] {
  // A recycler with an unpaid order gets offline payment, and online payment after it as the main
  // action if the order allows that. Other combinations, including a missing status, fall through
  // to the invoice check below.
  if (status?.key === 'UN_PAID' && isRecycler) return canOnlinePay ? ['payOffline', 'payOnline'] : ['payOffline']
  return status?.key === 'PAID' && isProducer ? ['invoice'] : []
}
