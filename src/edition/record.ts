import type { settings } from '../../settings'
import type { ThemeName } from '@/utils/palettes'

/** What distinguishes the editions. */
export interface EditionRecord {
  /** The app's name. */
  name: string
  packageName: string
  /** The colours; "default" if missing. */
  THEME?: ThemeName
  /** No chat at all. */
  NO_IM?: boolean | 1
  /** Chat in the app's own pages instead of the Android chat host. */
  KOLT_IM?: boolean
}

type ServiceKeys = Partial<typeof settings.keys>

export interface EditionConfig extends EditionRecord, ServiceKeys {
  /** Root of all endpoints, of files ("/space/" + id) and of short links ("/s/" + code). */
  BASE_URL: string
  SOCKET_URL: string
  /** The chat service of editions with their own chat pages. */
  CHAT_URL: string
  /** The root centre. */
  ROOT_URL: string
  /** Root of the map service. */
  MAP_URL: string
  /** The map tiles, with {z}, {x} and {y} as placeholders. */
  MAP_PICTURES: string
  /** Root of the cashier. */
  ROOT_H5_URL: string
  /** Root of the platform's mobile web pages. */
  H5_BASE_URL: string
}
