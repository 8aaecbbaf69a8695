/*
 * Lists two payment pages that set a title and have no meta flags.
 */
import type { RouteEntry } from '@/shell/routes'

export default [
  { path: '/pages/rootcenterbiz/pay-result/index', meta: {}, window: { navigationBarTitleText: '支付结果' } },
  { path: '/pages/rootcenterbiz/pay-webview/index', meta: {}, window: { navigationBarTitleText: '收银台' } },
] satisfies RouteEntry[]
