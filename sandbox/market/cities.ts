/*
 * Parses a compact table into cities grouped by initial letter and coordinates keyed by city code,
 * both filled in one loop at load time.
 */
import type { MarketCity } from '../../src/http/groups/market'

/**
 * Each city is `name/code/latitude,longitude`, with a space between cities.
 */
const open = {
  C: '常州/320400/31.811,119.974',
  H: '杭州/330100/30.246,120.210 合肥/340100/31.821,117.227',
  J: '嘉兴/330400/30.746,120.755',
  N: '南京/320100/32.060,118.797 宁波/330200/29.868,121.544 南通/320600/31.981,120.894',
  S: '苏州/320500/31.299,120.675 上海/310100/31.230,121.474 绍兴/330600/30.030,120.580',
  T: '台州/331000/28.656,121.421',
  W: '无锡/320200/31.491,120.312 温州/330300/27.994,120.699',
  Y: '扬州/321000/32.394,119.413',
  Z: '镇江/321100/32.188,119.425',
}

export const cityMap: Record<string, MarketCity[]> = {}
const centres: Record<string, [lat: number, lon: number]> = {}
for (const [letter, cities] of Object.entries(open)) {
  cityMap[letter] = cities.split(' ').map((text) => {
    const [name = '', code = '', at = ''] = text.split('/')
    centres[code] = at.split(',').map(Number) as [number, number]
    return { code, name: `${name}市`, defaultCity: Number(name === '苏州') }
  })
}

const cities = Object.values(cityMap).flat()
/**
 * Expects the name without 市 and throws for an unknown city.
 */
export const codeOf = (name: string): string => cities.find((city) => city.name === `${name}市`)!.code
/**
 * An unknown code gives `[0, 0]` instead of an error.
 */
export const centreOf = (code: string): [lat: number, lon: number] => centres[code] ?? [0, 0]
