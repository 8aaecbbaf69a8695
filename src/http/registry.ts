import type { App } from 'vue'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import type { Store } from '@/store'
import { modelRoleGetters, type ModelRole } from '@/store/model-role'
import { installSpace } from '@/utils/space'
import { modelRoleOf, unitOf } from '@/utils/units'
import { callEndpoint, type Method, type Servers } from './call'
import { http, type HttpClient } from './client'
import type { ApiCall, ApiOf, EndpointEntry, EndpointGroup } from './endpoints'
import * as groups from './groups'
import type { CallStore } from './host'
import { installInterceptors } from './interceptors'
import { Session } from './session'

/** All endpoints of the platform by group, sub-group and name. */
export type Api = ApiOf<typeof groups, groups.Responses>

/** What `installCalls` adds to `$d`. */
export interface Calls extends Pick<HttpClient, 'get' | 'post'> {
  api: Api
  http: HttpClient
}

/**
 * The endpoints as functions. Their requests are for the enterprise of `page`, with its access code; without `page`, the top page's count.
 */
export function createApi(store: CallStore, servers: Servers, page?: Page): Api {
  const toCalls = (method: Method, rows: readonly EndpointEntry[], calls: Record<string, any>) => {
    for (const row of rows) {
      const [name, , subGroup] = row
      const target = subGroup ? (calls[subGroup] ??= {}) : calls
      target[name] = ((...args: unknown[]) => callEndpoint(method, row, args, store, servers, page)) as ApiCall
    }
  }
  const api = {}
  for (const [name, { gets, posts }] of Object.entries<EndpointGroup>(groups)) {
    let calls: Record<string, unknown> | undefined
    const get = () => {
      if (calls) return calls
      calls = {}
      toCalls('GET', gets, calls)
      toCalls('POST', posts, calls)
      return calls
    }
    Object.defineProperty(api, name, { enumerable: true, get })
  }
  return api as Api
}

export function installCalls(app: App, store: Store, servers: Servers): void {
  http.setConfig({ baseUrl: servers.BASE_URL })
  const session = new Session(store)
  installInterceptors(http, session)
  installSpace(session)
  const { $d } = app.config.globalProperties
  Object.assign($d, { api: createApi(store, servers), http, get: http.get, post: http.post })
  const getters = Object.entries({
    ...modelRoleGetters,
    vRscueModelRole: (seat: ModelRole) => seat.vRscueModelRole,
    vtTabbar: (seat: ModelRole) => seat.vtTabbar,
  })
  /**
   * The members that every component gets from its page. The store's members with the same names contain the user's current enterprise and
   * roles.
   */
  const membersOf = (page: Page): PropertyDescriptorMap => {
    const unit = () => unitOf(page, store)
    const members = {
      $d: { value: Object.assign(Object.create($d) as HelperObject, { api: createApi(store, servers, page) }) },
      vCurrentUnit: { get: unit },
    }
    if (!page.routeEntry.meta.needsTradeModel) return members
    const getModelRole = () => modelRoleOf(page, store)
    return {
      ...members,
      ...Object.fromEntries(getters.map(([name, read]) => [name, { get: () => read(getModelRole()) }])),
      vtEnterpriseInfo: { value: (side = getModelRole().vtCurrentEcId) => store.vtEnterpriseInfo(side, unit()) },
    }
  }
  const membersByPage = new WeakMap<Page, PropertyDescriptorMap>()
  pages.unitOf = (page) => {
    const unit = unitOf(page, store)
    return unit.uniqueCode ? { ...unit, seat: modelRoleOf(page, store) } : undefined
  }
  app.mixin({
    beforeCreate() {
      const { $page } = this
      if (!$page) return
      const members = membersByPage.get($page) ?? membersOf($page)
      membersByPage.set($page, members)
      Object.defineProperties(this, members)
    },
  })
}
