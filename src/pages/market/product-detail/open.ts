import { definePageApi } from '@/shell/page-api'

/** The data of a product's card. The page shows it until the product has loaded. */
export interface ProductCard {
  id: string
  name?: string
  /** A file id. */
  image?: string | null
}

export const product = definePageApi<ProductCard>('/pages/market/product-detail/index', 'acceptDataFromOpenerPage')

export const openProduct = (card: ProductCard) => product.open(card, {}, { id: card.id })
