/*
 * Holds one row, whose window has a transparent background and slides in from below.
 */
import type { RouteEntry } from '@/shell/routes'

export default [
  {
    path: '/pages/debug-console/index',
    meta: {},
    window: { navigationStyle: 'custom', backgroundColor: 'transparent', background: 'transparent', animationType: 'slide-in-bottom' },
  },
] satisfies RouteEntry[]
