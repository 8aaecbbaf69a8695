import { openWith } from '@/shell/page-api'

export interface DeviceQuery {
  id?: string
  /** Instead of `id`: an invalid code. */
  qrCodeId?: string
  /** The user has scanned the device, is therefore in front of it, and may open its cover. */
  canOpen?: 1
  /** Reloads the scanned code when the page closes. */
  refresh?: 1
}

export const openDeviceDetail = (query: DeviceQuery) => openWith('/pages/waste-oil/others/equipment-info/index', { query: { ...query } })
