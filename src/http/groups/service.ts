import { asList, type EndpointGroup } from '../endpoints'

export interface ServiceRole {
  roleId: string
  roleName: string
  /** Open for application. */
  allow: boolean
}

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
    roles: ServiceRole[]
  }
}

export interface ServiceFolder {
  id: string
  text: string
  children?: ServiceFolder[]
}

export interface ServiceMenu {
  id: string
  showName: string
  bizId: string
  functions: string[]
  config: { openCreateWindow: boolean; logo?: string }
}

/** What an identity may open in a service. */
export interface ServiceMenus {
  mainPageId: string
  mainFunctionIds: string[]
  menuList: ServiceMenu[]
}

export interface CatalogueEntry {
  id: string
  text: string
  children?: CatalogueEntry[]
}

export interface ServicePage {
  aaData?: ServiceRecord[]
  iTotalRecords: number
}

export interface ServiceResponses {
  search: ServicePage
  /** The services that are in use, by the `mainIdentityId` of each identity. */
  getUsedService: Record<string, unknown>
  getUserServiceMenuList: ServiceMenus
  getServiceById: ServiceRecord | null
  getCatalogue: CatalogueEntry[]
}

export const service = {
  gets: [
    asList(['getCatalogue', '/serviceCatalogue/catalogues/']),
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
