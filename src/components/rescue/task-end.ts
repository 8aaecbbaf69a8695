import { reactive, watch, type ComponentCustomProperties } from 'vue'
import { quiet } from '@/http/endpoints'
import type { RescueTask } from '@/http/groups/rescue'
import { bus } from '@/shell/events'
import { toast } from '@/shell/notices'
import { onDispatchMessage } from './dispatch-socket'

type Host = Pick<ComponentCustomProperties, '$page' | '$d' | 'vCurrentUnit' | 'vUserInfo'>

/** Watches a page's task: the dispatch centre can end it while the worker is editing, and restore it. */
export function watchTaskEnd(host: Host, initialTask?: RescueTask) {
  const end = reactive({
    /** The task when the page was opened; some pages set it later. */
    task: initialTask,
    /** Why the task has ended, such as "任务已取消"; empty while it is open. */
    text: '',
    /** Also offers the login if it has expired. */
    async checkStatus(): Promise<void> {
      const { task } = end
      if (!task) return
      const path = [task.id, host.vCurrentUnit.mainIdentityId]
      const current = await host.$d.api.rescue.getDispatchInfo({}, path, quiet).catch(() => undefined)
      const { state, frame } = host.$page
      if (!current || state.submitting) return
      const { key, name } = current.planStatus
      const isEnded = key !== task.planStatus.key && ['FINISH', 'CANCEL'].includes(key)
      end.text = isEnded ? `任务${name}` : ''
      if (isEnded) frame?.closeConfirm()
    },
    async notifyOnChange(): Promise<void> {
      const { text } = end
      await end.checkStatus()
      if (end.text !== text) toast(end.text || '任务已恢复')
    },
  })
  onDispatchMessage(host, end.notifyOnChange)
  // Messages during a submit may be about the page's own change, so the status is checked afterwards.
  watch(
    () => host.$page.state.submitting,
    (isSending) => isSending || void end.checkStatus(),
  )
  // The dispatch centre doesn't report the worker's own changes, which may come from a page that the worker has left.
  host.$page.on(bus, 'refreshPageList', () => host.$page.isTop && end.notifyOnChange())
  return end
}
