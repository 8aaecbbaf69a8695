/*
 * Loads what belongs to an order and derives from it the current stage and the tip for the user.
 */
import { quiet } from '@/http/endpoints'
import type { PayStage } from '@/http/groups/market'
import type { MarketOrder, StageEvaluation, StageEvent } from '@/http/groups/order'

/** An order with all its data, loaded at the same time. */
export interface OrderRecord {
  order: MarketOrder
  /**
   * Must keep its order: `currentStage` picks by position, so number 1 is index 0.
   */
  stages: PayStage[]
  events: StageEvent[]
  comments: StageEvaluation[]
}

export async function loadOrder({ api }: HelperObject, id: string): Promise<OrderRecord> {
  const { getOrderDetail, getOrderPaySteps, getOrderPayEvents, getOrderComments } = api.order
  // If one request fails, the whole load rejects, so a record is never partly filled.
  const [order, stages, events, comments] = await Promise.all([
    getOrderDetail([id], quiet),
    getOrderPaySteps([id], quiet),
    getOrderPayEvents([id], quiet),
    getOrderComments([id], quiet),
  ])
  return { order, stages, events, comments }
}

/** Undefined if the order is beyond its last stage. */
export const currentStage = ({ order, stages }: OrderRecord): PayStage | undefined => stages[order.currentStage - 1]

export function tipFor(record: OrderRecord): string {
  const key = record.order.status?.key
  if (key === 'TO_BE_PAY') return '甲方支付资金后，在阶段成果确认达成后，资金才会支付给乙方。'
  // The stage name is left out if there is no current stage.
  return key === 'TO_BE_SETTLED' ? `乙方向您发来${currentStage(record)?.chinaNum ?? ''}确认结算提醒，请进行确认~` : ''
}
