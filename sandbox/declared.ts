import type { EndpointGroup } from '../src/http/endpoints'
import * as groups from '../src/http/groups'

/** Every address that the app's endpoint tables name, whether or not the sandbox answers it yet. */
const declared = Object.values<EndpointGroup>(groups).flatMap(({ gets, posts }) => [
  ...gets.map(([, path]) => ({ method: 'GET', pattern: toPattern(path) })),
  ...posts.map(([, path]) => ({ method: 'POST', pattern: toPattern(path) })),
])

function toPattern(path: string): RegExp {
  const address = path.replace(/^\/?/, '/').replace(/\/*(\?.*)?$/, '')
  return new RegExp(`^${address.replace(/\{\d\}/g, '.+')}/*$`)
}

/** Takes the path below the base address, without its query. */
export const isDeclared = (method: string, path: string): boolean => declared.some((row) => row.method === method && row.pattern.test(path))
