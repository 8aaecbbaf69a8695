import { openWith } from '@/shell/page-api'

/** `sent` hears when the server has the new contract. */
export const addContract = (onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/waste-oil/others/contract-add/index', { on: { successSend: onSubmitted } })
