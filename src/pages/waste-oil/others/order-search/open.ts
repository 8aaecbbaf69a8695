import { pages } from '@/shell/pages'

/** Looks for orders; those of one device are found at once. */
export const searchOilOrders = (deviceCode?: string) => pages.open('/pages/waste-oil/others/order-search/index', { deviceCode })
