import { openWith } from '@/shell/page-api'

const address = '/pages/trading/dispatch-process/index'
type PageEvents = { addSuccess: undefined }

/** A customer sends work to one factory. */
export const dispatchTo = (serverId: string) => openWith(address, { query: { orderType: 1, serverId } })
/** A customer prepares an order that a factory takes by its code. */
export const prepareOrder = () => openWith(address, { query: { orderType: 2 } })
/** A customer publishes a demand; `addSuccess` hears when it stands in the pool, or may stand there. */
export const publishDemand = (addSuccess: () => void) => openWith<PageEvents>(address, { query: { orderType: 3 }, on: { addSuccess } })
/** A factory looks at an order that waits for it, and accepts it. */
export const acceptOrder = (serverId: string, orderId: string) => openWith(address, { query: { orderType: 4, serverId, orderId } })
