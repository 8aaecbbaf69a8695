import type { settings } from '../../settings'
import type { ThemeName } from '@/utils/palettes'

/** In what one edition differs from the others. */
export interface EditionRecord {
  /** The app's name. */
  name: string
  packageName: string
  /** The colours; absent means "default". */
  THEME?: ThemeName
  /** No chat at all. */
  NO_IM?: boolean | 1
  /** Chat in the app's own pages in place of the Android chat host. */
  KOLT_IM?: boolean
}

type ServiceKeys = Partial<typeof settings.keys>

export interface EditionConfig extends EditionRecord, ServiceKeys {
  /** Root of all calls, of files ("/space/" + id) and of short links ("/s/" + code). */
  BASE_URL: string
  SOCKET_URL: string
  /** The chat service of editions that chat in their own pages. */
  CHAT_URL: string
  /** The root centre. */
  ROOT_URL: string
  /** Root of the map service. */
  MAP_URL: string
  /** The pictures of the maps, with {z}, {x} and {y} for their places. */
  MAP_PICTURES: string
  /** Root of the cashier. */
  ROOT_H5_URL: string
  /** Root of the platform's mobile web pages. */
  H5_BASE_URL: string
}
