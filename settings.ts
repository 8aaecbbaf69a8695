const { EDITION = 'selvar', SERVER = '', ROOT_SERVER = '', AES_KEY = 'development-only', ...keys } = process.env

/** What a build takes from its environment. */
export const settings = {
  edition: EDITION,
  /** "https://…" without a path; empty: the address that the app itself comes from. */
  server: SERVER,
  /** The root centre; empty: the same server. */
  rootServer: ROOT_SERVER,
  /** 16 characters that the server knows too. */
  aesKey: AES_KEY,
  /** For the map, share and link services of the phone. */
  keys: {
    appkey_ios: keys.APPKEY_IOS,
    appkey_android: keys.APPKEY_ANDROID,
    appKey_h5: keys.APPKEY_H5,
    appid: keys.APPID,
    shareWechatKey: keys.SHARE_WECHAT_KEY,
    UniversalLinks: keys.UNIVERSAL_LINKS,
  },
}
