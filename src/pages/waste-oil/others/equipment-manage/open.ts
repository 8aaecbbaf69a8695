import type { MaintenanceType } from '@/http/groups/wasteOil'
import { openWith } from '@/shell/opening'

const address = '/pages/waste-oil/others/equipment-manage/index'

/** Files a refused application again. */
export const applyAgain = (type: MaintenanceType, id: string, successSend: () => void) =>
  openWith<{ successSend: undefined }>(address, { query: { type, id }, on: { successSend } })
