export type Order = 'ASC' | 'DESC' | ''

export interface SortButton {
  /** The field to sort by. */
  key: string
  name: string
  /** Has an arrow; taps switch between ascending, descending and no order. */
  sortIcon?: boolean
  /** The order that a button without an arrow turns on. */
  activeVal?: Order
}

const steps: Record<Order, Order> = { '': 'ASC', ASC: 'DESC', DESC: '' }

/** The order after a tap. */
export const nextOrder = ({ sortIcon, activeVal = '' }: SortButton, order: Order): Order =>
  sortIcon ? steps[order] : order ? '' : activeVal
