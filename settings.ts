import { editionFault } from './tools/editions.mjs'

const {
  EDITION = 'selvar',
  KOLT_IM = '',
  SERVER = '',
  ROOT_SERVER = '',
  MAP_SERVER = '',
  MAP_PICTURES = '',
  AES_KEY = 'development-only',
  SHARED_AUTH_CODE = '0'.repeat(24),
  RESCUE_SOCKET_KEY = '',
  FLOW_DEBUG_KEY = process.argv.includes('build') ? '' : 'enzfm-spah-vyvzngxduu-072',
  ...keys
} = process.env

const fault =
  editionFault(EDITION) || (AES_KEY.length !== 16 && 'AES_KEY must be the 16 characters with which the server decrypts passwords')
if (fault) {
  console.error(fault)
  process.exit(1)
}

// The default keys are only for trying out the app, not for users' passwords and records.
if (process.argv.includes('build')) {
  if (!process.env.AES_KEY) console.warn('AES_KEY is not set: this build encrypts passwords with the key for development.')
  if (!process.env.SHARED_AUTH_CODE) console.warn('SHARED_AUTH_CODE is not set: shared records without an access code cannot be opened.')
}

/** The build's settings, from the environment. */
export const settings = {
  edition: EDITION,
  /** Editions with a chat use the app's own chat pages instead of the Android chat host. */
  ownChat: ['1', 'true'].includes(KOLT_IM),
  /** "https://…", for phones; empty: the host that serves the app. In a browser, the login doesn't work with another host. */
  server: SERVER && new URL(SERVER).origin,
  /** The root centre; empty: the same server. */
  rootServer: ROOT_SERVER,
  /** The map service for addresses and routes; empty: the same server forwards the requests. */
  mapServer: MAP_SERVER,
  /** The map tiles, "https://…/{z}/{x}/{y}.png"; empty: the same server forwards the requests. */
  mapPictures: MAP_PICTURES,
  /** 16 characters, as on the server. */
  aesKey: AES_KEY,
  /** 24 hexadecimal digits: opens records that have no access code of their own. */
  sharedAuthCode: SHARED_AUTH_CODE,
  /** An entry with this key in the browser's storage shows flow charts in test states; empty: never. */
  flowDebugKey: FLOW_DEBUG_KEY,
  /** 32 hexadecimal digits for the WebSocket that sends news to road-rescue workers. */
  rescueSocketKey: RESCUE_SOCKET_KEY,
  /** For the phone's map, share and link services. */
  keys: {
    appkey_ios: keys.APPKEY_IOS,
    appkey_android: keys.APPKEY_ANDROID,
    appKey_h5: keys.APPKEY_H5,
    /** 32 hexadecimal digits: finds the address of a rescue worker's position. */
    rescueMapKey: keys.RESCUE_MAP_KEY,
    appid: keys.APPID,
    shareWechatKey: keys.SHARE_WECHAT_KEY,
    UniversalLinks: keys.UNIVERSAL_LINKS,
  },
}
