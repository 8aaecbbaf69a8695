import dayjs from 'dayjs'
import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { countRules, requiredRules, technologyColumns } from '@/components/trading/technologies'
import { findFailure, type Rules } from '@/corvex-ui/components/d-form/rules'
import type { PlanTechnology, ProductionPlan } from '@/http/groups/trading'
import { chinaNow } from '@/shell/clock'

export interface PlanForm extends Partial<ProductionPlan> {
  productName: string
  specification: string
  quantity: number
  deliveryDate: string
  mattersNeedAttention: string
  technologyCriterion: string[]
  technologyVoS: PlanTechnology[]
}

/** The form values of a new or a stored plan. */
export const toPlanForm = (plan?: ProductionPlan): PlanForm => ({
  productName: '',
  specification: '',
  quantity: '' as unknown as number,
  deliveryDate: dayjs(chinaNow()).format('YYYY-MM-DD'),
  mattersNeedAttention: '',
  technologyCriterion: [],
  ...plan,
  technologyVoS: plan?.technologyVoS ?? [],
})

/** The row editor also returns incomplete new rows. Stored rows may lack values. */
const isComplete = (row: TableRecord, titles: readonly TTableColumn[]): boolean =>
  titles.every(({ field, required, subTableConfig }) => {
    const nested: TableRecord[] = (subTableConfig && row[field]) || []
    return (row.id || !findFailure([{ required }], row[field])) && nested.every((entry) => isComplete(entry, subTableConfig!.titles))
  })

export const planRules: Rules = {
  productName: requiredRules('请输入产品名称'),
  deliveryDate: requiredRules('请选择交货日期'),
  specification: requiredRules('请输入产品规格'),
  quantity: countRules('产品数量', '请输入产品数量'),
  technologyVoS: [
    ...requiredRules('请输入工艺清单'),
    {
      validator: (_, rows: PlanTechnology[]) => rows.every((row) => isComplete(row, technologyColumns([]))),
      message: '工艺清单没有填写完整',
    },
  ],
}

interface StoredRow {
  id?: string
}
/** The ids of stored rows that the user has deleted. */
const findDeletedIds = (stored?: StoredRow[] | null, rows?: StoredRow[] | null): string[] =>
  (stored ?? []).flatMap(({ id }) => (id && !rows?.some((row) => row.id === id) ? [id] : []))

/** A row deleted by a colleague is created again, without its id. */
const clearDeletedId = <Row extends StoredRow>(row: Row, stored?: StoredRow[] | null): Omit<Row, 'id'> & StoredRow =>
  stored?.some(({ id }) => id === row.id) ? row : { ...row, id: undefined }

/** The request body. The server keeps all rows that aren't listed as deleted. */
export const toRequestBody = ({ technologyVoS, quantity, ...plan }: PlanForm, stored?: PlanForm) => ({
  ...plan,
  quantity: Number(quantity),
  deleteTechnologyIds: findDeletedIds(stored?.technologyVoS, technologyVoS),
  outsourceTechnologyDTOList: technologyVoS.map(({ name, ...row }) => {
    const before = stored?.technologyVoS.find(({ id }) => id === row.id)?.materialList
    const materialList = row.materialList && row.materialList.map((it) => clearDeletedId(it, before))
    const deleteMaterialIds = findDeletedIds(before, materialList)
    return {
      ...clearDeletedId(row, stored?.technologyVoS),
      materialList,
      categoryId: name?.key,
      technologyName: name?.value,
      ...(deleteMaterialIds.length && { deleteMaterialIds }),
    }
  }),
})

/** Merged together: the price depends on the quantity. */
export const fieldGroups = [['semiFinishedProductsQuantity', 'unitPrice', 'totalPrice']]
