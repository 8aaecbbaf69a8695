/*
 * Opens the page with a shop's ratings, passing its id.
 */
import { pages } from '@/shell/pages'

export const showShopRatings = (id: string) => pages.open('/pages/rescue/rate-detail/index', { id })
