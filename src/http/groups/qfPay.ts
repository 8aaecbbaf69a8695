import type { EndpointGroup } from '../endpoints'

/** What the cashier page needs; `tradeStatus` says why an order can't be paid. */
export interface PaymentInfo {
  payable: boolean
  tradeStatus: '' | 'SUCCEED' | 'CANCEL'
  infoId: string
  orderNo: string
  actionId: string
  appKey: string
  sign: string
}

/** Several groups contain these endpoints. */
export interface PaymentResponses {
  getPaymentInfo: PaymentInfo
  /** "Success" once it is paid. */
  getPayStateInfo: string
}

export const qfPay = {
  gets: [
    ['stateInfo', '/pay/pay_info/{0}/state_info'],
    ['cashierInfo', '/order/cash/register/{0}'],
    ['wechatAppId', '/pay/wechat/official_account/app_info'],
    ['wechatOpenId', '/pay/wechat/official_account/code_auth/'],
    ['wechatSignInfo', '/pay/wechat/signature'],
    ['getPayStateInfo', '/clear/payment/actions/id/state_info'],
    ['getPaymentInfo', '/clear/payment/{0}/{1}/runtime_info'],
  ],
  posts: [
    ['actions', '/pay/bcenter/qf_actions/'],
    ['updateActions', '/pay/bcenter/qf_actions/{0}/state_info'],
    ['placeOrder', '/order/place/order'],
    ['wxUrlScheme', '/pay/wechat/app_url_scheme'],
  ],
} as const satisfies EndpointGroup
