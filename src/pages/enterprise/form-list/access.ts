import type { ComponentCustomProperties } from 'vue'
import { platformSystemid } from '@/http/common'
import type { Query } from '@/shell/routes'
import { requireLogin } from '@/utils/link-login'

/** The goods reservation has its own pages; `true` opens its search first. */
const reservationMenus: Record<string, boolean> = { '6268ffc84e6c06614af7564a': false, '62062e984037947a1a2078d0': true }

export const isFromLink = ({ fromPage }: Query): boolean => fromPage === 'outer_chain'

/** Sets the page's enterprise and access code. `false`: a link leads to another page, or to the login. */
export async function ensureAccess({ $d, $page, $pages }: Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>): Promise<boolean> {
  const { query } = $page
  const { menuId = '', systemid, systemId = systemid, authCode } = query
  $page.access = { systemid: isFromLink(query) ? platformSystemid : systemId, authCode }
  if (!isFromLink(query)) return true
  if (menuId in reservationMenus) {
    void $pages.redirect('/pages/wenla-pwk/index/index', { isSearch: reservationMenus[menuId] })
    return false
  }
  return requireLogin({ $d, $page, $pages }, '/pages/enterprise/form-list/index')
}
