import { pages } from '@/shell/pages'

/** Binds a scanned code, or changes the binding of its device. Reloads the code when the page closes. */
export const bindCode = (qrCodeId?: string, deviceId?: string | null) =>
  pages.open('/pages/waste-oil/others/equipment-bind/index', { qrCodeId, deviceId, refresh: 1 })
