import { definePageApi } from '@/shell/page-api'

/** What a card knows of a product; the page shows it until the product has come. */
export interface ProductCard {
  id: string
  name?: string
  /** A market file. */
  image?: string | null
}

export const product = definePageApi<ProductCard>('/pages/market/product-detail/index', 'acceptDataFromOpenerPage')

/** Opens a service or a good of the market. */
export const openProduct = (card: ProductCard) => product.open(card, {}, { id: card.id })
