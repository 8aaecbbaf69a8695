import { openWith } from '@/shell/opening'

/** An application; `changed` hears when it has been filed again. */
export const openApplication = (id: string, changed: () => void) =>
  openWith<{ successSend: undefined }>('/pages/waste-oil/others/my-equipment-detail/index', { query: { id }, on: { successSend: changed } })
