/*
 * Lists the rows for pages under /pages/wenla-pwk, with no meta flags. Preloading follows the
 * order of use: index names submit-order, which in turn names add-mail-address and order-detail.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * No row names order-list for preloading. Renaming a preloaded page means changing its entry too.
 */
export default [
  { path: '/pages/wenla-pwk/add-mail-address/index', meta: {}, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/wenla-pwk/index/index',
    meta: {},
    window: { navigationStyle: 'custom', navigationBarTitleText: '内部预约' },
    preload: ['/pages/wenla-pwk/submit-order/index'],
  },
  { path: '/pages/wenla-pwk/order-detail/index', meta: {}, window: { navigationStyle: 'custom', navigationBarTitleText: '内部预约' } },
  { path: '/pages/wenla-pwk/order-list/index', meta: {}, window: { navigationStyle: 'custom', navigationBarTitleText: '内部预约' } },
  {
    path: '/pages/wenla-pwk/submit-order/index',
    meta: {},
    window: { navigationStyle: 'custom', navigationBarTitleText: '内部预约' },
    preload: ['/pages/wenla-pwk/add-mail-address/index', '/pages/wenla-pwk/order-detail/index'],
  },
] satisfies RouteEntry[]
