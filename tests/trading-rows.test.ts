/*
 * Checks the logic behind the trading forms by calling it directly, without a browser. EditedRows
 * holds the rows of a table while the user goes through them one at a time, the formula functions
 * derive a total or a price, and the rules return a message or ''. Two steps belong together:
 * threeWayMerge combines the user's plan with the stored one, and toRequestBody compares the
 * result with the stored plan to tell which rows were deleted.
 */
import { expect, test } from 'vitest'
import type { TTableColumn } from '@/components/trading/t-table/columns'
import { technologyColumns } from '@/components/trading/technologies'
import { findFailure, type Rule } from '@/corvex-ui/components/d-form/rules'
import type { PlanTechnology, ProductionPlan } from '@/http/groups/trading'
import { toPlanForm, planRules, toRequestBody, fieldGroups } from '@/pages/trading/production-plan/plan'
import { quantityRules, remainderRule } from '@/pages/trading/quantity'
import { calculateDependent, evaluateTrigger } from '@/pages/trading/table-add/formula'
import { EditedRows } from '@/pages/trading/table-add/rows'
import { threeWayMerge } from '@/submit/merge-changes'

const titles = [{ title: '名称', field: 'name' }]
const rows = (...names: string[]) => names.map((name) => ({ id: name, name }))
const names = ({ result }: EditedRows) => result.map(({ name }) => name).join('')

/**
 * "+x" saves x in a new row after the current one, "=x" changes the current row, "x?" goes back without saving x, ">" goes on, "-" deletes.
 */
test.each([
  ['a new row is added at the end', ['+x', ''], 'new', 'abcx', ''],
  ['a new row is inserted after the row that was open', ['=d', '+x'], 0, 'dxbc', ''],
  ['only stored rows are reported as deleted', ['-', '+x', '-'], 2, 'ab', 'c'],
  ['a new row that the user leaves without saving is not added', ['x?'], 'new', 'abc', ''],
  ['a new row that the user has left without saving is added after the user returns to the row', ['x?', '>'], 'new', 'abcx', ''],
  ['a change of a stored row that the user leaves without saving is discarded', ['x?'], 1, 'abc', ''],
])('%s', (_, actions, start, remaining, deleted) => {
  // Number('new') is NaN, so a new row starts with the index 0, and `isNew` must keep the first
  // row from being edited: x then lands after c.
  const list = new EditedRows(titles, { tableData: rows('a', 'b', 'c'), currentIndex: Number(start) || 0, isNew: start === 'new' })
  for (const act of actions) {
    const text = act.replace(/[^a-z]/g, '')
    // A list opened with `isNew` already shows a new row. In '=d', '+x' from row 0, the first
    // action stores d and the second adds x behind it: 'dxbc'.
    if (act.startsWith('+') && !list.form._isNew) list.add()
    if (text) list.form.name = text
    if (act === '-') list.remove()
    else if (act === '>') list.step(1)
    else if (act.endsWith('?')) list.backWithoutSaving()
    else if (text) list.store()
  }
  expect([names(list), list.deleted.join('')]).toEqual([remaining, deleted])
})

test('EditedRows does not change the original rows, and editing ends when the last row is deleted', () => {
  const tableData = [{ id: '1', name: 'a', parts: [{ count: 1 }] }]
  const list = new EditedRows(titles, { tableData, currentIndex: 0 })
  // Changes a nested value: a shallow copy of the row would share `parts` with tableData, and the
  // original count would become 2.
  list.form.parts[0].count = 2
  list.store()
  expect(tableData[0]!.parts[0]!.count).toBe(1)
  list.form.name = 'b'
  // The order counts: remove() runs first and returns false because no row is left. The list then
  // isn't dirty, although 'b' was never stored.
  expect([list.remove(), list.deleted, list.isDirty]).toEqual([false, ['1'], false])
})

/**
 * The formula names its fields between dollar signs, and upper and lower case may differ, as in
 * '$TOTAL$ * $count$'.
 */
const column = (triggerFormula: string, triggerDecimals?: number): TTableColumn => ({ title: '', field: 'total', dependenTField: 'Count', triggerFormula, triggerDecimals }) // prettier-ignore
test.each<[string, number, number | string, number | undefined, number?]>([
  ['$TOTAL$ * $count$', 0.1, 3, 0.3],
  ['$total$ * $Count$', 1000 / 300, 300, 1000, 2],
  ['$total$*$Count$', 1.005, '200.5', 201.5025],
  ['$total$ / $Count$', 100, 3, 100 / 3],
  ['$total$ / $Count$', 100, 0, undefined],
  ['$total$ / $Count$', -0.5, 0.25, -2],
  ['$total$ * $Count$', 5, '', undefined],
  ['$total$ * $other$', 5, 2, undefined],
  ['$total$ + $Count$', 5, 2, undefined],
  ['alert(1)', 5, 2, undefined],
])('the formula %s with the total %s and the count %s returns %s', (formula, total, Count, result, decimals) => {
  // toBe allows no tolerance: 0.1 * 3 is 0.30000000000000004 in JavaScript, but the result must be
  // exactly 0.3. An empty count, a division by 0, an unknown field or a plus sign gives undefined,
  // not 0 or an error.
  expect(evaluateTrigger({ total, Count }, column(formula, decimals))).toBe(result)
})

// What is already filled in decides what is calculated: with a price, the total is 0.37 × 1250 =
// 462.5; with a total, the price is 500 / 1250 = 0.4. A count of 0 would mean a division by 0.
test.each([
  [
    'entering a price and then a count calculates the total',
    { unitPrice: 0.37 },
    ['semiFinishedProductsQuantity', 1250],
    ['totalPrice', 462.5],
  ],
  [
    'entering a total and then a count calculates the price',
    { totalPrice: 500 },
    ['semiFinishedProductsQuantity', 1250],
    ['unitPrice', 0.4],
  ],
  [
    'entering a total while the count is 0 calculates nothing',
    { semiFinishedProductsQuantity: 0, unitPrice: 5 },
    ['totalPrice', 500],
    undefined,
  ],
  ['entering only a price calculates nothing', {}, ['unitPrice', 5], undefined],
] as const)('calculateDependent: %s', (_, before, [field, number], expected) => {
  const columns = technologyColumns([])
  const empty = { semiFinishedProductsQuantity: '', unitPrice: '', totalPrice: '' }
  const result = calculateDependent(
    { ...empty, ...before, [field]: number },
    columns.find((it) => it.field === field)!,
    columns,
  )
  expect(result && [result[0].field, result[1]]).toEqual(expected)
})

test.each([
  ['', '没有'],
  ['241', '太多'],
  ['2.5', '不是整数'],
  ['-5', '不是整数'],
  ['240', ''],
  [0, ''],
])('with 240 left, the quantity "%s" has the error "%s"', (value, failure) => {
  // 'max' names the field of the last argument that holds the limit. The value may be text or a
  // number, and the number 0 passes where '' is missing.
  expect(findFailure(quantityRules('max', '没有', '太多', '不是整数'), value, { max: 240 })).toBe(failure)
})

test('a technology that was delivered in excess does not block the delivery of another technology', () => {
  // With a max of -5, a plain comparison would refuse even the quantity 0, as 0 is more than -5,
  // and with it the whole delivery.
  const rows = [
    { quantity: 0, max: -5 },
    { quantity: 20, max: 20 },
  ]
  expect(findFailure([remainderRule('quantity', 'max', '太多')], rows)).toBe('')
  expect(findFailure(quantityRules('max', '没有', '太多', '不是整数'), 0, { max: -5 })).toBe('')
})

/**
 * The number 0 counts as filled in, here and for the prices below, and an empty mark is allowed;
 * '' as a unit or price is not.
 */
const material = { name: '锻件', specification: 'φ90', quantity: 40, unit: '件', onceWastage: 0, mark: '' }
const technology = {
  name: { key: 'k', value: '车削' },
  semiFinishedProductsName: '主轴',
  semiFinishedProductsQuantity: 40,
  unitPrice: 0,
  totalPrice: 0,
  deliveryDate: '2027-01-01',
  materialList: [material],
}
test.each([
  ['a plan without a technology is refused', [], '请输入工艺清单'],
  ['a plan with all required values is valid', [technology], ''],
  ['a plan with an incomplete row is refused', [technology, { ...technology, unitPrice: '' }], '工艺清单没有填写完整'],
  ['a stored row without materials on the server is valid', [{ ...technology, id: 't1', materialList: null }], ''],
  [
    'an incomplete material in a complete row is refused',
    [{ ...technology, materialList: [material, { ...material, unit: '' }] }],
    '工艺清单没有填写完整',
  ],
])('planRules: %s', (_, rows, failure) => {
  expect(findFailure(planRules.technologyVoS as Rule[], rows)).toBe(failure)
})

test("threeWayMerge applies the user's changes of a plan on top of those of a colleague", () => {
  const row = (id: string, more = {}) => ({ id, name: '车削', deliveryDate: '01-05', semiFinishedProductsQuantity: 10, unitPrice: 2, totalPrice: 20, materialList: [{ id: 'm1', name: '钢' }], ...more }) // prettier-ignore
  const plan = (rows: object[], more = {}) => ({ ...toPlanForm({ id: 'p' } as ProductionPlan), technologyCriterion: ['a', 'b'], technologyVoS: rows as PlanTechnology[], ...more }) // prettier-ignore
  const base = plan([row('1'), row('2'), row('3')])
  // The colleague has changed the date and the count of row 1 (50 × 2 = 100), deleted row 2 and
  // added row 4.
  const now = plan([row('1', { deliveryDate: '01-09', semiFinishedProductsQuantity: 50, totalPrice: 100 }), row('3'), row('4')], {
    technologyCriterion: ['a', 'b', 'c'],
    specification: 'φ85',
  })
  const materialList = [{ id: 'm1', name: '铜' }, { name: '铝' }]
  // The user has changed the price of row 1 (10 × 3 = 30) and the materials of row 3, and added a
  // row without an id.
  const own = plan([row('1', { unitPrice: 3, totalPrice: 30 }), row('2'), row('3', { materialList }), { name: '磨削' }], {
    technologyCriterion: ['b', 'd'],
    productName: '轴',
  })
  // Count, price and total move together: the user's 10, 3 and 30 replace the colleague's 50, 2
  // and 100, since a count of 50 with a total of 30 wouldn't fit. The date, which the user left
  // alone, is the colleague's. Row 2 stays deleted because the user hadn't changed it.
  expect(threeWayMerge(now, base, own, { fieldGroups })).toEqual(
    plan([row('1', { deliveryDate: '01-09', unitPrice: 3, totalPrice: 30 }), row('3', { materialList }), row('4'), { name: '磨削' }], {
      technologyCriterion: ['b', 'c', 'd'],
      specification: 'φ85',
      productName: '轴',
    }),
  )

  // Deletions are found by comparison with `now`: row 1 is missing from the plan, and m1 from row
  // 3.
  const body = toRequestBody(plan([row('3', { materialList: [{ name: '铝' }] }), row('4')]), now)
  expect(body).toMatchObject({ deleteTechnologyIds: ['1'], outsourceTechnologyDTOList: [{ deleteMaterialIds: ['m1'] }, {}] })
  // This time the user has changed the row that the colleague deleted, so it survives, at the end
  // and without its own id or that of its material: the stored plan no longer has them.
  const deleted = row('2', { unitPrice: 3 })
  expect(
    toRequestBody(threeWayMerge(now, base, plan([row('1'), deleted, row('3')]), { fieldGroups }), now).outsourceTechnologyDTOList,
  ).toMatchObject([{ id: '1' }, { id: '3' }, { id: '4' }, { id: undefined, unitPrice: 3, materialList: [{ id: undefined, name: '钢' }] }])
  // A missing list must stay null and not become an empty one.
  const planWithoutMaterials = plan([row('1', { materialList: null })])
  expect(toRequestBody(planWithoutMaterials, planWithoutMaterials)).toMatchObject({ outsourceTechnologyDTOList: [{ materialList: null }] })
})
