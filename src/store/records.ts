export type DisplayMode = 'default' | 'large' | 'PDA'

export type { AffairCounts } from '@/http/groups/affair'
export type { AccountInfo, UnitRecord } from '@/http/groups/org'

export interface TabBarItem {
  pagePath: string
  iconPath: string
  selectedIconPath: string
  text: string
  count?: number
  isDot?: boolean
  midButton?: boolean
  customIcon?: boolean
}

/** A tab of a trade model. */
export interface ModelTab {
  pagePath: string
  icon: string
  selectedIcon: string
  text: string
}

/** A message between the app and its chat host. */
export interface ImBridgeMessage {
  action: string
  subAction?: string
  id?: string | number
  fromPage?: string
  toPage?: string
  traceid?: string
  entity?: Record<string, any>
  /** "true" if a page of the app has started the chat. */
  fromApp?: string
  imGroupId?: string
}

export interface GetCacheEntry {
  params: Record<string, unknown>
  result: unknown
  /** Milliseconds since the epoch. */
  lastVisitTime: number
}

export interface FileDownload {
  id: string
  fileRefId: string
  fileName: string
  downloadedSize: number
  totalSize: number
  /** Percent, to two decimals. */
  progress: number
  /** The id of the account that has started the download. */
  account: string
  /** The time of the last progress, "yyyy-MM-dd HH:mm". */
  time: string
  /** The icon of the file type. */
  type: string
}
