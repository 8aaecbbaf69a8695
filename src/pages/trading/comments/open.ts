import { definePageApi } from '@/shell/page-api'

/** The customer rates the sample, or the whole order. */
export const sampleComment = definePageApi<{ orderId: string }, { successSend: undefined }>('/pages/trading/comments/sample')
export const orderComment = definePageApi<{ orderId: string }, { successSend: undefined }>('/pages/trading/comments/order')
