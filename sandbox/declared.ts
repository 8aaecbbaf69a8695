import type { EndpointGroup } from '../src/http/endpoints'
import * as groups from '../src/http/groups'

/** All endpoints in the app's endpoint tables, including those without a handler in the sandbox. */
const declaredEndpoints = Object.values<EndpointGroup>(groups).flatMap(({ gets, posts }) => [
  ...gets.map(([, path]) => ({ method: 'GET', pattern: toPattern(path) })),
  ...posts.map(([, path]) => ({ method: 'POST', pattern: toPattern(path) })),
])

function toPattern(path: string): RegExp {
  const address = path.replace(/^\/?/, '/').replace(/\/*(\?.*)?$/, '')
  return new RegExp(`^${address.replace(/\{\d\}/g, '.+')}/*$`)
}

/** Expects the path after the base URL, without its query. */
export const isDeclared = (method: string, path: string): boolean =>
  declaredEndpoints.some((row) => row.method === method && row.pattern.test(path))
