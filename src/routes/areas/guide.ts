import type { RouteEntry } from '@/shell/routes'

/**
 * judge and guide are also imported directly by the route table; consent is loaded through the
 * page list.
 */
export default [
  { path: '/pages/guide/consent', meta: { isQuit: true }, window: { navigationStyle: 'custom' } },
  { path: '/pages/guide/guide', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/guide/judge', meta: { isQuit: true }, window: { navigationStyle: 'custom' } },
] satisfies RouteEntry[]
