/*
 * Plays the counterpart of enterprise u1001 in a trade order, one step at a time. It builds an
 * ordered list of steps, the factory's or the customer's, where a step is a name, a condition and
 * an action, and returns the first one whose condition holds. Choosing a step changes nothing; the
 * order moves on when the caller runs the returned action. An answer covers a single step, so the
 * caller asks again afterwards.
 */
import type { World } from '../core'
import { people } from '../people'
import { day } from '../sample'
import { firms } from './firms'
import type { TradeOrder } from './order'
import { partyOf } from './records'

/**
 * The next step of the other side in an order of 李敏's enterprise: accepts it, offers or books a picking, signs, works, delivers, receives,
 * inspects, pays.
 */
export function nextStep(world: World, order: TradeOrder): [name: string, go: () => unknown] | undefined {
  const { picking, details, deliveries } = order
  const contact = people(world).persons.find(({ name }) => name === '周岚')!
  // An order with this enterprise on both sides, which the sample data contains, counts as the
  // customer's, so the factory's steps are played for it.
  const isClientOwn = details.client.id === 'c-u1001'
  // Counts per technology what is left to do. With 2000 ordered and none performed, a fraction of
  // 0.5 gives 1000 as work, rounded up so that a small remainder still yields a piece. Once those
  // 1000 are performed but not delivered, goods is 1000.
  const remainingRows = (fraction: number) => {
    const rows = order.asTechnologies()
    // Sums over the deliveries whatever their status, so goods still under way aren't sent twice.
    const deliveredQuantity = (technologyId: string) =>
      deliveries
        .flatMap(({ rows: all }) => all)
        .reduce((sum, row) => sum + (row.technologyId === technologyId ? row.deliveryQuantity : 0), 0)
    return {
      work: rows.map((row) => ({
        technologyId: row.technologyId,
        count: Math.ceil((row.semiFinishedProductsQuantity - row.feedbackQuantityPerformed) * fraction),
      })),
      goods: rows.map((row) => ({
        technologyId: row.technologyId,
        count: Math.max(0, Math.min(row.feedbackQuantityPerformed, row.semiFinishedProductsQuantity) - deliveredQuantity(row.technologyId)),
      })),
    }
  }
  // Conditions and actions are functions: an action computes its rows when it runs, not when the
  // step is chosen. The non-null assertions in the actions rely on the condition beside them.
  const steps: [string, () => boolean, () => unknown][] = isClientOwn
    ? [
        ['接单', () => order.status === 1, () => order.accept(order.service ?? partyOf(world, firms(world)[3]!.enterpriseId))],
        [
          '预约领料',
          () => order.status === 2 && picking?.status === 1,
          () =>
            order.bookPicking(`${picking!.offered[0]!.resPickingDate} ${picking!.offered[0]!.pickingTimeList[0]!.resStartPickingTime}`, {
              name: '陆师傅',
              phone: '13812340099',
            }),
        ],
        [
          '签领料单',
          () => order.status === 2 && picking?.confirmType?.key === 1 && !picking.serviceId,
          () => order.signPicking(contact, 'signed', contact.identityId),
        ],
        ['发起样品质检', () => order.status === 3 && order.inspection === 1, () => order.askInspection()],
        [
          '交货',
          () => order.status < 5 && order.inspection === 3 && remainingRows(1).goods.some(({ count }) => count > 0),
          () => order.deliver(remainingRows(1).goods),
        ],
        [
          '加工反馈',
          () => order.status === 3 && order.inspection === 3,
          () => order.feedback(remainingRows(order.progress ? 1 : 0.5).work),
        ],
      ]
    : [
        [
          '发起领料',
          () => order.status === 2 && order.needsPickingDays,
          () =>
            order.offerPicking({
              address: details.client.address,
              contactsName: '周岚',
              contactsPhone: contact.phone,
              from: day(1),
              to: day(2),
              days: [1, 2].map((n) => ({
                resPickingDate: day(n),
                pickingTimeList: [{ resStartPickingTime: '08:00', resEndPickingTime: '17:00' }],
              })),
            }),
        ],
        ['选择线上领料', () => order.status === 2 && picking?.status === 2 && !picking.confirmType, () => order.choosePicking(1)],
        [
          '签领料单',
          () => order.status === 2 && picking?.confirmType?.key === 1 && !picking.clientId,
          () => order.confirmPicking(contact, ['signed'], contact.identityId),
        ],
        ['样品质检', () => order.inspection === 2, () => order.inspect()],
        [
          '交货确认',
          () => deliveries.some(({ status }) => status === 1),
          () => order.receive(deliveries.find(({ status }) => status === 1)!.id, details.client.address),
        ],
        ['质检', () => deliveries.some(({ status }) => status === 2), () => order.score(deliveries.find(({ status }) => status === 2)!.id)],
        [
          '支付',
          () => deliveries.some(({ status }) => status === 3),
          () => {
            for (const delivery of deliveries.filter(({ status }) => status === 3)) delivery.status = 4
            // The order is complete only if it had reached status 5 and no delivery is left
            // unpaid; a part payment leaves its status alone.
            order.status = deliveries.every(({ status }) => status === 4) && order.status === 5 ? 6 : order.status
          },
        ],
      ]
  // The position in the list decides when several conditions hold: delivery stands before
  // feedback, so finished goods leave before more work is reported.
  const next = steps.find(([, isNext]) => isNext())
  return next && [next[0], next[2]]
}
