import { pages } from '@/shell/pages'

/** The code of the own factory; a customer prepares an order for his. */
export const openCode = () => pages.open('/pages/trading/qrcode/index')
