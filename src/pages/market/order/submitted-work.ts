import { quiet } from '@/http/endpoints'
import type { PayStage } from '@/http/groups/market'
import type { StageEvent } from '@/http/groups/order'
import { ifUnchanged } from '@/submit/if-unchanged'
import type { Check } from '@/submit/submit-and-verify'

/** The work for which a stage is settled, or refused. */
export interface SubmittedWork {
  stage: PayStage
  /** A stage that is handed in anew keeps its id: only these tell. */
  events: StageEvent[]
}

/** Whoever decides about a stage decides about the work that he has seen. */
export const ifWorkUnchanged = ({ api }: HelperObject, orderId: string, expected: SubmittedWork, show?: () => unknown): Check =>
  ifUnchanged<Partial<SubmittedWork>>({
    expected,
    async read() {
      const [stages, events] = await Promise.all([
        api.order.getOrderPaySteps([orderId], quiet),
        api.order.getOrderPayEvents([orderId], quiet),
      ])
      return { stage: stages.find(({ stageId }) => stageId === expected.stage.stageId), events }
    },
    select: ({ stage, events }) => [stage?.amount, events?.map(({ eventTitle, createDate }) => [eventTitle, createDate])],
    show,
    message: '阶段成果已有变化，请在订单中核对后再处理',
  })
