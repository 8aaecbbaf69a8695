import { openWith } from '@/shell/page-api'

/** Shows a demand; `refused` is called if the server refuses it, because it no longer exists. */
export const showDemand = (id: string, refused: () => void) =>
  openWith<{ refused: void }>('/pages/trading/custom-index/details', { query: { id }, on: { refused } })
