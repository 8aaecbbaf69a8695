/*
 * Generates the production plans of a world from fixed lists and arithmetic on an index, with
 * dates relative to the current day. A plan contains one or two technologies, and these contain
 * their materials. samplePlans builds new objects on each call, so the trade records can take
 * their work from untouched copies while the plans of the world change status.
 */
import type { Material, PlanTechnology, ProductionPlan, TechnologyRow } from '../../src/http/groups/trading'
import { perWorld } from '../core'
import { picture } from '../pictures'
import { day, pick } from '../sample'
import { leafCategories } from './categories'

export type Plan = Required<ProductionPlan> & { owner: string }

const products = '减速机齿轮毛坯 传动轴 法兰端盖 轴承座 联轴器 液压阀体 电机端盖 导轨滑块 连接支架 夹具底板 泵体外壳 同步带轮'.split(' ')
const states = { 1: '进行中', 2: '已完成', 3: '未开始' }
export const planStatus = (key: 1 | 2 | 3) => ({ key, name: states[key] })
const steel = ['45# 圆钢', '40Cr 锻件', '铝合金板 6061', '304 不锈钢棒', 'HT200 铸件']

/**
 * An odd seed gives two materials, an even one a single material. For seed 3 and a count of 100,
 * the quantities are 100 and 200.
 */
const materials = (seed: number, count: number): Material[] =>
  [0, 1].slice(0, 1 + (seed % 2)).map((i) => ({
    id: `mt${seed}-${i}`,
    name: pick(steel, seed + i * 2),
    specification: `φ${40 + ((seed * 7) % 90)}×${20 + ((seed * 13) % 80)}`,
    quantity: count * (i + 1),
    unit: '件',
    onceWastage: i + 1,
    mark: i ? '备料按 2% 余量' : '',
  }))

/**
 * Seed 3 gives 50 × (1 + 21 % 20) = 100 pieces at 8 + 111 / 4 = 35.75, in total 3575. Seed 1 is
 * fixed at 2000 to match the quantity of the first plan.
 */
function technology(seed: number, product: string): PlanTechnology {
  const { id: key, name: value } = pick(leafCategories, seed * 3)
  const count = seed === 1 ? 2000 : 50 * (1 + ((seed * 7) % 20))
  const unitPrice = 8 + ((seed * 37) % 200) / 4
  return {
    id: `tech${seed}`,
    name: { key, value },
    semiFinishedProductsName: `${product}半成品`,
    semiFinishedProductsQuantity: count,
    unitPrice,
    totalPrice: Math.round(count * unitPrice * 100) / 100,
    deliveryDate: day(12 + (seed % 30)),
    materialList: materials(seed, count),
  }
}

/** The initial plans; the sample orders are created from them even if plans have changed since. */
export const samplePlans = (): Plan[] =>
  products.map((productName, i) => ({
    owner: 'c-u1001',
    id: `JH2026${String(1000 + i)}`,
    productName,
    specification: `${pick(['GB/T', 'JB/T', 'Q/CH'], i)} ${1000 + i * 37}`,
    quantity: i ? 100 * (1 + (i % 9)) : 2000,
    deliveryDate: day(15 + i),
    gmtCreate: `${day(-1 - i * 2)} 0${8 + (i % 2)}:3${i % 6}:00`,
    status: planStatus(pick([3, 3, 1, 3, 2], i) as 1 | 2 | 3),
    mattersNeedAttention: pick(['未注倒角 C1，去毛刺。', '表面不得有磕碰，逐件隔开包装。', ''], i),
    technologyCriterion: [picture('photo', 'blueprint', `${productName}工艺图`), picture('photo', 'ruler', '检验要求')],
    technologyVoS: [technology(i * 2 + 1, productName), ...(i % 3 ? [technology(i * 2 + 2, productName)] : [])],
  }))

export const plans = perWorld(samplePlans)

/**
 * Renames name to technologyName and keeps the id; the copy is shallow, so materialList stays
 * shared with the plan.
 */
export const asTechnologyRow = ({ name, ...work }: PlanTechnology): TechnologyRow => ({ ...work, technologyName: name })
