import type { App } from 'vue'
import type { ApiCall, ApiOf, EndpointGroup } from './endpoints'
import * as groups from './groups'

/** Every call of the platform by group, sub-group and name. */
export type Api = ApiOf<typeof groups>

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
        const call = ((parameters: Record<string, unknown> = {}, pathValues: string[] = []) =>
          send(
            method,
            path.replace(/\{(\d+)\}/g, (_, i) => encodeURIComponent(pathValues[i] ?? '')),
            parameters,
          )) as ApiCall
        if (subGroup) (calls[subGroup] ??= {})[name] = call
        else calls[name] = call
      }
    }
  }
  app.config.globalProperties.$d.api = api as unknown as Api
}
