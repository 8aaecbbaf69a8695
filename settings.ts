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

const fault = editionFault(EDITION) || (AES_KEY.length !== 16 && 'AES_KEY: the server reads passwords by one of 16 characters')
if (fault) {
  console.error(fault)
  process.exit(1)
}

// What stands in their place in the repository is good for trying the app out, not for people's passwords and records.
if (process.argv.includes('build')) {
  if (!process.env.AES_KEY) console.warn('AES_KEY is not set: this build encrypts passwords with the key for development.')
  if (!process.env.SHARED_AUTH_CODE)
    console.warn('SHARED_AUTH_CODE is not set: records that come without an access code of their own do not open.')
}

/** What a build takes from its environment. */
export const settings = {
  edition: EDITION,
  /** Editions with a chat have it in the app's own pages, in place of the Android chat host. */
  ownChat: ['1', 'true'].includes(KOLT_IM),
  /** "https://…", for phones; empty: the address that the app itself comes from. In a browser no login holds with another host. */
  server: SERVER && new URL(SERVER).origin,
  /** The root centre; empty: the same server. */
  rootServer: ROOT_SERVER,
  /** The map service that knows addresses and ways; empty: the same server passes its calls on. */
  mapServer: MAP_SERVER,
  /** The pictures that maps are made of, "https://…/{z}/{x}/{y}.png"; empty: the same server passes them on. */
  mapPictures: MAP_PICTURES,
  /** 16 characters that the server knows too. */
  aesKey: AES_KEY,
  /** 24 hexadecimal digits: opens records that came without an access code of their own. */
  sharedAuthCode: SHARED_AUTH_CODE,
  /** Whose browser stores something under it sees flow charts in made-up states; empty: nobody does. */
  flowDebugKey: FLOW_DEBUG_KEY,
  /** 32 hexadecimal digits that open the line on which road rescue tells its workers what is new. */
  rescueSocketKey: RESCUE_SOCKET_KEY,
  /** For the map, share and link services of the phone. */
  keys: {
    appkey_ios: keys.APPKEY_IOS,
    appkey_android: keys.APPKEY_ANDROID,
    appKey_h5: keys.APPKEY_H5,
    /** 32 hexadecimal digits: finds the address that a rescue worker is at. */
    rescueMapKey: keys.RESCUE_MAP_KEY,
    appid: keys.APPID,
    shareWechatKey: keys.SHARE_WECHAT_KEY,
    UniversalLinks: keys.UNIVERSAL_LINKS,
  },
}
