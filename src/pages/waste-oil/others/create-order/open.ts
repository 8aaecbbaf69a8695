import { openWith } from '@/shell/page-api'

export interface OrderQuery {
  deviceId: string
  enterpriseName?: string
  deviceCode?: string
  /** The code has no device yet, so the user enters the weight. */
  updateDeviceBind?: boolean
  qrCodeId?: string
  /** Reloads the scanned code when the page closes. */
  refresh?: number | boolean
}

/** Creates an order for the open cover, or for a code without a device. */
export const openCreateOrder = (query: OrderQuery) => openWith('/pages/waste-oil/others/create-order/index', { query: { ...query } })
