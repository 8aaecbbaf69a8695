// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { isDeclared } from '../sandbox/declared'
import type { EndpointGroup } from '../src/http/endpoints'
import * as groups from '../src/http/groups'
import { routes } from '../src/routes'
import { appTabs, wasteOilTabs } from '../src/store/tabs'

/**
 * Makes one row per endpoint. An endpoint without a subgroup is named group.name, as
 * filter(Boolean) drops the missing part; the others are named group.subGroup.name.
 */
const rows = Object.entries<EndpointGroup>(groups).flatMap(([group, { gets, posts }]) =>
  [...gets, ...posts].map(([name, path, subGroup]) => ({ call: [group, subGroup, name].filter(Boolean).join('.'), path })),
)

test('every endpoint has a unique name, and the placeholders in its path are numbered without gaps', () => {
  expect(new Set(rows.map(({ call }) => call)).size).toBe(rows.length)
  const rowsWithGaps = rows.filter(({ path }) => {
    const indexes = [...path.matchAll(/\{(\d+)\}/g)].map(([, index]) => Number(index))
    // Each index must equal its position in the path: {0}/{2} gives 0 and 2, and the 2 at position
    // 1 is a gap.
    return indexes.some((index, i) => index !== i)
  })
  expect(rowsWithGaps).toEqual([])
})

test.each([
  ['GET', '/bizs/run_b1/functions/f1/excuter', true],
  ['GET', '/bcenterorg/orgidentities/my/all_identity_info', true],
  ['POST', '/v2/digital/mall/outsource/feedback/add/information', true],
  ['POST', '/sys_enum/batch', false],
  ['GET', '/bizs/run_b1/functions/excuter', false],
])('isDeclared returns whether the app has an endpoint for %s %s: %s', (method, path, isKnown) => {
  // The paths hold filled-in values such as run_b1 instead of placeholders. A path with a segment
  // left out, as in the last row, must not match.
  expect(isDeclared(method, path)).toBe(isKnown)
})

test('every tab has a page, and the main tabs of the app are marked as tab pages', () => {
  const pageOf = (path: string) => routes.filter((row) => row.path === path)
  for (const { pagePath } of [...appTabs('default', true), ...appTabs('large', false)]) {
    // The expected list has one entry, and toMatchObject compares the lengths of lists, so a
    // missing or duplicate route fails too.
    expect(pageOf(pagePath), pagePath).toMatchObject([{ meta: { isTabBar: true } }])
  }
  for (const { pagePath } of wasteOilTabs(true, true)) expect(pageOf(pagePath), pagePath).toHaveLength(1)
})
