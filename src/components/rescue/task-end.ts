import { reactive, watch, type ComponentCustomProperties } from 'vue'
import { quiet } from '@/http/endpoints'
import type { RescueTask } from '@/http/groups/rescue'
import { bus } from '@/shell/events'
import { toast } from '@/shell/notices'
import { onDispatchMessage } from './dispatch-socket'

type Own = Pick<ComponentCustomProperties, '$page' | '$d' | 'vCurrentUnit' | 'vUserInfo'>

/** What has become of the task that a page works on: the dispatch may end it under the worker's hands, and give it back. */
export function taskEnd(own: Own, begun?: RescueTask) {
  const end = reactive({
    /** As it stood when the page was opened; some pages are given it later. */
    task: begun,
    /** "任务已取消"; empty as long as the work of the page is wanted. */
    text: '',
    /** Also offers the login where that has ended. */
    async checkStatus(): Promise<void> {
      const { task } = end
      if (!task) return
      const path = [task.id, own.vCurrentUnit.mainIdentityId]
      const now = await own.$d.api.rescue.getDispatchInfo({}, path, quiet).catch(() => undefined)
      const { state, frame } = own.$page
      if (!now || state.submitting) return
      const { key, name } = now.planStatus
      const isOver = key !== task.planStatus.key && ['FINISH', 'CANCEL'].includes(key)
      end.text = isOver ? `任务${name}` : ''
      if (isOver) frame?.closeConfirm()
    },
    async notifyOnChange(): Promise<void> {
      const { text } = end
      await end.checkStatus()
      if (end.text !== text) toast(end.text || '任务已恢复')
    },
  })
  onDispatchMessage(own, end.notifyOnChange)
  // What was heard while the page was sending could have been its own doing.
  watch(
    () => own.$page.state.submitting,
    (isSending) => isSending || void end.checkStatus(),
  )
  // The dispatch tells nobody what he has done himself, on a page that he has left.
  own.$page.on(bus, 'refreshPageList', () => own.$page.isTop && end.notifyOnChange())
  return end
}
