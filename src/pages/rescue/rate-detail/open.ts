import { pages } from '@/shell/pages'

/** What others think of a repair shop. */
export const showShopRatings = (id: string) => pages.open('/pages/rescue/rate-detail/index', { id })
