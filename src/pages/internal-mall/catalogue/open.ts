import { openWith } from '@/shell/page-api'
import type { MallCatalogueItem } from '../mock'

/** The selected entry is sent as the event "updateData" on `bus`. */
export const openCatalogue = (catalogue: MallCatalogueItem[]) =>
  openWith('/pages/internal-mall/catalogue/index', { query: { catalogue: JSON.stringify(catalogue) } })
