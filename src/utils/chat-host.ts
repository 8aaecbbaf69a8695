import { watch, type App } from 'vue'
import { dEnv } from '@/edition'
import { background } from '@/http/endpoints'
import type { ChatSignature } from '@/http/groups/im'
import { chatHost } from '@/shell/bridges'
import { isNative } from '@/shell/system'
import { isTestBuild } from '@/shell/test-build'
import type { DisplayMode, ImBridgeMessage, Store, StoreKeys } from '@/store'

/** The app runs beside the Android chat host, another app that shows the chats and meetings. In a browser, only tests simulate it. */
export const hasChatHost = !dEnv.KOLT_IM && Number(dEnv.NO_IM) !== 1 && (isNative || isTestBuild)

/** Why the app shows no chats itself. */
export const noChatText = dEnv.NO_IM ? '此版本不含聊天功能' : '聊天由手机应用显示，浏览器中没有聊天界面'

/** Makes the chat host show its chats above the app. */
export const showChats = {
  action: 'changeTabbar',
  subAction: '',
  id: 0,
  fromPage: 'pages/bcenterbiz/index/index/index',
  toPage: '2',
  traceid: 'changeTabbar',
  entity: {},
}

/** Tells the chat host that the app is running, and who is logged in. */
export async function loginIM({ api, setStore }: HelperObject, keys: Pick<StoreKeys, 'vJWT' | 'vUserInfo'>): Promise<void> {
  if (!hasChatHost) return
  setStore('vImUniToAppData', { action: 'runAPP' })
  const login = keys.vJWT
  const signature = login && (await api.im.getUserSig<ChatSignature>({}, [], background).catch(() => undefined))
  if (!signature || keys.vJWT !== login) return
  const { phone = '', name = '' } = keys.vUserInfo.attributes ?? {}
  setStore('vImUniToAppData', {
    action: 'changeLoginStatus',
    subAction: 'login',
    id: `JWT=${login};mobile=${phone}`,
    fromPage: '',
    toPage: '',
    traceid: 'changeLoginStatus',
    entity: { userSig: signature.userSig, txSDKAppId: signature.appId, name },
  })
}

/** Parses a message of the chat host; `undefined` if the text isn't valid. */
export function readMessage(text: string): Partial<ImBridgeMessage> | undefined {
  try {
    return Object(JSON.parse(text))
  } catch {
    return undefined
  }
}

/** By action: the fields that pages omit. Other messages are sent unchanged. */
const completions: Record<string, (message: ImBridgeMessage, now: number) => Partial<ImBridgeMessage>> = {
  backToApp: () => ({ subAction: 'refresh', traceid: 'backToApp' }),
  startMeeting: ({ id, imGroupId }, now) => ({ subAction: 'create', id, traceid: `startMeeting${now}`, entity: { imGroupId } }),
  joinMeeting: ({ id, imGroupId }, now) => ({
    action: 'startMeeting',
    subAction: 'join',
    id,
    traceid: `startMeeting${now}`,
    entity: { imGroupId },
  }),
  startChat: ({ id, fromApp }, now) => ({ subAction: 'GROUP', id, traceid: `startChat${now}`, fromApp }),
  meetingHistory: ({ id }, now) => ({ id, traceid: `meetingHistory${now}` }),
  chatHistory: ({ id }, now) => ({ id, traceid: `chatHistory${now}` }),
  refreshTodo: (_, now) => ({ traceid: `refreshTodo${now}` }),
}

export function completeMessage(message: ImBridgeMessage, mode: DisplayMode, now = Date.now()): ImBridgeMessage {
  const { action } = message
  const complete = Object.hasOwn(completions, action) && completions[action]
  // In large-text mode, the chat host expects `joinMeeting` unchanged.
  if (!complete || (mode === 'large' && action === 'joinMeeting')) return message
  return { action, subAction: '', id: '', fromPage: '', toPage: '', traceid: '', entity: {}, ...complete(message, now) }
}

/**
 * Sends what pages write to `vImUniToAppData` to the chat host, and stores its messages in `vImAppToUniData`, where `imAppToUniData` reads
 * them.
 */
export function installChatHost(app: App, store: Pick<Store, 'vImUniToAppData' | 'vImAppToUniData' | 'vImCacheParams' | 'vMode'>): void {
  const receiveMessage = (text: string) => {
    store.vImCacheParams = text
    store.vImAppToUniData = text
  }
  if (!dEnv.KOLT_IM) app.config.globalProperties.$appCallUniTestEvent = receiveMessage
  if (hasChatHost) chatHost.listen(receiveMessage)
  watch(
    () => store.vImUniToAppData,
    (message) => {
      if (!message.action) return
      store.vImUniToAppData = {}
      if (hasChatHost) chatHost.send(JSON.stringify(completeMessage(message as ImBridgeMessage, store.vMode)))
    },
    // Synchronous, so that a second message in the same task doesn't overwrite the first.
    { flush: 'sync', immediate: true },
  )
}
