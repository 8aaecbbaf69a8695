import { definePageApi } from '@/shell/page-api'

/** The seller signs on site; the answer is the file of the signature. */
export const oilSign = definePageApi<object, { successSend: string }>('/pages/waste-oil/others/sign/index')
