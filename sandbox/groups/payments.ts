import { ensureFound, refuse, type Handlers, type HandlersFor, type Controls, type PublicCall } from '../core'
import { people } from '../people'
import { asPaymentInfo, markReceived, isSigned, pay, paymentOf, payByTransfer } from '../payments'

/** The cashier shows the sign that came with the order, the pay page of a form the session of its opener. */
function shown({ world, path: [id], fields }: PublicCall) {
  const payment = ensureFound(paymentOf(world, id), '支付单不存在')
  const isKnown = isSigned(payment, fields.sign) || people(world).sessions.some((session) => session.id === fields.sId)
  return isKnown ? payment : refuse('签名错误')
}

export const publicHandlers = {
  'GET /cashier/{0}': (call) => {
    const { title, amount, state } = shown(call)
    return { title, amount, state }
  },
  'POST /cashier/{0}/pay': (call) => (call.fields.way === 'transfer' ? payByTransfer : pay)(shown(call)),
} satisfies Handlers<PublicCall>

export default {
  'GET /clear/payment/{0}/{1}/runtime_info': ({ world, path: [, trade] }) =>
    asPaymentInfo(ensureFound(paymentOf(world, trade), '支付单不存在')),
  'GET /clear/payment/actions/id/state_info': ({ world, fields }) => paymentOf(world, fields.actionId)?.state ?? 'Waiting',
} satisfies HandlersFor<'form'> & HandlersFor<'qfPay'> & HandlersFor<'rescue'> & HandlersFor<'trading'>

export const controls = {
  /**
   * Somebody pays: `{ id }`, or gives up: `{ id, state: 'Cancel' }`. With "Success" the order has not heard of it yet.
   * The payment of a form has the id of its record.
   */
  pay: (world, { id, state }) => {
    const payment = ensureFound(paymentOf(world, id), '支付单不存在')
    if (state === 'Cancel') payment.state = 'Cancel'
    else if (state === 'Success') markReceived(payment)
    else pay(payment)
  },
} satisfies Controls
