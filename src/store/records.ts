export type DisplayMode = 'default' | 'large' | 'PDA'

export interface AccountInfo {
  accountName: string
  accountId?: string
  /** "webview" when the login was handed over by a link. */
  visiteMode?: string
  /** Only while somebody is logged in. */
  attributes?: {
    JWT?: string
    JSESSIONID?: string
    phone?: string
    name?: string
    mainIdentityId?: string
    mainIdentity?: {
      orgPerson?: { id?: string; name?: string; phone?: string; logoResource?: string; authState?: { key: number; name: string } }
    }
  }
}

/** An organisation of the user, with the user's place in it. */
export interface UnitRecord {
  id: string
  /** The `systemid` of calls. */
  uniqueCode: string
  name: string
  mainIdentityId?: string
  mainIdentityName?: string
  mainDepName?: string
  mainPostName?: string
  disabled?: boolean
  /** The logo kept on the device. */
  src?: string
}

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

/** What the app and its chat host say to each other. */
export interface ImBridgeMessage {
  action: string
  subAction?: string
  id?: string | number
  fromPage?: string
  toPage?: string
  traceid?: string
  entity?: Record<string, any>
  /** "true" on a chat that a page of the app starts. */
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
  id: string | number
  fileRefId: string
  fileName: string
  downloadedSize: number
  totalSize: number
  progress: number
  phone: string
  time: number
  type: string
}

export type AffairCounts = Record<'todo' | 'done' | 'issued' | 'drafts', number>
