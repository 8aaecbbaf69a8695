import { quiet } from '@/http/endpoints'
import type { OrderType } from '@/http/groups/order'

export interface ChosenSku {
  quantity: number
  skuId: string
}

/** Buys once, also when the answer is lost: an order that was not there before is the one. */
export class Purchase {
  /** Of the order that has been placed. */
  id?: string
  /** What was ordered last; the choice may be another by now. */
  list: ChosenSku[] = []
  private before?: string[]

  constructor(
    private api: HelperObject['api'],
    private type: OrderType,
  ) {}

  /** `check` may still refuse it. */
  async send(list: ChosenSku[], check?: () => Promise<void>): Promise<void> {
    // If one of these fails, nothing has been ordered.
    this.before = undefined
    const [before] = await Promise.all([this.newest(), check?.()])
    this.before = before
    this.list = list
    this.id = await this.api.market.createOrder(list, [], quiet)
  }

  async hasArrived(): Promise<boolean> {
    const { before } = this
    this.id = before && (await this.newest()).find((id) => !before.includes(id))
    return Boolean(this.id)
  }

  private async newest(): Promise<string[]> {
    const { records } = await this.api.order.getOrderList({ type: this.type, pageNum: 1, pageSize: 20 }, [], quiet)
    return records.map(({ id }) => id)
  }
}
