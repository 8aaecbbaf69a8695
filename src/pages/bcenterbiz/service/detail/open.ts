/*
 * Flattens a service record for its page: three fields of `ext` move to the top, its others are
 * dropped.
 */
import type { ServiceRecord } from '@/http/groups/service'
import { pages } from '@/shell/pages'

/** Opens the page of a service. */
export function openService({ ext, ...service }: ServiceRecord): void {
  const { serviceDes, howToUse, roles = [] } = ext ?? {}
  void pages.open('/pages/bcenterbiz/service/detail/index', { ...service, serviceDes, howToUse, roles })
}
