import type { MaintenanceType } from '@/http/groups/wasteOil'
import { pages } from '@/shell/pages'

export interface ShownDevice {
  deviceCode?: string
  enterpriseName?: string
  address?: { address?: string }
}

const page = '/pages/waste-oil/others/equipment-manage/index'

/** Applies for a device that is chosen there; `id` names a refused application that is filed again. */
export const applyFor = (type: MaintenanceType, id?: string) => pages.open(page, { type, id })

/** Applies for this very device; with `refresh` its scanned code is looked up again when the page closes. */
export const applyForDevice = (deviceId: string | null | undefined, deviceInfo: ShownDevice, refresh?: 1) =>
  pages.open(page, { form: { deviceId, deviceInfo }, refresh })
