import type { RescueSku } from '@/http/groups/rescue'
import { definePageApi, openWith } from '@/shell/page-api'
import { deepClone } from '@/utils/clone'

const address = '/pages/rescue/sku/index'

export const skuChooser = definePageApi<RescueSku[], { pageConfirm: RescueSku[] }>(address, 'addNewSku')

/** Chooses among the items of a unit. `chosen` are those so far; they stay as they are until the new choice is confirmed. */
export const chooseSkus = (unit: { id: string; placeType?: string }, chosen: RescueSku[], confirmed: (chosen: RescueSku[]) => void) =>
  skuChooser.open(deepClone(chosen), { pageConfirm: confirmed }, unit)

/** Shows the items of a unit; nothing can be chosen. */
export const showSkus = (id: string) => openWith(address, { query: { id, notShowCheck: true } })
