import { doorTo } from '@/shell/opening'

/** The customer says what he thinks of the sample, or of the whole order. */
export const sampleComment = doorTo<{ orderId: string }, { successSend: undefined }>('/pages/trading/comments/sample')
export const orderComment = doorTo<{ orderId: string }, { successSend: undefined }>('/pages/trading/comments/order')
