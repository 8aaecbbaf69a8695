import { defineComponent } from 'vue'
import type { AffairKeys } from '@/http/groups/affair'
import { normalize } from '@/http/normalize'
import { openApproval } from '@/pages/bcenterbiz/approval/open'
import { toast } from '@/shell/notices'

/** The task of a to-do: who has to do it, and the fields of its affair. */
interface TaskRecord {
  taskId?: string
  /** Task id to the identity that has the task. */
  taskMap?: Record<string, string>
  systemid?: string
  [field: string]: unknown
}

/** A to-do, as the chat host, chat cards and affair lists pass it. */
export interface PendingTaskMessage {
  id: string
  businessType?: string
  url?: { pcUrl?: string; mobileUrl?: string }
  level?: { key: number | string } | number
  sysId?: string
  senderIdentityId?: string
  data?: TaskRecord | AffairKeys
  fromPage?: string
}

const approvalTypes = ['AFFAIR_BIZ_NAME', 'RELATION_ORG_BIZ_NAME', 'ORG_RELATION_ORG_BIZ_NAME', 'BIZ_SERVICE_OUTER_ENT_ROLE_ENTRY']

const codeOf = (level: PendingTaskMessage['level']) => (typeof level === 'object' ? level.key : level)

/** Opens to-dos at the page that handles them. */
export const todoMixin = defineComponent({
  methods: {
    /** `handled` is called once the to-do has been handled, maybe by a colleague. */
    async goPending(entity: PendingTaskMessage, handled?: () => void) {
      const { id, businessType = '', url, level, sysId, data } = normalize(entity)
      const isAffair = businessType === 'AFFAIR_BPM_NAME'
      if (isAffair || approvalTypes.includes(businessType)) {
        if (!url?.mobileUrl) return
        if (isAffair) await this.openAffair({ ...data, messageId: id, level: codeOf(level), systemid: sysId }, handled)
        else void openApproval({ ...entity, fromPage: 'IM' }, handled)
      } else if (data) toast('IM:不支持的消息类型')
      else void this.openAffairById(id)
    },
    /** A to-do that arrived while the app was closed has only its id. */
    async openAffairById(affairId: string) {
      const info = await this.$d.api.affair.getAffairInfo<PendingTaskMessage>({ affairId }, [affairId]).catch(() => undefined)
      if (info?.businessType !== 'AFFAIR_BPM_NAME') return
      await this.openAffair({ ...info.data, messageId: info.id, level: codeOf(info.level), systemid: info.sysId })
    },
    async openAffair(task: TaskRecord, handled?: () => void) {
      const taskId = await this.pendingDataHandle(task)
      const page = await this.$pages.open('/pages/enterprise/affair/manage', { state: 0, ...task, beFrom: 'IM', taskId })
      if (handled) page.on('handled', handled)
    },
    /**
     * The user's own task of an affair: it belongs to their identity in the current or another enterprise, or to an identity that entrusted
     * its tasks to them.
     */
    async pendingDataHandle({ taskId, taskMap = {}, systemid }: TaskRecord): Promise<string | undefined> {
      if (taskId) return taskId
      // The chat host may pass identities as numbers.
      const tasks = Object.entries(taskMap).map(([task, holder]) => [task, String(holder)] as const)
      const taskOf = (identity: unknown) => tasks.find(([, holder]) => holder === String(identity))?.[0]
      const currentTask = tasks.findLast(([, holder]) => holder === String(this.vCurrentUnit.mainIdentityId))?.[0]
      const findTask = (identities: unknown[]) => identities.map(taskOf).find(Boolean)
      const ownTask = currentTask ?? findTask(this.vUnits.map(({ mainIdentityId }) => mainIdentityId))
      if (ownTask || !tasks.length) return ownTask
      return findTask(await this.$d.api.affair.entrustParty<string[]>({ systemid }).catch(() => []))
    },
  },
})
