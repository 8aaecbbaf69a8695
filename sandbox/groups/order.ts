/*
 * Lets a buyer place orders, follow them and act on their stages, and lets a control play the
 * provider's part. Handlers first find the order through the calling person, then leave the change
 * of state to the order's own methods. Confirming, rejecting and adding files require the current
 * stage, whereas an evaluation requires a settled one. Submitted texts and file ids pass through
 * `text` and `filesOf` before they are stored.
 */
import type { StageEvaluation } from '../../src/http/groups/order'
import { findFile } from '../files'
import { ensureFound, onePage, refuse, type HandlersFor, type Call, type Controls } from '../core'
import { demands } from '../market/demands'
import { findVariant } from '../market/catalogue'
import { evaluations, maskPhone } from '../market/evaluations'
import { addOrder, orders, ownOrder, results } from '../orders/book'
import type { Order } from '../orders/order'
import { purchase } from '../orders/purchase'
import { timestamp } from '../sample'

const orderOf = ({ world, person, path: [id] }: Call): Order => ensureFound(ownOrder(world, person, id), '订单不存在')

/** The caller's order with this stage, which must be the current one. */
function orderAt({ world, person }: Call, stage: unknown): Order {
  // Searches all stages, not just the current one, to tell two refusals apart. If an order has
  // stages A and B and is now at B, asking for A answers that the stage is settled, while an
  // unknown id answers that the order does not exist.
  const order = orders(world).find((it) => it.details.buyer.id === person.id && it.stages.some(({ id }) => id === stage))
  return ensureFound(order, '订单不存在').stage.id === stage ? order! : refuse('该阶段已结算')
}

/**
 * Anything but text becomes empty, and spaces are trimmed before the cut to 1000 characters. Blank
 * input is therefore falsy, which lets callers write `text(x) || refuse(…)`.
 */
const text = (value: unknown) => (typeof value === 'string' ? value.trim().slice(0, 1000) : '')

/** Returns the submitted file ids, if all of these files exist. */
function filesOf({ world }: Call, list: unknown, maxFiles: number): string[] {
  // Something other than a list counts as no files, and items that are not text are dropped before
  // the limit is checked.
  const ids = Array.isArray(list) ? list.filter((id) => typeof id === 'string') : []
  if (ids.length > maxFiles) refuse(`最多上传${maxFiles}个文件`)
  // An empty list passes, since `every` is true for it. A caller that needs a file has to check
  // the length itself.
  return ids.every((id) => findFile(world, id)) ? ids : refuse('附件不存在，请重新上传')
}

const scores: Record<string, number> = { SATISFIED: 5, AVERAGE: 3, DISSATISFIED: 1 }

function evaluationOf(call: Call, { score1, score2, score3, content, evaluatePic }: Record<string, unknown>): Partial<StageEvaluation> {
  // A missing score becomes the text 'undefined', which has no entry in `scores`, so leaving out
  // one of the three refuses the whole evaluation.
  const grades = [score1, score2, score3].map((score) => scores[String(score)] ?? refuse('请选择评分'))
  // The grade is the mean rounded to one decimal. Scores of 5, 3 and 5 add up to 13, the mean
  // 4.333 becomes 43.33, is rounded to 43 and yields 4.3.
  return {
    grade: Math.round((grades.reduce((sum, score) => sum + score) / grades.length) * 10) / 10,
    evaluateStr: text(content),
    img: filesOf(call, evaluatePic, 9),
  }
}

/** Publishes the buyer's evaluation with the product. */
function publish({ world, person }: Call, { goods: [first] }: Order, { grade = 5, evaluateStr = '', img }: Partial<StageEvaluation>): void {
  // The first item alone decides where the evaluation appears. An order whose first item has no
  // variant has no product to publish it with.
  if (!first?.skuId) return
  // A product without an evaluation list is skipped silently. Otherwise the new evaluation goes to
  // the front, with the buyer's phone number masked.
  evaluations(world)
    .get(findVariant(world, first.skuId).product.id)
    ?.unshift({
      buyerLogo: `/kolt_rest/org/orgidentities/${person.identityId}/logo`,
      buyerPersonPhone: maskPhone(person.phone),
      score: grade,
      content: evaluateStr,
      evaluatePic: img,
      createDate: timestamp(),
    })
}

export default {
  'POST /market/portal/order/operation/outright/purchase': ({ world, person, session, json }) => {
    // A body that is not a list becomes an empty choice. Ids and quantities are converted here so
    // that `purchase` gets text and numbers.
    const choice = (Array.isArray(json) ? json : []).map(({ skuId, quantity }) => ({ skuId: String(skuId), quantity: Number(quantity) }))
    return addOrder(world, { ...purchase(world, person, choice), enterprise: session.unit?.name }).id
  },
  'GET /market/portal/order/operation/order/list': ({ world, person, fields }) => {
    const { type, status, vagueSearch = '' } = fields
    // Creates the sample demands, some of which have orders.
    demands(world)
    // The requested status is compared with the key shown in the row, not with `order.status`.
    // Rows whose key starts with 'BUYER_' are left out even when that status is requested. An
    // empty search text matches all orders, as any text includes ''.
    const matching = orders(world).filter((order) => {
      const { key } = order.asRow().status
      return (
        order.details.buyer.id === person.id &&
        !key.startsWith('BUYER_') &&
        order.details.type === type &&
        (!status || key === status) &&
        [order.code, order.details.name, order.details.provider.name].some((it) => it.includes(vagueSearch.trim()))
      )
    })
    // `filter` has made a new array, so sorting, newest first, does not reorder the orders of the
    // world.
    matching.sort((a, b) => b.createdAt.localeCompare(a.createdAt))
    return { records: onePage(matching, fields).map((order) => order.asRow()), total: matching.length }
  },
  'GET /market/portal/order/operation/order/detail/{0}': (call) => orderOf(call).asRecord(),
  'GET /market/link/biz/stage/list/{0}': (call) => orderOf(call).asStages(),
  'GET /market/link/biz/stage/info/{0}': (call) => orderOf(call).events,
  'GET /market/portal/order/operation/order/evaluate/{0}': (call) => orderOf(call).asEvaluations(),
  'GET /market/portal/pay/order/create/{0}': (call) => {
    const order = orderOf(call)
    return { orderId: order.id, tradeOrderId: order.payment().id }
  },

  'POST /market/portal/order/operation/cancel/order/{0}': (call) => orderOf(call).cancel(),
  'POST /market/portal/biz/confirm/{0}': (call) => orderAt(call, call.path[0]).settle(),
  'POST /market/portal/biz/reject': (call) => {
    const { stageId, rejectReason, rejectPic, rejectFile } = call.json as Record<string, unknown>
    const reason = text(rejectReason) || refuse('请填写原因')
    // The order and both file lists are checked before `reject` itself runs, so a refusal at this
    // point leaves the stage unchanged.
    orderAt(call, stageId).reject(reason, filesOf(call, rejectPic, 9), filesOf(call, rejectFile, 3))
  },
  'POST /market/link/biz/file/upload': (call) => {
    const { phaseId, fileIds, fileMark } = call.json as Record<string, unknown>
    const files = filesOf(call, fileIds, 1)
    // `filesOf` has already limited the list to one file, so together the two checks demand
    // exactly one.
    if (!files.length) refuse('请上传1个附件')
    orderAt(call, phaseId).attach(files, text(fileMark))
  },
  'POST /market/portal/evaluate/create': (call) => {
    const evaluation = call.json as Record<string, unknown>
    const order = ensureFound(ownOrder(call.world, call.person, String(evaluation.bizOrderId)), '订单不存在')
    // Uses the stage found by id instead of `orderAt`, because a settled stage may no longer be
    // the current one and can still be evaluated.
    const stage = ensureFound(order.stages.find(({ id }) => id === evaluation.bizOrderStageId))
    if (stage.status !== 'PHASE_SUCCESSFULLY_SETTLED') refuse('该阶段尚未结算，不能评价')
    // Has to be read before the next line fills `stage.evaluation`; afterwards the first
    // evaluation could not be told from a later one.
    const isFirst = !stage.evaluation
    stage.evaluation = evaluationOf(call, evaluation)
    // A later evaluation of the same stage replaces the one on the order but is not published
    // again, so the product shows the first version.
    if (isFirst) publish(call, order, stage.evaluation)
  },
} satisfies HandlersFor<'order'> & HandlersFor<'market'>

export const controls = {
  /** The provider submits the current stage of an order (`{ id }`), or of all orders in progress, with the comment `note`. */
  submitStage: (world, { id, note = '本阶段工作已完成，请验收。' }) => {
    // An id of an order that is not in progress leaves the list empty and leads to the same
    // refusal as having no active orders.
    const activeOrders = orders(world).filter((order) => order.status === 'UNDER_WAY' && (!id || order.id === id))
    if (!activeOrders.length) refuse('没有进行中的订单')
    // Results are created anew for each order rather than shared between them.
    for (const order of activeOrders) order.submit(results(world, note, '阶段成果.pdf'))
    return activeOrders.map(({ details, stage }) => ({ order: details.name, stage: stage.id }))
  },
} satisfies Controls
