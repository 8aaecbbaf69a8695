import { definePageApi } from '@/shell/page-api'

/** The customer says what he thinks of the sample, or of the whole order. */
export const sampleComment = definePageApi<{ orderId: string }, { successSend: undefined }>('/pages/trading/comments/sample')
export const orderComment = definePageApi<{ orderId: string }, { successSend: undefined }>('/pages/trading/comments/order')
