import type { UserIdentity } from '@/http/groups/org'
import type { ServiceRole } from '@/http/groups/service'
import { pages } from '@/shell/pages'

/** Lets the user apply for one of the roles that a service offers. */
export function applyForRole(identity: UserIdentity, service: { id: string; roles: ServiceRole[] }): void {
  void pages.open('/pages/bcenterbiz/service/enter-apply/index', {
    ...identity,
    service: JSON.stringify({ id: service.id, roles: JSON.stringify(service.roles) }),
    systemId: identity.uniqueCode,
  })
}
