import { openWith } from '@/shell/page-api'

export interface DeviceQuery {
  id?: string
  /** In place of `id`: a code that is void. */
  qrCodeId?: string
  /** Whoever has scanned the device stands before it and may open its cover. */
  canOpen?: 1
  /** The scanned code is looked up again when the page closes. */
  refresh?: 1
}

export const openDeviceDetail = (query: DeviceQuery) => openWith('/pages/waste-oil/others/equipment-info/index', { query: { ...query } })
