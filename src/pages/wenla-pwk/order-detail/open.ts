/*
 * Opens one shop order, and exports its path and query so that they can be used separately.
 */
import { pages } from '@/shell/pages'
import type { Functions } from '../app'

export const orderPage = '/pages/wenla-pwk/order-detail/index'
export const orderQuery = ({ show, change }: Functions, dataId: string) => ({ payFunctionId: show, addressEditFunctionId: change, dataId })
export const openOrder = (functions: Functions, dataId: string) => pages.open(orderPage, orderQuery(functions, dataId))
