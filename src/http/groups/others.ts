import { asList, type EndpointGroup } from '../endpoints'

/** A value with the code that is stored and the text that is shown. */
export interface EnumPair<K = string> {
  key: K
  name: string
  /** The group of an organisation's sub-type. */
  belong?: string
}

/** A file in the file space; both ids open it. */
export interface StoredFile {
  id: string
  fileRefId: string
  fileName: string
  /** The file extension. */
  fileType?: string
  fileSize?: number
}

export interface PictureCode {
  /** A picture, possibly with line breaks. */
  base64: string
  sessionId: string
}

/** An entry of the home page in large-text mode; `ext2` of a service is its id. */
export interface QuickEntry {
  type: string
  name: string
  showName: string
  icon: string
  ext2: string
}

export interface OthersResponses {
  shortUrl: string
  getImgCaptcha: PictureCode
  vcodes: { phone: string }
  getQuickAreaSetting: QuickEntry[]
  getUniBannerSetting: { data?: { ext: string }[] }
  spacePost: StoredFile[]
  getSplashData: { splashPages?: string[] }
  enums: EnumPair[]
}

export const others = {
  gets: [
    ['checkVCode', '/vcodes/{0}/validation'],
    ['space', '/space/{0}'],
    asList(['enums', '/app/enums/{0}/']),
    ['getVersion', '/mobileInfo/checkLastVersion/'],
    asList(['getQuickAreaSetting', '/sys_app_config/app/app_navigation/no_auth']),
    ['getStartPages', '/mobileStartPage/getStartPages'],
    ['getImgCaptcha', '/vcodes/create_code'],
    ['getUniBannerSetting', '/sys_config/sys_configs/6012b934e5933b3ad8bf1b4c'],
    ['previewFormViewFile', '/space/previewFormViewFile/{0}'],
    ['getSplashData', '/mobileStartPage/get/splash'],
  ],
  posts: [
    ['vcodes', '/vcodes/'],
    ['spacePost', '/space/'],
    ['shortUrl', '/s/t'],
  ],
} as const satisfies EndpointGroup
