import type { RescueSku } from '@/http/groups/rescue'
import { definePageApi, openWith } from '@/shell/page-api'
import { deepClone } from '@/utils/clone'

const address = '/pages/rescue/sku/index'

export const skuChooser = definePageApi<RescueSku[], { pageConfirm: RescueSku[] }>(address, 'addNewSku')

/** Selects among an enterprise's items. `chosen`, the previous selection, isn't changed before the user confirms. */
export const chooseSkus = (unit: { id: string; placeType?: string }, chosen: RescueSku[], confirmed: (chosen: RescueSku[]) => void) =>
  skuChooser.open(deepClone(chosen), { pageConfirm: confirmed }, unit)

/** Shows an enterprise's items without selection. */
export const showSkus = (id: string) => openWith(address, { query: { id, notShowCheck: true } })
