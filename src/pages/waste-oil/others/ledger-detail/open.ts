/*
 * Opens the detail page of a ledger, passing the whole record as JSON.
 */
import type { WasteOilLedger } from '@/http/groups/wasteOil'
import { pages } from '@/shell/pages'

export const openLedger = (ledger: WasteOilLedger) =>
  pages.open('/pages/waste-oil/others/ledger-detail/index', { info: JSON.stringify(ledger) })
