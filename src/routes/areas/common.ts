/*
 * Lists the rows for pages under /pages/common. The route table takes in the default export and
 * turns a path such as /pages/common/tips into the file /src/pages/common/tips.vue.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * `satisfies` checks the rows against RouteEntry here, where they are written.
 */
export default [
  { path: '/pages/common/external-link', meta: {}, window: { navigationBarTitleText: '外部链接' } },
  { path: '/pages/common/my-org-choose', meta: {}, window: { navigationBarTitleText: '组织选择' } },
  { path: '/pages/common/preview', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/common/preview-image', meta: {}, window: { navigationStyle: 'custom' } },
  {
    path: '/pages/common/tips',
    meta: {},
    window: { navigationStyle: 'custom', navigationBarTitleText: '信息提示', pageOrientation: 'portrait' },
  },
] satisfies RouteEntry[]
