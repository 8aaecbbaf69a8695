import type { BizApp } from '@/http/groups/bizs'
import { definePageApi } from '@/shell/page-api'
import { deepClone } from '@/utils/clone'

export const appSearchPage = definePageApi<BizApp[]>('/pages/enterprise/application-center-search/index', 'sendAppList')

/** Opens the search for menus of an enterprise's apps. */
export const searchApps = (apps: readonly BizApp[], query: { fromPage?: string; systemid?: string }) =>
  appSearchPage.open(deepClone([...apps]), {}, query)
