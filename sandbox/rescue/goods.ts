/*
 * Holds the goods, services and equipment that a rescue can charge for, and works out what a
 * number of them costs. A plain text list is parsed into records when the module loads, and
 * packages are then put together by looking up their members by name, so the list has to be parsed
 * first. Costs are found by id, among the single items before the packages.
 */
import type { ExpenseItem, ExpenseLine, RescueSku, SkuRecord } from '../../src/http/groups/rescue'
import { picture } from '../pictures'
import { pick } from '../sample'

/** Name, price in yuan, icon, and a detail: for goods their size or kind. */
const offers: Record<SkuRecord['skuType'], string> = {
  GOODS: `轮胎 380 tire 205/55R16
    电瓶 420 car-battery 60AH
    机油 198 drop 5W-30
    冷却液 68 thermometer-cold 4L
    雨刮片 59 cloud-rain 26+18
    刹车片 260 disc 前轮
    火花塞 45 lightning 铱金
    牵引绳 35 link 5吨
    防滑链 128 snowflake 通用
    灯泡 32.5 lightbulb H7
    保险丝 5 plug 15A
    玻璃水 15 drop-half 2L
    空气滤芯 58 wind 通用
    机油滤芯 36 engine 通用
    发电机皮带 88 gear 6PK
    千斤顶 118 wrench 2吨
    警示牌 22 warning 折叠式
    灭火器 49 fire-extinguisher 1kg
    补胎胶条 12 tire 10条
    气门嘴 6 nut TR413
    轮毂螺丝 8 screwdriver M12
    刹车油 55 drop-simple DOT4
    水箱盖 28 thermometer 通用
    电瓶夹 35 plugs-connected 500A`,
  SERVICE: `拖车服务 160 truck-trailer 10公里以内
    现场换胎 80 tire 不含轮胎
    搭电启动 100 car-battery 含检测
    送油服务 60 gas-can 油费另计
    困境救援 380 jeep 含人工
    吊装服务 900 crane 25吨以内
    开锁服务 120 key 需出示行驶证
    现场抢修 150 wrench 不含配件`,
  PROPERTY: `清障车 260 truck 含司机
    吊车 450 crane 含司机
    平板车 220 truck-trailer 含司机
    应急灯 15 flashlight 自带电源
    反光锥 5 traffic-cone 10个一组`,
}
/**
 * Appended to the name of the second, dearer record made from each line.
 */
const variants = { GOODS: '（加强型）', SERVICE: '（夜间）', PROPERTY: '（大型）' }
const units = { GOODS: '', SERVICE: '/次', PROPERTY: '/小时' }

/**
 * Each line gives two neighbouring records, plain and variant, with ids such as 'goods0-0' and
 * 'goods0-1'. Other code picks records by position, so inserting a line shifts what it gets.
 */
export const singles: SkuRecord[] = Object.entries(offers).flatMap(([type, text]) =>
  text.split('\n').flatMap((line, i) =>
    [0, 1].map((turn): SkuRecord => {
      const skuType = type as SkuRecord['skuType']
      // Single spaces separate the four fields, so no field may contain one. Trimming removes the
      // indentation of the continued lines.
      const [name = '', price, icon = '', detail = ''] = line.trim().split(' ')
      const isGoods = skuType === 'GOODS'
      // The fourth line of each type is out of stock in its plain form; other stocks run from 2 to
      // 21. A variant costs half as much again: 32.5 becomes 48.75.
      return {
        skuId: `${type.toLowerCase()}${i}-${turn}`,
        skuName: name + (turn ? variants[skuType] : ''),
        skuType,
        stock: i === 3 && !turn ? 0 : 2 + ((i * 7 + turn) % 20),
        amount: Number(price) * (1 + turn / 2),
        priceUnit: units[skuType],
        skuPic: picture('goods', icon, name),
        brand: isGoods ? pick(['顺驰', '恒力', ''], i) : '',
        specifications: isGoods ? detail : '',
        mark: isGoods ? pick(['国标产品', '原厂品质', ''], i) : detail,
      }
    }),
  ),
)

/**
 * Members have to match a plain name exactly, as nothing checks the lookup. The price is the
 * package's own, not a sum: '标准拖车套餐' costs 180, its parts 160 + 35 = 195.
 */
export const packages = (
  [
    ['标准拖车套餐', 180, '拖车服务 牵引绳'],
    ['高温抢修套餐', 200, '现场抢修 冷却液'],
    ['现场换胎套餐', 88, '现场换胎 补胎胶条'],
    ['搭电套餐', 120, '搭电启动 电瓶夹'],
    ['困境救援套餐', 465, '困境救援 防滑链'],
  ] as const
).map(([mealItemName, mealItemAmount, members], i): RescueSku => ({
  mealItemId: `meal${i + 1}`,
  mealItemName,
  mealItemAmount,
  skuPic: picture('goods', 'package', mealItemName),
  mealSkuInfos: members.split(' ').map((name) => singles.find(({ skuName }) => skuName === name)!),
}))

export const expenseLine = (name: string, num: number, unitPrice: number): ExpenseLine => ({
  name,
  num,
  unitPrice,
  totalPrice: Math.round(num * unitPrice * 100) / 100,
})

/** The cost of `num` items; for a package also its contents. */
export function expenseOf(id: string, num: number): ExpenseItem | undefined {
  const single = singles.find(({ skuId }) => skuId === id)
  if (single) return { skuExpensesDetail: expenseLine(single.skuName, num, single.amount), expensesDetail: [] }
  const meal = packages.find(({ mealItemId }) => mealItemId === id)
  // An unknown id gives undefined. Contents are multiplied too: two of 'meal1' cost 360, with 320
  // and 70 listed as details, so the details needn't add up to the total.
  return (
    meal && {
      skuExpensesDetail: expenseLine(meal.mealItemName!, num, meal.mealItemAmount!),
      expensesDetail: meal.mealSkuInfos!.map(({ skuName, amount }) => expenseLine(skuName, num, amount)),
    }
  )
}
