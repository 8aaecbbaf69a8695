/*
 * Lists the rows for pages under /pages/internal-mall. Three of them, car, index and mine, carry
 * both isTabBar and isQuit, and index names the other two for preloading.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * The preload entries repeat the paths of other rows as plain text, without /src or .vue, so
 * renaming car or mine means changing the entry in index as well.
 */
export default [
  { path: '/pages/internal-mall/address-edit/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/internal-mall/address/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/internal-mall/car/index', meta: { isTabBar: true, isQuit: true }, window: { navigationStyle: 'custom' } },
  { path: '/pages/internal-mall/catalogue/index', meta: {}, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/internal-mall/index/index',
    meta: { isTabBar: true, isQuit: true },
    window: { navigationStyle: 'custom' },
    preload: ['/pages/internal-mall/car/index', '/pages/internal-mall/mine/index'],
  },
  { path: '/pages/internal-mall/mall-list/index', meta: {}, window: { navigationStyle: 'custom', navigationBarTitleText: '内部商城' } },
  { path: '/pages/internal-mall/mine/index', meta: { isTabBar: true, isQuit: true }, window: { navigationStyle: 'custom' } },
  { path: '/pages/internal-mall/search/index', meta: {}, window: { navigationStyle: 'custom' } },
] satisfies RouteEntry[]
