import { watch, type App } from 'vue'
import { dEnv } from '@/edition'
import { background } from '@/http/endpoints'
import type { ChatSignature } from '@/http/groups/im'
import { chatHost } from '@/shell/bridges'
import { isNative } from '@/shell/system'
import { isTrial } from '@/shell/trial'
import type { DisplayMode, ImBridgeMessage, Store, StoreKeys } from '@/store'

/** The app lives beside the Android chat host, which shows the chats and meetings; in a browser only a test can play it. */
export const hasChatHost = !dEnv.KOLT_IM && Number(dEnv.NO_IM) !== 1 && (isNative || isTrial)

/** Why the app shows no chats itself. */
export const noChatText = dEnv.NO_IM ? '此版本不含聊天功能' : '聊天由手机应用显示，浏览器中没有聊天界面'

/** Asks the chat host to show its chats over the app. */
export const showChats = {
  action: 'changeTabbar',
  subAction: '',
  id: 0,
  fromPage: 'pages/bcenterbiz/index/index/index',
  toPage: '2',
  traceid: 'changeTabbar',
  entity: {},
}

/** Tells the chat host that the app runs, and who is logged in. */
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

/** A message of the chat host; nothing when the text is none. */
export function readMessage(text: string): Partial<ImBridgeMessage> | undefined {
  try {
    return Object(JSON.parse(text))
  } catch {
    return undefined
  }
}

/** What a page leaves out of a message; any other message goes as it is. */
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
  // The chat host expects the care mode to ask by this name.
  if (!complete || (mode === 'large' && action === 'joinMeeting')) return message
  return { action, subAction: '', id: '', fromPage: '', toPage: '', traceid: '', entity: {}, ...complete(message, now) }
}

/** Hands over what pages write into `vImUniToAppData`, and puts what the chat host says into `vImAppToUniData`, where `imAppToUniData` reads it. */
export function installChatHost(app: App, store: Pick<Store, 'vImUniToAppData' | 'vImAppToUniData' | 'vImCacheParams' | 'vMode'>): void {
  const hear = (text: string) => {
    store.vImCacheParams = text
    store.vImAppToUniData = text
  }
  if (!dEnv.KOLT_IM) app.config.globalProperties.$appCallUniTestEvent = hear
  if (hasChatHost) chatHost.listen(hear)
  watch(
    () => store.vImUniToAppData,
    (message) => {
      if (!message.action) return
      store.vImUniToAppData = {}
      if (hasChatHost) chatHost.send(JSON.stringify(completeMessage(message as ImBridgeMessage, store.vMode)))
    },
    // At once, so that a second message of the same turn does not take the place of the first.
    { flush: 'sync', immediate: true },
  )
}
