import type { App } from 'vue'
import { visit } from './groups/visit'

/** name, path, sub-group, default parameters */
type Row = readonly [name: string, path: string, group?: string, defaults?: Record<string, unknown>]
export interface EndpointGroup {
  gets: readonly Row[]
  posts: readonly Row[]
}

export type ApiCall = <T>(parameters?: Record<string, unknown>, pathValues?: string[]) => Promise<T>
type RowOf<G extends EndpointGroup> = G['gets'][number] | G['posts'][number]
type SubGroup<R> = R extends readonly [string, string, infer S extends string, ...unknown[]] ? S : never
type Calls<R extends Row> = { [T in R as [SubGroup<T>] extends [never] ? T[0] : never]: ApiCall } & {
  [S in SubGroup<R>]: { [T in R as SubGroup<T> extends S ? T[0] : never]: ApiCall }
}

const groups = { visit }
/** `api.visit.getVisits(…)`: made from the tables, so that a wrong name does not compile. */
export type Api = { [G in keyof typeof groups]: Calls<RowOf<(typeof groups)[G]>> }

/** What a call rejects with unless the server answered `code` 0; its message is the answer as JSON text. */
export class CallError extends Error {
  constructor(readonly answer: { code?: number; msg: string }) {
    super(JSON.stringify(answer))
  }
}

async function send<T>(method: string, path: string, parameters: Record<string, unknown>): Promise<T> {
  const text = new URLSearchParams(Object.entries(parameters).map(([name, value]) => [name, String(value)]))
  const request = method === 'GET' ? fetch(`/kolt_rest${path}?${text}`) : fetch(`/kolt_rest${path}`, { method, body: text })
  const response = await request.catch(() => undefined)
  const answer = response?.ok ? await response.json().catch(() => undefined) : undefined
  if (answer?.code === 0) return answer.data
  throw new CallError(answer ?? { msg: '请求出错！' })
}

export function installCalls(app: App): void {
  const api: Record<string, Record<string, unknown>> = {}
  for (const [group, { gets, posts }] of Object.entries<EndpointGroup>(groups)) {
    const calls: Record<string, any> = (api[group] = {})
    for (const [method, rows] of [
      ['GET', gets],
      ['POST', posts],
    ] as const) {
      for (const [name, path, subGroup] of rows) {
        const call: ApiCall = (parameters = {}, pathValues = []) =>
          send(
            method,
            path.replace(/\{(\d+)\}/g, (_, i) => encodeURIComponent(pathValues[i] ?? '')),
            parameters,
          )
        if (subGroup) (calls[subGroup] ??= {})[name] = call
        else calls[name] = call
      }
    }
  }
  app.config.globalProperties.$d = { api: api as unknown as Api }
}
