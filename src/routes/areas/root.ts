/*
 * Holds one row, flagged both isTabBar and isQuit.
 */
import type { RouteEntry } from '@/shell/routes'

export default [
  { path: '/pages/root/index', meta: { isTabBar: true, isQuit: true }, window: { navigationStyle: 'custom' } },
] satisfies RouteEntry[]
