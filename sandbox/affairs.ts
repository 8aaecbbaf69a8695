import { perWorld } from './frame'
import { people, type Seat } from './people'
import { moment, pick, spread } from './sample'

/** A running or finished process: somebody started it, others handle it one after the other. */
export interface Affair {
  id: string
  unit: string
  flow: string
  title: string
  /** 1 as usual, 2 important, 3 urgent. */
  level: number
  /** Identities in the enterprise. */
  creator: string
  handler?: string
  handled: string[]
  created: string
  changed: string
}

export const flows = ['采购申请', '费用报销', '请假申请', '用章申请', '出差申请', '设备维修'].map((name, i) => ({
  id: `flow${i + 1}`,
  name,
}))

const subjects: Record<string, string[]> = {
  flow1: ['采购数控刀具 40 件', '补充包装木箱 200 只', '采购液压油 12 桶'],
  flow2: ['宁波客户拜访差旅费', '车间劳保用品报销', '展会布展费用'],
  flow3: ['年假 3 天', '事假半天', '产检假 1 天'],
  flow4: ['年度框架合同用章', '投标文件用章', '资质复印件用章'],
  flow5: ['赴合肥调试设备', '参加上海工业展', '常州供应商审核'],
  flow6: ['3 号加工中心主轴异响', '装配线气泵漏气', '行车限位失灵'],
}

export const affairs = perWorld((world): Affair[] => {
  const { seats } = people(world)
  return ['u1001', 'u1002'].flatMap((unit) => {
    const staff = seats.filter((seat) => seat.unit === unit && seat.roles.length)
    const leaders = staff.filter(({ roles }) => roles.includes('主管'))
    const [lead, other] = [leaders.find(({ person }) => person === 'p001')!, leaders.at(-1)!]
    const colleague = staff.find(({ person }) => person === 'p002') ?? other
    return Array.from({ length: unit === 'u1001' ? 42 : 9 }, (_, i): Affair => {
      const flow = pick(flows, i)
      const days = -Math.floor(i / 2)
      const isOpen = i < 16
      const creator = i % 5 === 4 ? lead : i % 7 === 6 ? colleague : pick(staff, Math.floor(spread(i) * staff.length))
      const handler = flow.name === '设备维修' ? colleague : creator === lead ? other : lead
      return {
        id: `${unit}-${i + 1}`,
        unit,
        flow: flow.id,
        title: pick(subjects[flow.id]!, Math.floor(i / 6)),
        level: i % 9 === 2 ? 3 : i % 7 === 3 ? 2 : 1,
        creator: creator.id,
        handler: isOpen ? handler.id : undefined,
        handled: isOpen ? [] : [handler.id],
        created: moment(days - 1, `${9 + (i % 8)}:${10 + (i % 45)}`.padStart(5, '0')),
        changed: moment(days, `0${8 + (i % 2)}:${10 + (i % 40)}`),
      }
    })
  })
})

/** How many affairs wait for somebody, were handled, were started. */
export function countAffairs(list: Affair[], seats: Seat[]) {
  const isOwn = (identity: string | undefined) => seats.some(({ id }) => id === identity)
  return {
    todo: list.filter(({ handler }) => isOwn(handler)).length,
    done: list.filter(({ handled }) => handled.some(isOwn)).length,
    issued: list.filter(({ creator }) => isOwn(creator)).length,
    drafts: 0,
  }
}
