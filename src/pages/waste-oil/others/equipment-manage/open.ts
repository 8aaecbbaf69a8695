import type { MaintenanceType } from '@/http/groups/wasteOil'
import { pages } from '@/shell/pages'

export interface ShownDevice {
  deviceCode?: string
  enterpriseName?: string
  address?: { address?: string }
}

const page = '/pages/waste-oil/others/equipment-manage/index'

/** The user selects the device on the page. `id`: a refused application to submit again. */
export const applyFor = (type: MaintenanceType, id?: string) => pages.open(page, { type, id })

/** Applies for this device. `refresh`: reloads the scanned code when the page closes. */
export const applyForDevice = (deviceId: string | null | undefined, deviceInfo: ShownDevice, refresh?: 1) =>
  pages.open(page, { form: { deviceId, deviceInfo }, refresh })
