/*
 * Builds the sample rescue tasks of a world and carries them from one status to the next. A task
 * starts as a pending record whose planInfo holds one entry at the base; each status change goes
 * through one gate that checks the current status and appends an entry, so planInfo grows into the
 * history of the task. Finished tasks of the first two kinds also get an order tied to a payment.
 * The generated list runs through these same steps with past times instead of spelling out
 * finished records.
 */
import dayjs from 'dayjs'
import type { RescueOrder, RescueTask, TaskStatus } from '../../src/http/groups/rescue'
import { perWorld, refuse, type World } from '../core'
import { createPayment, pay } from '../payments'
import { people } from '../people'
import type { Person } from '../records'
import { picture } from '../pictures'
import { day, timestamp, pick, seededRandom } from '../sample'
import { sendToPerson } from '../sockets'
import { addressAt, type Point } from '../streets'
import { expenseOf } from './goods'

const states: Record<TaskStatus, string> = { PENDING: '待接单', RECEIVED: '已接单', ARRAVIED: '已到达', FINISH: '已完成', CANCEL: '已取消' }
export const statusOf = (key: TaskStatus) => ({ key, name: states[key] })

/** The resource types of the six kinds of workers. */
export const kinds = ['CAR', 'REPAIRPARKING', 'AMBULANCE', '', 'RESPONSEVEHICLE,RECONNAISSANCE', 'EXPERT,SANDPARKING,FIREENGINE,EQUIPMENT']

export interface OwnTask extends RescueTask {
  kind: string
  worker: string
}

const callers = ['周先生', '陈女士', '吴师傅', '郑女士', '孙先生']
/**
 * Without a time it counts from now, because dayjs(undefined) is the current moment; negative
 * minutes go back.
 */
const addMinutes = (time: string | undefined, minutes: number) => dayjs(time).add(minutes, 'minute').format('YYYY-MM-DD HH:mm:ss')

export function newTask(world: World, worker: Person, kind: string, seed: number, gmtCreate: string): OwnTask {
  // Each offset is between -0.5 and 0.5 of the spread, so the place lies within 0.08 degrees of
  // longitude and 0.06 of latitude. Using the same seed twice would put all places on one
  // diagonal, hence seed * 3.
  const at: Point = [120.675 + (seededRandom(seed) - 0.5) * 0.16, 31.3 + (seededRandom(seed * 3) - 0.5) * 0.12]
  const from: Point = [120.7, 31.31]
  const colleagues = people(world).persons.filter(
    ({ name }) => ['王强', '吕海波', '魏国强', '鲁大勇', '李敏'].includes(name) && name !== worker.name,
  )
  // The distance treats the area as flat: about 95 km per degree of longitude and 111 km per
  // degree of latitude, rounded to 0.1 km. A place 0.05 degrees east and 0.04 north gives
  // hypot(4.75, 4.44), so 6.5. A seed such as 5 or 11 leaves carInfo empty, so readers must cope
  // with a task without a car.
  return {
    kind,
    worker: worker.id,
    id: world.newId('rt'),
    dispatchId: world.newId('rd'),
    planStatus: statusOf('PENDING'),
    gmtCreate,
    airlineDistance: Math.round(Math.hypot((at[0] - from[0]) * 95, (at[1] - from[1]) * 111) * 10) / 10,
    rescueResourceVo: {
      resourceName: pick(['苏E·A2317 清障车', '苏E·B8810 平板车', '吴中维修站'], seed),
      place: { address: '苏州市工业园区救援基地', lat: from[1], lng: from[0] },
      bizExt: { pic: picture('photo', 'truck', '清障车') },
    },
    dispatchInfoVo: {
      eventNumber: `JY${gmtCreate.slice(0, 10).replaceAll('-', '')}${String(seed).padStart(4, '0')}`,
      phone: `1391555${String(2000 + seed)}`,
      personName: pick(callers, seed),
      gmtCreate,
      fromType: { key: 'PHONE', name: pick(['电话报警', '小程序', '交警转派'], seed) },
      planStatus: statusOf('RECEIVED'),
      placeType: { key: 'CITY', name: '城市道路' },
      carInfo:
        seed % 6 === 5
          ? []
          : [
              {
                carNo: `苏E·${String(10_000 + seed * 37)}`,
                dangerousCar: seed % 7 === 3,
                carTypeEnum: { key: 'CAR', name: pick(['小型汽车', '货车', '客车'], seed) },
              },
            ],
      placeInfo: {
        eventPlace: { address: `苏州市${addressAt(at)}`, lat: at[1], lng: at[0] },
        section: '中环快速路',
        direction: '由南向北',
        place: '主路',
        startStake: 'K12+300',
        endStake: 'K12+500',
      },
    },
    planInfo: [
      {
        subEventStatus: 'PENDING',
        subEventStatusEnum: statusOf('PENDING'),
        time: gmtCreate,
        mapInfo: { lat: from[1], lng: from[0] },
      },
    ],
    allContexts: [],
    withPersonDtos: colleagues.map(({ identityId, name }) => ({ identityId, name })),
  }
}

/** Moves a task to its next status, and records time, place and photos. */
export function advanceTask(task: OwnTask, from: TaskStatus[], to: TaskStatus, pic = '', time = timestamp()): void {
  // Checked before anything changes, so a refused task keeps its status and history.
  if (!from.includes(task.planStatus.key)) refuse(`任务${task.planStatus.name}，不能进行此操作`)
  task.planStatus = statusOf(to)
  const { lat = 0, lng = 0 } = task.dispatchInfoVo.placeInfo?.eventPlace ?? {}
  // The first entry comes from newTask and holds the base; a task without it would break here.
  const base = task.planInfo![0]!.mapInfo
  task.planInfo!.push({
    subEventStatus: to,
    subEventStatusEnum: statusOf(to),
    time,
    pic,
    // A worker who accepts a task is still at the base.
    mapInfo: to === 'RECEIVED' ? base : { lat: lat + 0.004, lng: lng - 0.003 },
  })
}

export function createBill(world: World, task: OwnTask, order: RescueOrder): void {
  const id = `trade-${task.id}`
  const { paymentPrice: amount = 0 } = order
  const unpaid = { id, dispatchId: task.dispatchId, payStatus: { key: 'TO_BE_PAID' as const, name: '待支付' } }
  const storedOrder: RescueOrder = { ...order, paymentStatus: { key: 'UNPAID', name: '待收款' }, rescueTradeVO: unpaid }
  // Changes storedOrder itself, the object that the task holds from here on; replacing
  // task.rescueOrderVO later would cut the payment off from the task.
  const onPaid = () => {
    storedOrder.paymentStatus = { key: 'PAID', name: '已收款' }
    storedOrder.rescueTradeVO = { ...unpaid, payStatus: { key: 'PAID', name: '已支付' } }
  }
  task.rescueOrderVO = storedOrder
  task.dispatchInfoVo.planStatus = statusOf('FINISH')
  const payment = createPayment(world, { id, title: `道路救援 ${task.dispatchInfoVo.eventNumber}`, amount, onPaid })
  // A price of 0, also when paymentPrice is missing, leaves nothing to wait for, so the payment
  // goes to pay at once.
  if (!amount) pay(payment)
}

/** Notifies the connected phones of a worker. */
export const notifyWorker = (world: World, task: OwnTask): void =>
  sendToPerson(world, task.worker, { bizData: JSON.stringify({ subPlanStatus: task.planStatus }) })

export const tasks = perWorld((world): OwnTask[] => {
  const workers = people(world).persons.filter(({ name }) => ['李敏', '王强'].includes(name))
  // Target statuses, repeated every ten tasks. The 26 tasks of a kind make two rounds and six
  // more: 6 PENDING, 5 RECEIVED, 3 ARRAVIED, 10 FINISH and 2 CANCEL.
  const course: TaskStatus[] = ['PENDING', 'RECEIVED', 'ARRAVIED', 'FINISH', 'PENDING', 'FINISH', 'CANCEL', 'FINISH', 'RECEIVED', 'FINISH']
  let seed = 0
  return workers.flatMap((worker) =>
    kinds.flatMap((kind, k) =>
      Array.from({ length: k < 2 ? 26 : 8 }, (_, i) => {
        // Counts on across workers and kinds, so no two tasks share a seed; adding a task in the
        // middle changes those that follow.
        seed++
        const to = k < 2 ? pick(course, i) : pick(['PENDING', 'FINISH'] as const, i)
        const isClosed = to === 'FINISH' || to === 'CANCEL'
        // Closed tasks lie i + 1 days back; open ones began 3 + 4i minutes ago. That leaves room
        // for the later steps: the first ARRAVIED task, i = 2, began 11 minutes ago and arrives 9
        // minutes after that, still in the past.
        const task = newTask(
          world,
          worker,
          kind,
          seed,
          isClosed ? `${day(-1 - i)} 09:${String(10 + i).padStart(2, '0')}:00` : addMinutes(undefined, -3 - i * 4),
        )
        if (to === 'PENDING') return task
        if (to === 'CANCEL') {
          advanceTask(task, ['PENDING'], 'CANCEL', '', addMinutes(task.gmtCreate, 4))
          return task
        }
        // The steps below replay the task in order, and each return stops it at its target;
        // advanceTask refuses if a step is left out.
        advanceTask(task, ['PENDING'], 'RECEIVED', '', addMinutes(task.gmtCreate, 1))
        task.allContexts = task.withPersonDtos!.slice(0, i % 3)
        if (to === 'RECEIVED') return task
        advanceTask(
          task,
          ['RECEIVED'],
          'ARRAVIED',
          [picture('photo', 'car', '到达现场'), picture('photo', 'warning', '现场')].join(),
          addMinutes(task.gmtCreate, 9),
        )
        if (to === 'ARRAVIED') return task
        advanceTask(task, ['ARRAVIED'], 'FINISH', picture('photo', 'check-circle', '完成'), addMinutes(task.gmtCreate, 52))
        if (k > 1) return task
        // The names cross here: the expense's own skuExpensesDetail becomes towing, while its
        // expensesDetail takes over the name that the order item needs.
        const { skuExpensesDetail: towing, expensesDetail: skuExpensesDetail } = expenseOf('meal1', 1)!
        const { name: skuName, unitPrice, totalPrice: subTotal } = towing
        createBill(world, task, {
          rescueOrderItemVOS: [{ skuName, sellQuantity: 1, unitPrice, subTotal, skuExpensesDetail }],
          otherPrice: 20,
          totalPrice: subTotal + 20,
          discountPrice: 0,
          paymentPrice: subTotal + 20,
          remark: '',
        })
        // Of the finished indices 3, 5, 7, 9, 13, 15, 17, 19, 23 and 25, those with remainder 3
        // (3, 7, 15, 19 and 23) stay unpaid and without a rating.
        if (i % 4 === 3) return task
        Object.assign(task.rescueOrderVO!, { paymentStatus: { key: 'PAID', name: '已收款' } })
        task.rescueOrderVO!.rescueTradeVO!.payStatus = { key: 'PAID', name: '已支付' }
        task.rescueCommentVO = {
          comprehensiveGrade: 5,
          attitudeGrade: 5,
          effectiveGrade: 4,
          qualityGrade: 5,
          priceGrade: 4,
          context: '来得很快，师傅很专业。',
          pic: picture('photo', 'car', '车辆'),
        }
        return task
      }),
    ),
  )
})
