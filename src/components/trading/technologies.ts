/*
 * Defines the columns for the processes of a plan and for the materials nested in each process,
 * together with their validation. Quantity, unit price and total price are linked by formulas, so
 * that confirming one of them recomputes another. The available processes come from the caller;
 * everything else is fixed.
 */
import type { Rule } from '@/corvex-ui/components/d-form/rules'
import type { Option, TTableColumn } from './t-table/columns'

export const requiredRules = (message: string): Rule[] => [{ required: true, message }]
/**
 * Each rule covers what the ones before let through: 2.5 is a number but not an integer, and 0 is
 * an integer but not above zero.
 */
export const countRules = (name: string, message: string): Rule[] => [
  { required: true, type: 'number', message },
  { type: 'integer', message: `${name}必须是整数` },
  { validator: (_, value) => Number(value) > 0, message: `${name}必须大于零` },
]

/**
 * The rule decides the rest: with one, the field is required and takes up to 30 characters;
 * without one, it is optional and `maxlength` is -1.
 */
const materialText = (title: string, field: string, rule?: Rule[]): TTableColumn => ({
  title,
  field,
  width: 66,
  maxlength: rule ? 30 : -1,
  required: Boolean(rule),
  rule,
})
/**
 * Unlike the quantity, the consumption per piece may be zero, as its rules ask only for an
 * integer.
 */
const materialColumns: TTableColumn[] = [
  materialText('物料名称', 'name', requiredRules('请填写物料名称')),
  materialText('物料规格', 'specification', requiredRules('请填写物料规格')),
  {
    title: '物料数量',
    field: 'quantity',
    width: 66,
    editType: 'number',
    required: true,
    rule: countRules('物料数量', '请输入物料数量'),
  },
  materialText('单位', 'unit', requiredRules('请填写单位')),
  {
    title: '单耗',
    field: 'onceWastage',
    width: 66,
    editType: 'number',
    required: true,
    rule: [
      { required: true, type: 'number', message: '请输入单耗' },
      { type: 'integer', message: '单耗只能是整数' },
    ],
  },
  materialText('备注', 'mark'),
]

const count = 'semiFinishedProductsQuantity'
/**
 * Shared by quantity and unit price, so a change to either rewrites the total: 12 pieces at 2.5
 * give 30. The total column works backwards and writes the unit price, 30 / 12 = 2.5. A formula
 * sees only its own field and `dependenTField`, so each column must name the other operand there.
 */
const total = { triggerField: 'totalPrice', triggerFormula: `$unitPrice$ * $${count}$`, triggerDecimals: 2 }

/** Columns for the processes of a plan; `options` are the available ones. */
export const technologyColumns = (options: readonly Option[]): TTableColumn[] =>
  [
    { title: '工艺名称', field: 'name', width: 100, editType: 'select', options, rule: requiredRules('请选择工艺') },
    { title: '半成品名称', field: 'semiFinishedProductsName', width: 200, rule: requiredRules('请输入半成品名称') },
    {
      title: '半成品数量',
      field: count,
      width: 96,
      editType: 'number',
      dependenTField: 'unitPrice',
      ...total,
      rule: countRules('半成品数量', '请输入半成品数量'),
    },
    {
      title: '单价',
      field: 'unitPrice',
      width: 66,
      editType: 'digit',
      pointNum: 2,
      dependenTField: count,
      ...total,
      rule: [{ required: true, type: 'number' as const, message: '请输入单价' }],
    },
    {
      title: '总价',
      field: 'totalPrice',
      width: 66,
      editType: 'number',
      dependenTField: count,
      triggerField: 'unitPrice',
      triggerFormula: `$totalPrice$ / $${count}$`,
      rule: [{ required: true, type: 'number' as const, message: '请输入总价' }],
    },
    { title: '交货日期', field: 'deliveryDate', width: 150, editType: 'date', rule: requiredRules('请选择交货日期') },
    {
      title: '物料明细',
      field: 'materialList',
      width: 66,
      editType: 'table',
      rule: requiredRules('请输入物料明细清单'),
      subTableConfig: { titles: materialColumns, canAdd: true, canEdit: true, canDelete: true, detailePageTitle: '物料明细' },
    },
  ].map((column) => ({ ...column, required: true }))
