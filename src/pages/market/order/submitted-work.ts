import { quiet } from '@/http/endpoints'
import type { PayStage } from '@/http/groups/market'
import type { StageEvent } from '@/http/groups/order'
import { ifUnchanged } from '@/submit/if-unchanged'
import type { Check } from '@/submit/submit-and-verify'

/** The provider's work for a stage, which the buyer settles or refuses. */
export interface SubmittedWork {
  stage: PayStage
  /** If work is submitted again, the stage keeps its id; only the events change. */
  events: StageEvent[]
}

/** Lets the buyer settle or refuse a stage only if the work hasn't changed since it was shown. */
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
