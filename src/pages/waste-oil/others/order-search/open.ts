import { pages } from '@/shell/pages'

/** With `deviceCode`, searches the orders of this device at once. */
export const searchOilOrders = (deviceCode?: string) => pages.open('/pages/waste-oil/others/order-search/index', { deviceCode })
