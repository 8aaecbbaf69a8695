/*
 * Lists the rows for pages under /pages/rescue, which all share one set of requirements. The list
 * page names index for preloading.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * Both flags apply to every row below. A page that needs only one of them must get a meta object
 * of its own, because an edit here reaches all of them.
 */
const meta = { needsEnterprise: true, needsTradeModel: true }

/**
 * Three rows, create, upkeep/ask and upkeep/index, set a title and no custom navigation style;
 * create and upkeep/index also set softinputMode to adjustPan.
 */
export default [
  { path: '/pages/rescue/apply-resource/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/rescue/apply/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/rescue/create/index', meta, window: { navigationBarTitleText: '创建维修工单', softinputMode: 'adjustPan' } },
  { path: '/pages/rescue/detail/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/rescue/history/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/rescue/index/index', meta, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/rescue/list/index',
    meta,
    window: { navigationStyle: 'custom' },
    preload: ['/pages/rescue/index/index'],
  },
  { path: '/pages/rescue/rate-detail/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/rescue/recommend/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/rescue/sku/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/rescue/upkeep/ask', meta, window: { navigationBarTitleText: '现场取证照片要求' } },
  { path: '/pages/rescue/upkeep/index', meta, window: { navigationBarTitleText: '完成', softinputMode: 'adjustPan' } },
] satisfies RouteEntry[]
