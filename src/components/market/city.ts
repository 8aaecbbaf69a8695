import { quiet } from '@/http/endpoints'
import type { MarketCity } from '@/http/groups/market'

/** The city that the market shows, and the last known position of the device. */
export interface ChosenCity extends MarketCity {
  lat?: string
  lng?: string
}

export const matchesCity = ({ name }: MarketCity, searchKey: string): boolean => Boolean(name?.includes(searchKey))

/** What a page provides about its city. */
export interface CityHost {
  $d: HelperObject
  readonly vmCity: Partial<ChosenCity>
  /** Set if the page shows the records of another city than the selected one. */
  cityCode?: string
}

/** The text for an empty search result; names the city, because others may have results. */
export const nothingFound = ({ vmCity: { name } }: Pick<CityHost, 'vmCity'>): string => (name ? `在${name}没有找到相关内容` : '暂无数据')

/** All available cities; a letter without any may have no list. */
export const citiesOf = (cityMap: Record<string, MarketCity[] | undefined> = {}): MarketCity[] =>
  Object.values(cityMap).flatMap((cities) => cities ?? [])

/** The available city with this name, otherwise the default one. */
export function cityFor(cityMap: Record<string, MarketCity[]> = {}, name?: string): MarketCity | undefined {
  const cities = citiesOf(cityMap)
  return cities.findLast((city) => city.name === name) ?? cities.findLast(({ defaultCity }) => Number(defaultCity) === 1)
}

/** The code of the city that a page shows: the default one until the user has selected a city. */
export async function cityCodeOf({ $d, vmCity, cityCode }: CityHost): Promise<string> {
  const known = cityCode || vmCity.code
  if (known) return known
  return cityFor((await $d.api.market.cityList({}, [], quiet))?.cityMap)?.code ?? ''
}
