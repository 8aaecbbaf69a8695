/*
 * Stores a customer's production plans and answers the lists and details made from them. Creating
 * and updating both go through planOf, which checks the body and builds a complete plan; on update
 * it also gets the stored plan, so that mergeRows can keep rows the body does not mention. Reading
 * goes through currentPlans, and rows for choosing a technology are shaped by asTechnologyRow. A
 * plan belongs to the owner id returned by requireOwnId, and it can be changed only while it has
 * the status that planOf gives it.
 */
import type { PlanTechnology, ProductionPlan } from '../../src/http/groups/trading'
import { bodyOf, ensureFound, refuse, text, texts, type HandlersFor, type Call } from '../core'
import { day, timestamp } from '../sample'
import { leafCategories } from '../trading/categories'
import { customerSide, requireOwnId } from '../trading/firms'
import { asTechnologyRow, planStatus, plans, type Plan } from '../trading/plans'
import { currentPlans } from '../trading/records'

/**
 * The body names the category in two flat fields, while a stored technology has them together as
 * name with key and value.
 */
interface SentTechnology extends Omit<PlanTechnology, 'name'> {
  categoryId: string
  technologyName: string
  deleteMaterialIds?: string[]
}

/** Stored rows are kept unless they are named as deleted. */
const mergeRows = <Row extends { id?: string }>(old: Row[] = [], rows: Row[], deleted: unknown): Row[] => [
  ...old.filter(({ id }) => !texts(deleted).includes(id!) && !rows.some((row) => row.id === id)),
  ...rows,
]

function planOf(call: Call, owner: string, old?: Plan): Plan {
  const body = bodyOf(call) as unknown as ProductionPlan & { outsourceTechnologyDTOList?: SentTechnology[]; deleteTechnologyIds?: string[] }
  const quantity = Number(body.quantity)
  if (!text(body.productName)) refuse('请输入产品名称')
  // Number.isInteger also refuses NaN, so a missing or non-numeric quantity ends here.
  if (!Number.isInteger(quantity) || quantity <= 0) refuse('产品数量必须大于零')
  const rows = (body.outsourceTechnologyDTOList ?? []).map(
    ({ categoryId, technologyName, deleteMaterialIds, materialList, ...row }): PlanTechnology => {
      // Id and name must both agree with the same leaf category, so the stored name cannot differ
      // from the catalogue.
      const name = leafCategories.find(({ id }) => id === categoryId)?.name
      if (!name || name !== technologyName) refuse('请选择工艺')
      // Materials are merged within their own technology. A new technology finds no stored row,
      // and mergeRows then starts from an empty list.
      const storedTechnology = old?.technologyVoS.find(({ id }) => id === row.id)
      return {
        ...row,
        id: text(row.id) || call.world.newId('tech'),
        name: { key: categoryId, value: technologyName },
        materialList: mergeRows(storedTechnology?.materialList, materialList ?? [], deleteMaterialIds).map((it) => ({
          ...it,
          id: it.id || call.world.newId('mt'),
        })),
      }
    },
  )
  // Holds for updates too: at least one technology must be sent, even when stored ones would
  // remain.
  if (!rows.length) refuse('请输入工艺清单')
  // An update keeps the id and creation time; a new plan is numbered from the plans of all owners,
  // so with 6 stored its number ends in 0007. For technologies, stored [a, b] and sent [b, c] give
  // [a, b, c], with b as sent.
  return {
    owner,
    id: old?.id ?? `JH${day().replaceAll('-', '')}${String(plans(call.world).length + 1).padStart(4, '0')}`,
    gmtCreate: old?.gmtCreate ?? timestamp(),
    status: planStatus(3),
    quantity,
    productName: text(body.productName),
    specification: text(body.specification),
    deliveryDate: text(body.deliveryDate).slice(0, 10),
    mattersNeedAttention: text(body.mattersNeedAttention),
    technologyCriterion: texts(body.technologyCriterion),
    technologyVoS: mergeRows(old?.technologyVoS, rows, body.deleteTechnologyIds),
  }
}

export default {
  'GET /v2/digital/mall/outsource/find/factory/getProcessPlanList/{0}': (call) => {
    const owner = requireOwnId(call, call.path[0], customerSide)
    const { status } = call.fields
    // The technologies are taken out of each row; the detail request returns them.
    return currentPlans(call.world)
      .filter((plan) => plan.owner === owner && (!status || plan.status.key === Number(status)))
      .map(({ technologyVoS: _, ...plan }) => plan)
  },
  'GET /v2/digital/mall/outsource/find/factory/getProcessPlanDetailById/{0}': ({ world, unit, path: [id] }) =>
    ensureFound(
      currentPlans(world).find((plan) => plan.id === id && plan.owner.endsWith(`-${unit.id}`)),
      '计划不存在',
    ),
  'GET /v2/digital/mall/outsource/find/factory/getTechnologyList/{0}/{1}': (call) => {
    const owner = requireOwnId(call, call.path[0], customerSide)
    return currentPlans(call.world)
      .filter((plan) => plan.owner === owner && plan.status.key !== 2)
      .flatMap(({ technologyVoS }) => technologyVoS.map(asTechnologyRow))
  },
  'POST /v2/digital/mall/outsource/find/factory/create/processPlan/{0}': (call) =>
    void plans(call.world).unshift(planOf(call, requireOwnId(call, call.path[0], customerSide))),
  'POST /v2/digital/mall/outsource/find/factory/update/processPlan/{0}': (call) => {
    const owner = requireOwnId(call, call.path[0], customerSide)
    const all = currentPlans(call.world)
    // Id and owner must both match, so a plan of another customer is answered as not existing.
    const at = all.findIndex((plan) => plan.id === bodyOf(call).id && plan.owner === owner)
    if (at < 0) refuse('计划不存在')
    // 3 is the status that planOf sets, so an update leaves the plan open to further updates.
    if (all[at]!.status.key !== 3) refuse('计划已开始，不能修改')
    // planOf throws before the assignment when the body is refused, so the stored plan stays
    // whole.
    all[at] = planOf(call, owner, all[at])
  },
} satisfies HandlersFor<'trading'>
