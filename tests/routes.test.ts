/*
 * Compares the route tables with the source tree in both directions: a route needs its `.vue`
 * file, and a page address written in the source needs a route. Both tests collect the offenders,
 * so a failure lists them.
 */
import { expect, test } from 'vitest'
import type { RouteEntry } from '../src/shell/routes'

const tables = import.meta.glob<RouteEntry[]>('../src/routes/areas/*.ts', { eager: true, import: 'default' })
const routes = Object.values(tables).flatMap((table) => table.map(({ path }) => path))

test('every route has a component file', () => {
  const files = import.meta.glob('../src/{pages,wasteOilPages,corvex-ui}/**/*.vue')
  expect(routes.filter((path) => !files[`../src${path}.vue`])).toEqual([])
})

test('every page address in the code has a route', () => {
  const code = import.meta.glob<string>(['../{src,sandbox}/**/*.{ts,vue}', '!../src/routes/**'], {
    eager: true,
    query: '?raw',
    import: 'default',
  })
  // `/pages/a` fits the route `/pages/a/index` but not `/pages/ab`, because a complete address
  // must end at a slash.
  const missing = Object.entries(code).flatMap(([file, text]) =>
    [...text.matchAll(/(?<=['"`])(\/(?:pages|wasteOilPages)\/[\w/-]+)(\$\{)?/g)]
      // A constant may name a folder; an address with a variable part is checked up to there.
      .filter(
        ([, address, variable]) => !routes.some((path) => (variable ? path.startsWith(address!) : `${path}/`.startsWith(`${address}/`))),
      )
      .map(([, address]) => `${file}: ${address}`),
  )
  expect(missing).toEqual([])
})
