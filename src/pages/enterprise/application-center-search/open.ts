import type { BizApp } from '@/http/groups/bizs'
import { openWith } from '@/shell/opening'
import { deepClone } from '@/utils/clone'

/** Looks for menus among the apps of an enterprise. */
export async function searchApps(apps: readonly BizApp[], query: { fromPage?: string; systemid?: string }): Promise<void> {
  const page = await openWith('/pages/enterprise/application-center-search/index', { query })
  page.emit('sendAppList', deepClone(apps))
}
