import { openWith } from '@/shell/page-api'

/** Calls `onSubmitted` when the contract is stored. */
export const addContract = (onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/waste-oil/others/contract-add/index', { on: { successSend: onSubmitted } })
