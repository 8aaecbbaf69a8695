/*
 * Answers the sandbox's rescue requests from task lists, duty state and resource requests kept per
 * world. Task handlers find the caller's task with taskOf and move its status through advanceTask:
 * PENDING to RECEIVED in accept, to ARRAVIED in arrive, and to FINISH in finish, which also
 * creates the bill. The `rescuer` flag lets one function serve the paired routes for 'CAR' tasks
 * and for the other kinds. calculateExpenses prices the work beforehand, and finish refuses a
 * total that disagrees with the lines sent back. The exported controls change the same state on
 * behalf of dispatch.
 */
import type { ExpenseItem, TaskStatus } from '../../src/http/groups/rescue'
import { bodyOf, ensureFound, onePage, perWorld, refuse, text, type HandlersFor, type Call, type Controls, type World } from '../core'
import { personNamed } from '../people'
import { picture } from '../pictures'
import { timestamp, pick } from '../sample'
import { disconnect } from '../sockets'
import { expenseLine, expenseOf, packages, singles } from '../rescue/goods'
import { organisationOf, parksNear, shopComments, shopDetail, shopsNear } from '../rescue/shops'
import { notifyWorker, createBill, kinds, newTask, advanceTask, tasks, type OwnTask } from '../rescue/tasks'

/**
 * Rounds to two decimals so that sums can be compared with ===; 0.1 + 0.2 becomes 0.3 instead of
 * 0.30000000000000004.
 */
const cents = (yuan: number) => Math.round(yuan * 100) / 100

/** The identity in the path must be the caller's own. */
function requireOwnIdentity({ person, membership }: Call, identity: string | undefined): void {
  if (identity !== person.identityId && identity !== membership.id) refuse('只能操作本人的任务')
}
/**
 * An explicit undefined still triggers the default, so call.path[1] is read either way. The
 * identity check is skipped when the route has no second path segment, as in arrive_scene/{0}; the
 * worker test below then ties the task to the caller.
 */
function taskOf(call: Call, identity = call.path[1]): OwnTask {
  if (identity !== undefined) requireOwnIdentity(call, identity)
  // A colleague's task gets the same answer as an unknown id, because both conditions sit in one
  // search.
  return ensureFound(
    tasks(call.world).find(({ id, worker }) => id === call.path[0] && worker === call.person.id),
    '任务不存在',
  )
}
const isRescuer = ({ kind }: OwnTask) => kind === 'CAR'
/**
 * With `rescuer` true the task must be of kind 'CAR'; with false it must be of another kind.
 */
const requireKind = (task: OwnTask, rescuer: boolean) => void (isRescuer(task) !== rescuer && refuse('当前角色不能进行此操作'))
const succeed = (msg: string) => Response.json({ code: 0, msg, data: {} })

/**
 * Holds the person ids of those who have clocked out. Absence means on duty, so workers in a new
 * world can accept tasks without clocking in first.
 */
const offDuty = perWorld(() => new Set<string>())

function accept(call: Call, rescuer: boolean): Response {
  const task = taskOf(call)
  requireKind(task, rescuer)
  // Duty matters for rescuers alone; the repair route accepts tasks from a worker who has clocked
  // out.
  if (rescuer && offDuty(call.world).has(call.person.id)) refuse('请先打卡上班')
  // The companions arrive as a bare JSON array. Any other body counts as an empty selection.
  const companions = Array.isArray(call.json) ? (call.json as { identityId: string }[]) : []
  advanceTask(task, ['PENDING'], 'RECEIVED')
  // Picks from the task's own candidates instead of storing what was sent, so an id that isn't
  // among withPersonDtos is ignored.
  task.allContexts = task.withPersonDtos!.filter(({ identityId }) => companions.some((it) => it.identityId === identityId))
  return succeed('接单成功')
}

function arrive(call: Call, rescuer: boolean): Response {
  const task = taskOf(call, rescuer ? undefined : call.path[1])
  requireKind(task, rescuer)
  const { pic, shuntingMileage } = bodyOf(call)
  if (!text(pic)) refuse('照片不能为空')
  // The negated comparison also catches NaN, which a missing mileage gives; `< 0` would let that
  // through. Zero is accepted.
  if (rescuer && !(Number(shuntingMileage) >= 0)) refuse('调车里程不能为空')
  advanceTask(task, ['RECEIVED'], 'ARRAVIED', text(pic))
  return succeed('已开始维修')
}

/**
 * Builds one expense line for each chosen item, then lines for mileage and lifted weight, and adds
 * them up. It stores nothing; the client sends the lines back to finish.
 */
function calculateExpenses({ world, person }: Call, dto: Record<string, unknown>) {
  ensureFound(
    tasks(world).find(({ id, worker }) => id === dto.subDispatchId && worker === person.id),
    '任务不存在',
  )
  const list = (dto.skuList ?? []) as { skuId: string; sellQuantity: number }[]
  const details: ExpenseItem[] = list.map(({ skuId, sellQuantity }) => ensureFound(expenseOf(skuId, Number(sellQuantity)), '项目已下架'))
  // A quantity of zero or less gives no line, so unused charges don't show up in the list.
  const add = (name: string, num: number, unitPrice: number) => {
    if (num > 0) details.push({ skuExpensesDetail: expenseLine(name, num, unitPrice), expensesDetail: [] })
  }
  // Missing or non-numeric input becomes 0 here, which `add` then skips.
  add('作业里程', Number(dto.operationMileage) || 0, 6)
  add('吊物重量', Number(dto.liftingWeight) || 0, 80)
  const otherFee = Number(dto.otherFee) || 0
  if (otherFee < 0) refuse('其他费用不能小于0')
  // The sum starts from otherFee, which counts in the total without having a line of its own.
  // Lines of 60 and 160 with a fee of 5.5 give 225.5.
  return { skuExpensesDetails: details, totalExpenses: cents(details.reduce((sum, it) => sum + it.skuExpensesDetail.totalPrice, otherFee)) }
}

function finish(call: Call, rescuer: boolean): Response {
  const task = taskOf(call, rescuer ? undefined : call.path[1])
  requireKind(task, rescuer)
  const body = bodyOf(call)
  if (!text(body.pic)) refuse('照片不能为空')
  const items = (body.skuExpensesDetails ?? []) as ExpenseItem[]
  // Adds up the submitted lines in the same way as calculateExpenses, with the fee now called
  // otherPrice. Both totals must go through `cents`, or floating-point residue would make the
  // strict comparison below fail. Lines of 60 and 160 plus 5.5 match a totalPrice of "225.50" but
  // not 225.
  const total = cents(items.reduce((sum, it) => sum + it.skuExpensesDetail.totalPrice, Number(body.otherPrice) || 0))
  if (total !== Number(body.totalPrice)) refuse('费用已更新，请核对后重新提交')
  advanceTask(task, ['ARRAVIED'], 'FINISH', text(body.pic))
  // Runs after advanceTask has returned, so the bill follows the status change. The total is the
  // recomputed one, while the discount and payment amounts are taken from the body.
  createBill(call.world, task, {
    rescueOrderItemVOS: items.map(({ skuExpensesDetail: { name, num, unitPrice, totalPrice }, expensesDetail }) => ({
      skuName: name,
      sellQuantity: Number(num),
      unitPrice,
      subTotal: totalPrice,
      skuExpensesDetail: expensesDetail,
    })),
    otherPrice: Number(body.otherPrice) || 0,
    totalPrice: total,
    discountPrice: Number(body.discountPrice) || 0,
    paymentPrice: Number(body.paymentPrice) || 0,
    remark: text(body.remark),
  })
  return succeed('操作成功')
}

/**
 * Serves two purposes: the enums route sends these tables to the client, and requestResource
 * validates against them. A key added here is therefore both offered and accepted.
 */
const enums: Record<string, Record<string, string>> = {
  AgainDispatchReasonEnum: { ADDDISPATCH: '追加调度', EXCHANGE: '重新调度' },
  cityMalfunctionTypeEnum: {
    HUMAN_INJURY_TREATMENT: '人员受伤',
    TRAPPED: '人员被困',
    COLLISION: '车辆碰撞',
    FIRE: '车辆起火',
    TIRE: '爆胎',
    BATTERY: '亏电',
    FUEL: '缺油',
    LEAK: '油液泄漏',
  },
  ResourceTypeEnum: { CAR: '清障车', CRANE: '吊车', AMBULANCE: '救护车', FIREENGINE: '消防车' },
}

/**
 * `task` is a task id, msgType and resourceType are keys of the tables above, and `pic` is a
 * comma-separated list.
 */
interface ResourceRequest {
  task: string
  msgType: string
  resourceType: string
  remark: string
  pic: string
}
const requests = perWorld((): ResourceRequest[] => [])

function requestResource(call: Call): Response {
  const task = taskOf(call)
  if (!['RECEIVED', 'ARRAVIED'].includes(task.planStatus.key)) refuse(`任务${task.planStatus.name}，不能申请资源`)
  const { msgType = '', resourceType = '', remark = '', pic = '' } = call.fields
  // The task's kind decides which reasons count: 'EXCHANGE' is valid for a 'CAR' task and 'TIRE'
  // for the others, not the other way round.
  const reasons = isRescuer(task) ? enums.AgainDispatchReasonEnum! : enums.cityMalfunctionTypeEnum!
  if (!reasons[msgType]) refuse('请选择申请原因')
  if (!enums.ResourceTypeEnum![resourceType]) refuse('请选择资源类型')
  // Splitting an empty string gives one element, so a request without photos passes; seven entries
  // are refused.
  if (pic.split(',').length > 6) refuse('最多上传6张照片')
  requests(call.world).push({ task: task.id, msgType, resourceType, remark, pic })
  return succeed('操作成功')
}

export default {
  'POST /v2/digital/mall/rescue/task/work_status/{0}': (call) => {
    requireOwnIdentity(call, call.path[0])
    return offDuty(call.world).has(call.person.id) ? { key: 'OFFLINE', name: '下班' } : { key: 'ONLINE', name: '上班' }
  },
  'POST /v2/digital/mall/rescue/task/clock_in/{0}': (call) => {
    requireOwnIdentity(call, call.path[0])
    offDuty(call.world).delete(call.person.id)
    return succeed('上班打卡成功')
  },
  'POST /v2/digital/mall/rescue/task/clock_out/{0}': (call) => {
    requireOwnIdentity(call, call.path[0])
    // Looks for a 'CAR' task that the worker has reached but not finished. Tasks that are merely
    // accepted don't count.
    const open = tasks(call.world).some(
      ({ worker, kind, planStatus }) => worker === call.person.id && kind === 'CAR' && planStatus.key === 'ARRAVIED',
    )
    // The name is part of the condition: for one sample worker an open task blocks clocking out,
    // while others may leave with one.
    if (open && call.person.name === '王强') refuse('有进行中的任务，不能下班')
    offDuty(call.world).add(call.person.id)
    return succeed('下班打卡成功')
  },
  'POST /v2/digital/mall/rescue/resourcesettle/my_resource/{0}': (call) => {
    requireOwnIdentity(call, call.path[0])
    // The index varies the samples: `state` runs 1, 2, 1, 2, 1, and positions 0, 2 and 4 get ext1.
    // Spreading `false` at the odd positions adds no property.
    return ['苏E·A2317', '苏E·B8810', '苏E·C0925', '苏E·D7701', '苏E·E1188'].map((resourceName, i) => ({
      resourceName,
      resourceSecondTypeName: pick(['清障车', '平板车', '吊车'], i),
      state: i % 2 ? 2 : 1,
      bizExt: { type: pick(['重型', '轻型'], i), pic: picture('photo', 'truck', resourceName) },
      ...(i % 2 === 0 && { ext1: { name: '园区基地' } }),
    }))
  },
  'POST /v2/digital/mall/rescue/task/my_task/{0}': (call) => {
    requireOwnIdentity(call, call.path[0])
    const { planStatus, resourceType } = bodyOf(call)
    // Several states can be asked for at once: "PENDING,RECEIVED" matches tasks in either.
    const statuses = text(planStatus).split(',')
    const all = tasks(call.world)
      .filter(({ worker, kind, planStatus: { key } }) => worker === call.person.id && kind === text(resourceType) && statuses.includes(key))
      .toSorted((a, b) => b.gmtCreate.localeCompare(a.gmtCreate))
    // The total is counted before paging, so the client can tell how many pages there are.
    return { aaData: onePage(all, call.fields), iTotalRecords: all.length }
  },
  'POST /v2/digital/mall/rescue/dispatch/sub_info_rescue_worker/{0}/{1}': (call) => taskOf(call),
  'POST /v2/digital/mall/rescue/task/con_task/{0}': (call) => {
    // Marks a task as read by taking it straight from PENDING to FINISH, without a kind check or a
    // bill.
    advanceTask(taskOf(call, undefined), ['PENDING'], 'FINISH')
    return succeed('已阅')
  },
  'POST /v2/digital/mall/rescue/task/receive_order/{0}/{1}': (call) => accept(call, true),
  'POST /v2/digital/mall/rescue/task/repair_receive_order/{0}/{1}': (call) => accept(call, false),
  'POST /v2/digital/mall/rescue/task/arrive_scene/{0}': (call) => arrive(call, true),
  'POST /v2/digital/mall/rescue/task/srart_to_repair/{0}/{1}': (call) => arrive(call, false),
  'POST /v2/digital/mall/rescue/task/repair_refuse_order/{0}/{1}': (call) => {
    if (!text(bodyOf(call).reason)) refuse('请填写原因')
    advanceTask(taskOf(call), ['PENDING', 'RECEIVED', 'ARRAVIED'], 'CANCEL')
    return succeed('操作成功')
  },
  'POST /v2/digital/mall/rescue/task/finish_task/{0}': (call) => finish(call, true),
  'POST /v2/digital/mall/rescue/task/finish_repair/{0}/{1}': (call) => finish(call, false),
  'GET /v2/digital/mall/rescue/public/service/getExpensesBySkuList': (call) => calculateExpenses(call, JSON.parse(call.fields.dto || '{}')),
  'GET /v2/digital/mall/rescue/skumanager/getPassSkuByUnitId': ({ fields }) => {
    const { skuCategory, skuType, vagueSearch = '', pageNum = '0', pageSize = '20' } = fields
    // Category '1' searches packages by mealItemName; any other value searches single items,
    // wrapped in `single` so that the client can tell the two apart.
    const all =
      skuCategory === '1'
        ? packages.filter(({ mealItemName }) => mealItemName!.includes(vagueSearch))
        : singles.filter((sku) => (!skuType || sku.skuType === skuType) && sku.skuName.includes(vagueSearch)).map((single) => ({ single }))
    // Pages count from 0: page 2 with size 20 starts at index 40. Past the end, the slice is empty
    // and `total` still holds the full count.
    const from = Number(pageNum) * Number(pageSize)
    return { records: all.slice(from, from + Number(pageSize)), total: all.length }
  },
  'POST /v2/digital/mall/rescue/base_data/gaode_map_key/{0}': () => ({ mapKey: 'sandbox', webApi: 'sandbox' }),
  'POST /v2/digital/mall/rescue/base_data/enums': (call) =>
    ((call.json ?? []) as string[]).map((enumName) => ({
      enumName,
      enumDetails: Object.entries(enums[enumName] ?? {}).map(([key, name]) => ({ key, name })),
    })),
  'POST /v2/digital/mall/rescue/task/new_or_exchange/{0}/{1}': requestResource,
  'GET /v2/digital/mall/model/custom/getDispatchOrgVo/{0}': ({ path }) => organisationOf(path[0]),
  'GET /v2/digital/mall/model/custom/getMaintenanceShopList': ({ fields }) => shopsNear(fields),
  'GET /v2/digital/mall/model/custom/getParkLotListList': ({ fields }) => parksNear(fields),
  'GET /v2/digital/mall/model/custom/getMaintenanceShopDetail/{0}': ({ path }) => shopDetail(path[0]),
  'GET /v2/digital/mall/model/custom/getMaintenanceShopAllComment': ({ fields }) => shopComments(fields),
} satisfies HandlersFor<'rescue'>

const findWorker = (world: World, name = '李敏') => personNamed(world, name)

export const controls = {
  /** Dispatch ends a worker's shift. */
  rescueClockOut: (world, { as }) => offDuty(world).add(findWorker(world, as).id),
  /** Breaks a worker's connections. */
  rescueHangUp: (world, { as }) => disconnect(world, findWorker(world, as).id),
  /** The resources that workers have requested. */
  rescueRequests: (world) => requests(world),
  /** Assigns a task to a worker; `role` is the kind of worker, from 1 (施救人员), `status` the progress that the task already has. */
  rescueTask: (world, { as, role = '1', status = 'PENDING' }) => {
    // Roles count from 1, so role 1 takes kinds[0]. An out-of-range or non-numeric role falls back
    // to 'CAR'.
    const task = newTask(world, findWorker(world, as), kinds[Number(role) - 1] ?? 'CAR', tasks(world).length + 1, timestamp())
    const statusOrder: TaskStatus[] = ['RECEIVED', 'ARRAVIED', 'FINISH']
    // Walks through the states in between instead of jumping. 'ARRAVIED' has index 1, so two steps
    // run; 'PENDING' isn't in the list, so -1 + 1 gives none. Passing the current key as the
    // permitted one lets each step start from wherever the task is.
    for (const next of statusOrder.slice(0, statusOrder.indexOf(status as TaskStatus) + 1)) advanceTask(task, [task.planStatus.key], next)
    // New tasks go to the front, which is why rescueChange finds the newest one first.
    tasks(world).unshift(task)
    notifyWorker(world, task)
    return task.id
  },
  /**
   * Changes a worker's newest open task: `?does=cancel` cancels it, "arrive" reports a colleague's arrival, "restore" undoes a cancellation
   * (needs `id`); without `does` the contact changes.
   */
  rescueChange: (world, { as, id, does }) => {
    const { id: person } = findWorker(world, as)
    // With an id, neither worker nor state is checked; restoring depends on that, since a
    // cancelled task is no longer open.
    const task = ensureFound(
      tasks(world).find((it) => (id ? it.id === id : it.worker === person && !['FINISH', 'CANCEL'].includes(it.planStatus.key))),
      '没有进行中的任务',
    )
    // Restoring reads the entry before the last in planInfo, so the cancellation must be the
    // latest entry: a history ending in RECEIVED, CANCEL returns to RECEIVED.
    if (does === 'cancel') advanceTask(task, ['PENDING', 'RECEIVED', 'ARRAVIED'], 'CANCEL')
    else if (does === 'arrive') advanceTask(task, ['RECEIVED'], 'ARRAVIED')
    else if (does === 'restore') advanceTask(task, ['CANCEL'], task.planInfo!.at(-2)!.subEventStatus)
    else task.dispatchInfoVo.personName = '新联系人'
    notifyWorker(world, task)
    return task.id
  },
} satisfies Controls
