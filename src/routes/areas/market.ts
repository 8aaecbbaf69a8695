/*
 * Lists the rows for pages under /pages/market, from the start page and search to products,
 * enterprises, experts and orders. All use the custom navigation style, and index/index alone
 * carries isTabBar and isQuit. Product-detail names order-detail for preloading, so the two rows
 * are tied by that path.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * The route table imports /src/pages/market/index/index.vue directly, so that page opens without
 * waiting for the page list; the other rows here go through the list. If index/index moves to
 * another path, its pattern there has to follow, or the page still opens but has to wait for the
 * list first.
 */
export default [
  { path: '/pages/market/addressList/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/comment-list/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/enterprise-detail/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/enterprise-detail/info', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/expert-detail/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/expert-detail/info', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/index/index', meta: { isTabBar: true, isQuit: true }, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/index/search', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/information/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/list-search/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/news/detail', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/order/my-order/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/order/my-order/search', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/order/order-comment/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/order/order-detail/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/order/order-upload-file/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/order/refuse-settlement/index', meta: {}, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/market/product-detail/index',
    meta: {},
    window: { navigationStyle: 'custom' },
    preload: ['/pages/market/order/order-detail/index'],
  },
  { path: '/pages/market/shopping-car/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/market/sub-market/index', meta: {}, window: { navigationStyle: 'custom' } },
] satisfies RouteEntry[]
