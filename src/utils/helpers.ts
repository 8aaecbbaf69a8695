import type { App } from 'vue'
import { toQuery } from '@/shell/network'
import { toast } from '@/shell/notices'
import { system } from '@/shell/system'
import { test } from './checks'
import { deepClone, deepMerge } from './clone'
import { colorGradient, colorToRgba, hexToRgb, rgbToHex } from './colours'
import { datetime, timeFormat } from './datetime'
import { $parent, getRect, kitMembers } from './elements'
import { mallPalette } from './palettes'
import { jsutils } from './paths'
import { route } from './route'
import { addUnit, guid, randomArray, trim } from './texts'
import { color } from './theme'
import { debounce, throttle } from './throttle'

const zIndex = {
  toast: 10090,
  noNetwork: 10080,
  popup: 10075,
  mask: 10070,
  navbar: 980,
  topTips: 975,
  sticky: 970,
  indexListSticky: 965,
  floatBall: 960,
}

const typeIcons: Record<string, string> = { primary: 'heart', info: 'clock', error: 'close-circle', warning: 'mins-circle' }

/** `$d` in every component. The store adds `setStore`, the HTTP layer `api`, `http`, `get` and `post`. */
export const helpers = {
  toast,
  route,
  /** Joins lists with commas and omits fields without a value. */
  queryParams: (record: object, withMark = false): string => (withMark ? '?' : '') + toQuery(record),
  test,
  deepMerge,
  deepClone,
  $parent,
  throttle,
  debounce,
  addUnit,
  trim,
  guid,
  randomArray,
  colorToRgba,
  colorGradient,
  hexToRgb,
  rgbToHex,
  date: timeFormat,
  timeFormat,
  zIndex,
  typeToIcon: (type = 'success', fill = false): string => (typeIcons[type] ?? 'check-circle') + (fill ? '-fill' : ''),
  os: () => system.platform,
  sys: () => system.info(),
  color,
  datetime,
  jsutils,
  getRect,
}

export function installHelpers(app: App): void {
  Object.assign(app.config.globalProperties, kitMembers, { $d: helpers, $m: { color: mallPalette } })
}
