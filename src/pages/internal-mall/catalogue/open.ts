import { openWith } from '@/shell/page-api'
import type { MallCatalogueItem } from '../mock'

/** Whoever listens to the app-wide "updateData" hears which one was chosen. */
export const openCatalogue = (catalogue: MallCatalogueItem[]) =>
  openWith('/pages/internal-mall/catalogue/index', { query: { catalogue: JSON.stringify(catalogue) } })
