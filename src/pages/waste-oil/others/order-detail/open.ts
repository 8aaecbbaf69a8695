/*
 * Opens the page of one waste oil order by its id.
 */
import { pages } from '@/shell/pages'

export const openOilOrder = (id: string) => pages.open('/pages/waste-oil/others/order-detail/index', { id })
