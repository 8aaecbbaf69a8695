/**
 * Holds fixed cart contents, grouped by the organisation that offers them. `goods` builds each
 * entry and gives all of them the same price.
 */
export interface CartGoods {
  id: number
  /** Name of the icon that is shown as a picture, in `colour`. */
  icon: string
  colour: string
  name: string
  /** The selected variant. */
  text: string
  max: number
  price: number
  num: number
}

export interface CartGroup {
  orgName: string
  list: CartGoods[]
}

/**
 * `max` comes before `num`, and the compiler can't notice a swap: 50, 2 means `max` 50 and `num`
 * 2.
 */
const goods = (id: number, icon: string, colour: string, name: string, text: string, max: number, num: number): CartGoods => ({
  id,
  icon,
  colour,
  name,
  text,
  max,
  price: 6980,
  num,
})

export const dataMap: CartGroup[] = [
  {
    orgName: '苏州澄湖精密机械有限公司',
    list: [
      goods(1, 'toolbox', '#ea7317', '数控刀具套装', '硬质合金 12 件', 5, 1),
      goods(2, 'package', '#1f5fe0', '精密平口钳', '6 寸', 50, 2),
    ],
  },
  {
    orgName: '杭州青禾商贸有限公司',
    list: [
      goods(11, 'computer-chart', '#5f4ddb', '会议一体机', '75 英寸 标准版', 5, 1),
      goods(12, 'id_card', '#0f8f86', '智能门禁终端', '人脸 + 刷卡', 50, 1),
      goods(13, 'yunshu', '#249a52', '手动液压搬运车', '2.5 吨', 50, 2),
    ],
  },
]
