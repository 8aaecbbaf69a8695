import { openWith } from '@/shell/opening'

export const showOrder = (id: string) => openWith('/pages/market/order/order-detail/index', { query: { id } })
