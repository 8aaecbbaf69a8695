/*
 * Holds one row, which resolves to /src/pages/customized/vtq/index.vue.
 */
import type { RouteEntry } from '@/shell/routes'

export default [
  { path: '/pages/customized/vtq/index', meta: {}, window: { navigationStyle: 'custom', navigationBarTitleText: '发现' } },
] satisfies RouteEntry[]
