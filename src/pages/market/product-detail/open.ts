import { pages } from '@/shell/pages'

/** What a card knows of a product; the page shows it until the product has come. */
export interface ProductCard {
  id: string
  name?: string
  /** A market file. */
  image?: string | null
}

/** Opens a service or a good of the market. */
export async function openProduct(card: ProductCard): Promise<void> {
  const page = await pages.open('/pages/market/product-detail/index', { id: card.id })
  page.emit('acceptDataFromOpenerPage', card)
}
