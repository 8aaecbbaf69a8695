import { openWith } from '@/shell/page-api'

/** What a demand asks for; `refused` hears when it can't be read, since it has gone. */
export const showDemand = (id: string, refused: () => void) =>
  openWith<{ refused: void }>('/pages/trading/custom-index/details', { query: { id }, on: { refused } })
