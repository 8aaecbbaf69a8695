import { ensureFound, refuse, type Handlers, type HandlersFor, type Controls, type PublicCall } from '../core'
import { people } from '../people'
import { asPaymentInfo, markReceived, isSigned, pay, paymentOf, payByTransfer } from '../payments'

/** The cashier sends the order's signature, the payment page of a form the session id of its user. */
function authorizedPayment({ world, path: [id], fields }: PublicCall) {
  const payment = ensureFound(paymentOf(world, id), '支付单不存在')
  const isKnown = isSigned(payment, fields.sign) || people(world).sessions.some((session) => session.id === fields.sId)
  return isKnown ? payment : refuse('签名错误')
}

export const publicHandlers = {
  'GET /cashier/{0}': (call) => {
    const { title, amount, state } = authorizedPayment(call)
    return { title, amount, state }
  },
  'POST /cashier/{0}/pay': (call) => (call.fields.way === 'transfer' ? payByTransfer : pay)(authorizedPayment(call)),
} satisfies Handlers<PublicCall>

export default {
  'GET /clear/payment/{0}/{1}/runtime_info': ({ world, path: [, trade] }) =>
    asPaymentInfo(ensureFound(paymentOf(world, trade), '支付单不存在')),
  'GET /clear/payment/actions/id/state_info': ({ world, fields }) => paymentOf(world, fields.actionId)?.state ?? 'Waiting',
} satisfies HandlersFor<'form'> & HandlersFor<'qfPay'> & HandlersFor<'rescue'> & HandlersFor<'trading'>

export const controls = {
  /**
   * Pays (`{ id }`) or cancels (`{ id, state: 'Cancel' }`). After "Success" the money is received, but the order still unpaid. For a form,
   * `id` is that of the record.
   */
  pay: (world, { id, state }) => {
    const payment = ensureFound(paymentOf(world, id), '支付单不存在')
    if (state === 'Cancel') payment.state = 'Cancel'
    else if (state === 'Success') markReceived(payment)
    else pay(payment)
  },
} satisfies Controls
