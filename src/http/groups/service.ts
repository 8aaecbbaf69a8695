import type { EndpointGroup } from '../endpoints'

export const service = {
  gets: [
    ['getCatalogue', '/serviceCatalogue/catalogues/'],
    ['search', '/service_market/searchList'],
    ['getUsedService', '/service_market_auth/my_all_identity_services'],
    ['getServiceById', '/service_market/searchList/{0}'],
  ],
  posts: [
    ['subscribeForService', '/service_market_auth/{0}/{1}'],
    ['getUserServiceMenuList', '/service_market_auth/{0}/roles_menus'],
    ['applyForRole', '/service_market_auth/{0}/{1}/apply'],
  ],
} as const satisfies EndpointGroup
