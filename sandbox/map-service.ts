import { areaList } from '@vant/area-data'
import { Hono } from 'hono'
import { cities } from './apps/customers'

/** Stands in for the outside map service, which knows no login and no envelope. */
export const mapService = new Hono()

mapService.get('/v3/geocode/regeo', (c) => {
  const [lng = 0, lat = 0] = (c.req.query('location') ?? '').split(',').map(Number)
  const distance = ([ofLat, ofLng]: [number, number]) => Math.hypot(lat - ofLat, lng - ofLng)
  const [city = '', spot] = Object.entries(cities).toSorted(([, a], [, b]) => distance(a) - distance(b))[0]!
  if (distance(spot) > 1) return c.json({ status: '0', info: 'OUT_OF_SERVICE' })
  const [adcode = ''] = Object.entries({ ...areaList.county_list, ...areaList.city_list }).find(([, name]) => name === `${city}市`) ?? []
  const formatted_address = `${areaList.province_list[`${adcode.slice(0, 2)}0000`]}${city}市人民路${(Math.round(lat * 1e4) % 400) + 1}号`
  return c.json({ status: '1', regeocode: { formatted_address, addressComponent: { adcode } } })
})
