import { saveAndRestart } from '@/shell/code'
import { dialog } from '@/shell/notices'
import { linkedPage } from '@/shell/system'
import { onOtherTabChange, stopPersisting } from './persist'
import type { State } from './state'

/** All tabs of a browser share one login: if another tab changes it, this one must restart. */
export function followOtherTabs(store: State): void {
  let isReported = false
  /** Another user may log in while the dialog is open. */
  let isOtherUser = false
  onOtherTabChange(async ({ vJWT, vJSESSIONID, vUserInfo }) => {
    const { accountId } = store.vUserInfo
    isOtherUser = Boolean(accountId) && vUserInfo?.accountId !== accountId
    if ((vJWT || '') === (store.vJWT || '') || isReported) return
    // The same user has logged in again. A tab without a login lacks more than the token.
    if (vJWT && store.vJWT && !isOtherUser) return void Object.assign(store, { vJWT, vJSESSIONID })
    isReported = true
    stopPersisting()
    const content = vJWT ? `${vUserInfo?.accountName}已在此浏览器的另一个页面登录` : '已在此浏览器的另一个页面退出登录'
    await dialog({ content: `${content}，本页将重新打开。`, confirmText: '重新打开', showCancel: false })
    if (isOtherUser) linkedPage.forget()
    await saveAndRestart()
  })
}
