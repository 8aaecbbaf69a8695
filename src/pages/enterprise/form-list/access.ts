import type { ComponentCustomProperties } from 'vue'
import { platform } from '@/http/common'
import type { Query } from '@/shell/routes'
import { requireLogin } from '@/utils/link-login'

/** The menus of the goods reservation have pages of their own; the value tells whether its search comes first. */
const reservationMenus: Record<string, boolean> = { '6268ffc84e6c06614af7564a': false, '62062e984037947a1a2078d0': true }

export const isFromLink = ({ fromPage }: Query): boolean => fromPage === 'outer_chain'

/** Whoever comes by a link may belong to another page, or has to log in first. */
export async function ensureAccess({ $d, $page, $pages }: Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>): Promise<boolean> {
  const { query } = $page
  const { menuId = '', systemid, systemId = systemid, authCode } = query
  $page.access = { systemid: isFromLink(query) ? platform : systemId, authCode }
  if (!isFromLink(query)) return true
  if (menuId in reservationMenus) {
    void $pages.redirect('/pages/wenla-pwk/index/index', { isSearch: reservationMenus[menuId] })
    return false
  }
  return requireLogin({ $d, $page, $pages }, '/pages/enterprise/form-list/index')
}
