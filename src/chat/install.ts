/*
 * Keeps the chat account in step with the login. A watcher runs `connect` at once and whenever the
 * token or phone number changes; it loads the chat code on demand, then sets an account or none. A
 * separate effect sums the unread counts into `unread`.
 */
import { watch, watchEffect } from 'vue'
import { dEnv } from '@/edition'
import { quiet } from '@/http/endpoints'
import { toast } from '@/shell/notices'
import type { Store } from '@/store'
import { trackLatest } from '@/utils/track-latest'
import { closeChatFiles, openChatFiles } from '@/utils/chat-files'
import { spaceAddress } from '@/utils/space'
import { unread } from './unread'

/** In editions with their own chat pages, connects the logged-in user to the chat service. */
export function installChat($d: HelperObject, store: Store): void {
  if (!dEnv.KOLT_IM) return
  let stopCounting = () => {}
  const connect = async ([login, userID]: [login: unknown, userID: string]) => {
    const isNewest = trackLatest(store)
    closeChatFiles()
    store.vInAppImAction = ''
    const { setChatAccount, useChat } = await import('./chat')
    // The login may change during the import; an outdated run must not set its account over the
    // newer one.
    if (!isNewest()) return
    stopCounting()
    // Follows account changes too, since `useChat` reads a ref. Counts changed in place would go
    // unnoticed: the conversations are only shallowly reactive.
    stopCounting = watchEffect(() => {
      const unmuted = useChat().state.conversations.filter(
        ({ isMuted, type, showName }) => !isMuted && (type === 'GROUP' || showName !== 'system'),
      )
      unread.value = unmuted.reduce((sum, { unreadCount }) => sum + unreadCount, 0)
    })
    if (!login || !userID) return setChatAccount()
    openChatFiles(userID)
    const { name = '' } = store.vUserInfo.attributes ?? {}
    setChatAccount({
      userID,
      name,
      avatar: store.vUserLogo && `/space/${store.vUserLogo}`,
      files: () => spaceAddress(store.vCurrentUnit?.uniqueCode),
      async signature(isRejected) {
        // A stored signature is reused until the service rejects it.
        if (isRejected || !store.vSigVo?.userSig) store.vSigVo = await $d.api.im.getUserSig({}, [], quiet)
        return store.vSigVo.userSig ?? ''
      },
      elsewhere: () => toast('您的账户在其他设备上线'),
    })
  }
  watch([() => store.vJWT, () => store.vUserInfo.attributes?.phone ?? ''], connect, { immediate: true })
}
