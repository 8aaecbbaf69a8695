import type { ExpenseItem, ExpenseLine, RescueSku, SkuRecord } from '../../src/http/groups/rescue'
import { picture } from '../pictures'
import { pick } from '../sample'

const names = {
  GOODS:
    '轮胎 电瓶 机油 冷却液 雨刮片 刹车片 火花塞 牵引绳 防滑链 灯泡 保险丝 玻璃水 空气滤芯 机油滤芯 发电机皮带 千斤顶 警示牌 灭火器 补胎胶条 气门嘴 轮毂螺丝 刹车油 水箱盖 电瓶夹',
  SERVICE: '拖车服务 现场换胎 搭电启动 送油服务 困境救援 吊装服务 开锁服务 现场抢修',
  PROPERTY: '清障车 吊车 平板车 应急灯 反光锥',
}
const variants = { GOODS: ['', '（加强型）'], SERVICE: ['', '（夜间）'], PROPERTY: ['', '（大型）'] }
const units = { GOODS: '', SERVICE: '/次', PROPERTY: '/小时' }

export const singles: SkuRecord[] = Object.entries(names).flatMap(([type, text]) =>
  text.split(' ').flatMap((name, i) =>
    [0, 1].map((turn): SkuRecord => {
      const skuType = type as SkuRecord['skuType']
      return {
        skuId: `${type.toLowerCase()}${i}-${turn}`,
        skuName: name + variants[skuType][turn],
        skuType,
        stock: i === 3 && !turn ? 0 : 2 + ((i * 7 + turn) % 20),
        amount: 20 + ((i * 37 + turn * 15) % 400) + (i % 3) / 2,
        priceUnit: units[skuType],
        skuPic: picture('goods', pick(['wrench', 'truck', 'battery-charging', 'tire'], i), name),
        brand: skuType === 'GOODS' ? pick(['顺驰', '恒力', ''], i) : '',
        specifications: skuType === 'GOODS' ? pick(['通用', '60AH', '4L'], i) : '',
        mark: pick(['含人工', '按实际里程计费', ''], i),
      }
    }),
  ),
)

const goods = singles.filter(({ skuType }) => skuType === 'GOODS')
const services = singles.filter(({ skuType }) => skuType === 'SERVICE')

export const packages: RescueSku[] = ['标准拖车套餐', '现场换胎套餐', '搭电套餐', '困境救援套餐', '夜间抢修套餐'].map(
  (mealItemName, i) => ({
    mealItemId: `meal${i + 1}`,
    mealItemName,
    mealItemAmount: 180 + i * 95,
    skuPic: picture('goods', 'package', mealItemName),
    mealSkuInfos: [goods[i * 2]!, services[i * 2]!, ...(i % 2 ? [goods[i * 2 + 4]!] : [])],
  }),
)

export const expenseLine = (name: string, num: number, unitPrice: number): ExpenseLine => ({
  name,
  num,
  unitPrice,
  totalPrice: Math.round(num * unitPrice * 100) / 100,
})

/** What so many of it cost; under a package stands what it consists of. */
export function expenseOf(id: string, num: number): ExpenseItem | undefined {
  const single = singles.find(({ skuId }) => skuId === id)
  if (single) return { skuExpensesDetail: expenseLine(single.skuName, num, single.amount), expensesDetail: [] }
  const meal = packages.find(({ mealItemId }) => mealItemId === id)
  return (
    meal && {
      skuExpensesDetail: expenseLine(meal.mealItemName!, num, meal.mealItemAmount!),
      expensesDetail: meal.mealSkuInfos!.map(({ skuName, amount }) => expenseLine(skuName, num, amount)),
    }
  )
}
