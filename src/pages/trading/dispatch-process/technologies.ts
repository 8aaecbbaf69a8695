/*
 * Describes the work of an order as a table, and the page on which rows of it are chosen.
 * `toShownTechnology` flattens a server row into the shape that the columns read. `visibleTextOf`
 * sends rows through the same columns, so that two sets of rows compare equal when their displayed
 * texts do, whatever their other fields contain.
 */
import { shownColumns, textOf } from '@/components/trading/t-table/columns'
import type { TechnologyRow } from '@/http/groups/trading'
import { definePageApi } from '@/shell/page-api'

/** The table columns for the work of an order. */
export const technologyTitles = (markWidth: number) => [
  { title: '工艺', field: 'technologyName1', width: 66, align: 'left' as const },
  {
    title: '物料',
    field: 'materialList',
    width: 100,
    editType: 'table',
    subTableConfig: {
      titles: [
        { title: '物料名称', field: 'name', width: 100, align: 'left' as const },
        { title: '物料规格', field: 'specification', width: 100, align: 'left' as const },
        { title: '物料数量', field: 'quantity', width: 100, align: 'right' as const, editType: 'number' },
        { title: '单位', field: 'unit', width: 100, align: 'left' as const },
        { title: '单耗', field: 'onceWastage', width: 100, align: 'right' as const, editType: 'number' },
        { title: '备注', field: 'mark', width: markWidth, align: 'left' as const },
      ],
    },
  },
  { title: '半成品', field: 'semiFinishedProductsName', width: 190, align: 'left' as const },
  { title: '数量', field: 'semiFinishedProductsQuantity', width: 100, align: 'right' as const },
  { title: '单价', field: 'unitPrice', width: 80, align: 'right' as const, pointNum: 2 },
  { title: '交货日期', field: 'deliveryDate', width: 100, align: 'left' as const },
  { title: '总价', field: 'totalPrice', width: 100, align: 'right' as const },
]

export interface ShownTechnology extends TechnologyRow {
  technologyName1: string
  _checked?: boolean
}
/**
 * The first column reads `technologyName1`, so the nested name is copied there; a row without a
 * name gets ''.
 */
export const toShownTechnology = (row: TechnologyRow): ShownTechnology => ({ ...row, technologyName1: row.technologyName?.value ?? '' })

/** The displayed texts, for comparison. */
export const visibleTextOf = (rows: readonly TechnologyRow[]): string =>
  JSON.stringify(
    rows.map(toShownTechnology).map((row) =>
      shownColumns(technologyTitles(0)).map((column) => {
        // A column with a `list` covers the materials: its cell becomes an array with one text per
        // material, or [] without materials. The JSON keeps the cell borders, so "ab", "c" differs
        // from "a", "bc".
        const { list } = column
        return list ? (row.materialList ?? []).map((it) => textOf(it, list.column)) : textOf(row, column)
      }),
    ),
  )

/**
 * Takes the ids and hands back whole rows through `confirm`, not just their ids.
 */
export const technologyChoice = definePageApi<{ ids: string[] }, { confirm: ShownTechnology[] }>(
  '/pages/trading/dispatch-process/table-choose',
  'acceptDataFromOpenerPage',
)
