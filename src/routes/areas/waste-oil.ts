/*
 * Lists the rows for the waste-oil pages: the larger group under others, two under tabs, and one
 * under /wasteOilPages. All but that last row share one meta object. Some rows name pages to
 * preload, and such a path may belong to another table, as with
 * /pages/enterprise/map-pickup/index.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * Shared by every row except /wasteOilPages/pages/stastic/index, which has an empty meta and so
 * neither requirement, although server-index, which preloads it, has both.
 */
const meta = { needsEnterprise: true, needsTradeModel: true }

/**
 * The spelling stastic is part of the address: it stands in the preload entry of server-index and
 * in the row itself, and leads to /src/wasteOilPages/pages/stastic/index.vue. All three must
 * change together. Two rows fix the orientation: sign is held in portrait, stastic in landscape.
 */
export default [
  { path: '/pages/waste-oil/others/contract-add/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/contract-list/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/contract-search/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/create-order/index', meta, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/waste-oil/others/equipment-bind/index',
    meta,
    window: { navigationStyle: 'custom' },
    preload: ['/pages/enterprise/map-pickup/index'],
  },
  { path: '/pages/waste-oil/others/equipment-info/index', meta, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/waste-oil/others/equipment-manage/index',
    meta,
    window: { navigationStyle: 'custom' },
    preload: ['/pages/enterprise/map-pickup/index'],
  },
  { path: '/pages/waste-oil/others/equipment-search/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/ledger-detail/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/ledger-list/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/ledger-search/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/my-equipment-detail/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/my-equipment-list/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/my-equipment-search/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/order-detail/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/order-list/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/order-search/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/receipt-add/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/waste-oil/others/sign/index', meta, window: { navigationStyle: 'custom', pageOrientation: 'portrait' } },
  { path: '/pages/waste-oil/tabs/my-index/index', meta, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/waste-oil/tabs/server-index/index',
    meta,
    window: { navigationStyle: 'custom' },
    preload: ['/wasteOilPages/pages/stastic/index'],
  },
  {
    path: '/wasteOilPages/pages/stastic/index',
    meta: {},
    window: { navigationStyle: 'custom', landscape: true, pageOrientation: 'landscape' },
  },
] satisfies RouteEntry[]
