import { quiet, type ApiCallOptions } from '@/http/endpoints'
import type { ProcessCategory, Region } from '@/http/groups/trading'
import { factorySide } from '@/utils/models'

/** Regions and kinds of processing hardly ever change. */
const kept = (cacheSuffix: string): ApiCallOptions => ({ ...quiet, cache: true, cacheSuffix, cacheTime: 86_400_000 })

export const citiesOf = ({ api }: HelperObject, parentId: string): Promise<Region[]> =>
  api.trading.getList({ parentId }, [], kept(parentId))

export async function provinces($d: HelperObject): Promise<Region[]> {
  return citiesOf($d, (await $d.api.trading.getTop({}, [], kept('top'))).id)
}

/** The city that an area lies in. */
export async function cityAround($d: HelperObject, area: string): Promise<Region | undefined> {
  // From the area up to the whole country, which stands above the province.
  const chain = await $d.api.trading.getById2Top({ id: area }, [], kept(area))
  const province = chain.at(-2)
  return province ? (await citiesOf($d, province)).find(({ id }) => chain.includes(id)) : undefined
}

export const categoriesBelow = ({ api }: HelperObject, parentId: string | number): Promise<ProcessCategory[]> =>
  api.trading.getCategoryList({ parentId }, [factorySide], kept(String(parentId)))
