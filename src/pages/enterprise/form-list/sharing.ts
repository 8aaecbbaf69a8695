import type { ComponentCustomProperties } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { ListRow } from '@/components/records/list-row'
import { dEnv } from '@/edition'
import { showToast, toast } from '@/shell/notices'
import type { ImBridgeMessage } from '@/store'
import { sharedAddress } from '@/utils/space'
import type { ListFunction } from './functions'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vImCacheParams'>

/** Sends a record to the chat that has opened the list; the chat host then shows the chat again. */
export async function shareRecord(
  { $d, $page, vImCacheParams }: Host,
  { id: dataId }: ListRow,
  showFunction?: ListFunction,
): Promise<void> {
  const chat = parseJson<Partial<ImBridgeMessage>>(vImCacheParams, {})
  if (!chat.id) return toast('关联业务参数不足，无法发送')
  if (!showFunction) return toast('无权限查看表单，无法发送')
  const { bizId, showName: title, icon } = $page.query
  const message = {
    toAccount: chat.id,
    title,
    picUrl: icon ? sharedAddress(icon) : `${dEnv.H5_BASE_URL.split('view')[0]}assets/img/im-icon/app-icon.png`,
    dataId,
    bizId,
    functionId: showFunction.id,
    toGroup: chat.subAction !== 'C2C',
  }
  await $d.api.im.shareBusinessMsg(message)
  showToast({ title: '发送成功', type: 'success', callback: () => $d.setStore('vImUniToAppData', { action: 'backToApp' }) })
}
