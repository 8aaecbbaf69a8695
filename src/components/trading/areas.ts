/*
 * Looks up regions and process categories through the trading API, caching each answer under a
 * suffix taken from the requested id. Regions form a tree: provinces are the children of the top
 * region, and a city is found by descending from its province.
 */
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import type { ProcessCategory, Region } from '@/http/groups/trading'
import { factorySide } from '@/utils/models'

/** Regions and process categories hardly ever change. */
const cacheOptions = (cacheSuffix: string): ApiCallOptions => ({ ...quiet, cache: true, cacheSuffix, cacheTime: 86_400_000 })

export const citiesOf = ({ api }: HelperObject, parentId: string): Promise<Region[]> =>
  api.trading.getList({ parentId }, [], cacheOptions(parentId))

export async function provinces($d: HelperObject): Promise<Region[]> {
  return citiesOf($d, (await $d.api.trading.getTop({}, [], cacheOptions('top'))).id)
}

/** The city to which an area belongs. */
export async function cityAround($d: HelperObject, area: string): Promise<Region | undefined> {
  // Neither request needs the other, so they run together. If the chain contains no listed
  // province, the result is undefined and no cities are requested.
  const [chain, all] = await Promise.all([$d.api.trading.getById2Top({ id: area }, [], cacheOptions(area)), provinces($d)])
  const province = all.find(({ id }) => chain.includes(id))
  return province && (await citiesOf($d, province.id)).find(({ id }) => chain.includes(id))
}

export const categoriesBelow = ({ api }: HelperObject, parentId: string | number): Promise<ProcessCategory[]> =>
  api.trading.getCategoryList({ parentId }, [factorySide], cacheOptions(String(parentId)))
