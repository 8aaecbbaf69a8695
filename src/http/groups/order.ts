import type { EndpointGroup } from '../endpoints'

export const order = {
  gets: [
    ['getOrderList', '/market/portal/order/operation/order/list'],
    ['getOrderDetail', '/market/portal/order/operation/order/detail/{0}'],
    ['getOrderPaySteps', '/market/link/biz/stage/list/{0}'],
    ['getOrderPayEvents', '/market/link/biz/stage/info/{0}'],
    ['getOrderComments', '/market/portal/order/operation/order/evaluate/{0}'],
    ['createOrder', '/market/portal/pay/order/create/{0}'],
  ],
  posts: [
    ['cancelOrder', '/market/portal/order/operation/cancel/order/{0}'],
    ['bizFileUpload', '/market/link/biz/file/upload'],
    ['rejectSettlement', '/market/portal/biz/reject'],
    ['confirmSettlement', '/market/portal/biz/confirm/{0}'],
    ['createEvaluate', '/market/portal/evaluate/create'],
  ],
} as const satisfies EndpointGroup
