/** The fixed data of the sample pages. */
export const delivery = {
  本次交易金额: '￥12,800.00',
  本次交货时间: '2023-08-16 10:30:00',
  本次交货地址: '苏州市星湖街328号3号车间',
}

export const processes = [
  { no: 1, name: '齿轮加工', quantity: 800 },
  { no: 2, name: '热处理', quantity: 1200 },
]
