/*
 * Lists two pages with the same title; only list carries isQuit.
 */
import type { RouteEntry } from '@/shell/routes'

export default [
  { path: '/pages/visit/list', meta: { isQuit: true }, window: { navigationBarTitleText: '客户拜访' } },
  { path: '/pages/visit/record', meta: {}, window: { navigationBarTitleText: '客户拜访' } },
] satisfies RouteEntry[]
