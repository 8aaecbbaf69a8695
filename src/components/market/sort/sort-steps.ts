export type Order = 'ASC' | 'DESC' | ''

export interface SortButton {
  /** The field to sort by. */
  key: string
  name: string
  /** An arrow: from the smallest up, from the largest down, not at all. */
  sortIcon?: boolean
  /** The order that a button without an arrow switches on. */
  activeVal?: Order
}

const steps: Record<Order, Order> = { '': 'ASC', ASC: 'DESC', DESC: '' }

/** What a tap makes of the order in force. */
export const nextOrder = ({ sortIcon, activeVal = '' }: SortButton, order: Order): Order =>
  sortIcon ? steps[order] : order ? '' : activeVal
