import { quiet } from '@/http/endpoints'
import type { MarketCity } from '@/http/groups/market'

/** The city whose offers the market shows, and where the device was last found. */
export interface ChosenCity extends MarketCity {
  lat?: string
  lng?: string
}

export const fits = ({ name }: MarketCity, searchKey: string): boolean => Boolean(name?.includes(searchKey))

/** What a page says of its city. */
export interface InCity {
  $d: HelperObject
  readonly vmCity: Partial<ChosenCity>
  /** A page that shows the records of another city than the chosen one. */
  cityCode?: string
}

/** What a search says that has found nothing: elsewhere there may be more. */
export const nothingFound = ({ vmCity: { name } }: Pick<InCity, 'vmCity'>): string => (name ? `在${name}没有找到相关内容` : '暂无数据')

/** All open cities; a letter without any may come without a list. */
export const citiesOf = (cityMap: Record<string, MarketCity[] | undefined> = {}): MarketCity[] =>
  Object.values(cityMap).flatMap((cities) => cities ?? [])

/** The open city of that name, else the preset one. */
export function cityFor(cityMap: Record<string, MarketCity[]> = {}, name?: string): MarketCity | undefined {
  const cities = citiesOf(cityMap)
  return cities.findLast((city) => city.name === name) ?? cities.findLast(({ defaultCity }) => Number(defaultCity) === 1)
}

/** The code of the city that a page shows. Whoever has not been on the market yet has chosen none: he sees the preset one. */
export async function cityCodeOf({ $d, vmCity, cityCode }: InCity): Promise<string> {
  const known = cityCode || vmCity.code
  if (known) return known
  return cityFor((await $d.api.market.cityList({}, [], quiet))?.cityMap)?.code ?? ''
}
