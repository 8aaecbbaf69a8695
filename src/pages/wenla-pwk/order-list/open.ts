/*
 * Opens the list of shop orders with the function ids under the page's names and the search as
 * JSON.
 */
import { pages } from '@/shell/pages'
import type { Functions } from '../app'

export const openOrders = (functions: Functions, searchForm: { name: string; phone: string }) => {
  const { list, read, show, change } = functions
  const query = { queryFunctionId: list, batchFunctionId: read, payFunctionId: show, addressEditFunctionId: change }
  return pages.open('/pages/wenla-pwk/order-list/index', { ...query, searchForm: JSON.stringify(searchForm) })
}
