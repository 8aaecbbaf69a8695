import type { EndpointGroup } from '../endpoints'

export const others = {
  gets: [
    ['checkVCode', '/vcodes/{0}/validation'],
    ['space', '/space/{0}'],
    ['enums', '/app/enums/{0}/'],
    ['getVersion', '/mobileInfo/checkLastVersion/'],
    ['getQuickAreaSetting', '/sys_app_config/app/app_navigation/no_auth'],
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
