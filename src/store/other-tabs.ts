import { saveAndRestart } from '@/shell/code'
import { dialog } from '@/shell/notices'
import { linkedPage } from '@/shell/system'
import { onOtherTabChange, stopKeeping } from './persist'
import type { State } from './state'

/** A browser has one login: when another tab changes it, this one can't go on as before. */
export function followOtherTabs(store: State): void {
  let isTold = false
  /** Somebody else may log in while the question still stands there. */
  let isOther = false
  onOtherTabChange(async ({ vJWT, vJSESSIONID, vUserInfo }) => {
    const { accountId } = store.vUserInfo
    isOther = Boolean(accountId) && vUserInfo?.accountId !== accountId
    if ((vJWT || '') === (store.vJWT || '') || isTold) return
    // The same person has logged in anew. A tab without a login lacks more than that.
    if (vJWT && store.vJWT && !isOther) return void Object.assign(store, { vJWT, vJSESSIONID })
    isTold = true
    stopKeeping()
    const content = vJWT ? `${vUserInfo?.accountName}已在此浏览器的另一个页面登录` : '已在此浏览器的另一个页面退出登录'
    await dialog({ content: `${content}，本页将重新打开。`, confirmText: '重新打开', showCancel: false })
    if (isOther) linkedPage.forget()
    await saveAndRestart()
  })
}
