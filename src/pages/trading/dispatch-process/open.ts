import { openWith } from '@/shell/opening'

/** A factory looks at an order that waits for it, and accepts it. */
export const acceptOrder = (serverId: string, orderId: string) =>
  openWith('/pages/trading/dispatch-process/index', { query: { orderType: 4, serverId, orderId } })
