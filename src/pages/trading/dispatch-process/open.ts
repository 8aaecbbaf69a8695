import { openWith } from '@/shell/page-api'

const address = '/pages/trading/dispatch-process/index'
type PageEvents = { addSuccess: undefined }

/** A customer sends an order to one factory. */
export const dispatchTo = (serverId: string) => openWith(address, { query: { orderType: 1, serverId } })
/** A customer creates an order that a factory accepts by its QR code. */
export const prepareOrder = () => openWith(address, { query: { orderType: 2 } })
/** A customer publishes a demand; `addSuccess` is called when it has been stored, or may have been. */
export const publishDemand = (addSuccess: () => void) => openWith<PageEvents>(address, { query: { orderType: 3 }, on: { addSuccess } })
/** A factory views a pending order and accepts it. */
export const acceptOrder = (serverId: string, orderId: string) => openWith(address, { query: { orderType: 4, serverId, orderId } })
