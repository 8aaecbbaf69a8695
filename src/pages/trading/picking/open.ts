import type { PickingRecord } from '@/http/groups/trading'
import { definePageApi } from '@/shell/page-api'
import type { TimeChoiceDay } from './hours'

/** A page that ends with its step. */
interface PageEvents {
  successSend: undefined
}

/** The customer offers days on which his materials can be fetched. */
export const pickingInit = definePageApi<{ orderId: string; address?: string }, PageEvents>('/pages/trading/picking/picking-init')

/** The factory books an hour; the record also names the customer. */
export const pickingSchedule = definePageApi<{ orderId: string; pickingInfo: PickingRecord & { enterpriseId: string } }, PageEvents>(
  '/pages/trading/picking/picking-schedule',
)

/** The customer confirms that the materials are gone; `type` of the query is "online" or "hand". `voucher` holds the pictures of the bill. */
export const pickingConfirm = definePageApi<{ orderId: string; voucher?: string[] | null }, PageEvents>(
  '/pages/trading/picking/picking-confirm',
)

export interface PickingBill {
  /** It may be signed. */
  canEdit?: boolean
  orderId?: string
  /** "server" when the factory signs; then `pickingId` says what. */
  signRole?: 'server'
  pickingId?: string
  title?: string
  /** The pictures to show. */
  voucher?: string[] | null
  /** The standard picture in place of `voucher`. */
  defaultArguments?: boolean
}

/** Shows the pages of a bill, which may be signed; the customer's signature comes back as a file id. */
export const pickingBill = definePageApi<PickingBill, { successSend: string | undefined }>('/pages/trading/picking/picking-bill')

/** The hours of each day of a range; `callDateList` is what was chosen before. */
export const pickingTimes = definePageApi<{ callDateList?: TimeChoiceDay[] }, { successSend: TimeChoiceDay[] }>(
  '/pages/trading/picking/picking-time-choose',
)

/** Lets somebody sign; the answer is the file of the signature. */
export const pickingSign = definePageApi<object, { successSend: string }>('/pages/trading/picking/picking-sign')
