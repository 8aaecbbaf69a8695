import { definePageApi } from '@/shell/page-api'

/** Returns the file id of the seller's signature. */
export const oilSign = definePageApi<object, { successSend: string }>('/pages/waste-oil/others/sign/index')
