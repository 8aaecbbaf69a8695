/*
 * Answers requests about factories: region and category lookups, the searchable factory list, the
 * detail page and a customer's favourites. Handlers are keyed by method and path, with {0}, {1}
 * and so on filled from call.path. Factory records come from firms or findFirm and are shaped by
 * asServiceEnterprise or asDetail, which also take the point from which the caller looks.
 * Favourites are a list of factory ids for each customer, and the handlers that use them first
 * pass the id in the path through requireOwnId.
 */
import { bodyOf, ensureFound, refuse, text, texts, type HandlersFor, type PublicCall } from '../core'
import { people } from '../people'
import type { Point } from '../streets'
import { categories, leafCategories, regionsAbove } from '../trading/categories'
import { asDetail, asServiceEnterprise, favourites, customerSide, findFirm, firms, requireOwnId, posterOf } from '../trading/firms'

/**
 * Zero is refused along with NaN and the infinities, because Number(null) and Number('') are both
 * 0 and would otherwise pass as a real coordinate.
 */
const pointOf = (lng: unknown, lat: unknown): Point => {
  const at: Point = [Number(lng), Number(lat)]
  return at.every((it) => Number.isFinite(it) && it) ? at : refuse('未获取到定位信息')
}

// Links to factories also work without a login.
export const publicHandlers = {
  'POST /v2/digital/mall/other/getVideoKeys': ({ json }) =>
    Object.fromEntries(texts(json).flatMap((id) => (posterOf(id) ? [[id, `/kolt_rest/space/${posterOf(id)}`]] : []))),
  'GET /v2/digital/mall/outsource/find/factory/getServiceEnterpriseDetailById/{0}/{1}/{2}': ({
    world,
    cookies,
    path: [asker = '', id, at = ''],
  }) => {
    // The position is one path segment such as "120.6,31.3". Without a comma lat is undefined,
    // which becomes NaN in pointOf and is refused.
    const [lng, lat] = at.split(',')
    // The asker's id comes from the path, so it is passed on only when the JWT cookie belongs to a
    // session.
    const isKnown = people(world).sessions.some(({ token }) => token === cookies.JWT)
    return asDetail(world, ensureFound(findFirm(world, id), '工厂不存在'), isKnown ? asker : '', pointOf(lng, lat))
  },
} satisfies HandlersFor<'trading', PublicCall>

export default {
  'GET /administrativeRegion/getById2Top': ({ fields: { id = '' } }) => regionsAbove(id),
  'GET /v2/digital/mall/service/category/{0}/list': ({ fields: { parentId = '0' } }) =>
    categories.filter((category) => category.parentId === parentId),
  'GET /v2/digital/mall/service/category/{0}/leaf/list': () => leafCategories.map(({ id: key, name: value }) => ({ key, value })),
  'POST /v2/digital/mall/outsource/find/factory/getServiceEnterpriseList': (call) => {
    const { lng, lat, vagueSearch, region, distance, serviceCategory, enterpriseScale, sortList, size } = bodyOf(call)
    const from = pointOf(lng, lat)
    const wanted = texts(serviceCategory)
    // A filter that is not set lets every firm through; an empty search word does so because
    // includes('') is true. Distance has to be filtered last, since it exists only after
    // asServiceEnterprise.
    const all = firms(call.world)
      .filter((firm) => firm.enterpriseName.includes(text(vagueSearch)) && (!region || firm.region === region))
      .filter((firm) => !wanted.length || firm.serviceCategory.some((id) => wanted.includes(id)))
      .filter((firm) => !enterpriseScale || firm.enterpriseScale?.key === Number(enterpriseScale))
      .map((firm) => asServiceEnterprise(firm, from))
      .filter((firm) => !distance || firm.distance <= Number(distance))
    // Earlier entries weigh more: a later one counts only while the difference so far is 0.
    const sorts = (Array.isArray(sortList) ? sortList : []) as { property: 'grade' | 'distance'; direction: string }[]
    // By default sorts in steps of 30 km, so that a map shows factories from a wide area.
    const order = (a: (typeof all)[number], b: (typeof all)[number]) =>
      sorts.length
        ? sorts.reduce((found, { property, direction }) => found || (a[property] - b[property]) * (direction === 'DESC' ? -1 : 1), 0)
        : Math.floor(a.distance / 30) - Math.floor(b.distance / 30)
    // In the default order 12 km and 29 km tie in step 0 and keep their order, while 31 km falls
    // in step 1. A size of 4 gives 4 rows, 50 gives 10, and a missing size gives 10. The total
    // counts the matches before the cut.
    return { aaData: all.toSorted(order).slice(0, Math.min(10, Number(size) || 10)), iTotalRecords: all.length }
  },
  'GET /v2/digital/mall/outsource/find/factory/getEnterpriseWarehouseList/{0}': (call) => {
    const ids = favourites(call.world).get(requireOwnId(call, call.path[0], customerSide)) ?? []
    const from = pointOf(call.fields.lng, call.fields.lat)
    return ids.map((id) => asServiceEnterprise(findFirm(call.world, id)!, from))
  },
  'GET /v2/digital/mall/outsource/find/factory/getCollectEnterpriseList/{0}': (call) => {
    const ids = favourites(call.world).get(requireOwnId(call, call.path[0], customerSide)) ?? []
    return ids.map((id) => {
      // No position is read from this call, so the distance is measured from a fixed point.
      const firm = asServiceEnterprise(findFirm(call.world, id)!, [120.675, 31.299])
      return { ...firm, id: firm.enterpriseId, name: firm.enterpriseName }
    })
  },
  'POST /v2/digital/mall/outsource/find/factory/add/collect/{0}/{1}/{2}': (call) => {
    const owner = requireOwnId(call, call.path[0], customerSide)
    const { enterpriseId } = ensureFound(findFirm(call.world, call.path[1]), '工厂不存在')
    // The Set keeps the first occurrence, so adding a known factory moves it to the front: A added
    // to [B, A] gives [A, B].
    favourites(call.world).set(owner, [...new Set([enterpriseId, ...(favourites(call.world).get(owner) ?? [])])])
  },
  'POST /v2/digital/mall/outsource/find/factory/cancelCollect/{0}/{1}/{2}': (call) => {
    const owner = requireOwnId(call, call.path[0], customerSide)
    // Cancelling a factory that is not in the list leaves the list as it was.
    favourites(call.world).set(
      owner,
      (favourites(call.world).get(owner) ?? []).filter((id) => id !== call.path[1]),
    )
  },
} satisfies HandlersFor<'trading'>
