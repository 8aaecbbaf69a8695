import type { PickingRecord } from '@/http/groups/trading'
import { definePageApi } from '@/shell/page-api'
import type { TimeChoiceDay } from './hours'

/** "successSend": the step was submitted. */
interface PageEvents {
  successSend: undefined
}

/** The customer offers days for collecting the materials. */
export const pickingInit = definePageApi<{ orderId: string; address?: string }, PageEvents>('/pages/trading/picking/picking-init')

/** The factory books an hour; `enterpriseId` is the customer. */
export const pickingSchedule = definePageApi<{ orderId: string; pickingInfo: PickingRecord & { enterpriseId: string } }, PageEvents>(
  '/pages/trading/picking/picking-schedule',
)

/** The customer confirms that the materials were collected; `type` of the query is "online" or "hand". `voucher`: file ids of the bill. */
export const pickingConfirm = definePageApi<{ orderId: string; voucher?: string[] | null }, PageEvents>(
  '/pages/trading/picking/picking-confirm',
)

export interface PickingBill {
  /** The bill can be signed. */
  canEdit?: boolean
  orderId?: string
  /** "server" if the factory signs; `pickingId` is required then. */
  signRole?: 'server'
  pickingId?: string
  title?: string
  /** File ids of the pictures. */
  voucher?: string[] | null
  /** Shows the standard picture instead of `voucher`. */
  defaultArguments?: boolean
}

/** Shows a bill, which can be signed. Returns the file id of the customer's signature. */
export const pickingBill = definePageApi<PickingBill, { successSend: string | undefined }>('/pages/trading/picking/picking-bill')

/** Lets the user set the time slots of each day; `callDateList` is the previous selection. */
export const pickingTimes = definePageApi<{ callDateList?: TimeChoiceDay[] }, { successSend: TimeChoiceDay[] }>(
  '/pages/trading/picking/picking-time-choose',
)

/** Lets the user sign. Returns the file id of the signature. */
export const pickingSign = definePageApi<object, { successSend: string }>('/pages/trading/picking/picking-sign')
