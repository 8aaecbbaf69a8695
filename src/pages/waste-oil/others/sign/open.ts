import { doorTo } from '@/shell/opening'

/** The seller signs on site; the answer is the file of the signature. */
export const oilSign = doorTo<object, { successSend: string }>('/pages/waste-oil/others/sign/index')
