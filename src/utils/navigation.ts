import { dEnv } from '@/edition'
import { hasApp, openApp, openOutside } from '@/shell/device'
import { dialog } from '@/shell/notices'
import { system } from '@/shell/system'
import type { MapPickupValue } from '@/utils/map-service'

/** The address that starts navigation in a map app; empty if the phone has none. */
export function navigationAddress({ lat, lng }: MapPickupValue, isIos: boolean, has: { amap: boolean; baidu: boolean }): string {
  const name = encodeURIComponent(dEnv.name)
  if (has.amap) return `${isIos ? 'ios' : 'android'}amap://navi?sourceApplication=${name}&lat=${lat}&lon=${lng}&dev=0`
  const source = `${isIos ? 'ios' : 'andr'}.koltsoft.${__EDITION__}`
  if (has.baidu) return `baidumap://map/navi?location=${lat},${lng}&coord_type=gcj02&src=${source}`
  return isIos ? `https://maps.apple.com/?daddr=${lat},${lng}&dirflg=d` : ''
}

/** Starts navigation to a place in a map app; returns `false` if the phone has none. */
export async function navigateTo(place: MapPickupValue): Promise<boolean> {
  const isIos = system.platform === 'ios'
  const [amap, baidu] = await Promise.all([
    hasApp(isIos ? 'iosamap://' : 'com.autonavi.minimap'),
    hasApp(isIos ? 'baidumap://' : 'com.baidu.BaiduMap'),
  ])
  const address = navigationAddress(place, isIos, { amap, baidu })
  if (address.startsWith('https:')) await openOutside(address)
  else if (address) openApp(address)
  return Boolean(address)
}

/** Like `navigateTo`, but tells the user if a map app is missing. */
export async function navigateOrExplain(place: MapPickupValue): Promise<void> {
  const found = await navigateTo(place).catch((failure) => console.warn('The map app did not open', failure))
  if (found === false) await dialog({ title: '', showCancel: false, content: '先请安装高德地图或百度地图' })
}
