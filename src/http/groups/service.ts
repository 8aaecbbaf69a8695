import type { EndpointGroup } from '../endpoints'

export interface ServiceRecord {
  id: string
  folderId: string
  name: string
  provider: string
  /** A file id. */
  logo: string
  /** 1 online, -2 offline. */
  state: number
  ext: {
    serviceDes: string
    /** With "2" only verified persons may use it. */
    howToUse: string
    roles: { roleId: string; roleName: string; allow: boolean }[]
  }
}

export interface ServiceFolder {
  id: string
  text: string
  children?: ServiceFolder[]
}

/** What an identity may open in a service. */
export interface ServiceMenus {
  mainPageId: string
  mainFunctionIds: string[]
  menuList: { id: string; showName: string; bizId: string; functions: string[]; config: { openCreateWindow: boolean; logo: string } }[]
}

export interface CatalogueEntry {
  id: string
  text: string
  children?: CatalogueEntry[]
}

export interface ServiceAnswers {
  getServiceById: ServiceRecord | null
  getCatalogue: CatalogueEntry[]
}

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
