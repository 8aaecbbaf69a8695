import { openWith } from '@/shell/page-api'

export interface OrderQuery {
  deviceId: string
  enterpriseName?: string
  deviceCode?: string
  /** The code has no device yet: its weight is entered by hand. */
  updateDeviceBind?: boolean
  qrCodeId?: string
  /** The scanned code is looked up again when the page closes. */
  refresh?: number | boolean
}

/** Makes an order of the cover that stands open, or of a code without a device. */
export const openCreateOrder = (query: OrderQuery) => openWith('/pages/waste-oil/others/create-order/index', { query: { ...query } })
