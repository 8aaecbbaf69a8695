import type { App } from 'vue'
import { callRow, type Method, type Servers } from './call'
import { http, type HttpClient } from './client'
import type { ApiCall, ApiOf, EndpointEntry, EndpointGroup } from './endpoints'
import * as groups from './groups'
import type { CallStore } from './host'
import { installInterceptors } from './interceptors'
import { Session } from './session'

/** Every call of the platform by group, sub-group and name. */
export type Api = ApiOf<typeof groups>

/** What the calls add to `$d`. */
export interface Calls extends Pick<HttpClient, 'get' | 'post'> {
  api: Api
  http: HttpClient
}

export function createApi(store: CallStore, servers: Servers): Api {
  const toCalls = (method: Method, rows: readonly EndpointEntry[], calls: Record<string, any>) => {
    for (const row of rows) {
      const [name, , subGroup] = row
      const place = subGroup ? (calls[subGroup] ??= {}) : calls
      place[name] = ((...args: unknown[]) => callRow(method, row, args, store, servers)) as ApiCall
    }
  }
  const api: Record<string, Record<string, unknown>> = {}
  for (const [name, { gets, posts }] of Object.entries<EndpointGroup>(groups)) {
    api[name] = {}
    toCalls('GET', gets, api[name])
    toCalls('POST', posts, api[name])
  }
  return api as unknown as Api
}

export function installCalls(app: App, store: CallStore, servers: Servers): void {
  http.setConfig({ baseUrl: servers.BASE_URL })
  installInterceptors(http, new Session(store))
  Object.assign(app.config.globalProperties.$d, { api: createApi(store, servers), http, get: http.get, post: http.post })
}
