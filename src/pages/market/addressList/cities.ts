import type { MarketCity } from '@/http/groups/market'

export const fits = ({ name }: MarketCity, searchKey: string): boolean => name.includes(searchKey)

/** The last six cities, newest first; one that is among them keeps its place. */
export const remembered = (historys: MarketCity[], city: MarketCity): MarketCity[] =>
  historys.some(({ code }) => code === city.code) ? historys : [city, ...historys].slice(0, 6)
