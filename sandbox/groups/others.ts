import { enums } from '../enums'
import { ensureFound, perWorld, type HandlersFor, type Controls, type PublicCall } from '../core'
import { resolveLink, shorten } from '../links'
import { picture } from '../pictures'
import { services } from '../services'

const banners = [
  picture('banner', 'chart-line-up', '经营数据，一屏掌握|报表随时查看，异常及时提醒'),
  picture('banner', 'factory', '外协加工，就近找厂|三百家认证工厂在线接单'),
  picture('banner', 'recycle', '废油回收，全程可查|预约上门，电子联单自动生成'),
  picture('banner', 'handshake', '欢迎入驻企业服务大厅|十二项服务，在线开通'),
]
const splashes = [
  picture('splash', 'rocket-launch', '新的一天，从这里开始|待办、报表、审批，一处完成'),
  picture('splash', 'users-three', '协同更轻松|随时随地，处理企业事务'),
]

/** The newest version of the app; a test may change it. */
const release = perWorld(() => ({
  needUpdate: false,
  allUpdate: false,
  forceUpdate: false,
  newVersion: '3.24.04.05',
  version: '324',
  url: '',
  mark: '',
}))

export const publicHandlers = {
  'GET /app/enums/{0}': ({ path: [name = ''] }) => ensureFound(enums[name.split(/[.$]/).at(-1)!], '枚举不存在'),
  'GET /mobileInfo/checkLastVersion': ({ world }) => release(world),
  'GET /mobileStartPage/get/splash': () => ({ splashPages: splashes }),
  'GET /sys_config/sys_configs/6012b934e5933b3ad8bf1b4c': () => ({ data: banners.map((ext) => ({ ext })) }),
  'GET /sys_app_config/app/app_navigation/no_auth': () =>
    services.slice(0, 6).map(({ id, name, logo }) => ({ type: 'SERVICE', name, showName: name, icon: logo, ext2: id })),
  'GET /s/{0}': ({ world, path: [code] }) => Response.redirect(resolveLink(world, code!)),
} satisfies HandlersFor<'others', PublicCall>

export default {
  'POST /s/t': ({ world, fields }) => shorten(world, fields.longUrl ?? ''),
} satisfies HandlersFor<'others'>

export const controls = {
  /** Releases a new version of the app: `{ needUpdate: true, newVersion: '3.25', … }`. */
  release: (world, data) => {
    Object.assign(release(world), data)
  },
} satisfies Controls
